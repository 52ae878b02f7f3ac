// Everything that the player has done in the shop: what he has bought, chosen and unlocked, and how far each
// offer and plan has come. Screens read it to decide what they offer; what a purchase changes here is done by
// the purchase itself (shop/store/), also when its screen is long gone.
//
//     if (BaseUser::Instance().ShopData.CheckOpenSaleBundle(row)) ...
//
// A method has the record saved only where it says so.
#pragma once
#include "data/player_view.h"
#include "player/purse.h"
#include "player/rune_data.h"
#include "player/shop/offer_data.h"
#include "player/shop/plan_data.h"

struct SaleBundleItemData;

// The money that has come by a receipt, and whose it is: the account's that was signed in. When nobody was,
// it is that of the phone, or else of the first one that takes the game along. Until the phone's own comes,
// two others may have it, too, but only in this game.
struct ReceiptNote final : Purse {
    std::vector<std::string> accounts;  // the phone's first; "": unknown
    bool isShared = false;              // nobody was signed in
    int64_t day = 0;                    // on which it came; 0: unknown
    bool HasPlace() const;
    bool IsPaidBy(const std::string& account) const;
    bool IsOpenTo(const std::string& account) const;
    void Claim(const std::string& account);
    static void Describe(Type<ReceiptNote>& t);
};

// What the record needs of the floors above it. The shop answers.
struct ShopHooks {
    virtual bool IsFlashSaleOn(int promotionId) const = 0;
    virtual void GiveSummonedRune(const RuneItem& rune) const = 0;
    virtual void ReportPurchases(int count, float revenue) const = 0;
    static const ShopHooks& Current() { return *current; }

  protected:
    ShopHooks() { current = this; }
    ~ShopHooks() = default;

  private:
    static inline const ShopHooks* current = nullptr;
};

class ShopData final : public SavedRecord<ShopData> {
  public:
    ShopData();
    static void Describe(Type<ShopData>& t);
    void InitData() override;
    void RefreshData() override;

    // Videos for scrolls, the free rune chest, a tower that can be had: one for each.
    int GetCountNotifyBadge() const;

    // ---- purchases in the store ----
    OrderedMap<std::string, int> Items;  // how often each product was bought
    int NumberBuyIAP = 0;
    float RevenueBuyIAP = 0;
    void AddItemPurchase(const std::string& productId);
    bool CheckItemPurchased(const std::string& productId) const;
    void AddNumberBuyIAP(int number, float revenue);  // saved

    // ---- what comes from outside, and once: purchases by their transaction, gift codes by CodeId. The store
    // and the cloud deliver until they hear that it has arrived; a backup knows only what came before it.
    // Each belongs to the account that was signed in when it came. ----
    using Receipts = OrderedMap<std::string, std::string>;  // what has come, as its giver reads it
    static std::string CodeId(const std::string& code) { return "code " + code; }
    // What it has brought is in his account: a copy of the game pays for it, too, but no other game of his.
    static constexpr std::string_view kPaidForAccount = "tournament energy ";
    static std::string ShortId(const std::string& id);
    // One without an id is never known.
    bool HasReceived(const std::string& id) const;
    void NoteReceived(const std::string& id, const std::string& what, const Purse& money = {});
    // It was paid while nobody was signed in.
    void NotePayer(const std::string& id, const std::string& payer);
    // For a receipt that is about to come along from there: it is as old as there.
    void TakeDaysOf(const ShopData& from, const Receipts& come);
    int64_t DaysSince(const std::string& id) const;  // 0 when nobody knows
    size_t CountReceived() const { return receipts.Count() + transactions.size(); }
    const Receipts& LastReceipts() const { return receipts; }
    // What that account has in the other one, and not in this one. Of another game it is what he has paid for
    // himself.
    Receipts ReceiptsOnlyIn(const ShopData& other, const std::string& account, bool isSameGame) const;
    // Only what he is known to have paid for.
    Receipts PurchasesOnlyIn(const ShopData& other, const std::string& account) const;
    // The money that has come by them; none when one of them is older than such notes.
    std::optional<Purse> MoneyOf(const Receipts& received) const;
    // He takes the game along, with what came while nobody was signed in (ReceiptNote). Who deletes it makes
    // room again.
    void ClaimReceipts(const std::string& account);
    void ReleaseReceipts(const std::string& account);
    // Who has taken another copy of the game along has taken this one.
    void ClaimReceiptsAs(const ShopData& copy);
    // What has come from that copy, and somebody else has paid for, stays his.
    void KeepPayersOf(const ShopData& copy, const Receipts& come);
    // Others have bought something in this game, and there is no place for that account. When nobody is
    // signed in: any account has.
    bool HasPurchasesOfOthers(const std::string& account) const;

    // ---- plans and offers ----
    PlanRecord SmallPlan, BigPlan;
    ::GrowthData GrowthData;
    ::MembershipData MembershipData;
    PromotionBundleData Promotion1, Promotion2;
    OfferSnooze StarterPackData, ExpertPackSnooze, SkinBundleData, DragonSkinBundleData;
    OfferSnooze SummerVacationData, NewRuneEventData, RookieRushEventData, EventReinhardSkinData;
    ::TowerBundleData TowerBundleData;
    ::AllHeroBundleData AllHeroBundleData;
    ::EventHeroSkinOfferData EventHeroSkinOfferData;
    bool starterPackPurchased = false, expertPackPurchased = false;
    int64_t timeEndStarterPack = 0, timeEndExpertPack = 0;  // the world map sets these three
    bool IsPremiumReceived = false;
    // For this run.
    bool IsOpenedPopupSpecialBundle = false, IsOpenedPopupChallengerBundle = false;
    bool IsFirstOpenPromotionFlashSale = false;
    // None but for 0 and 1.
    PromotionBundleData* GetPromotionUserData(int index);

    // The older plan, which counts its days down.
    int OlderPlanDaysLeft = 0;
    void SetOlderPlanDaysLeft(int days) { OlderPlanDaysLeft = days; }
    bool CanBuyOlderPlan() const { return OlderPlanDaysLeft < 1; }
    bool CanReceiveOlderPlan() const;

    // ---- flash sales, by their rows; an id below 0 is never open ----
    SubRecordMap<int, PromotionFlashSaleBundleData> FlashSaleRecords;
    PromotionFlashSaleBundleData* GetOrCreatePromotionFlashSale(int promotionId);
    void BeginOfferTime(int id);
    void BeginOfferPause(int id);
    bool OpenIfDue(int id);
    bool OpenUnlessPaused(int id);
    int64_t OfferSecondsLeft(int id);
    int64_t OfferPauseLeft(int id);
    // The place of the last one that is open, or -1.
    int LastOpenFlashSale();

    // ---- the bundles of the shop ----
    static constexpr int MapUnlockSpecialBundle = 9;
    bool CheckOpenSaleBundle(const SaleBundleItemData* bundle) const;
    bool CheckOpenSaleBundleChallenger(const SaleBundleItemData& bundle) const;

    int64_t EndOfChampionBundle = 0;  // 0 for none
    int SaleBundleChampionType = 0;
    bool CheckOpenSaleBundleChampion() const;
    bool IsSaleBundleChampionPurchase() const { return numberBuySaleBundleChampion > 0; }
    // Before the product is counted.
    void CountChampionBundle(const std::string& productId);
    void SetEndOfChampionBundle(int64_t time) { EndOfChampionBundle = time; }

    int64_t TimeEndSpecialBundle = 0;
    std::vector<int> HeroSelectedSpecial;  // whom its purchase brings
    bool CheckConditionSaleBundleSpecial() const;
    bool CheckCanBuySpecialBundle() const;
    bool CheckOpenSpecialBundleTime() const;
    void SetHeroIdSelectedSpecialBundle(std::vector<int> list) { HeroSelectedSpecial = std::move(list); }

    // ---- the rune chest ----
    static constexpr int kFreeRuneSeconds = 14400;
    int64_t TimeFreeOpenRune = 0;
    // Runes that are paid and not yet shown. Put them here with the payment: the next start gives them.
    std::vector<RuneItem> waitingRunes;
    // For a free chest that is being opened: now + kFreeRuneSeconds.
    void BeginFreeChestWait(int64_t time);
    // A clock that ran ahead must not keep the chest shut until that date.
    void ShortenFreeChestWait();
    void EndFreeChestWait();
    bool CheckCanFreeOpenRune() const;
    void GiveWaitingRunes();  // saved

    // ---- the third branches and the dragons; RewardUtils::AddUnlockTowerPurpleData gives one ----
    ::DragonTowerUserData DragonTowerUserData;
    bool HasPurpleTower(UnlockTowerPurpleType type) const;
    bool HasPurpleTower(int id) const { return HasPurpleTower(UnlockTowerPurpleType(id)); }
    bool CheckUnlockTowerDragon(int id) const;
    bool HasIceDragon() const { return HasPurpleTower(UnlockTowerPurpleType::IceDragon); }
    void GivePurpleTower(UnlockTowerPurpleType type);
    // One of the three grown dragons is missing.
    bool LacksGrownDragon() const;
    // He has the stars for one that he lacks.
    bool CheckCanUnlockNewTowerPurple() const;
    // All quests for a dragon that he lacks are done.
    bool CheckCanUnlockNewTowerDragon() const;
    // The same for one row of the shop; the quests set it.
    static inline bool (*askDragonQuests)(int rowId) = nullptr;

    // ---- what he has chosen, by DataUtils::GetKeySelected. It stays until it is cleared: a screen that
    // sells the same choice of a hero again clears it after the purchase. ----
    void SetItemSelected(const std::string& key, const GiftItem& item);  // saved
    std::optional<GiftItem> GetItemSelected(const std::string& key) const;
    const RuneItem* GetRuneItemSelect(const std::string& key) const { return RunesSelected.Find(key); }
    const HeroPieceItem* GetHeroPieceItem(const std::string& key) const {
        return HeroPieceItemsSelected.Find(key);
    }
    const BaseItem* GetItemSelectedWithoutRune(const std::string& key) const {
        return ItemsSelected.Find(key);
    }
    // The choices for all places of the product that this key belongs to.
    std::vector<GiftItem> GetAllItemSelectedByProduct(std::string_view key) const;
    std::vector<GiftItem> GetAllItemSelectedByProductWithoutHeroPiecesItemSelect(std::string_view key) const;
    // Without runes and pieces.
    std::vector<GiftItem> GetAllItemSelectWithProductId(std::string_view productId) const;
    void ClearItemSelected(const std::string& key);
    // Before these, the same stands for what he has ordered.
    static constexpr std::string_view kOrdered = "ordered:";
    // They stay with what he has paid for: a copy of this game that gets it later finds them there.
    void KeepChoicesFor(const std::string& transaction, std::string_view productId);
    // Answers what it has replaced: something else may be paid for and on its way.
    std::vector<std::pair<std::string, GiftItem>> RecallChoicesFor(const std::string& transaction);
    std::set<int> HeroesChosenFor(const std::string& transaction) const;
    void TakeChoicesOf(const ShopData& from);  // of all that was paid there
    // What was ordered on this device may still be on its way when another copy takes that one's place, or
    // that of one that waits here.
    void TakeOrdersOf(const ShopData& before, const ShopData& waiting);
    void ClearItemSelectedWithProductId(std::string_view productId);

    std::optional<RuneItem> RuneBattleOrderSelected;
    void SetGiftsWinning(std::vector<BaseItem> heroes, std::vector<RuneItem> runes);
    std::vector<GiftItem> ListGiftsSelectedWinning() const;

  private:
    std::vector<std::pair<std::string, GiftItem>> ChoicesWith(std::string_view prefix) const;
    // None for what is no such tower.
    int* TowerCounter(UnlockTowerPurpleType type);
    bool IsUnbought(int saleBundle) const;

    Receipts receipts;  // the last ones
    OrderedMap<std::string, ReceiptNote> notes;
    std::vector<std::string> transactions;  // of all before them, by which they are known for good
    int numberBuySaleBundleChampion = 0;
    std::optional<double> timeSinceFreeOpenRune;  // of this run's last free chest, by DeviceClock::Elapsed
    int unlockTowerPurpleArcher = 0, unlockTowerPurpleBarrack = 0;
    int unlockTowerPurpleMage = 0, unlockTowerPurpleGolem = 0;
    int64_t TimeOpenFourTowerPurple = 0;  // kept as it was stored
    OrderedMap<std::string, BaseItem> ItemsSelected;
    OrderedMap<std::string, RuneItem> RunesSelected;
    OrderedMap<std::string, HeroPieceItem> HeroPieceItemsSelected;
    std::vector<BaseItem> heroSelectedWinning;
    std::vector<RuneItem> runeSelectedWinning;

  public:
    // ---- nobody calls these at present ----
    bool CheckCanBuyBundleChallenger() const;
    void SetTypeSaleBundleChampion(int type) { SaleBundleChampionType = type; }
    bool CheckCanReOpenSpecialBundleTime() const;
    bool CheckOpenSpecialBundle() const;
    void SetTimeEndSpecialBundle(int64_t time);  // saved
    void ClearHeroIdSelectedSpecialBundle() { HeroSelectedSpecial.clear(); }
    bool UnlockTowerPurpleArcher() const { return unlockTowerPurpleArcher > 0; }
    bool UnlockTowerPurpleBarrack() const { return unlockTowerPurpleBarrack > 0; }
    bool UnlockTowerPurpleMage() const { return unlockTowerPurpleMage > 0; }
    bool UnlockTowerPurpleGolem() const { return unlockTowerPurpleGolem > 0; }
    void SetRuneBattleOrderSelected(const RuneItem& rune) { RuneBattleOrderSelected = rune; }
    void ClearCacheGiftSelectedWinning() { SetGiftsWinning({}, {}); }
};
