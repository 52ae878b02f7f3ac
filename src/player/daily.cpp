#include "player/daily.h"

#include <nlohmann/json.hpp>

#include "data/build_settings.h"
#include "data/data_utils.h"
#include "data/formulas/random_utils.h"
#include "data/later_items.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/records/maps.h"
#include "data/text/localize_utils.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/time/time_manager.h"
#include "platform/account.h"
#include "platform/network_date.h"
#include "player/base_user.h"
#include "player/past_period.h"
#include "player/wrong_clock.h"

void DailyFacebook::Describe(Type<DailyFacebook>& t) {
    t.Field("invite", &DailyFacebook::invite).Json("i");
    t.Field("share", &DailyFacebook::share).Json("s");
    t.Field("received_invite", &DailyFacebook::received_invite).Json("ir");
    t.Field("received_share", &DailyFacebook::received_share).Json("sr");
}
void DailyAds::Describe(Type<DailyAds>& t) {
    t.Field("rewardVideosLeft", &DailyAds::rewardVideosLeft).Json("0");
}
void DailyLuckySpin::Describe(Type<DailyLuckySpin>& t) {
    t.Field("numberSpin", &DailyLuckySpin::numberSpin).Json("0");
}

// ---- gifts ----

void DailyGiftRecord::Describe(Type<DailyGiftRecord>& t) {
    t.Field("day_rollup", &DailyGiftRecord::giftsTaken).Json("d");
    t.Field("received", &DailyGiftRecord::received).Json("r");
    t.Field("runeRandomId", &DailyGiftRecord::runeRandomId).Json("0");
}

void DailyGiftRecord::InitData() {
    ClearData();
    runeRandomId = -1;
}

void DailyGiftRecord::InsertData(const DailyGiftRecord& loaded) {
    SubRecord::InsertData(loaded);
    RuneOfTheseWeeks();
}

int DailyGiftRecord::RuneOfTheseWeeks() {
    // One of a later version cannot be given here.
    if (runeRandomId < 0 || IsOfLaterVersion(BaseItem(runeRandomId, 1, ItemType::Rune)))
        runeRandomId = static_cast<int>(RandomUtils::GetRandomRuneType());
    return runeRandomId;
}

void DailyGiftRecord::RefreshNewDay() {
    received = false;
    if (giftsTaken < ConfigStatics::DAILY_GIFT_NUMBER_DAY) return;
    InitData();
    RuneOfTheseWeeks();
}

// ---- backups ----

void DailyBackupAndRestore::Describe(Type<DailyBackupAndRestore>& t) {
    t.Field("number_backup", &DailyBackupAndRestore::number_backup).Json("b");
    t.Field("number_restore", &DailyBackupAndRestore::number_restore).Json("r");
}

void DailyBackupAndRestore::RefreshNewDay() {
    if (!isJustRestore) InitData();
}

static bool RequireCloudUse(int count, int limit) {
    if (count < limit && Account::Instance().Current()) return GlobalFunction::RequireConnection();
    Popups::ShowNotifyPopup(LocalizeUtils::GetText(count >= limit ? LocalizeKey::MAX_NUMBER
                                                                  : LocalizeKey::SOCIAL_NOT_AUTHENTICATED));
    return false;
}
bool DailyBackupAndRestore::RequireBackupLeft() const {
    return RequireCloudUse(number_backup, BuildSettings::Instance().LimitBackUp);
}
bool DailyBackupAndRestore::RequireRestoreLeft(bool isFurther) const {
    return RequireCloudUse(isFurther ? 0 : number_restore, BuildSettings::Instance().LimitRestore);
}

void DailyBackupAndRestore::IncreaseRestoreNumber(int before) {
    number_restore = std::max(number_restore, before + 1);
    isJustRestore = true;
}

// ---- the hero on trial ----

void DailyTrialHero::Describe(Type<DailyTrialHero>& t) {
    t.Field("day", &DailyTrialHero::day).Json("0");
    t.Field("received", &DailyTrialHero::received).Json("1");
}

static int NextTrialDay(int day) { return day + 1 < ConfigStatics::TRIAL_HERO_MAX_DAY ? day + 1 : 0; }

void DailyTrialHero::CountTrialPlayed() {
    day = NextTrialDay(day);
    ++received;
    QueueSave();
}
void DailyTrialHero::GoToNextTrialDay() {
    day = NextTrialDay(day);
    received = 0;
}

// ---- the dungeon ----

void DailyDungeonData::Describe(Type<DailyDungeonData>& t) {
    t.Field("nextTimeDayReset", &DailyDungeonData::nextTimeDayReset).Json("0");
    t.Field("dungeonDifficultyUnlocked", &DailyDungeonData::dungeonDifficultyUnlocked).Json("1");
    t.Field("TopazMineDifficultyUnlocked", &DailyDungeonData::dungeonDifficultyUnlocked);
    t.Field("visits", &DailyDungeonData::visits);
}

// The cave needs no network: while nobody tells the date, its days end by the device's clock.
void DailyDungeonData::RefreshData() {
    constexpr EnergyType type = EnergyType::DAILY_DUNGEON_TOPAZ;
    const int64_t lastDay = std::exchange(nextTimeDayReset, TimeManager::Instance().EndTimeOfDaySeconds());
    const Refill before = visits;
    const bool isNew = lastDay == 0;
    if (isNew || !visits.HasBegun())
        visits.Begin(TimeManager::kDay, isNew ? 0 : std::max<int64_t>(nextTimeDayReset - lastDay, 0));
    // A day brings more only to a player who has none left.
    EnergyUserData& energies = BaseUser::Instance().EnergyUserData;
    const int room = energies.GetEnergy(type) < 1 ? 1 : 0;
    const bool hasCome = visits.TakeRefilled(TimeManager::kDay, 1, room).count > 0 || (isNew && room > 0);
    if (visits != before || lastDay != nextTimeDayReset) QueueSave();
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::CONFIG_DAILY_DUNGEON_TOPAZ_ENERGY>();
    if (!hasCome || rows.empty()) return;
    energies.AddRegained(type, rows[0]->energyIncrease);
    energies.QueueSave();
}

bool DailyDungeonData::IsEnoughEnergy(DifficultyType difficulty) const {
    return BaseUser::Instance().EnergyUserData.GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ) >=
           DataUtils::GetEnergyPlay(GameMode::DAILY_DUNGEON_TOPAZ, difficulty);
}

void DailyDungeonData::RenewAtNextRefresh() { nextTimeDayReset = 0; }

void DailyDungeonData::ResetDataDungeon() {
    dungeonDifficultyUnlocked = 0;
    RenewAtNextRefresh();
    RefreshData();
}

// ---- the day ----

Daily::Daily() : SavedRecord(PlayerPrefsConstants::DAILY_DATA) {}

void Daily::Describe(Type<Daily>& t) {
    t.Field("Facebook", &Daily::Facebook).Json("f");
    t.Field("Rollup", &Daily::GiftCalendar).Json("r");
    t.Field("BackupRestore", &Daily::BackupRestore).Json("b");
    t.Field("Ads", &Daily::Ads).Json("0");
    t.Field("canReceiveOlderPlan", &Daily::canReceiveOlderPlan).Json("1");
    t.Field("numberFreeTournament", &Daily::numberFreeTournament).Json("2");
    t.Field("TrialHero", &Daily::TrialHero).Json("3");
    t.Field("timeSeconds", &Daily::timeSeconds).Json("4");
    t.Field("TimeFirstOpenGame", &Daily::TimeFirstOpenGame).Json("01");
    t.Field("DailyDungeon", &Daily::DailyDungeon).Json("02");
    t.Field("DailyLucky", &Daily::DailyLucky).Json("03");
}

std::map<NewDayStep, void (*)()>& Daily::NewDaySteps() {
    static std::map<NewDayStep, void (*)()> steps;
    return steps;
}

void Daily::InitData() {
    // Not the end of the day: the first look at the server's clock begins one. A device's clock that is a
    // year ahead would keep that day away for a year.
    const TimeManager& clock = TimeManager::Instance();
    timeSeconds = clock.IsSyncedTimeWithServer ? clock.NowInSeconds() : 0;
    canReceiveOlderPlan = false;
}

// A day that is still to come was begun by a clock that ran ahead.
bool Daily::CheckNewDay() const { return timeSeconds != TimeManager::Instance().EndTimeOfDaySeconds(); }

static std::array<DayClaims*, 2> Plans() {
    ShopData& shop = BaseUser::Instance().ShopData;
    return {&shop.SmallPlan, &shop.BigPlan};
}

static std::array<RuneSaleRecord*, 2> RuneBoxes() {
    EventData& events = BaseUser::Instance().EventData;
    return {&events.eventFlashSaleNewRuneData, &events.eventFlashSaleNewRune1Data};
}

static Json DoneToday(const Daily& daily) {
    Json done;
    for (const RuneSaleRecord* box : RuneBoxes())
        done["boxes"].push_back({box->numCountClaimFreeReward, box->numCountWatchVideo});
    daily.ToJson(done["daily"]);
    for (const DayClaims* plan : Plans()) done["plans"].push_back(plan->currentDay);
    for (const auto& placement : NamesOf(AdsPlacementType{}).Entries())
        done["videos"].push_back(
            BaseUser::Instance().AdsData.WatchedToday(static_cast<AdsPlacementType>(placement.value)));
    return done;
}

// A day that comes a second time gives nothing anew. What he has got meanwhile stays: gifts are counted on.
// The dungeon has days of its own.
static void RestoreDay(Daily& daily, const Json& before) {
    const int hero = daily.TrialHero.day;
    DailyGiftRecord calendar = daily.GiftCalendar;
    const DailyDungeonData dungeon = daily.DailyDungeon;
    daily.InsertJson(before);
    calendar.received = daily.GiftCalendar.received;
    daily.GiftCalendar = calendar;
    daily.TrialHero.day = hero;
    daily.DailyDungeon = dungeon;
}

static void RestoreBoxes(const Json& before) {
    auto taken = before.begin();
    for (RuneSaleRecord* box : RuneBoxes()) {
        box->numCountClaimFreeReward = (*taken)[0];
        box->numCountWatchVideo = (*taken++)[1];
    }
}

// Plans go on from where they were before a clock ran ahead.
static void RestorePlans(const Json& before) {
    auto day = before.begin();
    for (DayClaims* plan : Plans())
        // One that has come less far was bought meanwhile.
        if (const int known = *day++; known > 0 && plan->currentDay > known) plan->currentDay = known;
    BaseUser::Instance().ShopData.QueueSave();
}

// Beside the records: when a day began that has not got its own date, by the device's clocks.
static constexpr std::string_view kBegun = "past.begun";

static void NoteStartWithoutDate() {
    const SteadyTime steady = DeviceClock::SteadyNow();
    const Json begun = {{BaseUser::Instance().Lineage.Game(), TimeManager::ToSeconds(DeviceClock::Now())},
                        {"run", steady.run},
                        {"steady", steady.time.count()}};
    Preferences::Instance().SetText(kBegun, JsonTree::Print(begun));
}

// How long ago that was, in seconds, as far as this device can tell. None when there is no such day.
static std::optional<int64_t> SinceStartWithoutDate() {
    const std::string game = BaseUser::Instance().Lineage.Game();
    const Json begun = JsonTree::TryParse(Preferences::Instance().GetText(kBegun));
    if (!begun.contains(game)) return std::nullopt;
    const SteadyTime then{begun.value("run", ""),
                          std::chrono::milliseconds(begun.value("steady", int64_t{0}))};
    if (const auto counted = DeviceClock::SteadyNow().Since(then)) return counted->count() / 1000;
    return TimeManager::ToSeconds(DeviceClock::Now()) - begun[game].get<int64_t>();
}

// The date is told. Whoever has come on this day already goes on with it: what it gives, he has. Only the
// quests of an earlier day, and in his first week of an earlier one, are paid and begin anew. Answers whether
// it is the same day.
static bool ContinueDay(const Daily& daily, int64_t lastDay) {
    const std::optional<int64_t> passed = SinceStartWithoutDate();
    if (!passed) return false;
    Preferences::Instance().Delete(kBegun);
    BaseUser& user = BaseUser::Instance();
    const TimeManager& clock = TimeManager::Instance();
    const bool isFirst = lastDay == 0;
    const int64_t endOfWeek = clock.GetEndTimeOfWeekSeconds(), endOfDay = clock.EndTimeOfDaySeconds();
    if (isFirst && *passed <= clock.SeasonNowInSeconds() - (endOfWeek - TimeManager::kWeek)) {
        user.WeeklyQuestUserData.timeResetQuest = endOfWeek;
        user.WeeklyQuestUserData.QueueSave();
    }
    // Later a clock that has gone back may have done so by a day, and he may have been here on this one.
    if (*passed > clock.SeasonNowInSeconds() - clock.StartTimeOfDaySeconds()) return false;
    if (!isFirst && (*passed < 0 || !PastPeriod::Find(std::string(daily.key), endOfDay).is_null()))
        return false;
    DailyQuestUserData& quests = user.DailyQuestUserData;
    EventData& events = user.EventData;
    if (isFirst) quests.timeResetQuest = endOfDay;
    if (!isFirst) PastPeriod::KeepNumberOfToday(TimeManager::ToDateTimeFromSeconds(lastDay));
    // What has begun on it, or ends with it.
    for (int64_t* time :
         {&quests.timeResetQuest, &user.LastingEvents.periodBundles.time_daily, &user.CrystalMine.lastCollect,
          &user.ShopData.TimeFreeOpenRune, &events.newYearEventData.DailyQuestData.timeResetQuest,
          &events.halloweenEventData.NextTimeInDay, &events.christmasEventData.NextTimeInDay,
          &events.newYearEventData.NextTimeInDay})
        if (!isFirst && *time > lastDay - TimeManager::kDay) *time += endOfDay - lastDay;
    user.CrystalMine.QueueSave();
    user.ShopData.QueueSave();
    quests.QueueSave();
    user.LastingEvents.QueueSave();
    events.QueueSave();
    return true;
}

// How many days the date is ahead of his own: answers what it was before.
static int64_t SwapClockLead(int64_t days) {
    constexpr const char* kKey = "past.ahead";  // in seconds
    const int64_t before = TimeManager::ToDays(Preferences::Instance().GetInt(kKey));
    if (days != before) Preferences::Instance().SetInt(kKey, static_cast<int>(days * TimeManager::kDay));
    return before;
}

static void BeginDay(Daily& daily, int64_t lastDay) {
    Log::Info("[Data] Reset Daily Data");
    const int64_t today = TimeManager::Instance().EndTimeOfDaySeconds();
    const bool isEarlier = today < lastDay;
    const Json before = PastPeriod::EndAndBegin(std::string(daily.key), lastDay, today, DoneToday(daily));
    daily.RefreshNewDay();
    if (!before.is_null()) {
        RestoreDay(daily, before["daily"]);
        BaseUser::Instance().AdsData.RestoreDay(before["videos"].get<std::vector<int>>());
    }
    if (before.contains("boxes")) RestoreBoxes(before["boxes"]);
    if (!before.is_null() && isEarlier) RestorePlans(before["plans"]);
    EventManager::OnDayBegan();
}

void Daily::RefreshData() {
    const TimeManager& clock = TimeManager::Instance();
    if (!clock.IsSyncedTimeWithServer) {
        if (timeSeconds == 0 && !SinceStartWithoutDate()) NoteStartWithoutDate();
        return;
    }
    const int64_t ahead = TimeManager::ToDays(clock.NowInSeconds()) - clock.NowInDays();
    const int64_t wasAhead = SwapClockLead(ahead);
    // The last day may have got a wrong date, and be the same.
    if (CheckNewDay() || ahead != wasAhead)
        WrongClock::CorrectDayOfWrongClock(timeSeconds + wasAhead * TimeManager::kDay);
    if (WrongClock::IsDateInForce()) WrongClock::RenewPaid();
    if (CheckNewDay()) {
        if (ContinueDay(*this, timeSeconds)) {
            canReceiveOlderPlan |= timeSeconds == 0;
            timeSeconds = clock.EndTimeOfDaySeconds();
        } else {
            BeginDay(*this, timeSeconds);
            if (ahead != 0 && !WrongClock::IsDateInForce()) NoteStartWithoutDate();
        }
        QueueSave();
    } else if (WrongClock::IsDateInForce()) {
        Preferences::Instance().Delete(kBegun);  // it was right
    }
    BaseUser::Instance().ShopData.MembershipData.RefreshNewDay();
    BaseUser::Instance().ShopData.ShortenFreeChestWait();
    if (TimeFirstOpenGame >= 1) return;
    TimeFirstOpenGame = clock.NowInSeconds();
    constexpr int kVeteranMap = 9;  // who has won it did not begin today
    if (BaseUser::Instance().ProgressData.IsMapWon(kVeteranMap))
        TimeFirstOpenGame -= 3 * BuildSettings::Instance().secondsPerDay;
}

void Daily::RefreshNewDay() {
    timeSeconds = TimeManager::Instance().EndTimeOfDaySeconds();
    Facebook.RefreshNewDay();
    GiftCalendar.RefreshNewDay();
    BackupRestore.RefreshNewDay();
    Ads.RefreshNewDay();
    TrialHero.RefreshNewDay();
    DailyLucky.ResetNewDay();
    canReceiveOlderPlan = true;
    BaseUser::Instance().AdsData.RefreshNewDay();
    BaseUser::Instance().AdsData.QueueSave();
    BaseUser::Instance().ProgressData.autoSkillData.ResetNewDay();
    BaseUser::Instance().EventData.QueueSave();
    for (const auto& step : NewDaySteps()) step.second();
}
