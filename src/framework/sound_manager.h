// Sounds and tunes, asked for by name of their occasion.
#pragma once
#include "engine/enum_names.h"
#include "engine/signal.h"
#include "framework/singleton.h"

ENUM(UI_SOUND, BACK, BUY, CLICK, CONFIRM, DEFEAT, POPUP_CLOSE, POPUP_OPEN, SKILL_SELECT, STAR, VICTORY,
     GEM_COUNT, GEM_PICK, PURCHASE)

class SoundManager : public Singleton<SoundManager> {
  public:
    void PlayUISound(UI_SOUND type);
    Signal<UI_SOUND> UISoundAsked;
};
