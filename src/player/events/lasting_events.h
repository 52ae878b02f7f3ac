// The events that are always there: the battle pass, and the bundles of the day, the week and the month. A
// new season takes nothing from either.
#pragma once
#include "player/events/event_record.h"

// Its steps open with the highest wave that the player has reached in a tournament, and are claimed in their
// order: so each track only remembers the wave of its last claim.
struct BattlePassEventData final : SubRecord<BattlePassEventData, BaseEventItemData> {
    int waveFree = 0, wavePremium = 0;
    int wave = 0;
    int isPremium = 0;
    bool isInitialized = false;
    static void Describe(Type<BattlePassEventData>& t);
    void RefreshData() override { isInitialized |= wave != 0; }

    bool IsPremium() const { return isPremium > 0; }
    void SetPremium(int v) { isPremium = v; }
    bool IsInitialized() const { return isInitialized; }
    bool CanReceive() const;
    // Begins the pass; what he has paid for stays.
    void ResetData(int season);

    // ---- nobody calls these at present ----
    // Both tracks, up to the last step.
    bool HasReceivedAll() const;
};

// How often each bundle was had in its period, by its `imageId`.
struct BundleCounts {
    virtual int GetNumberPurchased(int imageId) const = 0;
    // And has it saved.
    virtual void AddNumberPurchased(int imageId) = 0;

  protected:
    ~BundleCounts() = default;
};

// A bundle's `imageId` tells its period: below 10 the day, below 20 the week, else the month.
class PeriodBundles final : public SubRecord<PeriodBundles, BaseEventItemData>, public BundleCounts {
  public:
    OrderedMap<int, int> Map;
    int64_t time_daily = 0, time_weekly = 0, time_monthly = 0;  // the last second of each period
    static void Describe(Type<PeriodBundles>& t);

    int GetNumberPurchased(int bundleId) const override {
        return Map.Contains(bundleId) ? *Map.Find(bundleId) : 0;
    }
    void AddNumberPurchased(int bundleId) override { ++Map[bundleId], QueueSave(); }
    // Begins anew each period that is over by the server's clock.
    void RenewPeriods();
    void ResetData();

    // Whether the period's free bundle is still to be had.
    bool CheckCanClaim(BundlePeriod period) const;
    bool CheckCanClaimDaily() const { return CheckCanClaim(BundlePeriod::Daily); }
    bool CheckCanClaimWeekly() const { return CheckCanClaim(BundlePeriod::Weekly); }
    bool CheckCanClaimMonthly() const { return CheckCanClaim(BundlePeriod::Monthly); }
    bool CheckCanClaimFree() const {
        return CheckCanClaimDaily() || CheckCanClaimWeekly() || CheckCanClaimMonthly();
    }

  private:
    void ResetPeriod(BundlePeriod period);

  public:
    // ---- nobody calls these at present ----
    void ResetDaily() { ResetPeriod(BundlePeriod::Daily); }
    void ResetWeekly() { ResetPeriod(BundlePeriod::Weekly); }
    void ResetMonthly() { ResetPeriod(BundlePeriod::Monthly); }
};

class LastingEvents final : public SavedRecord<LastingEvents> {
  public:
    LastingEvents();
    static void Describe(Type<LastingEvents>& t);
    void InitData() override;

    BattlePassEventData battlePassEventData;
    PeriodBundles periodBundles;

    // 1 when an open page of the event screen has something to claim.
    int GetNumberCanReceive() const;
};
