// The limits that every stat of a battle keeps to, and the few formulas that heroes, towers and screens
// share.
#pragma once
#include <algorithm>
#include <cmath>

#include "data/stat_type.h"

struct StatsUtils {
    static constexpr float MIN_RESPAWN_TIME = 1.0f;         // seconds
    static constexpr float MIN_SKILL_COOLDOWN_TIME = 1.0f;  // seconds
    static constexpr float MAX_SKILL_COOLDOWN_REDUCTION_PERCENT = 0.7f;
    static constexpr float MIN_SKILL_COOLDOWN_REDUCE = 0.2f;
    static constexpr float SHORTEST_ATTACK_TIME = 0.1667f;  // the lowest value, which is the fastest attack
    static constexpr float LONGEST_ATTACK_TIME = 6.0f;
    static constexpr float MIN_MOVE_SPEED = 0.1f;
    static constexpr int MIN_COST = 0;

    static float ClampRespawnTime(float value) { return std::max(value, MIN_RESPAWN_TIME); }
    static float ClampSkillCooldownTime(float value) { return std::max(value, MIN_SKILL_COOLDOWN_TIME); }
    static float ClampSkillCooldownReductionPercent(float value) {
        return std::min(value, MAX_SKILL_COOLDOWN_REDUCTION_PERCENT);
    }
    static float ClampAttackTime(float value) {
        return std::clamp(value, SHORTEST_ATTACK_TIME, LONGEST_ATTACK_TIME);
    }
    static float ClampDamage(float value) { return std::max(value, 1.0f); }
    static float ClampHealth(float health) { return std::max(health, 1.0f); }
    static float ClampMoveSpeed(float value) { return std::max(value, MIN_MOVE_SPEED); }
    // What the table's health becomes: all enemies have more, bosses most, and each map adds a part of its
    // own.
    static float GetEnemyHealth(float health, bool isBoss, int mapId = 0);
    // This one has no limit.
    static float ClampLifeSteal(float value) { return value; }

    // The part of a bonus that may be added to the present value.
    static float GetClampBonusDamage(float valueBonus, float damageCurrent) {
        return ClampDamage(valueBonus + damageCurrent) - damageCurrent;
    }
    static float GetClampBonusHealth(float affectValue, float health) {
        return ClampHealth(affectValue + health) - health;
    }
    static float GetClampBonusMoveSpeed(float affectValue, float value) {
        return ClampMoveSpeed(affectValue + value) - value;
    }
    static float GetClampBonusAttackTime(float affectValue, float value) {
        return ClampAttackTime(affectValue + value) - value;
    }

    // What a hero of that level needs to reach the next one.
    static float GetExpHeroUpLevel(int level);
    static int GetHeroUpLevelPrice(float price, float remainingExpPercent) {
        return static_cast<int>(std::nearbyint(price * remainingExpPercent));  // halves to the even neighbour
    }
    // How much of the time between two attacks a bonus takes away: half for 100 %, never all of it. The
    // caller decides on the direction.
    static float GetAttackSpeedIncreasePercent(float increasePercent) {
        return 1 - 1 / (std::abs(increasePercent) + 1);
    }
    static float GetAttackSpeedIncrease(float increasePercent, float attackTime) {
        return GetAttackSpeedIncreasePercent(increasePercent) * attackTime;
    }
    static float CalculateReduceSkillCooldown(float cooldown, float cooldownReducePercent) {
        return ClampSkillCooldownTime((1 - cooldownReducePercent) * cooldown);
    }
    static float GetRespawnTimeBonusFromVip() { return 0; }

    static StatValueType GetStatValueType(StatType statType);

    // ---- nobody calls these at present ----
    static int ClampCost(float value) { return static_cast<int>(std::max(value, 0.0f)); }
    static float ClampStat(StatType statType, float value);
    static float ClampSkillCooldownReduction(float value) {
        return std::max(value, MIN_SKILL_COOLDOWN_REDUCE);
    }
    static float ClampArmor(float value) { return value; }
    static float ClampResistance(float value) { return value; }
    static float ClampCritRate(float value) { return value; }
    static float ClampCritDamage(float value) { return value; }
    static float ClampAttackRange(float value) { return value; }
    static float ClampHpRegen(float value) { return value; }
};
