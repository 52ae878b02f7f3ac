// Reading the game's tables, beside the least that it could cost: reading the same files and splitting them.
// "/10" is a game with ten times the rows.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <fstream>

#include "data/data_storage.h"
#include "engine/core/content.h"
#include "engine/core/strings.h"

namespace fs = std::filesystem;

// The tables with every row as often as asked. The other measurements read the game's own folder again.
struct UsedRows {
    const std::string game = Content::folder;

    explicit UsedRows(int times) {
        if (times == 1) return;
        const fs::path folder = fs::temp_directory_path() / ("tables_x" + std::to_string(times));
        fs::remove_all(folder);
        fs::create_directories(folder);
        fs::copy(fs::path(game) / "settings", folder / "settings");
        for (const auto& entry : fs::recursive_directory_iterator(fs::path(game) / "tables")) {
            if (entry.path().extension() != ".csv") continue;
            const fs::path to = folder / fs::relative(entry.path(), game);
            fs::create_directories(to.parent_path());
            std::ifstream file(entry.path());
            std::string header, rows((std::getline(file, header), std::istreambuf_iterator<char>(file)), {});
            std::ofstream out(to);
            out << header << "\n";
            // Messages and countries are found by their codes, which may not come twice.
            const std::string kind = to.parent_path().filename();
            const bool isOnce = kind == "server_message" || to.filename() == "country.csv";
            for (int i = 0; i < (isOnce ? 1 : times); ++i) out << rows;
        }
        Content::folder = folder;
    }
    ~UsedRows() { Content::folder = game; }
};

static void LoadTables(benchmark::State& state) {
    const UsedRows rows(static_cast<int>(state.range(0)));
    for (auto _ : state) {
        TableLoad load;
        DataStorage::ReadAll(load);
        BaseData::Instance().FreeOldData();
    }
}
BENCHMARK(LoadTables)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);

static void SplitCells(benchmark::State& state) {
    const UsedRows rows(static_cast<int>(state.range(0)));
    TableLoad load;
    DataStorage::ReadAll(load);
    std::vector<std::string> files = load.files;
    std::erase_if(files,
                  [](const std::string& file) { return file.find("maps/") != file.npos; });  // read later
    for (auto _ : state) {
        size_t cells = 0;
        for (const std::string& file : files) {
            const std::string text = *Content::Read(file);
            for (std::string_view line : Split(text, '\n')) cells += Split(line, ',').size();
        }
        benchmark::DoNotOptimize(cells);
    }
}
BENCHMARK(SplitCells)->Arg(1)->Arg(10)->Unit(benchmark::kMillisecond);
