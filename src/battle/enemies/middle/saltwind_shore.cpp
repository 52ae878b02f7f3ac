/*
 * Holds the skills of several enemies that burn, strike again or stun. The petrel marks a place
 * first and burns it later, the breaker waits for a lucky melee hit, and the sweeping ones supply
 * what happens to each wounded unit.
 */
#include "battle/enemies/middle/saltwind_shore.h"

#include "battle/effects/skill_kit.h"
#include "data/formulas/random_utils.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(EnemySentinelSkill0);
REGISTER_COMPONENT(StormPetrelSkill0);
REGISTER_COMPONENT(ReefBreakerSkill0);
REGISTER_COMPONENT(AnchorGiantSkill0);
REGISTER_COMPONENT(WreckKingSkill0);
REGISTER_COMPONENT(WreckKingSkill1);

void StormPetrelSkill0::Describe(Type<StormPetrelSkill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("radius", &StormPetrelSkill0::radius);
    t.Field("markEffect", &StormPetrelSkill0::markEffect);
    t.Field("fireEffect", &StormPetrelSkill0::fireEffect);
}

void StormPetrelSkill0::PlaySkill() {
    if (!enemy->target) return enemy->PauseAttack(0);
    // The place is fixed at the start of the cast and shared by mark and fire, so a target that
    // walks away escapes the flames.
    markPlace = enemy->target->Position();
    AnimatedSkill::PlaySkill();
    SkillKit::Show(markEffect, markPlace);
}

void StormPetrelSkill0::OnHit() {
    // The fire comes 0.8 seconds after the hit.
    TimerService::Instance().Invoke(this, &StormPetrelSkill0::BurnPlace, 0.8f);
}

void StormPetrelSkill0::BurnPlace() {
    SkillKit::Show(fireEffect, markPlace);
    for (BaseUnit* unit : SkillKit::UnitsIn({markPlace, radius, LayerConstants::ALLY_ONLY})) {
        SkillKit::Burn(unit, damage, burnTime, enemy.Get(), {.interval = interval});
        SkillKit::Slow(unit, slowPercent, slowTime);
    }
}

void ReefBreakerSkill0::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    SetReady(false);
    enemy->OnAttack -= {this, &ReefBreakerSkill0::HandleOnAttack};
    enemy->OnAttack += {this, &ReefBreakerSkill0::HandleOnAttack};
}

void ReefBreakerSkill0::HandleOnAttack(const Hit& hit) {
    if (hit.damage <= 0 || hit.attackType != AttackType::MELEE) return;
    _damage = hit.damage;
    // Each damaging melee hit rolls anew, so a failed roll also takes back a readiness won earlier
    // and not yet used.
    SetReady(RandomUtils::RollChance(chance, battleDice));
}

void ReefBreakerSkill0::PlaySkill() {
    AnimatedSkill::PlaySkill();
    SetReady(false);
}

// With strength 1.5 and a last blow of 20, this one deals 30.
void ReefBreakerSkill0::OnHit() {
    BaseUnit* victim = enemy->target.Get();
    if (!victim || victim->IsDead()) return;
    enemy->PlaySkillSound(0);
    // No melee blow, or it could follow itself.
    enemy->EventAttack({strength * _damage, DamageType::PHYSICAL, AttackType::OTHER, enemy.Get(), victim});
}

void AnchorGiantSkill0::OnHit() {
    // One roll serves the whole sweep: Wound reads it for each unit, so either everyone wounded is
    // stunned or no one is.
    stuns = RandomUtils::RollChance(stunChance, battleDice);
    SweepSkill::OnHit();
}

void AnchorGiantSkill0::Wound(BaseUnit* unit) {
    Attack(unit, damage, DamageType::PHYSICAL);
    if (stuns) SkillKit::Stun(unit, stunTime);
}

void WreckKingSkill1::Wound(BaseUnit* unit) {
    SkillKit::Stun(unit, stunTime);
    Attack(unit, damage, DamageType::PHYSICAL);
}
