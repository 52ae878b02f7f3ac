/*
 * Holds what the dragons' skills share. An area skill's PlaySkill switches its place on and starts
 * a repeating timer; DealDamage then passes the living units in the circle to the subclass's Wound
 * until blowsLeft runs out or StopSkill breaks it off. A passive skill listens to its unit's
 * OnDealDamage instead and passes on the targets of ranged hits.
 */
#include "battle/soldiers/dragons/dragon_skill.h"

#include "battle/effects/skill_kit.h"
#include "framework/time/timer_service.h"

void DragonSkill::UpgradeSkill(BaseUnit* unit, SkillState* given, TowerSkillTable* data) {
    TriggeredSkill::UpgradeSkill(unit, given, data);
    if (IsUnlocked()) StartCooldown();
}

void DragonSkill::StopListeningToSignals() {
    TriggeredSkill::StopListeningToSignals();
    StopSkill();
}

void DragonAreaSkill::Describe(Type<DragonAreaSkill>& t) {
    t.Base<DragonSkill>();
    t.Field("rangeDetect", &DragonAreaSkill::rangeDetect);
    t.Field("radius", &DragonAreaSkill::radius);
}

void DragonAreaSkill::PlaySkill() {
    rangeDetect->SetActive(true);
    StartCooldown();
    blowsLeft = static_cast<int>(Number("blows"));
    TimerService::Instance().InvokeRepeating(this, &DragonAreaSkill::DealDamage, 0, GetInterval());
}

void DragonAreaSkill::StopDealDamage() {
    TimerService::Instance().CancelInvoke(this, &DragonAreaSkill::DealDamage);
    rangeDetect->SetActive(false);
}

void DragonAreaSkill::DealDamage() {
    // Counted before the blow: with 3 blows the count goes 2, 1, 0, and the third call cancels the
    // timer but still strikes.
    if (--blowsLeft <= 0) TimerService::Instance().CancelInvoke(this, &DragonAreaSkill::DealDamage);
    // IsActive is asked again for each unit, so a Wound that leads to StopDealDamage spares the
    // rest.
    for (BaseUnit* unit : SkillKit::UnitsIn({rangeDetect->WorldPosition(), radius}))
        if (rangeDetect->IsActive() && !unit->IsDead()) Wound(unit);
}

void DragonAreaSkill::Strike(BaseUnit* unit, float damage, DamageType type) const {
    myUnit->EventAttack({damage, type, AttackType::OTHER, myUnit.Get(), unit});
}

void DragonPassiveSkill::BelongTo(BaseUnit* unit, SkillState* given, TowerSkillTable* data) {
    SoldierSkill::BelongTo(unit, given, data);
    // Removed before it is added, so that a repeated call for the same unit leaves one
    // subscription and not two.
    unit->OnDealDamage -= {this, &DragonPassiveSkill::HandleOnDealDamage};
    unit->OnDealDamage += {this, &DragonPassiveSkill::HandleOnDealDamage};
}

void DragonPassiveSkill::OnSell() {
    SoldierSkill::OnSell();
    myUnit->OnDealDamage -= {this, &DragonPassiveSkill::HandleOnDealDamage};
}

void DragonPassiveSkill::HandleOnDealDamage(const Hit& hit) {
    if (hit.damage > 0 && hit.attackType == AttackType::RANGED && !hit.target->IsDead()) Afflict(hit.target);
}
