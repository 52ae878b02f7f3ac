// How a figure or an animated picture plays what its unit asks for.
#pragma once
#include <map>

#include "battle/units/animator.h"

class Puppet;
class SpriteAnimator;
class SpriteRenderer;

// Who waits for which moment of an animation.
class AnimationEvent {
  public:
    // Once for each name; a second time moves it to the end.
    void Subscribe(Action callback, std::string_view eventName);
    void Unsubscribe(const Action& callback, std::string_view eventName);
    void CallbackAnimationEvent(std::string_view eventName);

  private:
    std::map<std::string, Signal<>, std::less<>> listeners;
};

// What both kinds share: the two tables of moments, and whether one sees it.
class AnimatorAdapter : public Component, public IAnimator {
  public:
    void SubscribeAnimationEvent(Action callback, std::string_view eventName) override {
        _animationEvent.Subscribe(std::move(callback), eventName);
    }
    void UnsubscribeAnimationEvent(const Action& callback, std::string_view eventName) override {
        _animationEvent.Unsubscribe(callback, eventName);
    }
    void CallbackAnimationEvent(std::string_view eventName) override {
        _animationEvent.CallbackAnimationEvent(eventName);
    }
    void SubscribePlayAnimationCallbackEvent(Action callback, std::string_view eventName) override {
        _playAnimationEvent.Subscribe(std::move(callback), eventName);
    }
    void UnsubscribePlayAnimationCallbackEvent(const Action& callback, std::string_view eventName) override {
        _playAnimationEvent.Unsubscribe(callback, eventName);
    }
    void CallbackPlayAnimationEvent(std::string_view eventName) override {
        _playAnimationEvent.CallbackAnimationEvent(eventName);
    }
    bool IsVisible() const override { return _isVisible; }
    virtual bool IsFacingRight() const { return facesRight; }

  protected:
    bool _isVisible = true;
    bool facesRight = false;

  private:
    AnimationEvent _animationEvent, _playAnimationEvent;
};

class SkeletonAnimatorAdapter : public AnimatorAdapter {
  public:
    static void Describe(Type<SkeletonAnimatorAdapter>& t);
    int trackIdDefault = 0;
    Ref<Puppet> _animator;  // none: the figure on its own object

    // Attacks follow the unit's attack speed, all else plays as it is.
    static bool IsAttack(std::string_view animationName);
    void SetFacingRight(bool isFacingRight) override;
    void SetAttackAnimationSpeed(float ratio) override { _speed = ratio; }
    void SetAnimation(std::string_view name, bool loop, std::string_view animEnd, bool loopAnimEnd) override;
    bool IsAnimating(const std::vector<std::string>& animations) const override;
    void SetVisible(bool isVisible) override;
    float GetAnimationLength(std::string_view name) const override;
    void SetAnimationCallback(std::string_view name, bool loop, Action callback) override;
    void SetMixAnimation(std::string_view name, bool loop, int trackIndex) override;
    void ClearMixAnimation(int trackIndex) override;
    void OnWake() override;

  private:
    float _speed = 1;
};
class AldrychMinionSkeletonAnimatorAdapter final : public SkeletonAnimatorAdapter {};

class SpriteAnimatorAdapter final : public AnimatorAdapter {
  public:
    static void Describe(Type<SpriteAnimatorAdapter>& t);
    Ref<SpriteAnimator> _animator;  // none: the one on its own object
    Ref<SpriteRenderer> myRenderer;

    void SetFacingRight(bool isFacingRight) override;
    void SetAttackAnimationSpeed(float ratio) override;
    // Also tells whoever waits for a moment of that name.
    void SetAnimation(std::string_view name, bool loop, std::string_view animEnd, bool loopAnimEnd) override;
    bool IsAnimating(const std::vector<std::string>& animations) const override;
    void SetVisible(bool isVisible) override;
    float GetAnimationLength(std::string_view name) const override;
    void SetAnimationCallback(std::string_view name, bool loop, Action callback) override;
    void SetMixAnimation(std::string_view, bool, int) override {}  // pictures have one track
    void ClearMixAnimation(int) override {}
    void OnWake() override;
};
