// How a fight in the colosseum ends, what it pays, and how far teams get.
#include <gtest/gtest.h>

#include "battle/flow/battle_tally.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/new_enemy.h"
#include "battle/ui/ui_manager.h"
#include "engine/play/play.h"
#include "framework/events/event_dispatcher.h"
#include "modes/colosseum_match.h"
#include "quests/test_quests.h"

namespace colosseum_fight {

// The damage is ten times the health that Script::Begin gives the heroes.
void Strike(BaseUnit& unit) {
    unit.EventGetAttacked({1e7f, DamageType::DIRECT, AttackType::OTHER, nullptr, &unit});
}
// A fallen hero must still be found by his id, since one of the cases strikes hero 0 and later
// revives him. The id has to belong to somebody in the line-up.
BaseHero& Hero(int id) { return *HeroSpawner::Instance()->HeroOnField(id); }
void KillEnemies() {
    // Walks a copy of the list, so that a death which changes enemiesOnField cannot upset the
    // loop.
    for (const Ref<BaseEnemy>& enemy : std::vector(EnemySpawner::Instance()->enemiesOnField))
        if (!enemy->IsDead()) Strike(*enemy);
}
// Ends a fight only if nobody but heroes 0 and 2 is in the team.
void KillHeroes() { Strike(Hero(0)), Strike(Hero(2)); }

// A fight in which nobody can hurt anybody: only what is done at these seconds of it counts.
struct Script : Referable {
    // Seconds after StartBattle, each with its deed. Plain function pointers take only lambdas
    // without captures, which is why some tests below collect what they see in static variables.
    std::vector<std::pair<float, void (*)()>> deeds;
    std::function<void()> before = {};
    std::function<void()> after = {};  // once the result is saved
    ArenaTeam team = {};

    BattleResult Run(int stage) {
        Match match = ColosseumMatch(stage, team);
        match.strength = 1000;
        // The capture takes the match's own prepare before the assignment replaces it. It runs
        // first, so that `before` finds the line-up done and can still change the player ahead of
        // the battle.
        match.prepare = [this, lineUp = match.prepare] {
            lineUp();
            if (before) before();
            EventDispatcher::Instance().RegisterListener(EventID::StartBattle, {this, &Script::Begin});
        };
        const Callback<const BattleResult&> end(this, "end", [this](const BattleResult&) {
            if (after) after();
        });
        BaseGameController::finished += end;
        const Result result = Fight(match);
        EXPECT_EQ(result.faults, "");
        return result.data;
    }
    void Begin(Referable*, const Data&) {
        for (int id : {0, 2}) Hero(id).maxHealth = Hero(id).health = 1e6f;
        // Each deed gets a routine of its own, so its second counts from the start of the battle
        // and not from the deed before: 3 and 3.1 lie a tenth of a second apart.
        for (auto [second, deed] : deeds) BaseGameController::Instance()->Start(DoWhenIdle(second, deed));
    }
    // Both parameters are taken by value, because the routine goes on after the loop that started
    // it has ended.
    static Routine DoWhenIdle(float second, void (*deed)()) {
        co_await Seconds(second);
        deed();
    }
};

TEST(ColosseumFight, EndsWithTheLastEnemyTheLastHeroOrTheClock) {
    constexpr int kWithRider = 3;  // his archer gets up a second after him
    const struct {
        const char* what;
        int stage;
        decltype(Script::deeds) deeds;
        bool isVictory;
        // Whole seconds, the fraction dropped. A last kill at 3.5 ends the fight at 5.5, which
        // gives 5, while the heroes' fall at 3.5 ends it at once and gives 3. A kill at 90.5
        // carries the fight past the clock's 91, to 92.5, hence 92.
        int duration;
    } cases[] = {
        {"two seconds after the last kill", 0, {{3.5f, KillEnemies}}, true, 5},
        {"with the last hero", 0, {{3.5f, KillHeroes}}, false, 3},
        {"one who is back counts again",
         0,
         {{1, [] { Strike(Hero(0)); }},
          {3, [] { Hero(0).Revive(); }},
          {3.1f, [] { Strike(Hero(2)); }},
          {3.5f, KillEnemies}},
         true,
         5},
        {"with the clock", 0, {}, false, 91},
        {"the clock takes no victory away", 0, {{90.5f, KillEnemies}}, true, 92},
        {"nor does the last hero's fall", 0, {{3.5f, KillEnemies}, {4, KillHeroes}}, true, 5},
        {"unless an enemy gets up", kWithRider, {{3.5f, KillEnemies}, {4, KillHeroes}}, false, 5},
        {"who has to fall too", kWithRider, {{3.5f, KillEnemies}, {9.5f, KillEnemies}}, true, 11},
    };
    for (const auto& one : cases) {
        Script script;
        script.deeds = one.deeds;
        const BattleResult result = script.Run(one.stage);
        EXPECT_EQ(result.IsVictory, one.isVictory) << one.what;
        EXPECT_EQ(result.StageDuration, one.duration) << one.what;
    }
}

TEST(ColosseumFight, PaysTheFirstVictoryAndKeepsTheBestTimeAlsoOffline) {
    const struct {
        int bestBefore;  // 0: never won
        // Each fight takes 5 seconds. The first victory pays 20 coins and sets the best time;
        // after a win in 40 seconds it pays nothing but improves the time; after one in 4 the old
        // time stays.
        int coins, best;
    } cases[] = {{0, 20, 5}, {40, 0, 5}, {4, 0, 4}};
    for (const auto& one : cases) {
        Script script;
        // Hero 0 gains experience in the fight, hero 2 falls early to give his time alive an end,
        // and the kill at 3.5 makes the duration 5.
        script.deeds = {
            {1, [] { Hero(0).experience += 1e4f; }}, {2.5f, [] { Strike(Hero(2)); }}, {3.5f, KillEnemies}};
        const auto learned = [] { return BaseUser::Instance().ProgressData.GetHeroItem(0)->exp; };
        float learnedBefore = 0;
        script.before = [&] {
            Play::Set("network off");
            // Read inside the run, once the player is lined up, to compare with what is saved
            // after the fight.
            learnedBefore = learned();
            if (one.bestBefore) BaseUser::Instance().ColosseumUserData.SaveBestTime(0, one.bestBefore);
        };
        script.after = [&] {
            const BaseUser& user = BaseUser::Instance();
            EXPECT_EQ(user.MoneyData.ColosseumCoin(), one.coins);
            EXPECT_EQ(user.ColosseumUserData.GetTimeClearStage(0), one.best);
            EXPECT_EQ(user.ColosseumUserData.CurrentStage(), 1);
            // Experience gained in the fight is kept only from the first victory; a repeated one
            // leaves the hero as he was.
            EXPECT_EQ(learned() > learnedBefore, one.bestBefore == 0) << "it costs nothing to come again";
            // The tally goes by place in the line-up, so hero 2 is at index 1. He fell at 2.5,
            // which counts as 2.
            EXPECT_EQ(BattleTally::Instance().heroes.at(1).timeAlive, 2);
        };
        EXPECT_TRUE(script.Run(0).IsVictory);
    }
}

TEST(ColosseumFight, EachEnemySetsOutForTheNearestHero) {
    static std::vector<int> hunted;
    // The list is static and would otherwise keep its entries when the tests are repeated in one
    // process.
    hunted.clear();
    Script script;
    script.before = [] {
        auto& slots = BaseUser::Instance().ColosseumUserData.HeroesBySlot;
        slots.Clear();
        slots[3] = 0;  // behind and above
        slots[2] = 2;  // in front and below
    };
    auto look = [] {
        // An enemy without a target is noted as -1 and so fails the comparison, as would a number
        // of enemies other than three.
        for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->enemiesOnField)
            hunted.push_back(enemy->target ? enemy->target->id : -1);
    };
    script.deeds = {{0.3f, look}, {1, KillHeroes}};
    script.Run(1);
    EXPECT_EQ(hunted, std::vector({2, 2, 2}));
}

TEST(ColosseumFight, SignsOfNewEnemiesLeaveAllHeroesFree) {
    static int signs;
    signs = 0;
    Script script;
    script.team.heroes = 6;
    auto look = [] {
        // Index 5 is the last button of a team of six; a sign further left could cover a hero.
        const float lastHero = UIManager::Instance()->listBtnHero[5]->Object().WorldPosition().x;
        World::Instance().Root().ForEach<NewEnemyItemUI>([&](NewEnemyItemUI& sign) {
            ++signs;
            EXPECT_GT(sign.Object().WorldPosition().x, lastHero);
        });
    };
    script.deeds = {{0, look}, {1, KillEnemies}};
    script.Run(6);
    // Without this the test would pass if no sign had appeared at all.
    EXPECT_GT(signs, 0);
}

TEST(ColosseumFight, CountsForQuests) {
    TestQuests probes;
    Script script;
    script.deeds = {{1, KillEnemies}};
    script.before = [&] {
        probes.Add("PLAY COLOSSEUM");
        probes.Add("COMPLETE COLOSSEUM");
        // Stages count from zero, so the fight on stage 1 is the second stage, which this probe
        // asks for.
        probes.Add("COMPLETE CLEAR_COLOSSEUM", {2});
    };
    script.after = [&] {
        EXPECT_EQ(probes["PLAY COLOSSEUM"], 1);
        EXPECT_EQ(probes["COMPLETE COLOSSEUM"], 2);
        EXPECT_EQ(probes["COMPLETE CLEAR_COLOSSEUM"], 1);
        probes.quests.clear();
    };
    EXPECT_TRUE(script.Run(1).IsVictory);
}

// Up the ladder, with three tries at each stage.
int Climb(ArenaTeam team) {
    int stage = 0, seconds = 0;
    // Three defeats in a row end the climb. A victory sets the tries back to zero, so the next
    // stage begins with try 1 again.
    for (uint64_t tries = 0; stage < 80 && tries < 3;) {
        const Result result = Fight(ColosseumMatch(stage, team, ++tries));
        EXPECT_EQ(result.faults, "") << "stage " << stage;
        // Only the seconds of won fights add up. As stages count from zero, `stage` is also the
        // number of stages won.
        if (result.data.IsVictory) ++stage, tries = 0, seconds += result.data.StageDuration;
    }
    std::printf("%d heroes of level %d with runes of %d stars: %d stages in %d s\n", team.heroes, team.level,
                team.runeStars, stage, seconds);
    return stage;
}

const struct {
    ArenaTeam team;
    // Both bounds are allowed. The last team has to win all 80 stages, where Climb stops.
    int least, most;
} kClimbs[] = {
    {{2, 8}, 8, 14},         {{3, 13}, 19, 28},        {{4, 19, 1, 6}, 35, 45},
    {{6, 20, 3, 8}, 49, 63}, {{6, 30, 4, 14}, 62, 75}, {{6, 40, 6, 20}, 80, 80},
};
class LongColosseum : public testing::TestWithParam<size_t> {};

TEST_P(LongColosseum, EachTeamGetsAsFarAsItShould) {
    const auto& one = kClimbs[GetParam()];
    const int reached = Climb(one.team);
    EXPECT_GE(reached, one.least);
    EXPECT_LE(reached, one.most);
}

// Range leaves out its end, so the indices cover the table exactly and a new row is tested without
// a change here. The names begin with "Long", so the filter -Long* skips these climbs.
INSTANTIATE_TEST_SUITE_P(LongAll, LongColosseum, testing::Range(size_t{0}, std::size(kClimbs)));

}  // namespace colosseum_fight
