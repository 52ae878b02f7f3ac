/*
 * Skills that set fire to a marked place, follow a melee hit with an extra blow by chance, or
 * wound and stun. What is noted early in a cast or an attack is read later, such as the place, the
 * last damage or the stun roll, so the order of the calls matters.
 */
#include "battle/enemies/kinds/shore.h"

#include "battle/effects/skill_kit.h"
#include "data/formulas/random_utils.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(EnemySentinelSkill0);
REGISTER_COMPONENT(Enemy23Skill0);
REGISTER_COMPONENT(Enemy24Skill0);
REGISTER_COMPONENT(Enemy25Skill0);
REGISTER_COMPONENT(Enemy26Skill0);
REGISTER_COMPONENT(Enemy26Skill1);

void Enemy23Skill0::Describe(Type<Enemy23Skill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("radius", &Enemy23Skill0::radius);
    t.Field("markEffect", &Enemy23Skill0::markEffect);
    t.Field("fireEffect", &Enemy23Skill0::fireEffect);
}

void Enemy23Skill0::PlaySkill() {
    if (!enemy->target) return enemy->PauseAttack(0);
    // The place is fixed here and the fire comes 0.8 seconds after the hit, so a target that walks
    // on can escape it.
    markPlace = enemy->target->Position();
    AnimatedSkill::PlaySkill();
    SkillKit::Show(markEffect, markPlace);
}

void Enemy23Skill0::OnHit() { TimerService::Instance().Invoke(this, &Enemy23Skill0::SetAlight, 0.8f); }

void Enemy23Skill0::SetAlight() {
    SkillKit::Show(fireEffect, markPlace);
    for (BaseUnit* unit : SkillKit::UnitsIn({markPlace, radius, LayerConstants::ALLY_ONLY})) {
        SkillKit::Burn(unit, damage, burnTime, enemy.Get(), {.interval = interval});
        SkillKit::Slow(unit, slowPercent, slowTime);
    }
}

void Enemy24Skill0::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    SetReady(false);
    enemy->OnAttack -= {this, &Enemy24Skill0::HandleOnAttack};
    enemy->OnAttack += {this, &Enemy24Skill0::HandleOnAttack};
}

void Enemy24Skill0::HandleOnAttack(const Hit& hit) {
    if (hit.damage <= 0 || hit.attackType != AttackType::MELEE) return;
    _damage = hit.damage;
    // Rolled anew after a melee hit with damage, so a failed roll also takes back a readiness not
    // yet used. With strength 1.5 a hit of 20 earns a blow of 30.
    SetReady(RandomUtils::GetBool(chance, battleDice));
}

void Enemy24Skill0::PlaySkill() {
    AnimatedSkill::PlaySkill();
    SetReady(false);
}

void Enemy24Skill0::OnHit() {
    BaseUnit* victim = enemy->target.Get();
    if (!victim || victim->IsDead()) return;
    enemy->PlaySkillSound(0);
    // No melee blow, or it could follow itself.
    enemy->EventAttack({strength * _damage, DamageType::PHYSICS, AttackType::OTHER, enemy.Get(), victim});
}

void Enemy25Skill0::OnHit() {
    // One roll for the whole sweep, made before the base's OnHit because Wound reads it: the
    // wounded are stunned together or not at all.
    stuns = RandomUtils::GetBool(stunChance, battleDice);
    SweepSkill::OnHit();
}

void Enemy25Skill0::Wound(BaseUnit* unit) {
    Attack(unit, damage, DamageType::PHYSICS);
    if (stuns) SkillKit::Stun(unit, stunTime);
}

void Enemy26Skill1::Wound(BaseUnit* unit) {
    SkillKit::Stun(unit, stunTime);
    Attack(unit, damage, DamageType::PHYSICS);
}
