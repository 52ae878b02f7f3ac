// The player's achievements as the platform's games service keeps them. A quest whose description is the id
// of one counts towards it.
#pragma once
#include "engine/core/type.h"
#include "platform/account.h"

struct AchievementData {
    std::string id;
    bool unlock = false;
    int step = 0;  // in percent as it was loaded, and what has been counted since
};

// As it stands it serves a platform that has no achievements.
class AchievementKeeper : public Referable {
  public:
    OrderedMap<std::string, AchievementData> Achievements;
    bool IsOpen = false;
    // Init has filled the table: quests can be bound to it, and report what was done before.
    Signal<> loaded;

    // Asks what the player has there. Whoever signs him in calls it, since nobody else has anything there
    // yet.
    void Init(Action then = {});
    void ReadAllAnew(Action callback);

    virtual void ShowAchievementsUI() {}
    virtual void UnlockAchievement(const std::string& /*id*/) {}
    // Counts on this device only.
    virtual void IncrementAchievement(const std::string& /*id*/, int /*steps*/) {}
    virtual void FlushAchievements() {}
    virtual void LoadAchievements(Action /*callback*/) {}

    // ---- nobody calls these at present ----
    virtual void UnlockAllAchievements() {}
};

class GamesServiceAchievements final : public AchievementKeeper {
  public:
    static constexpr float kWholeProgress = 100;  // the progress that unlocks

    void ShowAchievementsUI() override;
    void UnlockAchievement(const std::string& id) override;
    void IncrementAchievement(const std::string& id, int steps) override;
    void LoadAchievements(Action callback) override;

    // ---- nobody calls these at present ----
    void UnlockAllAchievements() override;
};

// ---- nobody uses these names at present ----
using TDAchievementsIOS = AchievementKeeper;
using TDAchievementsPC = AchievementKeeper;
