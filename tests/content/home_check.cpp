// The screens at home are made of rows that the features bring: none that they count on may be lacking.
#include "content/absences.h"
#include "home/select_hero_modes.h"
#include "home/settings.h"
#include "home/start_steps.h"
#include "home/world_map_rows.h"

template <class Row, class T>
static bool HasHomeRow(T Row::*field, T value) {
    return !HomeRow<Row>::Where(field, value).empty();
}

ABSENCE_CHECK(HomeRows) {
    for (GameMode mode : {GameMode::COLOSSEUM, GameMode::TRIALOFGODS})
        absences.Need(HasHomeRow(&WorldMapDoor::mode, mode), "door", ToText(mode), "home/world_map.cpp");
    for (const WorldMapDoor* door : HomeRow<WorldMapDoor>::All())
        if (door->badge != BadgeType::None)
            absences.Need(HasHomeRow(&WorldMapBadge::type, door->badge), "badge", ToText(door->badge),
                          std::string(door->button));
    for (const auto& kind : NamesOf(TypeBtnSetting{}).Entries())
        absences.Need(HasHomeRow(&SettingKind::type, static_cast<TypeBtnSetting>(kind.value)), "setting",
                      std::string(kind.name), "home/settings.h");
    absences.Need(HasHomeRow(&StartStep::moment, StartMoment::Loading), "start", "Loading",
                  "home/main_menu.cpp");
    for (const SelectHeroMode* row : HomeRow<SelectHeroMode>::All()) {
        if (row->mode == GameMode::TOURNAMENT)
            absences.Need(row->mapId && row->pay, "map-and-price", ToText(row->mode),
                          "home/select_hero_modes.h");
        if (row->guestHero >= 0)
            absences.Need(bool(row->nextDifficulty), "difficulties", ToText(row->mode),
                          "home/select_hero_modes.h");
    }
}
