// Tables of skills: a row for each level, a column for each number. Entry 0 of a list is the first level; a
// row that lacks a cell makes its column's list shorter.
#pragma once
#include <memory>

#include "data/csv.h"

// The numbers of an enemy's skill at one level.
struct SkillData {
    float cooldown = 0, cooldown1 = 0, cooldown2 = 0;
    float value = 0, value1 = 0, value2 = 0;
    float maxValue = 0, valuePerTime = 0, timePerTime = 0;
    float range = 0;
    float time = 0, time1 = 0;
    float region = 0, region1 = 0;
    float ratio = 0, ratio1 = 0, ratio2 = 0;
    float active = 0;
    float damageType = 0;  // a DamageType
    float stack = 0, timeStack = 0;
    std::string content;

    // The table holds percentages: 25 is 0.25.
    float Ratio() const { return ratio * 0.01f; }
    float Ratio1() const { return ratio1 * 0.01f; }
    float Ratio2() const { return ratio2 * 0.01f; }

    static void Describe(Type<SkillData>& t);
};

// The whole table of an enemy's skill.
struct SkillAllLevelData {
    using Values = std::vector<float>;
    Values cooldown, cooldown1, cooldown2;
    Values value, value1, value2;
    Values maxValue, valuePerTime, timePerTime;
    Values range;
    Values time, time1;
    Values region, region1;
    Values ratio, ratio1, ratio2;
    Values active;
    Values damageType;
    Values stack, timeStack;
    std::vector<std::string> content;

    void ParseData(const CsvTable& rows);
    // All zero for a level that the game does not have; 0 is the first.
    SkillData GetSkillData(int index) const;
    static float GetValueFloat(int level, const Values& values);

    static void Describe(Type<SkillAllLevelData>& t);

  private:
    static std::string Written(int level, const Values& values);

  public:
    // ---- nobody calls these at present ----
    // All levels of one column, with `level` marked.
    std::string GetValueFormat(int level) const { return Written(level, value); }
    std::string GetValue1Format(int level) const { return Written(level, value1); }
    std::string GetMaxValueFormat(int level) const { return Written(level, maxValue); }
    std::string GetRatioFormat(int level) const { return Written(level, ratio); }
    std::string GetRatio1Format(int level) const { return Written(level, ratio1); }
    std::string GetTimeFormat(int level) const { return Written(level, time); }
    std::string GetTime1Format(int level) const { return Written(level, time1); }
    std::string GetTimePerTimeFormat(int level) const { return Written(level, timePerTime); }
    // The text for place `index` of the skill's description; `level` counts from 1.
    std::string GetDetailsFrom(int index, int level) const;
};

// How long a hero's skill takes to be ready again at each of its levels.
class CooldownStats {
  public:
    explicit CooldownStats(std::vector<float> table) : cooldowns(table), baseCooldowns(std::move(table)) {}

    void Reset() { cooldowns = baseCooldowns; }
    // 0.3 makes each 30 % shorter than the table says, but none shorter than a second.
    void ApplyStats(float reductionPercent);
    // A skill that is not learned shows its first level.
    float GetCooldownForHeroRoom(int level) const;
    const std::vector<float>& Cooldowns() const { return cooldowns; }

  private:
    std::vector<float> cooldowns;
    std::vector<float> baseCooldowns;
};

// A skill of a hero, a tower or a troop: every column of its table by its name.
class UnitSkillData {
  public:
    void ParseData(const CsvTable& rows);
    bool IsExistParam(std::string_view name) const { return !Values(name).empty(); }
    // `level` counts from 0. 0, with a line in the log, for a column that the table does not have.
    float GetParam(std::string_view name, int level, bool isPercent = false) const;
    // The numbers of all levels as they are written; empty when there is no such column.
    const std::vector<float>& Values(std::string_view name) const;
    int LevelCount() const { return levelCount; }

    // What a text tells of that column, or of the sum of two: "maximum+time_increase". The numbers of all
    // levels, as they are written; empty when there is no such column. `level` counts from 1.
    std::string GetDetails(std::string_view column, int level) const;
    // None for a passive skill. The player's cooldown reduction is applied to it, so it changes in a run.
    CooldownStats* GetCooldownStats() const { return cooldownStats.get(); }

  private:
    std::vector<std::pair<std::string, std::vector<float>>> mapParams;
    std::shared_ptr<CooldownStats> cooldownStats;
    int levelCount = 0;
};

// ---- nobody uses these names at present ----
using ISkillData = UnitSkillData;
using AsuraSkillData0 = UnitSkillData;  // its columns are "value", "region" and "time"
