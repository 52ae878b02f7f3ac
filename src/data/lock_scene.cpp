/*
 * Provides the settings the game starts with. Describe ties the keys of a JSON file to the fields,
 * and the constructor fills the object through that description. Saved preferences are applied
 * after the file, so that they win over it. Two helpers turn the open languages into text codes
 * and a version text into a number.
 */
#include "data/lock_scene.h"

#include <nlohmann/json.hpp>

#include "data/names/pref_keys.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/storage/preferences.h"

// The keys are the names used in the settings file, so a key has to change together with the file,
// while a member can be renamed freely.
void LockScene::Describe(Type<LockScene>& t) {
    t.Field("IsTest", &LockScene::IsTest);
    t.Field("ShowFPS", &LockScene::ShowFPS);
    t.Field("ShowLog", &LockScene::ShowLog);
    t.Field("ShowLogDamage", &LockScene::ShowLogDamage);
    t.Field("RunInBackground", &LockScene::RunInBackground);
    t.Field("IsShowAnalyticsPopup", &LockScene::IsShowAnalyticsPopup);
    t.Field("TestTracking", &LockScene::TestTracking);
    t.Field("OpenAchievements", &LockScene::OpenAchievements);
    t.Field("OpenGiftCode", &LockScene::OpenGiftCode);
    t.Field("VersionCode", &LockScene::VersionCode);
    t.Field("InitialGem", &LockScene::InitialGem);
    t.Field("InitialCrystal", &LockScene::InitialCrystal);
    t.Field("InitialRuneKey", &LockScene::InitialRuneKey);
    t.Field("InitialInventory", &LockScene::InitialInventory);
    t.Field("LimitNumberMap", &LockScene::LimitNumberMap);
    t.Field("LimitNumberHero", &LockScene::LimitNumberHero);
    t.Field("LimitMaxLevelHero", &LockScene::LimitMaxLevelHero);
    t.Field("LimitMaxSkillHero", &LockScene::LimitMaxSkillHero);
    t.Field("LimitMaxStarRune", &LockScene::LimitMaxStarRune);
    t.Field("LimitMaxEnhanceRune", &LockScene::LimitMaxEnhanceRune);
    t.Field("LimitMaxInventory", &LockScene::LimitMaxInventory);
    t.Field("AddPercentMaxHealthEnemy", &LockScene::AddPercentMaxHealthEnemy);
    t.Field("AddPercentMaxHealthEnemyTut", &LockScene::AddPercentMaxHealthEnemyTut);
    t.Field("AddPercentMaxHealthEnemyBoss", &LockScene::AddPercentMaxHealthEnemyBoss);
    t.Field("LimitBackUp", &LockScene::LimitBackUp);
    t.Field("LimitRestore", &LockScene::LimitRestore);
    t.Field("timeOfDaySeconds", &LockScene::timeOfDaySeconds);
    t.Field("DefaultLanguage", &LockScene::DefaultLanguage);
    t.Field("languageOpen", &LockScene::languageOpen);
    t.Field("languageOpenIOS", &LockScene::languageOpenIOS);
}

LockScene::LockScene() {
    const char* kFile = "settings/start.json";
    auto text = Content::Read(kFile);
    // The test for missing text comes first, as *text may not be read without it. A failure is
    // logged and construction goes on.
    if (!text || !FromJson(*this, JsonTree::TryParse(*text)))
        Log::Error(std::string(kFile) + " is missing or has a value of the wrong kind");
    const int stored = Preferences::Instance().GetInt(PlayerPrefsConstants::TIME_IN_DAY_SECONDS);
    // A stored 0 or negative number leaves the length of the day as it was.
    if (stored > 0) timeOfDaySeconds = stored;
    // This field has no key in Describe; it is set from the preference alone.
    ForceAllIAPConsumable = Preferences::Instance().GetInt(PlayerPrefsConstants::IAP_FORCE_CONSUMABLE) != 0;
}

std::vector<std::string> LockScene::GetLanguageList() const {
    std::vector<std::string> codes;
    // The codes keep the order of languageOpen.
    for (LanguageType language : languageOpen) codes.push_back(ToText(language));
    return codes;
}

// Dots are dropped and the digits read as one number: 1.2.3 gives 123 and 1.10.0 gives 1100.
int LockScene::GetVersionToInt(std::string_view version) {
    int number = 0;
    ParseNumber(ReplaceAll(std::string(version), ".", ""), number);
    return number;
}
