// The modes that have their rules of the field, but no lobby and no record yet. Each moves into the folder of
// its feature when that comes, as a BattleMode with a price and a result; then these files go.
#pragma once
#include "battle/flow/battle_mode.h"
#include "battle/flow/start_game_data.h"
#include "engine/core/log.h"

// A battle whose result would be lost does not begin.
class ModeToCome : public BattleMode {
  public:
    bool Begin() final { return Refuse(); }
    bool BeginAgain() final { return Refuse(); }
    void Save(RewardGamePlayData&) final { Refuse(); }

  protected:
    using BattleMode::BattleMode;

  private:
    static bool Refuse() {
        Log::Error("[Battle] " + ToText(StartGameData::selectedMode) + " cannot be played yet");
        return false;
    }
};
