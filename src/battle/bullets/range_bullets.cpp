/*
 * Says what several ranged shots do to those they reach. The venom leaves its damage to a splash,
 * the web stays over its target and wraps those it meets, Zivado's shot strikes by itself and
 * reports the hit, and the totem's ball may add a curse to its blow. The Init methods store what
 * the impact will need before they call Launch.
 */
#include "battle/bullets/range_bullets.h"

#include "battle/bullets/area_effect.h"
#include "battle/bullets/skin_particles.h"
#include "battle/effects/signature/curse_effect.h"
#include "battle/effects/small_effects.h"
#include "data/names/tags_layers.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(WeaverSpit);
REGISTER_COMPONENT(WeaverWeb);
REGISTER_COMPONENT(BulletAttackRangeZivado);
REGISTER_COMPONENT(BulletTotemNyxGod);

// ---- venom ----

void WeaverSpit::Describe(Type<WeaverSpit>& t) {
    t.Base<BaseBulletRange>();
    t.Field("_idEffectImpact", &WeaverSpit::_idEffectImpact);
    t.Field("_radius", &WeaverSpit::_radius);
}

void WeaverSpit::Init(float amount, float pace, BaseUnit* caster, BaseUnit* to, int idEffectImpact,
                      float radius) {
    _idEffectImpact = idEffectImpact;
    _radius = radius;
    Launch(
        {.damage = amount, .damageType = DamageType::MAGIC, .shooter = caster, .target = to, .speed = pace});
}

void WeaverSpit::ActionImpact() {
    // The target is not struck here; the splash gets the damage, the radius and the shooter. If no
    // effect can be had, nothing happens.
    if (auto* splash = PutEffect<EnemyImpactArea>(_idEffectImpact, target->EffectPoint()))
        splash->InitImpact(_radius, damage, shooter.Get());
}

// ---- web ----

void WeaverWeb::Describe(Type<WeaverWeb>& t) {
    t.Base<BaseBulletRange>();
    t.Field("_soundImpact", &WeaverWeb::_soundImpact);
    t.Field("_radius", &WeaverWeb::_radius);
    t.Field("_timeCollider", &WeaverWeb::_timeCollider);
}

void WeaverWeb::Init(float pace, float timeEffect, BaseUnit* attacker, BaseUnit* to) {
    _timeEffect = timeEffect;
    // No damage is named, since the web only wraps. Its area concerns allies only, and the time of
    // its collider is passed as the stay after the landing.
    Launch({.shooter = attacker,
            .target = to,
            .speed = pace,
            .radius = _radius,
            .layer = LayerConstants::ALLY_ONLY,
            .stay = _timeCollider});
}

void WeaverWeb::UpdateManually() {
    // In flight the base class moves it. Once it is open, the lines below take over and the base
    // step is no longer called.
    if (flying || isInPool) return BaseBulletRange::UpdateManually();
    // Open, it stays over its target and ends with him.
    if (!target || target->IsDead()) return ReturnBullet();
    Object().SetWorldPosition(target->EffectPoint());
}

void WeaverWeb::OnMeet(BaseUnit* unit) {
    // The dead are passed over before an effect is taken from the spawner, so none is taken in
    // vain.
    if (unit->IsDead()) return;
    auto* cocoon =
        EffectSpawner::Instance()->TakeEffect<EffectSpiderCocoon>(EffectIdConstants::ENEMY_38_IMPACT_SKILL2);
    if (!cocoon) return;
    cocoon->Wrap(*unit, _timeEffect);
    SoundManager::Instance().PlaySound(_soundImpact);
}

// ---- Zivado ----

void BulletAttackRangeZivado::Describe(Type<BulletAttackRangeZivado>& t) {
    t.Base<BaseBulletRange>();
    t.Field("_idEffect", &BulletAttackRangeZivado::_idEffect);
    t.Field("_pathParticleEffectImpact", &BulletAttackRangeZivado::_pathParticleEffectImpact);
}

void BulletAttackRangeZivado::PoolReset() {
    BaseBulletRange::PoolReset();
    // The listener belongs to one use; the next shooter must not inherit it.
    onHit = {};
}

void BulletAttackRangeZivado::Init(float amount, float pace, DamageType type, BaseUnit* caster, BaseUnit* to,
                                   int idSkinZivado) {
    _idSkinHero = idSkinZivado;
    // The look is set before the launch, so the shot starts in the right skin. A template without
    // a loader is launched as it is.
    if (auto* look = Get<ILoadEffect>()) look->SetData(_idSkinHero);
    Launch({.damage = amount, .damageType = type, .shooter = caster, .target = to, .speed = pace});
}

void BulletAttackRangeZivado::ActionImpact() {
    // The hit and the place are noted before the strike, because the blow may kill the target and
    // change what could be read from it afterwards.
    const Hit hit{damage, damageType, attackType, shooter.Get(), target.Get()};
    const Vec2 place = target->EffectPoint();
    Strike(hit.target, damage);
    BaseEffect* impact = EffectSpawner::Instance()->TakeEffect(_idEffect);
    if (auto* look = impact->Get<ILoadEffect>()) look->SetData(_idSkinHero, _pathParticleEffectImpact);
    impact->Init(place);
    // Told last, after the damage and the impact, and emptied first so that it runs once for each
    // time it was set.
    std::exchange(onHit, {})(hit);
}

// ---- Nyx ----

void BulletTotemNyxGod::Wound(BaseUnit* unit) {
    MagicBall::Wound(unit);
    const auto& data = NyxCurses::Instance();
    // The roll comes after the blow, so a unit that the blow has made invalid as a target gets no
    // curse.
    if (!data.RollCurse() || !unit->IsValidTarget()) return;
    const auto* soul = dynamic_cast<const ICanBeSoul*>(unit);
    // A unit that cannot be a soul gives a null here and can be cursed like others; one that is a
    // soul now is spared.
    if (soul && soul->IsSoulState()) return;
    if (auto* curse = EffectSpawner::Instance()->TakeEffect<CurseEffect>(data.IdCurseEffect))
        curse->InitEffect(unit);
}
