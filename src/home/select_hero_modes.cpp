/*
 * Builds the table of modes whose battles are entered through the hero window: the campaign and
 * its challenge directly, three holidays through HolidayMode, which fills a row from the event's
 * HolidayInfo.
 */
#include "home/select_hero_modes.h"

#include "data/names/loc_keys.h"
#include "events/holidays/holiday_info.h"
#include "framework/content/resource_paths.h"
#include "player/events/holiday_records.h"

static SelectHeroMode HolidayMode(EventType event, std::string (*icon)(int), std::string_view detailsKey) {
    const HolidayInfo& season = HolidayInfo::Of(event);
    return {.mode = season.mode,
            .icon = icon,
            .detailsKey = detailsKey,
            .eventHero = static_cast<int>(season.hero),
            .nextDifficulty = [&season] {
                // Read from the record at each call, so the answer follows the player's progress.
                // The season is held by reference and must outlive the row.
                return static_cast<DifficultyType>(season.Record().DifficultyTypeNext);
            }};
}

using ModeRow = FeatureRow<SelectHeroMode>;
static const ModeRow kSelectHeroModes[] = {
    ModeRow({.mode = GameMode::CAMPAIGN, .icon = PathUtils::MapIcon}),
    ModeRow({.mode = GameMode::CHALLENGE, .icon = PathUtils::MapIcon}),
    ModeRow(HolidayMode(EventType::VirenHalloween, PathUtils::HalloweenMapIcon,
                        LocalizeKey::halloween_map_details)),
    ModeRow(HolidayMode(EventType::MerryChristmas, PathUtils::ChristmasMapIcon,
                        LocalizeKey::christmas_map_details)),
    ModeRow(HolidayMode(EventType::NewYear, PathUtils::NewYearMapIcon, LocalizeKey::newyear_map_details)),
};
