// In a play, on the world map, "trial 1003 12 9 3 4": heroes 9, 3 and 4, of level 12, go to fight that god,
// whatever the season. They take the slots of both sides in turn.
#include "battle/flow/expected_player.h"
#include "battle/flow/game_play_utils.h"
#include "engine/play/play.h"
#include "modes/trial_of_gods/trial_season.h"
#include "player/trial_of_gods_user_data.h"

PLAY_STEP(trial) {
    std::vector<int> numbers(words.size());
    for (size_t i = 0; i < words.size(); ++i)
        if (!ParseNumber(words[i], numbers[i])) return "needs numbers";
    if (numbers.size() < 3 || numbers.size() > 8) return "needs a god, a level and one to six heroes";
    const int stage = numbers[0] - TrialSeason::GetGodIdByStageId(0);
    if (!TrialSeason::IsStage(stage)) return "there is no such god";
    ChosenBattle::Choose(GameMode::TRIALOFGODS, DifficultyType::NORMAL, stage, 0);
    const ExpectedPlayer player{{numbers.begin() + 2, numbers.end()}, numbers[1]};
    player.Become();
    TrialSeason::Record().HeroesBySlot.Clear();
    for (int i = 0; const int hero : player.heroes) {
        TrialSeason::Record().HeroesBySlot[i % 2 * 3 + i / 2] = hero;
        ++i;
    }
    GamePlayUtils::PlayGame(true);
    return "";
}
