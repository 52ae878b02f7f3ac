/*
 * Runs the timed effects of three bosses: a draining link, a shield and a circle, a fury, and an
 * aura whose hits leap on as lightning. An owner's setter stores target, time and figures first,
 * since Begin reads them. The aura listens to the damage its owner deals and sends out a first
 * bolt; after a short wait that bolt collects the units around it and takes further bolts from the
 * spawner, one for each leap. A static flag, shared by all bolts, tells the aura which damage
 * comes from a leap.
 */
#include "battle/effects/signature/boss_effects.h"

#include "battle/effects/skill_kit.h"
#include "battle/flow/game_play_utils.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(PaleCountLifeSteal);
REGISTER_COMPONENT(PaleCountShield);
REGISTER_COMPONENT(PaleCountWine);
REGISTER_COMPONENT(AsuraGodFury);
REGISTER_COMPONENT(JupiterGodSkill2Aura);
REGISTER_COMPONENT(JupiterGodChainLightning);

// ---- the drain ----

void PaleCountLifeSteal::Describe(Type<PaleCountLifeSteal>& t) {
    t.Base<DynamicEffect>();
    t.Field("skeletonEffect", &PaleCountLifeSteal::skeletonEffect);
    t.Field("posTarget", &PaleCountLifeSteal::posTarget);
    t.Field("posHandle", &PaleCountLifeSteal::posHandle);
}

void PaleCountLifeSteal::SetHealingData(BaseUnit* owner, BaseUnit* hero, float healthPerSeconds, float time,
                                        float interval, SceneObject* posBlood) {
    target = owner;
    _hero = hero;
    _healPerSec = healthPerSeconds;
    liveTime = time;
    _interval = interval;
    _posBlood = posBlood;
}

void PaleCountLifeSteal::Begin() {
    isLinked = true;
    skeletonEffect->SetActive(true);
    // isLinked has to be true before this, because Drain does nothing without it. The first drain
    // has no delay.
    TimerService::Instance().InvokeRepeating(this, &PaleCountLifeSteal::Drain, 0, _interval);
    Stretch();
}

void PaleCountLifeSteal::Drain() {
    BaseUnit* enemy = target.Get();
    if (!isLinked || !enemy) return;
    // The hit is put together before the healing, so it still names the hero if something during
    // TakeDamage breaks the link and clears _hero.
    const Hit drain{_healPerSec, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, enemy, _hero.Get()};
    // A full or dead enemy gets no health, but the hero below is hurt all the same.
    if (!enemy->isDead && enemy->health < enemy->maxHealth)
        enemy->TakeDamage({-_healPerSec, drain.damageType, drain.attackType, enemy, enemy});
    if (drain.target && !drain.target->isDead) drain.target->EventTakeDamage(drain);
}

void PaleCountLifeSteal::UpdateManually() {
    DynamicEffect::UpdateManually();
    // Between the break of the link and its end the effect may still be attached, but there is no
    // hero left to stretch to.
    if (isAttached && isLinked) Stretch();
}

void PaleCountLifeSteal::Stretch() {
    // A hero who is dead or gone breaks the link, here at the start as well as during any later
    // update.
    if (!_hero || _hero->isDead) return ForceExpire();
    posHandle->SetWorldPosition(_hero->EffectPoint());
    posTarget->SetWorldPosition(_posBlood ? _posBlood->WorldPosition() : target->EffectPoint());
}

void PaleCountLifeSteal::ForceExpire() {
    // Unlink clears isLinked, so a second call stops here and Expire is not scheduled twice.
    if (!isAttached || !isLinked) return;
    Unlink();
    TimerService::Instance().Invoke(this, &PaleCountLifeSteal::Expire, 0.1f);
}

// Runs when the link breaks early and again from End, so each step must bear being repeated.
void PaleCountLifeSteal::Unlink() {
    isLinked = false;
    _hero = nullptr;
    _posBlood = nullptr;
    skeletonEffect->SetActive(false);
    TimerService::Instance().CancelInvoke(this, &PaleCountLifeSteal::Drain);
}

// ---- the shield and the circle ----

void PaleCountShield::SetShield(float shieldPoint, float duration, BaseUnit* unit) {
    _shieldPoint = shieldPoint;
    liveTime = duration;
    target = unit;
}

void PaleCountShield::PoolReset() {
    DynamicEffect::PoolReset();
    _shieldPoint = 0;
}

void PaleCountShield::Begin() {
    // The points reach the unit only here; SetShield merely stores them.
    target->SetShieldLeft(_shieldPoint);
    effectOffset = {};
}

void PaleCountShield::UpdateManually() {
    DynamicEffect::UpdateManually();
    if (isAttached && target->ShieldLeft() <= 0) RemoveFromUnit();
}

void PaleCountWine::Describe(Type<PaleCountWine>& t) {
    t.Base<DynamicEffect>();
    t.Field("rangeCircle", &PaleCountWine::rangeCircle);
}

void PaleCountWine::InitMagicArea(BaseUnit* owner, float duration, Callback<BaseUnit*> cbInRange) {
    // Handlers of an earlier use are dropped first, or the circle would go on telling a former
    // caster who enters.
    rangeCircle->UnitInRange.Clear();
    rangeCircle->UnitInRange += std::move(cbInRange);
    target = owner;
    liveTime = duration;
}

// ---- Asura ----

void AsuraGodFury::InitDataAura(BaseUnit* owner, float duration, float atkBonus, float critChanceBonus) {
    target = owner;
    liveTime = duration;
    _atkBonus = atkBonus;
    _critChanceBonus = critChanceBonus;
}

void AsuraGodFury::Begin() {
    effectOffset = {};
    BaseUnit* god = target.Get();
    // Both raises are given the aura's own liveTime, and nothing in this class takes them back, so
    // the time must be set before Begin.
    SkillKit::RaiseByPart(god, StatType::DAMAGE, _atkBonus, liveTime, {.by = god});
    SkillKit::RaiseByPart(god, StatType::CRIT_RATE, _critChanceBonus, liveTime, {.by = god});
}

// ---- Jupiter ----

void JupiterGodSkill2Aura::InitDataAura(BaseUnit* owner, float duration, float haste,
                                        const LeapingHits& hits) {
    target = owner;
    liveTime = duration;
    _haste = haste;
    leaping = hits;
}

void JupiterGodSkill2Aura::Begin() {
    effectOffset = {};
    SkillKit::RaiseByPart(target.Get(), StatType::ATTACK_SPEED, _haste, liveTime, {.by = target.Get()});
    // End takes off this same handler; the two must stay a pair, or the unit would keep calling an
    // effect that has left it.
    target->OnDealDamage += {this, &JupiterGodSkill2Aura::HandleOnDealDamage};
}

void JupiterGodSkill2Aura::End() {
    target->OnDealDamage -= {this, &JupiterGodSkill2Aura::HandleOnDealDamage};
}

void JupiterGodSkill2Aura::HandleOnDealDamage(const Hit& hit) {
    // The roll comes last, so battleDice is used only for normal hits that did damage, left their
    // victim alive and did not come from a leaping bolt.
    if (!LiesOn(hit.attacker) || JupiterGodChainLightning::IsStriking() || hit.damage <= 0 ||
        !GamePlayUtils::IsNormalAttack(hit.attackType) || hit.target->isDead ||
        !RandomUtils::RollChance(leaping.chance, battleDice))
        return;
    if (auto* bolt = EffectSpawner::Instance()->TakeEffect<JupiterGodChainLightning>(
            EffectIdConstants::JUPITER_GOD_CHAIN_LIGHTNING))
        bolt->SetData(hit.damage, hit.attacker, hit.target, true, &leaping);
}

namespace {
constexpr float kBoltTime = 0.5f;
}

void JupiterGodChainLightning::Describe(Type<JupiterGodChainLightning>& t) {
    t.Base<BaseEffect>();
    t.Field("rangeDetectAlly", &JupiterGodChainLightning::rangeDetectAlly);
    t.Field("skeletonEffect", &JupiterGodChainLightning::skeletonEffect);
    t.Field("posTarget", &JupiterGodChainLightning::posTarget);
}

void JupiterGodChainLightning::SetData(float damage, BaseUnit* caster, BaseUnit* unit, bool isOriginal,
                                       const LeapingHits* leaping) {
    _damage = damage;
    _shooter = caster;
    _target = unit;
    _isOriginal = isOriginal;
    liveTime = kBoltTime;
    Init(unit->EffectPoint());
    posTarget->SetPosition({});
    if (!leaping) return;
    linkShare = leaping->damage;
    maxLinks = leaping->leaps;
    rangeDetectAlly->SetRange(leaping->range);
    // The wait must stay shorter than kBoltTime: Link runs at 0.2 of the bolt's 0.5 seconds, while
    // the bolt is still there.
    TimerService::Instance().Invoke(this, &JupiterGodChainLightning::Link, 0.2f);
}

void JupiterGodChainLightning::Link() {
    around = rangeDetectAlly->listUnitDetect;
    // Works on a copy of the detector's list, without the dead and without the unit whose hit
    // began the chain.
    std::erase_if(around, [&](const auto& unit) { return !unit || unit->isDead || unit == _target; });
    if (around.empty()) return;
    if (_isOriginal) Reach(*around[0]);
    // The first bolt's own reach counts as a link. With maxLinks 3 and units A, B, C and D around,
    // it reaches to A, then bolts go from A to B and from B to C, and D is left out.
    float links = _isOriginal ? 1 : 0;
    for (size_t i = 1; i < around.size() && links < maxLinks; ++i, ++links) {
        // An earlier strike of this loop may have cost one of the two units its life, so both are
        // asked again before a bolt is taken. If either is gone, the chain ends.
        auto* bolt = around[i - 1] && around[i]
                         ? EffectSpawner::Instance()->TakeEffect<JupiterGodChainLightning>(id)
                         : nullptr;
        if (!bolt) return;
        bolt->SetPosition(around[i - 1]->EffectPoint());
        // The share is taken from the first damage at each leap and does not shrink along the
        // chain: 100 with a share of 0.5 gives 50 for every one.
        bolt->StrikeFrom(_damage * linkShare, _shooter.Get(), around[i].Get());
    }
}

void JupiterGodChainLightning::Reach(const BaseUnit& unit) {
    posTarget->SetWorldPosition(unit.EffectPoint());
    skeletonEffect->SetActive(true);
}

void JupiterGodChainLightning::StrikeFrom(float damage, BaseUnit* caster, BaseUnit* unit) {
    // This bolt does not call Link, so it needs nobody around it.
    rangeDetectAlly->SetRange(0);
    Reach(*unit);
    liveTime = kBoltTime;
    Init();
    // With the caster gone the bolt is still drawn, but it does no damage.
    if (!caster) return;
    // Marks the time of the attack below, during which HandleOnDealDamage starts no new chain. The
    // destructor puts back the former value instead of false, so a strike within a strike does not
    // clear the mark of the outer one.
    struct Striking {
        bool was = std::exchange(isStriking, true);
        ~Striking() { isStriking = was; }
    } striking;
    caster->EventAttack({damage, DamageType::MAGIC, AttackType::RANGED, caster, unit});
}
