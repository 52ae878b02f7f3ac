// Everything that the game counts for one day. A day ends at midnight UTC by the server's clock; without that
// clock no day ends, whatever the device says.
//
// What another record forgets or moves on with each day stands beside that record:
//
//     ON_NEW_DAY(Plans, MovePlansOn);
#pragma once
#include "data/game_limits.h"
#include "data/game_mode.h"
#include "player/refill.h"
#include "player/saved_record.h"

// Invitations and shares, and whether their rewards were taken.
struct DailyFacebook final : SubRecord<DailyFacebook> {
    int invite = 0, share = 0;
    bool received_invite = false, received_share = false;
    static void Describe(Type<DailyFacebook>& t);

    void InitData() override { ClearData(); }
    void RefreshNewDay() { ClearData(); }
    void ClearData() { *this = {}; }
    bool CheckCanReceiveInvite(int most) const { return invite >= 1 && invite <= most && !received_invite; }
    bool CheckCanReceiveShare(int most) const { return share >= 1 && share <= most && !received_share; }
};

// How far the player has come through the four weeks of daily gifts.
struct DailyGiftRecord final : SubRecord<DailyGiftRecord> {
    int giftsTaken = 0;  // gifts taken, and so the place of the next one
    bool received = false;
    int runeRandomId = -1;  // the kind of rune of these weeks; below 0 until it is drawn
    static void Describe(Type<DailyGiftRecord>& t);

    void InitData() override;
    void InsertData(const DailyGiftRecord& loaded) override;
    void RefreshNewDay();
    void ClearData() { giftsTaken = 0, received = false; }
    int RuneOfTheseWeeks();
    bool CanTakeGiftToday() const { return !received; }
    bool CheckCanReceive(int index) const { return !received && index == giftsTaken; }
    bool CheckReceived(int index) const { return index < giftsTaken; }
};

struct DailyBackupAndRestore final : SubRecord<DailyBackupAndRestore> {
    int number_backup = 0, number_restore = 0;
    // An old backup brings an old day with it, whose end must not give new restores.
    static inline bool isJustRestore = false;
    static void Describe(Type<DailyBackupAndRestore>& t);

    void InitData() override { number_backup = number_restore = 0; }
    void RefreshNewDay();
    // These tell the player why not.
    bool RequireBackupLeft() const;
    // What he has done elsewhere since does not count: that he may fetch at any time.
    bool RequireRestoreLeft(bool isFurther = false) const;
    void IncreaseBackUpNumber() { ++number_backup; }
    void SetNumberBackUp(int count) { number_backup = count; }
    // `before` is the count of the player whom the restored one has replaced.
    void IncreaseRestoreNumber(int before);
};

struct DailyAds final : SubRecord<DailyAds> {
    int rewardVideosLeft = ConfigStatics::REWARD_VIDEO_MAX_VIEW;  // free gifts left
    static void Describe(Type<DailyAds>& t);

    void InitData() override { ResetNumberRewardVideo(); }
    void RefreshNewDay() { ResetNumberRewardVideo(); }
    bool CanReward() const { return rewardVideosLeft > 0; }
    void SpendRewardVideos(int used) { rewardVideosLeft -= used; }
    void ResetNumberRewardVideo() { rewardVideosLeft = ConfigStatics::REWARD_VIDEO_MAX_VIEW; }
};

struct DailyTrialHero final : SubRecord<DailyTrialHero> {
    int day = 0, received = 0;
    static void Describe(Type<DailyTrialHero>& t);

    void InitData() override { day = received = 0; }
    void RefreshNewDay() { received = 0; }
    int DayIndex() const { return day; }
    bool IsReceived() const { return received > 0; }
    bool CheckCanReceive() const { return received == 0; }
    bool CheckDayCurrent(int index) const { return index == day; }
    void CountTrialPlayed();

    // ---- nobody calls these at present ----
    void GoToNextTrialDay();
};

// The daily dungeon: when its energy comes back, and how deep the player may go.
struct DailyDungeonData final : SubRecord<DailyDungeonData> {
    int64_t nextTimeDayReset = 0;
    int dungeonDifficultyUnlocked = 0;
    Refill visits;
    static void Describe(Type<DailyDungeonData>& t);

    void InitData() override { *this = {}; }
    void RefreshData() override;
    bool IsEnoughEnergy(DifficultyType difficulty) const;
    bool IsDifficultyUnlocked(DifficultyType difficulty) const {
        return dungeonDifficultyUnlocked >= static_cast<int>(difficulty);
    }
    bool CanPlayDungeon(DifficultyType difficulty) const {
        return IsEnoughEnergy(difficulty) && IsDifficultyUnlocked(difficulty);
    }
    // The next refresh brings the energy back.
    void RenewAtNextRefresh();
    void ResetDataDungeon();
};

struct DailyLuckySpin final : SubRecord<DailyLuckySpin> {
    int numberSpin = 0;
    static void Describe(Type<DailyLuckySpin>& t);
    void InitData() override { ResetNewDay(); }
    void ResetNewDay() { numberSpin = 0; }
};

// What other records do when a day begins, in this order.
ENUM(NewDayStep, ColosseumVideos, RuneFlashSales, Plans, HiddenOffers, TrialOfGodsVideos)

// RefreshAll() looks whether a new day has begun.
class Daily final : public SavedRecord<Daily> {
  public:
    Daily();
    static void Describe(Type<Daily>& t);

    DailyFacebook Facebook;
    DailyGiftRecord GiftCalendar;
    DailyBackupAndRestore BackupRestore;
    DailyAds Ads;
    DailyTrialHero TrialHero;
    DailyDungeonData DailyDungeon;
    DailyLuckySpin DailyLucky;
    int64_t TimeFirstOpenGame = 0;

    void InitData() override;
    void RefreshData() override;
    bool CheckNewDay() const;
    int64_t EndOfDay() const { return timeSeconds; }  // of the one that is being counted
    // Its callers tell of the new day and have the record saved.
    void RefreshNewDay();

    bool CanReceiveOlderPlan() const { return canReceiveOlderPlan; }

    static std::map<NewDayStep, void (*)()>& NewDaySteps();

  private:
    bool canReceiveOlderPlan = false;
    int numberFreeTournament = 0;
    int64_t timeSeconds = 0;

  public:
    // ---- nobody calls these at present ----
    void SetCanReceiveOlderPlan(bool value) { canReceiveOlderPlan = value; }
    int NumberFreeTournament() const { return numberFreeTournament; }
    void SetNumberFreeTournament(int count) { numberFreeTournament = count; }
    void SetTimeSeconds(int64_t time) { timeSeconds = time; }
    void SetTimeFirstOpenGame(int64_t time) { TimeFirstOpenGame = time; }
};

#define ON_NEW_DAY(step, function)                     \
    [[maybe_unused]] static const bool kNewDay##step = \
        Daily::NewDaySteps().emplace(NewDayStep::step, function).second
