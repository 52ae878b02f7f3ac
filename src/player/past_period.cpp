#include "player/past_period.h"

#include <nlohmann/json.hpp>

#include "engine/storage/preferences.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

// Not a record of the player's: it is written with the next of them, and a backup does not need it.
static std::string KeyOf(const std::string& what) { return "past." + what; }

// Pairs of a period and what was done in it; the one that he has left longest ago stands first.
static Json PeriodsOf(const std::string& what) {
    Json periods = JsonTree::TryParse(Preferences::Instance().GetText(KeyOf(what)));
    return periods.is_array() ? periods : Json::array();
}

static auto Entry(Json& periods, int64_t period) {
    return std::ranges::find_if(periods, [period](const Json& entry) { return entry[0] == period; });
}

Json PastPeriod::Find(const std::string& what, int64_t period) {
    Json periods = PeriodsOf(what);
    const auto entry = Entry(periods, period);
    return entry == periods.end() ? Json() : (*entry)[1];
}

void PastPeriod::Keep(const std::string& what, int64_t period, const Json& done) {
    constexpr size_t kKept = 40;  // a clock may stay wrong for many starts, and each may begin a new one
    Json periods = PeriodsOf(what);
    if (const auto before = Entry(periods, period); before != periods.end()) periods.erase(before);
    periods.push_back({period, done});
    if (periods.size() > kKept) periods.erase(periods.begin());
    Preferences::Instance().SetText(KeyOf(what), JsonTree::Print(periods));
}

Json PastPeriod::EndAndBegin(const std::string& what, int64_t ended, int64_t begun, const Json& done) {
    const Json before = ended == begun ? Json() : Find(what, begun);
    Keep(what, ended, done);
    return before;
}

bool PastPeriod::EndAndBegin(const StoredRecord& done, int64_t ended, int64_t begun, StoredRecord& before) {
    Json json;
    done.ToJson(json);
    json = EndAndBegin(std::string(done.key), ended, begun, json);
    return !json.is_null() && before.InsertJson(json);
}

static constexpr const char* kNumbers = "day";

int64_t PastPeriod::DayOf(DateTime date) {
    const int64_t day = TimeManager::ToDays(date);
    const Json number = Find(kNumbers, day);
    return number.is_null() ? day : number.get<int64_t>();
}
int64_t PastPeriod::Today() { return DayOf(TimeManager::Instance().SeasonNow()); }
void PastPeriod::KeepNumberOfToday(DateTime dateBefore) {
    Keep(kNumbers, TimeManager::Instance().NowInDays(), DayOf(dateBefore));
}

void PastPeriod::BeginEnergyDay(EnergyType type, int64_t ended, int64_t begun, int refilled) {
    EnergyUserData& energies = BaseUser::Instance().EnergyUserData;
    const int energy = energies.GetEnergy(type);
    const std::string what = ToText(type);
    // Of each day: what there was to use, and what is left of it.
    const Json last = Find(what, ended), before = Find(what, begun);
    Keep(what, ended, {last.is_array() ? last[0] : Json(energy), energy});
    const int left = before.is_array() ? before[1].get<int>() : 0;
    const int used = before.is_array() ? std::max(before[0].get<int>() - left, 0) : 0;
    const bool isBack = before.is_array() && begun < ended;
    const int now = isBack ? left : std::max(refilled - used, 0);
    Keep(what, begun, {now + used, now});
    if (now == energy) return;
    energies.AddEnergy(type, now - energy);
    energies.QueueSave();
}
