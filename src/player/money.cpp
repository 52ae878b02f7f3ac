/*
 * Keeps the player's balances and works out his stars. The setters take a new balance, not a
 * difference, and pass through Change(), which reports spending and notes the balance in the
 * counters where the setter names a function for it, and posts a resource update; saving the money
 * itself is left to the caller. Stars are derived from progress and upgrades by RecountStars().
 * CanPay() and RequirePrice() only test a price and deduct nothing.
 */
#include "player/money.h"

#include "data/build_settings.h"
#include "data/data_utils.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/names/push_keys.h"
#include "data/records/maps.h"
#include "data/records/shop.h"
#include "data/records/upgrades.h"
#include "data/text/localize_utils.h"
#include "framework/device/connectivity.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_utils.h"
#include "player/base_user.h"
#include "player/counters.h"
#include "player/energy_wait.h"

Money::Money() : SavedRecord(PlayerPrefsConstants::MONEY) {}

void Money::Describe(Type<Money>& t) {
    t.Field("ruby", &Money::ruby).Json("g");
    t.Field("topaz", &Money::topaz).Json("0");
    t.Field("runeKey", &Money::runeKey).Json("1");
    t.Field("isInitRuneKey", &Money::isInitRuneKey).Json("2");
    t.Field("mileage", &Money::mileage).Json("3");
    t.Field("colosseumCoin", &Money::colosseumCoin).Json("4");
    t.Field("autoTicket", &Money::autoTicket).Json("5");
    t.Field("rookieMedal", &Money::rookieMedal).Json("6");
    t.Field("zirozoCoin", &Money::zirozoCoin).Json("7");
    t.Field("bronzeHammer", &Money::bronzeHammer).Json("8");
    t.Field("silverHammer", &Money::silverHammer).Json("9");
    t.Field("goldHammer", &Money::goldHammer).Json("10");
    t.Field("canClaimRewardDiscord", &Money::canClaimRewardDiscord).Json("11");
    t.Field("isClaimedRewardDiscord", &Money::isClaimedRewardDiscord).Json("12");
    // The saved money is not the source of the stars: RefreshData() has them counted anew from the
    // progress. The normal and nightmare totals are not even listed here.
    t.Field("HellStar", &Money::hellStar).WriteOnly();
}

void Money::InitData() {
    ruby = BuildSettings::Instance().InitialGem;
    topaz = BuildSettings::Instance().InitialCrystal;
    runeKey = BuildSettings::Instance().InitialRuneKey;
    // The first keys count as given, so InsertData() does not set them again when this record is
    // loaded.
    isInitRuneKey = true;
}

void Money::InsertData(const Money& loaded) {
    SavedRecord::InsertData(loaded);
    ruby = std::max(ruby, 0.0);
    topaz = std::max(topaz, 0.0);
    mileage = std::max(mileage, 0.0);
    // A record without this mark gets the first keys once. They replace the loaded number and are
    // not added to it.
    if (!isInitRuneKey) {
        isInitRuneKey = true;
        runeKey = BuildSettings::Instance().InitialRuneKey;
    }
}

void Money::RefreshData() {
    RecountStars();
    // Cuts fractions towards zero, 12.9 to 12, directly in the fields: through SetRuby() the 0.9
    // would be reported as 1 ruby spent.
    ruby = std::trunc(ruby);
    topaz = std::trunc(topaz);
    runeKey = std::trunc(runeKey);
}

// ---- balances ----

static void PostUpdate() { SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE); }

// `spent` is told what is less than before, `count` the new balance.
template <class T>
static void Change(T& balance, T value, void (*spent)(int), void (AnalyticsData::*count)(double) = nullptr) {
    // Told before the balance changes, and only on a loss: from 250 to 200 it hears 50.
    if (value < balance && spent) spent(static_cast<int>(std::nearbyint(balance - value)));
    balance = value;
    if (count) {
        // The counters are a record of their own, so their save is queued here, unlike that of the
        // money.
        AnalyticsData& counters = BaseUser::Instance().AnalyticData;
        (counters.*count)(value);
        counters.QueueSave();
    }
    PostUpdate();
}

void Money::SetRuby(double value) {
    Change(ruby, value, EventManager::OnRubySpent, &AnalyticsData::NoteRuby);
}
void Money::SetTopaz(double value) {
    Change(topaz, value, EventManager::OnTopazSpent, &AnalyticsData::NoteTopaz);
}
void Money::SetRuneKey(double value) { Change(runeKey, value, nullptr, &AnalyticsData::NoteKey); }
void Money::SetMileage(double value) {
    Change(mileage, value, EventManager::OnMileageSpent, &AnalyticsData::NoteMileage);
}
void Money::SetColosseumCoin(int value) {
    Change(colosseumCoin, value, nullptr, &AnalyticsData::NoteColosseum);
}
// For these six neither spending nor a counter is noted; only the update goes out.
void Money::SetAutoTicket(int value) { Change(autoTicket, value, nullptr); }
void Money::SetRookieMedal(int value) { Change(rookieMedal, value, nullptr); }
void Money::SetZirozoCoin(int value) { Change(zirozoCoin, value, nullptr); }
void Money::SetBronzeHammer(int value) { Change(bronzeHammer, value, nullptr); }
void Money::SetSilverHammer(int value) { Change(silverHammer, value, nullptr); }
void Money::SetGoldHammer(int value) { Change(goldHammer, value, nullptr); }

// `number` is the whole new balance. The mark keeps InsertData() from replacing it with the first
// keys at the next load.
void Money::SetRuneKeyAfterGain(double number) {
    SetRuneKey(number);
    isInitRuneKey = true;
}
void Money::SetMileagePoint(double point) { Change(mileage, point, nullptr); }

// ---- stars ----

void Money::SetNightmareStar(int value) { Change(nightmareStar, value, nullptr); }
void Money::SetHellStar(int value) { Change(hellStar, value, nullptr); }

void Money::RecountStars() {
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    star = info.GetNormalStar();
    nightmareStar = info.GetNightmareStar();
    hellStar = info.GetChallengeStar();
    StarsLeft = star - NormalStarsSpent();
    NightmareStarsLeft = nightmareStar - NightmareStarsSpent();
    HellStarsLeft = hellStar - HellStarsSpent();
    PostUpdate();
}

// Tree i is priced by row i, and a tree without a row costs nothing. At level 3 it adds the stars
// of indexes 0, 1 and 2; levels above the maximum add nothing more.
static int StarsSpent(const std::vector<Upgrade>& trees, TableKind conditions) {
    const auto& rows = BaseData::Instance().GetTableRows<UpgradeItemData>(conditions);
    int spent = 0;
    for (size_t i = 0; i < trees.size() && i < rows.size(); ++i)
        for (int level = 0; level < std::min(trees[i].level, ConfigStatics::UPGRADE_MAX_LEVEL); ++level)
            spent += rows[i]->GetStarFromIndex(level);
    return spent;
}
int Money::NormalStarsSpent() const {
    return StarsSpent(BaseUser::Instance().ProgressData.TowerUpgrades, TableKind::TowerUpgradeStar);
}
int Money::NightmareStarsSpent() const {
    return StarsSpent(BaseUser::Instance().ProgressData.PowerUpUpgrades, TableKind::PowerUpUpgradeStar);
}
int Money::HellStarsSpent() const {
    return StarsSpent(BaseUser::Instance().ProgressData.TowerUpgradesPurple,
                      TableKind::TowerUpgradePurpleStar);
}

int Money::GetHellStarUnlockTowerPurple() const {
    int stars = 0;
    for (const auto* row : BaseData::Instance().GetTableRows<TableKind::ShopUnlockPurpleTower>())
        if (BaseUser::Instance().ShopData.HasPurpleTower(row->id)) stars += static_cast<int>(row->price);
    return stars;
}

// ---- prices ----

// Whatever is counted can be a price.
std::optional<double> Money::GetBalance(ItemType type) const {
    // This is the total earned, not what is left after upgrades.
    if (type == ItemType::StarHell) return hellStar;  // they are earned and never given
    const Counter* counter = Counter::Find(type);
    // No counter is not the same as a balance of 0: CanPay() logs it as an error and refuses.
    return counter ? std::optional(counter->get()) : std::nullopt;
}

// When as much has come back with time.
static std::string AskForEnergy(const BaseItem& price) {
    const std::string name = LocalizeUtils::GetItemName(price, true);
    const int64_t wait = EnergyWait::SecondsToCampaignEnergy(std::abs(price.quantity));
    if (wait < 0)
        return LocalizeUtils::GetFormattedText(
            "popup/ask_energy_online", {name, LocalizeUtils::GetText(Connectivity::WhyNoDate().hint)});
    if (wait == 0) return LocalizeUtils::GetFormattedText(LocalizeKey::POPUP_NOTICE_NOT_ENOUGH_SHOES, {name});
    // Whole minutes plus one, so that it never says 0: 59 seconds give 1, and 125 give 3.
    return LocalizeUtils::GetFormattedText("popup/ask_energy", {name, wait / 60 + 1});
}

bool Money::CanPay(const BaseItem& price) const {
    const std::optional<double> balance = GetBalance(price.type);
    if (!balance) Log::Error("[Money] Check can buy not implement: " + ToText(price.type));
    // A price may be written as a loss: -50 and 50 both ask for 50. A balance that just equals it
    // is enough.
    return balance && *balance >= std::abs(static_cast<double>(price.quantity));
}

bool Money::RequirePrice(const BaseItem& price, const Callback<bool, int, int>& openShop,
                         std::string_view source) {
    if (CanPay(price)) return true;
    if (!source.empty()) lacked(source, price.id);
    auto invite = [&](std::string question, int sub) {
        SceneUtils::InviteToShop(std::move(question), sub, openShop);
    };
    // Ruby, topaz and campaign energy lead to the inner shop tabs 1, 0 and 2. Any other price only
    // gets a notice with the present balance, 0 for a type that has none.
    if (price.type == ItemType::Ruby)
        invite(LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_BUY_GEM), 1);
    else if (price.type == ItemType::Topaz)
        invite(LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_BUY_CRYSTAL), 0);
    else if (price.type == ItemType::CampaignEnergy)
        invite(AskForEnergy(price), 2);
    else
        Popups::ShowNotEnough(price, GetBalance(price.type).value_or(0));
    return false;
}
