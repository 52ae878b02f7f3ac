#include "player/past_period.h"

#include <nlohmann/json.hpp>

#include "engine/storage/preferences.h"

Json PastPeriod::Turn(const std::string& what, int64_t ended, int64_t begun, const Json& done) {
    constexpr size_t kKept = 8;  // a clock may stay wrong for several starts, and each may begin a new one
    // Not a record of the player's: it is written with the next of them, and a backup does not need it.
    Preferences& preferences = Preferences::Instance();
    const std::string key = "past." + what;
    Json periods = JsonTree::TryParse(preferences.GetText(key));
    if (!periods.is_object()) periods = Json::object();
    periods.erase(std::to_string(ended));
    periods[std::to_string(ended)] = done;
    if (periods.size() > kKept) periods.erase(periods.begin());
    preferences.SetText(key, JsonTree::Print(periods));
    return ended == begun ? Json() : periods.value(std::to_string(begun), Json());
}

bool PastPeriod::Turn(const IData& done, int64_t ended, int64_t begun, IData& before) {
    Json json;
    done.ToJson(json);
    json = Turn(std::string(done.key), ended, begun, json);
    return !json.is_null() && before.InsertJson(json);
}
