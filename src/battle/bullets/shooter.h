// Whoever stands behind a shot or a blast, and the three ways in which its damage reaches a victim.
#pragma once
#include "battle/units/base_unit.h"

// Attack: the shooter's own, which may be critical. GetAttacked: straight to the victim, who may still ward
// it off. TakeDamage: past everything that answers an attack.
ENUM(HitWay, Attack, GetAttacked, TakeDamage)

// It keeps the unit's critical values: a hit counts as much when the tower has been sold meanwhile.
class Shooter : public LifeRef<BaseUnit> {
  public:
    Shooter() = default;
    Shooter(const BaseUnit* unit);
    void Strike(HitWay way, BaseUnit* victim, float damage, DamageType type, AttackType attack) const;

  private:
    float critChance = 0;
    float critDamage = 0;
};
