/*
 * Keeps his attacks and his ranking entry in step between this device and the cloud. SpendAttack
 * writes a note on the device, then claims a numbered attack; BeginFight drops the note and counts
 * the fight in his record. If no fight begins, GiveAttackBack restores the attack, and the note
 * goes once the cloud confirms. ReadOwnEntry sends what has waited, fetches the entry, settles a
 * leftover note and merges the rest into the record. Much of this counts through AttacksLeft,
 * which needs the config row.
 */
#include "modes/trial_of_gods/trial_season.h"

#include <fmt/format.h>

#include "cloud/auth.h"
#include "cloud/player_cloud.h"
#include "data/names/pool_ids.h"
#include "data/qa_manager.h"
#include "data/records/gods.h"
#include "engine/storage/preferences.h"
#include "framework/events/notification_center.h"
#include "modes/shared/season_prize.h"
#include "player/base_user.h"
#include "quests/quest_manager.h"

TrialOfGodsUserData& TrialSeason::Record() { return BaseUser::Instance().TrialOfGodsUserData; }

// Needs a living PlayerCloud; the lobby checks for one before it cleans up.
TrialRankings& TrialSeason::Ranking() { return *PlayerCloud::Instance().trialRankings; }

const TrialOfGodsConfig* TrialSeason::Config() {
    return BaseData::Instance().GetTableRow<TableKind::TrialOfGodsConfig>(0);
}

// The gods' ids follow one another in the order of the stages: stage 2 is ASURA_GOD plus 2.
int TrialSeason::GetGodIdByStageId(int stageId) { return stageId + EnemyIdConstants::ASURA_GOD; }

bool TrialSeason::IsStage(int stageId) {
    // With 6 maps the stages 0 to 5 pass, while 6 and negative numbers do not.
    return stageId >= 0 && stageId < std::ssize(BaseData::Instance().trial_of_gods_map_data);
}

// Chests that have come along from other games of his have cost him visits there.
static int CountFights() {
    const TrialOfGodsUserData& record = TrialSeason::Record();
    // The same beginning as the names that BeginFight makes, such as "fight 7.2" for attack 2 of
    // season 7. The dot keeps season 7 apart from season 70.
    const std::string fights = fmt::format("{}{}.", TrialFight::kPrize, record.CurrentSeason());
    // The larger count and not the sum, because one fight can stand in both. A record of 3 and
    // receipts up to 5 make 5.
    return std::max(record.NumberFight(), SeasonPrize::MostOfOneAccount(fights));
}
// Stops at 0 when more fights are counted than the season allows: 6 fights of 5 leave 0, not -1.
int TrialSeason::AttacksLeft() { return std::max(Config()->maxAttack - CountFights(), 0); }

bool TrialSeason::IsRunning() {
    const TrialOfGodSeasonData& season = Ranking().currDataSeasonTrialOfGod;
    return season.isLive && !season.IsOtherSeason();
}

// ---- his entry ----

static std::string OwnPath() {
    // Goes by the season of his record, as EntryNow does, so a result sent late lands in the
    // season it was fought in.
    return fmt::format("/trial-of-god-ranking/{}/{}", TrialSeason::Record().CurrentSeason(),
                       Auth::GetUserId());
}

void TrialSeason::SaveToCloud(Callback<ResultPush> callback, bool coversScreen) {
    if (QAManager::IsTesting()) return callback(ResultPush::Done);  // there is nothing to send
    Ranking().AddResultTrialOfGodRDB(EntryNow(), std::move(callback), coversScreen);
}

// Built from what this device knows. The counters `attacks` and `returned` are not set here;
// SpendAttack and GiveAttackBack write them by their paths.
TrialOfGodUserDataRDB TrialSeason::EntryNow() {
    TrialOfGodUserDataRDB entry;
    entry.uid = Auth::GetUserId();
    entry.userName = PlayerCloud::Instance().userRecord.userName;
    entry.stamina = AttacksLeft();
    entry.highestDamage = Record().BestScore();
    entry.isClaimed = true;
    entry.seasonId = Record().CurrentSeason();
    entry.seasonIdPrev = Ranking().currDataSeasonTrialOfGod.seasonIdPrev;
    entry.placePrev = Record().PlacePrev();
    entry.logDamage = Record().LogDamage();
    return entry;
}

// ---- attacks ----

namespace {

// The attack that this device has asked for, and with which no fight has begun.
struct AskedAttack {
    std::string user;
    int season = 0, number = 0;

    static constexpr std::string_view kKey = "trial_attack";
    static void Describe(Type<AskedAttack>& t) {
        t.Field("user", &AskedAttack::user);
        t.Field("season", &AskedAttack::season);
        t.Field("number", &AskedAttack::number);
    }
    // Its number is 0 when there is none in this season.
    static AskedAttack Now() {
        AskedAttack asked;
        FromJson(asked, JsonTree::TryParse(Preferences::Instance().GetText(kKey)));
        // A note of another account or another season counts as none.
        const bool isHis =
            asked.user == Auth::GetUserId() && asked.season == TrialSeason::Record().CurrentSeason();
        return isHis ? asked : AskedAttack();
    }
    bool Keep() const {
        Preferences::Instance().SetText(kKey, JsonTree::Print(ToJson(*this)));
        return Preferences::Instance().WriteNow();
    }
    void Forget() const {
        // A late answer about attack 3 must not delete the note of attack 4, so the numbers are
        // compared first.
        if (Now().number == number) Preferences::Instance().Delete(kKey);
    }
    // Made of season and number alone, so two of his devices that want the same attack make the
    // same claim, and one of them gets it.
    std::string Prize() const { return fmt::format("trial_of_gods {} attack {}", season, number); }
};

}  // namespace

void TrialSeason::SpendAttack(int last, Callback<ClaimHolder, int> callback) {
    if (QAManager::IsTesting()) return callback(ClaimHolder::ThisDevice, 0);
    const auto& stored = Ranking().currUserData;
    // One above the highest number known. With 3 in the stored entry this asks for 4; if another
    // device has 4, the caller passes it as `last` and the next try asks for 5.
    const int number = std::max(last, stored ? stored->attacks : 0) + 1;
    TrialOfGodUserDataRDB entry = EntryNow();
    const AskedAttack asked{entry.uid, entry.seasonId, number};
    // Noted before the cloud is asked. If the note cannot be written nothing is claimed, as an
    // attack taken without one could not be found again after a crash.
    if (!asked.Keep()) return callback(ClaimHolder::Unknown, number);
    // The record counts this fight only in BeginFight, so the attack is taken off by hand here.
    --entry.stamina;
    Json changes = entry.AsUpdate();
    changes[OwnPath() + "/attacks"] = number;
    auto hear = [callback, number, asked](ClaimHolder holder) {
        // Only a clear loss removes the note. An unknown answer keeps it, because the claim may
        // have gone through. The cached entry is dropped in every case, as it may be out of date.
        if (holder == ClaimHolder::AnotherDevice) asked.Forget();
        Ranking().currUserData.reset();
        Ranking().ResetDataCache();
        // The game may have gone back to the title meanwhile.
        if (holder == ClaimHolder::ThisDevice && !callback.IsAlive()) return GiveAttackBack();
        callback(holder, number);
    };
    CloudClaim::Claim(asked.Prize(), changes, {&Ranking(), "attack", hear});
}

void TrialSeason::GiveAttackBack() {
    if (QAManager::IsTesting()) return;
    Ranking().currUserData.reset();
    const AskedAttack asked = AskedAttack::Now();
    // If this update is lost the note stays, and the next ReadOwnEntry tries again.
    auto hear = [asked](bool isDone) {
        if (isDone) asked.Forget();
    };
    // The record has not counted the attack, so AttacksLeft still includes it and nothing has to
    // be added. The number under `returned` marks the attack as settled for ReturnUnusedAttack.
    Json changes = {{OwnPath() + "/stamina", AttacksLeft()}};
    if (asked.number > 0) changes[OwnPath() + "/returned"] = asked.number;
    CloudDatabase::Instance().Update(changes, {&Ranking(), "returned", hear});
}

TrialFight TrialSeason::BeginFight() {
    const AskedAttack asked = AskedAttack::Now();
    asked.Forget();
    // Raised to the full count first, then one is added. With 2 in the record and receipts up to 4
    // this gives 5; adding alone would give 3 and lose the new fight behind the receipts.
    Record().SetNumberFight(CountFights());
    Record().AddNumberFight();
    Record().SaveData();
    const int64_t end = Ranking().currDataSeasonTrialOfGod.endSeason;
    if (asked.number == 0) return {Record().CurrentSeason(), end, ""};
    SeasonPrize prize;
    prize.name = fmt::format("{}{}.{}", TrialFight::kPrize, asked.season, asked.number);
    return {asked.season, end, prize.Id()};
}

bool TrialSeason::EndsBeforeFight() {
    constexpr int64_t kLoading = 10;
    const int64_t left = Ranking().currDataSeasonTrialOfGod.GetTimeRemain();
    // With a wait of 5 and a countdown of 60 the limit is 75 seconds: 74 left is too late, 75 is
    // not. A season that is already over gives false here and has to be noticed elsewhere, as by
    // IsRunning.
    return left > 0 && left < kLoading + Config()->timeWait + Config()->timeCountdown;
}

// One that was taken and never used is his again.
void TrialSeason::ReturnUnusedAttack(const OwnEntry<TrialOfGodUserDataRDB>& own,
                                     Callback<const OwnEntry<TrialOfGodUserDataRDB>&> callback) {
    const AskedAttack asked = AskedAttack::Now();
    auto settle = [own, callback, asked](ClaimHolder holder) {
        // Nothing is merged while the holder is unknown: the entry's stamina may lack an attack
        // that was never used, and the merge would count it as fought.
        if (holder == ClaimHolder::Unknown) return callback({.isFailed = true});
        OwnEntry<TrialOfGodUserDataRDB> settled = own;
        const bool isUnused = holder == ClaimHolder::ThisDevice;
        if (settled.entry) {
            // Has to come before the merge, which works out the fights from the stamina. Of 5
            // attacks with 2 left it would count 3 fights; with the unused one back it counts 2.
            // GiveAttackBack comes after the merge, because it sends what the record then says.
            if (isUnused) ++settled.entry->stamina;
            MergeFromCloud(*settled.entry);
        }
        if (isUnused) GiveAttackBack();
        if (holder == ClaimHolder::AnotherDevice) asked.Forget();
        callback(settled);
    };
    // With 4 attacks taken and 2 returned, notes 3 and 4 are open. Note 2 is settled, and 5 never
    // reached the entry. If nothing is open, Nobody leads straight to the merge.
    const bool isOpen = own.entry && asked.number > own.entry->returned && asked.number <= own.entry->attacks;
    if (!isOpen) return settle(ClaimHolder::Nobody);
    CloudClaim::FindHolder(asked.Prize(), {&Ranking(), "unused", settle});
}

void TrialSeason::ReadOwnEntry(Callback<const OwnEntry<TrialOfGodUserDataRDB>&> callback) {
    auto hear = [callback](const OwnEntry<TrialOfGodUserDataRDB>& own) { ReturnUnusedAttack(own, callback); };
    auto read = [hear] {
        // Runs after the waiting result has been dealt with, so the entry can already contain it.
        // The old copy is dropped first so that it is not taken for the new one.
        Ranking().currUserData.reset();
        Ranking().FetchOwnEntry({&Ranking(), "own", hear});
    };
    Ranking().SendSavedResult({&Ranking(), "read", read});
}

void TrialSeason::MergeFromCloud(const TrialOfGodUserDataRDB& entry) {
    TrialOfGodsUserData& record = Record();
    // The count can only rise: of 5 attacks with 1 left the cloud knows 4 fights, and a record of
    // 3 becomes 4 while one of 5 stays.
    if (!QAManager::IsTesting())
        record.SetNumberFight(std::max(record.NumberFight(), Config()->maxAttack - entry.stamina));
    record.SaveBestScore(entry.highestDamage);
    // The longer log replaces the other as a whole; at equal length this device keeps its own.
    if (entry.logDamage.size() > record.LogDamage().size()) record.AddChallengeLog(entry.logDamage, true);
    // The record does not keep it from one run to the next.
    if (record.PlacePrev() == 0) record.SetPlacePrev(entry.placePrev);
    record.QueueSave();
}

bool TrialSeason::IsAheadOf(const std::optional<TrialOfGodUserDataRDB>& entry) {
    // Without an entry only a score above 0 is worth sending. With one, fewer attacks left here
    // than there also means a fight that the cloud has not heard of.
    if (!entry) return Record().BestScore() > 0;
    return Record().BestScore() > entry->highestDamage || AttacksLeft() < entry->stamina;
}

// ---- dots ----

bool TrialSeason::HasCoinsToExchange() { return BaseUser::Instance().MoneyData.ZirozoCoin() >= 30; }

int TrialSeason::CountAchievementsToClaim() {
    return QuestManager::Instance().ListOf(QuestType::TrialOfGodAchievement).GetCountCanReceive();
}

void TrialSeason::PostTrialBadges() {
    NotificationCenter& badges = NotificationCenter::DefaultCenter();
    // Both are posted each time, even with nothing to show, so that a dot can go out again.
    badges.PostNotificationBadge(BadgeType::ExchangeToG, HasCoinsToExchange());
    badges.PostNotificationBadge(BadgeType::AchievementToG, CountAchievementsToClaim());
}
