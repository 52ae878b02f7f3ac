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

// Who thinks ahead gets on; who builds anywhere has to come back with more upgrades.
TEST(LongBattle, ThoseWhoThinkAheadPassWhereOthersAreStuck) {
    constexpr int kBattles = 12;
    int fewest = kBattles;
    for (int map = 1; map <= 10; ++map) {
        int sensible = 0, weak = 0;
        for (uint64_t seed = 1; seed <= kBattles; ++seed) {
            sensible += Fight(map, "sensible", seed, 3).data.IsVictory;
            weak += Fight(map, "weak", seed, 3).data.IsVictory;
        }
        EXPECT_GE(sensible, kBattles - 3) << "map " << map;
        if (map < 6) {
            EXPECT_GE(weak, kBattles - 2) << "map " << map;
        }
        fewest = std::min(fewest, weak);
    }
    EXPECT_LT(fewest, kBattles / 3);
}
