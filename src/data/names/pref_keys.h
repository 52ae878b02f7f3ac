// The keys under which the game keeps what it remembers on the device.
#pragma once

#include <string_view>

namespace PlayerPrefsConstants {
// Saved records, each a JSON text.
inline constexpr std::string_view EVENT_DATA_OFFLINE = "game_event_offline_data";
// This text and "quest_weekly" both begin with "quest", which is a key of its own further down.
// The three are separate entries only as long as keys are compared whole.
inline constexpr std::string_view QUEST_DAILY = "quest_daily";
inline constexpr std::string_view QUEST_WEEKLY = "quest_weekly";
inline constexpr std::string_view ANALYTICS_DATA = "analytics_data";
inline constexpr std::string_view SOCIAL_DATA = "social_data";
inline constexpr std::string_view DAILY_DATA = "daily_data";
// The text says "tournament_config_local", and TOURNAMENT_CONFIG_DATA among the single values is
// "tournament_config_data". Only the last word differs, and both constants have the same type, so
// the compiler will not notice if one is used in place of the other.
inline constexpr std::string_view TOURNAMENT_LOCAL_DATA = "tournament_config_local";
inline constexpr std::string_view TOURNAMENT_USER_DATA = "tournament_user_data";
inline constexpr std::string_view VERSION_UPDATE_DATA = "version_update_data";
inline constexpr std::string_view INFO = "info";
inline constexpr std::string_view USER_INFO = "user_info";
inline constexpr std::string_view SETTING = "setting";
inline constexpr std::string_view GUIDE = "guide";
inline constexpr std::string_view MONEY = "money";
inline constexpr std::string_view QUEST = "quest";
inline constexpr std::string_view SHOP_DATA = "shop_data";
inline constexpr std::string_view CRYSTAL_MINE = "crystal_mine";
// The text, not the constant's name, is the key. The constant can be renamed freely, but with any
// other spelling of the text a record already saved under this one would no longer be found.
inline constexpr std::string_view ACCESSORIES_DATA = "assetsory_data";
inline constexpr std::string_view COMMENT_LIKE_DATA = "comment_like_data";
inline constexpr std::string_view ADS_DATA = "ads_data";
inline constexpr std::string_view TUTORIAL_DATA = "tutorial_data";
// Differs from EVENT_DATA_OFFLINE only by the missing "offline", so the two records lie side by
// side and writing one leaves the other as it was.
inline constexpr std::string_view EVENT_DATA = "game_event_data";
inline constexpr std::string_view LINEAGE = "lineage";
inline constexpr std::string_view LATER_RECORDS = "later_records";
// The capitals are in the constant's name only; the stored text is lower case, and comparing
// string views respects case.
inline constexpr std::string_view Colosseum = "colosseum";
inline constexpr std::string_view TrialOfGods = "trial_of_gods";

// Single values.
inline constexpr std::string_view REWARD_VIDEO_COUNT = "reward_video_count";
inline constexpr std::string_view TIME_IN_DAY_SECONDS = "time_in_day_seconds";
inline constexpr std::string_view UNLOCK_LOG_INIT = "unlock_log_init";
inline constexpr std::string_view PLAY_FIRST_TUT = "play_first_tut";
inline constexpr std::string_view show_community = "show_community";
// Each of these four events has a text of its own, so what is noted for one does not touch the
// other three. A further event needs a new text, or it would find the mark of an older one.
inline constexpr std::string_view event_halloween_first_open = "event_halloween_first_open";
inline constexpr std::string_view event_black_friday_first_open = "event_black_friday_first_open";
inline constexpr std::string_view event_christmas_first_open = "event_christmas_first_open";
inline constexpr std::string_view event_newyear_first_open = "event_newyear_first_open";
inline constexpr std::string_view PRIZE_DEVICE = "prize_device";
inline constexpr std::string_view PAYER = "payer";
inline constexpr std::string_view TOURNAMENT_CONFIG_DATA = "tournament_config_data";
inline constexpr std::string_view LANGUAGE_LOCAL = "language_local";
inline constexpr std::string_view COUNT_NEWSFEED_CHECK = "count_newsfeed_check";
inline constexpr std::string_view VERIFY_CLIENT_CODE = "verify_client_code";
inline constexpr std::string_view VERIFY_CLIENT_VERSION = "verify_client_version";
// Here the text shortens the word to "tut", while TUTORIAL_DATA spells it out. Looking through
// stored keys for "tutorial" therefore finds that record but neither of these two values.
inline constexpr std::string_view TUTORIAL_HERO_ROOM = "tut_hero_room";
inline constexpr std::string_view TUTORIAL_HERO_SELECT = "tut_hero_select";
inline constexpr std::string_view IAP_FORCE_CONSUMABLE = "iap_force_consumable";
// As with ACCESSORIES_DATA, the spelling of the text is what finds the saved value, so it has to
// stay exactly as it is.
inline constexpr std::string_view LATEST_MAP_STARTED = "lastest_map_started";

// Nobody reads these today.
inline constexpr std::string_view WorldMapSelectType = "worldmap_select_index";
inline constexpr std::string_view NUMBER_EVENT = "event_check_number";
inline constexpr std::string_view bundle_north_warden = "bundle_north_warden";
inline constexpr std::string_view bundle_dragon_slayer = "bundle_dragon_slayer";
inline constexpr std::string_view USER_ACCOUNT = "user_account";
inline constexpr std::string_view TIME_BACKUP = "time_backup";
inline constexpr std::string_view DAILY_NETWORK_DATA = "daily_network_data";
inline constexpr std::string_view FEEDBACK_BETA_DATA = "feedback_beta_data";
inline constexpr std::string_view SKIN_HERO_DATA = "skin_hero_data";
inline constexpr std::string_view CLEAR_UPGRADE_DATA = "clear_upgrade_data";
inline constexpr std::string_view FIRST_PURCHASE_CHECK = "fisrt_purchase_check";
// Name and text say different things here: the entry is called "first_login_check". Look for the
// text, not the name, when searching a device's stored values.
inline constexpr std::string_view COUNT_LOGIN_CHECK = "first_login_check";
// From here to NORMAL and ENDLESS the keys are mostly bare words. A new key must not use the same
// word for something else, since two constants with equal texts would share one entry.
inline constexpr std::string_view GOLD = "gold";
inline constexpr std::string_view GEM = "gem";
inline constexpr std::string_view MILEAGE = "mileage";
inline constexpr std::string_view STAR = "star";
inline constexpr std::string_view CRYSTAL = "crystal";
inline constexpr std::string_view CHALLENGE = "challenge";
inline constexpr std::string_view HARD = "hard";
inline constexpr std::string_view NORMAL = "normal";
inline constexpr std::string_view ENDLESS = "endless";
inline constexpr std::string_view HERO_EQUIPPED_RUNE = "heroequiprune";
inline constexpr std::string_view RUNE_IN_CHEST = "runeinchest";
// "firstopen" is one word here, unlike in the keys of the four events, so a key put together with
// "_first_open" would miss it.
inline constexpr std::string_view TOURNAMENT_FIRST_OPEN_DATA = "tournament_firstopen_data";
inline constexpr std::string_view CHECK_FORCE_UPDATE_VIP = "check_force_update_vip";
inline constexpr std::string_view PLAYER_VIP_CURRENT = "player_vip_current";
}  // namespace PlayerPrefsConstants
