// The player's part in the season of the trial of gods: how often he may still attack, and his entry in the
// ranking, which follows his record.
#pragma once
#include "cloud/cloud_claim.h"
#include "cloud/rankings/season_rankings.h"

struct TrialOfGodsConfig;
class TrialOfGodsUserData;

// A fight with a god belongs to the season of its attack, however late its end is told.
struct TrialFight {
    static constexpr std::string_view kPrize = "fight ";
    int season = 0;
    int64_t seasonEnd = 0;  // in seconds
    std::string receipt;    // under which its chests are known; empty in a rehearsal, which costs no attack
};

struct TrialSeason {
    static TrialOfGodsUserData& Record();
    static TrialRankings& Ranking();
    // None when its table could not be read: nobody enters then.
    static const TrialOfGodsConfig* Config();

    // A season names its god by his arena.
    static int GetGodIdByStageId(int stageId);
    static bool IsStage(int stageId);
    static int AttacksLeft();
    // As the cloud said last: the season runs, and his record is in it.
    static bool IsRunning();

    // Takes one of the season's attacks in the cloud, after his entry has been read there. Each has a number
    // and one device, however many begin a fight at the same moment. `last` is the one that another device
    // had. Until a fight has begun with it this device remembers it: the answer may be lost, or the game end
    // while the fight still loads. Then the next look at his entry gives it back.
    static void SpendAttack(int last, Callback<ClaimHolder, int> callback);
    // The fight could not begin: the cloud has again as many as his record.
    static void GiveAttackBack();
    // The god comes, or he gives up before that: the attack is spent.
    static TrialFight BeginFight();
    // Another fight would begin too late to end in the season.
    static bool EndsBeforeFight();
    // Sends his best damage, his log and the attacks that are left, for the season that his record is in.
    static void SaveToCloud(Callback<ResultPush> callback = {}, bool coversScreen = true);
    // Reads his entry anew, with what has waited here, and takes it over.
    static void ReadOwnEntry(Callback<const OwnEntry<TrialOfGodUserDataRDB>&> callback);
    // Whether this device knows more than that entry, or than none.
    static bool IsAheadOf(const std::optional<TrialOfGodUserDataRDB>& entry);

    // What the dots of the exchange and the achievements stand for, and posting both.
    static bool HasCoinsToExchange();
    static int CountAchievementsToClaim();
    static void PostTrialBadges();

  private:
    static TrialOfGodUserDataRDB EntryNow();
    static void ReturnUnusedAttack(const OwnEntry<TrialOfGodUserDataRDB>& own,
                                   Callback<const OwnEntry<TrialOfGodUserDataRDB>&> callback);
    // Takes over what the cloud knows and this device does not. No attack comes back and no score falls.
    static void MergeFromCloud(const TrialOfGodUserDataRDB& entry);
};
