/*
 * Shots whose harm is more than a plain hit. The sting hands its damage and radius to a burst at
 * the target, and the bleeding arrow lays a lasting wound on whom it hits.
 */
#include "battle/enemies/late/late_shots.h"

#include "battle/bullets/area_effect.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/late/glimmermere.h"
#include "data/formulas/random_utils.h"

REGISTER_COMPONENT(HushWitchShot);
REGISTER_COMPONENT(WaspSting);
REGISTER_COMPONENT(ThornArrow);
REGISTER_COMPONENT(BleedingArrow);

void WaspSting::Init(float pace, float radius, float amount, BaseUnit* attacker, BaseUnit* to) {
    _radius = radius;
    Launch({.damage = amount, .shooter = attacker, .target = to, .speed = pace});
}

void WaspSting::ActionImpact() {
    if (auto* burst = PutEffect<EnemyImpactArea>(EffectIdConstants::ENEMY_32_EFFECT, target->EffectPoint()))
        burst->InitImpact(_radius, damage, shooter.Get());
}

void BleedingArrow::Launch(const Shot& shot) {
    // The shooter must carry a ThornArcherSkill0. Its numbers are copied at launch, so the wound
    // does not need the archer to be there when the arrow lands.
    const auto& skill = *shot.shooter->Get<ThornArcherSkill0>();
    ratioCritical = skill.ratioCritical;
    durationBleed = skill.durationBleed;
    damagePerSecond = skill.damagePerSecond;
    bleedWeakness = skill.bleedWeakness;
    Arrow::Launch(shot);
}

void BleedingArrow::Wound(BaseUnit* unit) {
    Arrow::Wound(unit);
    // It only looks critical.
    if (BaseUnit* archer = shooter.Get(); archer && RandomUtils::RollChance(ratioCritical, battleDice))
        archer->EventOnCrit({damage, damageType, attackType, archer, unit});
    // The bleeding does not hang on the critical roll above.
    SkillKit::Bleed(unit, damagePerSecond, durationBleed, shooter.Get(), bleedWeakness);
}
