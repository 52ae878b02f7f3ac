#include "home/select_hero_modes.h"

#include "data/names/loc_keys.h"
#include "data/records/heroes.h"
#include "framework/content/resource_paths.h"
#include "player/base_user.h"

template <auto Season>
static SelectHeroMode HolidayMode(GameMode mode, std::string (*icon)(int), std::string_view nameKey,
                                  std::string_view detailsKey, HeroType guest) {
    return {
        .mode = mode,
        .icon = icon,
        .nameKey = nameKey,
        .detailsKey = detailsKey,
        .eventHero = static_cast<int>(guest),
        .nextDifficulty = [] {
            return static_cast<DifficultyType>((BaseUser::Instance().EventData.*Season).DifficultyTypeNext);
        }};
}

using ModeRow = FeatureRow<SelectHeroMode>;
static const ModeRow kSelectHeroModes[] = {
    ModeRow({.mode = GameMode::CAMPAIGN, .icon = PathUtils::MapIcon}),
    ModeRow({.mode = GameMode::CHALLENGE, .icon = PathUtils::MapIcon}),
    ModeRow(HolidayMode<&EventData::halloweenEventData>(GameMode::HALLOWEEN, PathUtils::HalloweenMapIcon,
                                                        LocalizeKey::halloween_map_name,
                                                        LocalizeKey::halloween_map_details, HeroType::Viren)),
    ModeRow(HolidayMode<&EventData::christmasEventData>(
        GameMode::CHRISTMAS, PathUtils::ChristmasMapIcon, LocalizeKey::christmas_map_name,
        LocalizeKey::christmas_map_details, HeroType::Melaena)),
    ModeRow(HolidayMode<&EventData::newYearEventData>(GameMode::NEWYEAR, PathUtils::NewYearMapIcon,
                                                      LocalizeKey::newyear_map_name,
                                                      LocalizeKey::newyear_map_details, HeroType::Melaena)),
};
