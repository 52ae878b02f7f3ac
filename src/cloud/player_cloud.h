// The game's way into the cloud's database: the player's record there, the tournament's session, the backup
// of everything that he owns, and the logs. Every request is answered with what really happened. A read that
// takes too long has failed; a write counts whenever it arrives.
#pragma once
#include "cloud/tournament_records.h"
#include "cloud/user_record.h"
#include "engine/scene/singleton.h"
#include "platform/cloud.h"
#include "platform/store.h"

class GroupRankings;
class SessionRankings;
class GrandRankings;
class AllGrandRankings;
class ColosseumRankings;
class TrialRankings;

ENUM(BackUpType, AUTO, MANUAL)
// Nothing on the device has changed unless it is Done.
enum class RestoreResult { Done, NothingStored, Failed };

class PlayerCloud final : public SingletonMonoDontDestroy<PlayerCloud> {
  public:
    static constexpr float kReadSeconds = 9;  // so that a read ends before the overlay in front of it does
    PlayerCloud();
    ~PlayerCloud() override;
    static void Describe(Type<PlayerCloud>& t) { t.Base<Component>(); }
    void OnEnable() override;
    void OnDisable() override;
    void OnStart() override { Start(ConnectWhenReady()); }

    // After each read of the player's record: true when there is none.
    static inline Signal<bool> userRead;
    // A backup is about to take the player's place.
    static inline Signal<> playerLeaving;

    // Both are filled in place. Change the record only within WithUserRecord, or after it has answered true.
    UserRecord userRecord;
    CurrSessionModel currDataSession;

    // The rankings: cloud/rankings/.
    const std::unique_ptr<GroupRankings> groupRankings;
    const std::unique_ptr<SessionRankings> sessionRankings;
    const std::unique_ptr<GrandRankings> grandRankings;
    const std::unique_ptr<AllGrandRankings> allGrandRankings;
    const std::unique_ptr<ColosseumRankings> colosseumRankings;
    const std::unique_ptr<TrialRankings> trialRankings;

    void Read(const CloudDatabase::Query& query, CloudDatabase::Answer answer);

    // ---- the player's record; of two callers who wait for the same thing, only the later one hears ----
    // Empty when nobody is signed in, and nobody was.
    std::string PathOfUser() const;
    // False when nobody knows whether there is one.
    void FetchUserRecord(Callback<bool> callback = {});
    // Answers true at once when the record of this account has been read in this run, else after reading it.
    // Whoever writes one that was never read blanks his group, his energy and his prizes.
    void WithUserRecord(Callback<bool> callback);
    // Reads it in any case, and answers everybody who has asked.
    void ReadUser(Callback<bool> callback);
    // Only what was changed here is written: another device may have given him a new name, spent his energy
    // or collected his prizes since it was read.
    // With `conditions`, nothing where they do not hold.
    void UpdateUserData(UserRecord& user, Callback<bool> callback = {},
                        const Json& conditions = Json::object());
    // Gives him name, country and language in his record and in all results, or nowhere.
    void Rename(const std::string& name, const std::string& country, const std::string& language,
                Callback<bool> callback);
    void UpdateInfoAllResult(Callback<bool> callback);
    void RenamePlayer(const std::string& name);
    // The account has changed: nothing of the one before stays.
    void ForgetUser();

    // ---- the tournament's session ----
    static std::string PathOfSession() { return "/session-grands/curr-gs"; }
    // An empty one when it cannot be read.
    void GetCurrSession(Callback<const CurrSessionModel&> callback);
    std::string PathInGroup() const;
    // Whether he stands in the table of his group.
    void CheckGroupResult(Callback<CloudDatabase::State> callback);

    // ---- the backup ----
    // An automatic one replaces only what the game in hand has, too: see Ownership. One that follows
    // his choice keeps the other game beside it.
    void SaveToCloud(BackUpType type, const std::string& reason, Callback<bool> callback = {}) {
        SaveToCloud(type, reason, std::move(callback), std::nullopt);
    }
    void AutoSaveToCloud(const std::string& reason);
    // Whether the last automatic backup is long enough ago; the next gap begins.
    bool TakeBackupTurn();
    // These tell the player what went wrong. Only a build for testing asks for another player's, and
    // the cloud gives it only to an account of the support.
    void RestoreFromCloud(Callback<RestoreResult> callback);
    void RestoreGameOf(const std::string& id, Callback<RestoreResult> callback,
                       Callback<const std::string&> dataCallback = {});
    // Whether the cloud has answered, and the backup as it lies there; empty when there is none.
    void ReadBackup(Callback<bool, const std::string&> answer);
    // What was replaced and lives on nowhere else. Of many copies of one game the oldest may go.
    void SaveEarlierGame(const std::string& packed, Callback<bool> callback);
    void ReadEarlierGames(Callback<bool, const std::vector<std::string>&> answer);
    // `change` makes of those games what they shall be, and of these the same again: another device may write
    // at the same time, so it goes on until they are as it wants them.
    void ChangeEarlierGames(std::function<void(std::vector<std::string>& games)> change,
                            Callback<bool> callback);
    // Empties the backup and all earlier games; account and record stay.
    void DeleteBackup(Callback<bool> callback);
    void UpdateBackupData(const std::string& data, const std::string& description, Callback<bool> callback);

    // ---- logs ----
    void SaveLogDescToCloud(const std::string& text, Callback<bool> callback = {});
    void UpdateLogDescData(const std::string& description, Callback<bool> callback);
    void LogIAPTransaction(const Store::Purchase& purchase, Callback<bool> callback = {});
    void LogUserAction(const Json& changes, Callback<bool> callback = {});
    void CheckGiftLogExist(const std::string& code, Callback<bool> callback);
    // For builds for testing. The callback gets the flag that was asked for.
    void BlockUserByID(const std::string& id, bool isBlocked, Callback<bool> callback);

  private:
    using State = CloudDatabase::State;
    Routine ConnectWhenReady();
    void InitRankings();
    Routine SaveAfterGap(std::string reason);
    void SaveAgain();
    Routine GiveUpInTime(std::shared_ptr<CloudDatabase::Answer> waiting);
    void OnConfigDone(bool isRead);
    void OnUserRead(const std::string& id, State state, const Json& record);
    void ReadUserField(const char* name, std::function<Json(const Json&)> take);
    // The second time, when the cloud has refused to replace that one.
    void SaveToCloud(BackUpType type, const std::string& reason, Callback<bool> callback,
                     const std::optional<std::string>& refused);
    // Refused where it would replace another one, as it may when several devices save at once. None: whatever
    // lies there.
    void WriteBackup(const std::string& reason, Callback<bool> callback,
                     const std::optional<std::string>& replaced);
    // With a line in the log of backups.
    void WriteWithDescription(Json changes, const std::string& description, Callback<bool> callback);

    bool isUserRead = false;
    int accountChanges = 0;  // answers for an earlier account are dropped
    std::vector<Callback<bool>> userReaders;
    Json storedUser = Json::object();  // as it was last read or written, by its paths
    Callback<bool> cbGetUserData;
    Callback<State> cbCheckGroupResult;
    Callback<const CurrSessionModel&> cbCurrSession;
    std::string replacedBySent, sent;  // backups, the second on its way
    double timeSave = 0;               // no automatic backup before this game time
    bool isSaveDue = false;            // one waits for it

  public:
    // ---- nobody calls these at present ----
    void ReadUserName();
    void ReadEnergy();
};
