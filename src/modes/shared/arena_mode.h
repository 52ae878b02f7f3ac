// What the battles of the colosseum and of the trial of gods have in common.
#pragma once
#include "battle/flow/battle_mode.h"

class ArenaMode : public BattleMode {
  protected:
    ArenaMode(std::string_view arena, std::string (*map)(int)) : BattleMode(map) {
        scene = arena;
        isArena = true;
        autoSkill = AutoSkill::Free;
    }
};
