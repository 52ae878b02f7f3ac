/*
 * Sets up the impacts that guardians bring down and decides what each does to a unit in its area.
 * An init method stores the numbers of this use and then starts the effect through Arm or Init of
 * the base class; Wound later reads those numbers for one unit at a time. The values must
 * therefore be in place before the start.
 */
#include "battle/bullets/guardian_impacts.h"

#include "battle/bullets/traps.h"
#include "battle/effects/skill_kit.h"
#include "battle/heroes/base_hero.h"
#include "battle/soldiers/soldier.h"
#include "engine/animation/sprite_animator.h"

REGISTER_COMPONENT(GuardianImpact);
REGISTER_COMPONENT(TerrestrialGuardianImpact);
REGISTER_COMPONENT(AbyssalGuardianSkill0Impact);
REGISTER_COMPONENT(AbyssalGuardianSkill1Impact);
REGISTER_COMPONENT(CelestialGuardianSkill1Impact);

void TerrestrialGuardianImpact::InitImpactNormal(float amount, BaseUnit* tower) {
    // The life time is read from the clip itself, so the spikes last as long as their animation,
    // even if its length changes.
    liveTime = myAnim->ClipLength("spike");
    Arm(amount, tower);
    myAnim->Play("spike");
}

// ---- the abyssal guardian ----

void AbyssalSkillImpact::OpenArea() {
    // A repeated call while the area is open changes nothing, and a call that comes after the
    // return to the pool is ignored.
    if (!isInPool && !area->IsOpen()) area->Begin();
}

void AbyssalGuardianSkill0Impact::InitImpactSkill0(BaseUnit* tower, float slow, float burn, float haste,
                                                   float time, float timeLife) {
    shooter = tower;
    slowShare = slow;
    hpBurn = burn;
    aspdBonus = haste;
    timeDebuff = time;
    liveTime = timeLife;
    // With no time to live it goes back at once, before Init has started anything.
    if (liveTime <= 0) return ReturnEffect();
    Init();
}

void AbyssalGuardianSkill0Impact::Wound(BaseUnit* unit) {
    if (IsEnemy(unit)) {
        // Slow is given a percentage: a share of 0.3 becomes 30.
        SkillKit::Slow(unit, slowShare * 100, timeDebuff, EffectIdConstants::ARCANE_DRUID_SKILL0_SLOW);
        SkillKit::Burn(unit, hpBurn, timeDebuff, shooter.Get());
    } else if (dynamic_cast<BaseHero*>(unit) || dynamic_cast<Soldier*>(unit)) {
        // The bonus goes in as a part, without the factor of 100 used for the slow. Allies that
        // are neither heroes nor soldiers get nothing.
        SkillKit::RaiseByPart(unit, StatType::ATTACK_SPEED, aspdBonus, timeDebuff,
                              {.by = shooter.Get(), .effectId = EffectIdConstants::BUFF_STAT_EFFECT});
    }
}

void AbyssalGuardianSkill1Impact::InitImpact(float amount, float percentConvertArmor, float timeStun,
                                             BaseUnit* tower) {
    damage = amount;
    ratioConvert = percentConvertArmor;
    timeDurationStun = timeStun;
    shooter = tower;
    Init();
}

void AbyssalGuardianSkill1Impact::Wound(BaseUnit* unit) {
    // Armour adds to the blow here: damage 50, armour 20 and a ratio of 0.5 give 60.
    Strike(unit, damage + unit->armor * ratioConvert);
    Stun(unit);
}

void AbyssalGuardianSkill1Impact::Stun(BaseUnit* unit) { StunAsInTrap(unit, timeDurationStun); }

// ---- the celestial guardian ----

void CelestialGuardianSkill1Impact::InitImpact(float amount, float percentConvert, BaseUnit* tower,
                                               Action onKill) {
    ratioConvert = percentConvert;
    onFirstKill = std::move(onKill);
    Arm(amount, tower);
}

// A plain hit, and not his own attack: that would set off in him what his attacks do to others, such as fire.
void CelestialGuardianSkill1Impact::Wound(BaseUnit* unit) {
    Strike(unit, damage + ratioConvert * unit->resistance);
    // The callback is taken out before it runs, so a second kill finds it empty and the first kill
    // is told once.
    if (unit->IsDead()) std::exchange(onFirstKill, {})();
}
