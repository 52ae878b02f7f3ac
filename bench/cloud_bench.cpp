// What a ranking costs when it is long, and when many players come at once: in the cloud's file, and in a
// world on a server. That one is measured when tests/with_server has started it:
//     tests/with_server /tmp/server build/release/bench --benchmark_filter=Cloud
#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include <filesystem>
#include <thread>

#include "../tests/platform/test_world.h"
#include "platform/local/cloud_file.h"
#include "platform/local/server/cloud_server.h"
#include "platform/local/server/season_clock.h"
#include "platform/shared/database_world.h"

namespace {

constexpr int kPlayers = 200;
constexpr int64_t kLongRanking = 100'000;
// The 81 in the path is also the season of kSeason, and ResultOf fills the field named here, so
// these change together.
const CloudDatabase::Query kBest{"trial-of-god-ranking/81", "highest_damage", 100};
constexpr SeasonTime kSeason{81, 10};

const std::filesystem::path kFolder =
    std::filesystem::temp_directory_path() / ("cloud_bench" + std::to_string(getpid()));

// The same number gives the same id each time, so a player's new result goes to the path that
// FillRanking already filled for him.
PlayerKey KeyOfPlayer(int64_t number) { return PlayerKey::Of(std::to_string(number)); }
std::string RankedPlayer(int64_t number) { return KeyOfPlayer(number).id; }

Json ResultOf(int64_t number, int64_t damage) {
    return {{"uid", RankedPlayer(number)},
            {"username", "Guest"},
            {"country", "us"},
            {"season-id", kSeason.season},
            {"highest_damage", damage}};
}

// Runs the season's due jobs first, then writes all entries in one transaction. The factor and the
// modulus share no divisor, so up to 100003 entries all differ in damage and lie out of order: 12
// gets 95028, 13 gets 102947 - 100003 = 2944.
void FillRanking(CloudTree& tree, int64_t entries) {
    SeasonClock::RunAllDueJobs(tree, kSeason.Time());
    tree.Transaction([&] {
        for (int64_t i = 0; i < entries; ++i)
            tree.Write(kBest.path + "/" + RankedPlayer(i), ResultOf(i, i * 7919 % 100'003));
    });
}

// The best hundred must not cost more because the ranking is long.
void CloudTop(benchmark::State& state) {
    std::filesystem::create_directories(kFolder);
    {
        // The inner block closes the file before its folder is removed.
        CloudFile file(kFolder / "cloud.db");
        FillRanking(file, state.range(0));
        for (auto _ : state) benchmark::DoNotOptimize(file.Read(kBest));
    }
    std::filesystem::remove_all(kFolder);
}
BENCHMARK(CloudTop)->Arg(1000)->Arg(kLongRanking)->Unit(benchmark::kMicrosecond);

// Each round all players have a new result at the same moment, and look at the ranking. `play` does that for
// one.
void MeasureCrowd(benchmark::State& state, const std::function<void(int player, const Json& request)>& play) {
    // Changes only while no player's thread runs, so it needs no lock; `refused` is raised by many
    // threads at once and is atomic.
    int64_t round = 0;
    std::atomic<int> refused = 0;
    auto meet = [&] {
        ++round;
        std::vector<std::thread> players;
        for (int player = 0; player < kPlayers; ++player)
            players.emplace_back([&, player] {
                // Each round beats the one before it and the filled entries, which stay below
                // 100003: player 5 sends 1000005, then 2000005. So all the players crowd at the
                // top each time.
                const Json result = ResultOf(player, 1'000'000 * round + player);
                try {
                    play(player, {{"update", {{kBest.path + "/" + RankedPlayer(player), result}}}});
                } catch (const std::exception&) {
                    // An exception that left the thread would end the program, so a refusal is
                    // counted instead and the round goes on.
                    ++refused;
                }
            });
        for (std::thread& player : players) player.join();
    };
    meet();  // nobody comes to his first question at once
    for (auto _ : state) meet();
    // The untimed first round counts here too: 5 iterations make 6 rounds of 200 players, so 1200
    // is the most.
    state.counters["refused"] = refused.load();
}

void CloudCrowdOfFile(benchmark::State& state) {
    std::filesystem::create_directories(kFolder);
    {
        // One CloudFile for each player, all on the same path: they meet in the file, and no
        // thread uses another's object.
        std::vector<std::unique_ptr<CloudFile>> files;
        for (int player = 0; player < kPlayers; ++player)
            files.push_back(std::make_unique<CloudFile>(kFolder / "cloud.db"));
        FillRanking(*files[0], kLongRanking);
        MeasureCrowd(state, [&](int player, const Json& request) {
            const Account::User me{RankedPlayer(player), ""};
            files[player]->Transaction(
                [&] { CloudServer::Answer(*files[player], request, me, kSeason.Time()); });
            CloudServer::Read(*files[player], kBest, me, kSeason.Time());
        });
    }
    std::filesystem::remove_all(kFolder);
}
BENCHMARK(CloudCrowdOfFile)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

void CloudCrowdOfServer(benchmark::State& state) {
    if (!TestWorld::HasServer()) return state.SkipWithError("there is no server");
    TestWorld world;
    world.Ask(fmt::format("SELECT pass({} - clock())", kSeason.Time().time_since_epoch().count()));
    // As FillRanking does it, in one go.
    world.Ask(fmt::format(
        "INSERT INTO leaves (path, value) SELECT concat_ws(E'\\t', 'trial-of-god-ranking', '81', id, field), "
        "value"
        " FROM generate_series(0, {}) i, LATERAL (SELECT 'u' || left(encode(sha256(i::text::bytea), 'hex'), "
        "32)) player (id),"
        " LATERAL (VALUES ('uid', '\"' || id || '\"'), ('username', '\"Guest\"'), ('country', '\"us\"'),"
        "   ('season-id', '81'), ('highest_damage', (i::bigint * 7919 % 100003)::text)) fields (field, "
        "value)",
        kLongRanking - 1));
    // After so many new rows at once the planner needs fresh statistics to choose its plans by.
    world.Ask("ANALYZE leaves");
    for (int64_t keeper = 0; keeper < state.range(0); ++keeper) world.AddKeeper();
    std::vector<std::unique_ptr<DatabaseWorld>> lines;
    // Each player has a line of his own and calls Now on it here, before the threads use it.
    for (int player = 0; player < kPlayers; ++player) {
        lines.push_back(std::make_unique<DatabaseWorld>(world.players));
        lines.back()->Now();
    }
    MeasureCrowd(state, [&](int player, const Json& request) {
        const PlayerKey me = KeyOfPlayer(player);
        lines[player]->Ask(request, me);
        lines[player]->Read(kBest, me);
    });
}
BENCHMARK(CloudCrowdOfServer)
    ->ArgName("keepers")
    ->Arg(1)
    ->Arg(4)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->Iterations(5);

}  // namespace
