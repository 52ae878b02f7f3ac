/*
 * Counts stacks on a unit and shows the count as a picture. StackMarkEffect leaves the
 * consequences to a callback, while the bursting marks act by themselves: SetData goes through
 * Prepare and adds the first stack, Mark adds the later ones, and AddStack strikes or burns once
 * the count reaches its maximum. The warrior's mark ends with its burst, the dragon's stays full
 * and burns again.
 */
#include "battle/effects/mark_effects.h"

#include "battle/effects/skill_kit.h"
#include "data/names/pool_ids.h"

REGISTER_COMPONENT(StackMarkEffect);
REGISTER_COMPONENT(WarriorMarkEffect);
REGISTER_COMPONENT(FireDragonMarkEffect);

void CountingMarkEffect::Describe(Type<CountingMarkEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("counter", &CountingMarkEffect::counter);
    t.Field("pictures", &CountingMarkEffect::pictures);
}

// Needs a count of at least 1 and at least one picture: with 0 the index wraps around and at()
// throws. Counts past the end keep the last picture, so 5 with three pictures gives index 2.
void CountingMarkEffect::ShowCount(int count) {
    counter->sprite = pictures.at(std::min(static_cast<size_t>(count), pictures.size()) - 1);
}

void StackMarkEffect::SetStackMarkData(int current, int most, Callback<StackMarkEffect*> onIncrease) {
    stackCurrent = current;
    maxStack = most;
    onIncreaseStack = std::move(onIncrease);
}

// stackCurrent leaves out the first stack, hence the + 1 for the picture: 0 shows the first one.
// With a maxStack of 4, IsMaxStack holds from 3 on, when the fourth is shown. The callback runs
// last and sees the new count.
void StackMarkEffect::CountOneMore() {
    ++stackCurrent;
    ShowCount(stackCurrent + 1);
    onIncreaseStack(this);
}

void StackMarkEffect::LastFor(float time) {
    liveTime = time;
    ApplyLiveTime(time);
}

void StackMarkEffect::SetAlpha(float alpha) {
    if (myRenderer) myRenderer->color.a = alpha;
}

// Drops the callback too, so that a mark used again does not report to the skill that had it
// before.
void StackMarkEffect::PoolReset() {
    DynamicEffect::PoolReset();
    SetStackMarkData(0, 0, {});
}

void StackMarkEffect::ApplyLiveTime(float time) {
    DynamicEffect::ApplyLiveTime(time);
    ShowCount(stackCurrent + 1);
}

// ---- marks that burst ----

void BurstingMarkEffect::Init(Vec2 position) {
    // The start can turn the mark down, and only an accepted one is moved.
    Init();
    if (isAccepted) SetPosition(position);
}

// False means that there was no unit and the effect has already gone back; the caller must stop
// then.
bool BurstingMarkEffect::Prepare(BaseUnit* unit, BaseUnit* attacker, float lifeTime, int maxStackCount) {
    target = unit;
    _attacker = attacker;
    liveTime = lifeTime;
    _maxStackCount = maxStackCount;
    if (!unit) ReturnEffect();
    return unit != nullptr;
}

void WarriorMarkEffect::SetData(BaseUnit* unit, BaseUnit* attacker, float bonusDamageByMagicResistance,
                                float lifeTime, int maxStackCount) {
    if (!Prepare(unit, attacker, lifeTime, maxStackCount)) return;
    _bonusDamageByMagicResistance = bonusDamageByMagicResistance;
    _stack = 0;
    AddStack();
}

// The stronger bonus wins, but the latest attacker is the one who deals the burst.
void WarriorMarkEffect::Mark(BaseUnit* attacker, float bonusDamageByMagicResistance, float) {
    _attacker = attacker;
    _bonusDamageByMagicResistance = std::max(_bonusDamageByMagicResistance, bonusDamageByMagicResistance);
    AddStack();
}

void WarriorMarkEffect::AddStack() {
    ShowCount(++_stack);
    if (_stack < _maxStackCount) return;
    // Reset before the attack, so that a hit which the burst sets off starts a new count instead
    // of bursting again.
    _stack = 0;
    if (target) SkillKit::Show(EffectIdConstants::WARRIOR_MARK_BURST, target->EffectPoint());
    const LifeRef<WarriorMarkEffect> mark = this;  // the burst may kill the bearer, and end it with him
    // A hit of nothing would cost an enemy a tenth of his health.
    const float damage = target ? target->maxResistance * _bonusDamageByMagicResistance : 0;
    if (_attacker && damage > 0)
        _attacker->EventAttack(
            {damage, DamageType::PHYSICAL, AttackType::OTHER, _attacker.Get(), target.Get()});
    if (mark) Expire();
}

void FireDragonMarkEffect::SetData(BaseUnit* unit, BaseUnit* attacker, float ratioHpConvert, float burnTime,
                                   float interval, float lifeTime, int maxStackCount) {
    if (!Prepare(unit, attacker, lifeTime, maxStackCount)) return;
    _ratioHpConvertToDamage = ratioHpConvert;
    _burnTime = burnTime;
    _intervalTime = interval;
    // AddStack follows at once and makes this 2, so with a maxStackCount of 3 the next Mark
    // already sets the bearer on fire.
    _stack = 1;
    AddStack();
}

void FireDragonMarkEffect::Mark(BaseUnit* attacker, float) {
    _attacker = attacker;
    AddStack();
}

void FireDragonMarkEffect::AddStack() {
    // The count stops at 3 and is not reset, so a full mark stays full. The burn gets a share of
    // full health: 0.02 of 500 is 10.
    _stack = std::min(_stack + 1, 3);
    ShowCount(_stack);
    if (_stack < _maxStackCount || !_attacker || !target) return;
    SkillKit::Burn(target.Get(), _ratioHpConvertToDamage * target->maxHealth, _burnTime, _attacker.Get(),
                   {.effectId = EffectIdConstants::FIRE_DRAGON_BURN_EFFECT, .interval = _intervalTime});
}
