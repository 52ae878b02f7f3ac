/*
 * Tells the seasons apart and leads from each to the player's record of it. Of finds the constant
 * entry by event type, Record takes that type to EventService, and CanPlayOrClaim asks about maps
 * or, where there is a quest scene, about quests.
 */
#include "events/season/season_info.h"

#include "data/names/scene_names.h"
#include "events/event_service.h"
#include "player/base_user.h"

const SeasonInfo& SeasonInfo::Of(EventType type) {
    using namespace SceneNameConstants;
    // Static, so the reference that Of answers stays valid after the call. NewYear names no map
    // key, mode or hero; these keep the defaults of SeasonInfo.
    static constexpr SeasonInfo kSeasons[] = {
        {.type = EventType::VirenHalloween,
         .titleKey = "event/halloween_title",
         .descriptionKey = "event/halloween_desc",
         .levelPassScene = VIREN_LEVEL_PASS_SCENE,
         .exchangeScene = VIREN_EXCHANGE_ARENA_SCENE,
         .bundleScene = VIREN_BUNDLE_SCENE,
         .openKey = "event_halloween_first_open",
         .mapKey = "event/halloween_map",
         .mode = GameMode::HALLOWEEN,
         .hero = HeroType::Viren},
        {.type = EventType::MerryChristmas,
         .titleKey = "event/christmas_title",
         .descriptionKey = "event/christmas_desc",
         .levelPassScene = CHRISTMAS_LEVEL_PASS_SCENE,
         .exchangeScene = CHRISTMAS_EXCHANGE_ARENA_SCENE,
         .bundleScene = CHRISTMAS_BUNDLE_SCENE,
         .openKey = "event_christmas_first_open",
         .mapKey = "event/christmas_map",
         .mode = GameMode::CHRISTMAS,
         .hero = HeroType::Melaena},
        {.type = EventType::NewYear,
         .titleKey = "event/newyear_title",
         .descriptionKey = "event/newyear_desc",
         .levelPassScene = NEWYEAR_LEVEL_PASS_SCENE,
         .exchangeScene = NEWYEAR_EXCHANGE_ARENA_SCENE,
         .bundleScene = NEWYEAR_BUNDLE_SCENE,
         .openKey = "event_newyear_first_open",
         .questScene = NEWYEAR_QUEST_SCENE},
    };
    for (const SeasonInfo& season : kSeasons)
        if (season.type == type) return season;
    // A type without an entry throws, so callers may pass only the three seasons.
    throw std::out_of_range(ToText(type) + " is no season");
}

SeasonEventData& SeasonInfo::Record() const {
    return *EventService::Instance().GetEventUserData<SeasonEventData>(type);
}

bool SeasonInfo::CanPlayOrClaim() const {
    // The second branch reads newYearEventData by name, so it fits only NewYear, the one entry
    // with a quest scene.
    return questScene.empty() ? Record().CanReveiveMap()
                              : BaseUser::Instance().EventData.newYearEventData.CanReveiveQuest();
}
