/*
 * Plays whole battles through Fight and judges them by the Result that comes back. A Match carries
 * the map, the robot player's habits and two hooks: prepare sets the powers the user owns, and
 * watch reads the battle's tally for advice. The tests compare one seed at several speeds, one
 * match under different habits, and several losers under the same heavy strength.
 */
#include <gtest/gtest.h>

#include "battle/fight.h"
#include "battle/flow/battle_tally.h"
#include "battle/ui/defeat_advice.h"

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

// The balance is measured by habits, so each of them has to be done.
TEST(BattleTest, APlayerDoesWhatHisHabitsSay) {
    Match match{.map = 15};
    match.prepare = [] {
        ChosenBattle::AllowPowers(9);
        BaseUser::Instance().ProgressData.GetPower(0)->quantity = 2;
    };
    const RobotPlayer::Deeds plain = Fight(match).deeds;
    EXPECT_EQ(plain.flags + plain.gods, 0);
    // The match is altered, not rebuilt, so map 15 and the powers from prepare still hold for this
    // run.
    match.player = "sensible,buysBestValue=1,movesFlags=1,early=9,call=0.05,gods=0";
    match.strength = 1.15f;  // crowds come far enough to be worth a god
    const RobotPlayer::Deeds more = Fight(match).deeds;
    EXPECT_GT(more.finished, plain.finished);
    EXPECT_GT(more.flags, 0);
    EXPECT_GT(more.early, 2);
    EXPECT_GT(more.gods, 0);
    match.player = "sensible,buysBestValue=1,skills=";
    EXPECT_EQ(Fight(match).deeds.skills, 0);

    RobotPlayer::Habits habits;
    EXPECT_EQ(RobotPlayer::Read(habits, "weak,towers=G"), "");
    EXPECT_EQ(habits.towers, "G");
    // Read answers with an empty text on success, so an unknown habit and an unknown kind of
    // player must both give some message.
    EXPECT_NE(RobotPlayer::Read(habits, "weak,hurries=1"), "");
    EXPECT_NE(RobotPlayer::Read(habits, "clever"), "");
}

TEST(BattleTest, ADefeatAdvisesWhatTheLoserHasNotTried) {
    using enum DefeatAdvice;
    struct {
        const char* player;
        int gods;  // in his bag, of each
        DefeatAdvice advice;
    } const losers[] = {{"weak,idle=0.6,seconds=15", 2, gold},
                        {"weak,towers=AB", 2, god},
                        {"weak,towers=AB,gods=01234", 2, mage},
                        {"weak,towers=AB", 0, mage}};
    for (const auto& loser : losers) {
        DefeatAdvice advice{};
        Match match{.map = 9, .player = loser.player, .strength = 2.0f};
        match.prepare = [&] {
            ChosenBattle::AllowPowers(10);
            for (int god = 0; god < 5; ++god)
                BaseUser::Instance().ProgressData.GetPower(god)->quantity = loser.gods;
        };
        match.watch = [&] {
            // Each entry overwrites the advice, so the last guest in the tally decides; while no
            // lives are taken, the advice keeps its initial value.
            for (const auto& [guest, lives] : BattleTally::Instance().livesTaken)
                advice = FindDefeatAdvice(guest, true);
        };
        EXPECT_FALSE(Fight(match).data.IsVictory) << loser.player;
        EXPECT_EQ(advice, loser.advice) << loser.player;
    }
}
