/*
 * Works out an enemy's health, the experience a hero needs, a stat held to its limits and the
 * StatValueType that belongs to a stat. Nothing is kept between calls; only the enemy's health
 * looks beyond its arguments, at two shares in BuildSettings. Both switches name the stats by
 * hand, so a new StatType lands in their default branch until it gets a case.
 */
#include "data/formulas/stats_utils.h"

#include "data/build_settings.h"
#include "engine/core/log.h"

float StatsUtils::GetEnemyHealth(float health, bool isBoss, int mapId) {
    const BuildSettings& all = BuildSettings::Instance();
    // The shares are added up before they multiply: 100 health on map 20 with a share of 0.25
    // gives 100 * (1 + 0.5 + 0.25) = 175. Without the cast to float, 20 / 40 would be 0.
    return health * (1 + static_cast<float>(mapId) / 40 +
                     (isBoss ? all.AddPercentMaxHealthEnemyBoss : all.AddPercentMaxHealthEnemy));
}

float StatsUtils::ClampStat(StatType statType, float value) {
    switch (statType) {
        case StatType::HEALTH:
            return ClampHealth(value);
        case StatType::MOVE_SPEED:
            return ClampMoveSpeed(value);
        case StatType::ATTACK_SPEED:
            return ClampAttackTime(value);
        case StatType::DAMAGE:
            return ClampDamage(value);
        case StatType::TIME_RESPAWN:
            return ClampRespawnTime(value);
        case StatType::SKILL_COOLDOWN:
            return ClampSkillCooldownReductionPercent(value);
        case StatType::ARMOR:
        case StatType::RESISTANCE:
        case StatType::CRIT_RATE:
        case StatType::CRIT_DAMAGE:
        case StatType::LIFE_STEAL:
        case StatType::ATTACK_RANGE:
        case StatType::HP_REGEN:
            return value;
        default:
            Log::Error("[Stat] Not implement: " + ToText(statType));
            return value;
    }
}

float StatsUtils::GetExpHeroUpLevel(int level) {
    // Levels below 1 need nothing. From there it is twice the fourth power of the next level: 2 *
    // 16 = 32 at level 1, 2 * 81 = 162 at level 2.
    if (level < 1) return 0;
    const float next = static_cast<float>(level + 1);
    return 2 * (next * next * next * next);
}

StatValueType StatsUtils::GetStatValueType(StatType statType) {
    switch (statType) {
        case StatType::HEALTH:
            return StatValueType::HP;
        case StatType::MOVE_SPEED:
            return StatValueType::MOVE_SPEED;
        case StatType::ATTACK_SPEED:
            return StatValueType::ATTACK_SPEED;
        case StatType::ARMOR:
            return StatValueType::DEFENSE;
        case StatType::RESISTANCE:
            return StatValueType::RESISTANCE;
        case StatType::DAMAGE:
            return StatValueType::ATTACK_DAMAGE;
        case StatType::CRIT_RATE:
            return StatValueType::CRIT_RATE;
        case StatType::CRIT_DAMAGE:
            return StatValueType::CRIT_DAMAGE;
        case StatType::LIFE_STEAL:
            return StatValueType::LIFE_STEAL;
        case StatType::ATTACK_RANGE:
            return StatValueType::ATTACK_RANGE;
        case StatType::HP_REGEN:
            return StatValueType::HP_REGEN;
        case StatType::TIME_RESPAWN:
            return StatValueType::RESPAWN_TIME;
        case StatType::SKILL_COOLDOWN:
            return StatValueType::SKILL_COOLDOWN;
        // Unlike ClampStat, this writes nothing to the log for a stat without a case.
        default:
            return StatValueType::NONE;
    }
}
