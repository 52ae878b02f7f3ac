/*
 * Carries out two attacks: an arrow that wounds the units in its way, and a bolt whose burst marks
 * those it hurts. The arrow needs its numbers set on it before Init. The bolt hands one set of
 * numbers down a chain: Impact gives them to the burst, the burst to a mark on each valid
 * survivor, and the mark uses them to answer the hero's later attacks. The skin number travels the
 * same way and chooses the looks.
 */
#include "battle/heroes/roster/reinhard_shots.h"

#include "battle/bullets/skin_particles.h"
#include "battle/effects/skill_kit.h"
#include "battle/flow/game_play_utils.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(ReinhardPiercingArrow);
REGISTER_COMPONENT(BulletReinhardRiderPassive2);
REGISTER_COMPONENT(EffectImpactReinhardRiderPassive2);
REGISTER_COMPONENT(EffectSignReinhardRiderPassive2);

// ---- the piercing arrow ----

void ReinhardPiercingArrow::Describe(Type<ReinhardPiercingArrow>& t) {
    t.Base<StraightBullet>();
    t.Field("_isPowerUp", &ReinhardPiercingArrow::_isPowerUp);
    t.Field("_idEffectImpact", &ReinhardPiercingArrow::_idEffectImpact);
    t.Field("_soundImpact", &ReinhardPiercingArrow::_soundImpact);
}

// The caller must fill _dataArrow first, since range and speed are read from it here. In auto play
// the aim leads the target by a time that grows with the square of the distance: with a range of
// 6, somebody 3 away is led by 0.5 * 9 / 36 = 0.125 seconds, somebody 6 away by the full 0.5.
void ReinhardPiercingArrow::Init(BaseUnit* attacker, Vec2 posSkill, Vec2 posArrow, int idSkin,
                                 BaseUnit* unit) {
    constexpr float kLongestLead = 0.5f;  // seconds, for somebody at the end of its reach
    const float range = _dataArrow._rangeActiveArrow;
    if (AutoCast::IsAutoPlay && unit)
        posSkill = unit->GetEffectPointFuturePosition(
            kLongestLead * (unit->EffectPoint() - posArrow).SqrLength() / (range * range));
    _idSkin = idSkin;
    Launch({.shooter = attacker,
            .from = posArrow,
            .point = posSkill,
            .speed = _dataArrow._speedArrow,
            .range = range});
    Get<SkinParticles>()->SetData(idSkin);
}

// With a damage of 100, an armor ratio of 0.5 and a target of 40 armor the blow is 120. A strong
// arrow with a health ratio of 0.05 adds 50 against 1000 greatest health, making 170.
void ReinhardPiercingArrow::Wound(BaseUnit* unit) {
    CreateEffectImpact(*unit);
    Strike(unit, _dataSkill.Damage + _dataSkill.RatioArmorTarget * unit->armor +
                     (_isPowerUp ? _dataSkill.RatioHpTarget * unit->maxHealth : 0));
    SoundManager::Instance().PlaySound(_soundImpact);
}

void ReinhardPiercingArrow::CreateEffectImpact(const BaseUnit& unit) {
    if (const auto impact = SkillKit::Show(_idEffectImpact, unit.EffectPoint()))
        impact->Get<SkinParticles>()->SetData(_idSkin);
}

// ---- the dragon's bolt ----

void BulletReinhardRiderPassive2::Describe(Type<BulletReinhardRiderPassive2>& t) {
    t.Base<Arrow>();
    t.Field("_idImpact", &BulletReinhardRiderPassive2::_idImpact);
    t.Field("ownDamage", &BulletReinhardRiderPassive2::ownDamage);
}

// The shot comes by value, so its damage can be replaced here by the bolt's own; what the caller
// put there is ignored.
void BulletReinhardRiderPassive2::Init(const ReinhardDragonBoltHits& data, Shot shot, int idSkin) {
    _data = data;
    _idSkin = idSkin;
    shot.damage = ownDamage;
    Launch(shot);
    Get<SkinParticles>()->SetData(idSkin);
}

// Only bystanders count here; a touch of the target itself sets nothing off in this method.
void BulletReinhardRiderPassive2::OnMeet(BaseUnit* unit) {
    if (flying && target != unit) Impact();
}

// The burst needs the target for its place and the shooter for his armor, so it is left out when
// either is gone.
void BulletReinhardRiderPassive2::Impact() {
    if (!target || !shooter) return;
    auto* burst = EffectSpawner::Instance()->TakeEffect<EffectImpactReinhardRiderPassive2>(_idImpact);
    if (!burst) return;
    burst->SetPosition(target->Position());
    burst->Init(_data, damageType, shooter.Get(), _idSkin);
}

void EffectImpactReinhardRiderPassive2::Describe(Type<EffectImpactReinhardRiderPassive2>& t) {
    t.Base<AreaEffect>();
    t.Field("_idSignEffect", &EffectImpactReinhardRiderPassive2::_idSignEffect);
}

void EffectImpactReinhardRiderPassive2::Init(const ReinhardDragonBoltHits& data, DamageType type,
                                             BaseUnit* attacker, int idSkin) {
    _dataReinhardSkillPassive2 = data;
    _idSkin = idSkin;
    damageType = type;
    Arm(data.DamageMagic + attacker->armor * data.RatioArmor, attacker);
    Get<SkinParticles>()->SetData(idSkin);
}

// The damage comes first, so that a unit which it leaves no valid target gets no mark.
void EffectImpactReinhardRiderPassive2::Wound(BaseUnit* unit) {
    AreaEffect::Wound(unit);
    InitSignEffect(unit);
}

void EffectImpactReinhardRiderPassive2::InitSignEffect(BaseUnit* unit) {
    if (!shooter || !unit->IsValidTarget()) return;
    Lay<EffectSignReinhardRiderPassive2>(_idSignEffect, unit, [&](EffectSignReinhardRiderPassive2& mark) {
        mark.Init(_dataReinhardSkillPassive2, shooter.Get(), _idSkin);
    });
}

void EffectSignReinhardRiderPassive2::Describe(Type<EffectSignReinhardRiderPassive2>& t) {
    t.Base<DynamicEffect>();
    t.Field("_spritesIcon", &EffectSignReinhardRiderPassive2::_spritesIcon);
}

// The icon list needs an entry for each of the two looks, or at() throws. The attacker is set
// before the base Init(), because Begin subscribes to him without a test.
void EffectSignReinhardRiderPassive2::Init(const ReinhardDragonBoltHits& data, BaseUnit* attacker,
                                           int idSkin) {
    myRenderer->sprite = _spritesIcon.at(static_cast<size_t>(GetIndexEffect(idSkin)));
    _attacker = attacker;
    ratioHp = data.RatioHp;
    liveTime = data.TimeSignEffect;
    Init();
}

void EffectSignReinhardRiderPassive2::Begin() {
    _attacker->OnAttack += {this, &EffectSignReinhardRiderPassive2::HitAgain};
}

// The attacker may be gone before the mark is, hence the test. Otherwise the mark must stop
// listening, or it would go on answering his attacks.
void EffectSignReinhardRiderPassive2::End() {
    if (_attacker) _attacker->OnAttack -= {this, &EffectSignReinhardRiderPassive2::HitAgain};
}

// The hero reports his attacks on everybody, so those on other units are passed over. At a ratio
// of 0.1, a bearer with 400 health left takes another 40.
void EffectSignReinhardRiderPassive2::HitAgain(const Hit& hit) {
    BaseUnit* unit = hit.target;
    if (!LiesOn(unit) || unit->IsDead()) return;
    unit->EventGetAttacked(
        {ratioHp * unit->health, DamageType::PHYSICAL, AttackType::OTHER, _attacker.Get(), unit});
}
