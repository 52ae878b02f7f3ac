/*
 * Weakens a unit's defences in stacks, and marks a unit so that it explodes if it dies. Both store
 * their numbers before the shared Init() attaches them, and both do their last work in End(). One
 * gives back there what its stacks took; the other sends out a blast from the fallen unit.
 */
#include "battle/effects/enemy_marks.h"

#include "battle/bullets/zones.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(ArmorReduceEffect);
REGISTER_COMPONENT(MagicMarkEffect);

void ArmorReduceEffect::Init(BaseUnit* unit, float armorReduce, int most) {
    target = unit;
    armorResistanceReduce = armorReduce;
    maxStack = most;
    stack = 0;
    Init();
}

void ArmorReduceEffect::AddStack() {
    ++stack;
    // Taken without a lower limit, so that End() can give back exactly the sum: three stacks of 5
    // take 15 and return 15. The amount must therefore not change while the effect lies on the
    // unit.
    target->armor -= armorResistanceReduce;
    target->resistance -= armorResistanceReduce;
}

void ArmorReduceEffect::HandleOnNewEffectAdded(DynamicEffect* effect) {
    if (!isAttached || !effect->isAcceptable || !isStackable || effect->id != id) return;
    effect->isAcceptable = false;
    if (stack < maxStack) AddStack();
}

void ArmorReduceEffect::End() {
    target->armor += armorResistanceReduce * static_cast<float>(stack);
    target->resistance += armorResistanceReduce * static_cast<float>(stack);
}

void MagicMarkEffect::Describe(Type<MagicMarkEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("damageEffect", &MagicMarkEffect::damageEffect);
    t.Field("explodeSound", &MagicMarkEffect::explodeSound);
}

void MagicMarkEffect::SetMarkData(float strike, float radius, float time, float explosion, DamageType type,
                                  AttackType attack, BaseUnit* owner, BaseUnit* enemy) {
    damage = strike;
    region = radius;
    liveTime = time;
    timeExplode = explosion;
    damageType = type;
    attackType = attack;
    shooter = owner;
    target = enemy;
}

void MagicMarkEffect::End() {
    // End() also runs when the time is up or the mark is taken away, and a living unit then gets
    // no blast. A death arrives here through HandleOnGetKilled().
    if (!target->IsDead() || !BulletSpawner::Instance()) return;
    auto* blast = BulletSpawner::Instance()->GetBullet<DamageCircle>(damageEffect);
    if (!blast) return;
    DamageCircle::Options options;
    options.target = target.Get();
    options.timeDelay = 0.18f;
    // The shooter may be gone by now, so the blast can start without one.
    blast->Init(damage, region, damageType, attackType, target->Position(), shooter.Get(), options);
    blast->InitExplodeEffect(timeExplode, region, target.Get());
    SoundManager::Instance().PlayRandomSound(explodeSound);
}
