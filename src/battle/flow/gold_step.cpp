// "gold 2000" in a play: the player has so much gold in this battle.
#include "battle/flow/battle_state.h"
#include "battle/flow/game_controller.h"
#include "engine/play/play.h"

PLAY_STEP(gold) {
    int gold = 0;
    if (words.size() != 1 || !ParseNumber(words[0], gold) || gold < 0) return "needs an amount";
    const GameController* game = GameController::Instance();
    if (!game || !game->isReady) return "no battle is running";
    GamePlay::BattleState::Instance().SetGold(gold);
    return "";
}
