/*
 * Switches Reinhard between his two stances at a touch and then refuses touches for a while. The
 * touch turns picture and flag, tells Reinhard the new stance and starts a countdown that Step
 * runs down. Locks from the event and from his portrait go through SetStateButton as well, but
 * leave that countdown alone.
 */
#include "battle/ui/button_switch_state_reinhard.h"

#include "battle/heroes/roster/reinhard.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/ui_manager.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"

REGISTER_COMPONENT(ButtonSwitchStateReinhard);

void ButtonSwitchStateReinhard::Describe(Type<ButtonSwitchStateReinhard>& t) {
    t.Base<Component>();
    t.Field("_timeDelaySwitch", &ButtonSwitchStateReinhard::_timeDelaySwitch);
    t.Field("_spriteRiderState", &ButtonSwitchStateReinhard::_spriteRiderState);
    t.Field("_spriteNormalState", &ButtonSwitchStateReinhard::_spriteNormalState);
    t.Action("OnClickBtnSwitchState", &ButtonSwitchStateReinhard::OnClickBtnSwitchState);
}

void ButtonSwitchStateReinhard::OnStart() {
    EventManager::ReinhardStanceLocked += {this, &ButtonSwitchStateReinhard::SetLockBtn};
    // The portrait may keep this callback longer than the button lives, so it holds a Ref and asks
    // it first.
    Object().GetInParents<HeroButton>()->ActionStateButton = [button = Ref(this)](bool isAvailable) {
        if (button) button->SetStateButton(isAvailable);
    };
    // Beside the team: above the portraits there are places for towers.
    const SceneObject* last = nullptr;
    for (const Ref<HeroButton>& portrait : UIManager::Instance()->listBtnHero)
        if (portrait->IsActive()) last = &portrait->Object();
    // Measured from the middle of the last active portrait, in its own units, so the gap of 86
    // grows and shrinks with it. With no active portrait the button stays where the scene has it.
    if (last) Object().SetWorldPosition(last->Transform().Apply(last->LocalRect().Center() + Vec2{86, 0}));
}

void ButtonSwitchStateReinhard::OnDestroy() { EventManager::ResetEventLockBtnSwitchStateReinhard(); }

void ButtonSwitchStateReinhard::OnClickBtnSwitchState() {
    if (isWaiting) return;
    // Comes first, since Reinhard is told the flag as it is after the turn.
    SwitchStance();
    Reinhard::EventChangeStateHero(_isRiderState);
    LockAtLeastFor(_timeDelaySwitch);
}

void ButtonSwitchStateReinhard::SwitchStance() {
    // Chosen by the stance that is being left, so it must come before the flag turns. On getting
    // down, the flag is still true here and the rider's picture appears, the stance the next touch
    // brings.
    Get<Image>()->sprite = _isRiderState ? _spriteRiderState : _spriteNormalState;
    _isRiderState = !_isRiderState;
}

void ButtonSwitchStateReinhard::LockAtLeastFor(float time) {
    // A shorter lock does not cut a longer one: with 1.5 seconds left, 1 is ignored and 2 takes
    // over.
    if (time <= _countTimeDelay) return;
    _countTimeDelay = time;
    isWaiting = true;
    SetStateButton(false);
}

void ButtonSwitchStateReinhard::Step() {
    if (!isWaiting) return;
    _countTimeDelay -= TimeManager::GetDeltaTime();
    if (_countTimeDelay > 0) return;
    isWaiting = false;
    SetStateButton(true);
}

// Does not touch isWaiting, so the countdown after a touch runs on beside it.
Routine ButtonSwitchStateReinhard::Lock(float time) {
    SetStateButton(false);
    co_await Seconds(time);
    SetStateButton(true);
}

void ButtonSwitchStateReinhard::SetStateButton(bool isAvailable) {
    Get<Button>()->isInteractable = isAvailable;
    Get<Image>()->color = isAvailable ? Color{1, 1, 1, 1} : Color{0.5f, 0.5f, 0.6f, 1};
}
