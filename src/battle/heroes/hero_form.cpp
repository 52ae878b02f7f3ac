// How a hero looks and sounds: his forms, his clips, and the second figure that draws his blows.
#include "battle/heroes/hero_form.h"

#include "battle/effects/dynamic_effect.h"
#include "battle/heroes/base_hero.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "engine/animation/puppet.h"
#include "engine/physics/overlap.h"
#include "player/base_user.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(HeroForm);

void HeroForm::Describe(Type<HeroForm>& t) {
    t.Base<Component>();
    t.Field("prefix", &HeroForm::prefix);
    t.Field("meleeAnimations", &HeroForm::meleeAnimations);
    t.Field("rangeAnimations", &HeroForm::rangeAnimations);
    t.Field("moveAnimation", &HeroForm::moveAnimation);
    t.Field("overlay", &HeroForm::overlay);
    t.Field("skeleton", &HeroForm::skeleton);
    t.Field("skins", &HeroForm::skins);
    t.Field("bar", &HeroForm::bar);
    t.Field("effectOffset", &HeroForm::effectOffset);
    t.Field("headEffectOffset", &HeroForm::headEffectOffset);
    t.Field("bodyOffset", &HeroForm::bodyOffset);
    t.Field("bodyRadius", &HeroForm::bodyRadius);
    t.Field("flies", &HeroForm::flies);
}

// Puts the form's prefix before a clip name: "bear_" and "idle" make "bear_idle". The joined name
// is stored in names because the caller gets a view, which would dangle if it pointed at a
// temporary. Without a prefix the caller's own view comes back and lives no longer than its
// string.
std::string_view HeroForm::ClipName(std::string_view plainName) const {
    if (prefix.empty()) return plainName;
    auto found = names.find(plainName);
    if (found == names.end()) found = names.emplace(plainName, prefix + std::string(plainName)).first;
    return found->second;
}

// ---- forms ----

void BaseHero::InitSkin() {
    if (heroSkinComponent) heroSkinComponent->SetId(BaseUser::Instance().Accessories.GetSkinIdCurrent(id));
}

// Copies the hero's starting look into his first HeroForm, so that SetForm can bring it back like
// any other form. It has to run before the first change of form, or the changed look would be kept
// instead.
void BaseHero::KeepFirstForm() {
    currentForm = Get<HeroForm>();
    HeroForm& first = *currentForm;
    first.skeleton = myAnimSkeleton->SkeletonName();
    first.skins = heroSkinComponent ? heroSkinComponent->skins : std::vector{myAnimSkeleton->Skin()};
    first.bar = healthBar->Object().Parent()->Position();
    first.effectOffset = effectOffset, first.headEffectOffset = headEffectOffset;
    first.bodyOffset = Get<CircleArea>()->offset, first.bodyRadius = Get<CircleArea>()->radius;
}

void BaseHero::SetForm(int index) {
    std::vector<HeroForm*> forms;
    Object().ForEach<HeroForm>([&](HeroForm& found) { forms.push_back(&found); }, true);
    // Forms are numbered in the order ForEach finds them, the same order AskForClips counts in. An
    // index past the end throws.
    currentForm = forms.at(static_cast<size_t>(index));
    formIndex = index;
    myAnimSkeleton->SetFigure(currentForm->skeleton, BySkin(currentForm->skins));
    healthBar->Object().Parent()->SetPosition(currentForm->bar);
    effectOffset = currentForm->effectOffset, headEffectOffset = currentForm->headEffectOffset;
    // Effects already on him are placed again, which must follow the new offsets above.
    ForEachEffect<DynamicEffect>([](DynamicEffect& effect) { effect.SetEffectPoint(); });
    CircleArea& body = *Get<CircleArea>();
    body.offset = currentForm->bodyOffset, body.radius = currentForm->bodyRadius;
    // Both kinds are erased before one is added, so he is never ground and flying at once and
    // repeated changes leave no duplicates. His other types stay.
    std::erase(myType, UnitType::FLY), std::erase(myType, UnitType::GROUND);
    myType.push_back(currentForm->flies ? UnitType::FLY : UnitType::GROUND);
    ShowOverlay();
}

// The overlay loops on track 1, above the main clip on track 0. A dead hero or a form without an
// overlay has that track cleared, so nothing stays from the form before.
void BaseHero::ShowOverlay() {
    constexpr int kTrack = 1;
    if (isDead || Form().overlay.empty()) return myAnimSkeleton->Clear(kTrack);
    animationModule->SetAnimation(ClipName(Form().overlay), true, {}, kTrack);
}

// ---- clips ----

std::string_view BaseHero::ChooseClip(AnimationType type) {
    if (type == AnimationType::MELEE_ATTACK)
        return ClipName(GetRandomAnimationName(currentForm->meleeAnimations));
    if (type == AnimationType::RANGE_ATTACK)
        return ClipName(GetRandomAnimationName(currentForm->rangeAnimations));
    if (type == AnimationType::MOVE) return ClipName(isLongMove ? longMoveWay : currentForm->moveAnimation);
    return ClipName(CommonAnimationName(type));
}

std::string_view BaseHero::GetRandomAnimationName(const std::vector<std::string>& names) {
    const int count = static_cast<int>(names.size());
    // A single name uses no roll, so battleDice moves on just when there is a choice. An empty
    // list throws at index 0.
    return names.at(static_cast<size_t>(count > 1 ? RandomUtils::Range(0, count, battleDice) : 0));
}

// The second figure joins in for clips listed in fxAnimations, so a hero with such a list needs
// skeletonAnimationFx. It is started after the main clip, because HandleAnimationStarted sends it
// back to idle and would otherwise cut the blow short.
void BaseHero::PlayClip(std::string_view name, bool loop, std::string_view addIdle, float timeScale) {
    animationModule->SetAnimation(name, loop, addIdle, 0, {}, timeScale);
    if (std::find(fxAnimations.begin(), fxAnimations.end(), name) != fxAnimations.end())
        skeletonAnimationFx->Play(name, loop).timeScale = timeScale;
}

void BaseHero::PlayIdleAnim() { PlayClip(ChooseClip(AnimationType::IDLE), true); }

void BaseHero::HandleAnimationStarted(int track, std::string_view) {
    // An overlay starting on track 1 must not break the skill being played on track 0.
    if (track != 0) return;
    if (skeletonAnimationFx) skeletonAnimationFx->Play(IDLE_NAME, true);
    skillModule->ForEachSkill([](BaseSkillHero& skill) { skill.Break(); });
}

void BaseHero::SetAnimationSpeed(float speed) {
    BaseUnit::SetAnimationSpeed(speed);
    if (skeletonAnimationFx) skeletonAnimationFx->timeScale = speed;
}

void BaseHero::SetFacingRight(bool facesRight) {
    isFacingRight = facesRight;
    const Vec2 size = flipGo->Scale();
    // The sign is set from the absolute width, so asking for the same side twice does not turn him
    // back: a width of -1.2 becomes 1.2 facing right and -1.2 facing left.
    const Vec2 scale{facesRight ? std::abs(size.x) : -std::abs(size.x), size.y};
    flipGo->SetScale(scale);
    if (skeletonAnimationFx) skeletonAnimationFx->Object().SetScale(scale);
}

// Lists the looks and clips his forms can call for, under the same index SetForm uses. A clip
// newly played by ChooseClip or PlayClip should be asked for here as well.
void BaseHero::AskForClips(ClipNeeds& needs) const {
    int index = 0;
    Object().ForEach<HeroForm>(
        [&](const HeroForm& each) {
            const auto* own = Get<HeroSkinComponent>();
            // The first form takes its skins from HeroSkinComponent, since its own list is filled
            // by KeepFirstForm. Without that component, a list of one empty name still makes the
            // loop ask for one look.
            const std::vector<std::string> skins = index > 0 ? each.skins
                                                   : own     ? own->skins
                                                             : std::vector<std::string>(1);
            for (const std::string& skin : skins)
                needs.looks.push_back({each.skeleton, skin, each.prefix, index});
            for (const std::string& clip : each.meleeAnimations) needs.Clip(clip, ATTACK_MELEE_NAME, index);
            // Ranged clips are wanted just for a hero with a shooting circle.
            if (Get<BaseHeroAttackModule>()->shootingCircle)
                for (const std::string& clip : each.rangeAnimations)
                    needs.Clip(clip, ATTACK_RANGE_NAME, index);
            needs.Clip(each.moveAnimation, {}, index);
            if (!each.overlay.empty()) needs.Clip(each.overlay, {}, index);
            ++index;
        },
        true);
    needs.Clip(IDLE_NAME);
    needs.Clip(DIE_NAME);
    for (const std::string& clip : {longMoveStart, longMoveEnd})
        if (!clip.empty()) needs.Clip(clip, {}, 0);
    if (limitMoveFast > 0) needs.Clip(longMoveWay);
    for (const std::string& clip : fxAnimations) needs.ClipOf(skeletonAnimationFx.Get(), clip);
}
