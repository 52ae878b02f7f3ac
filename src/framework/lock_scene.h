// The values that are set for a build of the game: what a new player starts with, the highest levels in play,
// the length of a day. They stand in content/settings/start.json.
#pragma once
#include "engine/type.h"
#include "framework/singleton.h"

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
    // Each day.
    int LimitBackUp = 0;
    int LimitRestore = 0;
    // Seconds of a day of the game: a shorter one lets daily and weekly things come round sooner.
    int64_t timeOfDaySeconds = 86400;

    // Opens the address after `timeDelay` seconds, unless the player has left the game by then.
    void DelayOpenURL(std::string address, float timeDelay);

    static void Describe(Type<LockScene>& t);

  private:
    void OnPause(bool isPaused);
    void IEDelayOpen();
    std::string url;  // that waits to be opened
};
