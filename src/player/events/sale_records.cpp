/*
 * Keeps what the player has bought, counted and claimed in the flash-sale events. At a reset the
 * base record goes first, then each record empties its own purchases, counts and claims. Quest
 * claims are held in two ways: as a list of the thresholds that have paid, or beside a hero's
 * count of battles. Some methods queue a save and others leave that to the caller, so check which
 * before adding a call. The two rune sales also refill their gift boxes on each new day, apart
 * from any reset of the event.
 */
#include "player/events/sale_records.h"

#include <algorithm>

#include "engine/core/log.h"
#include "player/base_user.h"

// The list holds the thresholds themselves, not their places: with {5, 10} claimed, 10 gives true
// and 7 false. A threshold entered twice does no harm.
static bool IsClaimedIn(const std::vector<int>& claimed, int threshold) {
    return std::ranges::count(claimed, threshold) > 0;
}
// No map, or a hero who is not in it, reads as no battles and not claimed. Looking first avoids
// adding an entry.
static std::pair<int, bool> UsesOf(const HeroUses* uses, int idHero) {
    return uses && uses->Contains(idHero) ? *uses->Find(idHero) : std::pair(0, false);
}
// A claimed hero has at least one battle: {0, false} becomes {1, true}, while {7, false} becomes
// {7, true}.
static void ClaimUses(HeroUses& uses, int idHero) { uses[idHero] = {std::max(uses[idHero].first, 1), true}; }

bool QuestSaleRecord::IsStageRewardClaimed(int stage) const {
    return IsClaimedIn(_listStageClaimedInEventQuest, stage);
}

// Reset is virtual, so the hero counts of the derived event go as well.
void QuestSaleRecord::ResetEvent(const ScheduledEvent& online) {
    BaseEventItemData::ResetEvent(online);
    Reset();
}

void QuestSaleRecord::Reset() {
    _listStageClaimedInEventQuest.clear();
    dataQuantityBundlesPurchased.Clear();
    ClearShopData();
}

// ---- the colosseum ----

void EventColosseumData::Describe(Type<EventColosseumData>& t) {
    // Saved data goes by the short keys, so a member may be renamed, but its key has to stay.
    t.Base<BaseEventItemData>();
    t.Field("stagesClaimed", &EventColosseumData::_listStageClaimedInEventQuest).Json("000");
    t.Field("heroes", &EventColosseumData::_dataNumberUseHero).Json("001");
    t.Field("bundles", &EventColosseumData::dataQuantityBundlesPurchased).Json("002");
}

void EventColosseumData::Reset() {
    QuestSaleRecord::Reset();
    _dataNumberUseHero.Clear();
}

void EventColosseumData::CountHeroUse(int idHero) {
    if (EventHooks::Current().IsOpen(EventType::EventColosseum)) ++_dataNumberUseHero[idHero].first;
}

// Queues its own save, which CountHeroUse does not.
void EventColosseumData::SetClaimedUseHero(int idHero) {
    ClaimUses(_dataNumberUseHero, idHero);
    QueueSave();
}

std::pair<int, bool> EventColosseumData::DataUseHero(int idHero) const {
    return UsesOf(&_dataNumberUseHero, idHero);
}

// ---- the summer ----

void EventSummerData::Describe(Type<EventSummerData>& t) {
    t.Base<BaseEventItemData>();
    t.Field("bundles", &EventSummerData::dataQuantityBundlesPurchased).Json("00");
    t.Field("stagesClaimed", &EventSummerData::_listStageClaimedInEventQuest).Json("01");
    t.Field("heroesColosseum", &EventSummerData::_dataNumberUseHeroColosseum).Json("02");
    t.Field("heroesTournament", &EventSummerData::_dataNumberUseHeroTournament).Json("03");
    t.Field("heroesCampaign", &EventSummerData::_dataNumberUseHeroCampaign).Json("04");
    t.Field("timesPlayCampaignMap", &EventSummerData::timesPlayCampaignMap).Json("05");
    // This key has no leading zero, unlike "06_0" below; keep both just as they are.
    t.Field("playsClaimed", &EventSummerData::playsClaimed).Json("5_0");
    t.Field("timesWatchAds", &EventSummerData::timesWatchAds).Json("06");
    t.Field("videosClaimed", &EventSummerData::videosClaimed).Json("06_0");
    t.Field("stageColosseumPass", &EventSummerData::stageColosseumPass).Json("07");
}

void EventSummerData::Reset() {
    QuestSaleRecord::Reset();
    _dataNumberUseHeroColosseum.Clear();
    _dataNumberUseHeroTournament.Clear();
    _dataNumberUseHeroCampaign.Clear();
    playsClaimed.clear();
    videosClaimed.clear();
    timesPlayCampaignMap = timesWatchAds = stageColosseumPass = 0;
}

// One map for each mode, so a battle counts for the quests of its own mode alone. Another type is
// logged and gives null, which the count and the claim pass over and DataUseHero reads as no
// battles.
HeroUses* EventSummerData::GetDataUseHero(QUEST_TYPE type) {
    if (type == QUEST_TYPE::USE_HERO_CAMPAIGN) return &_dataNumberUseHeroCampaign;
    if (type == QUEST_TYPE::USE_HERO_COLOSSEUM) return &_dataNumberUseHeroColosseum;
    if (type == QUEST_TYPE::USE_HERO_TOURNAMENT) return &_dataNumberUseHeroTournament;
    Log::Error("Error!!!, Event summer data " + ToText(type));
    return nullptr;
}

// Does not ask whether the event is open, as the colosseum's count does.
void EventSummerData::CountHeroUse(int idHero, QUEST_TYPE type) {
    if (HeroUses* uses = GetDataUseHero(type)) ++(*uses)[idHero].first;
    QueueSave();
}

void EventSummerData::SetClaimedUseHero(int idHero, QUEST_TYPE type) {
    if (HeroUses* uses = GetDataUseHero(type)) ClaimUses(*uses, idHero);
    QueueSave();
}

// The cast is needed because the getter is not const; it merely picks a map, and UsesOf just reads
// it.
std::pair<int, bool> EventSummerData::DataUseHero(int idHero, QUEST_TYPE type) const {
    return UsesOf(const_cast<EventSummerData*>(this)->GetDataUseHero(type), idHero);
}

void EventSummerData::CountCampaignPlayed() {
    ++timesPlayCampaignMap;
    QueueSave();
}

void EventSummerData::CountVideoWatched() {
    ++timesWatchAds;
    QueueSave();
}

bool EventSummerData::IsPlayQuestClaimed(int timesPlay) const { return IsClaimedIn(playsClaimed, timesPlay); }
bool EventSummerData::IsVideoQuestClaimed(int timesWatch) const {
    return IsClaimedIn(videosClaimed, timesWatch);
}

// ---- runes ----

static void RefillRuneBoxes() {
    // Purchases are left alone here; they last until ResetEvent.
    EventData& events = BaseUser::Instance().EventData;
    events.eventFlashSaleNewRuneData.ResetNumCount();
    events.eventFlashSaleNewRune1Data.ResetNumCount();
}
ON_NEW_DAY(RuneFlashSales, RefillRuneBoxes);

void DataChildQuantityBundlePurchased::Describe(Type<DataChildQuantityBundlePurchased>& t) {
    t.Field("bundles", &DataChildQuantityBundlePurchased::dataQuantityBundlesPurchased).Json("000");
}

void RuneSaleRecord::Describe(Type<RuneSaleRecord>& t) {
    t.Base<BaseEventItemData>();
    // The bundles lie one level deeper than in the other sales, in a record of their own.
    t.Field("quantity", &RuneSaleRecord::DataChildQuantityBundlePurchased);
    t.Field("num_video", &RuneSaleRecord::numCountWatchVideo);
    t.Field("num_free", &RuneSaleRecord::numCountClaimFreeReward);
}

void RuneSaleRecord::ResetEvent(const ScheduledEvent& online) {
    BaseEventItemData::ResetEvent(online);
    DataChildQuantityBundlePurchased.Reset();
    // Set directly, since ResetNumCount would queue two saves.
    numCountWatchVideo = numCountClaimFreeReward = 0;
    ClearShopData();
}

// ---- the trial of gods, and Reinhard's look ----

void EventTrialOfGodData::Describe(Type<EventTrialOfGodData>& t) {
    t.Base<BaseEventItemData>();
    t.Field("bundles", &EventTrialOfGodData::dataQuantityBundlesPurchased).Json("000");
}

void EventTrialOfGodData::ResetEvent(const ScheduledEvent& online) {
    BaseEventItemData::ResetEvent(online);
    Reset();
}

void ReinhardSkinFlashSaleData::Describe(Type<ReinhardSkinFlashSaleData>& t) {
    t.Base<BaseEventItemData>();
    t.Field("isBuyFlashSale", &ReinhardSkinFlashSaleData::IsBuyFlashSale).Json("00");
}

// A flag stands in for a count here, and a new run clears it.
void ReinhardSkinFlashSaleData::ResetEvent(const ScheduledEvent& online) {
    BaseEventItemData::ResetEvent(online);
    Reset();
}
