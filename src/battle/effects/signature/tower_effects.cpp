/*
 * Carries out effects of towers and their summoned helpers: roots that hurt over time, auras and
 * speed boosts, thorns that strike whoever enters, and poisoned ground. The unit effects store
 * their numbers in a setter and act in Begin. The two ground effects work through a RangeCircle
 * instead, whose UnitInRange and UnitOutRange events decide whom they touch. TimerService runs the
 * repeated damage and starts the closing animations shortly before the time is up.
 */
#include "battle/effects/signature/tower_effects.h"

#include "battle/effects/skill_kit.h"
#include "battle/units/range_detectors.h"
#include "data/names/animation_names.h"
#include "engine/animation/sprite_animator.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(TerrestrialGuardianSkill0Buff);
REGISTER_COMPONENT(TerrestrialGuardianSkill1Root);
REGISTER_COMPONENT(EffectPoisonEarthDragon);
REGISTER_COMPONENT(RuneSolAuraEffect);
REGISTER_COMPONENT(GolemIncreaseStackAttackSpeedEffect);
REGISTER_COMPONENT(ImpactSkill0BlackwoodWardens);

void TerrestrialGuardianSkill0Buff::SetTakenDamage(float part, float time, BaseUnit* unit, BaseUnit* owner) {
    TakenDamageEffect::SetTakenDamage(part, time, unit);
    tower = owner;
}

// ---- roots ----

void TerrestrialGuardianSkill1Root::Describe(Type<TerrestrialGuardianSkill1Root>& t) {
    t.Base<DynamicEffect>();
    t.Field("soundSkill", &TerrestrialGuardianSkill1Root::soundSkill);
}

void TerrestrialGuardianSkill1Root::InitRootEffect(float damage, float armorPercent, float duration,
                                                   BaseUnit* unit, BaseUnit* owner) {
    _damage = damage;
    _armorPercent = armorPercent;
    _shooter = owner;
    target = unit;
    liveTime = duration;
}

void TerrestrialGuardianSkill1Root::Begin() {
    SoundManager::Instance().PlayRandomSound(soundSkill);
    target->Root(liveTime);
    // The closing animation starts one second before the end: roots of 5 seconds wither after 4.
    if (liveTime > 0)
        TimerService::Instance().Invoke(this, &TerrestrialGuardianSkill1Root::Wither, liveTime - 1);
    // The first blow comes without delay, then one each second. Unlike the check above, this one
    // lets a negative time through, so such roots still hurt although no withering is planned.
    if (_damage != 0 && liveTime != 0)
        TimerService::Instance().InvokeRepeating(this, &TerrestrialGuardianSkill1Root::DealDamage, 0, 1);
}

void TerrestrialGuardianSkill1Root::Wither() { myAnim->SetTrigger("end"); }

void TerrestrialGuardianSkill1Root::DealDamage() {
    if (!target) return;
    // Takes the larger of highest and current armour, so stripping armour does not weaken the
    // roots. With 10 damage, a highest armour of 50, a current one of 30 and a part of 0.2, the
    // blow is 10 + 50 * 0.2 = 20.
    const float damage = _damage + std::max(target->maxArmor, target->armor) * _armorPercent;
    _shooter.Strike(HitWay::Attack, target.Get(), damage, DamageType::MAGIC, AttackType::DAMAGE_OVER_TIME);
}

// ---- stats ----

void RuneSolAuraEffect::SetAuraData(float newValue, BaseUnit* newShooter, BaseUnit* targetAura,
                                    Component* originAura) {
    // The aura is fixed to the damage stat; callers choose only its value, its shooter and its
    // target.
    SetAffectData(newValue, false, newShooter, targetAura, EFFECT_TYPE::ATTACK_DAMAGE, StatType::DAMAGE, true,
                  -1);
    myAura = originAura;
}

void GolemIncreaseStackAttackSpeedEffect::SetGolemIncreaseStackAttackSpeed(int newStack, float percent,
                                                                           float time, Vec2 position,
                                                                           BaseUnit* unit, float size,
                                                                           bool isMirrored) {
    SetData(time, position, unit, size, isMirrored);
    stack = newStack;
    attackSpeedPercent = percent;
}

void GolemIncreaseStackAttackSpeedEffect::Begin() {
    // The raise is handed to SkillKit with this effect's own time, so nothing is recorded here
    // that an End would have to undo.
    SkillKit::RaiseByPart(target.Get(), StatType::ATTACK_SPEED, attackSpeedPercent, liveTime);
}

// ---- thorns ----

void ImpactSkill0BlackwoodWardens::Describe(Type<ImpactSkill0BlackwoodWardens>& t) {
    t.Base<ImpactEffect>();
    t.Field("rangeCircle", &ImpactSkill0BlackwoodWardens::rangeCircle);
}

void ImpactSkill0BlackwoodWardens::OnWake() {
    ImpactEffect::OnWake();
    // A circle set through the field wins; otherwise one is looked for among the children.
    if (!rangeCircle) rangeCircle = Object().GetInChildren<RangeCircle>(true);
    // Hooked on waking and not in SetDataImpact, where a second use would add the handler again
    // and strike a unit twice.
    if (rangeCircle) rangeCircle->UnitInRange += {this, &ImpactSkill0BlackwoodWardens::OnUnitInRange};
}

void ImpactSkill0BlackwoodWardens::SetDataImpact(float lifeTime, BaseUnit* owner, float damage,
                                                 float rootingTime, float hpConvertPer) {
    _owner = owner;
    _damage = damage;
    _rootingTime = rootingTime;
    _hpConvertPer = hpConvertPer;
    liveTime = lifeTime;
    // The numbers are in place before Init, so a unit reported from then on meets the new ones and
    // not those of an earlier use.
    Init();
}

void ImpactSkill0BlackwoodWardens::OnUnitInRange(BaseUnit* unit) {
    if (unit->isDead) return;
    // Grows with the health already lost, measured before this blow: 100 damage against a unit at
    // 400 of 1000 with a part of 0.1 gives 100 + 60 = 160.
    const float damage = _damage + (unit->maxHealth - unit->health) * _hpConvertPer;
    unit->EventTakeDamage({damage, DamageType::PHYSICAL, AttackType::AOE, _owner.Get(), unit});
    SkillKit::Root(unit, _rootingTime);
}

// ---- poisoned ground ----

void EffectPoisonEarthDragon::Describe(Type<EffectPoisonEarthDragon>& t) {
    t.Base<BaseEffect>();
    t.Field("rangeCircle", &EffectPoisonEarthDragon::rangeCircle);
}

void EffectPoisonEarthDragon::InitEffect(Callback<BaseUnit*> unitInRange, Callback<BaseUnit*> unitOutRange,
                                         float duration) {
    // Handlers of an earlier use would otherwise still be called, next to the new ones, when units
    // come and go.
    rangeCircle->UnitInRange.Clear();
    rangeCircle->UnitOutRange.Clear();
    rangeCircle->UnitInRange += std::move(unitInRange);
    rangeCircle->UnitOutRange += std::move(unitOutRange);
    liveTime = duration;
    Init();
    // The fade starts early enough to finish on time: 5 seconds with a clip of 0.5 begin to fade
    // at 4.5. Zero or less plans no fade.
    if (duration > 0)
        TimerService::Instance().Invoke(this, &EffectPoisonEarthDragon::FadeOut,
                                        duration - myAnim->ClipLength(Anim::EFFECT_FADE));
}

void EffectPoisonEarthDragon::FadeOut() { myAnim->SetTrigger(Anim::EFFECT_FADE); }

// Its poison has no time of its own, and would stay for ever on whoever is still inside.
void EffectPoisonEarthDragon::ReturnEffect() {
    // Works on the circle's own list, not on a copy. Each unit is taken out before its handler
    // runs, and the loop asks anew whether the list is empty, so it holds no iterator that a
    // handler could spoil.
    auto& inside = rangeCircle->listUnitDetect;
    while (!inside.empty()) {
        BaseUnit* unit = inside.back().Get();
        inside.pop_back();
        // Raises the same event as walking out, so the handler given to InitEffect does the
        // clearing up. References whose unit is gone are skipped.
        if (unit) rangeCircle->UnitOutRange(unit);
    }
    // Last, because the circle and its handlers are still needed above.
    BaseEffect::ReturnEffect();
}
