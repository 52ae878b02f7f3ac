/*
 * Handles two marks on a unit: one that wears down armour and resistance in stacks, and one that
 * blows up if its bearer dies. The first watches new effects arriving on its unit and turns its
 * own kind into stacks. The second stores all figures of the blast beforehand and uses them in
 * End.
 */
#include "battle/effects/signature/enemy_marks.h"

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
    // Stacks add up: with a reduction of 5, three of them take 15 from armour and 15 from
    // resistance.
    change.Add(*target, StatType::ARMOR, -armorResistanceReduce);
    change.Add(*target, StatType::RESISTANCE, -armorResistanceReduce);
}

void ArmorReduceEffect::HandleOnNewEffectAdded(DynamicEffect* effect) {
    if (!LiesOn(effect->target.Get()) || !effect->isAccepted || !isStackable || effect->id != id) return;
    // The newcomer is refused even when the stacks are full, so one effect of this id goes on
    // holding them all.
    effect->isAccepted = false;
    if (stack < maxStack) AddStack();
}

void MagicMarkEffect::Describe(Type<MagicMarkEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("damageEffect", &MagicMarkEffect::damageEffect);
    t.Field("explodeSound", &MagicMarkEffect::explodeSound);
}

void MagicMarkEffect::SetData(float strike, float radius, float time, float explosion, DamageType type,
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
    // A mark that ends on a living unit leaves no blast.
    if (!target->IsDead() || !BulletSpawner::Instance()) return;
    auto* blast = BulletSpawner::Instance()->TakeBullet<DamageCircle>(damageEffect);
    if (!blast) return;
    DamageCircle::Options options;
    options.target = target.Get();
    options.timeDelay = 0.18f;
    blast->Init(damage, region, damageType, attackType, target->Position(), shooter.Get(), options);
    blast->InitExplodeEffect(timeExplode, region, target.Get());
    SoundManager::Instance().PlayRandomSound(explodeSound);
}
