// The settings of the trial of gods, and what its screens tell of the gods' skills.
#pragma once
#include "data/base_data.h"
#include "data/records/skills.h"

struct TrialOfGodsConfig {
    int64_t timeCountdown = 0;  // seconds of the fight
    int mapUnlock = 0;
    int64_t timeWait = 0;  // seconds in which to build before it
    int maxAttack = 0;
    int maxWatchAds = 0;
    float rangeDetectIncreaseRatio = 0;  // how much further heroes see: 1 is twice as far
    float hpGodIncreasePercent = 0;      // percent by which each bar is larger than the last
    static void Describe(Type<TrialOfGodsConfig>& t);
};
TABLE_RECORD(TrialOfGodsConfig, TrialOfGodsConfig);

// The skill tables of one god. All answers are of the first level.
class GodSkillData {
  public:
    int GodId = 0;
    static bool IsGod(int enemyId);
    void SetData(int godId, std::vector<SkillAllLevelData> tables) {
        GodId = godId, skills = std::move(tables);
    }
    // 0 for a skill that is not cast, or not there.
    float GetCooldown(int skillId) const;
    // What "trial_of_god/skill_des_{0}_skill_{1}" tells of that column; nothing when there is no such one.
    std::string GetDetails(int skillIndex, std::string_view column) const;

  private:
    const SkillAllLevelData* Table(int index) const;
    std::vector<SkillAllLevelData> skills;
};
TABLE_RECORD(EnemyGodSkillData, GodSkillData);

// ---- nobody uses these names at present ----
using AsuraGodSkillData = GodSkillData;
using JupiterGodSkillData = GodSkillData;
using GlaciaGodSkillData = GodSkillData;
using SolGodSkillData = GodSkillData;
using NyxGodSkillData = GodSkillData;
