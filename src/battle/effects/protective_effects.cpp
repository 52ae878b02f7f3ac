#include "battle/effects/protective_effects.h"

#include "battle/heroes/base_hero.h"
#include "battle/ui/shield_progress_controller.h"
#include "data/names/animation_names.h"
#include "data/names/constants.h"
#include "engine/animation/sprite_animator.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(SheildEffect);
REGISTER_COMPONENT(ImmortalEffect);
REGISTER_COMPONENT(HealingEffect);
REGISTER_COMPONENT(HeroRebornEffect);

void SheildEffect::Describe(Type<SheildEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("goEffect", &SheildEffect::goEffect);
}

void SheildEffect::SetSheildData(float ratio, float duration, BaseUnit* unit) {
    SetSheild(unit->maxHealth * ratio, duration, unit);
}

void SheildEffect::SetSheild(float shieldPoint, float duration, BaseUnit* unit) {
    target = unit;
    liveTime = duration;
    _sheildPoint = shieldPoint;
    EnableEffectVfx(true);
}

void SheildEffect::UpdateSheild(float shieldPoint, float duration) {
    if (!target) return;
    liveTime = duration;
    _sheildPoint += shieldPoint;
    target->SetSheildPoint(target->SheildPoint() + shieldPoint);
    EnableEffectVfx(true);
}

void SheildEffect::Begin() {
    target->SetSheildPoint(_sheildPoint);
    if (auto* hero = dynamic_cast<BaseHero*>(target.Get()))
        bar = ShieldProgressController::Show(*hero, _sheildPoint / hero->maxHealth, _sheildPoint);
}

void SheildEffect::End() {
    target->SetSheildPoint(0);
    if (bar) bar->Object().SetActive(false);
}

void SheildEffect::EnableEffectVfx(bool enable) {
    if (goEffect) goEffect->SetActive(enable);
}

void SheildEffect::PoolReset() {
    DynamicEffect::PoolReset();
    _sheildPoint = 0;
    bar = nullptr;
}

void SheildEffect::UpdateManually() {
    DynamicEffect::UpdateManually();
    // A hero sees his shield break; everybody else keeps the look until its time is over.
    if (isAttached && dynamic_cast<BaseHero*>(target.Get()) && target->SheildPoint() <= 0) OnGetRemove();
}

void HealingEffect::SetHealingData(BaseUnit* unit, float healthPerSecond, float time, Component* ward) {
    SetData(time, unit->Position(), unit, 1, false);
    healPerSec = healthPerSecond;
    myWard = ward;
}

void HealingEffect::SetHealingData(BaseUnit* unit, float health, float time) {
    SetHealingData(unit, time > 0 ? health / time : health, time, nullptr);
}

void HealingEffect::PoolReset() {
    DynamicEffect::PoolReset();
    healPerSec = 0;
}

void HealingEffect::Begin() {
    SetSize(UnitSizeConstants::GetUnitSize(target->mySize));
    InvokeProxy::Iinvoke().InvokeRepeating(this, &HealingEffect::Heal, 0, 1);
}

void HealingEffect::Heal() {
    if (!target || target->isDead || target->health >= target->maxHealth || healPerSec <= 0) return;
    target->TakeDamage(
        {-healPerSec, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, nullptr, target.Get()});
    if (myAnim) myAnim->SetTrigger(Anim::IDLE);
}
