// Long: how far the program's players get in the tournament, and what they score.
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "battle/fight.h"
#include "engine/core/content.h"
#include "modes/tournament/tournament_scorer.h"
#include "modes/tournament/tournament_service.h"

namespace tournament_balance {

// With what he owns at that map of the campaign.
TournamentBattleResult Compete(int map, const std::string& player, int stage,
                               DifficultyType progress = DifficultyType::NORMAL) {
    // The match's own map and difficulty are where he fights; stage and progress shape only what
    // the owner brings along.
    Match match{.map = map, .player = player, .difficulty = DifficultyType::NIGHTMARE};
    match.mode = GameMode::TOURNAMENT;
    match.owner = OwnerOf({.map = stage, .player = player, .difficulty = progress});
    match.hasAllTowers = progress != DifficultyType::NORMAL;
    TournamentBattleResult run;
    // The score is read at the moment the controller finishes. The callback refers to the local
    // run and the event is shared, so it has to be taken off again after the fight.
    const Callback<const BattleResult&> finish(nullptr, "score", [&](const BattleResult&) {
        run = TournamentScorer::Instance()->GetResultEndGameData();
    });
    // The rules come from the settings file, so a change of the tournament's values there changes
    // these results.
    match.prepare = [] {
        const Json remote = Json::parse(*Content::Read("settings/remote.json"));
        FromJson(TournamentService::Instance().Config, remote.at("values").at("tournamentconfig"));
    };
    BaseGameController::finished += finish;
    const Result result = Fight(match);
    BaseGameController::finished -= finish;
    EXPECT_EQ(result.faults, "") << player << " of stage " << stage;
    // A victory would mean that the waves ran out, and then wave and score would no longer tell
    // how far he can get.
    EXPECT_FALSE(result.data.IsVictory) << "he has seen the end of the waves";
    fmt::print("Map {:2}, {:8} of stage {:2}{}: wave {:2}, {:6} points, {:4} s, {:3} gems\n", map, player,
               stage, match.hasAllTowers ? "+" : " ", run.wave, run.Score, run.play_time, run.Gem);
    return run;
}

class LongTournament : public testing::TestWithParam<int> {};

// Whatever the session's map: a newcomer lasts some minutes, progress shows, and the best reach the end of
// the battle pass.
TEST_P(LongTournament, EverybodyLastsSomeMinutesAndTheStrongerLastLonger) {
    const int map = GetParam();
    // The five runs share the map and differ in skill and in the stage of the campaign, so each
    // comparison below is between players on equal ground.
    const TournamentBattleResult careless = Compete(map, "weak", 6), newcomer = Compete(map, "sensible", 6);
    const TournamentBattleResult halfway = Compete(map, "sensible", 20),
                                 through = Compete(map, "sensible", 40);
    const TournamentBattleResult best = Compete(map, "strong", 40, DifficultyType::NIGHTMARE);
    // Times are in seconds: even the careless player lasts two minutes, and the best is done
    // within twenty.
    EXPECT_GE(careless.play_time, 120);
    EXPECT_GE(newcomer.wave, 8);
    EXPECT_GT(halfway.Score, newcomer.Score);
    EXPECT_GT(best.Score, halfway.Score);
    EXPECT_GT(through.Score, newcomer.Score);
    EXPECT_GE(best.wave, 26);
    EXPECT_LE(best.play_time, 1200);

    // A first try neither leads the first group nor ends it.
    const Json maps = Json::parse(*Content::Read("settings/local_services.json")).at("tournamentMaps");
    // The map's position in tournamentMaps is also the index of its ladder. A map that is not
    // listed yields the size of the list, and the test ends there, since at() would throw for it.
    const auto session = static_cast<size_t>(std::find(maps.begin(), maps.end(), map) - maps.begin());
    if (session == maps.size()) return;
    const Json rivals = Json::parse(*Content::Read("settings/rivals.json")).at("tournament");
    const Json& ladder = rivals.at("ladders").at(session);
    // Two bounds around a first try: the careless player has to pass the score in the ladder's row
    // 0, and the sensible newcomer has to stay below that in row 2.
    EXPECT_GT(careless.Score, ladder.at(0).at(1));
    EXPECT_LT(newcomer.Score, ladder.at(2).at(1));
}

// Five battles for each of fourteen maps, so 70 in all.
INSTANTIATE_TEST_SUITE_P(LongAll, LongTournament,
                         testing::Values(1, 2, 3, 4, 5, 9, 10, 13, 15, 20, 25, 30, 35, 40));

}  // namespace tournament_balance
