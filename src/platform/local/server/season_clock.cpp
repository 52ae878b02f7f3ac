/*
 * Carries each contest from the hour noted under "server/" to the present one by a list of jobs:
 * let rivals play, end a season, begin the next, forget old ones, note how far it came. DoDueJobs
 * runs the list under the contest's lock and all lanes; Due hands it out unlocked. ApplyUpdate
 * first brings the contests it touches up to date, then reads the old entries, lets the update be
 * written and has the new ones ranked. The functions of Contest at the end help contests to read
 * entries and fill the hall.
 */
#include "platform/local/server/season_clock.h"

#include <fmt/format.h>

#include <climits>
#include <set>
#include <span>

#include "engine/core/log.h"
#include "engine/core/strings.h"
#include "platform/local/cloud_world.h"
#include "platform/local/server/past_seasons.h"

namespace {

constexpr std::chrono::sys_days kFirstSeason = std::chrono::year(2023) / 11 / 20;  // a Monday

std::vector<std::string> KeysOfPath(std::string_view path) {
    const std::vector<std::string_view> keys = CloudDatabase::KeysOf(path);
    return {keys.begin(), keys.end()};
}

// How far its jobs are done; season 0 when it has never run.
SeasonTime DoneUntil(CloudTree& file, const Contest& contest) {
    const Json done = file.Read({"server/" + contest.name});
    return done.is_object() ? SeasonTime{done.at("season"), done.at("hour")} : SeasonTime{};
}

const Contest* ContestOf(CloudTree& file, std::string_view path) {
    if (!CloudDatabase::IsPath(path)) return nullptr;
    const std::string tree = KeysOfPath(path)[0];
    for (const Contest* contest : Contest::All())
        if (std::find(contest->trees.begin(), contest->trees.end(), tree) != contest->trees.end())
            return contest;
    // A player's record holds his tier, which the end of a session changes.
    const bool hasTiers = tree == "users" && DoneUntil(file, Contest::Tournament()).season > 0;
    return hasTiers ? &Contest::Tournament() : nullptr;
}

// Results are taken beside each other, in a lane for each of the last two digits of an id: only a player's
// own wait for each other. Whoever runs a season stands in all lanes.
void LockPlayerGroup(CloudTree& file, const Contest& contest, std::string_view player) {
    const std::string_view digits = player.size() < 2 ? "00" : player.substr(player.size() - 2);
    file.Lock(fmt::format("{} {}", contest.name, digits));
}
void LockAllPlayerGroups(CloudTree& file, const Contest& contest) {
    constexpr int kLanes = 256;
    for (int lane = 0; lane < kLanes; ++lane) LockPlayerGroup(file, contest, fmt::format("{:02x}", lane));
}

void NoteDone(CloudTree& file, const Contest& contest, SeasonTime done) {
    file.Write("server/" + contest.name, {{"season", done.season}, {"hour", done.hour}});
}

// Lets the hours after `done` pass, up to and with `hour`.
void PlayRivalHours(SeasonClock::Jobs& jobs, CloudTree& file, const Contest& contest, SeasonTime done,
                    int hour) {
    constexpr size_t kAtOnce = 12;
    // The job that calls End notes kLiveHours as done, so an ended season stops here and is not
    // ended twice.
    if (!done.IsLive()) return;
    const std::vector<Rival> rivals = Rival::WhoPlayed(contest.name, done, hour);
    for (size_t from = 0; from < rivals.size(); from += kAtOnce) {
        const std::span some = std::span(rivals).subspan(from, std::min(kAtOnce, rivals.size() - from));
        // The job runs later, when `rivals` is gone, so it takes its own copy of its share. The
        // file and the contest are only referred to and must outlive it.
        jobs.push_back([&file, &contest, done, some = std::vector(some.begin(), some.end())] {
            for (const Rival& rival : some) contest.AddRivalResult(file, done.season, rival);
        });
    }
    if (hour < SeasonTime::kLiveHours) return;
    jobs.push_back([&file, &contest, done] {
        contest.End(file, done.season);
        NoteDone(file, contest, {done.season, SeasonTime::kLiveHours});
    });
}

// Another game's clock may be a little ahead of this one's. One that ran ahead by more than a season was
// wrong.
bool IsWrong(SeasonTime done, SeasonTime now) { return done > SeasonTime{now.season + 1, now.hour}; }

bool HasDueJobs(CloudTree& file, const Contest& contest, SeasonTime now) {
    const SeasonTime done = DoneUntil(file, contest);
    return done < now || IsWrong(done, now);
}

// What it has begun is taken back, or all seasons would wait for that year.
void RemovePlannedSeasons(CloudTree& file, const Contest& contest, int last, int season) {
    // Stops after kSessionsOfGrand + 1 seasons, however far ahead the clock was.
    for (int wrong = last; wrong > season && wrong >= last - Contest::kSessionsOfGrand; --wrong)
        contest.RemovePlannedSeason(file, wrong);
}

SeasonClock::Jobs DueJobs(CloudTree& file, const Contest& contest, SeasonTime now) {
    SeasonClock::Jobs jobs;
    SeasonTime done = DoneUntil(file, contest);
    if (IsWrong(done, now)) {
        jobs.push_back([&file, &contest, last = done.season, now] {
            RemovePlannedSeasons(file, contest, last, now.season);
        });
        // Counts the season before this one as over, so that the loop below begins the present
        // season without ending the former one again.
        done = {now.season - 1, SeasonTime::kHours};
    }
    // Of the seasons in which nobody came, only those that still show are played: the one that fills the
    // hall, and those of a grand season that is running or in which somebody has played.
    const int firstShown = now.season - std::max(1, (now.season - 1) % Contest::kSessionsOfGrand);
    while (done.season < now.season) {
        const int ended = done.season;
        const bool isGrandOver = ended % Contest::kSessionsOfGrand == 0;
        // Seasons are skipped only after the last session of a grand season, or from 0, and not
        // past one that SeasonAfter finds. In the same example a world left in season 4 goes
        // straight on to 9.
        const int next = std::min(isGrandOver ? std::max(ended + 1, firstShown) : ended + 1,
                                  PastSeasons::SeasonAfter(file, ended));
        if (ended > 0) {
            PlayRivalHours(jobs, file, contest, done, SeasonTime::kHours);
            // The season right before the next one stays: a step from 4 to 5 forgets 3, a leap
            // from 4 to 9 forgets 3 and 4.
            for (int old : {ended - 1, ended})
                if (old < next - 1) jobs.push_back([&file, &contest, old] { contest.Forget(file, old); });
        }
        // Hour -1 means that the season has begun and the rivals of hour 0 are still to come. The
        // note is written last, so that it never speaks of a season that is only half set up.
        jobs.push_back([&file, &contest, next] {
            contest.Begin(file, next);
            PastSeasons::RestoreResults(file, contest, next);
            NoteDone(file, contest, {next, -1});
        });
        done = {next, -1};
    }
    PlayRivalHours(jobs, file, contest, done, now.hour);
    jobs.push_back([&file, &contest, now] {
        contest.Forget(file, now.season - 2);  // each hour what is left of it
        NoteDone(file, contest, now);
    });
    return jobs;
}

void DoDueJobs(CloudTree& file, const Contest& contest, SeasonTime now) {
    // Whoever waited here may find the work done, so the question is asked again under the lock.
    // The lanes come after it and hold back results until the jobs are through.
    file.Lock(contest.name);
    if (!HasDueJobs(file, contest, now)) return;  // somebody else has just done them
    LockAllPlayerGroups(file, contest);
    for (const SeasonClock::Job& job : DueJobs(file, contest, now)) job();
}

}  // namespace

SeasonTime SeasonTime::At(DateTime time) {
    // A clock from before the first season gets its first hour. 400 hours after the start are
    // season 3, hour 64, and Time turns that back into 400.
    const auto hours =
        std::max<int64_t>(0, std::chrono::floor<std::chrono::hours>(time - kFirstSeason).count());
    return {static_cast<int>(hours / kHours) + 1, static_cast<int>(hours % kHours)};
}

bool SeasonTime::IsBeforeAll(DateTime time) { return time < kFirstSeason; }

DateTime SeasonTime::Time() const { return kFirstSeason + std::chrono::hours((season - 1) * kHours + hour); }

static void RunDueJobsOf(CloudTree& file, const Contest& contest, DateTime now) {
    const SeasonTime due = SeasonTime::At(now);
    // Asked outside first, so that no transaction is opened when nothing is due.
    if (HasDueJobs(file, contest, due)) file.Transaction([&] { DoDueJobs(file, contest, due); });
}

void SeasonClock::RunDueJobs(CloudTree& file, std::string_view path, DateTime now) {
    if (const Contest* contest = ContestOf(file, path)) RunDueJobsOf(file, *contest, now);
}

SeasonClock::Jobs SeasonClock::Due(CloudTree& file, std::string_view path, DateTime now) {
    const Contest* contest = ContestOf(file, path);
    const SeasonTime due = SeasonTime::At(now);
    return contest && HasDueJobs(file, *contest, due) ? DueJobs(file, *contest, due) : Jobs();
}

void SeasonClock::RunAllDueJobs(CloudTree& file, DateTime now,
                                const std::function<void(const std::exception&)>& tell) {
    for (const Contest* contest : Contest::All()) try {
            RunDueJobsOf(file, *contest, now);
        } catch (const std::exception& fault) {
            // Called within the handler, which is what lets the default `tell` rethrow with a bare
            // throw.
            tell(fault);
        }
}

void SeasonClock::ApplyUpdate(CloudTree& file, std::string_view player, const std::vector<std::string>& paths,
                              DateTime now, const std::function<void()>& write) {
    struct Touched {
        const Contest* contest;
        Json before;
    };
    std::map<std::string, Touched> entries;
    std::set<const Contest*> entered;
    for (const std::string& path : paths) entered.insert(ContestOf(file, path));
    // Always in this order, or two updates could wait for each other.
    for (const Contest* contest : Contest::All()) {
        if (!entered.contains(contest)) continue;
        const SeasonTime due = SeasonTime::At(now);
        if (HasDueJobs(file, *contest, due)) DoDueJobs(file, *contest, due);
        LockPlayerGroup(file, *contest, player);
    }
    for (const std::string& path : paths) {
        const Contest* contest = ContestOf(file, path);
        if (!contest) continue;
        std::vector<std::string> keys = KeysOfPath(path);
        if (keys[0] != contest->results || keys.size() < contest->entryDepth) continue;
        keys.resize(contest->entryDepth);
        const std::string entry = Join(keys, "/");
        if (entries.contains(entry)) continue;
        // Must be asked before `write`, which could itself make the list that IsOpen looks for.
        if (!contest->IsOpen(file, keys[1])) throw CloudWorld::Refused(entry + " has not begun");
        entries[entry] = {contest, file.Read({entry})};
    }
    // What throws from here on comes after the update is written, and relies on the caller's
    // transaction to take it back.
    write();
    for (const auto& [entry, touched] : entries) {
        const std::vector<std::string> keys = KeysOfPath(entry);
        const Json after = file.Read({entry});
        if (after.contains("uid") && after["uid"] != keys.back())
            throw CloudWorld::Refused(entry + " names another player");
        // Another game's clock may be ahead of this one's.
        if (!touched.contest->RankResult(file, DoneUntil(file, *touched.contest), keys, touched.before,
                                         after))
            throw CloudWorld::Refused("the season of " + entry + " is not live");
    }
}

void Contest::RefuseUnless(const Json& entry, std::initializer_list<const char*> keys,
                           bool (*fits)(const Json&)) {
    for (const char* key : keys)
        if (entry.contains(key) && !fits(entry[key]))
            throw CloudWorld::Refused(fmt::format("the entry's \"{}\" cannot be read", key));
}
bool Contest::IsWholeNumber(const Json& value) {
    // Compared as a double, since the absolute value of the smallest 64-bit integer would
    // overflow. -3 is a whole number here, 2.0 is not.
    return value.is_number_integer() && std::abs(value.get<double>()) <= INT_MAX;
}

int Contest::Count(const Json& value) {
    // Whatever is missing, negative, fractional or too large counts as 0, so callers can reckon
    // with a plain int.
    return value.is_number_integer() && value >= 0 && value <= INT_MAX ? value.get<int>() : 0;
}

// Asks first, because operator[] on a const Json must not be given a missing key. Null stands for
// such a field.
Json Contest::Field(const Json& entry, const char* key) { return entry.contains(key) ? entry[key] : Json(); }

void Contest::WriteHall(CloudTree& file, const std::string& hall, const std::string& list,
                        const std::vector<std::string>& best) {
    Json places = Json::object();
    for (size_t place = 1; place <= std::min(best.size(), kHallPlaces); ++place) try {
            Json entry = file.Read({list + "/" + best[place - 1]});
            entry["rank"] = place;
            const std::string key = fmt::format("place{:02}", place);
            // The visitor does nothing: the walk is made for the Refused it may throw, before the
            // entry joins the others. A bad entry then costs its own place and not the whole hall.
            CloudTree::ForEachLeaf(hall + "/" + key, entry, [](auto&&...) {});
            places[key] = std::move(entry);
        } catch (const CloudWorld::Refused& fault) {
            Log::Warning(fmt::format("{}: {}", list, fault.what()));  // the season ends without him there
        }
    file.Write(hall, places);
}
