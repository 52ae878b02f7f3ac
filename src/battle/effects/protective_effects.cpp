/*
 * Gives a unit a shield or steady healing for a limited time. The setters store the target and the
 * figures, and Begin depends on them when it writes the shield to the unit or starts the repeating
 * heal. What is left of a shield is kept on the unit itself, so UpdateManually asks the unit
 * whether the shield has broken.
 */
#include "battle/effects/protective_effects.h"

#include "battle/heroes/base_hero.h"
#include "battle/ui/shield_progress_controller.h"
#include "data/names/animation_names.h"
#include "data/names/constants.h"
#include "engine/animation/sprite_animator.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(ShieldEffect);
REGISTER_COMPONENT(ImmortalEffect);
REGISTER_COMPONENT(HealingEffect);
REGISTER_COMPONENT(HeroRebornEffect);

void ShieldEffect::Describe(Type<ShieldEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("goEffect", &ShieldEffect::goEffect);
}

void ShieldEffect::SetShieldData(float ratio, float duration, BaseUnit* unit) {
    SetShield(unit->maxHealth * ratio, duration, unit);
}

void ShieldEffect::SetShield(float shieldPoint, float duration, BaseUnit* unit) {
    target = unit;
    liveTime = duration;
    _shieldPoint = shieldPoint;
    EnableEffectVfx(true);
}

void ShieldEffect::AddToShield(float shieldPoint, float duration) {
    if (!target) return;
    liveTime = duration;
    // The points go both to the stored total and to what is left: a shield of 100 with 30 left
    // that gets 50 more has 150 stored and 80 left.
    _shieldPoint += shieldPoint;
    target->SetShieldLeft(target->ShieldLeft() + shieldPoint);
    EnableEffectVfx(true);
}

void ShieldEffect::Begin() {
    target->SetShieldLeft(_shieldPoint);
    // The bar gets the shield as a part of the hero's highest health: 200 points on 800 health
    // make 0.25.
    if (auto* hero = dynamic_cast<BaseHero*>(target.Get()))
        bar = ShieldProgressController::Show(*hero, _shieldPoint / hero->maxHealth, _shieldPoint);
}

void ShieldEffect::End() {
    target->SetShieldLeft(0);
    if (bar) bar->Object().SetActive(false);
}

void ShieldEffect::EnableEffectVfx(bool enable) {
    if (goEffect) goEffect->SetActive(enable);
}

void ShieldEffect::PoolReset() {
    DynamicEffect::PoolReset();
    _shieldPoint = 0;
    bar = nullptr;
}

void ShieldEffect::UpdateManually() {
    DynamicEffect::UpdateManually();
    // A hero sees his shield break; everybody else keeps the look until its time is over.
    if (isAttached && target->ShieldLeft() <= 0 && dynamic_cast<BaseHero*>(target.Get())) RemoveFromUnit();
}

void HealingEffect::SetHealingData(BaseUnit* unit, float healthPerSecond, float time, Component* ward) {
    SetData(time, unit->Position(), unit, 1, false);
    healPerSec = healthPerSecond;
    myWard = ward;
}

void HealingEffect::SetHealingData(BaseUnit* unit, float health, float time) {
    // 100 health over 5 seconds make 20 per second. Without a positive time there is nothing to
    // divide by, and the whole amount becomes the rate.
    SetHealingData(unit, time > 0 ? health / time : health, time, nullptr);
}

void HealingEffect::PoolReset() {
    DynamicEffect::PoolReset();
    healPerSec = 0;
}

void HealingEffect::Begin() {
    SetSize(UnitSizeConstants::GetUnitSize(target->mySize));
    TimerService::Instance().InvokeRepeating(this, &HealingEffect::Heal, 0, 1);
}

void HealingEffect::Heal() {
    // A tick on a full unit is skipped but the repeating goes on, so healing resumes once the unit
    // is hurt.
    if (!target || target->isDead || target->health >= target->maxHealth || healPerSec <= 0) return;
    // Healing is negative damage: a rate of 20 goes out as -20, with no attacker named.
    target->TakeDamage(
        {-healPerSec, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, nullptr, target.Get()});
    if (myAnim) myAnim->SetTrigger(Anim::IDLE);
}
