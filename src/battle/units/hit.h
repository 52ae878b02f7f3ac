// One blow, shot or spell on its way through the units that it concerns.
#pragma once
#include "data/unit_types.h"
#include "engine/core/signal.h"

class BaseUnit;

ENUM(AttackType, MELEE, RANGED, DAMAGE_OVER_TIME, AOE, OTHER, DAMAGE_BONUS)
ENUM(UnitType, GROUND, FLY, TOWER, HERO, CASTER, BOSS, IGNORE_EFFECT)
ENUM(UnitSize, TINY, HERO, MINIBOSS, BOSS)
ENUM(DamageChangeType, PHYSICAL = 0, MAGIC = 1, DIRECT = 2, KO = 4, ANY = 5)

// What an unfailing blow deals.
inline constexpr float kKnockOutDamage = 1e13f;

// The units live through the whole hit, also when it sends one of them back to its pool. A heal is a hit with
// negative damage of the type DIRECT.
struct Hit {
    float damage = 0;
    DamageType damageType = DamageType::PHYSICAL;
    AttackType attackType = AttackType::MELEE;
    BaseUnit* attacker = nullptr;  // none for regeneration, traps and effects without an owner
    BaseUnit* target = nullptr;    // the unit that is hit

    // Seen to arrive, unlike healing, burning and what comes on top of another hit.
    bool IsBlow() const {
        return damage >= 0 && attackType != AttackType::DAMAGE_OVER_TIME &&
               attackType != AttackType::DAMAGE_BONUS;
    }
    Hit With(float changedDamage) const {
        Hit hit = *this;
        hit.damage = changedDamage;
        return hit;
    }
};
using CombatEvent = Signal<const Hit&>;
