// The events that are flash sales, some with quests beside them: what the player has bought, done and claimed
// there. A bundle is counted by its purchase (events/sales/sale_purchases.cpp), never by a screen.
#pragma once
#include "data/quest_type.h"
#include "player/events/event_record.h"

// By the hero: how many battles he was in, and whether his quest has paid.
using HeroUses = OrderedMap<int, std::pair<int, bool>>;

// A sale with quests, of which some ask for stages of the colosseum.
class QuestSaleRecord : public BaseEventItemData, public SaleCounts {
  public:
    bool IsStageRewardClaimed(int stage) const;
    // The caller has it saved.
    void AddStageClaimedInList(int stage) { _listStageClaimedInEventQuest.push_back(stage); }
    void ResetEvent(const ScheduledEvent& online) override;
    virtual void Reset();
    virtual void ClearShopData() = 0;

  protected:
    std::vector<int> _listStageClaimedInEventQuest;
};

class EventColosseumData final : public SubRecord<EventColosseumData, QuestSaleRecord> {
  public:
    static void Describe(Type<EventColosseumData>& t);
    void Reset() override;
    void ClearShopData() override { ForgetChoices(TableKind::FlashSaleEventColosseum); }

    // Only while the event is open. The caller has it saved.
    void CountHeroUse(int idHero);
    void SetClaimedUseHero(int idHero);
    std::pair<int, bool> DataUseHero(int idHero) const;

  private:
    HeroUses _dataNumberUseHero;
};

class EventSummerData final : public SubRecord<EventSummerData, QuestSaleRecord> {
  public:
    int timesPlayCampaignMap = 0, timesWatchAds = 0, stageColosseumPass = 0;
    static void Describe(Type<EventSummerData>& t);
    void Reset() override;
    void ClearShopData() override { ForgetChoices(TableKind::FlashSaleEventSummer); }

    // None for a kind of quest that counts no hero.
    HeroUses* GetDataUseHero(QUEST_TYPE type);
    void CountHeroUse(int idHero, QUEST_TYPE type);
    void SetClaimedUseHero(int idHero, QUEST_TYPE type);
    std::pair<int, bool> DataUseHero(int idHero, QUEST_TYPE type) const;
    void CountCampaignPlayed();
    void CountVideoWatched();
    void NoteStagePassed(int value) { stageColosseumPass = std::max(stageColosseumPass, value); }

    // The caller has these two saved.
    void AddQuestClaimedPlayCampaignMap(int timesPlay) { playsClaimed.push_back(timesPlay); }
    void AddQuestClaimedWatchAds(int timesWatch) { videosClaimed.push_back(timesWatch); }
    bool IsPlayQuestClaimed(int timesPlay) const;
    bool IsVideoQuestClaimed(int timesWatch) const;

  private:
    HeroUses _dataNumberUseHeroColosseum, _dataNumberUseHeroTournament, _dataNumberUseHeroCampaign;
    std::vector<int> playsClaimed, videosClaimed;
};

struct DataChildQuantityBundlePurchased : SaleCounts {
    static void Describe(Type<DataChildQuantityBundlePurchased>& t);
    void Reset() { dataQuantityBundlesPurchased.Clear(); }
};

// A sale of runes, with two gift boxes that come back each day.
struct RuneSaleRecord : BaseEventItemData {
    ::DataChildQuantityBundlePurchased DataChildQuantityBundlePurchased;
    int numCountWatchVideo = 0, numCountClaimFreeReward = 0;  // today
    static void Describe(Type<RuneSaleRecord>& t);

    virtual TableKind Table() const = 0;
    void ResetEvent(const ScheduledEvent& online) override;
    void ClearShopData() { ForgetChoices(Table()); }
    void AddWatchedVideo() { ++numCountWatchVideo, QueueSave(); }
    void CountFreeReward() { ++numCountClaimFreeReward, QueueSave(); }
    void ResetNumCountVideo() { numCountWatchVideo = 0, QueueSave(); }
    void ResetNumCountFree() { numCountClaimFreeReward = 0, QueueSave(); }
    void ResetNumCount() { ResetNumCountVideo(), ResetNumCountFree(); }
};

struct EventFlashSaleNewRuneData final : SubRecord<EventFlashSaleNewRuneData, RuneSaleRecord> {
    static void Describe(Type<EventFlashSaleNewRuneData>& t) { t.Base<RuneSaleRecord>(); }
    TableKind Table() const override { return TableKind::FlashSaleEventNewRune; }
};

struct EventFlashSaleNewRune1Data final : SubRecord<EventFlashSaleNewRune1Data, RuneSaleRecord> {
    static void Describe(Type<EventFlashSaleNewRune1Data>& t) { t.Base<RuneSaleRecord>(); }
    TableKind Table() const override { return TableKind::FlashSaleEventNewRune1; }
};

// Its quests are those that every event's record has.
struct EventTrialOfGodData final : SubRecord<EventTrialOfGodData, BaseEventItemData>, SaleCounts {
    static void Describe(Type<EventTrialOfGodData>& t);
    void ResetEvent(const ScheduledEvent& online) override;
    void Reset() { dataQuantityBundlesPurchased.Clear(); }
};

struct ReinhardSkinFlashSaleData final : SubRecord<ReinhardSkinFlashSaleData, BaseEventItemData> {
    bool IsBuyFlashSale = false;
    static void Describe(Type<ReinhardSkinFlashSaleData>& t);

    void NoteSaleBought() { IsBuyFlashSale = true, QueueSave(); }
    void ResetEvent(const ScheduledEvent& online) override;
    void Reset() { IsBuyFlashSale = false; }
    void ClearShopData() { Reset(); }
};
