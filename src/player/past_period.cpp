#include "player/past_period.h"

#include <nlohmann/json.hpp>

#include "engine/storage/preferences.h"

Json PastPeriod::Turn(const std::string& what, int64_t ended, int64_t begun, const Json& done) {
    constexpr size_t kKept = 40;  // a clock may stay wrong for many starts, and each may begin a new one
    // Not a record of the player's: it is written with the next of them, and a backup does not need it.
    Preferences& preferences = Preferences::Instance();
    const std::string key = "past." + what;
    // Pairs of a period and what was done in it; the one that he has left longest ago stands first.
    Json periods = JsonTree::TryParse(preferences.GetText(key));
    if (!periods.is_array()) periods = Json::array();
    auto find = [&periods](int64_t period) {
        return std::ranges::find_if(periods, [period](const Json& entry) { return entry[0] == period; });
    };
    if (const auto before = find(ended); before != periods.end()) periods.erase(before);
    periods.push_back({ended, done});
    if (periods.size() > kKept) periods.erase(periods.begin());
    preferences.SetText(key, JsonTree::Print(periods));
    const auto before = ended == begun ? periods.end() : find(begun);
    return before == periods.end() ? Json() : (*before)[1];
}

bool PastPeriod::Turn(const StoredRecord& done, int64_t ended, int64_t begun, StoredRecord& before) {
    Json json;
    done.ToJson(json);
    json = Turn(std::string(done.key), ended, begun, json);
    return !json.is_null() && before.InsertJson(json);
}

bool PastPeriod::IsNew(const std::string& what, int64_t ended, int64_t begun) {
    return Turn(what, ended, begun, Json(true)).is_null();
}
