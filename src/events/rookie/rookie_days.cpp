/*
 * Runs the rookie event: it opens missions day by day, counts the player's deeds for them, pays
 * their gifts and puts the event on the world map. A RookieMission is a day from 1 and an index
 * from 0, which lead to a table row and a saved record. The map button's refresh starts the clock,
 * and OpenDueDay then opens the day, fills in missing records and binds the signals that raise the
 * counters. At the event's end, finished missions and waiting milestones left unclaimed are paid.
 */
#include "events/rookie/rookie_days.h"

#include "battle/flow/battle_mode.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/records/gift_tables.h"
#include "data/records/special_item.h"
#include "data/text/localize_utils.h"
#include "events/event_end.h"
#include "events/event_service.h"
#include "events/rookie/rookie_milestones.h"
#include "framework/events/event_manager.h"
#include "framework/scene/global_function.h"
#include "framework/time/time_manager.h"
#include "home/daily_badges.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "rewards/reward_picker.h"
#include "rewards/reward_utils.h"
#include "rewards/sale_goods.h"

static const std::vector<QuestEventRookieRushData>& RowsOfRookieDay(int day) {
    // Days count from 1 and the table from 0, so day 3 is the row at 2. A day of 0 or past the
    // table makes at() throw.
    const auto& days = BaseData::Instance().GetTableRows<TableKind::RookieRushMission>();
    return days.at(static_cast<size_t>(day - 1))->listQuest;
}

// ---- a mission ----

std::vector<RookieMission> RookieMission::OfDay(int day) {
    const auto& days = RookieDays::Record().openDays;
    std::vector<RookieMission> missions;
    // A day not yet opened has no missions, so callers can run through all kDays without asking
    // which are open.
    if (day < 1 || day > std::ssize(days)) return missions;
    // Table and save can differ in length. With 6 rows and 5 saved entries this gives 5 missions,
    // which keeps Row() and Saved() both in range.
    const auto count = std::min(std::ssize(RowsOfRookieDay(day)),
                                std::ssize(days[static_cast<size_t>(day - 1)].listDataQuest));
    for (int index = 0; index < count; ++index) missions.push_back({day, index});
    return missions;
}

const QuestEventRookieRushData& RookieMission::Row() const {
    return RowsOfRookieDay(day).at(static_cast<size_t>(index));
}

// Gives the live record although the method is const; whoever changes it must queue the save, as
// CountOne and ClaimGifts do.
RookieMissionRecord& RookieMission::Saved() const {
    return RookieDays::Record()
        .openDays.at(static_cast<size_t>(day - 1))
        .listDataQuest.at(static_cast<size_t>(index));
}

QuestState RookieMission::State() const {
    // The order decides: a claimed mission stays claimed whatever its count, and Cost shows only
    // while the count is short. With a count of 3, two deeds give Incomplete or Cost and the third
    // gives Complete.
    if (Saved().isClaim) return QuestState::Claimed;
    if (Saved().timesDone >= Row().count) return QuestState::Complete;
    return Row().isCost ? QuestState::Cost : QuestState::Incomplete;
}

int RookieMission::SortKey() const {
    using enum QuestState;
    const QuestState state = State();
    // Index 2 gives 2 when complete, 109 for cost, 209 when incomplete and 309 when claimed. The
    // groups stay apart for up to 100 missions a day, and within a group the table's order holds.
    return index + (state == Complete ? 0 : state == Cost ? 107 : state == Incomplete ? 207 : 307);
}

std::string RookieMission::GetNameQuest() const {
    using enum RookieRushQuestType;
    const QuestEventRookieRushData& row = Row();
    auto counted = [&row](std::string_view key) { return LocalizeUtils::GetFormattedText(key, {row.count}); };
    switch (row.typeQuest) {
        case DailyLogin:
            return LocalizeUtils::GetText(LocalizeKey::KEY_DAILY_LOGIN);
        case TodaySpecial:
            return LocalizeUtils::GetText(LocalizeKey::KEY_TODAY_SPECIAL);
        case PlayCampaignMapXxxTimes:
            return counted(LocalizeKey::EVENT_PLAY_CAMPAIGN_MAP);
        case OpenRuneChestXxxTimes:
            return counted(LocalizeKey::KEY_OPEN_RUNE_CHEST_X_TIME);
        case PlayDailyDungeonXxxTimes:
            return counted(LocalizeKey::KEY_PLAY_DAILY_DUNGEON_X_TIME);
        case UsePowerUpXxxTimes:
            return counted(LocalizeKey::QUEST_USE_POWER_ITEM);
        case WatchAdsToClaimReward:
            return LocalizeUtils::GetText(LocalizeKey::KEY_WATCH_ADS_TO_CLAIM_REWARD);
        case PlayTournamentXxxTimes:
            return counted(LocalizeKey::QUEST_PLAY_TOURNAMENT);
        case UseTowerToPlayCampaignMapXxxTimes:
            return LocalizeUtils::GetFormattedText(LocalizeKey::KEY_USE_TOWER_TO_PLAY_CAMPAIGN_MAP_X_TIME,
                                                   {LocalizeUtils::GetTowerName(row.valueId, 0), row.count});
        case PlayColosseumXxxTimes:
            return counted(LocalizeKey::KEY_PLAY_COLOSSEUM_XXX_TIME);
        case UseHeroSkillXxxTimes:
            return counted(LocalizeKey::KEY_USE_HERO_SKILL_X_TIME);
        case EnhanceAnyRuneXxxTimes:
            return counted(LocalizeKey::QUEST_ENHANCE_ANY_RUNE_NOT_LEVEL);
    }
    return "";
}

void RookieMission::CountOne() const {
    // Has no upper limit of its own; CountRookieDeed passes over missions that have reached their
    // count.
    ++Saved().timesDone;
    RookieDays::Record().QueueSave();
}

std::vector<GiftItem> RookieMission::ClaimGifts() const {
    std::vector<GiftItem> gifts;
    // After a claim the state is Claimed, so a second call comes back empty and pays nothing.
    if (State() != QuestState::Complete) return gifts;
    // Random rewards are drawn once, here, and the drawn list is both given and returned. Drawing
    // again for display could show other gifts than those paid.
    for (const BaseItem& item : Row().listReward) {
        if (item.type == ItemType::CustomItem)
            RewardDraw::AddListRewardItemRune(item, gifts);
        else if (RewardDraw::IsRandomHeroPiece(item))
            AppendGifts(gifts,
                        RandomPiecesHero::GetGiftRandom(item.quantity, SaleGoods::kAllHeroes, item.type));
        else
            gifts.emplace_back(item);
    }
    // Marked ahead of the payment, so that whatever asks for the state while the gifts are given
    // already finds it claimed.
    Saved().isClaim = true;
    RookieDays::Record().QueueSave();
    RewardUtils::GiveGifts(gifts, true, AnalyticsConstants::EVENT_ROOKIE_RUSH);
    return gifts;
}

// ---- what counts ----

// For the unfinished missions of that kind, on all open days at once. `parameter` came with the deed.
static void CountRookieDeed(RookieRushQuestType type, int parameter = 0) {
    using enum RookieRushQuestType;
    for (int day = 1; day <= EventRookieRushData::kDays; ++day)
        for (const RookieMission& mission : RookieMission::OfDay(day)) {
            const QuestEventRookieRushData& row = mission.Row();
            // One tournament played raises the missions of days 1 and 3 alike if both are open and
            // short of their count.
            if (row.typeQuest != type || mission.Saved().timesDone >= row.count) continue;
            // For videos `parameter` is compared with the row's day, for towers with the row's
            // valueId. Signals without an argument leave it 0, and the other kinds do not look at
            // it.
            if (type == WatchAdsToClaimReward && parameter != row.day) continue;
            if (type == UseTowerToPlayCampaignMapXxxTimes && parameter != row.valueId) continue;
            mission.CountOne();
        }
}

template <class... Args>
static void RegisterEventQuest(Signal<Args...>& deed, RookieRushQuestType type) {
    auto hear = [type](Args... args) {
        // The type and the arguments are copied into the deed, so it does not depend on this call
        // still running when it is carried out.
        if (BattleMode::CanCountDeeds())
            BattleMode::CountDeed({nullptr, "rookie", [type, args...] { CountRookieDeed(type, args...); }});
    };
    deed += Callback<Args...>(&EventService::Instance(), "rookie", hear);
}

static void FollowRookieDeeds() {
    using enum RookieRushQuestType;
    RegisterEventQuest(EventManager::CampaignMapStarted, PlayCampaignMapXxxTimes);
    RegisterEventQuest(EventManager::RuneChestOpened, OpenRuneChestXxxTimes);
    RegisterEventQuest(EventManager::DailyDungeonPlayed, PlayDailyDungeonXxxTimes);
    RegisterEventQuest(EventManager::PowerCalled, UsePowerUpXxxTimes);
    RegisterEventQuest(EventManager::RookieVideoFinished, WatchAdsToClaimReward);
    RegisterEventQuest(EventManager::TournamentPlayed, PlayTournamentXxxTimes);
    RegisterEventQuest(EventManager::TowerUsedInCampaign, UseTowerToPlayCampaignMapXxxTimes);
    RegisterEventQuest(EventManager::ColosseumPlayed, PlayColosseumXxxTimes);
    RegisterEventQuest(EventManager::HeroSkillUsed, UseHeroSkillXxxTimes);
    RegisterEventQuest(EventManager::RuneEnhanceTried, EnhanceAnyRuneXxxTimes);
}

// ---- the days ----

EventRookieRushData& RookieDays::Record() { return BaseUser::Instance().EventData.eventRookieRushData; }

bool RookieDays::IsRunning() {
    return Record().RookieSecondsLeft() > 0 && TimeManager::Instance().IsSyncedTimeWithServer;
}

bool RookieDays::CanBeEntered() { return IsRunning() && GlobalFunction::IsConnected(); }

static void AddDueDays() {
    EventRookieRushData& record = RookieDays::Record();
    for (int day = 1; day <= record.dayCurrent; ++day) {
        const auto& rows = RowsOfRookieDay(day);
        if (day > std::ssize(record.openDays)) record.AddDueDay(rows, false);
        auto& saved = record.openDays.at(static_cast<size_t>(day - 1)).listDataQuest;
        // It only grows: 5 saved and 6 rows make 6, while 6 saved and 5 rows stay 6, so no
        // progress is cut off.
        saved.resize(std::max(saved.size(), rows.size()));  // an update may have added some
    }
}

void RookieDays::OpenDueDay() {
    // Comes first because AddDueDays goes by dayCurrent. The records are filled in even when the
    // event is not running.
    if (IsRunning()) Record().OpenDueDay();
    AddDueDays();
    FollowRookieDeeds();
}

bool RookieDays::HasClaimableQuestInDay(int day) {
    // A video mission counts as claimable until it is claimed, even with its video still
    // unwatched.
    return std::ranges::any_of(RookieMission::OfDay(day), [](const RookieMission& mission) {
        return mission.State() == QuestState::Complete ||
               (!mission.Saved().isClaim &&
                mission.Row().typeQuest == RookieRushQuestType::WatchAdsToClaimReward);
    });
}

// Stricter than HasClaimableQuest: unwatched videos do not count, just finished missions and
// waiting milestones.
static bool HasEarnedAny() {
    for (int day = 1; day <= EventRookieRushData::kDays; ++day)
        for (const RookieMission& mission : RookieMission::OfDay(day))
            if (mission.State() == QuestState::Complete) return true;
    return std::ranges::any_of(RookieMilestone::All(), &RookieMilestone::IsWaiting);
}

bool RookieDays::HasClaimableQuest() {
    for (int day = 1; day <= EventRookieRushData::kDays; ++day)
        if (HasClaimableQuestInDay(day)) return true;
    return std::ranges::any_of(RookieMilestone::All(), &RookieMilestone::IsWaiting);
}

// Missions come first: their medals may reach a milestone more. A schedule that begins the days anew takes
// the medals; after that there is nothing to pay until he has had a day.
static EndedEvent GiveUnclaimedOfRookieDays() {
    EndedEvent end{"event/text_title_event_rookie_rush", {}, {}};
    if (RookieDays::Record().openDays.empty()) return end;
    // OfDay stops at the shorter of table and save, so missing records are added before the
    // missions are gone through.
    AddDueDays();
    for (int day = 1; day <= EventRookieRushData::kDays; ++day)
        for (const RookieMission& mission : RookieMission::OfDay(day))
            AppendGifts(end.gifts, mission.ClaimGifts());
    for (const RookieMilestone& milestone : RookieMilestone::All())
        if (milestone.IsWaiting()) AppendGifts(end.gifts, milestone.Claim());
    // The claims have already given the medals; this just leaves them out of the list that is
    // returned.
    std::erase_if(end.gifts, [](const GiftItem& gift) { return gift.type == ItemType::RookieMedal; });
    if (RookieDays::IsRunning()) BaseUser::Instance().MoneyData.SetRookieMedal(0);
    return end;
}
static const FeatureRow<EventEnd> kRookieEnd{{EventType::EventRookieRush, GiveUnclaimedOfRookieDays}};

// ---- on the map of the world ----

// It is this button's first refresh by the server's time that starts the clock. Without a connection there is
// none; it comes back with it.
static WorldMapOffer::State RookieRushButtonState() {
    // Has to come before the test below, which asks for the time left on this clock.
    RookieDays::Record().StartRookieClock(Settings<DayMissionRookieRushData>().timeDayEvent);
    if (!RookieDays::CanBeEntered()) return {};
    // The badge below looks through the missions, so the day has to be opened first.
    RookieDays::OpenDueDay();
    // Something earned lights the badge by itself; when only a video is left to watch, DailyBadges
    // decides.
    return {.isShown = true,
            .hasTime = true,
            .secondsLeft = RookieDays::Record().RookieSecondsLeft(),
            .badge = HasEarnedAny() ||
                     DailyBadges::ShowsAfterFirstDay("RookieRushButton", RookieDays::HasClaimableQuest())};
}

static const FeatureRow<WorldMapOffer> kRookieRushOffer{{
    .order = 15,
    .button = "RookieRushButton",
    .icon = "UI/medal_rookie",
    .text = "event/text_title_event_rookie_rush",
    .state = RookieRushButtonState,
    .tap =
        [](WorldMapScene& map) {
            map.Open({.scene = SceneNameConstants::EVENT_ROOKIE_RUSH, .isPopup = true});
        },
    .hidesAtEnd = true,
}};

// Shares the button's test and tap, so that popup and button agree on when the event can be
// entered and what opens.
static const FeatureRow<WorldMapPopup> kRookieRushPopup{{
    .order = 7,
    .kind = PopupKind::Event,
    .name = SceneNameConstants::EVENT_ROOKIE_RUSH,
    .event = EventType::EventRookieRush,
    .secondsLeft = [] { return RookieDays::Record().RookieSecondsLeft(); },
    .isDue = [](WorldMapScene&) { return RookieDays::CanBeEntered(); },
    .open = kRookieRushOffer.row.tap,
}};
