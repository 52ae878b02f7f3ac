// The player's topaz mine. It digs day and night until its store is full, also while it is being deepened.
#pragma once
#include "player/saved_record.h"

struct CrystalMineData;

class MineData final : public SavedRecord<MineData> {
  public:
    MineData();
    static void Describe(Type<MineData>& t);

    int level = 1;
    int64_t lastCollect = 0;    // since when it digs
    int64_t paidUntil = 0;      // what was dug by then is in the store, or was taken
    int64_t finishUpgrade = 0;  // 0: nobody is deepening it
    int currentStorage = 0;     // dug before `lastCollect`

    void InitData() override { level = 1; }
    void InsertData(const MineData& loaded) override;

    // Without a table, a mine that digs nothing.
    const CrystalMineData& PresentRow() const;
    // None at the deepest level.
    const CrystalMineData* NextLevel() const;
    bool IsMaxLevel() const { return !NextLevel(); }

    int GetCrystalToCollect() const;
    float GetRawCrystalToCollect() const;
    bool IsMineStorageFull() const;
    int64_t GetSecondsToFullMineStorage() const;
    // Empties it. Whoever calls has granted what it held.
    void CollectCrystal();

    // Begins to dig down to that level. Whoever calls takes the price.
    void Upgrade(const CrystalMineData& row);
    bool IsUpgrading() const { return GetRemainingUpgradeTime() > 0; }
    int64_t GetRemainingUpgradeTime() const;
    // What a video saves.
    void DecreaseUpgradeTime();
    // Ends an upgrade whose time is over by the server's clock, and tells whether there was one.
    bool FinishDueUpgrade();
    static inline Signal<int> upgraded{SignalOption::Unique};  // to that level

    void SetLevel(int value);
    void SetStorage(int value);

  private:
    void FollowClock();
    void StoreDug();
    float DugSinceCollect() const;
    void NotifyLevel();
};
