/*
 * Gives a hero three effects: a blessing that adds a bonus hit and a slow to its bearer's normal
 * attacks, a delayed revival with raised stats, and a burst that damages and stuns. Each
 * InitEffect calls Init() last, so that what starts there finds the numbers set. The blessing then
 * works through its bearer's OnDealDamage, the revival through a routine run by the World, the
 * burst through its area's entered event.
 */
#include "battle/effects/signature/zivado_effects.h"

#include "battle/bullets/skin_particles.h"
#include "battle/bullets/timed_area.h"
#include "battle/effects/skill_kit.h"
#include "battle/flow/game_play_utils.h"
#include "battle/heroes/base_hero.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(EffectBuffActiveZivado);
REGISTER_COMPONENT(EffectReviveHero);
REGISTER_COMPONENT(ZivadoEffectSkill3);

// ---- the blessing ----

void EffectBuffActiveZivado::InitEffect(float damage, float slowRatio, float timeSlow, int idSkinHero) {
    _damage = damage;
    _slowRatio = slowRatio;
    _timeSlow = timeSlow;
    if (!_effect) _effect = LoadSkinLook(PATH_EFFECT, idSkinHero, Object());
    Init();
}

void EffectBuffActiveZivado::HandleDealDamage(const Hit& hit) {
    // The bonus hit goes out as DAMAGE_BONUS in the attacker's name, so this test of the attack
    // type has to keep it from setting off another.
    if (!LiesOn(hit.attacker) || !GamePlayUtils::IsNormalAttack(hit.attackType) || hit.damage <= 0 ||
        !hit.target || hit.target->IsDead())
        return;
    hit.target->EventGetAttacked(
        {_damage, DamageType::DIRECT, AttackType::DAMAGE_BONUS, hit.attacker, hit.target});
    SlowUnit(hit.target);
}

void EffectBuffActiveZivado::SlowUnit(BaseUnit* unit) {
    // A unit already slowed keeps the slow it has, unrenewed. Slow() wants a percent: a ratio of
    // 0.3 becomes 30.
    if (!unit->HasEffect(EffectIdConstants::SLOW)) SkillKit::Slow(unit, _slowRatio * 100, _timeSlow);
}

// ---- the revival ----

void EffectReviveHero::Describe(Type<EffectReviveHero>& t) {
    t.Base<DynamicEffect>();
    t.Field("_timeEffectFirst", &EffectReviveHero::_timeEffectFirst);
}

void EffectReviveHero::InitEffect(int idSkin, BaseHero* hero, const RevivalGifts& data) {
    if (auto* look = Get<ILoadEffect>()) look->SetData(idSkin);
    target = hero;
    SetPosition(hero->Position());
    World::Instance().Start(ReviveAfter(this, _timeEffectFirst, idSkin, hero, data));
    Init();
}

// With a delay of 0.5 the light shows at 0.5 s and the hero rises at 1 s. Both may vanish during
// the waits: without the effect only the light is skipped, without the hero all ends. `data` is a
// copy because the caller's may be gone by then.
Routine EffectReviveHero::ReviveAfter(LifeRef<EffectReviveHero> effect, float delay, int idSkin,
                                      LifeRef<BaseHero> hero, RevivalGifts data) {
    co_await Seconds(delay);
    if (effect) effect->ShowRevival(idSkin);
    co_await Seconds(0.5f);
    if (!hero) co_return;
    hero->Revive();
    // Only after Revive(), since the kit refuses the dead. The damage bonus is a part of what he
    // has, the critical bonus a plain amount.
    SkillKit::RaiseByPart(hero.Get(), StatType::DAMAGE, data.atkBonusPercent, data.timeBuff);
    SkillKit::Raise(hero.Get(), StatType::CRIT_RATE, data.criticalBonusPercent, data.timeBuff);
}

void EffectReviveHero::ShowRevival(int idSkin) {
    if (!_particleRevival) _particleRevival = LoadSkinLook(PATH_PARTICLE_REVIVAL, idSkin, Object());
    if (_particleRevival) _particleRevival->SetActive(true);
}

void EffectReviveHero::OnDisable() {
    DynamicEffect::OnDisable();
    if (_particleRevival) _particleRevival->SetActive(false);
}

// ---- the burst ----

void ZivadoEffectSkill3::OnWake() {
    DynamicEffect::OnWake();
    area = Get<TimedArea>();
    area->entered += {this, &ZivadoEffectSkill3::Strike};
}

void ZivadoEffectSkill3::InitEffect(float damage, float timeStun, BaseUnit* unit) {
    _damage = damage;
    _timeStun = timeStun;
    target = unit;
    SetPosition(unit->Position());
    Init();
}

void ZivadoEffectSkill3::Begin() { area->Begin(); }

void ZivadoEffectSkill3::Strike(BaseUnit* unit) {
    if (unit->IsDead()) return;
    unit->EventTakeDamage({_damage, DamageType::MAGIC, AttackType::AOE, target.Get(), unit});
    // If the blow has killed the unit, Stun() does nothing.
    SkillKit::Stun(unit, _timeStun);
}
