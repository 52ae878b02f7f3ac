// The fixed limits of the game, and the numbers of things that are counted when the tables load.
#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

// Times are seconds unless the name says days.
namespace ConfigStatics {
// Maps and the campaign. A "required" map is the one to win before something opens.
inline constexpr int MapTutorialId = 0;
inline constexpr int MAX_NUMBER_MAP_CAMPAIGN = 40;
inline constexpr int CAMPAIGN_MAX_NUMBER_STAR = 3;
inline constexpr int COMMENT_INTERVAL = 5;
inline constexpr int COMMENT_MIN_LENGTH = 10;
inline constexpr int COMMENT_MAX_LENGTH = 500;

// Enemies.
inline constexpr std::array listBossEnemyId = {8, 9, 16, 17, 26, 27, 38};
inline constexpr std::array listFlyEnemyId = {13, 23, 32, 33};
// The enemies that the encyclopedia gets to know on each map.
extern const std::array<std::vector<int>, 21> ENEMY_IN_MAP;

// Heroes. Hero 1 is called by a power item, so no hero screen shows it; 0 and 2 come with the game.
inline constexpr int HERO_ID_SKIP = 1;
inline constexpr std::array LIST_HERO_ID_SKIP = {1};
inline constexpr std::array HERO_ID_NOT_BUY = {0, 2};
inline constexpr int MAX_SKILL_ACTIVE = 1;
inline constexpr int MAX_SKILL_PASSIVE = 3;
inline constexpr int MAX_SKILL_HERO = 4;
inline constexpr int HERO_MAX_LEVEL_SKILL = 5;
inline constexpr int MAX_LEVEL_PROMOTE_HERO = 20;
inline constexpr int TRIAL_HERO_MAX_DAY = 14;

// Towers. Purple towers are a third branch that is bought once.
inline constexpr float RATIO_SELL_COST = 0.3f;
inline constexpr int TOWER_BRANCH_INDEX_2 = 2;
inline constexpr int OPTION_BUILD_TOWER_PURPLE = 6;

// Upgrades that last. Purple ones give a further bonus at these levels, as large as the level of the item
// with that index.
inline constexpr int UPGRADE_MAX_LEVEL = 5;
inline constexpr int UPGRADE_MAX_NUMBER = 5;
inline constexpr int LEVEL_UPGRADE_PURPLE_2 = 2;
inline constexpr int LEVEL_UPGRADE_PURPLE_2_INDEX = 1;
inline constexpr int LEVEL_UPGRADE_PURPLE_4 = 4;
inline constexpr int LEVEL_UPGRADE_PURPLE_4_INDEX = 3;
inline constexpr int LEVEL_UPGRADE_PURPLE_5 = 5;
inline constexpr int LEVEL_UPGRADE_PURPLE_5_INDEX = 4;

// Runes.
inline constexpr int RUNE_MAX_NUMBER_COMPOSE = 3;
inline constexpr float RUNE_RATIO_BONUS_FAIL = 0.5f;

// Gifts, quests and videos.
inline constexpr int VALUE_ALL = -1;  // a quest that any tower or map will do for
inline constexpr int DAILY_GIFT_PER_WEEK = 7;
inline constexpr int DAILY_GIFT_NUMBER_DAY = 28;
inline constexpr int REWARD_VIDEO_MAX_VIEW = 3;
inline constexpr int REWARD_VIDEO_CRYSTAL_MINE_DECREASE_TIME = 7200;
inline constexpr int GIFT_CODE_MIN_LENGTH = 4;
inline constexpr int GIFT_CODE_MAX_LENGTH = 32;

// Tournament and colosseum.
inline constexpr int STAGE_UNLOCK_TOURNAMENT = 5;
inline constexpr int TOURNAMENT_REQUIRED_MAP = 5;
inline constexpr int TOURNAMENT_NAME_MIN_LENGTH = 4;
inline constexpr int TOURNAMENT_NAME_MAX_LENGTH = 20;
inline constexpr int MAX_NUMBER_MAP_COLOSSEUM = 80;

// Screens.
inline constexpr int COUNTRY_MAX_NUMBER_PER_LINE = 7;

// The number under which the encyclopedia keeps a tower.
constexpr int GetTowerIdUnlock(int towerType, int index) { return towerType * 100 + index; }
}  // namespace ConfigStatics

// How many of each thing the tables hold; all 0 until they are loaded.
struct ConfigHero {
    int MaxNumberHero = 0;
};
struct ConfigItem {
    int MaxNumberItem = 0;
};
struct ConfigMap {
    int MaxNumberMap = 0;
    // The most stars of a map, up to and with each difficulty.
    int MaxNumberStarNormal = 3;
    int MaxNumberStarNightmare = 6;
    int MaxNumberStarChallenge = 9;
};
struct ConfigGuide {
    int MaxNumberEnemy = 0;
    int MaxNumberArcherTower = 0;
    int MaxNumberBarrackTower = 0;
    int MaxNumberMageTower = 0;
    int MaxNumberGolemTower = 0;
    int MaxNumberDragonTower = 0;
    int MaxNumberTower = 0;
};
struct ConfigQuest {
    int MaxNumberQuest = 0;
    int MaxNumberDailyQuest = 0;
    int MaxNumberWeeklyQuest = 0;
    int MaxNumberNewYearDailyQuest = 0;
    int MaxNumberNewYearAchievementQuest = 0;
    int MaxNumberGrowthQuest = 0;
};
struct ConfigData {
    int MaxNumberRune = 0;
    int TournamentMaxNumberMap = 0;
};

// ---- nobody reads these at present ----
namespace ConfigStatics {
inline constexpr int REQUIRE_OPEN_WORLD_MAP_2 = 19;
inline constexpr int REQUIRED_MAP_TO_BACK_UP = 3;
// Where the map of the world was scrolled to.
inline constexpr std::string_view MAP_POS_X = "map_pos_x";
inline constexpr std::string_view MAP_POS_Y = "map_pos_y";
inline constexpr std::string_view MAP_POS_Z = "map_pos_z";
inline constexpr int MAX_NUMBER_HERO = 14;
inline constexpr int SELECT_HERO_TRIAL_GALE = 4;
inline constexpr int SELECT_HERO_TRIAL_LEVEL5 = 5;
inline constexpr int TRIAL_HERO_MAX_NUMBER_PLAY = 2;
inline constexpr int TOWER_MAX_LEVEL = 5;
inline constexpr int TOWER_UPGRADE_MAX_LEVEL = 3;
inline constexpr int MAX_LEVEL_TOWER_SKILL = 3;
inline constexpr int MAX_TOWER_SKILL_UPGRADE = 3;
inline constexpr int TOWER_PURPLE_NAME_INDEX = 5;
inline constexpr int LimitItemUpgradeLevel = 5;
inline constexpr int RUNE_MAX_STAR = 5;
inline constexpr int RUNE_MAX_NUMBER_EQUIP = 6;
inline constexpr int MAX_SLOT_RUNE = 6;
inline constexpr int RUNE_SUMMON_STAR_BONUS = 2;
inline constexpr int RUNE_FREE_OPEN_TIME = 14400;
inline constexpr int SALE_BUNDLE_0_REQUIRED_MAP = 5;
inline constexpr int SALE_BUNDLE_CHAMPION_REQUIRED_MAP = 5;
inline constexpr std::int64_t SALE_BUNDLE_CHAMPION_DURATION = 86400;
inline constexpr int DAY_REOPEN_BUNDLE_SPECIAL = 3;
inline constexpr int DAY_REOPEN_BUNDLE_PROMOTION = 7;
inline constexpr int INVEST_MAX_NUMBER_DAY = 30;
inline constexpr int TOTAL_DAY_MONTHLY_PACKAGE = 30;
inline constexpr int TIME_DURATION_SKIN_OFFER = 259200;
inline constexpr int NUMBER_TIPS_LOADING = 3;
inline constexpr int COUNTRY_CODE_LENGTH = 2;
inline constexpr int LANGUAGE_MAX_NUMBER_PER_LINE = 3;
}  // namespace ConfigStatics
