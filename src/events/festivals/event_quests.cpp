/*
 * Counts what the player does for the two events and turns each row of their quest tables into
 * progress, text and a place in the list. Deeds arrive as signals, are dropped while the event is
 * closed, and are written to the event's record, which is then queued for saving. The rows keep no
 * progress themselves: Progress reads the record anew at each call, and SetClaimed writes the
 * payment back there. The base class answers for kinds that an event does not count.
 */
#include "events/festivals/event_quests.h"

#include "data/game_limits.h"
#include "data/names/columns.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "events/event_service.h"
#include "framework/events/event_manager.h"
#include "framework/rows/world_map_rows.h"
#include "player/base_user.h"

static EventSummerData& SummerRecord() { return BaseUser::Instance().EventData.eventSummerData; }
static EventColosseumData& ColosseumEventRecord() {
    return BaseUser::Instance().EventData.eventColosseumData;
}

// ---- what they count ----

template <class... Args>
static void CountForSummer(Signal<Args...>& deed, void (EventSummerData::*count)(Args...)) {
    // The record is looked up when the signal comes, not when the listener is added, so the lambda
    // holds nothing but the pointer to the counting method. Args is deduced from the signal and
    // from that method, so a pair that does not match does not compile.
    auto hear = [count](Args... args) {
        if (!EventService::Instance().IsEventOpen(EventType::EventSummer, false)) return;
        (SummerRecord().*count)(args...);
        SummerRecord().QueueSave();
    };
    deed += Callback<Args...>(&EventService::Instance(), "summer", hear);
}

// The arena keeps its stage until he visits its next season, and an old one must not pay in a new event. So
// both remember the highest that he has passed while they were on: the festival among its quests.
static constexpr int kColosseumEventStages = static_cast<int>(QUEST_TYPE::PASS_STAGE);
// The highest stage is kept in the QuestMap under the number of PASS_STAGE, the same key that
// StageReached reads.
static void CountColosseumEventStage(int stage) {
    if (!EventService::Instance().IsEventOpen(EventType::EventColosseum, false)) return;
    QuestItem& passed = ColosseumEventRecord().QuestMap[kColosseumEventStages];
    // A lower stage must not undo progress: with 12 noted, a 5 leaves 12, and a 14 makes it 14.
    passed.Count = std::max(passed.Count, stage);
    ColosseumEventRecord().QueueSave();
}

static void FollowDeeds(WorldMapScene&) {
    CountForSummer(EventManager::VideoFinished, &EventSummerData::CountVideoWatched);
    CountForSummer(EventManager::CampaignMapStarted, &EventSummerData::CountCampaignPlayed);
    CountForSummer(EventManager::HeroEnteredBattle, &EventSummerData::CountHeroUse);
    CountForSummer(EventManager::ColosseumStagePassed, &EventSummerData::NoteStagePassed);
    EventManager::ColosseumStagePassed += {&EventService::Instance(), "festival", CountColosseumEventStage};
}
static const FeatureRow<WorldMapStep> kEventDeeds{{.moment = VisitMoment::Enabling, .run = FollowDeeds}};

// ---- rows ----

void QuestEventItemData::Describe(Type<QuestEventItemData>& t) {
    t.Base<BaseItemData>();
    t.Field(Column::HERO_ID, &QuestEventItemData::idHero);
    t.Field(Column::value, &QuestEventItemData::value);
    t.Field("type_quest", &QuestEventItemData::typeQuest).Required();
}

// The count stays at 0 and the target is at least 1, so such a quest can never be complete.
// Without the max, a row with value 0 would compare 0 >= 0 and pay at once.
EventQuestProgress QuestEventItemData::Progress() const {
    Log::Error("Logic hasn't update yet!!!");
    return {.target = std::max(value, 1)};
}

// If the last stage were 50, 48 would stay 48, while 49 and 50 would both count as 50. A number
// beyond the last is cut to it as well.
int QuestEventItemData::CountedStage() const {
    constexpr int kLast = ConfigStatics::MAX_NUMBER_MAP_COLOSSEUM;
    return StageReached() < kLast - 1 ? StageReached() : kLast;
}

// Stage quests are measured here by the real stage, not by the count from Progress, which
// CountedStage may have raised. With a last stage of 50 and 49 reached, State says Complete and
// Give pays, yet this answers false.
bool QuestEventItemData::IsClaimable() const {
    const EventQuestProgress progress = Progress();
    const int count = typeQuest == QUEST_TYPE::PASS_STAGE ? StageReached() : progress.count;
    return !progress.isClaimed && count >= progress.target;
}

int QuestEventItemData::RowOrder() const {
    Log::Error("Logic hasn't update!!!");
    return 0;
}

// A row comes after null. The difference of the two comparisons gives -1, 0 or 1 and cannot
// overflow, as subtracting the orders could.
int QuestEventItemData::CompareTo(const QuestEventItemData* other) const {
    if (!other) return 1;
    const int own = RowOrder(), others = other->RowOrder();
    return (own > others) - (own < others);
}

// The order of the arguments matters to the translated text: the hero's name fills the first place
// and the number the second.
static std::string HeroQuestText(std::string_view key, const QuestEventItemData& row) {
    return LocalizeUtils::GetFormattedText(key, {LocalizeUtils::GetHeroName(row.idHero), row.value});
}

// ---- the colosseum's ----

void QuestEventColosseumItemData::Describe(Type<QuestEventColosseumItemData>& t) {
    t.Base<QuestEventItemData>();
    t.Field("stage", &QuestEventColosseumItemData::stage);
}

// A stage quest has its threshold in stage, a hero quest in value. Any other kind goes to the
// base, which logs it and leaves it open.
EventQuestProgress QuestEventColosseumItemData::Progress() const {
    if (typeQuest == QUEST_TYPE::PASS_STAGE)
        return {CountedStage(), stage, ColosseumEventRecord().IsStageRewardClaimed(stage)};
    if (typeQuest != QUEST_TYPE::USE) return QuestEventItemData::Progress();
    const auto [uses, isClaimed] = ColosseumEventRecord().DataUseHero(idHero);
    return {uses, value, isClaimed};
}

int QuestEventColosseumItemData::StageReached() const {
    return ColosseumEventRecord().QuestOrNew(kColosseumEventStages).Count;
}

std::string QuestEventColosseumItemData::Text() const {
    if (typeQuest == QUEST_TYPE::PASS_STAGE)
        return LocalizeUtils::GetFormattedText(LocalizeKey::EVENT_PASS_STAGE, {stage});
    return typeQuest == QUEST_TYPE::USE ? HeroQuestText(LocalizeKey::EVENT_USE_HERO, *this) : "";
}

// Whatever is not USE is taken for a stage here. That holds because Give calls this only for
// complete quests, and a kind unknown to Progress never becomes complete.
void QuestEventColosseumItemData::SetClaimed() const {
    EventColosseumData& record = ColosseumEventRecord();
    if (typeQuest == QUEST_TYPE::USE)
        record.SetClaimedUseHero(idHero);
    else
        record.AddStageClaimedInList(stage);
    record.QueueSave();
}

// The hundreds give the group and the rest orders within it, so hero ids and stages have to stay
// below 100 to keep the groups apart. Claimable hero 7 gets 107, open stage 30 gets 230, open hero
// 7 gets 307, and stage 30 once reached and paid gets 430. Within one state the stages therefore
// stand before the heroes.
int QuestEventColosseumItemData::RowOrder() const {
    if (typeQuest != QUEST_TYPE::USE && typeQuest != QUEST_TYPE::PASS_STAGE)
        return QuestEventItemData::RowOrder();
    const auto [count, target, isClaimed] = Progress();
    if (typeQuest == QUEST_TYPE::USE) return idHero + (isClaimed ? 500 : count < target ? 300 : 100);
    return stage + (count < target ? 200 : isClaimed ? 400 : 0);
}

// ---- the summer's ----

struct SummerQuestKind {
    QUEST_TYPE type;
    std::string_view text;
};
// Those that count a hero come first.
static constexpr SummerQuestKind kSummerKinds[] = {
    {QUEST_TYPE::USE_HERO_CAMPAIGN, LocalizeKey::EVENT_USE_HERO_PLAY_CAMPAIGN},
    {QUEST_TYPE::USE_HERO_COLOSSEUM, LocalizeKey::EVENT_USE_HERO},
    {QUEST_TYPE::USE_HERO_TOURNAMENT, LocalizeKey::EVENT_USE_HERO_PLAY_TOURNAMENT},
    {QUEST_TYPE::PLAY_CAMPAIGN, LocalizeKey::EVENT_PLAY_CAMPAIGN_MAP},
    {QUEST_TYPE::PASS_STAGE, LocalizeKey::EVENT_PASS_STAGE_ON_COLOSSEUM},
    {QUEST_TYPE::WATCH_ADS, LocalizeKey::EVENT_WATCH_ADS}};
// Has to equal the number of hero kinds at the head of the table above. Progress, Text and
// RowOrder compare the index with it to tell whether idHero matters.
static constexpr int kSummerHeroKinds = 3;

// The position in kSummerKinds: PLAY_CAMPAIGN gives 3. A kind that is not there gives the size of
// the table, 6, so callers must check for that before they use it as an index.
int QuestEventSummerItemData::indexQuest() const {
    return static_cast<int>(std::ranges::find(kSummerKinds, typeQuest, &SummerQuestKind::type) -
                            kSummerKinds);
}

EventQuestProgress QuestEventSummerItemData::Progress() const {
    const EventSummerData& record = SummerRecord();
    if (typeQuest == QUEST_TYPE::PASS_STAGE)
        return {CountedStage(), value, record.IsStageRewardClaimed(value)};
    if (typeQuest == QUEST_TYPE::PLAY_CAMPAIGN)
        return {record.timesPlayCampaignMap, value, record.IsPlayQuestClaimed(value)};
    if (typeQuest == QUEST_TYPE::WATCH_ADS)
        return {record.timesWatchAds, value, record.IsVideoQuestClaimed(value)};
    // The kinds without a hero have been answered above, so an index from 3 up can only be an
    // unknown kind here.
    if (indexQuest() >= kSummerHeroKinds) return QuestEventItemData::Progress();
    // The same hero may be asked for in several modes, so his uses are looked up by hero and kind
    // together.
    const auto [uses, isClaimed] = record.DataUseHero(idHero, typeQuest);
    return {uses, value, isClaimed};
}

// The summer has its own note of the highest stage, apart from the one in the colosseum event's
// record.
int QuestEventSummerItemData::StageReached() const { return SummerRecord().stageColosseumPass; }

std::string QuestEventSummerItemData::Text() const {
    // This check has to come before the lookup, which would otherwise read past the end of the
    // table.
    if (indexQuest() == std::ssize(kSummerKinds)) return {};
    const std::string_view key = kSummerKinds[indexQuest()].text;
    return indexQuest() < kSummerHeroKinds ? HeroQuestText(key, *this)
                                           : LocalizeUtils::GetFormattedText(key, {value});
}

// The thresholds themselves are noted as claimed, so two quests of one kind with the same value
// would share their claim. Hero quests are noted by hero and kind instead.
void QuestEventSummerItemData::SetClaimed() const {
    EventSummerData& record = SummerRecord();
    if (typeQuest == QUEST_TYPE::PASS_STAGE)
        record.AddStageClaimedInList(value);
    else if (typeQuest == QUEST_TYPE::PLAY_CAMPAIGN)
        record.AddQuestClaimedPlayCampaignMap(value);
    else if (typeQuest == QUEST_TYPE::WATCH_ADS)
        record.AddQuestClaimedWatchAds(value);
    else
        record.SetClaimedUseHero(idHero, typeQuest);
    record.QueueSave();
}

// The state weighs most, then the kind, then the hero or the threshold. A claimable campaign quest
// for hero 4 with value 10 gets 4 + 0 + 0 + 10 = 14. An open PLAY_CAMPAIGN quest with value 20
// gets 20 + 1000 + 300 + 20 = 1340, as its value also serves as the priority.
int QuestEventSummerItemData::GetValueCompare(QuestState state, int priority) const {
    const int weight = state == QuestState::Complete ? 0 : state == QuestState::Claimed ? 10000 : 1000;
    return priority + weight + 100 * indexQuest() + value;
}

int QuestEventSummerItemData::RowOrder() const {
    if (indexQuest() == std::ssize(kSummerKinds)) return QuestEventItemData::RowOrder();
    return GetValueCompare(State(), indexQuest() < kSummerHeroKinds ? idHero : value);
}
