#include <gtest/gtest.h>

#include "battle/fight.h"

// With the heroes and upgrades that a player has at that map of the campaign, and the season's guest.
static Match SeasonMatch(GameMode mode, DifficultyType difficulty, int reached, const std::string& player) {
    ExpectedPlayer owner = Settings<ExpectedPlayers>().At(reached, DifficultyType::NORMAL);
    owner.heroes.resize(std::min<size_t>(owner.heroes.size(), 2));
    owner.heroes.insert(owner.heroes.begin(), static_cast<int>(mode == GameMode::HALLOWEEN ? HeroType::Viren : HeroType::Melaena));
    return {.map = 0, .player = player, .difficulty = difficulty, .owner = owner, .mode = mode};
}

TEST(LongSeasons, Probe) {
    const GameMode mode = static_cast<GameMode>(atoi(getenv("M")));
    for (auto [d, reached, player] : {std::tuple(0, 3, "weak"), {0, 1, "sensible"}, {1, 15, "sensible"}, {2, 35, "sensible"}}) {
        Match m = SeasonMatch(mode, DifficultyType(d), reached, player);
        m.strength = atof(getenv("S"));
        fmt::print("mode {} diff {} reached {} {}: margin {}\n", int(mode), d, reached, player, Margin(m, 6));
    }
}
