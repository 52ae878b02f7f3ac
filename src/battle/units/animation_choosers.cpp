/*
 * Turns a unit's wish to idle, attack or use a skill into the name of a clip and hands that name
 * to the unit's animator. AnimationName() gives the clip for the present moment and Animate()
 * plays it, while the remaining methods go over the variants to measure them, listen to them or
 * announce them. Choosers with several clips move their index in Animate() before playing, so the
 * index then stays the same until the next call. Finished names live in one shared table, which
 * lets plain views of them be passed around.
 */
#include "battle/units/animation_choosers.h"

#include "data/formulas/random_utils.h"

REGISTER_COMPONENT(PlainIdleAnimator);
REGISTER_COMPONENT(NormalIdleAnimator);
REGISTER_COMPONENT(IdleFlippableAnimator);
REGISTER_COMPONENT(PlainMeleeAttackAnimator);
REGISTER_COMPONENT(RandomMeleeAttackAnimator);
REGISTER_COMPONENT(PlainRangedAttackAnimator);
REGISTER_COMPONENT(GolemRangedAttackAnimator);
REGISTER_COMPONENT(RangedAttackSequentiallyAnimator);
REGISTER_COMPONENT(Skill0Animator);
REGISTER_COMPONENT(Skill1Animator);
REGISTER_COMPONENT(Skill2Animator);

// Each name is put together once.
static std::string_view MakeName(std::string_view name, int index, bool isUp) {
    // Nodes of a map stay in place when it grows and nothing is erased here, so a returned view
    // stays valid. The key holds only a view of the base name, whose text must live as long as the
    // table: a constant, or a name made here earlier.
    static std::map<std::tuple<std::string_view, int, bool>, std::string> names;
    std::string& made = names[{name, index, isUp}];
    if (made.empty()) {
        made = name;
        // Index 0 adds no number: 3 facing up appends "_3_90", 0 facing up just "_90".
        if (index > 0) made += "_" + std::to_string(index);
        if (isUp) made += "_90";
    }
    return made;
}

template <class Interface>
std::string_view AnimationChooser<Interface>::NameOf(std::string_view name, int index, bool isUp) {
    return MakeName(name, index, isUp);
}

// ---- idle ----

void AIdleAnimator::Describe(Type<AIdleAnimator>& t) {
    t.Base<AnimationChooser<IIdleAnimator>>();
    t.Field("AnimationName", &AIdleAnimator::animationName);
}

void AIdleAnimator::Animate() {
    // The name comes from a virtual call, so a subclass can change the clip by overriding
    // AnimationName() alone.
    if (IAnimator* animator = Animator()) animator->SetAnimation(AnimationName(), true);
}

void PlainIdleAnimator::AskForClips(ClipNeeds& needs) const {
    // Both variants are needed, for which one plays depends on the facing at that later moment.
    for (bool isUp : {false, true}) needs.Clip(NameOf(AnimationName(), 0, isUp));
}

void IdleFlippableAnimator::Describe(Type<IdleFlippableAnimator>& t) {
    t.Base<AIdleAnimator>();
    t.Field("idleName", &IdleFlippableAnimator::idleName);
}

void IdleFlippableAnimator::Animate() {
    // A given idleName is played as it stands, whichever way the unit faces.
    if (IAnimator* animator = Animator())
        animator->SetAnimation(idleName.empty() ? NameOf(Anim::IDLE0_NAME) : idleName, true);
}

void IdleFlippableAnimator::AskForClips(ClipNeeds& needs) const {
    for (bool isUp : {false, true})
        needs.Clip(idleName.empty() ? NameOf(Anim::IDLE0_NAME, 0, isUp) : idleName);
}

// ---- attacks and skills ----

template <class Interface>
void ActionAnimator<Interface>::Play(bool idlesAfterwards) {
    IAnimator* animator = this->Animator();
    if (!animator) return Log::Error("animator is null: " + this->Object().name);
    // Without an owner or an idle chooser the action plays with nothing queued behind it.
    IIdleAnimator* idle = idlesAfterwards && this->owner ? this->owner->IdleAnimator() : nullptr;
    animator->SetAnimation(this->AnimationName(), false, idle ? idle->AnimationName() : std::string_view(),
                           idle != nullptr);
}

template <class Interface>
float ActionAnimator<Interface>::GetAnimationDuration() const {
    IAnimator* animator = this->Animator();
    if (!animator) return 0;
    // An empty NumberedName(1) marks a chooser with a single clip. Otherwise the longest variant
    // counts, whichever is played: lengths 0.8 and 1.1 give 1.1.
    if (NumberedName(1).empty()) return animator->GetAnimationLength(this->AnimationName());
    float longest = 0;
    for (int i = 1; i <= Count(); ++i)
        longest = std::max(longest, animator->GetAnimationLength(NumberedName(i)));
    return longest;
}

template <class Interface>
void ActionAnimator<Interface>::SubscribeAnimationEvent(Action callback) {
    IAnimator* animator = this->Animator();
    if (!animator) return;
    // With a single clip Count() is 0 and the loop below does nothing. With several, the callback
    // waits under each number, so it is in place whichever variant comes next.
    if (NumberedName(1).empty()) animator->SubscribeAnimationEvent(callback, this->AnimationName());
    for (int i = 1; i <= Count(); ++i) animator->SubscribeAnimationEvent(callback, NumberedName(i));
}

template <class Interface>
void ActionAnimator<Interface>::UnsubscribeAnimationEvent(const Action& callback) {
    IAnimator* animator = this->Animator();
    if (!animator) return;
    // Has to walk the same names as SubscribeAnimationEvent, or a callback would stay behind.
    if (NumberedName(1).empty()) animator->UnsubscribeAnimationEvent(callback, this->AnimationName());
    for (int i = 1; i <= Count(); ++i) animator->UnsubscribeAnimationEvent(callback, NumberedName(i));
}

template <class Interface>
void ActionAnimator<Interface>::AskForClips(ClipNeeds& needs) const {
    // The floor of 1 gives a chooser with a single clip its one pass.
    for (int i = 1; i <= std::max(Count(), 1); ++i) {
        const std::string_view plain = Count() > 0 ? NumberedName(i) : this->AnimationName();
        for (bool isUp : {false, CanFaceUp()}) {
            const std::string_view clip = MakeName(plain, 0, isUp);
            // Interface is fixed for each instantiation, so exactly one of these three conditions
            // holds.
            if (std::is_same_v<Interface, IMeleeAttackAnimator>) needs.Blow(clip);
            if (std::is_same_v<Interface, IRangedAttackAnimator>) needs.Shot(clip);
            if (std::is_same_v<Interface, ISkillAnimator>) needs.Clip(clip, plain);
        }
    }
}

// The template bodies stand in this source file, so each interface in use has to be instantiated
// here or linking fails.
template class AnimationChooser<IIdleAnimator>;
template class AnimationChooser<IMeleeAttackAnimator>;
template class AnimationChooser<IRangedAttackAnimator>;
template class AnimationChooser<ISkillAnimator>;
template class ActionAnimator<IMeleeAttackAnimator>;
template class ActionAnimator<IRangedAttackAnimator>;
template class ActionAnimator<ISkillAnimator>;

void RandomMeleeAttackAnimator::Describe(Type<RandomMeleeAttackAnimator>& t) {
    t.Base<AMeleeAttackAnimator>();
    t.Field("animations", &RandomMeleeAttackAnimator::animations);
}

void RandomMeleeAttackAnimator::Animate() {
    // Drawn before Play(), which reads the index through AnimationName().
    _currentAnimationIndex = RandomUtils::Range(1, animations + 1, battleDice);
    Play(false);
}

void RangedAttackSequentiallyAnimator::Describe(Type<RangedAttackSequentiallyAnimator>& t) {
    t.Base<ARangedAttackAnimator>();
    t.Field("animations", &RangedAttackSequentiallyAnimator::animations);
}

void RangedAttackSequentiallyAnimator::Animate() {
    // With 3 animations the index runs 0, 1, 2, 3, 1: the 0 is only the state before the first
    // attack.
    currentAnimationIndex = currentAnimationIndex == animations ? 1 : currentAnimationIndex + 1;
    Play(false);
}

void ASkillAnimator::Describe(Type<ASkillAnimator>& t) {
    t.Base<ActionAnimator<ISkillAnimator>>();
    t.Field("hasFaceUp", &ASkillAnimator::hasFaceUp);
}
