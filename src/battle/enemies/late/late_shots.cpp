#include "battle/enemies/late/late_shots.h"

#include "battle/effects/impact_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/late/glimmermere.h"
#include "data/formulas/random_utils.h"

REGISTER_COMPONENT(BulletEnemy29);
REGISTER_COMPONENT(BulletEnemy32);
REGISTER_COMPONENT(ArrowAttackRangeEnemy30);
REGISTER_COMPONENT(ArrowSkillEnemy30);

void BulletEnemy32::Init(float pace, float radius, float amount, BaseUnit* attacker, BaseUnit* to) {
    _radius = radius;
    Launch({.damage = amount, .shooter = attacker, .target = to, .speed = pace});
}

void BulletEnemy32::ActionImpact() {
    auto* burst = EffectSpawner::Instance()->TakeEffect<EnemyImpactArea>(EffectIdConstants::ENEMY_32_EFFECT);
    if (!burst) return;
    burst->SetPosition(target->EffectPoint());
    burst->InitImpact(_radius, damage, shooter.Get());
}

void ArrowSkillEnemy30::Launch(const Shot& shot) {
    const auto& skill = *shot.shooter->Get<Enemy30Skill0>();
    ratioCritical = skill.ratioCritical;
    durationBleed = skill.durationBleed;
    damagePerSecond = skill.damagePerSecond;
    bleedWeakness = skill.bleedWeakness;
    Arrow::Launch(shot);
}

void ArrowSkillEnemy30::Wound(BaseUnit* unit) {
    Arrow::Wound(unit);
    // It only looks critical.
    if (BaseUnit* archer = shooter.Get(); archer && RandomUtils::GetBool(ratioCritical, battleDice))
        archer->EventOnCrit({damage, damageType, attackType, archer, unit});
    SkillKit::Bleed(unit, damagePerSecond, durationBleed, shooter.Get(), bleedWeakness);
}
