// What a unit looks like while it acts: the clip that its figure plays, how fast, which way it faces, and
// whether one sees it at all. Clips are asked for by their names, and their events, such as the moment when a
// blow lands, come back by name too.
//
//     SetAnimation("attack_melee_1", false, "idle", true);  a blow, and then it stands there
//     SubscribeAnimationEvent({this, &BaseUnit::Attack}, "attack_melee_1");  and that is when it lands
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/object.h"

class IAnimator;
class IIdleAnimator;
class IMeleeAttackAnimator;
class Puppet;
class SpriteAnimator;
class SpriteRenderer;

// Another component that serves as a T; none once it is gone.
template <class T>
class InterfaceRef {
  public:
    InterfaceRef() = default;
    explicit InterfaceRef(T* found) : component(dynamic_cast<Component*>(found)), face(found) {}
    T* Get() const { return component ? face : nullptr; }

  private:
    Ref<Component> component;
    T* face = nullptr;
};

// A unit whose attack animation follows its attack speed.
class IUpdateAttackAnimationSpeed {
  public:
    virtual void UpdateAttackAnimationSpeed() = 0;
};

class AnimatedUnit : public Component {
  public:
    static void Describe(Type<AnimatedUnit>& t);

    // ---- who draws it: a figure, or an animated picture; those who only think have neither ----
    Ref<Puppet> myAnimSkeleton;
    Ref<SpriteAnimator> myAnim;
    Ref<SpriteRenderer> myRenderer;
    IAnimator* Animator() const;  // none when it is not drawn
    IIdleAnimator* IdleAnimator() const;
    IMeleeAttackAnimator* MeleeAttackAnimator() const;

    // ---- clips ----
    virtual void SetAnimation(std::string_view name, bool loop, std::string_view animEnd = {},
                              bool loopAnimEnd = false);
    void SetAnimationCallback(std::string_view name, bool loop, Action callback);
    // Nothing else may be played until it has ended.
    void SetForceAnimationCallback(std::string_view name, bool loop, Action callback);
    void SetMixAnimation(std::string_view name, bool loop, int trackIndex);
    void ClearMixAnimation(int trackIndex);
    virtual void PlayIdleAnim();
    bool IsAnimating(const std::vector<std::string>& names) const;
    float GetAnimationLength(std::string_view name) const;

    // ---- their events ----
    std::function<void(std::string_view)> onTriggerAnimation;  // told each of them
    std::function<void(std::string_view)> onStartAnimation;    // and the name of each clip that begins
    void SubscribeAnimationEvent(Action callback, std::string_view eventName);
    void UnsubscribeAnimationEvent(const Action& callback, std::string_view eventName);
    void CallbackAnimationEvent(std::string_view eventName);
    // The same for the second table of its animator.
    void SubscribePlayAnimationCallbackEvent(Action callback, std::string_view eventName);
    void UnsubscribePlayAnimationCallbackEvent(const Action& callback, std::string_view eventName);
    void CallbackPlayAnimationEvent(std::string_view eventName);

    // ---- which way, how fast, and whether at all ----
    bool facesUp = false;  // its target stands higher on the screen: the "_90" animations
    virtual void SetFacingRight(bool isFacingRight);
    virtual bool IsFacingRight() const { return isFacingRight; }
    virtual void TurnTowards(float positionX);  // towards that point
    float AttackAnimationSpeed = 1;
    float MoveAnimationSpeed = 1;
    float AttackAnimationSpeedTimeScale = 1;
    virtual void SetAnimationSpeed(float speed);
    float GetAnimationSpeed() const;
    void SetAttackAnimationSpeed(float ratio);
    bool IsVisible() const { return isVisible; }
    void SetVisible(bool visible);

    void OnDestroy() override;

  protected:
    // With each life: nothing is known of the last one's animators, and nothing is forced any more.
    void BeginAnimation();

    bool isFacingRight = false;

  private:
    // A component of this unit, looked for once in a life.
    template <class T>
    struct Part {
        InterfaceRef<T> ref;
        bool isKnown = false;
    };
    template <class T>
    T* Find(Part<T>& part) const;
    void HandleAnimationEvent(std::string_view name);
    void EndForcedAnimation();

    bool isVisible = true;
    bool isAnimationForced = false;
    Action forcedAnimationEnd;
    mutable Part<IAnimator> _animator;
    mutable Part<IIdleAnimator> _idleAnimator;
    mutable Part<IMeleeAttackAnimator> _meleeAttackAnimator;

  public:
    // ---- nobody calls these at present ----
    void SetSkeletonAnim(std::string_view name, bool loop, std::string_view animEnd = {},
                         bool loopAnimEnd = false);
    virtual void PlayMeleeAttackAnim();
    bool IsSkeletonName(const std::vector<std::string>& names) const;
};
