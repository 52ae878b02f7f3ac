/*
 * Turns the cloud's records into seasons and entries, and entries back into updates. For writing,
 * Values makes a flat object and AsUpdate puts a full path before each key, so that an update
 * names single values and not the entry as a whole. Values has to use the keys that Read knows,
 * because a result saved on the device goes through both. The paths of the trial also need the
 * season that PlayerCloud holds, which must have been read before.
 */
#include "cloud/rankings/season_records.h"

#include <fmt/format.h>

#include "cloud/auth.h"
#include "cloud/cloud_values.h"
#include "cloud/player_cloud.h"
#include "cloud/rankings/season_rankings.h"
#include "engine/core/log.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

template <class T>
static void ReadAndLog(const Json& record, const char* key, T& field, const char* label = nullptr) {
    CloudValue::ReadMember(record, key, field);
    // Logged only when the record has the key, so a default does not look like something the cloud
    // sent.
    if (record.contains(key)) Log::Info(fmt::format("{} {}", label ? label : key, field));
}

static Json BelowPath(const std::string& prefix, const Json& values) {
    Json changes = Json::object();
    // With the prefix "/colosseum-ranking/u1/" the key "rank" becomes
    // "/colosseum-ranking/u1/rank". The prefix has to bring its last slash along.
    for (const auto& value : values.items()) changes[prefix + value.key()] = value.value();
    return changes;
}

// ---- seasons ----

void SeasonData::Read(const Json& record) {
    ReadAndLog(record, "seasonid", seasonId);
    ReadAndLog(record, "live-session", isLive);
    ReadAndLog(record, "start-session", startSeason);
    ReadAndLog(record, "end-session", endSeason);
    ReadAndLog(record, "time-wait", pauseEnd);
}

// A date of 1000 gives 60 when it is 940 now. A date that was never read is 0 and gives a large
// negative number, which is why HasEnded tests `endSeason` first.
static int64_t SecondsTo(int64_t date) { return date - TimeManager::Instance().SeasonNowInSeconds(); }
int64_t SeasonData::GetTimeRemain() const { return SecondsTo(endSeason); }
int64_t SeasonData::GetWaitTimeRemain() const { return SecondsTo(pauseEnd); }

bool ColosseumSeasonData::IsOtherSeason() const {
    return BaseUser::Instance().ColosseumUserData.CurrentSeason() != seasonId;
}

void TrialOfGodSeasonData::Read(const Json& record) {
    // This Read hides that of the base and is not virtual, so it has to be called on the derived
    // type, as SeasonRanking does through its template argument.
    SeasonData::Read(record);
    ReadAndLog(record, "seasonid-prev", seasonIdPrev, "seasonid prev");
    ReadAndLog(record, "god-id", godId);
    ReadAndLog(record, "god-id-upcoming", godIdUpcoming);
}

bool TrialOfGodSeasonData::IsOtherSeason() const {
    const int saved = BaseUser::Instance().TrialOfGodsUserData.CurrentSeason();
    Log::Info(fmt::format("check season: {0}|{1}", saved, seasonId));
    return saved != seasonId;
}

// ---- entries ----

void SeasonEntry::Read(const Json& record) {
    CloudValue::ReadMember(record, "uid", uid);
    CloudValue::ReadMember(record, "username", userName);
    CloudValue::ReadMember(record, "claimed", isClaimed);
    // An entry spells the key "season-id", a season's own record "seasonid".
    CloudValue::ReadMember(record, "season-id", seasonId);
    CloudValue::ReadMember(record, "rank", place);
    CloudValue::ReadMember(record, "rank-prev", placePrev);
    CloudValue::ReadMember(record, "country", country);
}

void ColosseumUserDataRDB::Read(const Json& record) {
    SeasonEntry::Read(record);
    CloudValue::ReadMember(record, "stage-clear", stageClear);
    // Asked for first, because [] on a const object must not be used with a key it lacks. A new
    // entry without a time keeps 0, and the colosseum's SortTop drops it.
    if (record.contains("total-time-clear")) totalTimeClear = CloudValue::Int(record["total-time-clear"]);
}

Json ColosseumUserDataRDB::Values() const {
    // The country is taken from the player on this device and not from the field `country`, so
    // Values suits only his own entry.
    return {{"uid", uid},
            {"username", userName},
            {"stage-clear", stageClear},
            {"total-time-clear", totalTimeClear},
            {"claimed", isClaimed},
            {"season-id", seasonId},
            {"rank", place},
            {"rank-prev", placePrev},
            {"country", BaseUser::Instance().UserInfoData.country}};
}

Json ColosseumUserDataRDB::AsUpdate() const {
    return uid.empty() ? Json::object() : BelowPath("/colosseum-ranking/" + uid + "/", Values());
}

void TrialOfGodUserDataRDB::Read(const Json& record) {
    SeasonEntry::Read(record);
    CloudValue::ReadMember(record, "highest_damage", highestDamage);
    CloudValue::ReadMember(record, "stamina", stamina);
    CloudValue::ReadMember(record, "attacks", attacks);
    CloudValue::ReadMember(record, "returned", returned);
    CloudValue::ReadMember(record, "season-id-prev", seasonIdPrev);
    CloudValue::ReadMember(record, "log_damage", logDamage);
}

Json TrialOfGodUserDataRDB::Values() const {
    // `attacks` and `returned` are left out, so a result that is read back from the preferences
    // has both at 0.
    return {{"uid", uid},
            {"username", userName},
            {"highest_damage", highestDamage},
            {"stamina", stamina},
            {"claimed", isClaimed},
            {"season-id", seasonId},
            {"season-id-prev", seasonIdPrev},
            {"rank", place},
            {"rank-prev", placePrev},
            {"country", BaseUser::Instance().UserInfoData.country},
            {"log_damage", logDamage}};
}

Json TrialOfGodUserDataRDB::AsUpdate() const {
    // The path follows the season that was read last and not the entry's own `seasonId`;
    // SendResult compares the two before it lets a result be written.
    return InSeason(PlayerCloud::Instance().trialRankings->currDataSeasonTrialOfGod.seasonId);
}

Json TrialOfGodUserDataRDB::AsUpdateBefore() const {
    return InSeason(PlayerCloud::Instance().trialRankings->currDataSeasonTrialOfGod.seasonIdPrev);
}

Json TrialOfGodUserDataRDB::InSeason(int season) const {
    // A season below 1 was not read or does not exist. The empty object makes Write answer false.
    if (uid.empty() || season < 1) return Json::object();
    return BelowPath(fmt::format("/trial-of-god-ranking/{0}/{1}/", season, Auth::GetUserId()), Values());
}

void TrialOfGodUserDataRDB::AddChallengeLog(const std::string& newLog) {
    // "a" and then "b" give "a|b"; the first log gets no bar before it.
    logDamage += (logDamage.empty() ? "" : "|") + newLog;
}
