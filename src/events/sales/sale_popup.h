// What the popups of the flash sales share (template Events/SalePopup): the time that is left. A sale that
// ends while its popup is open stays there until the player closes it, but sells nothing.
#pragma once
#include "data/event_type.h"
#include "framework/scene/scene_controller.h"

class TimeRemainUI;

class SalePopup : public SSController {
  public:
    Ref<TimeRemainUI> timeLeft;
    static void Describe(Type<SalePopup>& t);
    void OnEnable() override;
    void OnDisable() override;

  protected:
    // Shows what goes by the clock. Countdowns stand still in the background, so it is called on his return.
    virtual void ShowClock() = 0;
    void ShowTime(std::optional<int64_t> secondsLeft);
    void ShowTime(EventType type);

  private:
    void OnPause(bool isPaused);
};
