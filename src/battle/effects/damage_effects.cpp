/*
 * Turns stored numbers into repeated harm, a burning answer to hits, or a second blow. The setters
 * only store; Init() of the base class later calls Begin(), which starts ticks or listens to the
 * unit's signals, so the numbers must be there before it. Fire, wounds and poison share
 * StartTicks(), and each tick builds its hit from the current shooter and target. Fire armor and
 * the second blow wait for signals instead, and their End() stops listening.
 */
#include "battle/effects/damage_effects.h"

#include "battle/effects/skill_kit.h"
#include "framework/events/event_dispatcher.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(BurningEffect);
REGISTER_COMPONENT(BleedEffect);
REGISTER_COMPONENT(PoisonEffect);
REGISTER_COMPONENT(FireArmorEffect);
REGISTER_COMPONENT(DamageBonusEachAttacksEffect);
REGISTER_COMPONENT(DamageBonusPerMaxHpEachAttacksEffect);

// A pooled effect may next be used without a cause, and a shooter left over would then strike in
// its place.
void DamageOverTimeEffect::PoolReset() {
    DynamicEffect::PoolReset();
    shooter = nullptr;
}

void DamageOverTimeEffect::StartTicks(float damage, float interval, DamageType damageType) {
    tickDamage = damage;
    tickType = damageType;
    // The first tick has no delay: with an interval of 1 they come at 0, 1, 2 seconds and so on.
    // Zero damage starts no timer, so a poison can lie there for its weaknesses alone.
    if (damage != 0) TimerService::Instance().InvokeRepeating(this, &DamageOverTimeEffect::Tick, 0, interval);
}

void DamageOverTimeEffect::Tick() {
    if (!target) return;
    if (shooter)
        shooter->EventAttack(TickHit());
    else
        target->EventGetAttacked(TickHit());
}

// ---- fire ----

void BurningEffect::SetData(float time, Vec2 position, BaseUnit* attacker, BaseUnit* unit, float size,
                            float damagePerTick, float newInterval, DamageType newDamageType) {
    DynamicEffect::SetData(time, position, unit, size, false);
    shooter = attacker;
    damageBurn = damagePerTick;
    interval = newInterval;
    _damageType = newDamageType;
}

void BurningEffect::Begin() {
    // A live time of 0 gives no ticks, yet the burn is still announced below. A negative one ticks
    // without an end of its own, because ApplyLiveTime() sets no timer for it.
    if (liveTime != 0) StartTicks(damageBurn, interval, _damageType);
    PostEvent(this, EventID::OnBurnUnit, target.Get());
}

void FireArmorEffect::Describe(Type<FireArmorEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("_aura", &FireArmorEffect::_aura);
}

void FireArmorEffect::SetFireArmorData(float hpRatioConvert, float timeBurn, float time, BaseUnit* unit) {
    _hpPercentConvert = hpRatioConvert;
    _timeBurn = timeBurn;
    liveTime = time;
    target = unit;
}

void FireArmorEffect::Begin() {
    target->OnTakeDamage += {this, &FireArmorEffect::HandleOnTakeDamage};
    if (_aura) _aura->SetActive(true);
}

void FireArmorEffect::End() {
    target->OnTakeDamage -= {this, &FireArmorEffect::HandleOnTakeDamage};
    if (_aura) _aura->SetActive(false);
}

void FireArmorEffect::HandleOnTakeDamage(const Hit& hit) {
    BaseUnit* attacker = hit.attacker;
    // A hit without an attacker, such as the healing sent by Strike(), sets nobody on fire.
    if (!LiesOn(hit.target) || !attacker || attacker->isDead || attacker->IsType(UnitType::IGNORE_EFFECT))
        return;
    // The attacker's own highest health counts, not the bearer's: a ratio of 0.02 against 500
    // health gives 10.
    SkillKit::Burn(attacker, _hpPercentConvert * attacker->maxHealth, _timeBurn, target.Get());
}

// ---- wounds and poison ----

void BleedEffect::SetData(float time, Vec2 position, BaseUnit* attacker, BaseUnit* unit, float size,
                          float damagePerSec, float reduceAttackPercent) {
    DynamicEffect::SetData(time, position, unit, size, false);
    shooter = attacker;
    damageBleed = damagePerSec;
    _reduceAttackPercent = reduceAttackPercent;
}

void BleedEffect::Begin() {
    if (liveTime <= 0) return;
    // The weakness gets the same time as the wound and no reference to it is kept, so this class
    // has no End() to take it back.
    SkillKit::LowerByPart(target.Get(), StatType::DAMAGE, _reduceAttackPercent, liveTime);
    StartTicks(damageBleed, 1, DamageType::DIRECT);
}

void PoisonEffect::SetPoisonData(float time, Vec2 position, BaseUnit* unit, float size, float damage,
                                 float reduceMoveSpeed, float reduceAttackSpeed, DamageType type) {
    SetData(time, position, unit, size, false);
    damagePerSec = damage;
    reduceMoveSpeedPercent = reduceMoveSpeed;
    reduceAttackSpeedPercent = reduceAttackSpeed;
    damageType = type;
}

void PoisonEffect::SetPoisonData(float time, Vec2 position, BaseUnit* unit, float size, float damage,
                                 BaseUnit* attacker, float reduceMoveSpeed, float reduceAttackSpeed) {
    SetPoisonData(time, position, unit, size, damage, reduceMoveSpeed, reduceAttackSpeed, DamageType::DIRECT);
    shooter = attacker;
}

void PoisonEffect::PoolReset() {
    DamageOverTimeEffect::PoolReset();
    reduceMoveSpeedPercent = reduceAttackSpeedPercent = 0;
}

void PoisonEffect::Begin() {
    StartTicks(damagePerSec, 1, damageType);
    // The ticks have already started, so a poison with time 0 hurts but brings no weaknesses. A
    // negative time goes on and is handed to them as well.
    if (liveTime == 0) return;
    if (reduceMoveSpeedPercent != 0)
        slower = SkillKit::LowerByPart(target.Get(), StatType::MOVE_SPEED, reduceMoveSpeedPercent, liveTime,
                                       {.by = shooter.Get()});
    if (reduceAttackSpeedPercent != 0)
        slowerAttacks = SkillKit::LowerByPart(target.Get(), StatType::ATTACK_SPEED, reduceAttackSpeedPercent,
                                              liveTime, {.by = shooter.Get()});
}

// Its weaknesses have their own time; those of a poison without one end with it.
void PoisonEffect::End() {
    // Both references are emptied whatever the time is, so a later life of this pooled effect
    // cannot touch old weaknesses. With a time of 4 they are left to run out; with -1 they are
    // removed here.
    for (LifeRef<DynamicEffect>* weakness : {&slower, &slowerAttacks})
        if (DynamicEffect* effect = std::exchange(*weakness, nullptr).Get(); effect && liveTime < 0)
            effect->RemoveFromUnit();
}

// Strikes the unit directly even when there is a shooter, who is then merely named in the hit
// instead of attacking through EventAttack().
void PoisonEffect::Tick() {
    if (target && !target->isDead) target->EventGetAttacked(TickHit());
}

// ---- a second blow ----

void AbstractDamageBonusEachAttacksEffect::Describe(Type<AbstractDamageBonusEachAttacksEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("_isMultiple", &AbstractDamageBonusEachAttacksEffect::_isMultiple);
}

void AbstractDamageBonusEachAttacksEffect::HandleOnNewEffectAdded(DynamicEffect* effect) {
    // The base rule lets one of two equal effects drive out the other. Without it they all stay,
    // and each adds its own blow.
    if (!_isMultiple) DynamicEffect::HandleOnNewEffectAdded(effect);
}

void AbstractDamageBonusEachAttacksEffect::Begin() {
    target->OnAttack += {this, &AbstractDamageBonusEachAttacksEffect::HandleOnAttack};
}

void AbstractDamageBonusEachAttacksEffect::End() {
    target->OnAttack -= {this, &AbstractDamageBonusEachAttacksEffect::HandleOnAttack};
}

void AbstractDamageBonusEachAttacksEffect::HandleOnAttack(const Hit& hit) {
    // DealDamage() reads the victim without a check of its own, so it relies on this one.
    if (isAttached && hit.target && !hit.target->isDead) DealDamage(hit);
}

void AbstractDamageBonusEachAttacksEffect::Strike(const Hit& hit, float damage, DamageType type) {
    Hit bonus = hit.With(damage);
    bonus.damageType = type;
    hit.target->EventTakeDamage(bonus);
    BaseUnit* attacker = hit.attacker;
    // Looked at only after the victim was struck, since that blow may have consequences for the
    // attacker too.
    if (!attacker || attacker->isDead) return;
    attacker->EventDealDamage(bonus);
    // Counted from the damage asked for, not from what the victim lost: 200 damage with a life
    // steal of 0.1 heals 20, sent as a hit of -20.
    const float healed = attacker->lifeSteal * damage;
    if (healed > 0)
        attacker->EventTakeDamage({-healed, DamageType::DIRECT, AttackType::RANGED, nullptr, attacker});
}
