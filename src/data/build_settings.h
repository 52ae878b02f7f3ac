// The limits and switches of this build of the game: the highest levels in play, what is open, what a new
// player starts with, the length of a day. They stand in content/settings/start.json.
#pragma once
#include "data/language_type.h"
#include "engine/core/app.h"
#include "engine/core/type.h"
#include "engine/scene/singleton.h"

class BuildSettings final : public Singleton<BuildSettings> {
  public:
    BuildSettings();

    bool IsTest = false;  // a build for trying things out
    bool ShowFPS = false;
    bool ShowLog = false;
    bool ShowLogDamage = false;  // gods log each damage and healing
    bool RunInBackground = false;
    bool IsShowAnalyticsPopup = false;
    bool TestTracking = false;
    bool OpenAchievements = true;
    bool OpenGiftCode = true;
    bool ForceAllIAPConsumable = false;  // the store sells everything again and again; set on the device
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
    float AddPercentMaxHealthEnemyTut = 0;  // meant for that battle, which takes its enemies as they are
    // Each day.
    int LimitBackUp = 0;
    int LimitRestore = 0;
    // Seconds of a day of the game: a shorter one lets daily and weekly things come round sooner. One that is
    // stored on the device comes before that of the build.
    int64_t secondsPerDay = 86400;
    int64_t SecondsPerDay() const { return secondsPerDay; }
    void SetSecondsPerDay(int64_t seconds) { secondsPerDay = seconds; }
    void SetLog(bool isLog) { ShowLog = isLog; }

    // Until the player chooses one.
    LanguageType DefaultLanguage = LanguageType::en;
    void SetDefaultLanguage(LanguageType language) { DefaultLanguage = language; }
    // What the player can choose from, on Android and elsewhere.
    std::vector<LanguageType> languageOpen;
    std::vector<LanguageType> languageOpenIOS;
    std::vector<std::string> GetLanguageList() const;

    // 1.2.3 is 123; servers name the lowest version that they serve in this way.
    static int GetVersionToInt(std::string_view version = App::kVersion);

    static void Describe(Type<BuildSettings>& t);

    // ---- nobody calls these at present ----
    float RatioTimePerDay() const { return static_cast<float>(secondsPerDay) / 86400; }
};
