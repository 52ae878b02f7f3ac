/*
 * Passes a unit's wishes about clips, facing, speed and visibility on to whatever draws it. Most
 * go to an IAnimator that Find looks up among the unit's components and remembers; mixed clips and
 * visibility go straight to the figure or the renderer. A unit that is not drawn ignores them.
 * While isAnimationForced is set, SetAnimation and the callback forms are turned away, until
 * EndForcedAnimation clears it. BeginAnimation has to run at the start of each life, to forget the
 * animators found before and to lift a forced clip that never ended.
 */
#include "battle/units/animated_unit.h"

#include "battle/units/animator.h"
#include "data/names/animation_names.h"
#include "engine/animation/puppet.h"
#include "engine/animation/sprite_animator.h"

void AnimatedUnit::Describe(Type<AnimatedUnit>& t) {
    t.Base<Component>();
    t.Field("myAnimSkeleton", &AnimatedUnit::myAnimSkeleton);
    t.Field("myAnim", &AnimatedUnit::myAnim);
    t.Field("myRenderer", &AnimatedUnit::myRenderer);
    t.Field("AttackAnimationSpeed", &AnimatedUnit::AttackAnimationSpeed);
    t.Field("MoveAnimationSpeed", &AnimatedUnit::MoveAnimationSpeed);
}

void AnimatedUnit::BeginAnimation() {
    _animator = {}, _idleAnimator = {}, _meleeAttackAnimator = {};
    isAnimationForced = false;
    if (!myAnimSkeleton) return;
    // Taken off before it is put on, so that a figure which serves for several lives keeps one
    // subscription; otherwise each event would be reported several times.
    myAnimSkeleton->event -= {this, &AnimatedUnit::HandleAnimationEvent};
    myAnimSkeleton->event += {this, &AnimatedUnit::HandleAnimationEvent};
}

void AnimatedUnit::OnDestroy() {
    onTriggerAnimation = nullptr;
    onStartAnimation = nullptr;
}

// ---- who draws it ----

template <class T>
T* AnimatedUnit::Find(Part<T>& part) const {
    // Tries the remembered component first. If that is gone, or an earlier search was final, there
    // is no new search until BeginAnimation resets the part.
    if (T* found = part.ref.Get()) return found;
    if (part.isKnown) return nullptr;
    // A search on an inactive object is not final: if it finds nothing, the next call looks again.
    part.isKnown = Object().IsActive();
    T* face = nullptr;
    Object().ForEach<T>([&](T& found) {
        // The last adapter speaks for the unit, and the first of the choosers.
        if (!face || std::is_same_v<T, IAnimator>) face = &found;
    });
    part.ref = InterfaceRef<T>(face);
    return face;
}

IAnimator* AnimatedUnit::Animator() const { return Find(_animator); }
IIdleAnimator* AnimatedUnit::IdleAnimator() const { return Find(_idleAnimator); }
IMeleeAttackAnimator* AnimatedUnit::MeleeAttackAnimator() const { return Find(_meleeAttackAnimator); }

// ---- clips ----

void AnimatedUnit::SetAnimation(std::string_view name, bool loop, std::string_view animEnd,
                                bool loopAnimEnd) {
    IAnimator* animator = Animator();
    if (!animator || isAnimationForced) return;
    // Told before the clip starts, and only if it will be asked for; a clip refused because of a
    // forced one is not reported.
    if (onStartAnimation) onStartAnimation(name);
    animator->SetAnimation(name, loop, animEnd, loopAnimEnd);
}

// Unlike SetAnimation it does not tell onStartAnimation. If the unit is not drawn or a forced clip
// is running, the callback is dropped without being called.
void AnimatedUnit::SetAnimationCallback(std::string_view name, bool loop, Action callback) {
    if (IAnimator* animator = Animator(); animator && !isAnimationForced)
        animator->SetAnimationCallback(name, loop, std::move(callback));
}

void AnimatedUnit::SetForceAnimationCallback(std::string_view name, bool loop, Action callback) {
    IAnimator* animator = Animator();
    if (!animator || isAnimationForced) return;
    // The flag and the caller's callback are in place before the clip is started, so that
    // EndForcedAnimation finds both even if the end is reported at once. The animator gets
    // EndForcedAnimation in place of the caller's callback.
    isAnimationForced = true;
    forcedAnimationEnd = std::move(callback);
    animator->SetAnimationCallback(name, loop, {this, &AnimatedUnit::EndForcedAnimation});
}

void AnimatedUnit::EndForcedAnimation() {
    // The member is emptied before the call, so the callback runs once and is not held any longer.
    // The flag falls only after it returns: a clip that the callback asks for through SetAnimation
    // is still turned away.
    std::exchange(forcedAnimationEnd, Action{})();
    isAnimationForced = false;
}

// Goes past the animator to the figure, so a forced clip does not hold it back. Units drawn by a
// picture have no tracks and ignore it.
void AnimatedUnit::SetMixAnimation(std::string_view name, bool loop, int trackIndex) {
    if (!myAnimSkeleton) return;
    myAnimSkeleton->Queue(name, loop, trackIndex);
    if (onStartAnimation) onStartAnimation(name);
}

void AnimatedUnit::ClearMixAnimation(int trackIndex) {
    if (myAnimSkeleton) myAnimSkeleton->Clear(trackIndex);
}

void AnimatedUnit::SetSkeletonAnim(std::string_view name, bool loop, std::string_view animEnd,
                                   bool loopAnimEnd) {
    if (!myAnimSkeleton) return;
    myAnimSkeleton->Play(name, loop);
    if (onStartAnimation) onStartAnimation(name);
    if (!animEnd.empty()) myAnimSkeleton->Queue(animEnd, loopAnimEnd);
}

bool AnimatedUnit::IsSkeletonName(const std::vector<std::string>& names) const {
    return myAnimSkeleton && std::find(names.begin(), names.end(), myAnimSkeleton->Current()) != names.end();
}

bool AnimatedUnit::IsAnimating(const std::vector<std::string>& names) const {
    IAnimator* animator = Animator();
    return animator && animator->IsAnimating(names);
}

// Without an animator the length is 0, so whoever waits for that long does not wait at all.
float AnimatedUnit::GetAnimationLength(std::string_view name) const {
    IAnimator* animator = Animator();
    return animator ? animator->GetAnimationLength(name) : 0;
}

// ---- their events ----

void AnimatedUnit::SubscribeAnimationEvent(Action callback, std::string_view eventName) {
    if (IAnimator* animator = Animator()) animator->SubscribeAnimationEvent(std::move(callback), eventName);
}
void AnimatedUnit::UnsubscribeAnimationEvent(const Action& callback, std::string_view eventName) {
    if (IAnimator* animator = Animator()) animator->UnsubscribeAnimationEvent(callback, eventName);
}
void AnimatedUnit::CallbackAnimationEvent(std::string_view eventName) {
    if (IAnimator* animator = Animator()) animator->CallbackAnimationEvent(eventName);
}
void AnimatedUnit::SubscribePlayAnimationCallbackEvent(Action callback, std::string_view eventName) {
    if (IAnimator* animator = Animator())
        animator->SubscribePlayAnimationCallbackEvent(std::move(callback), eventName);
}
void AnimatedUnit::UnsubscribePlayAnimationCallbackEvent(const Action& callback, std::string_view eventName) {
    if (IAnimator* animator = Animator())
        animator->UnsubscribePlayAnimationCallbackEvent(callback, eventName);
}
void AnimatedUnit::CallbackPlayAnimationEvent(std::string_view eventName) {
    if (IAnimator* animator = Animator()) animator->CallbackPlayAnimationEvent(eventName);
}
void AnimatedUnit::HandleAnimationEvent(std::string_view name) {
    if (onTriggerAnimation) onTriggerAnimation(name);
}

// ---- which way, how fast, and whether at all ----

void AnimatedUnit::SetFacingRight(bool facesRight) {
    if (IAnimator* animator = Animator()) animator->SetFacingRight(facesRight);
}

// Mirrors the unit's own object; negative x scale means right, or left when facesUp is set. With
// the unit at 3, the point at 5 and a scale of 1, the scale becomes -1, and a second call changes
// nothing. A point straight above or below counts as right.
void AnimatedUnit::TurnTowards(float positionX) {
    const Vec2 scale = Object().Scale();
    const bool isRight = positionX >= Object().WorldPosition().x;
    if (isRight != facesUp ? scale.x > 0 : scale.x < 0) Object().SetScale({-scale.x, scale.y});
}

void AnimatedUnit::SetAnimationSpeed(float speed) {
    if (myAnimSkeleton)
        myAnimSkeleton->timeScale = speed;
    else if (myAnim)
        myAnim->speed = speed;
}

float AnimatedUnit::GetAnimationSpeed() const {
    // The figure goes before the picture, in the same order as in SetAnimationSpeed; with neither
    // the speed is 1.
    return myAnimSkeleton ? myAnimSkeleton->timeScale : myAnim ? myAnim->speed : 1;
}

// A ratio of 0 means the unit's plain attack speed. With AttackAnimationSpeed 1.5, a ratio of 2
// gives a time scale of 3 and hands 2 to the animator; 0.5 gives 0.75, but the animator gets 1.5,
// as it does for every ratio below 1.
void AnimatedUnit::SetAttackAnimationSpeed(float ratio) {
    IAnimator* animator = Animator();
    if (ratio == 0 && myAnim) myAnim->SetFloat(Anim::ATTACK_SPEED, AttackAnimationSpeed);
    if (myAnimSkeleton) AttackAnimationSpeedTimeScale = AttackAnimationSpeed * (ratio == 0 ? 1 : ratio);
    if (animator) animator->SetAttackAnimationSpeed(ratio >= 1 ? ratio : AttackAnimationSpeed);
}

void AnimatedUnit::SetVisible(bool visible) {
    isVisible = visible;
    if (myRenderer) myRenderer->SetEnabled(visible);
    if (!myAnimSkeleton) return;
    // A figure on an object of its own is switched off with that object. If it sits on the unit
    // itself, only the figure is disabled, since switching off the object would stop the whole
    // unit.
    if (SceneObject& figure = myAnimSkeleton->Object(); &figure != &Object())
        figure.SetActive(visible);
    else
        myAnimSkeleton->SetEnabled(visible);
}

void AnimatedUnit::PlayIdleAnim() {
    if (IIdleAnimator* chooser = IdleAnimator()) chooser->Animate();
}
void AnimatedUnit::PlayMeleeAttackAnim() {
    if (IMeleeAttackAnimator* chooser = MeleeAttackAnimator()) chooser->Animate();
}
