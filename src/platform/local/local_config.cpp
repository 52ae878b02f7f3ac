/*
 * Builds the remote values as a map of texts and serves them in two steps: a fetch fills one map,
 * and activating copies it to the map that the game reads. The values come from the settings file,
 * then the event schedule computed from its calendar, then the switches of a play, each able to
 * replace what came before. The schedule is worked out at each call from the current season time,
 * while the file is read once. A direct lookup also exists that passes by both steps.
 */
#include "platform/local/local_config.h"

#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/play/play.h"
#include "platform/local/cloud_world.h"

namespace {

struct RemoteSwitches : Referable {
    std::map<std::string, std::string> values;
    std::vector<int> openEvents;
};

// Gives the first window whose end lies after today; the end day itself no longer belongs to it. A
// missing or malformed field throws, and Schedule catches that for the entry.
Json EventWindow(const Json& entry, std::chrono::sys_days today) {
    using namespace std::chrono;
    if (!entry.contains("days")) return {{"seasionId", 1}, {"isLive", true}, {"startTime", -1}};
    const days length(entry.at("days").get<int>());
    sys_days start;
    int season = 0;
    if (entry.contains("yearly")) {
        const std::string first = entry.at("yearly");
        // Last year's may still be running.
        season = static_cast<int>(year_month_day(today).year()) - 2;
        // The first year tried is the last one. For "12-20" with 30 days, on 5 January 2024 the
        // window from 20 December 2023 ends on 19 January, so the loop stops there with season
        // 2023.
        do start = ReadDay(std::to_string(++season) + "-" + first).value();
        while (start + length <= today);
    } else {
        // At least one day, since the next lines divide by it.
        const days every(std::max(entry.at("every").get<int>(), 1));
        start = ReadDay(entry.at("since").get<std::string>()).value();
        // Counts the windows that are over. With 3 days every 10, day 2 gives 0 and season 1; day
        // 12 gives 9 / 10 + 1 = 1, so the start is day 10 and the season 2; day 13 gives 10 / 10 +
        // 1 = 2, so the start is day 20. Before the first window has ended the count is 0, even if
        // it has not begun.
        const int over = today < start + length ? 0 : static_cast<int>((today - start - length) / every) + 1;
        start += every * over;
        season = over + 1;
    }
    auto seconds = [](sys_days day) { return sys_seconds(day).time_since_epoch().count(); };
    return {{"seasionId", season},
            {"isLive", true},
            {"startTime", std::max<int64_t>(seconds(start), 0)},  // below 0 it would run for ever
            {"endTime", seconds(start + length)}};
}

std::map<std::string, std::string> RemoteValues() {
    std::map<std::string, std::string> values;
    const RemoteSwitches& switches = World::Instance().Service<RemoteSwitches>();
    // Read and parsed on the first call only, so a change to the file shows after a restart.
    static const Json file = JsonTree::TryParse(Content::Read("settings/remote.json").value_or(""));
    if (!file.contains("values") || !file.contains("calendar")) {
        Log::Error("settings/remote.json is missing, or lacks its values or its calendar");
    } else {
        // Texts are taken without quotes; other values become their JSON text, so true is given as
        // "true".
        for (const auto& [key, value] : file["values"].items())
            values[key] = value.is_string() ? value.get<std::string>() : JsonTree::Print(value);
        Json schedule = LocalCalendar::Schedule(file["calendar"], CloudWorld::SeasonNow());
        const int64_t now = CloudWorld::SeasonNow().time_since_epoch() / std::chrono::seconds(1);
        for (int event : switches.openEvents) {
            Json& window = schedule["eventConfig"][std::to_string(event)];
            // An event that the calendar lacks gets a start of -1 and no end, so the shift below
            // passes it by.
            if (window.is_null()) window = {{"seasionId", 1}, {"startTime", -1}};
            // This also overrules an entry whose "live" is false. The shift moves both ends alike
            // and so keeps the length: at 1000, a window from 1600 to 2600 is early by 601 and
            // becomes 999 to 1999. Naming the event twice changes nothing, as early is then 0.
            window["isLive"] = true;
            // Its next window begins now.
            if (const int64_t early = window["startTime"].get<int64_t>() - now + 1; early > 0)
                for (const char* end : {"startTime", "endTime"})
                    window[end] = window[end].get<int64_t>() - early;
        }
        values["event_config"] = JsonTree::Print(schedule);
    }
    // Done last, so that a switch wins over the file and even over the computed "event_config".
    for (const auto& [key, value] : switches.values) values[key] = value;
    return values;
}

class LocalConfig final : public RemoteConfig {
  public:
    void Fetch(double, Callback<State> answer) override {
        auto tell = [this, answer](bool isReached) {
            // A failed fetch leaves the values of the last good one in place for Activate.
            if (isReached) fetched = RemoteValues();
            answer(isReached ? State::Done : State::Failed);
        };
        CloudWorld::Instance().Reach({this, "fetch", tell});
    }
    void Activate(Callback<> answer) override {
        active = fetched;
        Answers::Add(answer);
    }
    // The test with contains keeps the lookup from adding an empty entry for each unknown key.
    std::string Text(const std::string& key) override { return active.contains(key) ? active[key] : ""; }

  private:
    std::map<std::string, std::string> fetched, active;
};

}  // namespace

std::unique_ptr<RemoteConfig> RemoteConfig::Local() { return std::make_unique<LocalConfig>(); }

Json LocalCalendar::Schedule(const Json& calendar, DateTime now) {
    Json events = Json::object();
    for (const Json& entry : calendar) {
        // Each entry is tried by itself, so a bad one is logged and left out while the others
        // still count. Of two entries with the same event the later replaces the earlier.
        try {
            Json window = EventWindow(entry, std::chrono::floor<std::chrono::days>(now));
            window["isLive"] = entry.value("live", true);
            events[std::to_string(entry.at("event").get<int>())] = std::move(window);
        } catch (const std::exception&) {
            Log::Error("settings/remote.json: the calendar's entry " + JsonTree::Print(entry) +
                       " cannot be read");
        }
    }
    return {{"eventConfig", events}};
}

// Works out the values afresh, so it sees switches at once, without Fetch or Activate.
std::string LocalRemoteValue(const std::string& key) { return RemoteValues()[key]; }

PLAY_SWITCH(remote) {
    if (words.size() < 2) return "needs a key behind a point, and a value";
    const std::string value = Join({words.begin() + 1, words.end()}, " ");
    // For "none" an empty text is stored, not erased, because only an entry here can cover the
    // value from the file.
    World::Instance().Service<RemoteSwitches>().values[std::string(words[0])] = value == "none" ? "" : value;
    return "";
}

PLAY_SWITCH(event) {
    int event = 0;
    if (!ParseNumber(words[0], event)) return "needs the number of an event";
    World::Instance().Service<RemoteSwitches>().openEvents.push_back(event);
    return "";
}
