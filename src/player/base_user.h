// The player: one record for each thing that he owns or has done. Start reading here.
//
//     BaseUser::Instance().ProgressData.HasHero(2)
//
// base_user.cpp lists them all, with the order in which they are loaded and refreshed, and the names that
// they have in the cloud.
#pragma once
#include "player/accessory.h"
#include "player/ads_data.h"
#include "player/analytics_data.h"
#include "player/colosseum_user_data.h"
#include "player/daily.h"
#include "player/energy.h"
#include "player/event_data.h"
#include "player/events/lasting_events.h"
#include "player/guide.h"
#include "player/lineage.h"
#include "player/mine.h"
#include "player/money.h"
#include "player/progress_record.h"
#include "player/quest_records.h"
#include "player/setting.h"
#include "player/shop/shop_data.h"
#include "player/tournament_user_data.h"
#include "player/tower_enhance.h"
#include "player/trial_of_gods_user_data.h"
#include "player/tutorial_data.h"
#include "player/user_info.h"
#include "player/version_check.h"

// Whole records that this version does not know, because a later one has made them: on this device, or in the
// copy that came from the cloud. They go along with the player.
class UnknownRecords final : public SavedRecord<UnknownRecords> {
  public:
    UnknownRecords();
    static void Describe(Type<UnknownRecords>& t);
    void InitData() override;
    // `take` answers the text below that key.
    void Collect(const std::function<std::string(const std::string& key)>& take);
    OrderedMap<std::string, std::string> texts;  // by their names in the cloud's copy

  private:
    OrderedMap<std::string, std::string> names;  // of the records that this version knows, by their keys
};

class BaseUser final : public Referable {
  public:
    // Restoring and resetting put a new one in its place.
    static BaseUser& Instance();

    ProgressRecord ProgressData;
    Money MoneyData;
    ::EnergyUserData EnergyUserData;
    Setting SettingData;
    UserInfo UserInfoData;
    ::SocialData SocialData;
    ::TutorialData TutorialData;
    Guide GuideData;
    Accessory Accessories;
    AnalyticsData AnalyticData;
    ::AdsData AdsData;
    ::EventData EventData;
    ::DataVersion DataVersion;
    ::UserTowerEnhanceData UserTowerEnhanceData;
    ::Daily Daily;
    ::TournamentUserData TournamentUserData;
    ::ShopData ShopData;
    AchievementRecord Achievements;
    ::DailyQuestUserData DailyQuestUserData;
    ::WeeklyQuestUserData WeeklyQuestUserData;
    ::ColosseumUserData ColosseumUserData;
    MineData CrystalMine;
    ::LastingEvents LastingEvents;
    ::TrialOfGodsUserData TrialOfGodsUserData;
    ::Lineage Lineage;
    ::UnknownRecords UnknownRecords;

    // How many rewards for sharing, inviting, liking and joining wait.
    int GetCountNotifyFacebook(int maxShare, int maxInvite, int maxLike, int maxJoin) const;

    // ---- from the start of the game to its end ----
    // Needed before the others.
    void LoadVersionData() { Load(DataVersion); }
    void LoadUserInfoData() { Load(UserInfoData); }
    void LoadSettingData() {
        Load(SettingData);
        SettingData.Apply();
    }
    // All of them, but only once the tables are read. A record that cannot be read starts anew and is kept
    // aside.
    void LoadData();
    // Nothing is saved before.
    bool IsDataLoaded() const { return isDataLoaded; }
    // What follows from the time, from other records and for whoever shows them.
    void RefreshData();
    // Everything as it is now, by its key.
    RecordTexts Texts() const;
    std::vector<const StoredRecord*> Records() const;
    bool Owns(const StoredRecord& record) const;
    // Deletes all that is stored. This player plays on, but nothing of him is saved until LoadData().
    void ClearStored();
    bool CanSave() const;

    // ---- whose game it is: an account's, or nobody's but its own until somebody has signed in with it ----
    std::string Owner() const;
    bool IsOwnedBy(const std::string& owner) const;

    // ---- several games on one device: one is played, and each of the others waits in a drawer, whole, with
    // all that is remembered beside its records ----
    // A copy of this one.
    void StoreInDrawer(const std::string& drawer);
    // Empties the drawer: its game takes the place of this one, or a new one does. LoadData() begins it.
    static void LoadFromDrawer(const std::string& drawer);
    // The same, but the game itself comes from that copy. False, and nothing has changed, when it cannot be
    // read.
    static bool LoadFromDrawer(const std::string& drawer, const std::string& copy);
    // For whoever has played the game of that drawer: it goes on there as this one is now, under its own
    // name.
    void ReplaceInDrawer(const std::string& drawer);
    static void CopyDrawer(const std::string& from, const std::string& to);
    // As a copy for the cloud; empty when there is none.
    static std::string CopyInDrawer(const std::string& drawer);
    static void EmptyDrawer(const std::string& drawer);
    // Before each of its keys.
    static std::string KeyPrefixOf(const std::string& drawer);
    // The next Instance() is a fresh one, and heroes and powers lose what this one gave them. What is stored
    // stays.
    static void Forget();

    // ---- the copy in the cloud: everything but the settings and counters of this device ----
    // Empty while no player is loaded.
    std::string CopyForCloud() const;
    // Puts the player of that copy in the place of this one. False, and nothing has changed, when any of it
    // cannot be read or the tables are not.
    static bool ReplaceWithCopy(const std::string& text);
    static ::Lineage LineageOf(const std::string& copy);
    static std::string CopyWithLineage(const std::string& copy, const ::Lineage& lineage);
    // With the stars that were won in the other one as well; the same when it has them all.
    static std::string CopyWithStarsOf(const std::string& copy, const std::string& other);
    // What was paid, won and redeemed in that copy.
    static ::ShopData ShopOf(const std::string& copy);
    static void AddMissingReceipts(const ::ShopData::Receipts& missing);
    // The same at once, when it is a copy of this very game. From another one it comes only to the game that
    // his account goes on with (Ownership).
    static void AddMissingReceipts(const std::string& copy);
    // Whoever has given it gives it again. With the receipt's id, and what had come.
    static inline Signal<const std::string&, const std::string&> missesReceipt{SignalOption::Isolated};
    // Something worth a backup has happened.
    static void AskForBackup(const std::string& description) { backupWanted(description); }
    static inline Signal<const std::string&> backupWanted;

    // For a new player. LoadData() begins him.
    static void ResetData();

  private:
    void Load(StoredRecord& record);
    // `waiting`: of the game that the owner has left here.
    static bool ReplacePlayer(const std::string& copy, const std::string& owner, const ::ShopData& waiting,
                              const std::function<void()>& prepare);
    void OnPlayerRead();
    void OnDayKnown();
    bool isDataLoaded = false;
    bool isCleared = false;
};
