/*
 * Runs a hero's skill button from the press to the next cast. OnPressed either orders the skill at
 * once or opens a pick, which ends when a target comes, the screen changes state or another button
 * is pressed. An order costs nothing yet: SpendCharge takes the charge when the cast starts, books
 * BecomeReady and starts the cover. SkillCooldown only draws that wait; whether the button may be
 * used is decided by isAvailable and the state of the hero.
 */
#include "battle/ui/skill_button.h"

#include "battle/effects/control_effects.h"
#include "battle/flow/game_play_utils.h"
#include "battle/heroes/base_hero.h"
#include "battle/ui/ui_manager.h"
#include "data/build_settings.h"
#include "data/text/wording.h"
#include "engine/canvas/touch_delay.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/scene/global_function.h"
#include "framework/sound/outcome_sound.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(SkillButton);
REGISTER_COMPONENT(SkillCooldown);

// kShort is the length of a cover that only has to vanish, and also the longest wait that shows no
// number.
static constexpr float kFlash = 0.333f, kShort = 0.2f;       // seconds
// Frame compares the cover with kHasNone to decide whether the seconds show, so the two shades
// must stay apart.
static constexpr float kHasCharges = 0.4f, kHasNone = 0.7f;  // how dark the cover is

// ---- the cover ----

void SkillCooldown::Describe(Type<SkillCooldown>& t) {
    t.Base<Component>();
    t.Field("img", &SkillCooldown::img);
    t.Field("cooldownLb", &SkillCooldown::cooldownLb);
    t.Field("seconds", &SkillCooldown::seconds);
}

// Waits leads to Flashes and then to Rest. The call of Frame at the end draws the new cover at
// once; a time of 0 goes straight to the flash.
void SkillCooldown::PlayCooldownAnimation(float time, float alpha, float from) {
    phase = Phase::Waits;
    start = World::Instance().GameTime();
    duration = time;
    fillStart = from;
    img->color = {0, 0, 0, alpha};
    img->Object().SetSize(cooldownSize);
    Frame();
}

void SkillCooldown::PlayCooldownAnimationNotRevive() {
    // No time ends this phase; only the next PlayCooldownAnimation does.
    phase = Phase::Stays;
    img->color = {0, 0, 0, kHasNone};
    img->Object().SetSize(cooldownSize);
    img->fill = 1;
}

float SkillCooldown::GetFillAmountCurrent() const {
    if (phase == Phase::Stays) return 1;
    if (phase != Phase::Waits || duration <= 0) return 0;
    // From a full start, 4 of 10 seconds passed leave 0.6; from a start of 0.5 they leave 0.3.
    return fillStart * Clamp01(1 - static_cast<float>(World::Instance().GameTime() - start) / duration);
}

void SkillCooldown::UpdateSkillCooldown(float time) {
    cooldownLb->SetText(GlobalFunction::Format("{0:0.00}", {time}));
}

void SkillCooldown::Frame() {
    const float passed = static_cast<float>(World::Instance().GameTime() - start);
    if (phase == Phase::Waits && passed >= duration) {
        phase = Phase::Flashes;
        img->Object().SetSize(cooldownFinishSize);
        if (BuildSettings::Instance().IsTest) UpdateSkillCooldown(duration);
    }
    if (phase == Phase::Waits) {
        img->fill = GetFillAmountCurrent();
        if (BuildSettings::Instance().IsTest) UpdateSkillCooldown(duration - passed);
    } else if (phase == Phase::Flashes) {
        img->fill = 1;
        // Half of kFlash after the wait the white is at 0.5; at 0 it can no longer be seen and the
        // phase ends.
        img->color = {1, 1, 1, Clamp01(1 - (passed - duration) / kFlash)};
        if (img->color.a <= 0) phase = Phase::Rest;
    }
    // The number stands on a dark cover only: with charges left one need not wait.
    const bool isCounting = phase == Phase::Waits && img->color.a >= kHasNone && duration > kShort;
    // Rounded up: 2.3 seconds left show as 3, and the last number is 1, not 0.
    const int left = isCounting ? static_cast<int>(std::ceil(duration - passed)) : 0;
    seconds->Object().SetActive(left > 0);
    // The text is set only when the whole second changes, not in each frame.
    if (left > 0 && left != shownSeconds) seconds->SetText(Wording::Number(shownSeconds = left));
}

// ---- the button ----

void SkillButton::Describe(Type<SkillButton>& t) {
    t.Base<Component>();
    t.Field("stackLb", &SkillButton::stackLb);
    t.Field("myImage", &SkillButton::myImage);
    t.Field("lockGo", &SkillButton::lockGo);
    t.Field("selectedGo", &SkillButton::selectedGo);
    t.Field("skillCooldown", &SkillButton::skillCooldown);
    t.Field("cooldownLb", &SkillButton::cooldownLb);
    t.Action("OnPressed", &SkillButton::OnPressed);
}

void SkillButton::OnWake() { OnButtonPressed += {this, &SkillButton::HandleOtherPressed}; }
void SkillButton::OnDestroy() {
    // The signal is static and outlives the button, so it must not keep a handler of a destroyed
    // one.
    OnButtonPressed -= {this, &SkillButton::HandleOtherPressed};
    StopListening();
}

BaseHero* SkillButton::HeroControl() const { return hero.Get(); }

void SkillButton::SetData(BaseHero* owner, const SkillButtonData& skill) {
    isSelected = false;
    isAvailable = true;
    hero = owner;
    data = skill;
    if (hero) myImage->sprite = Sprite::Find(PathUtils::HeroSkillIcon(hero->id, 0));
    // A new hero or skill starts with all charges.
    stackCurrent = data.stack;
    isFastCooldown = data.stack > 1;
    SetCooldown(data.cooldown);
}

void SkillButton::SetCooldown(float wait) {
    cooldown = wait;
    cooldownLb->SetText(BuildSettings::Instance().IsTest ? GlobalFunction::Format("{0:0.00}", {wait}) : "");
}

// Needs the data from SetData. Where the charges are full, UpdateStackUI writes their number and
// starts no cover.
void SkillButton::Init() {
    stackLb->Object().Parent()->SetActive(data.stack > 1);
    myImage->isGrey = false;
    isAvailable = true;
    UpdateStackUI(data.cooldown);
}

void SkillButton::UpdateStackUI(float wait, float fill) {
    stackLb->SetText(Wording::Number(static_cast<int>(stackCurrent)));
    // With 1 of 3 charges left the cover is light and has no number; with 0 it is dark and counts
    // the seconds.
    if (stackCurrent < data.stack)
        skillCooldown->PlayCooldownAnimation(wait, stackCurrent > 0 ? kHasCharges : kHasNone, fill);
}

// ---- a cast: at once, or where the next touch says ----

bool SkillButton::CanCast() const { return hero && !hero->isSilent && !hero->isStunned; }

void SkillButton::OnPressed() {
    if (!isAvailable || !CanCast()) return OutcomeSound::Refused();
    const BaseHeroSkillModule& skills = *hero->skillModule;
    const BaseSkillHero* skill = skills.OrderedSkill();
    // A skill that needs no place is ordered where the hero stands, without a pick.
    if (skills.canCast && skill && !skill->needsPlace) {
        SoundManager::Instance().PlayUISound(UI_SOUND::SKILL_SELECT);
        hero->OrderSkill(hero->Position(), nullptr);
        return EventManager::OnHeroSkillUsed(hero->id);
    }
    TouchDelay::BeginForToggled();
    UIManager& screen = *UIManager::Instance();
    if (isSelected) {
        const bool isUnderWay = isOrdered;
        // Stops listening before the state changes, or HandleUIStateChanged would answer the
        // change made here.
        Close();
        if (isUnderWay) UpdateCancelSkill();
        screen.SetMyUIState(UI_STATE::FREE);
        return hero->CancelSelectSkillHero();
    }
    screen.CloseCurrentUI(false);
    if (!skills.canCast) return;
    SoundManager::Instance().PlayUISound(UI_SOUND::SKILL_SELECT);
    Open();
    // Tells the other buttons to drop a pick of their own; HandleOtherPressed skips the sender.
    OnButtonPressed(this);
}

void SkillButton::Open() {
    UIManager& screen = *UIManager::Instance();
    screen.DeselectUnit();
    isOrdered = false;
    isSelected = true;
    screen.SetMyUIState(UI_STATE::TARGET);
    // Not before: the change of state closes whoever aims.
    EventManager::TargetDone += {this, &SkillButton::HandleTargetDone};
    EventManager::UIStateChanged += {this, &SkillButton::HandleUIStateChanged};
    hero->SelectSkillHero();
    OnSelected(hero->skillModule->OrderedSkill());
}

void SkillButton::StopListening() {
    EventManager::TargetDone -= {this, &SkillButton::HandleTargetDone};
    EventManager::UIStateChanged -= {this, &SkillButton::HandleUIStateChanged};
}

// Ends the pick for this button only. The state of the screen, the hero's selection and isOrdered
// are left to the caller.
void SkillButton::Close() {
    isSelected = false;
    StopListening();
}

void SkillButton::TryDeselect() {
    if (CheckIsSelect()) OnPressed();
}

void SkillButton::HandleTargetDone(Vec2 point, bool isSuccess, BaseUnit* target) {
    // A touch that failed leaves the pick open for another one.
    if (!isSuccess || !isAvailable || !hero) return;
    // One order for each pick: later touches must not move it. isSelected stays true, so that a
    // second press can still call the order off.
    StopListening();
    isOrdered = true;
    hero->OrderSkill(point, target);  // who is stunned remembers it
    EventManager::OnHeroSkillUsed(hero->id);
}

void SkillButton::HandleUIStateChanged() {
    // Once the order is given, a change of the screen must not take it back.
    if (!isSelected || isOrdered) return;
    Close();
    hero->CancelSelectSkillHero();
}

void SkillButton::HandleOtherPressed(SkillButton* button) {
    if (button != this && isSelected && !isOrdered) Close();
}

// Calls off an order already given. No charge has to be returned, as SpendCharge runs only when
// the cast starts.
void SkillButton::UpdateCancelSkill() {
    Close();
    isOrdered = false;
    if (hero) hero->CancelSkill();
    isFastCooldown = false;
    UIManager::Instance()->SetMyUIState(UI_STATE::FREE);
    PostEvent(this, EventID::UpdateUseSkillComplete);
}

// ---- the wait for the next one ----

float SkillButton::TimeToNextCharge(float wait) const {
    // If the charges last changed at 100 and `wait` is 8, this gives 5 at 103 and 0 from 108 on.
    return std::clamp(static_cast<float>(timeStackCurrent + wait - World::Instance().GameTime()), 0.0f, wait);
}

// Take 3 charges, a cooldown of 12 and a timeStack of 2. The first two casts wait 2 seconds each.
// If the third comes 5 seconds after the first, it waits 12 - 5 = 7, until a charge is back.
void SkillButton::SpendCharge() {
    if (isOrdered) Close();
    isOrdered = false;
    isAvailable = false;
    const float charges = stackCurrent;
    float wait = data.cooldown;
    // Without this, a SelectAgain left by an earlier charge would also run after the last one.
    CooldownComplete = {};
    if (charges > 1) {
        wait = data.timeStack;
        isFastCooldown = true;
        if (!AutoCast::IsAutoPlay) CooldownComplete = {this, &SkillButton::SelectAgain};
    }
    if (data.stack > 1) {
        // A cast below full leaves timeStackCurrent alone, so the time already waited for the next
        // charge still counts.
        if (charges >= data.stack) {
            timeStackCurrent = World::Instance().GameTime();
            TimerService::Instance().InvokeRepeating(this, &SkillButton::AddStack, data.cooldown,
                                                     data.cooldown);
        }
        // The last charge waits for the next one to come back, not for a whole cooldown.
        if (wait > data.timeStack) wait = TimeToNextCharge(wait);
    }
    // A skill with a single charge has no AddStack, so a later cast can start from 0; the limit
    // keeps the count from going below that.
    stackCurrent = std::max(charges - 1, 0.0f);
    if (stackCurrent == 0) isFastCooldown = false;
    SetCooldown(wait);
    UpdateStackUI(wait);
    // The end of an earlier wait must not cut this one short.
    TimerService::Instance().CancelInvoke(this, &SkillButton::BecomeReady);
    TimerService::Instance().Invoke(this, &SkillButton::BecomeReady, wait);
    if (stackCurrent == 0) {
        myImage->isGrey = true;
        hero->OnChargesSpent();
    }
    PostEvent(this, EventID::UpdateUseSkillComplete);
}

void SkillButton::AddStack() {
    // The limit makes a tick at full charges add nothing.
    stackCurrent = std::min(stackCurrent + 1, data.stack);
    UpdateStackUI(data.cooldown);
    timeStackCurrent = World::Instance().GameTime();
}

void SkillButton::BecomeReady() {
    // Set before CooldownComplete is called, because SelectAgain does nothing for a button that is
    // not available.
    isAvailable = true;
    myImage->isGrey = false;
    if (CooldownComplete) CooldownComplete();
}

// With charges left the next target can be touched at once.
void SkillButton::SelectAgain() {
    UIManager& screen = *UIManager::Instance();
    if (isAvailable && hero && hero->CheckCanAutoSelectSkill()) {
        if (isSelected) {
            Close();
            screen.SetMyUIState(UI_STATE::FREE);
        } else {
            screen.CloseCurrentUI(false);
            Open();
            OnButtonPressed(this);
        }
    }
    // The short wait between two casts is over, so the cover now shows the refill: with a cooldown
    // of 12 and 2 seconds gone it runs for 10.
    UpdateStackUI(TimeToNextCharge(data.cooldown));
}

// `wait` is the new time left, not the part to take off, and `fill` is where the cover starts.
void SkillButton::ShortenCooldown(float wait, float fill) {
    // He can cast already, so only the cover is left to run out.
    if (isAvailable) {
        TimerService::Instance().CancelInvoke(this, &SkillButton::BecomeReady);
        return skillCooldown->PlayCooldownAnimation(kShort, kHasCharges, fill);
    }
    UpdateStackUI(wait, fill);
    TimerService::Instance().Invoke(this, &SkillButton::BecomeReady, wait);
}

// ---- what happens to the hero ----

void SkillButton::ShowAbsence(float timeRevive) {
    if (!IsActive() || !hero) return;
    stackCurrent = data.stack;
    // The end of an absence must not open a pick by itself.
    CooldownComplete = {};
    isAvailable = timeRevive <= 0;
    myImage->isGrey = timeRevive > 0;
    TimerService::Instance().CancelInvoke(this, &SkillButton::BecomeReady);
    if (timeRevive > 0) {
        TimerService::Instance().CancelInvoke(this, &SkillButton::AddStack);
        // The charges were just filled, so this only writes their number; the cover is started
        // below.
        UpdateStackUI(0);
        TimerService::Instance().Invoke(this, &SkillButton::BecomeReady, timeRevive);
        skillCooldown->PlayCooldownAnimation(timeRevive, kHasNone, 1);
    } else {
        // Starts from what is covered now, which is 1 after ShowLastAbsence, so the cover does not
        // jump.
        skillCooldown->PlayCooldownAnimation(kShort, kHasNone, skillCooldown->GetFillAmountCurrent());
    }
    ClosePick();
}

void SkillButton::ShowLastAbsence() {
    // Takes away all timers of this button, so neither BecomeReady nor AddStack can wake it later.
    TimerService::Instance().CancelInvoke(this);
    isAvailable = false;
    stackCurrent = data.stack;
    myImage->isGrey = true;
    skillCooldown->PlayCooldownAnimationNotRevive();
    ClosePick();
}

void SkillButton::ClosePick() {
    if (!isSelected) return;
    // An order under way must be called off at the hero too; a mere pick only has to free the
    // screen.
    if (isOrdered) return UpdateCancelSkill();
    Close();
    UIManager::Instance()->SetMyUIState(UI_STATE::FREE);
}

const Sprite* SkillButton::SignOfHold(const BaseHero& hero) {
    // A stun goes before a silence when he has both. Ask only for a hero held by one of them:
    // anyone not stunned gets the sign of silence.
    if (!hero.isStunned) return Sprite::Find("Effects/silence");
    return Sprite::Find(hero.HasEffect<FrozenEffect>() ? "UI/frost" : "UI/stun");
}

void SkillButton::ShowLock() {
    const bool isLocked = hero && !CanCast();
    lockGo->Object().SetActive(isLocked);
    if (isLocked) lockGo->sprite = SignOfHold(*hero);
    myImage->color = isLocked ? Color{0.45f, 0.45f, 0.55f, 1} : Color{};
    // A lock only hides the mark. The pick itself stays, and the mark returns when the hero is
    // free again.
    selectedGo->SetActive(isSelected && !isLocked);
}
