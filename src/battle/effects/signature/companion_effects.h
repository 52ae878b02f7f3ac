// What Lucius and Gale give to those who fight near them.
#pragma once
#include "battle/effects/stat_change.h"

class BarrackTower;

// Lucius's companions are stronger as long as they are near him.
class LuciusCompanionBuff final : public StatChangingEffect {
  public:
    static void Describe(Type<LuciusCompanionBuff>& t) { t.Base<DynamicEffect>(); }
    void SetAffectData(float valueAttack, float valueArmor, float valueResis, BaseUnit* shooter,
                       BaseUnit* unit, float time);
    bool CanLieOn(const BaseUnit* unit) const override { return !unit->isDead; }
    bool KeepsTimeOnBosses() const override { return true; }

  protected:
    void Begin() override;

  private:
    float _affectValueAttack = 0, _affectValueArmor = 0, _affectValueResis = 0;
};

// A barrack near Gale trains its troops sooner.
class GaleReduceTimeSpawnSoldierEffect final : public DynamicEffect {
  public:
    static void Describe(Type<GaleReduceTimeSpawnSoldierEffect>& t) { t.Base<DynamicEffect>(); }
    void SetDataEffect(float timeReduce, BarrackTower* towerBarrack);
    bool KeepsTimeOnBosses() const override { return true; }

  protected:
    void Begin() override;
    void End() override;

  private:
    Ref<BarrackTower> _tower;
    float _timeReduce = 0;
};
