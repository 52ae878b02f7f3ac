#include <gtest/gtest.h>

#include "battle/fight.h"

TEST(BattleTest, TheSameSeedIsTheSameBattleAtEverySpeed) {
    const Result first = Fight(3, "sensible", 7, 1);
    EXPECT_TRUE(first.data.IsVictory);
    EXPECT_GT(first.data.LastWave, 5);
    for (int speed : {2, 3}) {
        const Result again = Fight(3, "sensible", 7, speed);
        EXPECT_EQ(again.course, first.course);
        EXPECT_EQ(again.data.RemainingGold, first.data.RemainingGold);
        EXPECT_EQ(again.data.Gem, first.data.Gem);
    }
}

// Long: hundreds of battles by a player who does anything, on every map whose enemies are there.
TEST(LongBattle, RandomBattlesEndAndNothingFails) {
    std::string errors;
    auto before = std::exchange(Log::listener, [&](Log::Level level, std::string_view line) {
        if (level == Log::Level::Error) (errors += line) += "\n";
    });
    for (int map = 0; map <= 10; ++map)
        for (uint64_t seed = 1; seed <= 30; ++seed) {
            const Result result = Fight(map, "random", seed, 3);
            EXPECT_GT(result.data.StageDuration, 0) << "map " << map << ", seed " << seed << " does not end";
            EXPECT_EQ(result.faults, "") << "map " << map << ", seed " << seed;
        }
    Log::listener = before;
    EXPECT_EQ(errors, "");
}

// A player who thinks ahead gets on; one who builds anywhere waits for more upgrades from the eighth map on.
class LongPassage : public testing::TestWithParam<int> {};

TEST_P(LongPassage, IsForThoseWhoThinkAhead) {
    constexpr int kBattles = 6;
    const int map = GetParam();
    std::map<std::string, int> won;
    for (const char* player : {"sensible", "weak"})
        for (uint64_t seed = 1; seed <= kBattles; ++seed)
            won[player] += Fight(map, player, seed, 3).data.IsVictory;
    EXPECT_GE(won["sensible"], map < 8 ? kBattles : kBattles - 2);
    EXPECT_GE(won["weak"], map < 6 ? kBattles - 1 : 0);
    EXPECT_LE(won["weak"], map > 8 ? kBattles / 2 : kBattles);
}
INSTANTIATE_TEST_SUITE_P(Maps, LongPassage, testing::Range(1, 11));
