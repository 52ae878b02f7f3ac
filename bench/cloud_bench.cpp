// The best hundred of a ranking must not cost more because the ranking is long.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "platform/local/cloud_file.h"

static void CloudTop(benchmark::State& state) {
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "cloud_bench";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    {
        CloudFile file(folder / "cloud.db");
        file.Transaction([&] {
            for (int64_t i = 0; i < state.range(0); ++i) {
                const std::string id = "u" + std::to_string(i);
                file.Write(
                    "ranking/" + id,
                    {{"uid", id}, {"username", "Guest"}, {"country", "us"}, {"elo", i * 7919 % 100003}});
            }
        });
        for (auto _ : state) benchmark::DoNotOptimize(file.Read({"ranking", "elo", 100}));
    }
    std::filesystem::remove_all(folder);
}
BENCHMARK(CloudTop)->Arg(1000)->Arg(100000)->Unit(benchmark::kMicrosecond);
