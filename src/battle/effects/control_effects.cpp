/*
 * Effects that hold, silence, taunt or slow a unit. Each gets its target and time first and is
 * then started with Init; Begin changes the unit and subscribes to its events, and End undoes
 * both. Frost and slows share the unit's tint and animation speed, so the end of one has to
 * respect those that still lie on it. Ropes and taunts also watch the unit that caused them and
 * end early with it.
 */
#include "battle/effects/control_effects.h"

#include "battle/enemies/base_enemy.h"
#include "battle/heroes/base_hero.h"
#include "battle/towers/base_tower.h"
#include "battle/ui/skill_button.h"
#include "battle/units/unit_interfaces.h"
#include "data/names/constants.h"
#include "engine/animation/puppet.h"
#include "engine/animation/tween.h"
#include "engine/draw/effects.h"
#include "framework/sound/outcome_sound.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(StunEffect);
REGISTER_COMPONENT(FrozenEffect);
REGISTER_COMPONENT(IceSlowEffect);
REGISTER_COMPONENT(RopeEffect);
REGISTER_COMPONENT(SoulBindEffect);
REGISTER_COMPONENT(RootingEffect);
REGISTER_COMPONENT(TauntEffect);
REGISTER_COMPONENT(SilentEffect);
REGISTER_COMPONENT(SlowEffect);

namespace {
bool IsTower(const BaseUnit& unit) { return dynamic_cast<const BaseTower*>(&unit) != nullptr; }

void SetIceLook(BaseUnit& unit, bool isIced) {
    static constexpr Color kIce{0.55f, 0.8f, 1, 1};
    auto tint = [&](Visual& visual) {
        // Alpha is carried over, so a half-faded unit does not turn solid. Thawing sets the
        // default color, not an earlier tint.
        const float alpha = visual.color.a;
        visual.color = isIced ? kIce : Color{};
        visual.color.a = alpha;
    };
    if (unit.myRenderer) tint(*unit.myRenderer);
    if (unit.myAnimSkeleton) tint(*unit.myAnimSkeleton);
}
}  // namespace

// ---- ice ----

void FrozenEffect::Describe(Type<FrozenEffect>& t) {
    t.Base<StunEffect>();
    t.Field("spr", &FrozenEffect::spr);
}

void FrozenEffect::Init(BaseUnit* unit, float freezeTime) {
    target = unit;
    liveTime = freezeTime;
    Init();
}

void FrozenEffect::Begin() {
    BaseUnit& unit = *target;
    // The dead are let go a moment later, when their death has been told.
    unit.OnGetKilled -= {static_cast<DynamicEffect*>(this), &DynamicEffect::HandleOnGetKilled};
    const bool isTower = IsTower(unit);
    // The first picture is for units and the second for towers; with fewer than two the renderer
    // keeps its own.
    if (myRenderer && spr.size() > 1) myRenderer->sprite = spr[isTower ? 1 : 0];
    if (!isTower) {
        unit.OnTakeDamage += {this, &FrozenEffect::HurtAgain};
        SetIceLook(unit, true);
    }
    // Speed 0 also makes SlowEffect::CanLieOn refuse new slows until the ice ends.
    unit.SetAnimationSpeed(0);
    StunEffect::Begin();
    // The ice fades during its last tenth: a freeze of 3 seconds stays solid for 2.7 and fades for
    // 0.3.
    FadeEffect(liveTime / 10);
}

void FrozenEffect::End() {
    BaseUnit& unit = *target;
    if (!IsTower(unit)) {
        unit.OnTakeDamage -= {this, &FrozenEffect::HurtAgain};
        // While an ice slow remains the tint stays, and the end of that slow removes it.
        if (!unit.HasEffect<IceSlowEffect>()) SetIceLook(unit, false);
    }
    // Whoever was slowed before or meanwhile is still slow.
    float speed = 1;
    // Rebuilt from the slows still present: ratios 0.5 and 0.8 give 0.4. A ratio of 0 is left out,
    // as SlowEffect does not touch the animation then either. The dead get full speed.
    if (!unit.IsDead())
        unit.ForEachEffect<SlowEffect>([&](const SlowEffect& slow) {
            if (slow.Ratio() > 0) speed *= slow.Ratio();
        });
    unit.SetAnimationSpeed(speed);
    auto* enemy = dynamic_cast<BaseEnemy*>(&unit);
    // A living enemy that is still taunted is sent back to attack the target it holds.
    if (enemy && !enemy->IsDead() && enemy->isTaunted && enemy->target) enemy->SetState(AI_STATE::ATTACK);
    StunEffect::End();
}

void FrozenEffect::HurtAgain(const Hit& hit) {
    // A hit that did no damage, or that killed the unit, is not repeated.
    if (!LiesOn(hit.target) || hit.damage <= 0 || target->isDead) return;
    Hit again = hit.With(hit.damage * RATIO_BONUS_DAMAGE);
    again.damageType = DamageType::DIRECT;
    target->TakeDamage(again);
}

void FrozenEffect::UpdateManually() {
    StunEffect::UpdateManually();
    // Begin took off the death handler, so this check is what frees a killed unit from the ice.
    if (isAttached && target && target->isDead) RemoveFromUnit();
}

void FrozenEffect::FadeEffect(float fadeTime) {
    if (!myRenderer) return;
    // The last use may have faded the picture to 0, so it starts solid again.
    myRenderer->color.a = 1;
    if (liveTime > 0)
        Tween::Value(Object(), 1, 0, fadeTime, [renderer = myRenderer](float alpha) {
            if (renderer) renderer->color.a = alpha;
        }).Delay(liveTime - fadeTime);
}

void IceSlowEffect::Init(BaseUnit* unit, float freezeTime) {
    target = unit;
    liveTime = freezeTime;
    Init();
}

void IceSlowEffect::Begin() { SetIceLook(*target, true); }
void IceSlowEffect::End() {
    // The counterpart of the check in FrozenEffect::End: whichever ice effect ends last clears the
    // tint.
    if (!target->HasEffect<FrozenEffect>()) SetIceLook(*target, false);
}

// ---- held ----

void RopeEffect::SetData(float time, Vec2 position, bool isMirrored, BaseUnit* unit, BaseUnit* newShooter,
                         float size, Callback<RopeEffect*> newOnHide) {
    SetStunData(time, position, isMirrored, unit, size);
    // Only an enemy is followed; with any other shooter this is null, and the rope simply lasts
    // its time.
    shooter = dynamic_cast<BaseEnemy*>(newShooter);
    onHide = std::move(newOnHide);
}

void RopeEffect::PoolReset() {
    StunEffect::PoolReset();
    // Both belong to one use. A callback left here could tell an earlier caller about a later
    // rope.
    shooter = nullptr;
    onHide = {};
}

void RopeEffect::Begin() {
    StunEffect::Begin();
    if (shooter) Start(EndWithShooter());
}

void RopeEffect::End() {
    onHide(this);
    StunEffect::End();
}

Routine RopeEffect::EndWithShooter() {
    constexpr float kPause = 0.2f;
    float elapsed = 0;
    // Looks at the shooter every 0.2 seconds, so the rope may outlast its death, stun or silence
    // by that long.
    while (shooter && !shooter->isDead && !shooter->isStunned && !shooter->isSilent && elapsed < liveTime) {
        co_await Seconds(kPause);
        elapsed += kPause;
    }
    // Removes the rope only when the shooter failed with time to spare. With a liveTime of 2, a
    // shooter found stunned after 1 second ends it; in about the last 0.2 seconds the rope is left
    // to its own timer.
    if (elapsed < liveTime - kPause) RemoveFromUnit();
}

void SoulBindEffect::Describe(Type<SoulBindEffect>& t) {
    t.Base<StunEffect>();
    t.Field("light", &SoulBindEffect::light);
}

void SoulBindEffect::Init(Vec2 startPoint, BaseUnit* unit) {
    target = unit;
    Init();
    // Init settles whether the unit accepts the effect, so the beam is aimed only afterwards.
    if (isAccepted && light) light->end = startPoint;
}

// Replaces the stun's update instead of extending it: the bond ends when its target is gone or
// switched off.
void SoulBindEffect::UpdateManually() {
    if (isAttached && (!target || !target->Object().IsActive())) RemoveFromUnit();
}

// ---- taunt ----

void TauntEffect::SetDataTaunt(float time, float timeMove, Vec2 position, BaseUnit* unit, BaseHero* owner) {
    _timeMove = timeMove;
    _owner = owner;
    // The approach is added to the time: 3 seconds with a timeMove of 1 last 4, and the taunt
    // itself takes hold after the first.
    SetData(time + timeMove, position, unit, UnitSizeConstants::GetUnitSize(unit->mySize), false);
    // Only a unit that can shoot counts as far. Melee distances of 0.5 and 0.7 put the limit at
    // 1.3.
    const bool isFar = unit->CanShoot() && Distance(unit->Position(), owner->Position()) >
                                               unit->meleeDistance + owner->meleeDistance + 0.1f;
    // True when the unit already fights this hero up close without a taunt; Begin and End then
    // leave its target alone. HasEffect must be asked before Init, or this very effect could be
    // the one it finds.
    _focusing = unit->Fights(owner) && !unit->HasEffect(id) && !isFar;
}

// Without an owner the taunt is refused, so SetDataTaunt has to come before Init.
bool TauntEffect::CanLieOn(const BaseUnit* unit) const { return _owner && ControlEffect::CanLieOn(unit); }

void TauntEffect::Begin() {
    _owner->OnHeroMove += {this, &TauntEffect::HandleHeroMove};
    _owner->OnGetKilled += {this, &TauntEffect::HandleHeroKilled};
    auto* enemy = dynamic_cast<ITauntable*>(target.Get());
    if (_focusing || !enemy) return;
    enemy->PrepareTaunt(_owner.Get(), _timeMove);
    TimerService::Instance().Invoke(this, &TauntEffect::TauntTarget, _timeMove);
}

void TauntEffect::TauntTarget() {
    auto* enemy = dynamic_cast<ITauntable*>(target.Get());
    // Hero and unit are looked up again, because either may have gone during the approach.
    if (enemy && _owner) enemy->Taunt(_owner.Get());
}

void TauntEffect::HandleHeroKilled(const Hit& hit) {
    if (isAttached && _owner.Get() == hit.target) RemoveFromUnit();
}

void TauntEffect::End() {
    auto* enemy = dynamic_cast<ITauntable*>(target.Get());
    // Comes before the check of the owner, so the enemy is released even when the hero no longer
    // exists.
    if (enemy && !_focusing) enemy->RemoveTaunt(_owner.Get());
    if (!_owner) return;
    _owner->OnHeroMove -= {this, &TauntEffect::HandleHeroMove};
    _owner->OnGetKilled -= {this, &TauntEffect::HandleHeroKilled};
}

// ---- silence and slows ----

void SilentEffect::Init(float time, BaseUnit* unit) {
    target = unit;
    liveTime = time;
    Init();
}

void SilentEffect::Begin() {
    target->SetSilenced(true);
    // A skill that is being aimed is put away.
    const auto* hero = dynamic_cast<const BaseHero*>(target.Get());
    SkillButton* button = hero && hero->skillModule ? hero->skillModule->btnSkillUI.Get() : nullptr;
    // No hero, no skill module or no skill being aimed: nothing to cancel, and no sound.
    if (!button || !button->CheckIsSelect()) return;
    button->CancelSkill();
    OutcomeSound::Refused();
}

void SlowEffect::SetSlowData(float slowPercent, float duration, BaseUnit* unit) {
    // A slow of 30 leaves 0.7 of the speed. Above 100 the ratio stays at 0, and a negative slow
    // gives 1, so it cannot speed anybody up.
    ratio = 1 - std::clamp(slowPercent * 0.01f, 0.0f, 1.0f);
    liveTime = duration;
    target = unit;
}

void SlowEffect::PoolReset() {
    ControlEffect::PoolReset();
    ratio = 1;
    offset = 0;
    expired.Clear();
}

// Who stands still in ice cannot be slowed, and keeps the slow that he has.
bool SlowEffect::CanLieOn(const BaseUnit* unit) const {
    return ControlEffect::CanLieOn(unit) && unit->GetAnimationSpeed() > 0;
}

void SlowEffect::Begin() {
    BaseUnit& unit = *target;
    // Kept as an amount, so End can give it back even if moveSpeed changed meanwhile: speed 2 at
    // ratio 0.5 stores -1.
    offset = ratio * unit.moveSpeed - unit.moveSpeed;
    unit.moveSpeed += offset;
    // A full slow leaves the animation alone: End could not divide by 0, and CanLieOn would take
    // speed 0 for ice.
    if (ratio > 0) unit.SetAnimationSpeed(unit.GetAnimationSpeed() * ratio);
}

void SlowEffect::End() {
    BaseUnit& unit = *target;
    unit.moveSpeed -= offset;
    // On a frozen unit the speed is 0 and stays 0 here; FrozenEffect::End works out the new one.
    if (ratio > 0 && !unit.IsDead()) unit.SetAnimationSpeed(unit.GetAnimationSpeed() / ratio);
}

void SlowEffect::Expire() {
    // Read before the base call, which may detach the effect. The callback runs only when this
    // call ended it, so a slow that was already off, or one that stays on, reports nothing.
    const bool wasAttached = isAttached;
    ControlEffect::Expire();
    if (!wasAttached || isAttached) return;
    expired();
}
