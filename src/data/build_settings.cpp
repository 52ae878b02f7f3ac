/*
 * Fills the build's settings from a JSON file when the object is made, then lets values stored on
 * the device override them. Describe ties the names in the file to the members, so the constructor
 * depends on it. Two helpers give the open languages as texts and a version as a number.
 */
#include "data/build_settings.h"

#include <nlohmann/json.hpp>

#include "data/names/pref_keys.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/storage/preferences.h"

// A member that is not listed here is not filled from the file; ForceAllIAPConsumable is one, and
// comes from the preferences instead.
void BuildSettings::Describe(Type<BuildSettings>& t) {
    t.Field("IsTest", &BuildSettings::IsTest);
    t.Field("ShowFPS", &BuildSettings::ShowFPS);
    t.Field("ShowLog", &BuildSettings::ShowLog);
    t.Field("ShowLogDamage", &BuildSettings::ShowLogDamage);
    t.Field("RunInBackground", &BuildSettings::RunInBackground);
    t.Field("IsShowAnalyticsPopup", &BuildSettings::IsShowAnalyticsPopup);
    t.Field("TestTracking", &BuildSettings::TestTracking);
    t.Field("OpenAchievements", &BuildSettings::OpenAchievements);
    t.Field("OpenGiftCode", &BuildSettings::OpenGiftCode);
    t.Field("VersionCode", &BuildSettings::VersionCode);
    t.Field("InitialGem", &BuildSettings::InitialGem);
    t.Field("InitialCrystal", &BuildSettings::InitialCrystal);
    t.Field("InitialRuneKey", &BuildSettings::InitialRuneKey);
    t.Field("InitialInventory", &BuildSettings::InitialInventory);
    t.Field("LimitNumberMap", &BuildSettings::LimitNumberMap);
    t.Field("LimitNumberHero", &BuildSettings::LimitNumberHero);
    t.Field("LimitMaxLevelHero", &BuildSettings::LimitMaxLevelHero);
    t.Field("LimitMaxSkillHero", &BuildSettings::LimitMaxSkillHero);
    t.Field("LimitMaxStarRune", &BuildSettings::LimitMaxStarRune);
    t.Field("LimitMaxEnhanceRune", &BuildSettings::LimitMaxEnhanceRune);
    t.Field("LimitMaxInventory", &BuildSettings::LimitMaxInventory);
    t.Field("AddPercentMaxHealthEnemy", &BuildSettings::AddPercentMaxHealthEnemy);
    t.Field("AddPercentMaxHealthEnemyTut", &BuildSettings::AddPercentMaxHealthEnemyTut);
    t.Field("AddPercentMaxHealthEnemyBoss", &BuildSettings::AddPercentMaxHealthEnemyBoss);
    t.Field("LimitBackUp", &BuildSettings::LimitBackUp);
    t.Field("LimitRestore", &BuildSettings::LimitRestore);
    t.Field("secondsPerDay", &BuildSettings::secondsPerDay);
    t.Field("DefaultLanguage", &BuildSettings::DefaultLanguage);
    t.Field("languageOpen", &BuildSettings::languageOpen);
    t.Field("languageOpenIOS", &BuildSettings::languageOpenIOS);
}

BuildSettings::BuildSettings() {
    const char* kFile = "settings/start.json";
    auto text = Content::Read(kFile);
    // The text is tested before it is parsed, as there is nothing to parse when the file is
    // missing. A failure is only logged, and the game goes on with the values the members have.
    if (!text || !FromJson(*this, JsonTree::TryParse(*text)))
        Log::Error(std::string(kFile) + " is missing or has a value of the wrong kind");
    // Has to come after the file is read, which would otherwise overwrite it. A stored 0 or less
    // leaves the file's length of a day in force.
    const int stored = Preferences::Instance().GetInt(PlayerPrefsConstants::TIME_IN_DAY_SECONDS);
    if (stored > 0) secondsPerDay = stored;
    ForceAllIAPConsumable = Preferences::Instance().GetInt(PlayerPrefsConstants::IAP_FORCE_CONSUMABLE) != 0;
}

std::vector<std::string> BuildSettings::GetLanguageList() const {
    std::vector<std::string> codes;
    for (LanguageType language : languageOpen) codes.push_back(ToText(language));
    return codes;
}

// Drops the dots and reads the rest as one number: "1.4.2" gives 142. Two results compare properly
// only when their parts have equally many digits, since "1.10.0" gives 1100 but "2.0.0" just 200.
int BuildSettings::GetVersionToInt(std::string_view version) {
    int number = 0;
    ParseNumber(ReplaceAll(std::string(version), ".", ""), number);
    return number;
}
