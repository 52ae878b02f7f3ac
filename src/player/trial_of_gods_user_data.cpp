/*
 * Keeps a season's best score, fights and log, and turns the log's text back into numbers. Score
 * and log belong to one account: whatever writes them first calls BeginForAccount, and the getters
 * for them check IsOfAccount. A new season replaces the seasonal fields, while a new day resets
 * only the videos watched.
 */
#include "player/trial_of_gods_user_data.h"

#include <cmath>

#include "data/names/pref_keys.h"
#include "engine/core/strings.h"
#include "player/base_user.h"
#include "player/past_period.h"

// Reads one fighter. "hero_3_12_1_1500.5" is hero 3 at level 12 with skin 1 and damage 1500.5;
// "archer_2_4_320" is id 2, 4 built, damage 320.
static std::optional<FighterDamage> ReadDamageSource(std::string_view text) {
    const std::vector<std::string_view> fields = Split(text, '_');
    const bool isHero = text.starts_with("hero");
    // Must come before the fields are indexed: a hero's damage is in field 4, a tower's in field
    // 3.
    if (fields.size() < (isHero ? 5u : 4u)) return std::nullopt;
    FighterDamage source;
    const bool isRead = ParseNumber(fields[1], source.id) &&
                        ParseNumber(fields[2], isHero ? source.level : source.numberBuild) &&
                        (!isHero || ParseNumber(fields[3], source.skinId)) &&
                        ParseNumber(fields[isHero ? 4 : 3], source.totalDamage);
    return isRead ? std::optional(source) : std::nullopt;
}

std::vector<TrialOfGodsFightLog> TrialOfGodsFightLog::Parse(std::string_view log) {
    std::vector<TrialOfGodsFightLog> fights;
    if (log.empty()) return fights;
    for (std::string_view text : Split(log, '|')) {
        TrialOfGodsFightLog& fight = fights.emplace_back();
        for (std::string_view part : Split(text, '@')) {
            if (part.empty()) continue;
            const auto source = ReadDamageSource(part);
            // Ends the whole log, not just this fight. Fights already read stay, and so do the
            // fighters of this one that came before the bad part.
            if (!source) return fights;
            (part.starts_with("hero") ? fight.heroes : fight.towers).push_back(*source);
        }
    }
    return fights;
}

TrialOfGodsUserData::TrialOfGodsUserData() : SavedRecord(PlayerPrefsConstants::TrialOfGods) {}

void TrialOfGodsUserData::InitData() { *this = {}; }

void TrialOfGodsUserData::Describe(Type<TrialOfGodsUserData>& t) {
    using T = TrialOfGodsUserData;
    t.Field("heroesCollection", &T::HeroesBySlot).Json("0");
    t.Field("currentSeason", &T::_currentSeason).Json("1");
    t.Field("bestScore", &T::_bestScore).Json("2");
    t.Field("numberFight", &T::_numberFight).Json("3");
    t.Field("rankPrev", &T::_placePrev).Json("4").WriteOnly();
    t.Field("numCountWatchVideoInExchange", &T::_numCountWatchVideoInExchange).Json("5");
    t.Field("dataQuantityBundlePurchased", &T::DataChildQuantityBundlePurchased).Json("6");
    t.Field("achievements", &T::QuestMap).Json("7");
    t.Field("logDamage", &T::_logDamage).Json("8");
    t.Field("accountOfScore", &T::accountOfScore).Json("9");
    t.Field("LogDamage", &T::_logDamage).WriteOnly();
}

// PastPeriod gets this record while it still holds the old season's number and results, so the
// call must come before the assignments. What `season` holds afterwards is taken over. Lineup,
// achievements and videos are not touched.
void TrialOfGodsUserData::BeginSeasonAnew(int seasonId, int god) {
    TrialOfGodsUserData season;
    PastPeriod::EndAndBegin(*this, _currentSeason, seasonId, season);
    _currentSeason = seasonId;
    currentGod = god;
    _bestScore = season._bestScore;
    _numberFight = season._numberFight;
    DataChildQuantityBundlePurchased = season.DataChildQuantityBundlePurchased;
    _logDamage = season._logDamage;
    accountOfScore = season.accountOfScore;
}

// The first games noted no account.
bool TrialOfGodsUserData::IsOfAccount() const {
    return accountOfScore.empty() || accountOfScore == BaseUser::Instance().UserInfoData.token_id;
}
void TrialOfGodsUserData::BeginForAccount() {
    // Compares before the account is overwritten below; the other way round, a foreign score would
    // pass as his own.
    if (!IsOfAccount()) _bestScore = 0, _logDamage.clear();
    accountOfScore = BaseUser::Instance().UserInfoData.token_id;
}

// The account is settled first, so the score is compared with his own best: after another
// account's 900, a 300 still counts.
void TrialOfGodsUserData::SaveBestScore(float score) {
    BeginForAccount();
    // NaN needs the test for finite numbers, as it would slip through the comparison.
    if (!std::isfinite(score) || score <= _bestScore) return;
    _bestScore = score;
    BaseUser::Instance().Lineage.CountGain(std::llround(score));
}

void TrialOfGodsUserData::AddChallengeLog(const std::string& newLog, bool isReplace) {
    BeginForAccount();
    // An empty log changes nothing, even with isReplace. Otherwise "a" and then "b" become "a|b",
    // or just "b" when replacing.
    if (!newLog.empty()) _logDamage = isReplace || _logDamage.empty() ? newLog : _logDamage + "|" + newLog;
}

// Gives the exchange its videos back on a new day; the reset saves the record itself.
static void RefillTrialVideos() { BaseUser::Instance().TrialOfGodsUserData.ResetNewDay(); }
ON_NEW_DAY(TrialOfGodsVideos, RefillTrialVideos);
