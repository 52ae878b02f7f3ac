// Numbers that battles, events and quests share.
#pragma once

#include <cstdint>

#include "engine/core/math.h"

namespace TournamentConstants {
inline constexpr int MAX_LEVEL_HEROES_BUFF = 6;
inline constexpr int MAP_CAN_RECEIVE_GIFT = 2;
}  // namespace TournamentConstants

// How large effects and zones are drawn on a unit.
namespace UnitSizeConstants {
inline constexpr float TINY = 1.4f;
inline constexpr float HERO_SIZE = 1.5f;
inline constexpr float MINI_BOSS = 2.5f;
inline constexpr float BOSS = 3.0f;

// The scale for a `UnitSize`, and 1 for anything else.
constexpr float GetUnitSize(auto unitSize) {
    switch (static_cast<int>(unitSize)) {
        case 0:
            return TINY;
        case 1:
            return HERO_SIZE;
        case 2:
            return MINI_BOSS;
        case 3:
            return BOSS;
        default:
            return 1.0f;
    }
}
}  // namespace UnitSizeConstants

namespace Constants {
// From these values on a unit is called fast, medium, and so on.
inline constexpr float MOVE_SPEED_FAST = 1.0f;
inline constexpr float MOVE_SPEED_MEDIUM = 0.5f;
inline constexpr float ATK_SPEED_FAST = 1.0f;
inline constexpr float ATK_SPEED_MEDIUM = 2.0f;
inline constexpr float RANGE_LONG = 3.5f;
inline constexpr float RANGE_MEDIUM = 2.8f;
inline constexpr float RANGE_SHORT = 0.5f;

inline constexpr int MAX_NUMBER_ENEMY_SKILL = 11;
inline constexpr int HERO_INFO_RUNE_TAB = 2;
inline constexpr int DEFAULT_HERO_SKIN_ID = 0;

// The heroes that come with the purchase of all heroes.
inline constexpr int MinHeroIdPurchase = 3;
inline constexpr int MaxHeroIdPurchase = 14;
}  // namespace Constants

// ---- nobody reads these at present ----
namespace EventConstants {
inline constexpr int SEVEN_DAY_EVENT_DAY_OPEN = 7;
inline constexpr int SEVEN_DAY_EVENT_WINNING_BUNDLE_INDEX = 0;
inline constexpr int SEVEN_DAY_EVENT_INDIA_BUNDLE_INDEX = 1;
inline constexpr int SEVEN_DAY_EVENT_WINNING_BUNDLE_ID = 4;
inline constexpr int SEVEN_DAY_EVENT_RUNE_LEVEL_DEFAULT = 10;
inline constexpr int AUTUMN_FESTIVAL_NUMBER_EXCHANGE = 1;
}  // namespace EventConstants
namespace TournamentConstants {
inline constexpr int NUMBER_SEASON_PER_GRAND_SEASON = 4;
inline constexpr int GRAND_SEASON_START_ID = 1000000;
inline constexpr int SEASON_START_ID = 0;
inline constexpr int NUMBER_HERO_BUFF = 2;
inline constexpr int VALUE_HERO_BUFF = 1;
inline constexpr int NUMBER_STAT_BUFF = 1;
inline constexpr int LEVEL_BUFF_START = 1;
}  // namespace TournamentConstants
namespace UnitSizeConstants {
inline constexpr float DEFAULT_UNIT_SPACE_SIZE_RADIUS = 0.5f;
// ---- nobody calls these at present ----
constexpr float GetUnitSpaceSize(auto) { return DEFAULT_UNIT_SPACE_SIZE_RADIUS; }
}  // namespace UnitSizeConstants
// Days after which quests start anew.
namespace QuestConstants {
inline constexpr std::int64_t DAY_RESET_DAILY_QUEST = 1;
inline constexpr std::int64_t DAY_RESET_WEEKLY_QUEST = 7;
}  // namespace QuestConstants
namespace Constants {
inline constexpr int ID_SKELETON = -107;
inline constexpr float DAMAGE_KILL_KO = 1.0E13f;
// Seconds after which a skill that got stuck is over.
inline constexpr float TIMEOUT_SKILL_HERO = 2.0f;
inline constexpr float TIMEOUT_SKILL_ENEMY = 3.0f;
inline constexpr Color COLOR_WHITE = {1, 1, 1, 1};
inline constexpr int TOWER_LEVEL_3 = 3;
inline constexpr float TIME_SECONDS_OF_DAY = 86400.0f;
inline constexpr int MAX_NUMBER_REWARD_QUEST = 5;
inline constexpr float IAP_ROUND_TO_INT = 1000.0f;
inline constexpr float IAP_ROUND_TO_PERCENT = 100.0f;
inline constexpr int REQUIRE_UNLOCK_MAP_FOUR_TOWER = 4;
inline constexpr int NUMBER_DIALOG_MAP_39 = 11;
}  // namespace Constants
