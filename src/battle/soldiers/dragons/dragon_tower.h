// The home of one dragon. It has no attack of its own.
#pragma once
#include "battle/soldiers/troop_tower.h"

class DragonTower final : public TroopTower {
  public:
    static void Describe(Type<DragonTower>& t) { t.Base<TroopTower>(); }

  protected:
    Soldier* TakeTroop(int troopId) override;
    void ReplaceTroop() override;
    void OnUpgradeTroopFrom(const std::vector<Ref<Soldier>>& troops) override;
};

// ---- nobody uses these names at present ----
using DragonFireTower = DragonTower;
