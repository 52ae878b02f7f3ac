// Long: a hundred battles of each mode, by a player who does anything, with any heroes.
#include <gtest/gtest.h>

#include <numeric>

#include "battle/fight.h"
#include "modes/colosseum_match.h"

namespace random_battles {

struct Mode {
    Match match;  // what all of its battles share
    std::vector<int> maps;
    size_t heroes = 3;
};

std::vector<int> Numbers(int count) {
    std::vector<int> numbers(static_cast<size_t>(count));
    std::iota(numbers.begin(), numbers.end(), 0);
    return numbers;
}

const Mode kModes[] = {
    {{.difficulty = DifficultyType::NIGHTMARE, .mode = GameMode::TOURNAMENT},
     {9, 10, 13, 15, 20, 25, 30, 35, 40}},
    {{.mode = GameMode::COLOSSEUM, .prepare = LineUpForColosseum}, Numbers(80), 6},
    {{.mode = GameMode::TRIALOFGODS, .prepare = LineUpForTrial}, Numbers(5), 6},
};

// Each mode in several parts, so that they run side by side.
constexpr int kParts = 4, kBattles = 25;
class LongMode : public testing::TestWithParam<int> {};

TEST_P(LongMode, RandomBattlesEndAndLeaveNothingBehind) {
    const Mode& mode = kModes[GetParam() / kParts];
    for (int i = 0; i < kBattles; ++i) {
        Match match = mode.match;
        match.player = "random";
        match.seed = static_cast<uint64_t>(GetParam() % kParts * kBattles + i + 1);
        match.map = mode.maps[match.seed % mode.maps.size()];
        RollOwner(match, mode.heroes);
        EXPECT_EQ(Fight(match).faults, "")
            << ToText(match.mode) << ", map " << match.map << ", seed " << match.seed;
    }
}

INSTANTIATE_TEST_SUITE_P(LongAll, LongMode, testing::Range(0, kParts* static_cast<int>(std::size(kModes))));

}  // namespace random_battles
