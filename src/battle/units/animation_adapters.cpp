/*
 * Turns the same requests for clips into calls on a Puppet or on a SpriteAnimator. On waking, each
 * adapter links the events of its animator to CallbackAnimationEvent, which calls the listeners
 * kept under that name. The figure has tracks, queued clips and a real end of playback; the
 * picture has only triggers, so a timer stands in for the end. Without an animator no clip is
 * played.
 */
#include "battle/units/animation_adapters.h"

#include "data/names/animation_names.h"
#include "engine/animation/puppet.h"
#include "engine/animation/sprite_animator.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(SkeletonAnimatorAdapter);
REGISTER_COMPONENT(AldrychMinionSkeletonAnimatorAdapter);
REGISTER_COMPONENT(SpriteAnimatorAdapter);

// The signal for a name is made at its first subscription, and its option is set before any
// callback goes in. Only then is the name copied into a string.
void AnimationEvent::Subscribe(Action callback, std::string_view eventName) {
    auto found = listeners.find(eventName);
    if (found == listeners.end()) {
        found = listeners.try_emplace(std::string(eventName)).first;
        found->second.SetOption(SignalOption::Unique);
    }
    found->second += std::move(callback);
}

void AnimationEvent::Unsubscribe(const Action& callback, std::string_view eventName) {
    if (auto found = listeners.find(eventName); found != listeners.end()) found->second -= callback;
}

// A name without listeners is passed over and makes no entry, so animators may report events that
// nobody has asked for.
void AnimationEvent::CallbackAnimationEvent(std::string_view eventName) {
    if (auto found = listeners.find(eventName); found != listeners.end()) found->second();
}

// ---- figures ----

void SkeletonAnimatorAdapter::Describe(Type<SkeletonAnimatorAdapter>& t) {
    t.Base<Component>();
    t.Field("trackIdDefault", &SkeletonAnimatorAdapter::trackIdDefault);
    t.Field("_animator", &SkeletonAnimatorAdapter::_animator);
}

void SkeletonAnimatorAdapter::OnWake() {
    // An animator that is already set is kept; otherwise the one on the same object is taken. It
    // must be known before the next line can listen to it.
    if (!_animator) _animator = Get<Puppet>();
    if (_animator) _animator->event += {this, &SkeletonAnimatorAdapter::CallbackAnimationEvent};
}

// Decides which clips run at the attack speed. Names must match exactly; all others keep their own
// pace.
bool SkeletonAnimatorAdapter::IsAttack(std::string_view animationName) {
    using namespace AnimationConstants;
    static constexpr std::string_view AttackAnimationNames[] = {
        ATTACK_MELEE_NAME,     ATTACK_MELEE1_NAME,    ATTACK_MELEE2_NAME, ATTACK_MELEE3_NAME,
        ATTACK_RANGE1_NAME,    ATTACK_RANGE2_NAME,    ATTACK_RANGE3_NAME, ATTACK_RANGE1_90_NAME,
        ATTACK_RANGE2_90_NAME, ATTACK_RANGE3_90_NAME,
    };
    return std::ranges::find(AttackAnimationNames, animationName) != std::end(AttackAnimationNames);
}

void SkeletonAnimatorAdapter::SetFacingRight(bool isFacingRight) {
    facesRight = isFacingRight;
    if (!_animator) return;
    const Vec2 scale = _animator->Object().Scale();
    // Only the sign changes, and the size is kept. Going through the absolute value makes repeated
    // calls harmless: facing right, both -2 and 2 give 2.
    _animator->Object().SetScale({isFacingRight ? std::abs(scale.x) : -std::abs(scale.x), scale.y});
}

void SkeletonAnimatorAdapter::SetAnimation(std::string_view name, bool loop, std::string_view animEnd,
                                           bool loopAnimEnd) {
    if (!_animator) return;
    Puppet::Playback& playback = _animator->Play(name, loop, trackIdDefault);
    // The speed is read as the clip starts and set on this playback alone, so a clip queued behind
    // it does not take it over.
    if (IsAttack(name)) playback.timeScale = _speed;
    if (!animEnd.empty()) _animator->Queue(animEnd, loopAnimEnd, trackIdDefault);
}

void SkeletonAnimatorAdapter::SetAnimationCallback(std::string_view name, bool loop, Action callback) {
    if (!_animator) return;
    Puppet::Playback& playback = _animator->Play(name, loop, trackIdDefault);
    if (IsAttack(name)) playback.timeScale = _speed;
    // The callback belongs to the playback that Play has just returned, so it can only be attached
    // after the start. Without a figure it is dropped.
    playback.OnComplete(std::move(callback));
}

void SkeletonAnimatorAdapter::SetMixAnimation(std::string_view name, bool loop, int trackIndex) {
    if (!_animator) return;
    // Plays on the track that the caller names; the clip on trackIdDefault goes on unless that is
    // the same one.
    Puppet::Playback& playback = _animator->Play(name, loop, trackIndex);
    if (IsAttack(name)) playback.timeScale = _speed;
}

void SkeletonAnimatorAdapter::ClearMixAnimation(int trackIndex) {
    if (_animator) _animator->Clear(trackIndex);
}

bool SkeletonAnimatorAdapter::IsAnimating(const std::vector<std::string>& animations) const {
    // Looks at the default track alone, so a clip mixed in on another track is not noticed.
    return _animator && std::find(animations.begin(), animations.end(), _animator->Current(trackIdDefault)) !=
                            animations.end();
}

void SkeletonAnimatorAdapter::SetVisible(bool isVisible) {
    _isVisible = isVisible;
    if (_animator) _animator->SetEnabled(isVisible);
}

float SkeletonAnimatorAdapter::GetAnimationLength(std::string_view name) const {
    return _animator ? _animator->Duration(name) : 0;
}

// ---- pictures ----

void SpriteAnimatorAdapter::Describe(Type<SpriteAnimatorAdapter>& t) {
    t.Base<Component>();
    t.Field("_animator", &SpriteAnimatorAdapter::_animator);
    t.Field("myRenderer", &SpriteAnimatorAdapter::myRenderer);
}

void SpriteAnimatorAdapter::OnWake() {
    if (!_animator) _animator = Get<SpriteAnimator>();
    if (_animator) _animator->event += {this, &SpriteAnimatorAdapter::CallbackAnimationEvent};
}

void SpriteAnimatorAdapter::SetFacingRight(bool isFacingRight) {
    facesRight = isFacingRight;
    // The picture is mirrored to face right, so unmirrored it counts as facing left.
    if (myRenderer) myRenderer->flipX = isFacingRight;
}

void SpriteAnimatorAdapter::SetAttackAnimationSpeed(float ratio) {
    if (_animator) _animator->SetFloat(Anim::ATTACK_SPEED, ratio);
}

// The name serves as a trigger; looping and the clip to follow are ignored, as they have no
// counterpart here.
void SpriteAnimatorAdapter::SetAnimation(std::string_view name, bool, std::string_view, bool) {
    if (!_animator) return;
    _animator->SetTrigger(name);
    // The clip's name is also reported as an event at once, so whoever subscribed under it is
    // called at the start of the clip, before this method returns.
    CallbackAnimationEvent(name);
}

// Whoever relies on the end of an animation would otherwise wait for ever.
void SpriteAnimatorAdapter::SetAnimationCallback(std::string_view name, bool loop, Action callback) {
    SetAnimation(name, loop, {}, false);
    // The callback comes after one length of the clip, even if it loops. Without an animator the
    // length is 0, and the callback is still handed to the timer.
    TimerService::Instance().Invoke(this, std::move(callback), GetAnimationLength(name));
}

bool SpriteAnimatorAdapter::IsAnimating(const std::vector<std::string>& animations) const {
    // Compares with the name of the animator's state, so a trigger whose state has another name is
    // not found here.
    return _animator &&
           std::find(animations.begin(), animations.end(), _animator->State()) != animations.end();
}

void SpriteAnimatorAdapter::SetVisible(bool isVisible) {
    _isVisible = isVisible;
    // Only the drawing stops; the animator is not told, and its state can still be asked for.
    if (myRenderer) myRenderer->SetEnabled(isVisible);
}

float SpriteAnimatorAdapter::GetAnimationLength(std::string_view name) const {
    return _animator ? _animator->ClipLength(name) : 0;
}
