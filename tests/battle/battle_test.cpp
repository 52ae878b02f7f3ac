#include <gtest/gtest.h>

#include "battle/fight.h"

TEST(BattleTest, TheSameSeedIsTheSameBattleAtEverySpeed) {
    const Result first = Fight({.map = 3, .seed = 7, .speed = 1});
    EXPECT_TRUE(first.data.IsVictory);
    EXPECT_GT(first.data.LastWave, 5);
    EXPECT_EQ(first.faults, "");
    for (int speed : {3, 12}) {
        const Result again = Fight({.map = 3, .seed = 7, .speed = speed});
        EXPECT_EQ(again.course, first.course);
        EXPECT_EQ(again.data.RemainingGold, first.data.RemainingGold);
        EXPECT_EQ(again.data.Gem, first.data.Gem);
    }
}
