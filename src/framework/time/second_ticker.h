// Tells the game once a second, by its own clock, that a second has passed. In a test build the key A opens
// the reports to the analytics service.
#pragma once
#include "framework/time/time_manager.h"

class SecondTicker final : public Component {
  public:
    void OnWake() override;
    void Frame() override;

  private:
    DateTime _lastTime;
};
