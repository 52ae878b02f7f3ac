#include "home/select_hero_modes.h"

#include "data/records/heroes.h"
#include "framework/content/resource_paths.h"
#include "player/base_user.h"

template <auto Season>
static SelectHeroMode SeasonMode(GameMode mode, std::string (*icon)(int), std::string_view nameKey,
                                 std::string_view detailsKey, HeroType guest) {
    return {
        .mode = mode,
        .icon = icon,
        .nameKey = nameKey,
        .detailsKey = detailsKey,
        .guestHero = static_cast<int>(guest),
        .nextDifficulty = [] {
            return static_cast<DifficultyType>((BaseUser::Instance().EventData.*Season).DifficultyTypeNext);
        }};
}

using ModeRow = HomeRow<SelectHeroMode>;
static const ModeRow kSelectHeroModes[] = {
    ModeRow({.mode = GameMode::CAMPAIGN, .icon = PathUtils::MapIcon}),
    ModeRow({.mode = GameMode::CHALLENGE, .icon = PathUtils::MapIcon}),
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
