/*
 * Runs the small behaviours of visuals that react to being started, touched or timed. Most types
 * add one step to the start that BaseEffect gives them, such as a sound, an animation or a push,
 * and some use a timer to change or end what is seen. EnemyImpactArea alone deals damage here,
 * driven by contacts with its circle. Setters that take data store it before they call the plain
 * Init.
 */
#include "battle/effects/impact_effects.h"

#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "engine/animation/puppet.h"
#include "engine/animation/sprite_animator.h"
#include "engine/draw/effects.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(ImpactEffect);
REGISTER_COMPONENT(ImpactEffectUnitAutoDisable);
REGISTER_COMPONENT(EnemyImpactArea);
REGISTER_COMPONENT(BaseSkeletonEffect);
REGISTER_COMPONENT(AboveUnderEffect);
REGISTER_COMPONENT(TwoStageDynamicEffect);
REGISTER_COMPONENT(FlyAwayEffect);
REGISTER_COMPONENT(StartFightEffect);

// ---- impacts ----

void ImpactEffect::Describe(Type<ImpactEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("impactSound", &ImpactEffect::impactSound);
    t.Field("soundPercent", &ImpactEffect::soundPercent);
}

void ImpactEffect::Init() {
    BaseEffect::Init();
    // A draw below soundPercent plays one of the sounds, so 30 lets draws under 30 through and 0
    // keeps the impact silent.
    if (RandomUtils::Range(0, 100, otherDice) < soundPercent)
        SoundManager::Instance().PlayRandomSound(impactSound);
}

void ImpactEffectUnitAutoDisable::Describe(Type<ImpactEffectUnitAutoDisable>& t) {
    t.Base<ImpactEffect>();
    t.Field("_timeDelayAutoDisable", &ImpactEffectUnitAutoDisable::_timeDelayAutoDisable);
}

void ImpactEffectUnitAutoDisable::OnEnable() {
    TimerService::Instance().Invoke(this, &ImpactEffectUnitAutoDisable::ReturnEffect, _timeDelayAutoDisable);
}

void EnemyImpactArea::Describe(Type<EnemyImpactArea>& t) {
    t.Base<ImpactEffectUnitAutoDisable>();
    t.Field("_collider2D", &EnemyImpactArea::_collider2D);
    t.Field("_soundImpact", &EnemyImpactArea::_soundImpact);
}

// Takes the circle on its own object if none was assigned, and listens to it from then on. Without
// a circle the area is only seen and hurts nobody.
void EnemyImpactArea::OnWake() {
    ImpactEffect::OnWake();
    if (!_collider2D) _collider2D = Get<CircleArea>();
    if (_collider2D) _collider2D->entered += {this, &EnemyImpactArea::OnEnter};
}

// Damage and attacker are stored before the circle gets its size, so that OnEnter works with the
// numbers of this blast.
void EnemyImpactArea::InitImpact(float radius, float damage, BaseUnit* attacker) {
    _damage = damage;
    _attacker = attacker;
    if (_collider2D) _collider2D->radius = radius;
    Init();
}

// Runs once for every contact that enters, so each living unit is hurt on its way in, with a sound
// of its own. Contacts that belong to no unit are ignored.
void EnemyImpactArea::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!unit || unit->isDead) return;
    unit->EventTakeDamage({_damage, DamageType::MAGIC, AttackType::RANGED, _attacker.Get(), unit});
    if (_soundImpact) SoundManager::Instance().PlaySound(_soundImpact);
}

// ---- looks ----

void BaseSkeletonEffect::Describe(Type<BaseSkeletonEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("skeleton", &BaseSkeletonEffect::skeleton);
    t.Field("_animation", &BaseSkeletonEffect::_animation);
}

void BaseSkeletonEffect::Init() {
    BaseEffect::Init();
    if (skeleton) skeleton->Play(_animation, false);
}

void AboveUnderEffect::Describe(Type<AboveUnderEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("aboveSprite", &AboveUnderEffect::aboveSprite);
    t.Field("underSprite", &AboveUnderEffect::underSprite);
}

void AboveUnderEffect::SetEffectSize(float aboveSize, float underSize) {
    aboveSprite->Object().SetScale({aboveSize, aboveSize});
    underSprite->Object().SetScale({underSize, underSize});
}

// Needs both sprites. The under part is placed by the absolute value of its x, so repeated calls
// don't flip it back: 0.4 becomes -0.4 when mirrored, stays there when mirrored again, and returns
// to 0.4 when not.
void AboveUnderEffect::SetDirection(bool isMirrored) {
    BaseEffect::SetDirection(isMirrored);
    aboveSprite->flipX = underSprite->flipX = isMirrored;
    const Vec2 place = underSprite->Object().Position();
    underSprite->Object().SetPosition({isMirrored ? -std::abs(place.x) : std::abs(place.x), place.y});
}

void TwoStageDynamicEffect::Describe(Type<TwoStageDynamicEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("openingGo", &TwoStageDynamicEffect::openingGo);
    t.Field("underGo", &TwoStageDynamicEffect::underGo);
}

// Also starts the two stages, so it has to be called each time the effect is laid, even if the
// size is unchanged.
void TwoStageDynamicEffect::SetEffectSize(float size) {
    SetSize(size);
    ShowPart(true);
    TimerService::Instance().Invoke(this, &TwoStageDynamicEffect::ShowStaying, 1);
}

void TwoStageDynamicEffect::ShowPart(bool isOpening) {
    if (openingGo) openingGo->SetActive(isOpening);
    if (underGo) underGo->SetActive(!isOpening);
}

void FlyAwayEffect::Describe(Type<FlyAwayEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("go", &FlyAwayEffect::go);
    t.Field("minX", &FlyAwayEffect::minX);
    t.Field("maxX", &FlyAwayEffect::maxX);
    t.Field("minY", &FlyAwayEffect::minY);
    t.Field("maxY", &FlyAwayEffect::maxY);
}

// Needs a unit, whose sprite it borrows. The sign of direction picks the side: a drawn speed of 2
// with -1 gives -2, while the upward part is left alone. The velocity is ready before the plain
// Init starts the effect.
void FlyAwayEffect::Init(int direction, BaseUnit* unit) {
    if (myRenderer && unit->myRenderer) myRenderer->sprite = unit->myRenderer->sprite;
    if (go) go->SetPosition(Vec2{} - unit->effectOffset);
    velocity = {RandomUtils::RangeFloat(minX, maxX, otherDice) * static_cast<float>(direction),
                RandomUtils::RangeFloat(minY, maxY, otherDice)};
    if (myAnim) myAnim->SetInteger(Anim::EFFECT_DIRECTION, direction);
    Init();
}

void FlyAwayEffect::Step() {
    // Gravity changes the speed first, and the new speed then moves the body. From 4 upwards, a
    // step of 0.1 seconds leaves 3.019 and lifts it by about 0.3.
    velocity.y -= 9.81f * World::Instance().DeltaTime();
    Object().SetWorldPosition(Object().WorldPosition() + velocity * World::Instance().DeltaTime());
}

void StartFightEffect::ReturnEffect() {
    // The callback is taken out of the field before it runs, so a later return can't start the
    // same fight again, and a callback set meanwhile is kept.
    std::exchange(_cbStartFight, Action{})();
    BaseEffect::ReturnEffect();
}
