// Priced offers: whatever the shop, the hero room and the events sell, for real money, for gems or for
// nothing. For a card: GiftWithBonus, or a bundle's GiftsToShow, is what it shows; PriceInGame its
// price in the game, IAPManager::GetPrice that in the store.
#pragma once
#include "data/base_data.h"
#include "data/csv.h"
#include "data/item.h"
#include "data/player_view.h"

// The row's own id, quantity and type are the one item that it grants.
struct ShopItemData : BaseItemData {
    std::string productID;  // in the store; empty for what is paid in the game or free
    float price = 0;        // the list price
    float pricePrevious = 0;
    int quantityPrevious = 0;  // both are shown crossed out
    ItemType itemBuyType = ItemType::Ruby;
    int itemBuyQuantity = 0;  // the price in the game: so many of that item
    int consumable = 0;       // above 0: can be bought again and again
    int isPromoIAP = 0;
    float bonus = 0;     // per cent more of the item
    float vipPoint = 0;  // Mileage that comes with it
    int comingSoon = 0;
    bool isChampion = false;
    int limitNumberInDay = 0;
    int limitTotalNumber = 0;
    int64_t timeResetNextBuy = 0;  // days, or seconds for flash sales
    int dayNumberReceive = 0;
    int imageId = 0;
    int order = 0;
    // What settings give an offer in place of the one item, and its name among the player's choices when it
    // has no product id.
    std::vector<GiftItem> gifts;
    std::string keySave;

    ShopItemData() = default;
    ShopItemData(const ShopItemData&) = default;
    ShopItemData& operator=(const ShopItemData&) = default;
    virtual ~ShopItemData() = default;

    // What a purchase gives. Whatever chance decides is drawn anew by each call: grant and show the same
    // list.
    virtual std::vector<GiftItem> RollGifts() const { return {GetGiftItem()}; }
    BaseItem GetGiftItem() const { return *this; }
    BaseItem PriceInGame() const { return {0, itemBuyQuantity, itemBuyType}; }
    // What the store is to ask for it, in dollars.
    virtual float StorePrice() const { return price; }
    // As settings list them: RewardUtils::ResolvedGifts draws them and puts his choices in.
    const std::vector<GiftItem>& GetGiftsConfig() const { return gifts; }
    // The item with the bonus on top.
    BaseItem GiftWithBonus() const;
    // None when nothing comes with it.
    std::optional<BaseItem> GetVipPointItem() const;
    int GetVipPoint() const;

    bool IsConsumable() const { return consumable > 0; }
    bool IsLimitNumberInDay() const { return limitNumberInDay > 0; }
    bool IsInStore() const { return !productID.empty(); }
    bool CostsNothing() const { return productID.empty() && itemBuyQuantity < 1; }
    bool HasPriceInGame(bool checkNullProduct) const {
        return !(checkNullProduct && IsInStore()) && itemBuyQuantity > 0;
    }
    // How many times its price it cost before; 1 without a price.
    float GetMultiplier() const { return price > 0 ? pricePrevious / price : 1; }

    void ParseData(const CsvRow& row);
    static void Describe(Type<ShopItemData>& t);

    // ---- nobody calls these at present ----
    int GetSaleOffPercentDisplay() const;
    const GiftItem& GetFirstGiftsConfig() const { return gifts.at(0); }
    bool IsPromoIAP() const { return isPromoIAP > 0; }
};
using ShopItem = ShopItemData;
using ShopGemItemData = ShopItemData;
using ShopStaminaItemData = ShopItemData;
TABLE_RECORD(ShopExpHero, ShopItemData);
TABLE_RECORD(ShopGem, ShopGemItemData);
TABLE_RECORD(ShopCrystal, ShopItemData);
TABLE_RECORD(ShopStamina, ShopStaminaItemData);
TABLE_RECORD(ShopItem, ShopItemData);
TABLE_RECORD(ShopAutoBundle, ShopItemData);  // automatic skills for a while, and for good
TABLE_RECORD(RewardSpin, BaseItemData);

// What the points buy that come with purchases.
struct ShopMileageItemData : ShopItemData {
    int position = 0;
    std::string MyName() const;
    static void Describe(Type<ShopMileageItemData>& t) { t.Base<ShopItemData>(); }
};
TABLE_RECORD(ShopMileage, ShopMileageItemData);

// How a hero of the hero room, or one of the late towers, is won.
struct ShopUnlockHeroItemData : ShopItemData {
    float purchasePrice = 0;  // in the store
    int mapUnlockId = 0;      // the map whose victory gives the hero; -1 for none
    int eventType = 0;        // the live event that gives the hero; 0 for none

    float StorePrice() const override { return purchasePrice; }
    UnlockTowerPurpleType GetUnlockTowerPurpleType() const { return static_cast<UnlockTowerPurpleType>(id); }
    // False for a tower that is announced and cannot be had yet.
    bool IsReleased() const { return comingSoon < 1; }
    static void Describe(Type<ShopUnlockHeroItemData>& t);
};
TABLE_RECORD(ShopUnlockHero, ShopUnlockHeroItemData);
TABLE_RECORD(ShopUnlockPurpleTower, ShopUnlockHeroItemData);

ENUM(SaleBundleConditionType, PassMap, HeroOwner, None)

// What the player must have before a bundle is offered.
struct SaleBundleConditionData : BaseItemData {
    SaleBundleConditionType conditionType = SaleBundleConditionType::PassMap;
    int ConditionValue = 0;  // the map or the hero

    bool IsConditionMet() const;
    void ParseData(const CsvRow& row);
    static void Describe(Type<SaleBundleConditionData>& t);
};

// Several items for one price: the first row of an offer is its price, each row one item.
struct SaleBundleItemData : ShopItemData {
    static constexpr int kChallenger = 12, kSpecial = 13;  // among the bundles of the shop
    std::vector<ShopItemData> itemList;
    std::vector<SaleBundleConditionData> conditions;

    // Runes are of any kind and the highest star; what he chooses is what he has chosen for its place.
    std::vector<GiftItem> RollGifts() const override;
    // To be shown: nothing is drawn or chosen, the places are those of the choices, the points come last.
    virtual std::vector<GiftItem> GiftsToShow() const;
    GiftItem GetRawOneGiftItemData() const { return GiftsToShow().at(0); }
    int NumberItem() const { return static_cast<int>(itemList.size()); }
    // None beyond the last.
    const ShopItemData* GetItem(int index) const;
    std::vector<GiftItem> GetHeroes() const;
    std::vector<int> FindIndexByType(ItemType itemType) const;

    bool IsConditionMet() const;
    const SaleBundleConditionData* GetCondition(SaleBundleConditionType conditionType) const;
    // For the player; empty for what needs no map.
    static std::string GetConditionDetails(const SaleBundleConditionData& condition);

    void AddData(const CsvRow& row) { AddData(CSVReader::Parse<ShopItemData>(row)); }
    void AddData(ShopItemData record) { itemList.push_back(std::move(record)); }
    void AddCondition(const SaleBundleConditionData& condition) { conditions.push_back(condition); }
    void ClearData() { itemList.clear(); }
    static void Describe(Type<SaleBundleItemData>& t) { t.Base<ShopItemData>(); }

  protected:
    // What the item at that place gives.
    virtual std::vector<GiftItem> GiftsAt(int place) const;
    // The same where nothing is chosen by its place, and points are those of the item's own row.
    std::vector<GiftItem> UnchosenGiftsAt(int place) const;

  public:
    // ---- nobody calls these at present ----
    std::string GetAllConditionDetails() const;
    void SetSaleBundleId(int value) { id = value; }
};
TABLE_RECORD(ShopSaleBundle, SaleBundleItemData);
TABLE_RECORD(ShopPromotion, SaleBundleItemData);
TABLE_RECORD(ShopPromotionFlashSale, SaleBundleItemData);
TABLE_RECORD(BUNDLE_STARTER_PACK, SaleBundleItemData);
TABLE_RECORD(BUNDLE_FIRST_PURCHASE, SaleBundleItemData);
TABLE_RECORD(SHOP_SKIN_BUNDLE, SaleBundleItemData);
TABLE_RECORD(ShopTowerBundle, SaleBundleItemData);
TABLE_RECORD(ShopTowerDragonBundle, SaleBundleItemData);
TABLE_RECORD(SHOP_ALL_HERO_BUNDLE, SaleBundleItemData);
TABLE_RECORD(MEMBERSHIP_BUNDLE, SaleBundleItemData);

// Its item HeroSelectedSpecial stands for so many of the heroes whom the player has chosen.
struct SaleBundleSpecialItemData : SaleBundleItemData {
    static void Describe(Type<SaleBundleSpecialItemData>& t) { t.Base<SaleBundleItemData>(); }

  protected:
    std::vector<GiftItem> GiftsAt(int place) const override;
};

// With the one rune that he has chosen for it.
struct SaleBundleBattleOrderItemData : SaleBundleItemData {
  protected:
    std::vector<GiftItem> GiftsAt(int place) const override;
};

// With the heroes and runes that he has chosen for it, in place of its own.
struct SaleBundleWinningItemData : SaleBundleItemData {
    std::vector<GiftItem> RollGifts() const override;
};

// A hero, and what he brings along. Nothing in it can be chosen.
struct ShopHeroItemData : SaleBundleItemData {
    std::vector<GiftItem> GiftsToShow() const override;
    static void Describe(Type<ShopHeroItemData>& t) { t.Base<SaleBundleItemData>(); }

  protected:
    std::vector<GiftItem> GiftsAt(int place) const override;
};
TABLE_RECORD(ShopHero, ShopHeroItemData);

// A look for a short time at a lower price. Its id is the hero's.
struct HeroSkinOfferData : ShopItemData {
    float pricePrev = 0;
    float benefit = 0;  // per cent, as the offer shows it
    float discount = 0;

    // Whether the player has the look already; also true for an offer without one.
    bool CheckSkinUnlocked() const;
    static void Describe(Type<HeroSkinOfferData>& t);
};

// A look as a reward.
struct SkinItem : BaseItem {
    int idSkin = 0;
    SkinItem() = default;
    SkinItem(int id, int quantity, ItemType type, int idSkin)
        : BaseItem(id, quantity, type), idSkin(idSkin) {}
    static void Describe(Type<SkinItem>& t) {
        t.Base<BaseItem>();
        t.Field("skin_id", &SkinItem::idSkin).Json("0");
    }
};

// A look for a hero.
struct UnlockHeroSkinItemData : SaleBundleItemData {
    ItemType itemSkinType = ItemType::None;
    int skinId = 0;
    int skinRarity = 0;
    int topazPrice = 0;
    bool isLock = false;  // never among the looks that a player may choose from
    std::vector<int> exclusiveEventType;

    void ParseData(const CsvRow& row);
    static void Describe(Type<UnlockHeroSkinItemData>& t);
};
TABLE_RECORD(UNLOCK_HERO_SKIN, UnlockHeroSkinItemData);
// The look that an item such as DaenaSkinHalloween is.
int GetSkinId(ItemType itemType, int skinIdDefault);
// How rare a look is, from 0 to 4; -1 for any other thing.
int SkinRarity(const GiftItem& item);

// ---- nobody uses these names at present ----
using ShopGoldItemData = ShopItemData;
