/*
 * Keeps what a player has earned, bought and claimed in the seasonal events. The shared record
 * does the counting and asks Rules(), PassPoints() and BundleKey() of the event at hand for its
 * tables, its points and the number a bundle goes by. A new season comes in through ResetEvent,
 * which empties the counts, and a new day through RefreshNewDay, which renews the energy and the
 * daily bundles. The questions about what can be bought or claimed read the same counts and change
 * nothing. Black Friday has bundle counts alone and does not use the shared record.
 */
#include "player/events/holiday_records.h"

#include <nlohmann/json.hpp>

#include "data/event_settings.h"
#include "data/names/push_keys.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "player/counters.h"
#include "player/past_period.h"

// The member pointer is a template argument, so the lambdas capture nothing, and each call looks
// the record up again through BaseUser.
template <auto Season>
static Counter SeasonCurrency(ItemType type) {
    return {type, []() -> double { return (BaseUser::Instance().EventData.*Season).Currency(); },
            [](int quantity) {
                HolidayRecord& season = BaseUser::Instance().EventData.*Season;
                season.SetCurrency(season.Currency() + quantity);
            },
            []() -> StoredRecord& { return BaseUser::Instance().EventData; }};
}
COUNTERS(Seasons, SeasonCurrency<&EventData::halloweenEventData>(ItemType::HalloweenCandy),
         SeasonCurrency<&EventData::christmasEventData>(ItemType::ChristmasCurrency),
         SeasonCurrency<&EventData::newYearEventData>(ItemType::NewYearCurrency));

void HolidayRecord::Describe(Type<HolidayRecord>& t) {
    t.Base<BaseEventItemData>();
    t.Field("money", &HolidayRecord::money).Json("00");
    t.Field("energy", &HolidayRecord::Energy).Json("01");
    t.Field("mapExchangeData", &HolidayRecord::ExchangesTaken).Json("02");
    t.Field("mapBundleData", &HolidayRecord::BundlesBought).Json("03");
    t.Field("mapBattlePassFree", &HolidayRecord::FreeStepsTaken).Json("04");
    t.Field("mapBattlePassPremium", &HolidayRecord::PremiumStepsTaken).Json("05");
    t.Field("isBattlePassPremium", &HolidayRecord::IsBattlePassPremium).Json("06");
    t.Field("nextTimeInDay", &HolidayRecord::NextTimeInDay).Json("07");
    t.Field("difficultyTypeNext", &HolidayRecord::DifficultyTypeNext).Json("08");
    t.Field("victories", &HolidayRecord::Victories).Json("011");
}

int HolidayRecord::BundleKey(const ShopItemData& row) const { return row.imageId; }

// Victories is raised before DifficultyTypeNext. The other way round, a first win that opens
// difficulty 1 would count as max(0, 1) + 1 = 2 and not as 1. An old record with no victories and
// difficulty 2 open goes to 3.
void HolidayRecord::CountVictory(DifficultyType next) {
    // Records from before the victories were counted know at least one for each difficulty.
    Victories = std::max(Victories, DifficultyTypeNext) + 1;
    // A win on an easier difficulty must not close a harder one that is open already.
    DifficultyTypeNext = std::max(DifficultyTypeNext, static_cast<int>(next));
    QueueSave();
}

// The notification goes out even when the amount stays the same. No save is queued here.
void HolidayRecord::SetCurrency(int value) {
    money = value;
    SceneUtils::PostNotificationUpdateData(Rules().notification);
}

// The shop knows a choice by the row's productID, or by its keySave when that is empty. A row with
// neither is passed over. One save is queued for the whole table.
static void ForgetChoicesOf(std::span<const ShopItemData> rows) {
    ShopData& shop = BaseUser::Instance().ShopData;
    for (const ShopItemData& row : rows)
        if (const std::string& name = row.productID.empty() ? row.keySave : row.productID; !name.empty())
            shop.ClearItemSelectedWithProductId(name);
    shop.QueueSave();
}

void HolidayRecord::ResetEvent(const ScheduledEvent& online) {
    BaseEventItemData::ResetEvent(online);
    for (auto* counts : {&ExchangesTaken, &BundlesBought, &FreeStepsTaken, &PremiumStepsTaken})
        counts->ResetAll();
    IsBattlePassPremium = false;
    // At 0 the counted day is long over, so the next RefreshNewDay begins a new one.
    NextTimeInDay = 0;
    Energy = DifficultyTypeNext = Victories = 0;
    // Set through the setter, so that whoever listens for the currency hears that it is gone.
    SetCurrency(0);
    const HolidayRules rules = Rules();
    ForgetChoicesOf(rules.bundles);
    // The premium pass is a single row and not a table, hence the span of one.
    ForgetChoicesOf({&rules.premium, 1});
    for (const ListShopItemData& tier : rules.tiers) ForgetChoicesOf(tier.items);
}

void HolidayRecord::RefreshNewDay() {
    const TimeManager& clock = TimeManager::Instance();
    // NextTimeInDay is the last second of the counted day; the new day begins one second later.
    if (!clock.HasCome(NextTimeInDay + 1, TimeManager::kDay)) return;
    const HolidayRules rules = Rules();
    // The old end is kept, because PastPeriod is told both of the day that ended and of the one
    // that begins.
    const int64_t ended = std::exchange(NextTimeInDay, clock.EndTimeOfDaySeconds());
    QueueSave();
    // Energy above the maximum is not cut: with a maximum of 5, 2 is handed on as 5 and 8 as 8.
    const int energy = BaseUser::Instance().EnergyUserData.GetEnergy(rules.energy);
    PastPeriod::BeginEnergyDay(rules.energy, ended, NextTimeInDay, std::max(energy, rules.maxEnergy));
    ::BundlesBought before;
    // The counts are handed over here, before the loop below clears them. What comes back are the
    // counts for the day that begins, and they need not be empty.
    FromJson(before, PastPeriod::EndAndBegin("bundles." + ToText(rules.energy), ended, NextTimeInDay,
                                             ToJson(BundlesBought)));
    for (const ShopItemData& row : rules.bundles) {
        // A bundle without a daily limit keeps its count until the season is reset.
        if (!row.IsLimitNumberInDay()) continue;
        const int key = BundleKey(row), taken = before.GetNumberPurchased(key);
        BundlesBought.ResetBundle(key);
        // A bundle with nothing taken gets no entry; a missing one reads as 0.
        if (taken > 0) BundlesBought.Map[key] = taken;
    }
}

bool HolidayRecord::HasEnergyToPlay() const {
    return BaseUser::Instance().EnergyUserData.GetEnergy(Rules().energy) > 0;
}

bool HolidayRecord::CanReceiveBundle() const {
    // The search runs from the back, so of several free bundles the last in the table decides.
    // With a daily limit of 2, one taken still leaves it open and two close it.
    const HolidayRules rules = Rules();
    const auto free =
        std::find_if(rules.bundles.rbegin(), rules.bundles.rend(), std::mem_fn(&ShopItemData::CostsNothing));
    return free != rules.bundles.rend() && EventHooks::Current().CanShowVideo(rules.placement) &&
           BundlesBought.GetNumberPurchased(BundleKey(*free)) < free->limitNumberInDay;
}

int HolidayRecord::ExchangesLeft(const ShopItemData& row) const {
    // If 5 were taken and the limit is now 3, this gives 0 and not -2.
    return std::max(row.limitTotalNumber - ExchangesTaken.GetNumberPurchased(row.id), 0);
}

bool HolidayRecord::CheckCanBuy(int tier) const {
    // Shelf 0 has none before it. Shelf 2 looks at tiers[1], where one row taken once is enough.
    // For a negative number, at() throws.
    return tier == 0 || std::ranges::any_of(Rules().tiers.at(static_cast<size_t>(tier - 1)).items,
                                            [this](const ShopItemData& row) {
                                                return ExchangesTaken.GetNumberPurchased(row.id) > 0;
                                            });
}

bool HolidayRecord::CanExchange() const {
    int index = 0;
    return std::ranges::any_of(Rules().tiers, [&](const ListShopItemData& tier) {
        // The index is raised before the answer is known, so it keeps step with the shelves even
        // when one is closed.
        return CheckCanBuy(index++) && std::ranges::any_of(tier.items, [this](const ShopItemData& row) {
                   return ExchangesLeft(row) > 0 && money >= row.PriceInGame().quantity;
               });
    });
}

bool HolidayRecord::CanReceiveLevelPass() const {
    const int points = PassPoints();
    const HolidayRules rules = Rules();
    int place = 0;
    // Steps that are not reached do not end the search, so the table need not be sorted by wave.
    // Both tracks are counted by place: a step put in the middle would shift what the player has
    // claimed after it.
    for (const BattlePassItemData& step : rules.steps) {
        // With the premium pass, a step still waits when its free half is taken and its premium
        // half is not.
        const bool waits = FreeStepsTaken.GetNumberPurchased(place) == 0 ||
                           (IsBattlePassPremium && PremiumStepsTaken.GetNumberPurchased(place) == 0);
        if (points >= step.wave && waits) return true;
        ++place;
    }
    return false;
}

// ---- the three of them ----

HolidayRules HalloweenEventData::Rules() const {
    // The values follow the order of the members of HolidayRules. Its tables are references into
    // the settings, so the result is cheap to make but must not outlive them.
    const auto& s = Settings<EventSettings>();
    return {EnergyType::HALLOWEEN,       s.maxHalloweenEnergy,
            AdsPlacementType::HALLOWEEN, PushKeyConstants::UPDATE_RESOURCE_HALLOWEEN,
            s.halloweenBundle,           s.halloweenTiers,
            s.halloweenBattlePassItems,  s.halloweenBattlePassPremium,
            s.halloweenCampaignRewards};
}

int HalloweenEventData::PassPoints() const {
    constexpr int kViren = static_cast<int>(HeroType::Viren);
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    // While he is only lent for the battle, each victory counts a level, and the first on a difficulty two.
    const int victories = std::max(Victories, DifficultyTypeNext) + DifficultyTypeNext;
    // Three victories, the first of which opened difficulty 1, give max(3, 1) + 1 = 4. If he then
    // gets the hero at level 2, it stays 4, so no step closes again.
    return std::max(info.HasHero(kViren) ? info.GetLevelHero(kViren) : 0, victories);
}

HolidayRules ChristmasEventData::Rules() const {
    const auto& s = Settings<EventSettings>();
    return {EnergyType::CHRISTMAS,       s.maxChristmasEnergy,
            AdsPlacementType::CHRISTMAS, PushKeyConstants::UPDATE_RESOURCE_CHRISTMAS,
            s.christmasBundle,           s.christmasTiers,
            s.christmasBattlePassItems,  s.christmasBattlePassPremium,
            s.christmasCampaignRewards};
}

// Comes from the player's heroes and not from this record; Victories plays no part here.
int ChristmasEventData::PassPoints() const { return BaseUser::Instance().ProgressData.GetMaxLevelHero(); }

void NewYearEventData::Describe(Type<NewYearEventData>& t) {
    t.Base<HolidayRecord>();
    t.Field("dailyQuestData", &NewYearEventData::DailyQuestData).Json("09");
    t.Field("achievementQuestData", &NewYearEventData::AchievementQuestData).Json("010");
}

HolidayRules NewYearEventData::Rules() const {
    const auto& s = Settings<EventSettings>();
    return {EnergyType::NEWYEAR,       s.maxNewYearEnergy,
            AdsPlacementType::NewYear, PushKeyConstants::UPDATE_RESOURCE_NEWYEAR,
            s.newYearBundle,           s.newYearTiers,
            s.newYearBattlePassItems,  s.newYearBattlePassPremium,
            s.newYearCampaignRewards};
}

int NewYearEventData::PassPoints() const {
    return std::max(BaseUser::Instance().ProgressData.GetNormalStar(), 0);
}

// Counted by id here, so two rows with the same imageId do not share a count.
int NewYearEventData::BundleKey(const ShopItemData& row) const { return row.id; }

void NewYearEventData::ResetEvent(const ScheduledEvent& online) {
    HolidayRecord::ResetEvent(online);
    DailyQuestData.ResetQuest();
    AchievementQuestData.ResetQuest();
}

void NewYearDailyQuestUserData::PrepareQuests() {
    // Renewing comes before refilling, so the new day's list is filled up in the same call.
    if (AreQuestsDue()) Renew("new_year_quests", NextDayEnd()), QueueSave();
    Refill(BaseData::Instance().configQuest.MaxNumberNewYearDailyQuest);
}

int64_t NewYearAchievementQuestUserData::GetTimeRemainReset() const {
    const ScheduledEvent* entry = EventHooks::Current().Entry(EventType::NewYear);
    // An event that is over also gives a number below 0, so the sign alone does not tell it from
    // one that is not in the schedule.
    return entry ? entry->TimeRemain() : -1;
}

void NewYearAchievementQuestUserData::PrepareQuests() {
    // Nothing is renewed by the day here: achievements stay until ResetEvent clears them with the
    // season.
    Refill(BaseData::Instance().configQuest.MaxNumberNewYearAchievementQuest);
}

void BlackFridayEventData::Describe(Type<BlackFridayEventData>& t) {
    t.Base<BaseEventItemData>();
    t.Field("mapBundleData", &BlackFridayEventData::BundlesBought).Json("00");
}

void BlackFridayEventData::ResetEvent(const ScheduledEvent& online) {
    BaseEventItemData::ResetEvent(online);
    BundlesBought.ResetAll();
    ForgetChoicesOf(Settings<EventSettings>().blackFridayBundle);
}
