/*
 * Carries an effect from its acceptance by a unit to its return to the pool. Init() asks the unit,
 * the effect itself and the effects already there, then attaches it, starts its clock and calls
 * Begin(). The clock leads to Expire(), while a rival, the unit's death or its disappearance lead
 * there through RemoveFromUnit(). The flags isAccepted, isAttached and isEnding guard these steps,
 * so that End() undoes Begin() just once, and PoolReset() clears them for the next life.
 */
#include "battle/effects/dynamic_effect.h"

#include "data/names/animation_names.h"
#include "engine/animation/puppet.h"
#include "engine/animation/sprite_animator.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(DynamicEffect);

void DynamicEffect::Describe(Type<DynamicEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("priority", &DynamicEffect::priority);
    t.Field("myType", &DynamicEffect::myType);
    t.Field("isStackable", &DynamicEffect::isStackable);
    t.Field("typePoint", &DynamicEffect::typePoint);
    t.Field("glaze", &DynamicEffect::glaze);
    t.Field("effectOffset", &DynamicEffect::effectOffset);
    t.Field("skeletonAnimation", &DynamicEffect::skeletonAnimation);
    t.Field("skeletonAnimationName", &DynamicEffect::skeletonAnimationName);
}

void DynamicEffect::SetData(float time, Vec2 position, BaseUnit* unit, float size, bool isMirrored) {
    target = unit;
    BaseEffect::SetData(time, position, isMirrored, size);
}

void DynamicEffect::PoolReset() {
    target = nullptr;
    expireCallback = nullptr;
    // The object is used again, so a look hidden for one life has to be back for the next.
    if (hiddenLook) std::exchange(hiddenLook, nullptr)->SetActive(true);
    isAccepted = isAttached = isEnding = ignoresDebuffRules = false;
}

void DynamicEffect::Init() {
    // Lay() calls Init() even if its setup has done so already; this makes the second call
    // harmless.
    if (isInPool || isEnding || isAttached) return;  // over before it began, or begun already
    // Only debuffs are put to the unit's rules. CanLieOn() below is asked of every effect, even
    // one with ignoresDebuffRules.
    isAccepted =
        target && !(IsDebuffEffect() && (target->IsType(UnitType::IGNORE_EFFECT) || target->Refuses(*this)));
    if (isAccepted) isAccepted = CanLieOn(target.Get());
    // Everybody on the unit may refuse it, or make room for it.
    if (isAccepted) target->EventNewEffectAdded(this);
    // The raise can clear isAccepted or cost the effect its target, so both are tested again. A
    // refused effect goes to ReturnEffect() and not through Expire(), as there is nothing to undo.
    if (!isAccepted || !target) {
        isAccepted = false;
        return ReturnEffect();
    }
    isAttached = true;
    target->myEffects.push_back(this);
    // Listening starts after the raise above, so the effect does not meet itself as a newcomer.
    target->OnNewEffectAdded += {this, &DynamicEffect::HandleOnNewEffectAdded};
    target->OnGetKilled += {this, &DynamicEffect::HandleOnGetKilled};
    if (glaze.a > 0) target->ShowGlaze();
    SetEffectPoint();
    ApplyLiveTime(liveTime);
    if (myAnim) myAnim->SetTrigger(Anim::IDLE);
    if (skeletonAnimation) skeletonAnimation->Play(skeletonAnimationName, false);
    // Comes last, so that an effect which ends during its own Begin(), say because its unit dies,
    // is already fully attached and can be undone.
    Begin();
}

void DynamicEffect::HandleOnNewEffectAdded(DynamicEffect* effect) {
    if (!LiesOn(effect->target.Get()) || !effect->isAccepted || effect->id != id ||
        effect->myType != myType || isStackable)
        return;
    // A tie goes to the newcomer: 1 against 1 removes the old effect, while an old 2 turns a new 1
    // away.
    if (effect->priority >= priority)
        RemoveFromUnit();
    else
        effect->isAccepted = false;
}

Vec2 OffsetOf(EFFECT_POINT point, const BaseUnit& unit) {
    if (point == EFFECT_POINT::BOT) return {};
    return point == EFFECT_POINT::HEAD ? unit.headEffectOffset : unit.effectOffset;
}

void DynamicEffect::HideLook() {
    hiddenLook = Object().FindByName("look");
    hiddenLook->SetActive(false);
}

void DynamicEffect::SetEffectPoint() {
    // Replaces whatever effectOffset held before, so a different offset has to be set after
    // Init().
    effectOffset = OffsetOf(typePoint, *target);
    Follow(*target);
}

// Drawn just in front of its unit.
void DynamicEffect::Follow(const BaseUnit& unit) {
    // A mere number on its unit has no look, and nothing else that would have to be there.
    if (Object().ChildCount() == 0 && Object().Components().size() == 1) return;
    Object().SetWorldPosition(unit.GetEffectPosition() + effectOffset);
    Object().SetDepth(unit.Object().Depth() - 0.01f);
    DrawWith(unit);
}

void DynamicEffect::ApplyLiveTime(float time) {
    // Without a positive time no clock runs, and the effect stays until somebody removes it.
    if (time <= 0) return;
    // 6 seconds become 3 on a boss. Only the clock is shortened: liveTime keeps its 6, and that is
    // what Begin() reads.
    if (target && target->IsBoss() && !KeepsTimeOnBosses()) time *= 0.5f;
    TimerService::Instance().Invoke(this, &DynamicEffect::Expire, time);
}

void DynamicEffect::RestartLiveTime(float) {
    if (Object().IsActive()) ApplyLiveTime(liveTime);
}

void DynamicEffect::UpdateManually() {
    const BaseUnit* unit = target.Get();
    if (unit) Follow(*unit);
    // A lingering effect is no longer attached, so it just follows its unit until its timer
    // returns it.
    if (isAttached && (!unit || !unit->Object().IsActive())) RemoveFromUnit();
}

void DynamicEffect::Expire() {
    if (isEnding || isInPool) return;
    // Set before anything else, because End(), the signals and the callback below may lead back
    // here.
    isEnding = true;
    if (isAttached && target) {
        End();
        target->OnNewEffectAdded -= {this, &DynamicEffect::HandleOnNewEffectAdded};
        target->OnGetKilled -= {this, &DynamicEffect::HandleOnGetKilled};
        // Leaves the list before the glaze is shown anew and the removal is announced, so neither
        // still finds it there. Empty references are swept out too.
        std::erase_if(target->myEffects, [&](const auto& effect) { return effect == this || !effect; });
        if (glaze.a > 0) target->ShowGlaze();
        target->EventEffectRemoved(target.Get(), this);
    }
    isAttached = false;
    if (expireCallback) std::exchange(expireCallback, nullptr)();
    if (LingerTime() > 0 && target && !target->isDead && target->Object().IsActive())
        TimerService::Instance().Invoke(this, &DynamicEffect::ReturnEffect, LingerTime());
    else
        ReturnEffect();
}

void DynamicEffect::RemoveFromUnit() {
    // While the effect lingers, its timer for ReturnEffect() is pending; cancelling it would keep
    // the effect from going back to its pool.
    if (isEnding) return;
    TimerService::Instance().CancelInvoke(this);
    Expire();
}

void DynamicEffect::HandleOnGetKilled(const Hit& hit) {
    if (LiesOn(hit.target)) RemoveFromUnit();
}

bool DynamicEffect::KeepsTimeOnBosses() const {
    switch (myType) {
        case EFFECT_TYPE::BUFF:
        case EFFECT_TYPE::EFFECT_BUFF:
        case EFFECT_TYPE::BUFF_HEALING:
        case EFFECT_TYPE::INCREASE_DAMAGE:
        case EFFECT_TYPE::REDUCE_TAKE_DAMAGE:
            return true;
        default:
            return false;
    }
}

bool DynamicEffect::IsDebuffEffect() const {
    // A type missing from the list below is no debuff, so Init() lays it even on units with
    // IGNORE_EFFECT. A new harmful type has to be added here.
    if (ignoresDebuffRules) return false;
    switch (myType) {
        case EFFECT_TYPE::SLOW:
        case EFFECT_TYPE::DOT:
        case EFFECT_TYPE::STUN:
        case EFFECT_TYPE::SILENT:
        case EFFECT_TYPE::BLEED:
        case EFFECT_TYPE::DEBUFF:
        case EFFECT_TYPE::SIGNS_OF_EXPLOSION:
        case EFFECT_TYPE::POISON:
        case EFFECT_TYPE::IGNITE:
        case EFFECT_TYPE::REDUCE_ATTACK_SPEED:
        case EFFECT_TYPE::MARK:
        case EFFECT_TYPE::LAVA_IGNITE:
        case EFFECT_TYPE::BURN:
        case EFFECT_TYPE::REDUCE_RESISTANCE:
        case EFFECT_TYPE::ROOTING:
        case EFFECT_TYPE::TAUNT:
        case EFFECT_TYPE::FROZEN:
            return true;
        default:
            return false;
    }
}

void DynamicEffect::OnEnable() { UpdateManager::Instance().Register(this); }

void DynamicEffect::OnDisable() {
    BaseEffect::OnDisable();
    UpdateManager::Instance().Unregister(this);
    if (skeletonAnimation) skeletonAnimation->Clear(0);
}
