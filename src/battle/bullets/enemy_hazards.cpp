/*
 * Turns landed shells, dragon fire, a slam, lava and poison into harm for the units they meet. An
 * init method stores what the harm needs before the area is armed or begun, and Wound then decides
 * what one unit suffers. The Weaver's pool also keeps a list: it takes a WeaverPoison for a unit
 * inside and gives it back when that unit leaves or the pool itself ends.
 */
#include "battle/bullets/enemy_hazards.h"

#include "battle/effects/skill_kit.h"
#include "data/formulas/stats_utils.h"
#include "data/names/animation_names.h"
#include "engine/animation/sprite_animator.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(EffectImpactBomb);
REGISTER_COMPONENT(BurningShellBurst);
REGISTER_COMPONENT(PomegranatePips);
REGISTER_COMPONENT(ShelfDragonBreathPatch);
REGISTER_COMPONENT(ShelfDragonFireballBurst);
REGISTER_COMPONENT(OathGuardSlam);
REGISTER_COMPONENT(FeastHostLava);
REGISTER_COMPONENT(WeaverPoisonCloud);
REGISTER_COMPONENT(WeaverPoison);
REGISTER_COMPONENT(WeaverPool);
REGISTER_COMPONENT(EffectImpactMagicBall);

// ---- shells ----

void BurningShellBurst::InitImpact(float amount, BaseUnit* from, float lifeTime, float ratioDamageBurn,
                                   float burnDuration) {
    ratioDamagePerSecond = ratioDamageBurn;
    duration = burnDuration;
    SetTime(lifeTime);
    Arm(amount, from);
}

void BurningShellBurst::Wound(BaseUnit* unit) {
    // It counts as the victim's own attack, with his chance of a critical hit.
    unit->EventAttack({damage, DamageType::MAGIC, AttackType::AOE, nullptr, unit});
    // The burn grows with the victim's own health: at a ratio of 0.05, one with 2000 health burns
    // for 100 and one with 400 for 20.
    SkillKit::Burn(unit, unit->maxHealth * ratioDamagePerSecond, duration, shooter.Get());
}

void PomegranatePips::InitImpactSkill0(BaseUnit* from, float percent, float amount, float time) {
    slowPercent = percent;
    timeSlow = time;
    Arm(amount, from);
}

void PomegranatePips::Wound(BaseUnit* unit) {
    // Units on the enemy side pass through unhurt and unslowed.
    if (IsEnemy(unit)) return;
    Strike(unit, damage);
    SkillKit::Slow(unit, slowPercent, timeSlow);
}

// ---- the dragon ----

static constexpr float kDragonFireTime = 2;

void ShelfDragonBreathPatch::InitImpact(BaseUnit* from, float interval, float burnDamage, float burnTime) {
    _interval = interval;
    _burnTime = burnTime;
    SetTime(kDragonFireTime);
    // The amount armed here is no blow of its own: Wound hands it to the burn as its damage.
    Arm(burnDamage, from);
}

void ShelfDragonBreathPatch::Wound(BaseUnit* unit) {
    if (!IsEnemy(unit))
        SkillKit::Burn(unit, damage, _burnTime, shooter.Get(), {.interval = _interval, .size = 0.5f});
}

void ShelfDragonFireballBurst::InitImpact(BaseUnit* from, float amount) {
    SetTime(kDragonFireTime);
    Arm(amount, from);
}

void ShelfDragonFireballBurst::Wound(BaseUnit* unit) {
    if (!IsEnemy(unit)) Strike(unit, damage);
}

// ---- weakening, and lava ----

void OathGuardSlam::InitEffect(Vec2 position, float amount, float time, float ratio, DamageType type,
                               BaseUnit* attacker, float lifeTime) {
    _timeSkill = time;
    _ratio = ratio;
    // The type comes with each cast, so it overwrites whatever the last use of this effect left
    // behind.
    damageType = type;
    SetTime(lifeTime);
    SetPosition(position);
    Arm(amount, attacker);
}

void OathGuardSlam::Wound(BaseUnit* unit) {
    // The blow comes before the stats are lowered, so this slam does not profit from the armour
    // and resistance that it takes away.
    Strike(unit, damage);
    for (const auto& [stat, kind] : {std::pair{StatType::RESISTANCE, EFFECT_TYPE::REDUCE_RESISTANCE},
                                     {StatType::DAMAGE, EFFECT_TYPE::ATTACK_DAMAGE},
                                     {StatType::ARMOR, EFFECT_TYPE::ARMOR}})
        SkillKit::LowerByPart(
            unit, stat, _ratio, _timeSkill,
            {.by = shooter.Get(), .kind = kind, .effectId = EffectIdConstants::BUFF_STAT_EFFECT});
}

void FeastHostLava::SetEffect(BaseUnit* enemy, float timeDelayActive, float timeLive, float amount,
                              DamageType type) {
    // This effect does not go through Arm: it fills in shooter and damage itself, then begins the
    // area with the warning time as its delay.
    shooter = enemy;
    damage = amount;
    damageType = type;
    SetTime(timeLive);
    area->Begin(timeDelayActive, 0);
}

void FeastHostLava::Wound(BaseUnit* unit) {
    // There is nobody to strike back at.
    const Hit hit{damage, damageType, AttackType::AOE, nullptr, unit};
    // The lava can outlast its owner. While he is there the hit goes out as his attack; afterwards
    // the unit takes the same hit directly.
    shooter ? shooter->EventAttack(hit) : unit->EventGetAttacked(hit);
}

// ---- poison ----

void WeaverPoisonCloud::Describe(Type<WeaverPoisonCloud>& t) {
    t.Base<AreaEffect>();
    t.Field("_poison", &WeaverPoisonCloud::_poison);
}

void WeaverPoisonCloud::InitEffect(Vec2 position, BaseUnit* boss) {
    SetPosition(position);
    // The one cloud is used again for each cast, so the picture from the last cast must be hidden
    // until ShowPoison brings it back 0.35 seconds later.
    _poison->SetActive(false);
    // Armed with 0 because the harm is the poison that Wound lays on, with numbers of its own.
    Arm(0, boss);
    TimerService::Instance().Invoke(this, &WeaverPoisonCloud::ShowPoison, 0.35f);
}

void WeaverPoisonCloud::Step() {
    // The cloud is given no lifetime here; it ends when its boss is gone.
    if (!shooter) ReturnEffect();
}

void WeaverPoisonCloud::Wound(BaseUnit* unit) {
    constexpr float kDamagePerSecond = 10, kTime = 3;
    SkillKit::Poison(unit, kDamagePerSecond, kTime, nullptr);
}

// Lays both slows on the unit once and starts the repeated damage. The slows run for venom.time by
// their own clock, while the damage goes on until this effect is returned.
void WeaverPoison::InitEffect(const Shooter& attacker, BaseUnit* unit, const WeaverVenom& venom) {
    _attacker = attacker;
    victim = unit;
    damagePoisonPerTime = venom.damage;
    Init(unit->Position());
    const SkillKit::StatOptions options{.by = attacker.Get(),
                                        .effectId = EffectIdConstants::BUFF_STAT_EFFECT};
    // Attack speed is not lowered by the plain part: the slowness is first converted with the
    // unit's own attack time. Move speed below takes the part as it is.
    SkillKit::Lower(unit, StatType::ATTACK_SPEED,
                    StatsUtils::GetAttackSpeedIncrease(venom.slowness, unit->attackTime), venom.time,
                    options);
    SkillKit::Lower(unit, StatType::MOVE_SPEED, venom.slowness, venom.time, options);
    // The first tick has no delay. With a damage of 5 and an interval of 0.5, the victim then
    // loses about 10 a second before any defence.
    TimerService::Instance().InvokeRepeating(this, &WeaverPoison::Tick, 0, venom.interval);
}

void WeaverPoison::Tick() {
    // A victim who has died or gone ends the poison from within; the pool's list may hold the
    // emptied reference until its next sweep.
    if (!victim || victim->IsDead()) return ReturnEffect();
    _attacker.Strike(HitWay::Attack, victim.Get(), damagePoisonPerTime, DamageType::DIRECT,
                     AttackType::MELEE);
}

void WeaverPoison::Step() {
    if (victim) SetPosition(victim->Position());
}

void WeaverPool::Describe(Type<WeaverPool>& t) {
    t.Base<AreaEffect>();
    t.Field("_idEffect", &WeaverPool::_idEffect);
}

void WeaverPool::InitEffect(BaseUnit* attacker, const WeaverVenom& venom) {
    _dataSkill = venom;
    // The pool lies exactly as long as the slows that it gives, since both use venom.time.
    SetTime(venom.time);
    Arm(0, attacker);
}

void WeaverPool::Wound(BaseUnit* unit) {
    // One poison for each unit: without this check a unit met again while still inside would be
    // hurt by two at once.
    if (std::ranges::any_of(poisons, [&](const auto& poison) { return poison && poison->LiesOn(unit); }))
        return;
    auto* poison = EffectSpawner::Instance()->TakeEffect<WeaverPoison>(_idEffect);
    if (!poison) return;
    poisons.push_back(poison);
    poison->InitEffect(shooter, unit, _dataSkill);
}

// Gives the poison back first and sweeps the list afterwards, so nothing is erased while the loop
// runs. The sweep counts on a returned poison's reference reading as empty, and it also drops
// those that ended because their victim died.
void WeaverPool::OnLeave(BaseUnit* unit) {
    for (const auto& poison : poisons)
        if (poison && poison->LiesOn(unit)) poison->ReturnEffect();
    std::erase_if(poisons, [](const auto& poison) { return !poison; });
}

void WeaverPool::ReturnEffect() {
    // The poisons must go before the pool does. Their own Tick stops only for a dead or missing
    // victim, so they would go on hurting units after the pool had dried up.
    for (const auto& poison : poisons)
        if (poison) poison->ReturnEffect();
    poisons.clear();
    AreaEffect::ReturnEffect();
}

void EffectImpactMagicBall::Init() {
    BaseEffect::Init();
    myAnim->SetTrigger(Anim::BULLET_IMPACT);
}
