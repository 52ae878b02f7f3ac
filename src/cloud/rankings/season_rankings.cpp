/*
 * Carries a battle's result to the cloud and reads the seasons and entries of both rankings. A
 * result is saved in the preferences first; then the season, the player's name and his stored
 * entry are read, and only then is the better of both written. The saved text goes once the write
 * is done, so that a failed one can be tried again through SendSavedResult. The two classes at the
 * end supply what differs: where a list stands, which entries count and which values are better.
 * Their lists and filters use the season's id, so the season has to be read before them.
 */
#include "cloud/rankings/season_rankings.h"

#include <fmt/format.h>

#include "cloud/auth.h"
#include "cloud/cloud_steps.h"
#include "cloud/cloud_wait.h"
#include "cloud/player_cloud.h"
#include "engine/core/log.h"
#include "engine/storage/preferences.h"
#include "framework/scene/global_function.h"
#include "platform/device_clock.h"

// More are read than are shown, so that a few broken entries shorten no list.
constexpr int kColosseumPlaces = 100, kTrialPlaces = 200, kSpareEntries = 50;

template <class Entry, class Season>
void SeasonRanking<Entry, Season>::ReadSeason(CachedQuery& question, bool isStored, SeasonAnswer callback) {
    auto hear = [this, isStored, callback](CloudDatabase::State, const Json& record) {
        // Read into a fresh value, so that a record which throws halfway leaves `current`
        // untouched.
        Season read;
        try {
            read.Read(record);
        } catch (const std::runtime_error& e) {
            Log::Exception(e);
            read = {};
        }
        // An id below 1 turns the whole record into the default one with id 0. Callers need to
        // test only the id, and `current` keeps the last season that could be read.
        if (read.seasonId < 1)
            read = {};
        else if (isStored)
            current = read;
        callback(read);
    };
    question.Ask({seasonPath}, {this, "season", hear});
}

template <class Entry, class Season>
void SeasonRanking<Entry, Season>::GetInfo(Callback<bool> callbackDone) {
    ReadSeason(season, true,
               {this, "info", [callbackDone](const Season& read) { callbackDone(read.seasonId > 0); }});
}

template <class Entry, class Season>
void SeasonRanking<Entry, Season>::SendResult(const Entry& result, Callback<ResultPush> callback,
                                              bool coversScreen) {
    // This comes before the saving: a result that ends with nobody signed in is answered as Failed
    // and not kept for later.
    if (!Auth::IsUserLoggedIn) return callback(ResultPush::Failed);
    Entry best = result;
    // SaveResult also changes `best`, which takes over what is better in a waiting result of the
    // same season. `kept` is the exact text in the preferences, and `end` compares it later.
    const std::string kept = SaveResult(best);
    // Who cannot reach the cloud still knows by the clock that the season has ended.
    auto tell = [this, callback, season = best.seasonId](ResultPush outcome) {
        // `current` may hold another season by now, whose end says nothing about this result;
        // hence the ids are compared first.
        const bool hasEnded = current.seasonId == season && current.HasEnded();
        callback(outcome == ResultPush::Failed && hasEnded ? ResultPush::SeasonOver : outcome);
    };
    if (!GlobalFunction::IsConnected()) return tell(ResultPush::Failed);
    std::optional<CloudWait> wait;
    if (coversScreen) wait.emplace(0, 5);
    // From here on each outcome goes through `end`, which closes the wait and settles the saved
    // text before the caller hears of it.
    auto end = [=, this](ResultPush outcome) {
        if (wait) wait->End();
        if (outcome == ResultPush::SeasonOver) resultOfEndedSeason = kept;
        Preferences& preferences = Preferences::Instance();
        const std::string key = KeyOfSavedResult(best.uid);
        // Deleted only while the place still holds the text that was sent. If another battle has
        // ended meanwhile and saved a new text, that one stays for the next try.
        if (outcome == ResultPush::Done && preferences.GetText(key) == kept) preferences.Delete(key);
        tell(outcome);
    };
    auto push = [this, best, end](const Season& read) {
        if (read.seasonId < 1) return end(ResultPush::Failed);
        // A battle begun in season 7 ends here as SeasonOver when the cloud already answers with
        // season 8, or with 7 no longer live.
        if (!read.isLive || read.seasonId != best.seasonId) return end(ResultPush::SeasonOver);
        PushResult(best, {this, "end", end});
    };
    ReadSeason(seasonOfResult, true, {this, "push", push});
}

// Earlier versions had one place for all accounts of a device. What waits there is sent from there.
template <class Entry, class Season>
std::string SeasonRanking<Entry, Season>::KeyOfSavedResult(const std::string& account) const {
    // For the account "u1" the colosseum's key is "unsent_result/curr-session-colosseum/u1",
    // unless the place without an account holds a result of "u1". Saving, reading and deleting all
    // ask here and so agree on the place; once the old text is deleted, the account's own key is
    // answered.
    const std::string ofDevice = std::string("unsent_result") + seasonPath;
    const Json kept = JsonTree::TryParse(Preferences::Instance().GetText(ofDevice));
    return kept.is_object() && kept.value("uid", "") == account ? ofDevice : ofDevice + "/" + account;
}

template <class Entry, class Season>
std::optional<Entry> SeasonRanking<Entry, Season>::SavedResult() const {
    const Json kept =
        JsonTree::TryParse(Preferences::Instance().GetText(KeyOfSavedResult(Auth::GetUserId())));
    if (!kept.is_object()) return std::nullopt;
    Entry entry;
    entry.Read(kept);
    return entry;
}

template <class Entry, class Season>
std::string SeasonRanking<Entry, Season>::SaveResult(Entry& result) const {
    const std::optional<Entry> earlier = SavedResult();
    // Each account has one place per ranking. A waiting result of the same season is merged in;
    // one of another season is overwritten.
    if (earlier && earlier->seasonId == result.seasonId) KeepBetter(result, *earlier);
    const std::string kept = JsonTree::Print(result.Values());
    Preferences::Instance().SetText(KeyOfSavedResult(result.uid), kept);
    return kept;
}

template <class Entry, class Season>
bool SeasonRanking<Entry, Season>::HasSavedResult() const {
    // The whole text is compared, so a later battle that changes it counts as waiting again. The
    // mark lives only in memory: after a restart the saved result is tried once more.
    return SavedResult() &&
           Preferences::Instance().GetText(KeyOfSavedResult(Auth::GetUserId())) != resultOfEndedSeason;
}

template <class Entry, class Season>
void SeasonRanking<Entry, Season>::SendSavedResult(Action tried) {
    // `tried` is called even when nothing waits. It says that the attempt is over, not how it
    // went.
    if (!HasSavedResult()) return tried();
    SendResult(*SavedResult(), {tried.Owner(), "tried", [tried](ResultPush) { tried(); }}, false);
}

template <class Entry, class Season>
void SeasonRanking<Entry, Season>::PushResult(const Entry& result, Callback<ResultPush> callback) {
    // The lambdas below stand in the reverse of the order in which they run: readEntry, write,
    // written. A failure in any of them is answered as Failed.
    Log::Info("update result");
    auto written = [uid = result.uid, callback](bool isDone) {
        if (isDone) Log::Info("update done user id: " + uid);
        callback(isDone ? ResultPush::Done : ResultPush::Failed);
    };
    auto write = [=, this](const OwnEntry<Entry>& stored) {
        // Having no entry is fine, and the write creates one. Not knowing is different: writing
        // now could replace a better result that is already there.
        if (stored.isFailed) return callback(ResultPush::Failed);
        Entry best = result;
        best.userName = PlayerCloud::Instance().userRecord.userName;
        // Values of an earlier season must not be mixed in, or they would count as reached in this
        // one.
        if (stored.entry && stored.entry->seasonId == best.seasonId) KeepBetter(best, *stored.entry);
        Write(best.AsUpdate(), {this, "written", written});
    };
    // He may have changed his name with another device.
    auto readEntry = [=, this](bool isRead) {
        if (!isRead) return callback(ResultPush::Failed);
        this->ReadOwn(entryOfResult, this->Describe().ownList, {this, "write", write});
    };
    PlayerCloud::Instance().ReadUser({this, "name", readEntry});
}

template <class Entry, class Season>
void SeasonRanking<Entry, Season>::Write(const Json& changes, Callback<bool> callback) {
    // AsUpdate answers an empty object when an entry has no place to go; the cloud is not asked
    // then.
    if (changes.empty()) return callback(false);
    auto written = [this, callback](bool isDone) {
        // Forgotten whatever `isDone` says, and before the callback, so that a caller who asks for
        // the list at once does not get the one from before the write.
        this->ResetDataCache();
        callback(isDone);
    };
    CloudDatabase::Instance().Update(changes, {this, "written", written});
}

// The template's members are defined in this file and not in the header, so each pair in use has
// to be named here; a further one would not link without its own line.
template class SeasonRanking<ColosseumUserDataRDB, ColosseumSeasonData>;
template class SeasonRanking<TrialOfGodUserDataRDB, TrialOfGodSeasonData>;

// ---- the colosseum ----

// The server folds season, stages and time into "standing", so that only the best have to be fetched.
ColosseumRankings::Description ColosseumRankings::Describe() const {
    // Asks for 100 + 50 = 150 entries, of which SortTop leaves at most 100. The path is the same
    // in each season, so only the id tells a kept list from an older one, and SortTop has to drop
    // entries of other seasons.
    return {{"colosseum-ranking", "standing", kColosseumPlaces + kSpareEntries},
            std::to_string(currDataSeasonColosseum.seasonId),
            "colosseum-ranking",
            30};
}

void ColosseumRankings::SortTop(List& list) const {
    std::erase_if(list, [this](const ColosseumUserDataRDB& entry) {
        return entry.stageClear <= 0 || entry.totalTimeClear <= 0 ||
               entry.seasonId != currDataSeasonColosseum.seasonId;
    });
    std::stable_sort(list.begin(), list.end(), [](const auto& a, const auto& b) { return a.IsAheadOf(b); });
    if (list.size() > kColosseumPlaces) list.resize(kColosseumPlaces);
}

// Stages and time move as a pair. Against 12 stages in 300 seconds, a stored 12 in 280 replaces
// both values, while a stored 11 in 100 changes nothing.
void ColosseumRankings::KeepBetter(ColosseumUserDataRDB& result, const ColosseumUserDataRDB& stored) const {
    if (!stored.IsAheadOf(result)) return;
    result.stageClear = stored.stageClear;
    result.totalTimeClear = stored.totalTimeClear;
}

// ---- the trial of gods ----

static std::string TrialList(int season) { return fmt::format("trial-of-god-ranking/{}", season); }

TrialRankings::Description TrialRankings::Describe() const {
    const std::string list = TrialList(currDataSeasonTrialOfGod.seasonId);
    // Each season has a list of its own, such as "trial-of-god-ranking/5", so the path also serves
    // as the mark of the season.
    return {{list, "highest_damage", kTrialPlaces + kSpareEntries}, list, list, 30, false};
}

void TrialRankings::SortTop(List& list) const {
    std::erase_if(list, [this](const TrialOfGodUserDataRDB& entry) {
        return entry.highestDamage <= 0 || entry.seasonId != currDataSeasonTrialOfGod.seasonId;
    });
    std::stable_sort(list.begin(), list.end(),
                     [](const auto& a, const auto& b) { return a.highestDamage > b.highestDamage; });
    if (list.size() > kTrialPlaces) list.resize(kTrialPlaces);
    Log::Info(fmt::format("Length listSort {0}", list.size()));
}

void TrialRankings::KeepBetter(TrialOfGodUserDataRDB& result, const TrialOfGodUserDataRDB& stored) const {
    // Unlike in the colosseum each value is judged by itself: 500 damage with 2 fights left and a
    // stored 800 with 1 left become 800 and 1. The lower stamina counts, or fights already used
    // would come back.
    result.highestDamage = std::max(result.highestDamage, stored.highestDamage);
    result.stamina = std::min(result.stamina, stored.stamina);
    if (stored.logDamage.size() > result.logDamage.size()) result.logDamage = stored.logDamage;
}

void TrialRankings::ForgetAll() {
    SeasonRanking::ForgetAll();
    currUserData.reset();
}

void TrialRankings::FetchOwnEntry(OwnAnswer callback) {
    const Description ranking = Describe();
    // The exchange notes the new season and yields the former one, so an entry of another season
    // is dropped before its age is looked at.
    if (std::exchange(seasonOfUserData, ranking.season) != ranking.season) currUserData.reset();
    if (currUserData && DeviceClock::Elapsed() - pivotTimeByUid < ranking.timeRefresh)
        return callback({currUserData});
    auto keep = [this, callback](const OwnEntry<TrialOfGodUserDataRDB>& read) {
        // An answer without an entry is passed on but not kept, so the next call asks the cloud
        // again.
        if (read.entry) {
            currUserData = read.entry;
            pivotTimeByUid = DeviceClock::Elapsed();
        }
        callback(read);
    };
    ReadOwn(own, ranking.ownList, {this, "keep", keep});
}

void TrialRankings::FetchEntryBefore(OwnAnswer callback) {
    ReadOwn(ownBefore, TrialList(currDataSeasonTrialOfGod.seasonIdPrev), std::move(callback));
}

void TrialRankings::ResetCallback() {
    // The reads that belong to sending a result are left out and go on; the season has its own
    // CancelSeasonRead.
    for (CachedQuery* question : {&top, &own, &ownBefore, &hall}) question->Cancel();
}

void TrialRankings::AddResultTrialOfGodRDB(const TrialOfGodUserDataRDB& result, Callback<ResultPush> callback,
                                           bool coversScreen) {
    auto pushed = [this, callback](ResultPush outcome) {
        // Dropped before the callback, so that a caller who fetches his entry there gets what was
        // written, not the copy from before.
        if (outcome == ResultPush::Done) currUserData.reset();
        callback(outcome);
    };
    SendResult(result, {this, "pushed", pushed}, coversScreen);
}

// ---- what has not arrived ----

template <class Ranking>
static UnsentWork SavedResultOf(const std::unique_ptr<Ranking> PlayerCloud::*ranking) {
    // The rows below are built at program start, so only the pointer to the member is held; the
    // ranking itself is looked up when the work is asked for.
    return {.isWaiting = [ranking] { return (PlayerCloud::Instance().*ranking)->HasSavedResult(); },
            .send = [ranking](Action tried) { (PlayerCloud::Instance().*ranking)->SendSavedResult(tried); }};
}
static const FeatureRow<UnsentWork> kColosseumResult{SavedResultOf(&PlayerCloud::colosseumRankings)};
static const FeatureRow<UnsentWork> kTrialResult{SavedResultOf(&PlayerCloud::trialRankings)};
