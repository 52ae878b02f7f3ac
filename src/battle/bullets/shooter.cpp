/*
 * Sends a blow on by one of three ways, and rolls the critical hit itself when no attacker is left
 * to do so.
 */
#include "battle/bullets/shooter.h"

#include "data/formulas/random_utils.h"

Shooter::Shooter(const BaseUnit* unit)
    : LifeRef(unit), critChance(unit ? unit->critChance : 0), critDamage(unit ? unit->critDamage : 0) {}

void Shooter::Strike(HitWay way, BaseUnit* victim, float damage, DamageType type, AttackType attack) const {
    Hit hit{damage, type, attack, Get(), victim};
    if (way == HitWay::TakeDamage) return victim->EventTakeDamage(hit);
    if (way == HitWay::Attack) {
        if (hit.attacker) return hit.attacker->EventAttack(hit);
        // With critDamage at 0.5, a lucky roll turns 100 into 150.
        if (RandomUtils::RollChance(critChance, battleDice)) hit.damage += hit.damage * critDamage;
    }
    victim->EventGetAttacked(hit);
}
