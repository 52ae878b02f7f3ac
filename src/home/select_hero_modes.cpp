#include "home/select_hero_modes.h"

#include "data/records/heroes.h"
#include "framework/content/resource_paths.h"
#include "framework/events/action_events.h"
#include "player/base_user.h"

static SelectHeroMode CampaignMode(GameMode mode) {
    return {.mode = mode,
            .icon = PathUtils::MapIcon,
            .heroQuest = QUEST_TYPE::USE_HERO_CAMPAIGN,
            .started = EventGame::InvokeEventStartCampaignMap};
}

template <auto Season>
static SelectHeroMode SeasonMode(GameMode mode, std::string (*icon)(int), std::string_view nameKey,
                                 std::string_view detailsKey, HeroType guest) {
    return {
        .mode = mode,
        .icon = icon,
        .nameKey = nameKey,
        .detailsKey = detailsKey,
        .guestHero = static_cast<int>(guest),
        .showsPrice = false,
        .nextDifficulty = [] {
            return static_cast<DifficultyType>((BaseUser::Instance().EventData.*Season).DifficultyTypeNext);
        }};
}

using ModeRow = HomeRow<SelectHeroMode>;
static const ModeRow kSelectHeroModes[] = {
    ModeRow(CampaignMode(GameMode::CAMPAIGN)),
    ModeRow(CampaignMode(GameMode::CHALLENGE)),
    ModeRow(SeasonMode<&EventData::halloweenEventData>(GameMode::HALLOWEEN, PathUtils::HalloweenMapIcon,
                                                       "map/halloween_map_name_", "map/halloween_details_",
                                                       HeroType::Viren)),
    ModeRow(SeasonMode<&EventData::christmasEventData>(GameMode::CHRISTMAS, PathUtils::ChristmasMapIcon,
                                                       "map/christmas_map_name_", "map/christmas_details_",
                                                       HeroType::Melaena)),
    ModeRow(SeasonMode<&EventData::newYearEventData>(GameMode::NEWYEAR, PathUtils::NewYearMapIcon,
                                                     "map/newyear_map_name_", "map/newyear_details_",
                                                     HeroType::Melaena)),
};
