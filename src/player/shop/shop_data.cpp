/*
 * Keeps the shop's lasting record: purchases and their receipts, timed offers, the free rune
 * chest, tower counters and the player's choices for bundles. A receipt and its ReceiptNote share
 * one id, and the accounts in the note decide who may take the receipt over from another copy of
 * the record. Choices lie in three maps by kind, under keys made of product and place, with a
 * prefix while they belong to an order or a paid transaction. Some methods queue a save
 * themselves; others, such as AddItemPurchase and ClearItemSelected, leave that to the caller.
 */
#include "player/shop/shop_data.h"

#include "data/build_settings.h"
#include "data/names/pref_keys.h"
#include "data/records/shop.h"
#include "engine/core/strings.h"
#include "engine/storage/preferences.h"
#include "framework/device/connectivity.h"
#include "framework/events/event_dispatcher.h"
#include "framework/text/security_helper.h"
#include "framework/time/time_manager.h"
#include "platform/device_clock.h"
#include "player/base_user.h"

void ReceiptNote::Describe(Type<ReceiptNote>& t) {
    // The money that came with a receipt is the note's own base part, which is why MoneyOf can add
    // notes up as purses.
    t.Base<Purse>();
    t.Field("accounts", &ReceiptNote::accounts).Json("2");
    t.Field("isShared", &ReceiptNote::isShared).Json("3");
    t.Field("day", &ReceiptNote::day).Json("4");
}

// Who has paid on a phone may have another account than the phone, and his brother may sign in before him. So
// two others have a place beside the phone's. That is no mint: each has it once, in this game only, and a
// third one has nothing.
static constexpr size_t kPlaces = 3;
// A note without accounts takes the first comer, shared or not. After that only a shared one takes
// more, until it holds three.
bool ReceiptNote::HasPlace() const { return accounts.empty() || (isShared && accounts.size() < kPlaces); }

// "": nobody knows yet.
static std::string PayerOf(const ReceiptNote& note) {
    // NoteReceived may store an empty name when the phone's payer is not known, so empty entries
    // are passed over.
    const auto known = std::ranges::find_if_not(note.accounts, &std::string::empty);
    return known == note.accounts.end() ? "" : *known;
}
bool ReceiptNote::IsPaidBy(const std::string& account) const {
    const std::string payer = PayerOf(*this);
    // An unknown payer excludes nobody. Without an account, shared notes alone count. Otherwise it
    // must be the first known name: with accounts {a, b}, a has paid and b has merely claimed.
    return payer.empty() || (account.empty() ? isShared : payer == account);
}
bool ReceiptNote::IsOpenTo(const std::string& account) const {
    // Wider than IsPaidBy: an account that has claimed a place, or could still get one, is let in
    // as well. An empty account gets no such place.
    return IsPaidBy(account) ||
           (!account.empty() && (HasPlace() || std::ranges::count(accounts, account) > 0));
}

ShopData::ShopData() : SavedRecord(PlayerPrefsConstants::SHOP_DATA) {}

// The starting values come from a newly built record, so there is no list of them to keep up here.
void ShopData::InitData() { InsertData(ShopData()); }

// The short keys are text, so "3" and "03" are different fields. They name the values in stored
// records: a key that is changed or given to another field would lose or mix up what players have.
void ShopData::Describe(Type<ShopData>& t) {
    t.Field("items", &ShopData::Items).Json("0");
    t.Field("numberBuySaleBundleChampion", &ShopData::numberBuySaleBundleChampion).Json("1");
    t.Field("timeRemainSalebundleChampion", &ShopData::EndOfChampionBundle).Json("2");
    t.Field("timeFreeOpenRune", &ShopData::TimeFreeOpenRune).Json("3");
    t.Field("olderPlanDaysLeft", &ShopData::OlderPlanDaysLeft).Json("4");
    t.Field("salebundleChampionType", &ShopData::SaleBundleChampionType).Json("5");
    t.Field("heroSelectedSpecial", &ShopData::HeroSelectedSpecial).Json("00");
    t.Field("timeEndSpecialBundle", &ShopData::TimeEndSpecialBundle).Json("01");
    t.Field("unlockTowerPurpleArcher", &ShopData::unlockTowerPurpleArcher).Json("03");
    t.Field("unlockTowerPurpleBarrack", &ShopData::unlockTowerPurpleBarrack).Json("04");
    t.Field("unlockTowerPurpleMage", &ShopData::unlockTowerPurpleMage).Json("05");
    t.Field("unlockTowerPurpleGolem", &ShopData::unlockTowerPurpleGolem).Json("06");
    t.Field("numberBuyIAP", &ShopData::NumberBuyIAP).Json("07");
    t.Field("timeOpenFourTowerPurple", &ShopData::TimeOpenFourTowerPurple).Json("08");
    t.Field("heroSelectedWinning", &ShopData::heroSelectedWinning).Json("09");
    t.Field("runeSelectedWinning", &ShopData::runeSelectedWinning).Json("010");
    t.Field("runeBattleOrderSelected", &ShopData::RuneBattleOrderSelected).Json("011");
    t.Field("openRuneReward", &ShopData::waitingRunes).Json("012");
    t.Field("smallPlan", &ShopData::SmallPlan).Json("12");
    t.Field("bigPlan", &ShopData::BigPlan).Json("13");
    t.Field("growthData", &ShopData::GrowthData).Json("14");
    t.Field("promotion1", &ShopData::Promotion1).Json("15");
    t.Field("promotion2", &ShopData::Promotion2).Json("16");
    t.Field("starterPackData", &ShopData::StarterPackData).Json("17");
    t.Field("firstPurchaseData", &ShopData::ExpertPackSnooze).Json("18");
    t.Field("skinBundleData", &ShopData::SkinBundleData).Json("19");
    t.Field("membershipData", &ShopData::MembershipData).Json("20");
    t.Field("revenueBuyIAP", &ShopData::RevenueBuyIAP).Json("21");
    t.Field("starterPackPurchased", &ShopData::starterPackPurchased).Json("22");
    t.Field("expertPackPurchased", &ShopData::expertPackPurchased).Json("23");
    t.Field("timeEndStarterPack", &ShopData::timeEndStarterPack).Json("24");
    t.Field("timeEndExpertPack", &ShopData::timeEndExpertPack).Json("25");
    t.Field("isPremiumReceived", &ShopData::IsPremiumReceived).Json("26");
    t.Field("dragonSkinBundleData", &ShopData::DragonSkinBundleData).Json("27");
    t.Field("mapFlashSale", &ShopData::FlashSaleRecords).Json("28");
    t.Field("itemsSelected", &ShopData::ItemsSelected).Json("29");
    t.Field("runesSelected", &ShopData::RunesSelected).Json("30");
    t.Field("towerBundleData", &ShopData::TowerBundleData).Json("31");
    t.Field("allHeroBundleData", &ShopData::AllHeroBundleData).Json("32");
    t.Field("heroPieceItemsSelected", &ShopData::HeroPieceItemsSelected).Json("33");
    t.Field("summerVacationData", &ShopData::SummerVacationData).Json("34");
    t.Field("newRunEventData", &ShopData::NewRuneEventData).Json("35");
    t.Field("rookieRushEventData", &ShopData::RookieRushEventData).Json("36");
    t.Field("eventHeroSkinOfferData", &ShopData::EventHeroSkinOfferData).Json("37");
    t.Field("eventReinhardSkinData", &ShopData::EventReinhardSkinData).Json("38");
    t.Field("dragonTowerUserData", &ShopData::DragonTowerUserData).Json("39");
    t.Field("transactions", &ShopData::transactions).Json("40");
    t.Field("receipts", &ShopData::receipts).Json("41");
    t.Field("notes", &ShopData::notes).Json("42");
}

static int64_t ServerSeconds() { return TimeManager::Instance().NowInSeconds(); }
static const ProgressRecord& PlayerProgress() { return BaseUser::Instance().ProgressData; }

// Beside the record: when the next chest would be free if he had taken the last one as soon as it was. By a
// clock that runs ahead he takes some too early, never more than some days' worth: those are waited for.
static constexpr std::string_view kChestPaidUntil = "past.chest";

static int64_t ChestPaidUntil() {
    constexpr int64_t kSomeDays = 4 * TimeManager::kDay;
    int64_t time = 0;
    ParseNumber(Preferences::Instance().GetText(kChestPaidUntil), time);
    // A note that lies four days ahead or more counts as none: three days ahead is kept, five days
    // ahead gives 0.
    return time < TimeManager::Instance().SeasonNowInSeconds() + kSomeDays ? time : 0;
}

void ShopData::RefreshData() {
    GiveWaitingRunes();
    // Derives the flag from the purchase count of the table's first pack. It is set here and not
    // cleared again, so a later change of that row's product leaves it standing.
    auto noteBought = [this](bool& isPurchased, TableKind table) {
        const auto& packs = BaseData::Instance().GetTableRows<SaleBundleItemData>(table);
        // The test for an empty table has to stand before packs[0].
        if (isPurchased || packs.empty() || !CheckItemPurchased(packs[0]->productID)) return;
        isPurchased = true;
        QueueSave();
    };
    noteBought(starterPackPurchased, TableKind::BUNDLE_STARTER_PACK);
    noteBought(expertPackPurchased, TableKind::BUNDLE_FIRST_PURCHASE);
}

int ShopData::GetCountNotifyBadge() const {
    const int forNothing = PlayerProgress().autoSkillData.HasVideo() + CheckCanFreeOpenRune();
    // What costs nothing is counted only while the server can be reached; a tower that he can pay
    // for counts without it.
    return (NoConnectionPanel::IsServerThere() ? forNothing : 0) + CheckCanUnlockNewTowerPurple();
}

// ---- purchases ----

void ShopData::AddItemPurchase(const std::string& productId) {
    if (!productId.empty()) ++Items[productId];
}

bool ShopData::CheckItemPurchased(const std::string& productId) const {
    const int* count = Items.Find(productId);
    // An entry with a count of 0 is not a purchase, nor is an empty product id.
    return !productId.empty() && count && *count > 0;
}

void ShopData::AddNumberBuyIAP(int number, float revenue) {
    NumberBuyIAP += number;
    RevenueBuyIAP += revenue;
    QueueSave();
    // Gets the totals so far, not this purchase alone, and so has to follow the additions.
    ShopHooks::Current().ReportPurchases(NumberBuyIAP, RevenueBuyIAP);
}

// Short, because it is kept for good.
std::string ShopData::ShortId(const std::string& id) {
    // The length is part of what is stored: with another one, HasReceived would no longer
    // recognise ids that were shortened before.
    return SecurityHelper::HashHelper::HashSHA256(id).substr(0, 12);
}

bool ShopData::HasReceived(const std::string& id) const {
    // An id may lie in receipts with its content, or in transactions, whole or shortened. All
    // three have to be asked, or an old purchase would be given again.
    return receipts.Contains(id) || std::ranges::count(transactions, id) > 0 ||
           std::ranges::count(transactions, ShortId(id)) > 0;
}

void ShopData::NoteReceived(const std::string& id, const std::string& what, const Purse& moneyOfIt) {
    constexpr size_t kRemembered = 300;  // what had come, in case that another device has to give it again
    if (id.empty()) return;
    receipts[id] = what;
    ReceiptNote& note = notes[id];
    note.rubies += moneyOfIt.rubies, note.topaz += moneyOfIt.topaz;  // a prize may come in parts
    // Keeps the first day when further parts of the same prize arrive, so DaysSince counts from
    // the beginning.
    if (note.day == 0) note.day = TimeManager::Instance().NowInDays();
    const std::string& account = BaseUser::Instance().UserInfoData.token_id;
    note.isShared = account.empty();
    // Without an account the name of the phone's payer is used, which may be empty; PayerOf then
    // answers that nobody knows. The shared mark leaves room for accounts that sign in later.
    note.accounts = {note.isShared ? Preferences::Instance().GetText(PlayerPrefsConstants::PAYER) : account};
    // The 301st receipt pushes one out. Its short id stays, so it still counts as received, but
    // its content, money and payer are gone.
    if (receipts.Count() > kRemembered) {
        // A copy of the key, because the name is still needed for the notes after its entry in
        // receipts is removed.
        const std::string oldest = receipts.begin()->first;
        transactions.push_back(ShortId(oldest));
        receipts.Remove(oldest);
        notes.Remove(oldest);
    }
    QueueSave();
}

void ShopData::NotePayer(const std::string& id, const std::string& payer) {
    ReceiptNote& note = notes[id];
    // The payer has to come first, since PayerOf takes the first known name. The current account
    // then claims a place behind him, or all places if it is the payer itself.
    note.accounts = {payer}, note.isShared = true;
    note.Claim(BaseUser::Instance().UserInfoData.token_id);
    QueueSave();
}

void ShopData::TakeDaysOf(const ShopData& from, const Receipts& come) {
    // Carries over the day of the purchase, so that DaysSince does not start afresh on the day
    // when the receipt was taken over. A note that is lacking here is created by the access.
    for (const auto& [id, what] : come)
        if (const ReceiptNote* note = from.notes.Find(id)) notes[id].day = note->day;
}
int64_t ShopData::DaysSince(const std::string& id) const {
    const ReceiptNote* note = notes.Find(id);
    // 0 stands for today as well as for a receipt without a note or a day.
    return note && note->day > 0 ? TimeManager::Instance().NowInDays() - note->day : 0;
}

ShopData::Receipts ShopData::ReceiptsOnlyIn(const ShopData& other, const std::string& account,
                                            bool isSameGame) const {
    Receipts missing;
    for (const auto& [id, what] : other.receipts) {
        // Receipts whose ids begin with this prefix stay within their own game.
        if (!isSameGame && id.starts_with(kPaidForAccount)) continue;
        const ReceiptNote* note = other.notes.Find(id);
        // Within the same game a claimed or free place is enough; from another game only the payer
        // gets it. A receipt without a note names nobody and is let through.
        const bool isHis = !note || (isSameGame ? note->IsOpenTo(account) : note->IsPaidBy(account));
        if (isHis && !HasReceived(id)) missing[id] = what;
    }
    return missing;
}
ShopData::Receipts ShopData::PurchasesOnlyIn(const ShopData& other, const std::string& account) const {
    Receipts missing = ReceiptsOnlyIn(other, account, false);
    for (const auto& [id, what] : other.receipts) {
        const ReceiptNote* note = other.notes.Find(id);
        // IsPaidBy says yes to everyone while the payer is unknown. Here that is not enough, so
        // receipts without a note or a known payer are taken out again.
        if (!note || PayerOf(*note).empty()) missing.Remove(id);
    }
    return missing;
}

std::optional<Purse> ShopData::MoneyOf(const Receipts& received) const {
    Purse all;
    for (const auto& [id, what] : received) {
        const Purse* known = notes.Find(id);
        // One receipt without a note makes the whole sum unknown, so that a part of the money is
        // not mistaken for all of it. No receipts at all give an empty purse.
        if (!known) return std::nullopt;
        all = all + *known;
    }
    return all;
}

void ReceiptNote::Claim(const std::string& account) {
    // On a shared note with {a}, a claim by b gives {a, b}, while one by a gives {a, a, a} and
    // leaves no room for others. On a full note nothing changes.
    if (!HasPlace()) return;
    if (std::ranges::count(accounts, account) == 0)
        accounts.push_back(account);
    else if (accounts[0] == account)
        accounts.resize(kPlaces, account);  // the phone's own has all places
}
void ShopData::ClaimReceipts(const std::string& account) {
    for (auto& [id, note] : notes) note.Claim(account);
    QueueSave();
}
void ShopData::ClaimReceiptsAs(const ShopData& copy) {
    for (auto& [id, note] : notes)
        if (const ReceiptNote* known = copy.notes.Find(id); known && note.isShared)
            note.accounts = known->accounts;
    QueueSave();
}
void ShopData::KeepPayersOf(const ShopData& copy, const Receipts& come) {
    const std::string& account = BaseUser::Instance().UserInfoData.token_id;
    // NoteReceived writes down the current account or the phone's payer, even if the purchase came
    // from somebody else's copy. The real payer's list is put back here, and the current account
    // then claims a place in it.
    for (const auto& [id, what] : come) {
        const ReceiptNote* known = copy.notes.Find(id);
        ReceiptNote* note = notes.Find(id);
        // Left alone where either side lacks the note or where this account counts as the payer
        // anyway.
        if (!known || !note || known->IsPaidBy(account)) continue;
        note->accounts = known->accounts, note->isShared = known->isShared;
        note->Claim(account);
    }
    QueueSave();
}
void ShopData::ReleaseReceipts(const std::string& account) {
    for (auto& [id, note] : notes)
        if (note.isShared) std::erase(note.accounts, account);
    QueueSave();
}

bool ShopData::HasPurchasesOfOthers(const std::string& account) const {
    return std::ranges::any_of(receipts, [&](const auto& receipt) {
        const ReceiptNote* note = notes.Find(receipt.first);
        // Looks only at receipts whose content is a product with a purchase count. A receipt
        // without a note is not held to be another's.
        return note && !note->IsOpenTo(account) && CheckItemPurchased(receipt.second);
    });
}

// ---- offers ----

PromotionBundleData* ShopData::GetPromotionUserData(int index) {
    return index == 0 ? &Promotion1 : index == 1 ? &Promotion2 : nullptr;
}

bool ShopData::CanReceiveOlderPlan() const {
    return BaseUser::Instance().Daily.CanReceiveOlderPlan() && OlderPlanDaysLeft > 0;
}

PromotionFlashSaleBundleData* ShopData::GetOrCreatePromotionFlashSale(int promotionId) {
    // Offers with a negative id have no record. For others one is made on first use, and its id is
    // written each time, because the sale falls back on PromotionId when asked with an id below 0.
    if (promotionId < 0) return nullptr;
    PromotionFlashSaleBundleData& sale = FlashSaleRecords[promotionId];
    sale.PromotionId = promotionId;
    return &sale;
}

void ShopData::BeginOfferTime(int id) {
    if (auto* sale = GetOrCreatePromotionFlashSale(id)) sale->BeginOfferTime(id);
}
void ShopData::BeginOfferPause(int id) {
    if (auto* sale = GetOrCreatePromotionFlashSale(id)) sale->BeginOfferPause();
}
// The id is tested first because GetOrCreatePromotionFlashSale gives null for a negative one.
bool ShopData::OpenIfDue(int id) { return id >= 0 && GetOrCreatePromotionFlashSale(id)->OpenIfDue(id); }
bool ShopData::OpenUnlessPaused(int id) {
    return id >= 0 && GetOrCreatePromotionFlashSale(id)->OpenUnlessPaused(id);
}
int64_t ShopData::OfferSecondsLeft(int id) {
    return id < 0 ? 0 : GetOrCreatePromotionFlashSale(id)->OfferSecondsLeft();
}
int64_t ShopData::OfferPauseLeft(int id) {
    return id < 0 ? 0 : GetOrCreatePromotionFlashSale(id)->OfferPauseLeft();
}

int ShopData::LastOpenFlashSale() {
    const auto& sales = BaseData::Instance().GetTableRows<TableKind::ShopPromotionFlashSale>();
    int last = -1;
    // Runs on after a hit, so that every sale that is due gets its time begun. The result is the
    // row's place in the table, not its id, and -1 if none is open.
    for (size_t i = 0; i < sales.size(); ++i)
        if (OpenIfDue(sales[i]->id)) last = static_cast<int>(i);
    return last;
}

// ---- bundles ----

static constexpr int kMapOfBundles = 4;

bool ShopData::CheckOpenSaleBundle(const SaleBundleItemData* bundle) const {
    if (!bundle) return false;
    // These two follow their own conditions and have to be sorted out before the test for the map.
    if (bundle->id == SaleBundleItemData::kSpecial) return CheckConditionSaleBundleSpecial();
    if (bundle->id == SaleBundleItemData::kChallenger) return CheckOpenSaleBundleChallenger(*bundle);
    if (!PlayerProgress().IsMapWon(kMapOfBundles)) return false;
    // A bundle that can be bought once is gone as soon as its product has an entry.
    if (!bundle->IsConsumable() && Items.Contains(bundle->productID)) return false;
    if (bundle->id != 0 && bundle->id != 1) return true;
    // Bundles 0 and 1 stand back while the champion bundle is open, and are then offered only to a
    // player who has none of their heroes.
    return !CheckOpenSaleBundleChampion() && CheckOpenSaleBundleChallenger(*bundle);
}

bool ShopData::CheckOpenSaleBundleChallenger(const SaleBundleItemData& bundle) const {
    const std::vector<GiftItem> heroes = bundle.GetHeroes();
    // One owned hero closes the bundle; a bundle without heroes stays open, as none_of holds for
    // an empty list.
    return std::none_of(heroes.begin(), heroes.end(),
                        [](const GiftItem& hero) { return PlayerProgress().HasHero(hero.id); });
}

bool ShopData::IsUnbought(int saleBundle) const {
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopSaleBundle>(saleBundle);
    return row && !Items.Contains(row->productID);
}
bool ShopData::CheckCanBuyBundleChallenger() const { return IsUnbought(SaleBundleItemData::kChallenger); }
bool ShopData::CheckCanBuySpecialBundle() const { return IsUnbought(SaleBundleItemData::kSpecial); }

bool ShopData::CheckOpenSaleBundleChampion() const {
    // An end of 0 means that no time has been set, and then the bundle is open without limit.
    return PlayerProgress().IsMapWon(kMapOfBundles) && !IsSaleBundleChampionPurchase() &&
           (EndOfChampionBundle == 0 || EndOfChampionBundle > ServerSeconds());
}

void ShopData::CountChampionBundle(const std::string& productId) {
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::ShopSaleBundle>();
    auto isIt = [&](const auto* row) { return row->isChampion && row->productID == productId; };
    // Has to run before AddItemPurchase for the same product: afterwards the product counts as
    // purchased and the champion bundle would not be counted.
    if (!CheckItemPurchased(productId) && std::any_of(rows.begin(), rows.end(), isIt))
        ++numberBuySaleBundleChampion;
}

bool ShopData::CheckConditionSaleBundleSpecial() const {
    // Asks for an earlier purchase, the map and at least two heroes still locked.
    return !Items.IsEmpty() && PlayerProgress().IsMapWon(MapUnlockSpecialBundle) &&
           PlayerProgress().GetLockedHeroes().size() > 1;
}

bool ShopData::CheckOpenSpecialBundleTime() const {
    return TimeManager::Instance().IsSyncedTimeWithServer && TimeEndSpecialBundle >= ServerSeconds();
}

bool ShopData::CheckCanReOpenSpecialBundleTime() const {
    constexpr int kDaysOfRest = 3;
    // More than three days must have passed since the end: two days after it the answer is no,
    // four days after it yes. An end that was never set lies far enough back.
    return CheckCanBuySpecialBundle() && NumberBuyIAP > 0 && TimeManager::Instance().IsSyncedTimeWithServer &&
           TimeEndSpecialBundle < ServerSeconds() - kDaysOfRest * BuildSettings::Instance().SecondsPerDay();
}

bool ShopData::CheckOpenSpecialBundle() const {
    return CheckConditionSaleBundleSpecial() && CheckOpenSpecialBundleTime() && CheckCanBuySpecialBundle();
}

void ShopData::SetTimeEndSpecialBundle(int64_t time) {
    TimeEndSpecialBundle = time;
    QueueSave();
}

// ---- the rune chest ----

void ShopData::BeginFreeChestWait(int64_t time) {
    // Reads the old time before it is overwritten below. If the chest was free at 10:00 and is
    // taken at 15:00, the note counts the wait from 10:00, so coming late costs nothing; a free
    // time still ahead is replaced by now.
    const int64_t freeSince = std::min(TimeFreeOpenRune, TimeManager::Instance().SeasonNowInSeconds());
    Preferences::Instance().SetText(kChestPaidUntil, std::to_string(freeSince + kFreeRuneSeconds));
    TimeFreeOpenRune = time;
    // Starts the second measure of the wait, which CheckCanFreeOpenRune compares with the same
    // number of seconds.
    timeSinceFreeOpenRune = DeviceClock::Elapsed();
}

void ShopData::ShortenFreeChestWait() {
    // The longest wait allowed is a full one from now, or up to the note beside the record if that
    // is later. A time below this limit stays as it is, so the wait is never lengthened here.
    const int64_t latest =
        std::max(TimeManager::Instance().SeasonNowInSeconds() + kFreeRuneSeconds, ChestPaidUntil());
    if (TimeFreeOpenRune <= latest) return;
    TimeFreeOpenRune = latest;
    QueueSave();
}

void ShopData::EndFreeChestWait() { TimeFreeOpenRune = TimeManager::Instance().SeasonNowInSeconds(); }

// Within a run the hours also have to pass on the clock that nobody can turn. The frames' own time will not
// do: it stands still while the phone is in his pocket.
bool ShopData::CheckCanFreeOpenRune() const {
    const TimeManager& clock = TimeManager::Instance();
    // The second test holds the chest back only while both times are not yet past. A note that
    // ChestPaidUntil has dropped to 0 therefore stops nothing.
    if (!clock.HasCome(TimeFreeOpenRune + 1, kFreeRuneSeconds + 1) ||
        std::min(TimeFreeOpenRune, ChestPaidUntil()) >= clock.SeasonNowInSeconds())
        return false;
    // No value means that no chest was taken in this run, so the tests above decide alone.
    return !timeSinceFreeOpenRune || DeviceClock::Elapsed() - *timeSinceFreeOpenRune >= kFreeRuneSeconds;
}

void ShopData::GiveWaitingRunes() {
    if (waitingRunes.empty()) return;
    // The list is emptied before the first rune is given, so a call that comes back here in
    // between finds nothing to give twice.
    for (const RuneItem& rune : std::exchange(waitingRunes, {})) ShopHooks::Current().GiveSummonedRune(rune);
    QueueSave();
    // The shop's save only records that nothing waits any more; the runes themselves need the save
    // of Accessories.
    BaseUser::Instance().Accessories.QueueSave();
    BaseUser::AskForBackup("[Rune] Back up when claim rune chest");
}

// ---- towers ----

int* ShopData::TowerCounter(UnlockTowerPurpleType type) {
    // The order has to match UnlockTowerPurpleType, whose number is the index. Fire stands before
    // Earth here, unlike in the declaration of DragonTowerUserData.
    int* const counters[] = {&unlockTowerPurpleArcher,
                             &unlockTowerPurpleBarrack,
                             &unlockTowerPurpleMage,
                             &unlockTowerPurpleGolem,
                             &DragonTowerUserData.unlockTowerPurpleDragon,
                             &DragonTowerUserData.unlockTowerBabyDragon,
                             &DragonTowerUserData.unlockTowerFireDragon,
                             &DragonTowerUserData.unlockTowerEarthDragon};
    const auto place = static_cast<size_t>(type);
    // A negative type becomes a huge number through the cast, so this one comparison catches both
    // ends of the range.
    return place < std::size(counters) ? counters[place] : nullptr;
}

bool ShopData::HasPurpleTower(UnlockTowerPurpleType type) const {
    // The cast only lets this const method share the lookup; the counter is read and not changed.
    const int* counter = const_cast<ShopData*>(this)->TowerCounter(type);
    return counter && *counter > 0;
}

bool ShopData::CheckUnlockTowerDragon(int id) const {
    // Relies on the dragons standing behind the other towers in the enum, with IceDragon as the
    // first.
    return id >= static_cast<int>(UnlockTowerPurpleType::IceDragon) && HasPurpleTower(id);
}

static void UnlockTowerDragonGuide(int level, int branch) {
    Guide& guide = BaseUser::Instance().GuideData;
    const int id = ConfigStatics::GetTowerIdUnlock(static_cast<int>(TowerType::Dragon), level + branch);
    UnitItem* entry = guide.Towers.Find(id);
    // Without an entry in the guide there is nothing to unlock, and the guide is not saved.
    if (!entry) return;
    entry->unlock = 1;
    guide.SaveData();
}

void ShopData::GivePurpleTower(UnlockTowerPurpleType type) {
    // Counted before the event at the end is posted, so that listeners already find the tower
    // owned. An unknown type counts nothing.
    if (int* counter = TowerCounter(type)) ++*counter;
    // The three grown dragons are branches 0, 1 and 2 above level 3, so the guide is asked for 3,
    // 4 and 5. They end at the test below; BabyDragon alone goes on to level 0 and the event.
    if (type == UnlockTowerPurpleType::FireDragon) UnlockTowerDragonGuide(3, 0);
    if (type == UnlockTowerPurpleType::EarthDragon) UnlockTowerDragonGuide(3, 1);
    if (type == UnlockTowerPurpleType::IceDragon) UnlockTowerDragonGuide(3, 2);
    if (type != UnlockTowerPurpleType::BabyDragon) return;
    UnlockTowerDragonGuide(0, 0);
    PostEvent(this, EventID::UnlockTowerDragon, 0);
}

bool ShopData::LacksGrownDragon() const {
    // True as long as one of the three is missing; the baby dragon does not matter here.
    return !HasPurpleTower(UnlockTowerPurpleType::FireDragon) ||
           !HasPurpleTower(UnlockTowerPurpleType::EarthDragon) || !HasIceDragon();
}

// The dragons have no price: quests give them.
bool ShopData::CheckCanUnlockNewTowerPurple() const {
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::ShopUnlockPurpleTower>();
    return std::any_of(rows.begin(), rows.end(), [this](const ShopUnlockHeroItemData* row) {
        // The test for a price comes before CanPay, so that rows without one do not pass as
        // affordable.
        return !HasPurpleTower(row->id) && row->IsReleased() && row->HasPriceInGame(false) &&
               BaseUser::Instance().MoneyData.CanPay(row->PriceInGame());
    });
}

bool ShopData::CheckCanUnlockNewTowerDragon() const {
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::ShopUnlockPurpleTower>();
    return std::any_of(rows.begin(), rows.end(), [](const ShopUnlockHeroItemData* row) {
        return row->id >= static_cast<int>(UnlockTowerPurpleType::IceDragon) && askDragonQuests(row->id);
    });
}

// ---- choices ----

static std::string_view ProductOfKey(std::string_view key) { return key.substr(0, key.rfind('_')); }

// Behind the product stands the place, and where several are chosen there, which of them.
static bool IsKeyOf(std::string_view key, std::string_view product) {
    // After the product only digits and underscores may follow: "gem_1" and "gem_1_2" belong to
    // "gem", "gem_big_1" does not. Without this, a product would also catch the choices of others
    // whose names begin like its own.
    return key.starts_with(std::string(product) + "_") &&
           key.find_first_not_of("0123456789_", product.size()) == std::string_view::npos;
}

template <class Item>
static void AddPicks(std::vector<GiftItem>& found, const OrderedMap<std::string, Item>& picks,
                     std::string_view product) {
    for (const auto& [key, pick] : picks)
        if (IsKeyOf(key, product)) found.push_back(pick);
}

template <class Item>
static void RemovePicks(OrderedMap<std::string, Item>& picks, std::string_view product) {
    // Walks over a copy, because removing from the map that is being walked could break the loop.
    for (const auto& [key, pick] : OrderedMap(picks))
        if (IsKeyOf(key, product)) picks.Remove(key);
}

// Keeps each key in at most one of the three maps, chosen by the item's type. GetItemSelected
// relies on it, as it stops at the first map that has the key.
void ShopData::SetItemSelected(const std::string& key, const GiftItem& item) {
    ClearItemSelected(key);  // an earlier choice of another kind would hide this one
    if (item.type == ItemType::Rune)
        RunesSelected[key] = RuneItem(item);
    else if (item.type == ItemType::PieceHero)
        HeroPieceItemsSelected[key] = {item.id, item.quantity, item.type};
    else
        ItemsSelected[key] = item;
    QueueSave();
}

std::optional<GiftItem> ShopData::GetItemSelected(const std::string& key) const {
    if (key.empty()) return std::nullopt;
    if (const BaseItem* item = GetItemSelectedWithoutRune(key)) return *item;
    if (const RuneItem* rune = GetRuneItemSelect(key)) return *rune;
    if (const HeroPieceItem* pieces = GetHeroPieceItem(key)) return *pieces;
    return std::nullopt;
}

std::vector<GiftItem> ShopData::GetAllItemSelectWithProductId(std::string_view productId) const {
    std::vector<GiftItem> found;
    AddPicks(found, ItemsSelected, productId);
    return found;
}

std::vector<GiftItem> ShopData::GetAllItemSelectedByProductWithoutHeroPiecesItemSelect(
    std::string_view key) const {
    // Expects the key of one choice and goes back to its product, whereas
    // GetAllItemSelectWithProductId expects the product itself.
    std::vector<GiftItem> found = GetAllItemSelectWithProductId(ProductOfKey(key));
    AddPicks(found, RunesSelected, ProductOfKey(key));
    return found;
}

std::vector<GiftItem> ShopData::GetAllItemSelectedByProduct(std::string_view key) const {
    std::vector<GiftItem> found = GetAllItemSelectedByProductWithoutHeroPiecesItemSelect(key);
    AddPicks(found, HeroPieceItemsSelected, ProductOfKey(key));
    return found;
}

void ShopData::ClearItemSelected(const std::string& key) {
    // The kind of the earlier choice is not known here, so all three maps are cleared.
    RunesSelected.Remove(key);
    ItemsSelected.Remove(key);
    HeroPieceItemsSelected.Remove(key);
}

// Without that beginning of their keys.
std::vector<std::pair<std::string, GiftItem>> ShopData::ChoicesWith(std::string_view prefix) const {
    // The result holds copies, so callers may set or clear choices while they walk through it, as
    // KeepChoicesFor and TakeOrdersOf do.
    std::vector<std::pair<std::string, GiftItem>> found;
    auto add = [&](const auto& picks) {
        for (const auto& [key, pick] : picks)
            if (key.starts_with(prefix)) found.emplace_back(key.substr(prefix.size()), pick);
    };
    add(ItemsSelected), add(RunesSelected), add(HeroPieceItemsSelected);
    return found;
}

static constexpr std::string_view kPaid = "paid:";
// The closing colon keeps transaction 12 from also matching the keys of transaction 123.
static std::string PrefixOf(const std::string& transaction) { return std::string(kPaid) + transaction + ":"; }

void ShopData::KeepChoicesFor(const std::string& transaction, std::string_view productId) {
    // Copies the ordered choices of this product to keys of the transaction, so that a later order
    // cannot change what was paid for. The ordered ones stay where they are.
    for (const auto& [key, choice] : ChoicesWith(kOrdered))
        if (key == productId || IsKeyOf(key, productId)) SetItemSelected(PrefixOf(transaction) + key, choice);
}
std::vector<std::pair<std::string, GiftItem>> ShopData::RecallChoicesFor(const std::string& transaction) {
    std::vector<std::pair<std::string, GiftItem>> replaced;
    for (const auto& [name, choice] : ChoicesWith(PrefixOf(transaction))) {
        const std::string key = std::string(kOrdered) + name;
        // Read before it is overwritten in the next line. The result lists only keys that had a
        // choice before, so it can restore those but does not tell which ones are new.
        if (const std::optional<GiftItem> before = GetItemSelected(key)) replaced.emplace_back(key, *before);
        SetItemSelected(key, choice);
    }
    return replaced;
}
std::set<int> ShopData::HeroesChosenFor(const std::string& transaction) const {
    std::set<int> heroes;
    for (const auto& [name, choice] : ChoicesWith(PrefixOf(transaction)))
        if (choice.type == ItemType::Hero) heroes.insert(choice.id);
    return heroes;
}
void ShopData::TakeChoicesOf(const ShopData& from) {
    // ChoicesWith cuts the prefix off, so it is put back here. The same key is overwritten, and
    // choices found only in this record stay.
    for (const auto& [key, choice] : from.ChoicesWith(kPaid))
        SetItemSelected(std::string(kPaid) + key, choice);
}

void ShopData::TakeOrdersOf(const ShopData& before, const ShopData& waiting) {
    for (const auto& [key, choice] : ChoicesWith(kOrdered)) ClearItemSelected(std::string(kOrdered) + key);
    // The order decides: where both records have a choice under the same key, the one from waiting
    // is written last and stays. This record's own orders are cleared first, so none of them is
    // left over.
    for (const ShopData* from : {&before, &waiting})
        for (const auto& [key, choice] : from->ChoicesWith(kOrdered))
            SetItemSelected(std::string(kOrdered) + key, choice);
}

// Leaves the paid copies alone, as their keys begin with the prefix and not with the product.
void ShopData::ClearItemSelectedWithProductId(std::string_view productId) {
    RemovePicks(RunesSelected, productId);
    RemovePicks(ItemsSelected, productId);
    RemovePicks(HeroPieceItemsSelected, productId);
}

// Replaces both lists, also by empty ones, so a former choice does not linger beside the new one.
// No save is queued here.
void ShopData::SetGiftsWinning(std::vector<BaseItem> heroes, std::vector<RuneItem> runes) {
    heroSelectedWinning = std::move(heroes);
    runeSelectedWinning = std::move(runes);
}

std::vector<GiftItem> ShopData::ListGiftsSelectedWinning() const {
    // Heroes come first and runes after them, each in the order of choice.
    std::vector<GiftItem> gifts(heroSelectedWinning.begin(), heroSelectedWinning.end());
    gifts.insert(gifts.end(), runeSelectedWinning.begin(), runeSelectedWinning.end());
    return gifts;
}
