// The colosseum and the trial of gods on the server. At a season's end each entry gets its place and loses
// its mark "claimed"; the player's game then pays the reward and puts the mark back.
#include <fmt/format.h>

#include <cfloat>

#include "engine/core/strings.h"
#include "platform/local/cloud_world.h"
#include "platform/local/server/contest.h"

namespace {

// What the colosseum and the trial share: the steps at a season's end, the checks of an entry's
// numbers and the guard over place and prize. They differ in where entries lie: the colosseum
// keeps one list for good and tells seasons apart by "standing", the trial has a list for each
// season.
class SeasonContest : public Contest {
  public:
    void End(CloudTree& file, int season) const override {
        file.Write(Current() + "/live-session", false);
        const std::string list = List(season);
        const std::vector<std::string> ranked = Ranked(file, season);
        for (size_t i = 0; i < ranked.size(); ++i) {
            // Places count from 1 through the whole list, not just for the hall. 0 means no place,
            // which KeepPrize relies on.
            file.Write(list + "/" + ranked[i] + "/rank", i + 1);
            file.Write(list + "/" + ranked[i] + "/claimed", false);
        }
        WriteHall(file, trees[2], list, ranked);
    }

  protected:
    // The order of the trees matters: Current takes the second one, and End writes the hall into
    // the third.
    SeasonContest(const std::string& name, const std::string& key, size_t entryDepth)
        : Contest(name, {key + "-ranking", "curr-session-" + key, key + "-ranking-prev"}, entryDepth) {}

    const std::string& Current() const { return trees[1]; }
    virtual std::string List(int season) const = 0;
    // The best first.
    virtual std::vector<std::string> Ranked(CloudTree& file, int season) const = 0;

    static void RefuseUnreadable(const Json& entry) {
        RefuseUnless(entry,
                     {"season-id", "season-id-prev", "rank", "rank-prev", "stamina", "attacks", "stage-clear",
                      "total-time-clear"},
                     IsWholeNumber);
        // Checked as a double before it is read as a float, since the conversion of a value beyond
        // a float's range is undefined. Values too small for a normal float are refused as well,
        // which suits the lower bound in the trial's Ranked.
        RefuseUnless(entry, {"highest_damage"}, [](const Json& value) {
            return value == 0 || (value.is_number() && std::abs(value.get<double>()) < FLT_MAX &&
                                  std::isnormal(value.get<float>()));
        });
        RefuseUnless(entry, {"claimed"}, [](const Json& value) { return value.is_boolean(); });
    }

    // Only a season's end gives a place, and a prize that waits. The player's game takes both away.
    static void KeepPrize(CloudTree& file, const std::string& path, const Json& before, const Json& after) {
        // The update is already in the file, so this corrects it there; `after` keeps what the
        // game sent. With place 3 before, 3 and 0 may stay, while 1 is set to 0.
        const int place = Count(Field(after, "rank"));
        if (place != 0 && place != Count(Field(before, "rank"))) file.Write(path + "/rank", 0);
        // A mark that turns false without having been false before goes back to true, or a game
        // could announce a prize to itself.
        if (Field(after, "claimed") == false && Field(before, "claimed") != false)
            file.Write(path + "/claimed", true);
    }

    static Json Dates(int season) {
        auto seconds = [](SeasonTime time) {
            return time.Time().time_since_epoch() / std::chrono::seconds(1);
        };
        return {{"seasonid", season},
                {"live-session", true},
                {"start-session", seconds({season, 0})},
                {"end-session", seconds({season, SeasonTime::kLiveHours})},
                {"time-wait", seconds({season + 1, 0})}};
    }
    static Json EntryOf(const Rival& rival, int season) {
        return {
            {"uid", rival.uid}, {"username", rival.name}, {"country", rival.country}, {"season-id", season}};
    }
};

// A player has one entry, which waits with its reward for as long as he stays away.
class ColosseumContest final : public SeasonContest {
  public:
    ColosseumContest() : SeasonContest("colosseum", "colosseum", 2) {}

    void Begin(CloudTree& file, int season) const override { file.Write(Current(), Dates(season)); }

    void AddRivalResult(CloudTree& file, int season, const Rival& rival) const override {
        Json entry = EntryOf(rival, season);
        // Rounded to whole numbers, because Count takes a fraction for 0 and Standing would then
        // give nothing to rank by.
        entry["stage-clear"] = std::lround(rival.result.at(0));
        entry["total-time-clear"] = std::lround(rival.result.at(1));
        entry["standing"] = Standing(entry);
        file.Write(results + "/" + rival.uid, entry);
    }

    void RemovePlannedSeason(CloudTree& file, int season) const override {
        // Finds everything from that season's lowest standing upward, so entries of still later
        // seasons go as well.
        for (const std::string& uid :
             file.KeysByNumber(results, "standing", static_cast<double>(Lowest(season))))
            file.Write(results + "/" + uid, {});
    }

    bool RankResult(CloudTree& file, SeasonTime now, const std::vector<std::string>& keys, const Json& before,
                    const Json& after) const override {
        RefuseUnreadable(after);
        KeepPrize(file, results + "/" + keys[1], before, after);
        // A claim leaves an entry without stages.
        const Json standing = Standing(after);
        // The server reckons this number itself, whatever the game has sent. With null the entry
        // has nothing by which Ranked could find it.
        file.Write(results + "/" + keys[1] + "/standing", standing);
        return standing.is_null() || (now.IsLive() && Field(after, "season-id") == now.season);
    }

  private:
    // These bounds keep the parts of a standing apart: a season is worth 10,000,000,000 and a
    // stage 10,000,000. With the season held to 99,999 the sum stays below 2^53, so the double
    // that KeysByNumber is given is exact.
    static constexpr int64_t kMostSeconds = 9'999'999, kMostStages = 999;

    static int64_t Lowest(int season) { return season * (kMostStages + 1) * (kMostSeconds + 1); }
    // One number that orders all entries: by season, then more stages, then less time.
    static Json Standing(const Json& entry) {
        const int stages = Count(Field(entry, "stage-clear")),
                  seconds = Count(Field(entry, "total-time-clear"));
        if (stages == 0 || seconds == 0) return {};
        // Season 12 with 30 stages in 4,000 seconds: 120,000,000,000 + 300,000,000 + 9,995,999 =
        // 120,309,995,999.
        return Lowest(std::min(Count(Field(entry, "season-id")), 99'999)) +
               std::min<int64_t>(stages, kMostStages) * (kMostSeconds + 1) +
               std::max<int64_t>(0, kMostSeconds - seconds);
    }
    std::string List(int) const override { return results; }
    std::vector<std::string> Ranked(CloudTree& file, int season) const override {
        return file.KeysByNumber(results, "standing", static_cast<double>(Lowest(season)));
    }
};

class TrialContest final : public SeasonContest {
  public:
    TrialContest() : SeasonContest("trial", "trial-of-god", 3) {}

    void Begin(CloudTree& file, int season) const override {
        Json record = Dates(season);
        record["seasonid-prev"] = season - 1;
        // Season 7 has god 1 and announces god 2.
        record["god-id"] = (season - 1) % kGods;
        record["god-id-upcoming"] = season % kGods;
        file.Write(Current(), record);
    }

    void AddRivalResult(CloudTree& file, int season, const Rival& rival) const override {
        Json entry = EntryOf(rival, season);
        entry["highest_damage"] = std::lround(rival.result.at(0));
        file.Write(List(season) + "/" + rival.uid, entry);
    }

    bool IsListOf(int season, const std::string& list) const override {
        return list == std::to_string(season);
    }

    // Judges `after` as the game sent it, not as KeepPrize has corrected it in the file. So a late
    // entry that brings a new place is refused, and so is one that was not there before.
    bool RankResult(CloudTree& file, SeasonTime now, const std::vector<std::string>& keys, const Json& before,
                    const Json& after) const override {
        RefuseUnreadable(after);
        KeepPrize(file, Join(keys, "/"), before, after);
        if (now.IsLive() && IsListOf(now.season, keys[1])) {
            // A change of name leaves the damage equal and passes without a fight.
            if (Damage(after) != Damage(before) && !HasFought(after))
                throw CloudWorld::Refused("that damage was not done in this season");
            return Field(after, "season-id") == now.season;
        }
        // A claim leaves place and damage as they are; a late result would change one of them.
        return !before.is_null() && Count(Field(before, "rank")) == Count(Field(after, "rank")) &&
               Damage(before) == Damage(after);
    }

    void Forget(CloudTree& file, int season) const override { file.Forget(List(season)); }

  private:
    static constexpr int kGods = 5;

    // He has taken one of its attacks. The first games did not number them; those have fewer left.
    static bool HasFought(const Json& entry) {
        return Count(Field(entry, "attacks")) > 0 ||
               Count(Field(entry, "stamina")) < CloudWorld::Settings().at("attacksOfTrial").get<int>();
    }
    // Read as a float, so that two spellings of the same float count as equal damage. No damage at
    // all counts as 0.
    static float Damage(const Json& entry) {
        const Json damage = Field(entry, "highest_damage");
        return damage.is_number() ? damage.get<float>() : 0;
    }
    std::string List(int season) const override { return fmt::format("{}/{}", results, season); }
    std::vector<std::string> Ranked(CloudTree& file, int season) const override {
        // For a float, min() is the smallest positive normal value and not the lowest one, so
        // entries with damage 0 get no place.
        return file.KeysByNumber(List(season), "highest_damage", std::numeric_limits<float>::min());
    }
};

}  // namespace

const Contest& Contest::Colosseum() {
    // Made at the first call and kept until the program ends, so jobs may hold a reference to it.
    static const ColosseumContest contest;
    return contest;
}

const Contest& Contest::Trial() {
    static const TrialContest contest;
    return contest;
}
