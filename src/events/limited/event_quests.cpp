/*
 * Counts what the player does for the summer event and puts the quest rows of the summer and the
 * colosseum in order. FollowSummerDeeds ties game signals to the counters in the player's record,
 * and State() compares those counters with a row's threshold. Both kinds of row turn their state
 * into one integer in GetIdCompare, and CompareTo compares those integers. The keys are worked out
 * anew at each call, so a list sorted earlier is out of order once progress or a claim changes
 * one.
 */
#include "events/limited/event_quests.h"

#include "events/event_service.h"
#include "framework/events/action_events.h"
#include "home/world_map_rows.h"
#include "player/base_user.h"

static EventSummerData& SummerRecord() { return BaseUser::Instance().EventData.eventSummerData; }
static int ColosseumStage() { return BaseUser::Instance().ColosseumUserData.currentStageFixMaxNumber(); }

// ---- what the summer counts ----

template <class... Args>
static void CountForSummer(Signal<Args...>& deed, void (EventSummerData::*count)(Args...)) {
    // The event is checked when the deed happens, not when the handler is bound, so a handler
    // bound before the opening counts from the opening on.
    auto hear = [count](Args... args) {
        if (EventService::Instance().CheckEventOnlineOpen(EventType::EventSummer, false))
            (SummerRecord().*count)(args...);
    };
    deed += Callback<Args...>(&EventService::Instance(), "summer", hear);
}

static void FollowSummerDeeds(WorldMapScene&) {
    CountForSummer(EventGame::FinishAdsHandler, &EventSummerData::UpdateValueWatchAdsWhenFinishAd);
    CountForSummer(EventGame::StartCampaignMapHandler, &EventSummerData::UpdateValuePlayCampaign);
    CountForSummer(EventGame::StartPlayGameHandler, &EventSummerData::SetNumberUseHero);
    CountForSummer(EventGame::PassStageColosseumHandler, &EventSummerData::UpdateStageColosseumPass);
    // The signal tells of later passes; the stage already reached has to be handed over here.
    SummerRecord().UpdateStageColosseumPass(ColosseumStage());
}
static const HomeRow<WorldMapStep> kSummerDeeds{{.moment = VisitMoment::Enabling, .run = FollowSummerDeeds}};

// ---- rows ----

void QuestEventItemData::Describe(Type<QuestEventItemData>& t) {
    t.Base<BaseItemData>();
    t.Field("hero_id", &QuestEventItemData::idHero);
    t.Field("value", &QuestEventItemData::value);
    t.Field("type_quest", &QuestEventItemData::typeQuest).Required();
}

template <class Row>
static int CompareEventQuests(const Row& one, const Row* other) {
    if (!other) return 1;
    const int own = one.GetIdCompare(), others = other->GetIdCompare();
    // Gives 1, 0 or -1 without subtracting the keys, which could overflow: 307 against 107 gives
    // 1.
    return (own > others) - (own < others);
}

static int UnknownQuestKey() {
    Log::Error("Logic hasn't update!!!");
    return 0;
}

void QuestEventColosseumItemData::Describe(Type<QuestEventColosseumItemData>& t) {
    t.Base<QuestEventItemData>();
    t.Field("stage", &QuestEventColosseumItemData::stage);
}

int QuestEventColosseumItemData::GetIdCompare() const {
    const EventColosseumData& record = BaseUser::Instance().EventData.eventColosseumData;
    if (typeQuest == QUEST_TYPE::USE) {
        const auto [uses, isClaimed] = record.DataUseHero(idHero);
        // Hero 7 with 2 uses of 3 gets 307, with 3 uses 107, and once claimed 507. The groups stay
        // apart while hero ids lie less than 200 from each other.
        return idHero + (isClaimed ? 500 : uses < value ? 300 : 100);
    }
    if (typeQuest != QUEST_TYPE::PASS_STAGE) return UnknownQuestKey();
    // For stage 12, a player at stage 10 gives 212, one at stage 12 gives 12, and after the claim
    // it is 412.
    return stage + (ColosseumStage() < stage ? 200 : record.IsStageClaimedReward(stage) ? 400 : 0);
}

int QuestEventColosseumItemData::CompareTo(const QuestEventColosseumItemData* other) const {
    return CompareEventQuests(*this, other);
}

// Those that count a hero come first.
static constexpr QUEST_TYPE kSummerKinds[] = {QUEST_TYPE::USE_HERO_CAMPAIGN,   QUEST_TYPE::USE_HERO_COLOSSEUM,
                                              QUEST_TYPE::USE_HERO_TOURNAMENT, QUEST_TYPE::PLAY_CAMPAIGN,
                                              QUEST_TYPE::PASS_STAGE,          QUEST_TYPE::WATCH_ADS};
static constexpr int kSummerHeroKinds = 3;

int QuestEventSummerItemData::indexQuest() const {
    // A kind missing from the list gives 6, one past the last place, which GetIdCompare uses to
    // catch it.
    return static_cast<int>(std::ranges::find(kSummerKinds, typeQuest) - kSummerKinds);
}

StateItemQuest QuestEventSummerItemData::State() const {
    const EventSummerData& record = SummerRecord();
    std::pair<int, bool> progress;
    if (typeQuest == QUEST_TYPE::PASS_STAGE)
        progress = {ColosseumStage(), record.IsStageClaimedReward(value)};
    else if (typeQuest == QUEST_TYPE::PLAY_CAMPAIGN)
        progress = {record.timesPlayCampaignMap, record.IsQuestPlayCampaignMapClaim(value)};
    else if (typeQuest == QUEST_TYPE::WATCH_ADS)
        progress = {record.timesWatchAds, record.IsQuestWatchAdsClaim(value)};
    else
        progress = record.DataUseHero(idHero, typeQuest);
    // Claimed goes first, because a claimed row whose counter has reached the threshold would
    // otherwise read as Complete again.
    if (progress.second) return StateItemQuest::Claimed;
    return progress.first >= value ? StateItemQuest::Complete : StateItemQuest::InComplete;
}

int QuestEventSummerItemData::GetValueCompare(StateItemQuest state, int priority) const {
    const int weight = state == StateItemQuest::Complete  ? 0
                       : state == StateItemQuest::Claimed ? 10000
                                                          : 1000;
    // A complete row of the second kind for hero 3 asking for 5 gives 3 + 0 + 100 + 5 = 108. An
    // incomplete one for 10 ads gives 10 + 1000 + 500 + 10 = 1520, as GetIdCompare passes the
    // value as priority for kinds without a hero.
    return priority + weight + 100 * indexQuest() + value;
}

int QuestEventSummerItemData::GetIdCompare() const {
    if (indexQuest() == std::ssize(kSummerKinds)) return UnknownQuestKey();
    return GetValueCompare(State(), indexQuest() < kSummerHeroKinds ? idHero : value);
}

int QuestEventSummerItemData::CompareTo(const QuestEventSummerItemData* other) const {
    return CompareEventQuests(*this, other);
}
