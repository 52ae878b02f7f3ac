// The values that are set for a build of the game: what a new player starts with, the highest levels in play,
// the length of a day. They stand in content/settings/start.json.
#pragma once
#include "data/language_type.h"
#include "engine/core/app.h"
#include "engine/core/type.h"
#include "engine/scene/singleton.h"

class LockScene final : public Singleton<LockScene> {
  public:
    LockScene();

    bool IsTest = false;  // a build for trying things out
    bool ShowFPS = false;
    bool ShowLog = false;
    bool ShowLogDamage = false;  // gods log each damage and healing
    bool RunInBackground = false;
    bool IsShowAnalyticsPopup = false;
    bool TestTracking = false;
    bool OpenAchievements = true;
    bool OpenGiftCode = true;
    bool SkipAllTutorial = false;  // players begin on the world map
    int VersionCode = 0;
    // What a new player owns.
    int InitialGem = 0;
    int InitialCrystal = 0;
    int InitialRuneKey = 0;
    int InitialInventory = 0;
    // The highest in play.
    int LimitNumberMap = 0;
    int LimitNumberHero = 0;
    int LimitMaxLevelHero = 0;
    int LimitMaxSkillHero = 0;
    int LimitMaxStarRune = 0;
    int LimitMaxEnhanceRune = 0;
    int LimitMaxInventory = 0;
    // Added to the health of all enemies but those of the very first battle, as parts of it.
    float AddPercentMaxHealthEnemy = 0;
    float AddPercentMaxHealthEnemyBoss = 0;
    // Each day.
    int LimitBackUp = 0;
    int LimitRestore = 0;
    // Seconds of a day of the game: a shorter one lets daily and weekly things come round sooner. One that is
    // stored on the device comes before that of the build.
    int64_t timeOfDaySeconds = 86400;
    int64_t TimeOfDaySeconds() const { return timeOfDaySeconds; }
    float RatioTimePerDay() const { return static_cast<float>(timeOfDaySeconds) / 86400; }
    void SetTimeOfDay(int64_t seconds) { timeOfDaySeconds = seconds; }
    void SetLog(bool isLog) { ShowLog = isLog; }

    // Until the player chooses one.
    LanguageType DefaultLanguage = LanguageType::en;
    void SetDefaultLanguage(LanguageType language) { DefaultLanguage = language; }
    // Stays as it is when the game does not speak the device's language.
    void SetDefaultLanguageFromDevice();
    // What the player can choose from, on Android and elsewhere.
    std::vector<LanguageType> languageOpen;
    std::vector<LanguageType> languageOpenIOS;
    std::vector<std::string> GetLanguageList() const;

    static bool IsPremium();
    // 1.2.3 is 123; servers name the lowest version that they serve in this way.
    static int GetVersionToInt(std::string_view version = App::kVersion);

    // Whether nothing that this player does may be counted.
    bool IsIgnoreTracking() const;
    // Once a run, when the player has come to play: tells those who count who he is and what he owns.
    static Routine IEStart();

    // Writes the next picture of the screen into the folder of the player's data.
    void CaptureScreen();
    // Opens the address after `timeDelay` seconds, unless the player has left the game by then.
    void DelayOpenURL(std::string address, float timeDelay);

    static void Describe(Type<LockScene>& t);

  private:
    void OnPause(bool isPaused);
    void IEDelayOpen();
    static Routine IECaptureScreen();
    std::string url;  // that waits to be opened
};
