// What the player has done against the god of this season, and his achievements against all of them. Whoever
// changes anything but the videos has the record saved.
#pragma once
#include "player/events/sale_records.h"
#include "player/mode_lineup.h"
#include "player/quest_item.h"
#include "player/saved_record.h"

// What one hero, or all towers of one kind, dealt in a fight.
struct FighterDamage {
    int id = 0;
    int level = 0, skinId = 0;  // of a hero
    int numberBuild = 0;        // of towers
    float totalDamage = 0;
};

struct TrialOfGodsFightLog {
    std::vector<FighterDamage> heroes, towers;

    // "hero_3_12_1_1500.5@archer_2_4_320", and "|" between fights. It ends at what cannot be read.
    static std::vector<TrialOfGodsFightLog> Parse(std::string_view log);
};

class TrialOfGodsUserData final : public SavedRecord<TrialOfGodsUserData>,
                                  public ModeLineup,
                                  public QuestProgress {
  public:
    TrialOfGodsUserData();
    static void Describe(Type<TrialOfGodsUserData>& t);
    void InitData() override;
    void ClearData() override { InitData(); }

    // ---- the season and its fights ----
    int CurrentSeason() const { return _currentSeason; }
    // Begins anew whatever the season: the caller compares.
    void BeginSeasonAnew(int seasonId, int god);
    // Score and fights are those of the account that he is in now. Who takes his game along into another one
    // begins there with nothing; the attacks that he has used stay used.
    float BestScore() const { return IsOfAccount() ? _bestScore : 0; }
    // The higher one is kept.
    void SaveBestScore(float score);
    int NumberFight() const { return _numberFight; }
    void AddNumberFight() { ++_numberFight; }
    void SetNumberFight(int numb) { _numberFight = numb; }
    // Written, but not read back.
    int PlacePrev() const { return _placePrev; }
    void SetPlacePrev(int place) { _placePrev = place; }

    // All fights of the season: see TrialOfGodsFightLog.
    std::string LogDamage() const { return IsOfAccount() ? _logDamage : ""; }
    void AddChallengeLog(const std::string& newLog, bool isReplace);

    // ---- the exchange and the achievements ----
    ::DataChildQuantityBundlePurchased DataChildQuantityBundlePurchased;
    // Today's.
    int NumCountWatchVideo() const { return _numCountWatchVideoInExchange; }
    void AddWatchedVideo() { ++_numCountWatchVideoInExchange, SaveData(); }
    void ResetNumCountWatchVideo() { _numCountWatchVideoInExchange = 0, SaveData(); }
    void ResetNewDay() { ResetNumCountWatchVideo(); }

  private:
    bool IsOfAccount() const;
    void BeginForAccount();
    int _currentSeason = 0, currentGod = 0;
    std::string accountOfScore;
    float _bestScore = 0;
    int _numberFight = 0;
    int _placePrev = 0;
    int _numCountWatchVideoInExchange = 0;
    std::string _logDamage;

  public:
    // ---- nobody calls these at present ----
    // The season's god, from 0. Not saved: 0 until a season begins in this run.
    int CurrentGod() const { return currentGod; }
    OrderedMap<int, QuestItem>& AchievementMap() { return QuestMap; }
};
