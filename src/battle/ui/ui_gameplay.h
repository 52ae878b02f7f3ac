// The panels of the battle screen: one at most is open, and it decides what a tap on the map means.
#pragma once
#include "engine/core/enum_names.h"

ENUM(UI_STATE, FREE, SOFT, NORMAL, HARD, RALLY, SELECT, TARGET, RALLY2)

class UIGameplay {
  public:
    virtual void Open() = 0;
    virtual void Close() = 0;  // also when it is closed already
    virtual bool IsOpen() const = 0;
    virtual UI_STATE GetUIType() const = 0;

  protected:
    ~UIGameplay() = default;
};
