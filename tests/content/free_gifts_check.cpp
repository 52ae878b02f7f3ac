// Whatever gives something has a measure, and tools/balance/free_gifts.csv knows them all.
#include "content/content_check.h"
#include "content/sources.h"
#include "data/ads_placement.h"
#include "data/csv.h"
#include "data/data_storage.h"
#include "data/records/social.h"
#include "engine/core/strings.h"

namespace {

// Who hands things over or lets them come back with time, except for the ways themselves and the testers'
// tools.
std::set<std::string> Givers() {
    // Compared with the start of the path. The dot in "src/player/counters." lets it match that
    // header and source, but not a file such as counters_view.cpp.
    constexpr std::string_view kWays[] = {"src/rewards/", "src/player/counters.", "src/player/past_period.",
                                          "src/dev/"};
    // Kept without "src/" and the ending, the way the table writes them: "src/shop/chest.cpp"
    // becomes "shop/chest". A header and its source thus count as one giver.
    std::set<std::string> givers;
    for (const SourceFile& file : Sources()) {
        if (std::ranges::any_of(kWays, [&](std::string_view way) { return file.path.starts_with(way); }))
            continue;
        for (size_t at = 2; at < file.tokens.size(); ++at)
            if ((file.Word(at) == "GiveGifts" && file.Word(at - 2) == "RewardUtils") ||
                file.Word(at) == "AddEnergy" || file.Word(at) == "AddRegained" ||
                file.Word(at) == "BeginEnergyDay")
                givers.insert(file.path.substr(4, file.path.rfind('.') - 4));
    }
    return givers;
}

}  // namespace

CONTENT_CHECK(FreeThings) {
    const std::string path = "tools/balance/free_gifts.csv";
    const CsvTable table(path, ProjectFile(path), &faults);
    auto cell = [&table](size_t row, std::string_view column) {
        return std::string(table[row].Find(column).value_or(""));
    };
    // Gives -1 for a cell that is missing or holds no number, which fails both tests below just as
    // a wrong number would.
    auto number = [&cell](size_t row, std::string_view column) {
        double value = 0;
        return ParseNumber(cell(row, column), value) ? value : -1;
    };
    std::set<std::string> known;
    double honest = 0;
    // A pass of its own, because the honest row may stand below the free ones that are measured by
    // it. Without such a row honest stays 0, and every free row that brings more than 0 is told.
    for (size_t row = 0; row < table.Count(); ++row) {
        known.insert(cell(row, "where"));
        if (cell(row, "kind") == "honest") honest = number(row, "rubies_an_hour");
    }
    const std::set<std::string> periods{"hour", "day", "season", "once"};
    for (size_t row = 0; row < table.Count(); ++row) {
        if (cell(row, "kind") != "free") continue;
        if (number(row, "most") < 1 || !periods.contains(cell(row, "per")))
            table.Fault(static_cast<int>(row) + 2, "most", "say how many there are, and in which time");
        const double rubies = number(row, "rubies_an_hour");
        // With 30 rubies in an honest hour, 60 still pass and 61 do not. Below 0 is also what an
        // unreadable cell gives.
        if (rubies < 0 || rubies > 2 * honest)
            table.Fault(static_cast<int>(row) + 2, "rubies_an_hour",
                        "is more than two honest hours of battles bring");
    }
    // Compared both ways: a giver that the table lacks, and a row whose file gives nothing any
    // more. Rows of every kind count as known, not only the free ones.
    const std::set<std::string> givers = Givers();
    for (const std::string& giver : givers)
        if (!known.contains(giver)) faults.push_back("src/" + giver + " gives something without a measure");
    for (const std::string& where : known)
        if (!givers.contains(where)) faults.push_back(path + ": " + where + " gives nothing");
}

CONTENT_CHECK(Videos) {
    DataStorage::Instance().LoadData();
    std::map<AdsPlacementType, int> limits;
    // Several rows for one placement add up: limits of 2 and 3 make 5.
    for (const AdsLimitData* row : BaseData::Instance().GetTableRows<TableKind::DAILY_ADS_LIMIT_DATA>())
        limits[row->Placement] += row->Limit;
    // Goes by the names of the enum rather than by the rows, so a placement without a row is found
    // too. A sum below 1 counts as none.
    for (const auto& placement : NamesOf(AdsPlacementType{}).Entries())
        if (const auto limit = limits.find(static_cast<AdsPlacementType>(placement.value));
            limit == limits.end() || limit->second < 1)
            faults.push_back("tables/ads/daily_limit.csv has no number for " + std::string(placement.name));
}
