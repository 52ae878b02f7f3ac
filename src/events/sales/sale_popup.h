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

  protected:
    void ShowTime(std::optional<int64_t> secondsLeft);
    void ShowTime(EventType type);
};
