// The keys under which the game looks up its texts. Ids complete a key that ends in "_" or "/";
// one with "{0}" is filled before the lookup.
#pragma once

#include <string>
#include <string_view>

#include "data/item_type.h"
#include "engine/core/format.h"

namespace LocalizeKey {
// The part before the slash is the group, and the blocks of this list follow it. The constant does
// not name its group: CLAIMED and WATCH_VIDEO_ADS both lie under "button/". When a key moves to
// another group, its text has to move with it.
inline constexpr std::string_view CLAIMED = "button/reward_video_received";
inline constexpr std::string_view CLAIM = "button/btnclaim";
inline constexpr std::string_view REWARDS_NAME = "button/rewards";
inline constexpr std::string_view BUTTON_OK = "button/btnok";
// Belongs with CLAIMED: "reward_video_claim" and "reward_video_received" are a pair in the table,
// while CLAIM is a button key of its own.
inline constexpr std::string_view WATCH_VIDEO_ADS = "button/reward_video_claim";
// The answer No, the partner of YES_NAME. It is not a text for something that has no name.
inline constexpr std::string_view NO_NAME = "button/btnno";
inline constexpr std::string_view YES_NAME = "button/btnyes";

inline constexpr std::string_view TEXT_TIME_USED_ON_CHALLENGE_COLOSSEUM = "colosseum/text_time_used";
inline constexpr std::string_view TEXT_STAGE_COLOSSEUM = "colosseum/text_stage";
inline constexpr std::string_view TEXT_CONTENT_PREVIOUS_SEASON = "colosseum/text_content_previous_season";
inline constexpr std::string_view TEXT_WARNING_SELECT_MAX_HERO = "colosseum/text_warning_select_max_hero";
inline constexpr std::string_view TEXT_WARNING_AVAILABLE_HERO = "colosseum/text_warning_available_hero";
inline constexpr std::string_view TEXT_RANK_LEADERBOARD = "colosseum/text_rank_reward_leaderboard";
inline constexpr std::string_view TEXT_JOINED = "colosseum/text_joined";
// The two kinds of hero pieces have keys of their own here. The item descriptions make the same
// split further down, with "149_random" and "149_normal".
inline constexpr std::string_view COLOSSEUM_RANDOM_PIECE = "colosseum/text_random_piece";
inline constexpr std::string_view COLOSSEUM_HERO_PIECE = "colosseum/text_hero_piece";

// These four keys hold no place themselves. GetFormat fills places in the string it is handed, so
// to fill a text with values the text must be looked up first; handing it the key would give the
// key back unchanged.
inline constexpr std::string_view FORMAT_DAY = "default/format_day";
inline constexpr std::string_view FORMAT_HOUR = "default/format_hour";
inline constexpr std::string_view FORMAT_MINUTES = "default/format_minutes";
inline constexpr std::string_view FORMAT_SECONDS = "default/format_seconds";
// The bare word, in contrast to FORMAT_SECONDS. The two keys differ only by "format_".
inline constexpr std::string_view SECONDS = "default/seconds";
inline constexpr std::string_view DAY_NAME = "default/day_name";
inline constexpr std::string_view WEEK_NAME = "default/week_name";
inline constexpr std::string_view COMING_SOON = "default/coming_soon";
// The key of a text. HttpCode has a SUCCESS too, which is the number 200, so the namespace has to
// be written out where both are in use.
inline constexpr std::string_view SUCCESS = "default/success";
inline constexpr std::string_view TOWER_DESCRIPTION_LOCK = "default/guide_unlock_tower";
inline constexpr std::string_view NOT_COMMENT = "default/commentlike_not_send";

// There is no "_" at the end, unlike in ENEMY_TAG. Appending 12 gives "enemy/enemy_name12" here
// and "enemy/enemy_tag_12" there, so a caller must know which of the two forms it has.
inline constexpr std::string_view ENEMY_NAME = "enemy/enemy_name";
inline constexpr std::string_view ENEMY_TAG = "enemy/enemy_tag_";
// Again without "_", while ENEMY_NEW_DETAILS has one. The two are separate sets of keys, and
// neither is a beginning of the other.
inline constexpr std::string_view ENEMY_DETAILS = "enemy/enemy_details";
inline constexpr std::string_view ENEMY_SKILL = "enemy/enemy_skill_";
inline constexpr std::string_view ENEMY_NEW_DETAILS = "enemy/enemy_new_details_";

inline constexpr std::string_view FreeName = "event/free_name";
// The constant ends in "_", but the key is a pattern with two places and takes no appended id.
// GetDetailsItemKey fills it with the type first and the id second: type 5 and id 2 give
// "event/details_item_5_2".
inline constexpr std::string_view DETAILS_ITEM_ = "event/details_item_{0}_{1}";
inline constexpr std::string_view NUMBER_DAYS = "event/number_days";
inline constexpr std::string_view REFRESH_IN = "event/refresh_in";
inline constexpr std::string_view end_in = "event/end_in";
// The key is complete as it stands, with "format" as a plain part of its name. What may need
// filling is the text found under it.
inline constexpr std::string_view wave_format = "event/wave_format";
inline constexpr std::string_view need_get_first = "event/need_get_first";
inline constexpr std::string_view halloween_title = "event/halloween_title";
inline constexpr std::string_view halloween_desc = "event/halloween_desc";
// A single key in the group "event/". The names of the maps themselves are under
// halloween_map_name in the group "map/", which an id completes.
inline constexpr std::string_view halloween_map = "event/halloween_map";
inline constexpr std::string_view HALLOWEEN_ENERGY = "event/halloween_energy";
// Needs an id: floor 2 gives "event/halloween_floor_title_2". Its neighbours halloween_title and
// halloween_desc are complete, so the "_" at the end is the mark to go by.
inline constexpr std::string_view halloween_floor_title = "event/halloween_floor_title_";
inline constexpr std::string_view HALLOWEEN_CANDY = "event/halloween_candy";
// Not the same as bundle_limit below, whose key lacks "daily_". They are easy to mix up, since one
// name is contained in the other.
inline constexpr std::string_view daily_bundle_limit = "event/daily_bundle_limit";
inline constexpr std::string_view can_not_change_hero = "event/can_not_change_hero";
inline constexpr std::string_view premium_rewards = "event/premium_reward";
inline constexpr std::string_view christmas_title = "event/christmas_title";
inline constexpr std::string_view christmas_desc = "event/christmas_desc";
// The constant speaks of a name but the key of a week: 3 gives "event/bundle_week_3". Without a
// number the key stops at the "_" and is not complete.
inline constexpr std::string_view BUNDLE_NAME = "event/bundle_week_";
inline constexpr std::string_view bundle_limit = "event/bundle_limit";
inline constexpr std::string_view christmas_map = "event/christmas_map";
inline constexpr std::string_view christmas_energy = "event/christmas_energy";
inline constexpr std::string_view christmas_snowflake = "event/christmas_snowflake";
inline constexpr std::string_view newyear_title = "event/newyear_title";
inline constexpr std::string_view newyear_desc = "event/newyear_desc";
inline constexpr std::string_view newyear_energy = "event/newyear_energy";
// Among the newyear keys of this block, this is the one that an id completes, as in
// "event/newyear_package_1".
inline constexpr std::string_view newyear_package = "event/newyear_package_";
inline constexpr std::string_view newyear_envelope = "event/newyear_envelope";
inline constexpr std::string_view EVENT_PASS_STAGE = "event/pass_stage";
inline constexpr std::string_view EVENT_USE_HERO = "event/use_hero";
inline constexpr std::string_view WARNING_FULL_HERO = "event/warning_full_hero";
// The capital W belongs to the key, though its neighbours are in small letters. Copy it as it
// stands, because views that differ in case are not equal.
inline constexpr std::string_view WARNING_CANT_BUY_MORE_BUNDLE = "event/Warning_cant_buy_more_bundle";
// EVENT_USE_HERO is a shorter key of its own. Since it has no "_" at the end, it is not meant as a
// stem for this one or for the tournament key below.
inline constexpr std::string_view EVENT_USE_HERO_PLAY_CAMPAIGN = "event/use_hero_play_campaign";
inline constexpr std::string_view EVENT_USE_HERO_PLAY_TOURNAMENT = "event/use_hero_play_tournament";
inline constexpr std::string_view EVENT_PLAY_CAMPAIGN_MAP = "event/play_campaign_map";
inline constexpr std::string_view EVENT_WATCH_ADS = "event/watch_ads";
inline constexpr std::string_view EVENT_PASS_STAGE_ON_COLOSSEUM = "event/pass_stage_on_colosseum";
inline constexpr std::string_view KEY_FLASH_SALE_NEW_RUNE_DESC = "event/flash_sale_new_rune_desc";
// The number stands inside the constant but at the end of the key, which is the key above with
// "_1" added.
inline constexpr std::string_view KEY_FLASH_SALE_NEW_RUNE_1_DESC = "event/flash_sale_new_rune_desc_1";
inline constexpr std::string_view KEY_REQUIRE_UNLOCK_QUEST_SPECIAL_DAY =
    "event/text_require_spend_ruby_to_unlock_special_day";
inline constexpr std::string_view KEY_DAILY_LOGIN = "event/text_daily_login";
inline constexpr std::string_view KEY_TODAY_SPECIAL = "event/text_today_special";
// The "xxx" is an ordinary part of the key and not a place like "{0}". GetFormat has nothing to
// fill here, and the key goes to the lookup with the three letters in it.
inline constexpr std::string_view KEY_OPEN_RUNE_CHEST_X_TIME = "event/text_open_rune_chest_xxx_time";
inline constexpr std::string_view KEY_PLAY_DAILY_DUNGEON_X_TIME = "event/text_play_daily_dungeon_xxx_time";
inline constexpr std::string_view KEY_WATCH_ADS_TO_CLAIM_REWARD = "event/text_watch_ad_to_claim_reward";
inline constexpr std::string_view KEY_USE_HERO_SKILL_X_TIME = "event/text_use_hero_skill_xxx_time";
// Unlike its neighbours that speak of X_TIME, this key has no "xxx_time" at its end. It cannot be
// derived from the constant by their pattern.
inline constexpr std::string_view KEY_USE_TOWER_TO_PLAY_CAMPAIGN_MAP_X_TIME =
    "event/text_use_tower_to_play_campaign";
inline constexpr std::string_view KEY_PLAY_COLOSSEUM_XXX_TIME = "event/text_play_colosseum_xxx_time";
inline constexpr std::string_view KEY_TEXT_TITLE_EVENT_TRIAL_OF_GOD = "event/text_title_event_trial_of_god";

// From here to `damageStat` the constants are named after the stats, and many keys use short
// forms: `health` is "namehp" and `armor` is "namedef". Most of these texts have a second
// constant, GAMEPLAY_NAME_..., near the end of the list. A changed key has to be changed in both
// places, or the two constants show different texts.
inline constexpr std::string_view health = "gameplay/namehp";
inline constexpr std::string_view move_speed = "gameplay/namemove_speed";
inline constexpr std::string_view attack_speed = "gameplay/nameatk_speed";
inline constexpr std::string_view armor = "gameplay/namedef";
inline constexpr std::string_view resistance = "gameplay/nameresistance";
// Three keys have to do with damage. `damage` is "nameatk", `rangedDamage` is "range_damage" and
// `damageStat` is plain "damage", so the constant to take depends on the text that is wanted and
// not on the likeness of the names.
inline constexpr std::string_view damage = "gameplay/nameatk";
inline constexpr std::string_view rangedDamage = "gameplay/range_damage";
inline constexpr std::string_view crit_rate = "gameplay/namecrit_rate";
inline constexpr std::string_view crit_damage = "gameplay/namecrit_damage";
inline constexpr std::string_view life_steal = "gameplay/name_lifesteal";
// The key for the range is "name_range" with an underscore, while that for the attack speed is
// "nameatk_speed" without one. The forms are mixed in this group, so a key cannot be built from
// the name of a stat.
inline constexpr std::string_view attack_range = "gameplay/name_range";
inline constexpr std::string_view hp_regen = "gameplay/namehp_regen";
inline constexpr std::string_view time_respawn = "gameplay/respawn_name";
inline constexpr std::string_view skill_cooldown = "gameplay/skill_cooldown_name";
inline constexpr std::string_view s_ignoreDef = "gameplay/name_ignore_def";
inline constexpr std::string_view s_ignoreRes = "gameplay/name_ignore_res";
inline constexpr std::string_view damageStat = "gameplay/damage";
// The words for the classes whose limits stand in `Constants`, such as MOVE_SPEED_FAST and
// RANGE_LONG. There is one key for medium, though medium has a limit of its own for move speed,
// attack speed and range.
inline constexpr std::string_view GAMEPLAY_FAST = "gameplay/fast";
inline constexpr std::string_view GAMEPLAY_MEDIUM = "gameplay/medium";
inline constexpr std::string_view GAMEPLAY_SLOW = "gameplay/slow";
inline constexpr std::string_view GAMEPLAY_SHORT = "gameplay/short";
inline constexpr std::string_view GAMEPLAY_LONG = "gameplay/long";
inline constexpr std::string_view GAMEPLAY_MELEE = "gameplay/melee";
inline constexpr std::string_view GAMEPLAY_LEVEL = "gameplay/level";
// The FIX_ formats lie under "gameplay/". FIX_FORMAT_DAY and FORMAT_DAY both end in "format_day"
// but belong to different groups, so they are two entries with texts of their own.
inline constexpr std::string_view FIX_FORMAT_DD_HH_MM_SS = "gameplay/format_dd_hh_mm_ss";
inline constexpr std::string_view FIX_FORMAT_DAY = "gameplay/format_day";
inline constexpr std::string_view FIX_FORMAT_WEEK = "gameplay/format_week";
inline constexpr std::string_view ACTIVE = "gameplay/active";
inline constexpr std::string_view INACTIVE = "gameplay/inactive";

// Despite its name this has no place to fill: what follows the slash is appended. A message called
// "12" would be "giftcode_server_message/12". SERVER_MESSAGE_KEY_FORMAT works the same way under
// another group, so the same ending leads to another text there.
inline constexpr std::string_view GIFT_CODE_SERVER_MESSAGE_KEY_FORMAT = "giftcode_server_message/";

// The same key as HERO_TAG below. With id 4 both give "hero/hero_tag_4", and a change to one alone
// would leave the other on the old texts.
inline constexpr std::string_view HERO_NICKNAME = "hero/hero_tag_";
// Only the "_" at the end sets this constant apart from HERO_SKIN further down, which is the
// complete key of a tab. This one needs an id, as in "hero/hero_skin_3"; mixing them up still
// compiles.
inline constexpr std::string_view HERO_SKIN_ = "hero/hero_skin_";
inline constexpr std::string_view rare_skin = "hero/rare_skin";
inline constexpr std::string_view epic_skin = "hero/epic_skin";
inline constexpr std::string_view legend_skin = "hero/legend_skin";
inline constexpr std::string_view special_skin = "hero/special_skin";
inline constexpr std::string_view default_skin = "hero/default_skin";
// No "_" at the end, as with ENEMY_NAME: an appended 4 gives "hero/hero_name4", while HERO_TAG
// gives "hero/hero_tag_4".
inline constexpr std::string_view HERO_NAME = "hero/hero_name";
inline constexpr std::string_view HERO_TAG = "hero/hero_tag_";
// The details of a skill are under "hero_skill" and its name under "hero_nameskill". Neither key
// ends in "_", so a caller who wants a separator between key and id has to bring it.
inline constexpr std::string_view HERO_DETAILSSKILL = "hero/hero_skill";
inline constexpr std::string_view HERO_NAMESKILL = "hero/hero_nameskill";

// The "_" at the end of the constant repeats that of the key and warns that an ending has to
// follow. Not every such stem is marked this way; HERO_TAG is one that is not.
inline constexpr std::string_view ITEM_DESCRIPTION_ = "items/item_description_";
// GetItemNameKey puts the type and the id behind this, with "_" between them. The stem is simply
// put in front and not filled, so it must stay free of places and keep its last "_".
inline constexpr std::string_view ITEM_NAME_ = "items/item_name_";
inline constexpr std::string_view ITEM_AUTO_SCROLL = "items/item_auto_scroll_name";
// The ending is a word, so appending a type and an id to ITEM_DESCRIPTION_ can never lead here.
// The two descriptions of type 149 have to be picked by their constants.
inline constexpr std::string_view KEY_DESCRIPTION_ITEM_PIECE_RANDOM = "items/item_description_149_random";
inline constexpr std::string_view KEY_DESCRIPTION_ITEM_PIECE_NORMAL = "items/item_description_149_normal";
// The type alone, with no id behind it. GetItemNameKey always adds both numbers: type 149 and id 0
// give "items/item_name_149_0", which is another key. KEY_ROOKIE_RUSH_MEDAL has the same short
// form.
inline constexpr std::string_view KEY_NAME_ITEM_PIECE_HERO = "items/item_name_149";
inline constexpr std::string_view ITEM_COLOSSEUM_COIN = "items/item_colosseum_name";
inline constexpr std::string_view KEY_ROOKIE_RUSH_MEDAL = "items/item_name_171";
// The complete key for type 190 and id 0, the same string that GetItemNameKey builds from these
// two numbers. If the way it joins them changes, this constant has to follow.
inline constexpr std::string_view KEY_ITEM_NAME_190 = "items/item_name_190_0";
inline constexpr std::string_view KEY_ITEM_DESC_190 = "items/item_description_190_0";

inline constexpr std::string_view BEAT_MAP_TO_UNLOCK = "map/beat_map_to_unlock";
// The maps of the campaign style have a stem without "_", those of the three seasons below one
// with it. Map 7 is "map/map_name7" when the id is simply appended, but "map/halloween_map_name_7"
// for a season.
inline constexpr std::string_view MAP_NAME = "map/map_name";
inline constexpr std::string_view halloween_map_name = "map/halloween_map_name_";
inline constexpr std::string_view christmas_map_name = "map/christmas_map_name_";
inline constexpr std::string_view newyear_map_name = "map/newyear_map_name_";
inline constexpr std::string_view MAP_DETAILS = "map/map_details";
// The season stems for details leave out "map_", which MAP_DETAILS has: "map/halloween_details_"
// stands against "map/map_details". Replacing "name" by "details" in a season's name key therefore
// does not give this one.
inline constexpr std::string_view halloween_map_details = "map/halloween_details_";
inline constexpr std::string_view christmas_map_details = "map/christmas_details_";
inline constexpr std::string_view newyear_map_details = "map/newyear_details_";
// Needs the type of the condition: 2 gives "map/challenge_condition_type_2".
inline constexpr std::string_view CHALLENGE_CONDITION = "map/challenge_condition_type_";
inline constexpr std::string_view MODE_NORMAL = "map/map_mode_normal";
// The code says nightmare where the key says hard. Search the table for "map_mode_hard"; in the
// quests the word is "nightmare" in the key too.
inline constexpr std::string_view MODE_NIGHTMARE = "map/map_mode_hard";
inline constexpr std::string_view MODE_CHALLENGE = "map/map_mode_challenge";
inline constexpr std::string_view CONDITION_2_STAR = "map/condition_star_2";
inline constexpr std::string_view CONDITION_3_STAR = "map/condition_star_3";

inline constexpr std::string_view NEWS_FEED = "news_feed/news_feed";

inline constexpr std::string_view GAME_NOT_SUPPORT = "operator/game_not_support";

inline constexpr std::string_view notify_dailydungeon = "popup/notify_dailydungeon";
// NOTICE_NAME near the end holds the same key, so a new title for this one shows there as well.
inline constexpr std::string_view POPUP_TITLE_REQUIRE = "popup/title_require";
inline constexpr std::string_view POPUP_TITLE_QUESTION = "popup/title_question";
inline constexpr std::string_view POPUP_NOTIFY_REQUIRE_STAR = "popup/notify_require_star";
inline constexpr std::string_view POPUP_NOTIFY_REQUIRE_LEVEL = "popup/notify_require_level";
inline constexpr std::string_view POPUP_NOTIFY_CHALLENGE_STAR_REQUIRE = "popup/notify_challenge_star_require";
inline constexpr std::string_view POPUP_NOTIFY_FULLSLOTHERO = "popup/notify_fullslothero";
inline constexpr std::string_view POPUP_REQUIRE_UPLEVELHERO = "popup/require_uplevelhero";
// The words change places: MAXLEVELHERO in the constant, "heromaxlevel" in the key. A search for
// one does not find the other.
inline constexpr std::string_view POPUP_NOTIFY_MAXLEVELHERO = "popup/notify_heromaxlevel";
inline constexpr std::string_view POPUP_NOTIFY_EXIST_UNLOCK_HERO = "popup/notify_exist_unlock_hero";
inline constexpr std::string_view POPUP_REQUIRE_BUY_SKIN = "popup/require_buy_skin";
inline constexpr std::string_view POPUP_REQUIRE_BUY_ITEM = "popup/require_buy_item";
inline constexpr std::string_view POPUP_REQUIRE_BUY_GEM = "popup/require_buy_gem";
inline constexpr std::string_view POPUP_REQUIRE_BUY_CRYSTAL = "popup/require_buy_crystal";
// Two different messages: this is the general one, and "popup/not_enough_item_play" is a key of
// its own behind POPUP_NOTICE_NOT_ENOUGH_ITEM_PLAY.
inline constexpr std::string_view POPUP_NOTICE_NOT_ENOUGH_ITEM = "popup/not_enough_item";
inline constexpr std::string_view POPUP_REQUIRE_EXIT = "popup/require_exit";
inline constexpr std::string_view POPUP_REQUIRE_REPLAY = "popup/require_replay";
// `require_unlock_hero` near the end has this same key. The next constant does not: its key has
// "goto" in it.
inline constexpr std::string_view POPUP_REQUIRE_UNLOCK_HERO = "popup/require_unlock_hero";
inline constexpr std::string_view POPUP_REQUIRE_GOTO_UNLOCK_HERO = "popup/require_goto_unlock_hero";
inline constexpr std::string_view POPUP_REQUIRE_RESET_UPGRADE = "popup/require_reset_upgrade";
// What the constant calls shoes is stamina in the key. A search of the table for shoes misses it.
inline constexpr std::string_view POPUP_NOTICE_NOT_ENOUGH_SHOES = "popup/not_enough_stamina";
inline constexpr std::string_view POPUP_NOTICE_NOT_ENOUGH_ITEM_PLAY = "popup/not_enough_item_play";
inline constexpr std::string_view NO_VIDEO = "popup/no_video";
inline constexpr std::string_view SKIP_VIDEO = "popup/skip_video";
inline constexpr std::string_view MAX_ADS_PER_DAY = "popup/max_ads_per_day";
inline constexpr std::string_view CRYSTAL_MINE_UPGRADING = "popup/crystal_mine_upgrading";
inline constexpr std::string_view CRYSTAL_MINE_MAX_LEVEL = "popup/crystal_mine_max_level";
inline constexpr std::string_view CRYSTAL_MINE_UPGRADE_CONFIRM = "popup/crystal_mine_upgrade_confirm";
inline constexpr std::string_view CRYSTAL_MINE_SPEED_UP_CONFIRM = "popup/crystal_mine_speed_up_confirm";
// The beginning REQUIRE_ does not tell the group. These four lie under "popup/", REQUIRE_LOGIN
// under "social/" and REQUIRE_EXPAND_BAG under "rune/".
inline constexpr std::string_view REQUIRE_BACKUP = "popup/require_backup";
inline constexpr std::string_view REQUIRE_RESTORE = "popup/require_restore";
inline constexpr std::string_view REQUIRE_LOGOUT = "popup/require_logout";
inline constexpr std::string_view REQUIRE_DELETE = "popup/require_delete";
inline constexpr std::string_view NOTIFY_EQUIPMENT_ITEM = "popup/hero_specialequipment_slot";
inline constexpr std::string_view UNLOCK_HERO_NOTICE = "popup/unlock_hero_notice";
inline constexpr std::string_view OFFERWALL_SHOW_FAILED = "popup/offerwall_show_failed";
inline constexpr std::string_view GET_REWARD_OFFERWALL_DESC = "popup/get_reward_offerwall_desc";
inline constexpr std::string_view double_speed_ads = "popup/double_speed_ads";
inline constexpr std::string_view double_reward_ads = "popup/double_reward_ads";
inline constexpr std::string_view BAN_TOURNAMENT = "popup/ban_tournament";
inline constexpr std::string_view KEY_OWNER_SKIN = "popup/text_popup_owner_skin";
inline constexpr std::string_view event_only = "popup/event_only";
// The constant has one piece, the key has "pieces". Such small differences are why a key is taken
// from its constant and not spelled out again elsewhere.
inline constexpr std::string_view KEY_REQUIRE_EXCHANGE_RANDOM_PIECE = "popup/require_exchange_random_pieces";

// The quests for finished maps have several keys: any map here, then "complete_map" and its forms
// with "_nightmare", "_challenge" and "_normal" further down. The last of these hides behind
// NAME_QUEST_GROWTH_PACKAGE.
inline constexpr std::string_view QUEST_COMPLETE_CAMPAIGN_ANY_MAP = "quest/complete_campaign_any_map";
inline constexpr std::string_view QUEST_SUMMON_ANY_RUNE = "quest/summon_any_rune";
inline constexpr std::string_view QUEST_SUMMON_GOLDEN_RUNE = "quest/summon_golden_rune";
inline constexpr std::string_view QUEST_COMPOSE_ANY_RUNE = "quest/compose_any_rune";
inline constexpr std::string_view QUEST_PLAY_TOURNAMENT = "quest/play_tournament";
inline constexpr std::string_view QUEST_PLAY_TRIAL_HERO = "quest/play_trial_hero";
inline constexpr std::string_view QUEST_PLAY_COLOSSEUM = "quest/play_colosseum";
inline constexpr std::string_view QUEST_ENHANCE_ANY_RUNE = "quest/enhance_any_rune";
inline constexpr std::string_view QUEST_OWNER_HERO = "quest/owner_hero";
inline constexpr std::string_view QUEST_HAVE_HERO_LEVEL = "quest/have_hero_level";
inline constexpr std::string_view EQUIP_ANY_RUNE_FOR_HERO = "quest/equip_any_rune_for_hero";
// These three are not the same as the QUEST_COMPLETE_UPGRADE_... keys below. There the colour
// stands before the star, as in "upgrade_silver_star", and here after it.
inline constexpr std::string_view QUEST_UPGRADE_STAR_SILVER = "quest/upgrade_star_silver";
inline constexpr std::string_view QUEST_UPGRADE_STAR_GOLD = "quest/upgrade_star_gold";
inline constexpr std::string_view QUEST_UPGRADE_STAR_PURPLE = "quest/upgrade_star_purple";
inline constexpr std::string_view QUEST_EARN_CRYSTAL_SELL_RUNE = "quest/earn_crystal_sell_rune";
inline constexpr std::string_view QUEST_UPGRADE_CRYSTAL_MINE = "quest/upgrade_crystal_mine";
// QUEST_COMPOSE_ANY_RUNE with "_star" at the end. Both are complete keys, and the shorter one is
// not a stem for an id.
inline constexpr std::string_view QUEST_COMPOSE_ANY_RUNE_STAR = "quest/compose_any_rune_star";
inline constexpr std::string_view COMPLETE_ALL_QUEST_BELOW = "quest/complete_all_quest_bellow";
inline constexpr std::string_view QUEST_COMPLETE_UPGRADE_SILVER_STAR =
    "quest/quest_complete_upgrade_silver_star";
inline constexpr std::string_view QUEST_COMPLETE_UPGRADE_GOLD_STAR = "quest/quest_complete_upgrade_gold_star";
inline constexpr std::string_view QUEST_COMPLETE_UPGRADE_PURPLE_STAR =
    "quest/quest_complete_upgrade_purple_star";
inline constexpr std::string_view QUEST_ACHIEVE_RANK = "quest/quest_achieve_rank";
inline constexpr std::string_view QUEST_BUILD_MAGE_TIER_3 = "quest/build_mage_tier3";
inline constexpr std::string_view quest_check_in = "quest/quest_check_in";
inline constexpr std::string_view CAMPAIGN_ENERGY_NAME = "quest/campaign_energy_name";
// Three keys begin alike. "kill_enemy" is complete; "kill_enemy_with_" and "kill_enemy_" want an
// ending, so a number of 50 behind the last gives "quest/kill_enemy_50". Leaving out or adding the
// "_" moves from one to another.
inline constexpr std::string_view QUEST_KILL_ENEMY = "quest/kill_enemy";
inline constexpr std::string_view QUEST_PLAY_GAME = "quest/play_game";
inline constexpr std::string_view QUEST_USE_POWER_ITEM = "quest/use_power_item";
inline constexpr std::string_view QUEST_BUY_POWER_ITEM = "quest/buy_power_item";
inline constexpr std::string_view QUEST_CAST_HERO_SKILL = "quest/case_ulti_hero";
inline constexpr std::string_view QUEST_COMPLETE_MAP = "quest/complete_map";
inline constexpr std::string_view QUEST_COMPLETE_MAP_NIGHTMARE = "quest/complete_map_nightmare";
inline constexpr std::string_view QUEST_BUY_HERO = "quest/buy_hero";
inline constexpr std::string_view QUEST_KILL_ENEMY_WITH = "quest/kill_enemy_with_";
// Differs from QUEST_USE_POWER_ITEM by the "_" alone, though the constants differ by a whole word.
// Item 3 gives "quest/use_power_item_3".
inline constexpr std::string_view QUEST_USE_POWER_ITEM_WITH = "quest/use_power_item_";
inline constexpr std::string_view QUEST_KILL_ENEMY_NUMBER = "quest/kill_enemy_";
// Complete keys for the four kinds of towers. TOWER_NAME and KEY_TEXT_NAME_TOWER in the group
// "tower/" are stems that ids complete, so they are used in another way.
inline constexpr std::string_view ARCHER_NAME = "quest/archer_name";
inline constexpr std::string_view BARRACK_NAME = "quest/barrack_name";
inline constexpr std::string_view MAGE_NAME = "quest/mage_name";
inline constexpr std::string_view GOLEM_NAME = "quest/golem_name";
// Singular and plural are separate keys, and nothing here picks between them. The caller has to
// choose by the number.
inline constexpr std::string_view GEM_NAME = "quest/gem_name";
inline constexpr std::string_view GEMS_NAME = "quest/gems_name";
inline constexpr std::string_view EQUIP_RUNE_STAR_ANY_HERO = "quest/equip_rune_star_any_hero";
inline constexpr std::string_view TIME_UNLIMITED = "quest/time_limited";
// The key without "_not_level" is QUEST_ENHANCE_ANY_RUNE above. Both are complete, so the choice
// lies with the caller.
inline constexpr std::string_view QUEST_ENHANCE_ANY_RUNE_NOT_LEVEL = "quest/enhance_any_rune_not_level";
inline constexpr std::string_view QUEST_SPENT_GEM = "quest/spent_gem";
inline constexpr std::string_view QUEST_SPENT_CRYSTAL = "quest/spent_crystal";
inline constexpr std::string_view QUEST_COMPLETE_MAP_CHALLENGE = "quest/complete_map_challenge";
inline constexpr std::string_view NAME_QUEST_GROWTH_PACKAGE = "quest/complete_map_normal";
inline constexpr std::string_view TRIAL_OF_GOD_QUEST_ATTACK = "quest/quest_trial_of_god_attack_god";
inline constexpr std::string_view TRIAL_OF_GOD_QUEST_DEAL_DAMAGE = "quest/quest_trial_of_god_deal_damage";
// The constant has GODS, its neighbours GOD, and the key has "god" throughout. The names cannot be
// guessed from each other.
inline constexpr std::string_view TRIAL_OF_GODS_QUEST_BUILD_TOWER = "quest/quest_trial_of_god_with_tower";
// One key for each of the bronze, silver and god chests. QUEST_COLLECT_CHEST below names no kind
// of chest in its key.
inline constexpr std::string_view TRIAL_OF_GOD_QUEST_CLAIM_BRONZE_CHEST =
    "quest/quest_trial_of_god_claim_bronze_chest";
inline constexpr std::string_view TRIAL_OF_GOD_QUEST_CLAIM_SILVER_CHEST =
    "quest/quest_trial_of_god_claim_silver_chest";
inline constexpr std::string_view TRIAL_OF_GOD_QUEST_CLAIM_GOD_CHEST =
    "quest/quest_trial_of_god_claim_god_chest";
inline constexpr std::string_view KEY_TEXT_NAME_QUEST_PLAY_TRIAL_OF_GOD = "quest/quest_play_trial_of_god";
inline constexpr std::string_view KEY_TEXT_NAME_QUEST_COLLECT_CHEST =
    "quest/quest_collect_chest_trial_of_god";
inline constexpr std::string_view KEY_TEXT_NAME_QUEST_USE_HERO = "quest/quest_use_hero_play_trial_of_god";

inline constexpr std::string_view REWARD_LEVEL_UP = "reward/level_up";

// Wants an ending, as in "reward/reward_details_6", while REWARD_LEVEL_UP above is complete.
inline constexpr std::string_view REWARD_DETAILS_ = "reward/reward_details_";
// This and the next two have general names but keys that begin with "greatwar_". To change such a
// text for one event changes it wherever the constant is used.
inline constexpr std::string_view go_to = "reward/greatwar_btn_go";
inline constexpr std::string_view SOLD_OUT = "reward/greatwar_soldout";
inline constexpr std::string_view CONDITION_UNLOCK_MAP = "reward/greatwar_unlockcondition";
inline constexpr std::string_view REWARD_UNLOCK_BUNDLE = "reward/unlock_bundle";
// The bare "unlock" is a complete key. The longer keys around it, such as "unlock_map" and
// "unlock_to_map", are entries of their own and are not built from it.
inline constexpr std::string_view REWARD_UNLOCK = "reward/unlock";
inline constexpr std::string_view REWARD_UNLOCK_ENCYCLOPEDIA = "reward/unlock_encyclopedia";
// "format" is again part of the key itself. GetFormat can fill only what stands in the text, after
// the lookup.
inline constexpr std::string_view REWARD_ADD_RUNE_FORMAT = "reward/add_rune_format";
inline constexpr std::string_view REWARD_ENERGY_FORMAT = "reward/add_energy_format";
inline constexpr std::string_view REWARD_UNLOCK_MAP = "reward/unlock_map";
inline constexpr std::string_view REWARD_UNLOCK_TO_MAP = "reward/unlock_to_map";
inline constexpr std::string_view REWARD_RESET_FREE_RUNE = "reward/reset_free_rune";
inline constexpr std::string_view REWARD_CLEAR_ALL_RUNE = "reward/clear_all_rune";
// The apostrophe is part of the key. A tool that puts keys between single quotes has to escape it.
inline constexpr std::string_view REWARD_UNLOCK_ARRYNS_GIFT = "reward/unlock_rodir's_gift";
inline constexpr std::string_view REWARD_UNLOCK_VIP = "reward/unlock_vip";
inline constexpr std::string_view REWARD_RESET_NEW_DAY = "reward/reset_new_day";
inline constexpr std::string_view REWARD_LEVEL_UP_CRYSTAL_MINE_TO = "reward/level_up_crystal_mine_to";
inline constexpr std::string_view REWARD_FILL_CRYSTAL_MINE = "reward/fill_crystal_mine";
inline constexpr std::string_view REWARD_RESET_BACKUP_RESTORE_LIMIT = "reward/reset_backup_restore_limit";
inline constexpr std::string_view REWARD_CLEAR_DATA = "reward/clear_data";
inline constexpr std::string_view REWARD_GIFT_CODE_LENGTH_INVALID = "reward/gift_code_length_invalid";
inline constexpr std::string_view REWARD_UNLOCK_TOWER = "reward/unlock_tower";

// The same words with "_set" at the end make the next key. Neither is a stem, so nothing is
// appended to either.
inline constexpr std::string_view RUNE_BONUS_DAMAGE = "rune/bonus_damage";
inline constexpr std::string_view RUNE_BONUS_DAMAGE_SET = "rune/bonus_damage_set";
inline constexpr std::string_view RUNE_ENHANCE_DETAILS_BONUS_DAMAGE = "rune/enhance_details_bonus_damage";
// Completed by an id, like RUNE_DESC and RUNE_CODEX_DESC at the end of this block: id 8 gives
// "rune/runename_8" here and "rune/rune_description_8" there.
inline constexpr std::string_view RUNE_ITEM_NAME = "rune/runename_";
inline constexpr std::string_view RUNE_SET_OF = "rune/rune_setof";
inline constexpr std::string_view RUNE_COMPOSE_DETAILS = "rune/rune_compose_details";
inline constexpr std::string_view RUNE_REQUIRE_UNLOCK_SET = "rune/require_unlock_set";
inline constexpr std::string_view REQUIRE_EXPAND_BAG_FULL = "rune/require_expand_bag_full";
inline constexpr std::string_view REQUIRE_EXPAND_BAG = "rune/require_expand_bag";
inline constexpr std::string_view RUNE_ENHANCE_RATE = "rune/rune_enhance_rate";
inline constexpr std::string_view BASE_NAME = "rune/base_name";
inline constexpr std::string_view NOTIFY_WARNING_SELL_RUNE = "rune/notify_warning_sell_rune";
inline constexpr std::string_view NOTIFY_UNEQUIP_RUNE_ALL_SET = "rune/notify_unequip_all_rune";
inline constexpr std::string_view UNEQUIP_ALL_NAME = "rune/unequip_all_name";
inline constexpr std::string_view NOTIFY_MORE_RUNE = "rune/notify_more_rune";
inline constexpr std::string_view RUNE_DESC = "rune/rune_description_";
// RUNE_ENHANCE_RATE begins with these same letters and goes on with "rate". A number as the ending
// cannot meet it, but an ending made of words could.
inline constexpr std::string_view RUNE_ENHANCE_DESC = "rune/rune_enhance_";
inline constexpr std::string_view RUNE_CODEX_DESC = "rune/rune_codex_";

// Ends in a slash, so the ending becomes the whole name within the group. An empty ending leaves
// "server_message/", which names no entry.
inline constexpr std::string_view SERVER_MESSAGE_KEY_FORMAT = "server_message/";

inline constexpr std::string_view TIME_LEFT = "shop/time_left";
// Completed with 4 and 5 this gives the texts of GREAT_WAR_CHOSEN_RUNE and
// GREAT_WAR_MYSTERIOUS_RUNE further down. Renaming the stem means renaming those too.
// SHOP_ANCIENT_DESCRIPTION shares the beginning but is complete.
inline constexpr std::string_view SHOP_ANCIENT_ = "shop/shop_ancient_";
inline constexpr std::string_view require_select_item = "shop/require_select_item";
// The shop's own "item_name", complete and without an id. The names of single items come from
// ITEM_NAME_ in the group "items/".
inline constexpr std::string_view SHOP_ITEM_NAME = "shop/item_name";
inline constexpr std::string_view SHOP_BONUS_NAME = "shop/bonus_name";
inline constexpr std::string_view SHOP_ITEM_DETAILS = "shop/item_details";
inline constexpr std::string_view SHOP_STAMINA_NAME = "shop/shop_stamina_name_";
inline constexpr std::string_view SHOP_GOLD_NAME = "shop/gold_name";
inline constexpr std::string_view SHOP_SALE_BUNDLE_NAME = "shop/salebundle_name";
inline constexpr std::string_view SHOP_NOTIFY_LIMIT_INVENTORY = "shop/notify_bag_max";
inline constexpr std::string_view SHOP_ANCIENT_DESCRIPTION = "shop/shop_ancient_description";
inline constexpr std::string_view SHOP_RUNE_DETAIL_BONUS = "shop/rune_details_bonus";
// The ids 0 and 1 are already in these two keys. No stem "shop/rune_name_" is declared, so another
// rune item needs a constant of its own.
inline constexpr std::string_view SHOP_RUNE_ITEM_0 = "shop/rune_name_0";
inline constexpr std::string_view SHOP_RUNE_ITEM_1 = "shop/rune_name_1";
inline constexpr std::string_view RUNE_TYPE_DROP_RATE = "shop/rune_type_drop_rates";
inline constexpr std::string_view OWNED = "shop/owned";
inline constexpr std::string_view NOTICE_CANNOT_UNLOCK_PURPLE_TOWER = "shop/notice_unlock_purple_tower";
inline constexpr std::string_view GO_TO_SHOP_UNLOCK_TOWER = "shop/go_to_shop_unlock_tower";
inline constexpr std::string_view SHOP_ITEM_MILEAGE_NAME = "shop/shop_mileage_";
// The number at the end is fixed and belongs to the key. Nothing is appended.
inline constexpr std::string_view TITLE_UNLOCK_AFTER_MAP = "shop/shop_unlock_condition_1";
inline constexpr std::string_view NOTE_SKIN_BUNDLE = "shop/shop_note_skin_bundle";
inline constexpr std::string_view SHOP_SUBSCRIPTION_TITLE = "shop/nametab_subscription";
inline constexpr std::string_view SHOP_PACKAGE_TITLE = "shop/shop_package";
inline constexpr std::string_view NAME_STAMINA = "shop/nametab_stamina";
inline constexpr std::string_view select_item_desc = "shop/select_desc";
inline constexpr std::string_view select_skin_desc = "shop/skin_select_desc";
inline constexpr std::string_view SHOP_AUTO_SCROLL_NAME = "shop/auto_scroll_name_";
inline constexpr std::string_view SHOP_AUTO_SCROLL_DESC = "shop/auto_scroll_desc";
inline constexpr std::string_view SHOP_LIMIT_ADS = "shop/limit_ads";
inline constexpr std::string_view INFINITE = "shop/infinite";
// To be filled through GetFormat and not appended to: 3 gives "shop/shop_trial_of_god_bundle_3".
// The next pattern differs only in "event" for the second "shop", so the same number leads to
// another text.
inline constexpr std::string_view SHOP_TRIAL_OF_GOD_BUNDLE = "shop/shop_trial_of_god_bundle_{0}";
inline constexpr std::string_view KEY_TEXT_NAME_EVENT_TRIAL_OF_GOD_BUNDLE =
    "shop/event_trial_of_god_bundle_{0}";

inline constexpr std::string_view SEASON_TIME_END = "social/time_season_end";
inline constexpr std::string_view SEASON_TIME_START = "social/time_season_start";
inline constexpr std::string_view SOCIAL_BACKUP_FINISH = "social/backup_finish";
inline constexpr std::string_view SOCIAL_RESTORE_FINISH = "social/restore_finish";
inline constexpr std::string_view SOCIAL_ERROR = "social/error";
inline constexpr std::string_view SOCIAL_NOT_AUTHENTICATED = "social/not_authenticated";
inline constexpr std::string_view SOCIAL_DATA_EMPTY = "social/data_empty";
inline constexpr std::string_view REQUIRE_LOGIN = "social/require_login";
// The constant speaks of a length, the key of setting a name.
inline constexpr std::string_view REQUIRE_INPUT_LENGTH = "social/require_setname";
inline constexpr std::string_view SERVER_MAINTENANCE = "social/server_maintain";
// "require_update_client" and "notify_update_client" two lines further on are separate messages.
// The verb is all that tells them apart.
inline constexpr std::string_view REQUIRE_UPDATE_CLIENT = "social/require_update_client";
inline constexpr std::string_view REQUIRE_INTERNET = "social/connect_internet";
inline constexpr std::string_view NOTIFY_UPDATE_CLIENT = "social/notify_update_client";
inline constexpr std::string_view SEASON_CURRENT = "social/season_current";
inline constexpr std::string_view TOURNAMENT_BUY_ENERGY_CHOICE = "social/choice_gem_or_rewardvideo";
// Needs a rank: 1 gives "social/tournament_rank_1".
inline constexpr std::string_view TOURNAMENT_RANK = "social/tournament_rank_";
inline constexpr std::string_view NOT_REWARD = "social/not_reward";
inline constexpr std::string_view REQUIRE_PASS_MAP = "social/require_pass_map";
// A stem for whatever is shared, unlike SOCIAL_FRIEND below, which is complete.
inline constexpr std::string_view SOCIAL_SHARE = "social/share_";
inline constexpr std::string_view SOCIAL_FRIEND = "social/friend";
inline constexpr std::string_view SOCIAL_LIKED_COMMENT = "social/liked_comment";
inline constexpr std::string_view TOURNAMENT_RULE = "social/tournament_rule";
inline constexpr std::string_view REQUIRE_RATING = "social/require_rating";

inline constexpr std::string_view TIPS_LOADING = "tips/loading_";
// The number of a tip goes behind both this stem and the next: 7 gives "tips/tip_name_7" for the
// title and "tips/tip_description_7" for the text. TIPS_LOADING is a stem apart from them.
inline constexpr std::string_view ENCYCLOPEDIA_GAMEPLAY_TIP_TITLE = "tips/tip_name_";
inline constexpr std::string_view ENCYCLOPEDIA_GAMEPLAY_DESCRIPTION = "tips/tip_description_";

inline constexpr std::string_view TOWER_SKILL_DETAILS = "tower/tower_skill_details_";
inline constexpr std::string_view TOWER_SKILL_NAME = "tower/tower_skill_name_";
// Not to be mixed up with KEY_TEXT_NAME_TOWER, whose key has "type" in it: 2 gives
// "tower/tower_name_2" here and "tower/tower_type_name_2" there.
inline constexpr std::string_view TOWER_NAME = "tower/tower_name_";
inline constexpr std::string_view TOWER_TAG = "tower/tower_tag_";
inline constexpr std::string_view TOWER_DESCRIPTION = "tower/tower_description_";
inline constexpr std::string_view SOLDIER_TAG = "tower/soldier_tag_";
inline constexpr std::string_view SKELETON_TAG = "tower/skeleton_tag_";
// The one tag in this block without a "_" at the end. The tags of towers, soldiers and skeletons
// take an id, and this key is complete.
inline constexpr std::string_view DRAGON_TAG = "tower/dragon_tag";
inline constexpr std::string_view SKELETON_WARRIOR_NAME = "tower/skeleton_warrior_name";
inline constexpr std::string_view SKELETON_GIANT_NAME = "tower/skeleton_giant_name";
inline constexpr std::string_view KEY_TEXT_MASTER_ENHANCE_TOWER = "tower/text_all_tower_reach_level";
inline constexpr std::string_view KEY_TEXT_NOT_ENOUGH_MATERIAL = "tower/text_not_enough_material";
inline constexpr std::string_view KEY_TEXT_TOWER_BEING_LOCK = "tower/text_tower_is_being_lock";
inline constexpr std::string_view KEY_TEXT_NAME_TOWER = "tower/tower_type_name_";

inline constexpr std::string_view TITLE_HIGHEST_DAMAGE = "trial_of_god/title_highest_damage";
inline constexpr std::string_view TITLE_TIMES_REMAIN = "trial_of_god/times_remain";
// Two places, and the order of the values counts: 2 and 1 give
// "trial_of_god/skill_name_2_skill_1", which is not the key for 1 and 2. With a single value {1}
// stays open, and GetFormat returns an empty key and writes to the log.
inline constexpr std::string_view NAME_SKILL_GOD = "trial_of_god/skill_name_{0}_skill_{1}";
// Takes the same two places as NAME_SKILL_GOD. The key shortens the word to "des", where the
// constant has DESC.
inline constexpr std::string_view DESC_SKILL_GOD = "trial_of_god/skill_des_{0}_skill_{1}";
inline constexpr std::string_view STORY_GOD = "trial_of_god/story_god_{0}";
inline constexpr std::string_view NOTIFY_EXIT_BATTLE = "trial_of_god/notify_exit_battle";
inline constexpr std::string_view TRIAL_OF_GOD_RULE = "trial_of_god/trial_of_god_pop_up_info";
inline constexpr std::string_view TRIAL_OF_GOD_RULE_TITLE = "trial_of_god/trial_of_god_rule_title";
inline constexpr std::string_view TRIAL_OF_GOD_NOT_ENOUGH_TICKET =
    "trial_of_god/trial_of_god_not_enough_ticket";

inline constexpr std::string_view TUTORIAL_NAME_BOSS = "tutorial/name_boss";
// The bare group, so that the ending is the whole name: "name_boss" behind it gives the same key
// as TUTORIAL_NAME_BOSS. A number alone gives "tutorial/5", and DIALOG_ further down gives
// "tutorial/dialog_5".
inline constexpr std::string_view TUTORIAL_DIALOG = "tutorial/";
inline constexpr std::string_view TUTORIAL_REQUIRE_SKIP = "tutorial/tutorial_skip_notify";
inline constexpr std::string_view HROOM_SELECT_SKILL = "tutorial/hroom_select_skill";
inline constexpr std::string_view HROOM_LEVEL_SKILL = "tutorial/hroom_level_skill";
inline constexpr std::string_view HROOM_SELECT_HERO = "tutorial/hroom_select_hero";
inline constexpr std::string_view HROOM_UNLOCK_HERO = "tutorial/hroom_unlock_hero";
inline constexpr std::string_view HSELECT_SELECT = "tutorial/hselect_select";

inline constexpr std::string_view UPGRADE_RULE = "upgrade/upgrade_rule";
inline constexpr std::string_view NextLevel = "upgrade/next_level";

inline constexpr std::string_view LIMIT_FORMAT_NAME = "worldmap/limit_format_name";
inline constexpr std::string_view DAILY_DUNGEON_ENERGY = "worldmap/daily_dungeon_energy";
// "worldmap/unlock" and "reward/unlock" are two entries. The constants UNLOCK and REWARD_UNLOCK
// show which one is meant.
inline constexpr std::string_view UNLOCK = "worldmap/unlock";
inline constexpr std::string_view CRYSTAL_NAME = "worldmap/crystal_name";
inline constexpr std::string_view RUNE_OPEN_KEY = "worldmap/rune_open_key";
inline constexpr std::string_view MILEAGE_NAME = "worldmap/name_mileage";
inline constexpr std::string_view MAX_NUMBER = "worldmap/max_number";
inline constexpr std::string_view LIMIT_LEVEL = "worldmap/limit_level";
inline constexpr std::string_view UPDATE_SCORE_COMPLETE = "worldmap/update_score_complete";
// The plan is called "invest" in the keys. Its details come in two forms, for all days here and
// for the next day under OLDER_PLAN_DETAILS_NEXT_DAY near the end.
inline constexpr std::string_view OLDER_PLAN_NAME = "worldmap/invest_name";
inline constexpr std::string_view OLDER_PLAN_DETAILS_ALL_DAY = "worldmap/invest_allday_details";
inline constexpr std::string_view NOTIFY_LIMIT_MAP = "worldmap/notify_limit_map";

// Empty, with a line in the log, when it asks for more than is given.
std::string GetFormat(std::string_view value, std::initializer_list<FormatValue> args);
// Joins ITEM_NAME_, the number of the type, "_" and the id: type 12 and id 3 give
// "items/item_name_12_3". Changing the order of the enumerators in ItemType without fixed values
// would change these keys. Whether a text exists for the key is not checked here.
std::string GetItemNameKey(ItemType type, int id);

// ---- nobody calls these at present ----
std::string GetDetailsItemKey(ItemType itemType, int id);

// No code asks for these; a scene or a table may show their texts.
inline constexpr std::string_view BUTTON_UNLOCK_BY_RUBY = "button/beat_map_to_unlock_button";
inline constexpr std::string_view GUIDE_NAME_GAMEPLAY_TIPS = "default/guide_name_gameplaytips";
inline constexpr std::string_view GUIDE_NAME_ENEMIES = "default/guide_name_enemies";
inline constexpr std::string_view GUIDE_NAME_TOWERS = "default/guide_name_towers";
inline constexpr std::string_view GUIDE_NAME_RUNES = "default/guide_name_runes";
inline constexpr std::string_view EVENT_CHRISTMAS_RULE = "event/event_christmas_rules";
// Written "new_year", while the keys in use above have "newyear". Both spellings occur in the
// group "event/", so a search needs both. This one ends in "_" and takes an id.
inline constexpr std::string_view new_year_random_gift_ = "event/new_year_random_gift_";
inline constexpr std::string_view new_year_exchange_hero_piece_info =
    "event/new_year_exchange_hero_piece_info";
inline constexpr std::string_view new_year_shop_info = "event/new_year_sale_off_info";
// The key does not mention the new year, and the seven of the constant is a digit in it:
// "receive_for_7_day".
inline constexpr std::string_view new_year_receive_for_seven_day = "event/receive_for_7_day";
inline constexpr std::string_view new_year_lunar_gift_description = "event/new_year_lunar_gift_description";
inline constexpr std::string_view new_year_lunar_mini_gift_description =
    "event/new_year_lunar_mini_gift_description";
// Apart from TIME_LEFT, which is "shop/time_left". The key after this one has "reset_left" where
// its constant has TIME_RESET.
inline constexpr std::string_view TIME_LEFT_FORMAT = "event/time_left_format";
inline constexpr std::string_view TIME_RESET_FORMAT = "event/reset_left_format";
inline constexpr std::string_view YOU_RECEIVE_NAME = "event/you_received_name";
inline constexpr std::string_view WILL_OPEN = "event/will_open_in";
inline constexpr std::string_view SELECTED_HERO_RUNE = "event/seven_day_selected_hero_and_rune";
inline constexpr std::string_view NEXT_REWARD_IN_FORMAT = "event/next_reward_in";
inline constexpr std::string_view NEXT_DAY_IN_FORMAT = "event/next_day_in";
inline constexpr std::string_view SEVEN_DAY_SIGN_IN_INFO = "event/seven_day_sign_in_info";
inline constexpr std::string_view SEVEN_DAY_QUEST_INFO = "event/seven_day_quest_info";
inline constexpr std::string_view SEVEN_DAY_MINI_GIFT_INFO = "event/seven_day_mini_gift_info";
inline constexpr std::string_view SPECIAL_SALE_TOWER = "event/four_tower_title";
inline constexpr std::string_view CHOOSE_OF_BUNDLE = "event/choose_of_bundle";
inline constexpr std::string_view EVENT_BATTLE_ORDER_ELITE_ORDER = "event/battle_order_elite_title";
inline constexpr std::string_view EVENT_BATTLE_ORDER_ELITE_DESCRIPTION =
    "event/battle_order_elite_description";
inline constexpr std::string_view EVENT_BATTLE_ORDER_INFO = "event/battle_order_info";
inline constexpr std::string_view EVENT_BATTLE_ORDER_ASK_COMPLETE_NOW = "event/battle_order_ask_complete_now";
inline constexpr std::string_view AUTUMN_FESTIVAL_RULE = "event/autumn_festival_rule";
inline constexpr std::string_view AUTUMN_FESTIVAL_MID_RULE = "event/autumn_festival_mid_rule";
inline constexpr std::string_view COUNT_NAME = "event/count_name";
inline constexpr std::string_view LIGHT_NAME = "event/light";
inline constexpr std::string_view BLACK_MARKET_MEGA_RUNE_PACK = "event/bm_mega_rune_pack";
inline constexpr std::string_view HALLOWEEN_REG_PRICE = "event/halloween_reg_price";
inline constexpr std::string_view SALE_OFF = "event/sale_off";
inline constexpr std::string_view BLACK_FRIDAY_INFO = "event/black_friday_info";
inline constexpr std::string_view prelaunch_description = "event/prelaunch_description";
inline constexpr std::string_view halloween_floor_lock_desc = "event/halloween_floor_lock_desc";
inline constexpr std::string_view black_friday_pack = "event/black_friday_pack";
// The first 0 is fixed and only the braces are a place: filled with 3 it gives
// "event/event_0_benefit_3". The 0 does not change with the value.
inline constexpr std::string_view MEMBERSHIP_BENEFIT_DESC = "event/event_0_benefit_{0}";
inline constexpr std::string_view PREFIX_BUNDLE_NAME_FLASH_SALE_EVENT_COLOSSEUM =
    "event/bundle_name_flash_sale_";
// The same key as `attack_range`, as the next is that of `move_speed`. The GAMEPLAY_NAME_...
// constants below repeat stats from the upper list in the same way.
inline constexpr std::string_view GAMEPLAY_NAME_ATTACK_RANGE = "gameplay/name_range";
inline constexpr std::string_view GAMEPLAY_NAME_MOVE_SPEED = "gameplay/namemove_speed";
// The four titles of tabs. HERO_SKILL and HERO_SKIN are complete keys here, although HERO_SKIN_
// with "_" is the stem for the names of skins.
inline constexpr std::string_view HERO_STAT = "gameplay/name_tab_stats";
inline constexpr std::string_view HERO_SKILL = "gameplay/name_tab_skill";
inline constexpr std::string_view HERO_RUNE = "gameplay/name_tab_rune";
inline constexpr std::string_view HERO_SKIN = "gameplay/name_tab_skin";
// The same key as GAMEPLAY_LEVEL.
inline constexpr std::string_view level = "gameplay/level";
inline constexpr std::string_view TOTAL_DAMAGE = "gameplay/total_damage";
inline constexpr std::string_view GAMEPLAY_NAME_HP = "gameplay/namehp";
inline constexpr std::string_view GAMEPLAY_NAME_DEF = "gameplay/namedef";
inline constexpr std::string_view GAMEPLAY_NAME_RES = "gameplay/nameresistance";
inline constexpr std::string_view GAMEPLAY_NAME_ATK_SPEED = "gameplay/nameatk_speed";
inline constexpr std::string_view GAMEPLAY_NAME_ATK = "gameplay/nameatk";
inline constexpr std::string_view GAMEPLAY_NAME_CRIT = "gameplay/namecrit_rate";
inline constexpr std::string_view GAMEPLAY_NAME_CRIT_DAMAGE = "gameplay/namecrit_damage";
inline constexpr std::string_view GAMEPLAY_NAME_LIFE_STEAL = "gameplay/name_lifesteal";
inline constexpr std::string_view GAMEPLAY_NAME_HP_REGEN = "gameplay/namehp_regen";
inline constexpr std::string_view GAMEPLAY_NAME_RESPAWN_TIME = "gameplay/respawn_name";
inline constexpr std::string_view GAMEPLAY_NAME_SKILL_COOLDOWN_NAME = "gameplay/skill_cooldown_name";
// Begins like ITEM_DESCRIPTION_ and goes on with "hero_", so an id here gives
// "items/item_description_hero_4". Endings made only of numbers behind the shorter stem cannot
// meet it.
inline constexpr std::string_view ITEM_HERO_DESCRIPTION_ = "items/item_description_hero_";
inline constexpr std::string_view GREAT_WAR_SHOP_INFO_ = "popup/greatwar_shop_info_";
inline constexpr std::string_view SELECTED_RUNE_INFO = "popup/selected_rune_info";
inline constexpr std::string_view require_unlock_hero = "popup/require_unlock_hero";
inline constexpr std::string_view POPUP_NOTIFY_MAXLEVELSKILL = "popup/notify_maxlevelskill";
inline constexpr std::string_view NOTICE_NAME = "popup/title_require";
// Three groups use the same endings: "power_up_upgrade/", "tower_upgrade_purple/" and "upgrade/"
// each have "upgrade_name_", "upgrade_description_" and "upgrade_description_next_". The group
// alone tells whose upgrade 3 is meant.
inline constexpr std::string_view POWER_UP_UPGRADE_NAME = "power_up_upgrade/upgrade_name_";
inline constexpr std::string_view POWER_UP_UPGRADE_DESCRIPTION = "power_up_upgrade/upgrade_description_";
// The stem above with "next_" added. Id 3 gives "upgrade_description_3" there and
// "upgrade_description_next_3" here, so the two sets never meet as long as the ending is a number.
inline constexpr std::string_view POWER_UP_UPGRADE_DESCRIPTION_NEXT =
    "power_up_upgrade/upgrade_description_next_";
inline constexpr std::string_view GREAT_WAR_QUEST = "reward/greatwar_quest";
inline constexpr std::string_view GREAT_WAR_STAR_ = "reward/greatwar_star_";
inline constexpr std::string_view GREAT_WAR_CAMPAIGN_INFO = "reward/greatwar_campaign_info";
inline constexpr std::string_view GREAT_WAR_SHOP_ROYAL_PACK = "reward/greatwar_shop_royal_pack";
inline constexpr std::string_view PROGRESS = "reward/greatwar_progress";
inline constexpr std::string_view GREAT_WAR_CAMPAIGN_REWARD = "reward/greatwar_campaign_reward";
inline constexpr std::string_view REWARD_UNLOCK_DEV = "reward/unlock_dev";
inline constexpr std::string_view GREAT_WAR_CHOSEN_RUNE = "shop/shop_ancient_4";
inline constexpr std::string_view GREAT_WAR_MYSTERIOUS_RUNE = "shop/shop_ancient_5";
inline constexpr std::string_view SHOP_GEM_NAME = "shop/gem_name";
inline constexpr std::string_view SHOP_CRYSTAL_NAME = "shop/crystal_name_";
// This and the next two are patterns for GetFormat. Appending an id would leave the braces in the
// key: "shop/shop_sub_{0}4" in place of "shop/shop_sub_4".
inline constexpr std::string_view SHOP_SALE_BUNDLE_CONDITION = "shop/salebundle_condition_{0}";
inline constexpr std::string_view SHOP_SUB_NAME = "shop/shop_sub_{0}";
inline constexpr std::string_view SHOP_RESOURCE_NAME = "shop/shop_resource_{0}";
inline constexpr std::string_view HERO_BANNED_NAME = "social/hero_banned_name";
inline constexpr std::string_view BUFF_HEROES_RULE = "social/buff_heroes_rule";
inline constexpr std::string_view BUFF_HEROES = "social/buff_heroes";
inline constexpr std::string_view TOURNAMENT_NOTICE_GIFT = "social/tournament_notice_gift";
inline constexpr std::string_view REWARD = "social/reward";
// A pattern with two places, while TOWER_SKILL_DETAILS is a stem that is appended to. The values 2
// and 1 give "tower/tower_skill_unlock_details_2_1".
inline constexpr std::string_view TOWER_SKILL_UNLOCK_DETAILS = "tower/tower_skill_unlock_details_{0}_{1}";
inline constexpr std::string_view TOWER_UPGRADE_STAR_PURPLE_NAME = "tower_upgrade_purple/upgrade_name_";
inline constexpr std::string_view TOWER_UPGRADE_STAR_PURPLE_DESCRIPTION =
    "tower_upgrade_purple/upgrade_description_";
inline constexpr std::string_view TOWER_UPGRADE_STAR_PURPLE_DESCRIPTION_NEXT =
    "tower_upgrade_purple/upgrade_description_next_";
inline constexpr std::string_view DIALOG_ = "tutorial/dialog_";
inline constexpr std::string_view TOWER_UPGRADE_NAME = "upgrade/upgrade_name_";
inline constexpr std::string_view TOWER_UPGRADE_DESCRIPTION = "upgrade/upgrade_description_";
inline constexpr std::string_view TOWER_UPGRADE_DESCRIPTION_NEXT = "upgrade/upgrade_description_next_";
inline constexpr std::string_view OLDER_PLAN_DETAILS_NEXT_DAY = "worldmap/invest_nextday_details";
inline constexpr std::string_view NAME_MAP_TUTORIAL = "worldmap/map_flag_prologue";
// These three have no group and no slash, unlike the keys above. Code that splits a key at the
// slash has to allow for that.
inline constexpr std::string_view QUEST_REWARD_GEM = "gem";
inline constexpr std::string_view QUEST_REWARD_ITEM = "item";
inline constexpr std::string_view QUEST_REWARD_EXP = "exp";
}  // namespace LocalizeKey
