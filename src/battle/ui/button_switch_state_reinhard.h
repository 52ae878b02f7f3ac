// The button beside the heroes' portraits with which Reinhard mounts his dragon, or gets down. It shows what
// the next touch leads to.
#pragma once
#include "engine/canvas/canvas.h"

class ButtonSwitchStateReinhard final : public Component {
  public:
    static void Describe(Type<ButtonSwitchStateReinhard>& t);
    float _timeDelaySwitch = 2;  // seconds between two touches
    const Sprite* _spriteRiderState = nullptr;
    const Sprite* _spriteNormalState = nullptr;

    void OnClickBtnSwitchState();
    // Touches, skills and his death each lock it; whoever spoke last holds.
    void SetStateButton(bool isAvailable);
    void SetLockBtn(float time) { Start(Lock(time)); }

    void OnStart() override;
    void Step() override;
    void OnDestroy() override;

  private:
    void SwitchStance();
    void LockAtLeastFor(float time);
    Routine Lock(float time);
    float _countTimeDelay = 0;
    bool isWaiting = false;
    bool _isRiderState = false;
};
