// The player's bonus in tournaments, and their gift of welcome. Sessions, energy and ranks are the cloud's.
#pragma once
#include "data/stat_bonus.h"
#include "player/saved_record.h"

class TournamentUserData final : public SavedRecord<TournamentUserData> {
  public:
    TournamentUserData();
    static void Describe(Type<TournamentUserData>& t);

    OrderedMap<int, int> HeroesBuff, StatsBuff;  // levels, by hero and by StatType

    int GetStatBuffLevel() const;
    StatType GetStatBuffType() const;
    bool CanUpgradeLevelBuff() const;

    // Which prizes he has collected last: they are not paid again while the cloud still offers them.
    std::string collectedClaim;

  private:
    int64_t timeResetHeroBuff = 0, timeCanShowAskRollHero = 0, timeCanShowAskRollStat = 0;
    int receiveGift = 0;

  public:
    // ---- nobody calls these at present ----
    StatValueItem GetStatBuffValue() const;
    // None at the highest level.
    std::optional<StatValueItem> GetStatBuffValueNextLevel() const;
    bool IsUpgradeLevelMax() const;
    bool CanReceiveGift() const;
    bool ReceivedGift() const { return receiveGift > 0; }
    void SetReceivedGift() { receiveGift = 1; }
};
