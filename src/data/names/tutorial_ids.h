// The steps of the tutorial by name, and the groups in which the player's record keeps them.
#pragma once

namespace AnyTutorialConstants {

// The prologue.
inline constexpr int SHOW_ANIM_0 = 1000, DIALOG_GALE_0 = 1, DIALOG_LUCIUS_0 = 2, SHOW_ANIM_1 = 3,
                     DIALOG_LUCIUS_1 = 4, FOCUS_BUILD_FIRST_TOWER = 5, FOCUS_BARRACK_TOWER = 6,
                     DIALOG_DAENA_0 = 7, DIALOG_LUCIUS_2 = 8, FOCUS_BARRACK_BUILT_TOWER = 9,
                     FOCUS_UPGRADE_BARRACK_TOWER = 10, FOCUS_UPGRADE_SKILL_BARRACK_TOWER = 11,
                     DIALOG_DAENA_1 = 12, DIALOG_LUCIUS_3 = 13, FOCUS_SPAWN_WAVE = 14, DIALOG_LYDIA_0 = 15,
                     FOCUS_SKILL_LYDIA = 16, FOCUS_TARGET_USE_SKILL = 17, SHOW_ANIM_2 = 18;
// Runes: summoned, worn, enhanced.
inline constexpr int DIALOG_DAENA_2 = 19, DIALOG_LUCIUS_4 = 20, DIALOG_DAENA_3 = 21, DIALOG_LUCIUS_5 = 22,
                     FOCUS_SHOP_TAB = 23, FOCUS_EQUIP_TAB = 24, FOCUS_GACHA_10 = 25, FOCUS_OPEN_CARD = 26,
                     FOCUS_CONFIRM_BUTTON = 27, FOCUS_BUTTON_BACK_SHOP = 28;
inline constexpr int DIALOG_LUCIUS_6 = 29, FOCUS_HERO_ROOM = 30, FOCUS_RUNE_TAB = 31,
                     FOCUS_AUTO_EQUIP_RUNE = 32, FOCUS_BUTTON_BACK = 33, FOCUS_TAB_HERO_DAENA = 34,
                     FOCUS_RUNE_TAB_1 = 35, FOCUS_AUTO_EQUIP_RUNE_1 = 36, FOCUS_BUTTON_BACK_1 = 37,
                     FOCUS_BUTTON_CLOSE_HERO_ROOM = 38;
inline constexpr int FOCUS_HERO_ROOM_1 = 44, FOCUS_RUNE_TAB_2 = 45, FOCUS_RUNE_ENHANCE = 46,
                     FOCUS_BUTTON_ENHANCE = 47, FOCUS_BUTTON_CONFIRM_ENHANCE = 57, FOCUS_BUTTON_BACK_2 = 48,
                     FOCUS_BUTTON_CLOSE_HERO_ROOM_1 = 49;
// The first three stages.
inline constexpr int DIALOG_LUCIUS_7 = 39, FOCUS_STAGE_1 = 40, FOCUS_HERO_DAENA = 41, FOCUS_BUTTON_START = 42,
                     FOCUS_BUILD_ARCHER_TOWER = 67, FOCUS_SELECT_BARRACK_TOWER = 68,
                     FOCUS_SPAWN_WAVE_MAP_1 = 69, FOCUS_BUTTON_CONTINUE = 43;
inline constexpr int FOCUS_STAGE_2 = 50, FOCUS_BUTTON_START_1 = 51, DIALOG_DAENA_4 = 52, DIALOG_LUCIUS_8 = 53,
                     FOCUS_POWER = 54, FOCUS_ITEM_POWER = 55, FOCUS_TARGET_USE_POWER = 56,
                     FOCUS_BUTTON_CONTINUE_1 = 58;
inline constexpr int FOCUS_BUTTON_UPGRADE = 59, FOCUS_BUTTON_UPGRADE_ARCHER = 60,
                     FOCUS_BUTTON_UPGRADE_CONFIRM = 61, FOCUS_BUTTON_CLOSE_UPGRADE = 70, FOCUS_STAGE_3 = 71,
                     FOCUS_BUTTON_START_2 = 72;
// The other ways to play.
inline constexpr int DIALOG_DAENA_5 = 62, FOCUS_BUTTON_TOURNAMENT = 63, FOCUS_BUTTON_START_TOURNAMENT = 64,
                     FOCUS_BUTTON_COLOSSEUM = 65;

inline constexpr int SKIP_TUT_ID = 1001;  // no step: a skip is counted under it

enum : int {
    GROUP_0,                  // the prologue
    SUMMON_RUNES_GROUP,       // summoning runes
    WEAR_RUNES_GROUP,         // wearing them
    STAGE_1_GROUP,            // the way to stage 1
    ENHANCE_RUNE_GROUP,       // enhancing a rune
    STAGE_2_GROUP,            // the way to stage 2
    GOD_POWER_GROUP,          // a god's power
    FIRST_UPGRADE_GROUP,      // the first upgrade
    TOURNAMENT_GROUP,         // the way to the tournament
    TOURNAMENT_BATTLE_GROUP,  // its first battle
    COLOSSEUM_GROUP,          // the way to the colosseum
    STAGE_2_SCENE_GROUP,      // the scene at the start of stage 2
    GROUP_12,                 // the tower of stage 1
};

}  // namespace AnyTutorialConstants
