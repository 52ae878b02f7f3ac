/*
 * Ties a portrait to one hero and follows him through choice, fall and return. SetMyHero comes
 * before Init, which hides the button if there is no hero. A choice goes round by the hero: his
 * HeroSelected event asks the UIManager to open this button, and while it is open the next target
 * on the map sends him there. isAvailable and deadSeconds hold the state of his absence, from
 * which Frame draws the mask, the seconds and the grey.
 */
#include "battle/ui/hero_button.h"

#include "battle/heroes/base_hero.h"
#include "battle/ui/button_switch_state_reinhard.h"
#include "battle/ui/buy_back_hero.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/ui_manager.h"
#include "data/formulas/stats_utils.h"
#include "data/text/wording.h"
#include "engine/canvas/touch_delay.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/sound/outcome_sound.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(HeroButton);

void HeroButton::Describe(Type<HeroButton>& t) {
    t.Base<Component>();
    t.Field("heroIcon", &HeroButton::heroIcon);
    t.Field("mask", &HeroButton::mask);
    t.Field("seconds", &HeroButton::seconds);
    t.Field("healthBar", &HeroButton::healthBar);
    t.Field("expBar", &HeroButton::expBar);
    t.Field("level", &HeroButton::level);
    t.Field("lockGo", &HeroButton::lockGo);
    t.Field("goFocus", &HeroButton::goFocus);
    t.Field("mySkill", &HeroButton::mySkill);
    t.Field("buyBackItemUI", &HeroButton::buyBackItemUI);
    t.Action("OnPressed", &HeroButton::OnPressed);
}

// Otherwise the timer could call BecomeReady on a button that is gone.
void HeroButton::OnDestroy() { TimerService::Instance().CancelInvoke(this); }

BaseHero* HeroButton::myHero() const { return hero.Get(); }

void HeroButton::SetMyHero(BaseHero* value) {
    hero = value;
    if (!value) return;
    id = value->id;
    value->HeroSelected += {this, &HeroButton::HandleHeroSelected};
}

void HeroButton::Init() {
    Object().SetActive(hero != nullptr);
    if (!hero) return;
    // The skill button is set up only if the hero has skills and one of them is given by order.
    if (BaseHeroSkillModule* skills = hero->skillModule.Get(); skills && mySkill)
        if (BaseSkillHero* skill = skills->OrderedSkill())
            mySkill->Init(hero.Get(), skill->GetSkillButtonData());
    buyBackItemUI->SetHero(hero.Get());
    heroIcon->sprite =
        Sprite::Find(PathUtils::HeroIngameIcon(id, BaseUser::Instance().Accessories.GetSkinIdCurrent(id)));
    // An avatar he already has is kept. The damage statistics take their picture from this field.
    if (!hero->myAvatar) hero->myAvatar = heroIcon->sprite;
    goFocus->SetActive(false);
    healthBar->fill = 1;
    // A return still pending from before would otherwise strike in the middle of a later absence.
    TimerService::Instance().CancelInvoke(this, &HeroButton::BecomeReady);
    deadSeconds = 0;
    isSelected = false;
    isAvailable = true;
    // Removed first, so a second Init does not have the bar updated twice for each gain.
    hero->OnExpChange -= {this, &HeroButton::HandleOnUpExp};
    hero->OnExpChange += {this, &HeroButton::HandleOnUpExp};
    UpdateExpUpLevel();
    // The search keeps a repeated Init from adding a second switch.
    if (hero->GetHeroType() == HeroType::Reinhard && !Object().GetInChildren<ButtonSwitchStateReinhard>(true))
        FindTemplate("UI/Hero/ButtonSwitchState")->Instantiate(Object());
}

// ---- experience ----

void HeroButton::UpdateExpUpLevel() {
    level->SetText(Wording::Number(hero->level));
    // Experience is a running total, so the bar needs the thresholds on both sides of the level.
    // Between 300 and 500, a hero with 350 has (350 - 300) / 200, a quarter.
    expUpLevel = StatsUtils::GetExpHeroUpLevel(hero->level);
    expCurrent = StatsUtils::GetExpHeroUpLevel(hero->level - 1);
    expRequireUpLevel = expUpLevel - expCurrent;
    HandleOnUpExp();
}

void HeroButton::HandleOnUpExp() {
    // Where two thresholds do not differ the bar is full, which also avoids dividing by 0.
    expBar->fill = expRequireUpLevel > 0 ? (hero->experience - expCurrent) / expRequireUpLevel : 1;
}

// ---- the choice, and where he goes ----

void HeroButton::OnPressed() {
    if (!hero) return;
    if (!isAvailable || hero->isStunned) return OutcomeSound::Refused();
    TouchDelay::BeginForToggled();
    // A second press takes the choice back.
    if (isSelected) return Deselect();
    hero->SelectUnit();
    // Read after the call, so it stays false if the choice did not open this button.
    isChosenHere = isSelected;
}

void HeroButton::Deselect() {
    EventManager::OnUnitDeselected(hero.Get());
    UIManager::Instance()->CloseCurrentUI(true);
}

void HeroButton::TryDeselect() {
    if (CheckIsSelect()) OnPressed();
}

// Reached from the button and from the hero's figure alike, as both end in his event.
void HeroButton::HandleHeroSelected() {
    if (!isAvailable) return;
    UIManager::Instance()->TryOpenUI(this);
    // From here on: the opening itself has told of a change too.
    if (!isSelected) return;
    // Subscribed after the opening, because HandleUIStateChanged closes the button and would
    // answer the change that the opening itself causes.
    EventManager::TargetDone += {this, &HeroButton::HandleTargetDone};
    EventManager::UIStateChanged += {this, &HeroButton::HandleUIStateChanged};
}

void HeroButton::Open() {
    goFocus->SetActive(true);
    isSelected = true;
}

void HeroButton::Close() {
    goFocus->SetActive(false);
    isSelected = isChosenHere = false;
    // A closed button must not send the hero to the next target, which may be meant for something
    // else.
    EventManager::TargetDone -= {this, &HeroButton::HandleTargetDone};
    EventManager::UIStateChanged -= {this, &HeroButton::HandleUIStateChanged};
}

// A failed target moves nobody but ends the choice all the same.
void HeroButton::HandleTargetDone(Vec2 point, bool isSuccess, BaseUnit*) {
    if (isSuccess) hero->SendTo(point);
    EventManager::OnUnitDeselected(hero.Get());
}

// ---- fall and return ----

float HeroButton::MaskFill() const {
    if (deadSeconds < 0) return 1;
    if (deadSeconds == 0) return 0;
    // Of 20 seconds, 5 have passed: 1 - 5 / 20 = 0.75. It runs on game time, so it stands still
    // whenever that does. The returns above keep 0 and negative values out of the division.
    return Clamp01(1 - static_cast<float>(World::Instance().GameTime() - deadSince) / deadSeconds);
}

// Scales the hero's own revive time: 20 seconds at a fill of 0.75 leave 15. For a living hero it
// is 0, whatever the mask shows.
float HeroButton::GetCooldownDeadRemain() const {
    return hero && hero->IsDead() ? std::max(hero->timeRevive * MaskFill(), 0.0f) : 0;
}

void HeroButton::ShowAbsence(float timeRevive) {
    isAvailable = false;
    if (ActionStateButton) ActionStateButton(false);
    goFocus->SetActive(false);
    deadSince = World::Instance().GameTime();
    // Held at 0 or more, since a negative value means that he does not come back.
    deadSeconds = std::max(timeRevive, 0.0f);
    TimerService::Instance().Invoke(this, &HeroButton::BecomeReady, timeRevive);
    // Asked first, because CloseCurrentUI closes whatever is open, and that may belong to another.
    if (isSelected) UIManager::Instance()->CloseCurrentUI(true);
}

// Starts no timer; the negative value keeps the mask full and the seconds hidden.
void HeroButton::ShowLastAbsence() {
    isAvailable = false;
    if (ActionStateButton) ActionStateButton(false);
    goFocus->SetActive(false);
    deadSeconds = -1;
    if (isSelected) UIManager::Instance()->CloseCurrentUI(true);
}

// Setting deadSeconds to 0 is enough to clear the mask, the seconds and the grey at the next
// frame.
void HeroButton::BecomeReady() {
    isAvailable = true;
    deadSeconds = 0;
    healthBar->fill = 1;
    if (ActionStateButton) ActionStateButton(true);
}

void HeroButton::ShowLock() {
    lockGo->Object().SetActive(hero->isStunned);
    if (hero->isStunned) lockGo->sprite = SkillButton::SignOfHold(*hero);
    // Grey for a stun as well as for both kinds of absence, as deadSeconds is above or below 0 in
    // these.
    heroIcon->isGrey = hero->isStunned || deadSeconds != 0;
}

void HeroButton::Frame() {
    if (!hero) return;
    ShowLock();
    mask->fill = MaskFill();
    // Rounded up, so 4.2 seconds show as 5 and the number stays at 1 until the time is over.
    const int left = deadSeconds > 0 ? static_cast<int>(std::ceil(deadSeconds * mask->fill)) : 0;
    seconds->Object().SetActive(left > 0);
    // The text is set only when the whole number changes, not each frame.
    if (left > 0 && left != shownSeconds) seconds->SetText(Wording::Number(shownSeconds = left));
}
