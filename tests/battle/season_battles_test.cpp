/*
 * Fights whole seasonal battles and checks who wins: in three season modes, four pairings of
 * difficulty and progress go through SeasonMatch into Fight, whose result must show the expected
 * outcome and an empty list of faults.
 */
#include <gtest/gtest.h>

#include "battle/fight.h"

// With the heroes and upgrades that a player has at that map of the campaign, and the season's guest.
static Match SeasonMatch(GameMode mode, DifficultyType difficulty, int reached, const std::string& player) {
    // The owner is taken at NORMAL whatever the difficulty of the match; reached shapes only him,
    // since the map is fixed at 0.
    ExpectedPlayer owner = Settings<ExpectedPlayers>().At(reached, DifficultyType::NORMAL);
    // The minimum keeps a shorter list from being padded. Five heroes become the guest followed by
    // the first two.
    owner.heroes.resize(std::min<size_t>(owner.heroes.size(), 2));
    owner.heroes.insert(owner.heroes.begin(),
                        static_cast<int>(mode == GameMode::HALLOWEEN ? HeroType::Viren : HeroType::Melaena));
    return {.map = 0, .player = player, .difficulty = difficulty, .owner = owner, .mode = mode};
}

TEST(LongSeasons, ABeginnerWinsOnNormalAndTheHardestTakesAVeteran) {
    const struct {
        DifficultyType difficulty;
        int reached;
        const char* player;
        bool wins;
    } cases[] = {{DifficultyType::NORMAL, 3, "weak", true},
                 {DifficultyType::NIGHTMARE, 15, "sensible", true},
                 {DifficultyType::HELL, 3, "weak", false},
                 {DifficultyType::HELL, 35, "sensible", true}};
    for (GameMode mode : {GameMode::HALLOWEEN, GameMode::CHRISTMAS, GameMode::NEWYEAR})
        for (const auto& each : cases) {
            SCOPED_TRACE(ToText(mode) + " " + ToText(each.difficulty) + " from map " +
                         std::to_string(each.reached));
            const Result result = Fight(SeasonMatch(mode, each.difficulty, each.reached, each.player));
            EXPECT_EQ(result.data.IsVictory, each.wins);
            EXPECT_EQ(result.faults, "");
        }
}
