// How the logic of a unit asks for its animations: by name, whatever draws them. The events of an animation,
// such as the moment when a blow lands, come back by name too.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/object.h"

class IAnimator {
  public:
    virtual ~IAnimator() = default;
    virtual void SetFacingRight(bool isFacingRight) = 0;
    virtual void SetAttackAnimationSpeed(float ratio) = 0;
    // Now; `animEnd` follows when it is given.
    virtual void SetAnimation(std::string_view name, bool loop, std::string_view animEnd = {},
                              bool loopAnimEnd = false) = 0;
    virtual bool IsAnimating(const std::vector<std::string>& animations) const = 0;
    virtual bool IsVisible() const = 0;
    virtual void SetVisible(bool isVisible) = 0;
    virtual void SubscribeAnimationEvent(Action callback, std::string_view eventName) = 0;
    virtual void UnsubscribeAnimationEvent(const Action& callback, std::string_view eventName) = 0;
    virtual void CallbackAnimationEvent(std::string_view eventName) = 0;
    virtual void SubscribePlayAnimationCallbackEvent(Action callback, std::string_view eventName) = 0;
    virtual void UnsubscribePlayAnimationCallbackEvent(const Action& callback,
                                                       std::string_view eventName) = 0;
    virtual void CallbackPlayAnimationEvent(std::string_view eventName) = 0;
    // 0 when there is no such animation.
    virtual float GetAnimationLength(std::string_view name) const = 0;
    // Calls back once, when the first run has come to its end by itself.
    virtual void SetAnimationCallback(std::string_view name, bool loop, Action callback) = 0;
    virtual void SetMixAnimation(std::string_view name, bool loop, int trackIndex) = 0;
    virtual void ClearMixAnimation(int trackIndex) = 0;
};

// Components that choose which of a unit's animations serves for an action.
class IIdleAnimator {
  public:
    virtual ~IIdleAnimator() = default;
    virtual std::string_view AnimationName() const = 0;
    virtual void Animate() = 0;
    virtual void Stop() = 0;
};
class IAttackAnimator {
  public:
    virtual ~IAttackAnimator() = default;
    virtual std::string_view AnimationName() const = 0;
    virtual void Animate() = 0;
    virtual float GetAnimationDuration() const = 0;
    virtual void SubscribeAnimationEvent(Action callback) = 0;
    virtual void UnsubscribeAnimationEvent(const Action& callback) = 0;
};
class IMeleeAttackAnimator : public IAttackAnimator {};
class IRangedAttackAnimator : public IAttackAnimator {};
class ISkillAnimator : public IAttackAnimator {};
