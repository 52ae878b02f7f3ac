/*
 * Runs small visual effects and helper components for templates. Most only place, turn or restart
 * what their template holds, and skip empty slots in their lists. The mystic ball goes back by a
 * timer, while the cocoon runs a routine that holds a unit, frees it during the burst and then
 * returns the effect.
 */
#include "battle/effects/small_effects.h"

#include "battle/units/base_unit.h"
#include "data/names/animation_names.h"
#include "engine/animation/puppet.h"
#include "engine/animation/sprite_animator.h"
#include "engine/draw/effects.h"
#include "engine/physics/overlap.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(MagicExplodeEffect);
REGISTER_COMPONENT(SpreadEffect);
REGISTER_COMPONENT(MysticSkillBallEffect);
REGISTER_COMPONENT(DragoonSoldierSkillEffect);
REGISTER_COMPONENT(ParticleEffectComponent);
REGISTER_COMPONENT(ParticleLifetime);
REGISTER_COMPONENT(EffectSpiderCocoon);
REGISTER_COMPONENT(TriggerExitOnDisable);

void MagicExplodeEffect::Describe(Type<MagicExplodeEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("positionGo", &MagicExplodeEffect::positionGo);
    t.Field("bodyPositionGo", &MagicExplodeEffect::bodyPositionGo);
}

void MagicExplodeEffect::SetData(Vec2 position, Vec2 bodyPosition) {
    // The effect moves first: if the two objects hang below it, moving it later would drag them
    // off their places.
    SetPosition(position);
    if (positionGo) positionGo->SetWorldPosition(position);
    if (bodyPositionGo) bodyPositionGo->SetWorldPosition(bodyPosition);
}

void SpreadEffect::Describe(Type<SpreadEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("list", &SpreadEffect::list);
}

void SpreadEffect::Init() {
    BaseEffect::Init();
    for (const auto& animator : list)
        if (animator) animator->SetTrigger(Anim::IDLE);
}

void SpreadEffect::StopEffect() {
    // Cancelled first, so that no pending call can return the effect a second time.
    TimerService::Instance().CancelInvoke(this);
    ReturnEffect();
}

void MysticSkillBallEffect::Init() {
    // Only the return is scheduled, without BaseEffect::Init(), so liveTime must be set before.
    TimerService::Instance().Invoke(this, &MysticSkillBallEffect::ReturnEffect, liveTime);
}

void DragoonSoldierSkillEffect::Init(bool direction) {
    Init();
    SetDirection(direction);
}

// The sign comes from the side alone and abs() drops the old one, so repeated calls don't flip it
// back. At x 0.4 and rotation 30, unmirrored gives -0.4 and -30, mirrored 0.4 and 30.
void DragoonSoldierSkillEffect::SetDirection(bool isMirrored) {
    AboveUnderEffect::SetDirection(isMirrored);
    SceneObject& under = underSprite->Object();
    const float side = isMirrored ? 1 : -1;
    under.SetPosition({side * std::abs(under.Position().x), under.Position().y});
    under.SetRotation(side * std::abs(under.Rotation()));
}

void ParticleEffectComponent::Describe(Type<ParticleEffectComponent>& t) {
    t.Base<Component>();
    t.Field("_particleSystem", &ParticleEffectComponent::_particleSystem);
    t.Action("PlayParticleEffect", &ParticleEffectComponent::PlayParticleEffect);
}

void ParticleEffectComponent::PlayParticleEffect() {
    // Stop() comes first so that particles still running start again.
    for (const auto& particles : _particleSystem)
        if (particles) particles->Stop(), particles->Play();
}

void ParticleLifetime::Describe(Type<ParticleLifetime>& t) {
    t.Base<Component>();
    t.Field("_arraysPs", &ParticleLifetime::_arraysPs);
}

void ParticleLifetime::SetStartLifetime(float time) {
    for (const auto& particles : _arraysPs)
        if (particles) particles->SetLife(time);
}

void EffectSpiderCocoon::Describe(Type<EffectSpiderCocoon>& t) {
    t.Base<BaseEffect>();
    t.Field("_skeleton", &EffectSpiderCocoon::_skeleton);
}

void EffectSpiderCocoon::InitEffect(bool isHero, float timeEffect, Action onRelease) {
    SetSize(isHero ? 1 : 0.5f);
    Start(HoldThenBurst(timeEffect, std::move(onRelease)));
}

void EffectSpiderCocoon::Wrap(BaseUnit& unit, float timeEffect) {
    // Set before the routine starts, because Release() finds the unit through it.
    victim = &unit;
    unit.Stun(timeEffect);
    unit.SetVisible(false);
    SetPosition(unit.Position());
    InitEffect(unit.IsType(UnitType::HERO), timeEffect, {this, &EffectSpiderCocoon::Release});
}

// A dead victim is shown again but keeps its stun untouched; one that no longer exists is skipped.
void EffectSpiderCocoon::Release() {
    if (!victim) return;
    victim->SetVisible(true);
    if (!victim->IsDead()) victim->RemoveStun();
}

// The burst is part of timeEffect. With timeEffect 3 and an impact animation of 1.2 s, the burst
// starts at 1.8 s, onRelease runs at 2.55 s and the effect returns at 3 s. Wrap() stuns for the
// full 3 s, so Release() has to lift the stun early. This needs timeEffect to be at least the
// animation's length, and that at least 0.75 s.
Routine EffectSpiderCocoon::HoldThenBurst(float timeEffect, Action onRelease) {
    const float burst = _skeleton->Duration(IMPACT);
    _skeleton->Play(SKILL, true);
    co_await Seconds(timeEffect - burst);
    _skeleton->Play(IMPACT, false);
    co_await Seconds(TIME_DELAY_EFFECT_IMPACT);
    onRelease();
    co_await Seconds(burst - TIME_DELAY_EFFECT_IMPACT);
    ReturnEffect();
}

void TriggerExitOnDisable::OnWake() {
    Area* area = Get<Area>();
    if (!area) return;
    // The handlers are virtual, so a subclass's override is what gets called. Without an Area only
    // OnDisable() still reports.
    area->entered += {this, &TriggerExitOnDisable::OnTriggerEnter};
    area->exited += {this, &TriggerExitOnDisable::OnTriggerExit};
}
void TriggerExitOnDisable::OnDisable() { Log::Error("[Trigger] switched off"); }
void TriggerExitOnDisable::OnTriggerEnter(const Contact&) { Log::Error("[Trigger] entered"); }
void TriggerExitOnDisable::OnTriggerExit(const Contact&) { Log::Error("[Trigger] left"); }
