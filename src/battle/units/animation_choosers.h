// Which of a unit's animations serves for an idle moment, an attack or a skill: always the same, any of
// several, or each in turn; and the variant that faces up while the unit's target stands higher.
#pragma once
#include "battle/units/animated_unit.h"
#include "battle/units/animator.h"
#include "battle/units/clip_needs.h"
#include "data/names/animation_names.h"

// What they all share. `animations` numbers them from 1; 0 for a single one.
template <class Interface>
class AnimationChooser : public Component, public Interface, public IAsksForClips {
  public:
    static void Describe(Type<AnimationChooser>& t) {
        t.template Base<Component>();
        t.Field("owner", &AnimationChooser::owner);
    }
    Ref<AnimatedUnit> owner;  // none: the unit on its object or above

    // An owner that was set beforehand is kept; the search upwards only fills an empty one.
    void OnWake() override {
        if (!owner) owner = Object().template GetInParents<AnimatedUnit>();
    }

  protected:
    // Looks below its own object first and falls back on the owner's animator. A found one is
    // remembered, while a failed search is repeated with the next call, so an animator that
    // appears later is still picked up. Callers must be ready for null.
    IAnimator* Animator() const {
        if (!animator.Get()) animator = InterfaceRef<IAnimator>(Object().template GetInChildren<IAnimator>());
        return animator.Get() ? animator.Get() : owner ? owner->Animator() : nullptr;
    }
    // "attack_range", 2 is "attack_range_2", and "attack_range_2_90" while the target stands higher.
    static std::string_view NameOf(std::string_view name, int index, bool isUp);
    // Reads the facing anew with each call, so the same arguments can give another name once the
    // target stands higher or lower. Without an owner the plain name is used.
    std::string_view NameOf(std::string_view name, int index = 0) const {
        return NameOf(name, index, owner && owner->facesUp);
    }

  private:
    // Mutable because the const Animator() fills it on first use.
    mutable InterfaceRef<IAnimator> animator;
};

// ---- idle ----

class AIdleAnimator : public AnimationChooser<IIdleAnimator> {
  public:
    static void Describe(Type<AIdleAnimator>& t);
    std::string animationName;
    // A view into the field: it holds only as long as animationName is not changed.
    std::string_view AnimationName() const override { return animationName; }
    void Animate() override;
    void Stop() override {}
    void AskForClips(ClipNeeds& needs) const override { needs.Clip(AnimationName()); }
};
// Takes its clip from a constant instead of the animationName field, and follows the unit's
// facing.
class PlainIdleAnimator : public AIdleAnimator {
  public:
    std::string_view AnimationName() const override { return NameOf(Anim::IDLE0_NAME); }
    void AskForClips(ClipNeeds& needs) const override;
};
// Differs from its base in the name alone; playing and asking for both facings are inherited and
// go through AnimationName().
class NormalIdleAnimator final : public PlainIdleAnimator {
  public:
    std::string_view AnimationName() const override { return NameOf(Anim::IDLE_NAME); }
};
class IdleFlippableAnimator final : public AIdleAnimator {
  public:
    static void Describe(Type<IdleFlippableAnimator>& t);
    std::string idleName;
    void Animate() override;
    void AskForClips(ClipNeeds& needs) const override;
};

// ---- attacks and skills ----

template <class Interface>
class ActionAnimator : public AnimationChooser<Interface> {
  public:
    static void Describe(Type<ActionAnimator>& t) { t.template Base<AnimationChooser<Interface>>(); }
    // Queues no idle behind the action; subclasses that want one override this with Play(true).
    void Animate() override { Play(false); }
    float GetAnimationDuration() const override;
    void SubscribeAnimationEvent(Action callback) override;
    void UnsubscribeAnimationEvent(const Action& callback) override;
    void AskForClips(ClipNeeds& needs) const override;

  protected:
    // Plays AnimationName() once. With idlesAfterwards the clip of the owner's idle chooser
    // follows in a loop.
    void Play(bool idlesAfterwards);
    // All its variants, none of which faces up; empty when it has only one.
    virtual std::string_view NumberedName(int /*index*/) const { return {}; }
    // Has to agree with NumberedName(): a class that returns names there must give their number
    // here, since the loops run from 1 to Count().
    virtual int Count() const { return 0; }
    // Decides only whether AskForClips adds the upward clips. A class that returns false must also
    // keep AnimationName() from giving an upward name.
    virtual bool CanFaceUp() const { return true; }
};
class AMeleeAttackAnimator : public ActionAnimator<IMeleeAttackAnimator> {};
class ARangedAttackAnimator : public ActionAnimator<IRangedAttackAnimator> {};

class PlainMeleeAttackAnimator final : public AMeleeAttackAnimator {
  public:
    std::string_view AnimationName() const override { return NameOf(Anim::ATTACK_MELEE1_NAME); }
};
// Draws one of its numbered clips for each attack and ignores the facing altogether.
class RandomMeleeAttackAnimator final : public AMeleeAttackAnimator {
  public:
    static void Describe(Type<RandomMeleeAttackAnimator>& t);
    int animations = 1;
    // Names the clip drawn last, so it stays the same between two calls of Animate().
    std::string_view AnimationName() const override { return NumberedName(_currentAnimationIndex); }
    void Animate() override;

  protected:
    std::string_view NumberedName(int index) const override {
        return NameOf(Anim::ATTACK_MELEE_NAME, index, false);
    }
    int Count() const override { return animations; }
    bool CanFaceUp() const override { return false; }

  private:
    // Starts at 1, so that AnimationName() gives a numbered clip even before the first attack.
    int _currentAnimationIndex = 1;
};

// Goes back to idling by itself after the shot, unlike the chooser that takes its clips in turn.
class PlainRangedAttackAnimator : public ARangedAttackAnimator {
  public:
    std::string_view AnimationName() const override { return NameOf(Anim::ATTACK_RANGE1_NAME); }
    void Animate() override { Play(true); }
};
class GolemRangedAttackAnimator final : public PlainRangedAttackAnimator {
  public:
    std::string_view AnimationName() const override { return NameOf(Anim::ATTACK_RANGE_NAME); }
};
// Plays its numbered clips in order and starts again after the last. The played name follows the
// facing, whereas NumberedName() stays plain.
class RangedAttackSequentiallyAnimator final : public ARangedAttackAnimator {
  public:
    static void Describe(Type<RangedAttackSequentiallyAnimator>& t);
    int animations = 1;
    int CurrentAnimationIndex() const { return currentAnimationIndex; }
    std::string_view AnimationName() const override {
        return NameOf(Anim::ATTACK_RANGE_NAME, currentAnimationIndex);
    }
    void Animate() override;

  protected:
    std::string_view NumberedName(int index) const override {
        return NameOf(Anim::ATTACK_RANGE_NAME, index, false);
    }
    int Count() const override { return animations; }

  private:
    // 0 until the first Animate(), which moves it to 1; until then AnimationName() is the base
    // name without a number.
    int currentAnimationIndex = 0;
};

// Common ground of the skill choosers: a subclass supplies just the name, and the idle clip
// follows each skill.
class ASkillAnimator : public ActionAnimator<ISkillAnimator> {
  public:
    static void Describe(Type<ASkillAnimator>& t);
    bool hasFaceUp = true;  // there is a variant that faces up
    void Animate() override { Play(true); }

  protected:
    bool CanFaceUp() const override { return hasFaceUp; }
    // Without an upward variant the facing is left out, so that no clip is asked for which the
    // unit lacks. With one, a target that stands higher adds "_90".
    std::string_view SkillName(std::string_view name) const {
        return hasFaceUp ? NameOf(name) : NameOf(name, 0, false);
    }
};
class Skill0Animator final : public ASkillAnimator {
  public:
    std::string_view AnimationName() const override { return SkillName(Anim::SKILL0_NAME); }
};
class Skill1Animator final : public ASkillAnimator {
  public:
    std::string_view AnimationName() const override { return SkillName(Anim::SKILL1_NAME); }
};
class Skill2Animator final : public ASkillAnimator {
  public:
    std::string_view AnimationName() const override { return SkillName(Anim::SKILL2_NAME); }
};
