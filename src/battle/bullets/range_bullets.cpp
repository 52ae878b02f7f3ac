#include "battle/bullets/range_bullets.h"

#include "battle/effects/curse_effect.h"
#include "battle/effects/hero_effects.h"
#include "battle/effects/small_effects.h"
#include "battle/units/range_detectors.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(BulletRangeEnemy38Spider);
REGISTER_COMPONENT(BulletEnemy38SpiderSkill1);
REGISTER_COMPONENT(BulletAttackRangeZivado);
REGISTER_COMPONENT(BulletTotemNyxGod);

void BaseBulletRange::UpdateManually() {
    if (target && target->IsDead()) return PushBulletToPool();
    HomingBullet::UpdateManually();
}

void BaseBulletRange::Launch(float amount, float flySpeed, BaseUnit* caster, BaseUnit* to) {
    speed = flySpeed;
    isRotation = false;
    HomingBullet::Launch(amount, caster, to, {}, 0);
}

// ---- venom ----

void BulletRangeEnemy38Spider::Init(float damageBullet, float flySpeed, BaseUnit* caster,
                                    BaseUnit* targetTakeDamage, int idEffectImpact, float radius) {
    damageType = DamageType::MAGIC;
    _idEffectImpact = idEffectImpact;
    _radius = radius;
    Launch(damageBullet, flySpeed, caster, targetTakeDamage);
}

void BulletRangeEnemy38Spider::ActionImpact() {
    if (auto* splash = EffectSpawner::Instance()->GetEffect<ImpactArenaOfEffectEnemy>(_idEffectImpact)) {
        splash->SetPosition(target->EffectPoint());
        splash->InitImpact(_radius, damage, shooter.Get());
    }
    PushBulletToPool();
}

// ---- web ----

void BulletEnemy38SpiderSkill1::Describe(Type<BulletEnemy38SpiderSkill1>& t) {
    t.Base<BaseBulletRange>();
    t.Field("_soundImpact", &BulletEnemy38SpiderSkill1::_soundImpact);
    t.Field("_collider", &BulletEnemy38SpiderSkill1::_collider);
    t.Field("_radius", &BulletEnemy38SpiderSkill1::_radius);
    t.Field("_timeCollider", &BulletEnemy38SpiderSkill1::_timeCollider);
}

void BulletEnemy38SpiderSkill1::OnWake() {
    if (!_collider) _collider = Get<CircleArea>();
    if (!_collider) return Log::Error("[Bullet] " + PlaceOf(this) + " has no CircleArea");
    _collider->entered += {this, &BulletEnemy38SpiderSkill1::OnEnter};
}

void BulletEnemy38SpiderSkill1::Init(float flySpeed, float timeEffect, BaseUnit* attacker,
                                     BaseUnit* pTarget) {
    _timeEffect = timeEffect;
    SetLayer(LayerConstants::DEFAULT);
    Launch(0, flySpeed, attacker, pTarget);
}

void BulletEnemy38SpiderSkill1::ActionImpact() {
    if (_collider) _collider->radius = _radius;
    SetLayer(LayerConstants::ALLY_ONLY);
    PushBulletToPool(_timeCollider);
}

void BulletEnemy38SpiderSkill1::UpdateManually() {
    BaseBulletRange::UpdateManually();
    // Open, it stays over its target.
    if (hasReachDestination && !IsPushToPool && target) Object().SetWorldPosition(target->EffectPoint());
}

void BulletEnemy38SpiderSkill1::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!unit || unit->IsDead()) return;
    unit->Stun(_timeEffect);
    auto* cocoon =
        EffectSpawner::Instance()->GetEffect<EffectSpiderCocoon>(EffectIdConstants::ENEMY_38_IMPACT_SKILL2);
    if (!cocoon) return;
    SoundManager::Instance().PlaySound(_soundImpact);
    cocoon->SetPosition(unit->Position());
    cocoon->InitEffect(unit->IsType(UnitType::HERO), _timeEffect,
                       {unit, "cocoon", [life = LifeRef<BaseUnit>(unit)] {
                            if (life && !life->IsDead()) life->RemoveStun();
                        }});
}

// ---- Zivado ----

void BulletAttackRangeZivado::Describe(Type<BulletAttackRangeZivado>& t) {
    t.Base<BaseBulletRange>();
    t.Field("_idEffect", &BulletAttackRangeZivado::_idEffect);
    t.Field("looks", &BulletAttackRangeZivado::looks);
}

void BulletAttackRangeZivado::PoolReset() {
    BaseBulletRange::PoolReset();
    onHit = {};
}

void BulletAttackRangeZivado::Init(float damageBullet, float flySpeed, DamageType pDamageType,
                                   BaseUnit* caster, BaseUnit* targetTakeDamage, int idSkinZivado) {
    _idSkinHero = idSkinZivado;
    damageType = pDamageType;
    ShowSkin(looks, idSkinZivado);
    Launch(damageBullet, flySpeed, caster, targetTakeDamage);
}

void BulletAttackRangeZivado::ActionImpact() {
    SoundManager::Instance().PlayRandomSound(audios);
    const Hit hit = HitOn(target.Get());
    const Vec2 place = target->EffectPoint();
    target->EventGetAttacked(hit);
    if (auto* impact = EffectSpawner::Instance()->GetEffect<ZanniaImpact>(_idEffect)) {
        impact->SetPosition(place);
        impact->EnableEffect(_idSkinHero);
        impact->Init();
    }
    std::exchange(onHit, {})(hit);
    PushBulletToPool();
}

// ---- Nyx ----

void BulletTotemNyxGod::PlayImpactAnimation() {
    const LifeRef<BaseUnit> victim = target;
    MagicBall::PlayImpactAnimation();
    const auto& data = SODataSkill2NyxGod::Instance();
    if (!data.IsCurseEffect() || !victim || !victim->IsValidTarget()) return;
    const auto* soul = dynamic_cast<const ISoulAble*>(victim.Get());
    if (soul && soul->IsSoulState()) return;
    if (auto* curse = EffectSpawner::Instance()->GetEffect<CurseEffect>(data.IdCurseEffect))
        curse->InitEffect(victim.Get());
}
