// Saving a player who has everything, on the frame in which it happens. The limit is the copying of as much
// text; a frame has 16,667 us.
#include <benchmark/benchmark.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "data/data_storage.h"
#include "engine/core/app.h"
#include "engine/storage/preferences.h"
#include "player/base_user.h"

static BaseUser& FullPlayer() {
    static World world;
    static const bool isLoaded = [] {
        App::dataFolder = std::filesystem::temp_directory_path() / "player_bench";
        std::filesystem::remove_all(App::dataFolder);
        std::filesystem::create_directories(App::dataFolder);
        Preferences::Close();
        DataStorage::Instance().LoadData();
        // What features that are not in the game yet will keep: runes, quests, offers.
        std::string runes;
        for (int i = 0; i < 300; ++i)
            runes += (i ? "," : "") + std::string(R"({"i":3,"q":1,"t":12,"0":5,"1":20,"2":0.5,"3":)") +
                     std::to_string(i) + R"(,"4":0})";
        Preferences::Instance().SetText("assetsory_data", R"({"0":{"4":[)" + runes + "]}}");
        Preferences::Instance().SetText("shop_data", R"({"09":[)" + runes + "]}");
        BaseUser& player = BaseUser::Instance();
        player.LoadData();
        player.RefreshData();
        for (HeroItem& hero : player.ProgressData.Heroes) hero.GiveSkin(3);
        for (auto* trees : {&player.ProgressData.TowerUpgrades, &player.ProgressData.TowerUpgradesPurple})
            for (Upgrade& tree : *trees) tree.SetItemLevel(4, 5);
        return true;
    }();
    (void)isLoaded;
    return BaseUser::Instance();
}

// What a frame pays in which he is saved, and the next one, which takes the texts.
static void SavePlayer(benchmark::State& state) {
    BaseUser& player = FullPlayer();
    auto frame = [] {
        const auto start = std::chrono::steady_clock::now();
        World::Instance().RunFrame(World::kStep, 1);
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    };
    for (auto _ : state) {
        player.MoneyData.SetRuby(player.MoneyData.Ruby() + 1);
        player.ProgressData.SaveData();
        const double first = frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(16));
        state.SetIterationTime(first + frame());
    }
}
BENCHMARK(SavePlayer)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(100);

// The same when the app is left, which waits for the disk too.
static void LeaveApp(benchmark::State& state) {
    BaseUser& player = FullPlayer();
    for (auto _ : state) {
        player.MoneyData.SetRuby(player.MoneyData.Ruby() + 1);
        App::save();
        Preferences::Instance().WriteNow();
    }
}
BENCHMARK(LeaveApp)->Unit(benchmark::kMicrosecond);

static void CopyPlayerText(benchmark::State& state) {
    const std::string text = FullPlayer().CopyForCloud();
    for (auto _ : state) {
        std::string copy(text.data(), text.size());
        benchmark::DoNotOptimize(copy);
    }
    state.counters["bytes"] = static_cast<double>(text.size());
}
BENCHMARK(CopyPlayerText)->Unit(benchmark::kMicrosecond);
