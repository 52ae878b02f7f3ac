// Long: what tools/balance/guide.md wants of heroes and maps, held against thousands of battles.
#include <gtest/gtest.h>

#include "battle/fight.h"
#include "battle/flow/battle_tally.h"
#include "battle/ui/defeat_advice.h"

namespace balance {

// By how many percent each hero alone raises the margin, with the level and the towers of each map.
TEST(LongBalance, NoHeroIsWorthTwiceAsMuchAsAnother) {
    constexpr int kMaps[] = {9, 14, 25, 32};  // one road and two, bosses, fliers, armour
    // Returns one margin for each entry of kMaps in the same order, so index i of two results
    // speaks of the same map. An empty list of heroes is played with strength 0.5, any other list
    // with 0.8.
    auto margins = [&](const std::vector<int>& heroes) {
        std::vector<float> found;
        for (int map : kMaps) {
            Match match{.map = map, .strength = heroes.empty() ? 0.5f : 0.8f};
            // The owner is made from the match while map and strength are already set. Only then
            // is its list of heroes replaced by the one to be tried.
            match.owner = OwnerOf(match);
            match.owner->heroes = heroes;
            found.push_back(Margin(match, 8));
        }
        return found;
    };
    // Played once and used as the divisor for each hero below.
    const std::vector<float> alone = margins({});
    std::vector<float> gains;
    std::string table;
    // HeroType::None serves as the end of the range, so the ids before it have to run from 0
    // without a gap.
    for (int hero = 0; hero < static_cast<int>(HeroType::None); ++hero) {
        if (hero == static_cast<int>(HeroType::Asura)) continue;
        const std::vector<float> led = margins({hero});
        // A new entry starts at 0. The reference holds until the next emplace_back, which comes
        // only with the next hero.
        float& gain = gains.emplace_back();
        table += fmt::format("{:9}", ToText(static_cast<HeroType>(hero)));
        for (size_t i = 0; i < led.size(); ++i) {
            // A margin of 1.2 against 0.8 without heroes gives 50, and equal margins give 0.
            const float percent = 100 * (led[i] / alone[i] - 1);
            // Each map adds its share of the average: 20, 40, 0 and 60 percent on the four maps
            // make 30.
            gain += percent / static_cast<float>(led.size());
            table += fmt::format("{:5.0f}", percent);
        }
        table += fmt::format(" |{:5.0f}\n", gain);
    }
    // The width in {:5} goes to each joined map number, which puts the numbers above the columns
    // of {:5.0f}.
    fmt::print("{:9}{:5} |  all\n{}", "map", fmt::join(kMaps, ""), table);
    // With a best hero of 12 percent the worst needs at least 6. If some hero lowers the margin
    // the check fails in any case, because twice a negative minimum lies below the minimum itself.
    EXPECT_LE(std::ranges::max(gains), 2 * std::ranges::min(gains));
}

// Who loses and then does as the result advises keeps more lives, or holds out longer.
TEST(LongBalance, AdviceAfterADefeatIsWorthFollowing) {
    // The advice is the one that has to come up most often when player loses, and follower is the
    // player who acts on it. Rows that leave out gods get 0.
    struct {
        const char* player;
        DefeatAdvice advice;
        const char* follower;
        int gods = 0;  // in his bag, of each
    } const cases[] = {{"weak,idle=0.6,seconds=15", DefeatAdvice::gold, "weak", 2},
                       {"weak,towers=ABM", DefeatAdvice::god, "weak,towers=ABM,gods=01234", 2},
                       {"weak", DefeatAdvice::mage, "weak,towers=AMBAMAMBAGMAMB"},
                       {"weak,towers=AB", DefeatAdvice::mage, "weak,towers=ABM"},
                       {"weak,towers=BG", DefeatAdvice::mage, "weak,towers=BMG"}};
    for (const auto& c : cases) {
        std::map<DefeatAdvice, int> given;
        // Both players meet the same 8 maps with the same 4 seeds, 32 battles each, so their sums
        // can be compared directly.
        auto fight = [&](const char* player) {
            int sum = 0;
            for (int map : {8, 9, 13, 18, 24, 31, 36, 40})
                for (uint64_t seed = 1; seed <= 4; ++seed) {
                    DefeatAdvice advice{};
                    Match match{.map = map, .player = player, .seed = seed, .strength = 0.8f};
                    // The quantity is set and not added to, also when it is 0, so nothing is
                    // carried over from the battle or row before. Player and follower get the same
                    // bag, and only their habits differ.
                    match.prepare = [&] {
                        ChosenBattle::AllowPowers(10);
                        for (int god = 0; god < 5; ++god)
                            BaseUser::Instance().ProgressData.GetPower(god)->quantity = c.gods;
                    };
                    // Works the advice out anew from the tally at each call, so the last one
                    // stands. While no lives are taken it keeps its initial value.
                    match.watch = [&] {
                        const std::map<int, int>& lives = BattleTally::Instance().livesTaken;
                        if (lives.empty()) return;
                        // Picks the key that took the most lives: {3: 2, 8: 5} gives 8. Among
                        // equals the lowest key wins, since max_element returns the first.
                        const auto worst =
                            std::ranges::max_element(lives, {}, &std::pair<const int, int>::second);
                        advice = FindDefeatAdvice(worst->first, true);
                    };
                    const BattleResult result = Fight(match).data;
                    // A victory with 7 lives left scores 27 and a defeat in wave 9 scores 9, so
                    // holding out longer counts even if both players lose.
                    sum += result.IsVictory ? 20 + result.LivesLeft : result.LastWave;
                    // This compares addresses, not texts, which suffices because c.player itself
                    // is passed in. The index adds an entry even when it adds 0, so given is not
                    // empty afterwards and the search for its maximum below has something to point
                    // to.
                    given[advice] += player == c.player && !result.IsVictory;
                }
            return sum;
        };
        const int before = fight(c.player), after = fight(c.follower);
        fmt::print("{:26} {:4}, {:27} {:4}\n", c.player, before, c.follower, after);
        EXPECT_GT(after, before) << c.player;
        const auto most = std::ranges::max_element(given, {}, &std::pair<const DefeatAdvice, int>::second);
        EXPECT_EQ(most->first, c.advice) << c.player;
    }
}

// Who thinks before he buys gets further with a mix than with one idea; who buys what is cheapest, nearly so.
TEST(LongBalance, NoSingleIdeaBeatsAMixOfTowers) {
    constexpr int kMaps[] = {5, 11, 18, 24, 31, 38}, kBattles = 20;
    constexpr float kNoise = 0.03f;
    // The habits are appended to "sensible" as they are, so they must be empty or begin with a
    // comma, as in "sensible,towers=AG". The result is the average over the six maps.
    auto reach = [&](const std::string& habits) {
        float sum = 0;
        for (int map : kMaps)
            sum += Margin({.map = map, .player = "sensible" + habits, .strength = 1.15f}, kBattles);
        const float margin = sum / static_cast<float>(std::size(kMaps));
        fmt::print("{:24} {:.2f}\n", habits, margin);
        return margin;
    };
    for (const std::string thought : {"", ",buysBestValue=1"}) {
        // The mix is played first because it sets the bound for the single ideas. At a mix of 1.50
        // they must stay below 1.59 without a further habit, and below 1.53 with buysBestValue.
        const float mix = reach(thought);
        for (const char* towers : {"A", "B", "M", "G", "AG"})
            EXPECT_LT(reach(thought + ",towers=" + towers), thought.empty() ? 1.06f * mix : mix + kNoise)
                << towers;
    }
}

// The gold for a skill would nearly finish another tower, so it has to bring as much where its card's promise
// counts. Most are bought by all of their kind, and those that help others by a single tower.
struct Lesson {
    // Skills in others are given to both runs and skill only to the second. The row {"MMA", "M0",
    // "A0", "M0", 31} compares skills=A0 with skills=A0M0 on map 31.
    const char *towers, *branches, *others, *skill;
    int map;
};
// One parameter is the whole list of a tower, so its lessons run in one test and can share margins
// that were already played.
class LongSkillWorth : public testing::TestWithParam<std::vector<Lesson>> {};
TEST_P(LongSkillWorth, EachSkillPaysWhereItsCardSaysSo) {
    constexpr int kBattles = 24;
    constexpr float kNoise = 0.05f;  // between two margins
    // Keyed by map and the full text of the player. The two lessons of D0, for example, have the
    // same run without the skill, which is therefore played once.
    std::map<std::string, float> known;
    auto reach = [&](const Lesson& lesson, const std::string& skills) {
        // The first letter of towers decides about dragons: "DDA" gives dragons=1, all others 0.
        // The {:d} is needed because a bool would otherwise be written as true or false.
        const std::string player =
            fmt::format("sensible,buysBestValue=1,dragons={:d},towers={},branches={},skills={}",
                        *lesson.towers == 'D', lesson.towers, lesson.branches, skills);
        // A new key starts at 0, which marks it as not played yet. The reference writes the result
        // straight into the map.
        float& margin = known[fmt::format("{} {}", lesson.map, player)];
        if (margin == 0)
            margin = Margin({.map = lesson.map, .player = player, .strength = 1.3f, .hasAllTowers = true},
                            kBattles);
        return margin;
    };
    for (const Lesson& lesson : GetParam()) {
        const float without = reach(lesson, lesson.others);
        // One side has to be a std::string, since two plain character pointers cannot be added.
        const float with = reach(lesson, std::string(lesson.others) + lesson.skill);
        fmt::print("{:2} skill {:3} map {:2}: {:.2f}, without {:.2f}\n", lesson.branches, lesson.skill,
                   lesson.map, with, without);
        // The skill need not show a gain, it only must not cost more than the noise: with 1.40
        // without it, anything above 1.35 passes.
        EXPECT_GT(with, without - kNoise) << lesson.branches << " learns " << lesson.skill;
    }
}
// The place in this array names the test, because the suite below casts the index to TowerType. A
// list that moves would run under the name of another tower.
const std::vector<Lesson> kLessons[] = {{{"A", "A0", "", "A0", 40},
                                         {"A", "A0", "", "A1", 40},
                                         {"A", "A1", "", "A01", 40},
                                         {"A", "A1", "", "A1", 13},
                                         {"A", "A2", "", "A0", 31},
                                         {"A", "A2", "", "A1", 40}},
                                        {{"B", "B0", "", "B0", 31},
                                         {"B", "B0", "", "B1", 38},
                                         {"B", "B1", "", "B0", 38},
                                         {"B", "B1", "", "B1", 38},
                                         {"B", "B2", "", "B0", 11},
                                         {"B", "B2", "", "B1", 11}},
                                        {{"MMA", "M0", "A0", "M0", 31},
                                         {"MAAAAAAAAAAAAA", "M0A1", "A01", "M1", 31},
                                         {"MMA", "M1", "A0", "M0", 31},
                                         {"MMA", "M1", "A0", "M1", 31},
                                         {"MMA", "M2", "A0", "M0", 24},
                                         {"MMA", "M2", "A0", "M1", 31}},
                                        {{"GGA", "G0", "A0", "G0", 40},
                                         {"GGA", "G0", "A0", "G1", 31},
                                         {"GAAAAAAAAAAAAA", "G1A1", "A01", "G0", 40},
                                         {"GGA", "G1", "A0", "G1", 40},
                                         {"GBBBABBBABBBAB", "G2A1B1", "A01B01", "G0", 36},
                                         {"GGA", "G2", "A0", "G1", 40}},
                                        {{"DDA", "D0", "A0", "D0", 31},
                                         {"DDA", "D0", "A0", "D1", 31},
                                         {"DDA", "D1", "A0", "D0", 31},
                                         {"DDA", "D1", "A0", "D1", 31},
                                         {"DDA", "D2", "A0", "D0", 31},
                                         {"DDA", "D2", "A0", "D1", 31}}};
// GoogleTest takes only letters, digits and underscores in such names and wants each of them once
// in a suite.
INSTANTIATE_TEST_SUITE_P(LongAll, LongSkillWorth, testing::ValuesIn(kLessons),
                         [](auto& info) { return ToText(static_cast<TowerType>(info.index)); });

// Five maps for each test, so that they run side by side.
class LongLand : public testing::TestWithParam<int> {
  protected:
    static constexpr int kMaps = 5;
    // Parameter 0 begins at map 1, parameter 1 at map 6 and parameter 7 at map 36.
    int FirstMap() const { return 1 + kMaps * GetParam(); }
};

// While Play runs, lives and seconds hold sums; they become averages only at its end.
struct Record {
    int wins = 0, lives = 0, seconds = 0;  // lives and seconds of the average victory
};

// The match is a copy, so counting up its seed does not touch the caller's. Faults and the limit
// of 600 seconds are checked before defeats are skipped, and so hold for lost battles too.
Record Play(Match match, int battles) {
    Record record;
    for (int i = 0; i < battles; ++i, ++match.seed) {
        const Result result = Fight(match);
        EXPECT_EQ(result.faults, "") << match.player << ", seed " << match.seed;
        EXPECT_LE(result.data.StageDuration, 600) << match.player << ", seed " << match.seed;
        if (!result.data.IsVictory) continue;
        ++record.wins;
        record.lives += result.data.LivesLeft;
        record.seconds += result.data.StageDuration;
    }
    // Without a victory the divisor is 1 and the averages stay 0. The division drops fractions: 14
    // lives in 3 victories give 4.
    record.lives /= std::max(record.wins, 1);
    record.seconds /= std::max(record.wins, 1);
    return record;
}

// A person has good and bad days, which the program's players have not: twelve battles, spread as the guide
// spreads them, in which the enemies are that much weaker or stronger.
int DefeatsInTwelve(Match match) {
    constexpr float kForm = 0.16f;
    int defeats = 0;
    for (float step : {0.1f, 0.32f, 0.55f, 0.81f, 1.15f, 1.73f})
        for (float side : {-1.0f, 1.0f}) {
            // Each step is used once in both directions, as factors that cancel each other out.
            // The widest, 1.73, gives about 0.76 and 1.32, the narrowest about 0.98 and 1.02.
            match.strength = std::exp(kForm * step * side);
            defeats += !Fight(match).data.IsVictory;
            ++match.seed;
        }
    return defeats;
}

// Who thinks ahead gets on; who builds anywhere has to come back with more upgrades from map 10 on.
TEST_P(LongLand, ThoseWhoThinkAheadPassWhereOthersAreStuck) {
    constexpr int kBattles = 12, kFirstHard = 10;
    int hard = 0, weakWins = 0, defeats = 0;
    for (int map = FirstMap(); map < FirstMap() + kMaps; ++map) {
        SCOPED_TRACE("map " + std::to_string(map));
        const Record sensible = Play({.map = map}, kBattles);
        const Record weak = Play({.map = map, .player = "weak"}, kBattles);
        const float margin = Margin({.map = map, .strength = 1.2f}, 10);
        const int lost = DefeatsInTwelve({.map = map});
        fmt::print(
            "Map {:2}: sensible wins {:2} of {} with {:2} lives in {} s, margin {:.2f}, unsteady loses {}; "
            "weak wins {}\n",
            map, sensible.wins, kBattles, sensible.lives, sensible.seconds, margin, lost, weak.wins);
        // That is 8 of the 12 battles.
        EXPECT_GE(sensible.wins, kBattles * 2 / 3);
        // Maps below 10 ask the same of the weak player and stay out of the sums checked after the
        // loop.
        if (map < kFirstHard) {
            EXPECT_GE(weak.wins, kBattles * 2 / 3);
            continue;
        }
        EXPECT_LT(margin, 1.45f);
        // This one number is the base for both weakWins and defeats, which works because kBattles
        // equals the twelve battles of DefeatsInTwelve.
        hard += kBattles;
        weakWins += weak.wins;
        defeats += lost;
    }
    // Five hard maps make 60 battles: at most 24 weak wins and 3 to 18 defeats. In the second land
    // only map 10 counts, which leaves at most 4 wins and 3 defeats, and in the first land all
    // limits are 0.
    EXPECT_LE(weakWins, hard * 2 / 5);
    EXPECT_GE(defeats, hard / 20);
    EXPECT_LE(defeats, hard * 3 / 10);
}

TEST_P(LongLand, AStrongPlayerCanWinEachChallengeByItsRules) {
    for (int map = FirstMap(); map < FirstMap() + kMaps; ++map) {
        // The loop below stops at the first seed that brings 9 stars. The seed gets past 5 only if
        // none of those tried did.
        Match match{.map = map, .player = "strong", .difficulty = DifficultyType::HELL};
        while (match.seed <= 5 && Fight(match).data.Star < 9) ++match.seed;
        EXPECT_LE(match.seed, 5u) << "map " << map;
    }
}

// A thousand in all, by a player who does anything, with any heroes.
TEST_P(LongLand, RandomBattlesEndAndLeaveNothingBehind) {
    constexpr int kBattles = 125;
    const int maps = GetParam() == 0 ? kMaps + 1 : kMaps;  // the prologue belongs to the first land
    for (int i = 0; i < kBattles; ++i) {
        // Counts down from the last map of the land: 10, 9, 8, 7, 6 and again 10. With six maps
        // the first land goes from 5 down to 0.
        Match match{.map = FirstMap() + kMaps - 1 - i % maps, .player = "random"};
        // Each land has its own block of seeds, 1 to 125, then 126 to 250, so no seed comes twice
        // among the thousand.
        match.seed = static_cast<uint64_t>(GetParam() * kBattles + i + 1);
        // The prologue keeps the difficulty and owner that a new Match has.
        if (match.map > 0) {
            // The difficulty changes after each full round of maps. With five maps, battles 0 to 4
            // get 0, 5 to 9 get 1, 10 to 14 get 2, and then it starts over.
            match.difficulty = static_cast<DifficultyType>(i / maps % 3);
            RollOwner(match);
        }
        EXPECT_EQ(Fight(match).faults, "") << "map " << match.map << ", seed " << match.seed;
    }
}

// The end of the range is left out, so the lands are 0 to 7 and the maps reach 40.
INSTANTIATE_TEST_SUITE_P(LongAll, LongLand, testing::Range(0, 8));

}  // namespace balance
