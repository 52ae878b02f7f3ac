/*
 * Holds one fixed row per season and answers the questions whose result depends on that row. Of
 * finds the row by event type; the other methods combine it with the player's record, which they
 * fetch anew through Record, or with a stored preference. The rows are constant and shared, so
 * whatever changes for a player lives in the record or the preferences. The difficulty is the one
 * thing kept here by name: SaveDifficulty writes it and LastDifficulty reads it back within the
 * range that is open.
 */
#include "events/holidays/holiday_info.h"

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/names/scene_names.h"
#include "engine/storage/preferences.h"
#include "events/event_service.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"

// The answer refers into a static table, so callers may keep the reference, as HolidayPassStep
// does.
const HolidayInfo& HolidayInfo::Of(EventType type) {
    using namespace AnalyticsConstants;
    using namespace SceneNameConstants;
    // Fields must follow the order of their declaration, as designated initializers demand.
    // Halloween and Christmas set mapKey and leave questScene empty; the New Year does the
    // reverse, and the hub chooses its way by that.
    static constexpr HolidayInfo kHolidays[] = {
        {.type = EventType::VirenHalloween,
         .name = "Halloween",
         .titleKey = LocalizeKey::halloween_title,
         .descriptionKey = LocalizeKey::halloween_desc,
         .levelPassScene = HALLOWEEN_LEVEL_PASS_SCENE,
         .exchangeScene = HALLOWEEN_EXCHANGE_SCENE,
         .bundleScene = HALLOWEEN_BUNDLE_SCENE,
         .openKey = PlayerPrefsConstants::event_halloween_first_open,
         .sources = {halloween, halloween_level_pass_free, halloween_level_pass_premium, halloween_bundle,
                     halloween_exchange},
         .bundleNameKey = "event/halloween_package_",
         .bundlePicture = "Events/halloween_bundle_",
         .mode = GameMode::HALLOWEEN,
         .hero = HeroType::Viren,
         .mapKey = LocalizeKey::halloween_map},
        {.type = EventType::MerryChristmas,
         .name = "Christmas",
         .titleKey = LocalizeKey::christmas_title,
         .descriptionKey = LocalizeKey::christmas_desc,
         .levelPassScene = CHRISTMAS_LEVEL_PASS_SCENE,
         .exchangeScene = CHRISTMAS_EXCHANGE_SCENE,
         .bundleScene = CHRISTMAS_BUNDLE_SCENE,
         .openKey = PlayerPrefsConstants::event_christmas_first_open,
         .sources = {christmas, christmas_level_pass_free, christmas_level_pass_premium, christmas_bundle,
                     christmas_exchange},
         .bundleNameKey = "event/christmas_package_",
         .bundlePicture = "Events/christmas_bundle_",
         .mode = GameMode::CHRISTMAS,
         .hero = HeroType::Melaena,
         .mapKey = LocalizeKey::christmas_map},
        {.type = EventType::NewYear,
         .name = "NewYear",
         .titleKey = LocalizeKey::newyear_title,
         .descriptionKey = LocalizeKey::newyear_desc,
         .levelPassScene = NEWYEAR_LEVEL_PASS_SCENE,
         .exchangeScene = NEWYEAR_EXCHANGE_SCENE,
         .bundleScene = NEWYEAR_BUNDLE_SCENE,
         .openKey = PlayerPrefsConstants::event_newyear_first_open,
         .sources = {newyear, newyear_level_pass_free, newyear_level_pass_premium, newyear_bundle,
                     newyear_exchange},
         .bundleNameKey = LocalizeKey::newyear_package,
         .bundlePicture = "Events/newyear_bundle_",
         .mode = GameMode::NEWYEAR,
         .hero = HeroType::Melaena,
         .questScene = NEWYEAR_QUEST_SCENE,
         .passCountsStars = true,
         .givesFirstBundle = true},
    };
    for (const HolidayInfo& season : kHolidays)
        if (season.type == type) return season;
    // Reached for EventType::NONE too, the default of HolidayScreen::season, so a scene that does
    // not set its season ends here.
    throw std::out_of_range(ToText(type) + " is no season");
}

HolidayRecord& HolidayInfo::Record() const {
    return *EventService::Instance().GetEventUserData<HolidayRecord>(type);
}

// Takes the type of the first battle reward, so the rules need at least one, and that one has to
// be in the season's currency. An empty table makes at() throw.
ItemType HolidayInfo::Currency() const { return Record().Rules().battleRewards.at(0).type; }

// Works on its own copy of the list and changes types, not quantities: 30 of the currency become
// 30 rubies.
std::vector<GiftItem> HolidayInfo::InRubies(std::vector<GiftItem> gifts) const {
    for (GiftItem& gift : gifts)
        if (gift.type == Currency()) gift.type = ItemType::Ruby;
    // By now rubies can stand in the list twice, those it came with and those just exchanged.
    return RewardUtils::CompactGift(gifts);
}

// The branch for quests reads the New Year's data directly, so it fits that row and no other.
bool HolidayInfo::CanPlayOrClaim() const {
    return questScene.empty() ? Record().HasEnergyToPlay()
                              : BaseUser::Instance().EventData.newYearEventData.CanReceiveQuest();
}

// A new season opens them one by one again.
DifficultyType HolidayInfo::LastDifficulty() const {
    // The key is built from the name, as in difficulty_Halloween, so a changed name loses the
    // stored choice. If 2 was stored but DifficultyTypeNext is 0 again, the clamp gives 0.
    const int last = Preferences::Instance().GetInt("difficulty_" + std::string(name));
    return static_cast<DifficultyType>(std::clamp(last, 0, Record().DifficultyTypeNext));
}
void HolidayInfo::SaveDifficulty(DifficultyType played) const {
    Preferences::Instance().SetInt("difficulty_" + std::string(name), static_cast<int>(played));
}
