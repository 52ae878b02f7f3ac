// The videos that the player has watched today, and those that a membership has spared him: both have the
// same number a day.
#pragma once
#include "data/ads_placement.h"
#include "player/saved_record.h"

// A video gift that is earned and not yet taken.
class AdsRewardVideoData final : public SubRecord<AdsRewardVideoData> {
  public:
    static void Describe(Type<AdsRewardVideoData>& t);
    void InitData() override { NoteEarnedGift(false, static_cast<int>(RewardVideoType::None)); }
    void NoteEarnedGift(bool canReceive, int index) {
        hasEarnedGift = canReceive;
        receiveIndex = index;
    }
    bool HasEarnedGift() const { return hasEarnedGift; }
    RewardVideoType ReceiveType() const { return static_cast<RewardVideoType>(receiveIndex); }

  private:
    bool hasEarnedGift = false;
    int receiveIndex = static_cast<int>(RewardVideoType::None);
};

class AdsData final : public SavedRecord<AdsData> {
  public:
    AdsData();
    static void Describe(Type<AdsData>& t);
    void InitData() override { RefreshNewDay(); }
    // Nothing is watched yet. A gift that waits goes on waiting.
    void RefreshNewDay();

    AdsRewardVideoData rewardVideo;

    // Whatever has no row in the table is not given at all.
    bool CanWatchAds(AdsPlacementType placement) const { return AdsLeft(placement) > 0; }
    int AdsLeft(AdsPlacementType placement) const;
    int WatchedToday(AdsPlacementType placement) const;
    int GetNumberLimitAds(AdsPlacementType placement) const;
    void CountAdsInDay(AdsPlacementType placement);
    // So many were watched today, or more: answers how many.
    int CountAtLeast(AdsPlacementType placement, int watched);
    // The day has been before: so many were watched then, in the order of the placements.
    void RestoreDay(const std::vector<int>& watched);
    // An older game that is brought back does not know what he has watched today. The device does.
    void RestoreToday();

  private:
    OrderedMap<int, int> _currAdsInDay;
    int _adsCountInDay = 0;
};
