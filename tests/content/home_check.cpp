// The screens at home are made of rows that the features bring: none that they count on may be lacking.
#include "content/absences.h"
#include "data/home_settings.h"
#include "data/settings.h"
#include "framework/rows/start_steps.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/scene_utils.h"
#include "home/select_hero_modes.h"
#include "home/settings.h"

// T is taken from both arguments and has to come out the same for each. Names must therefore be
// passed as std::string_view, like the fields they are compared with; a plain literal would not
// compile.
template <class Row, class T>
static bool HasFeatureRow(T Row::*field, T value) {
    return !FeatureRow<Row>::Where(field, value).empty();
}

// Asks for rows by what others count on: fixed modes, the badges of doors, the names of an enum. A
// row that nobody counts on is not told.
ABSENCE_CHECK(HomeRows) {
    for (GameMode mode : {GameMode::COLOSSEUM, GameMode::TRIALOFGODS})
        absences.Need(HasFeatureRow(&WorldMapDoor::mode, mode), "door", ToText(mode), "home/world_map.cpp");
    // A door names its badge by type, while the badge itself is a row of its own that may come
    // from elsewhere. The fault is told under the door's button.
    for (const WorldMapDoor* door : FeatureRow<WorldMapDoor>::All())
        if (door->badge != BadgeType::None)
            absences.Need(HasFeatureRow(&WorldMapBadge::type, door->badge), "badge", ToText(door->badge),
                          std::string(door->button));
    // Goes through the whole enum, so a new kind of button needs a row as soon as it has a name.
    for (const auto& kind : NamesOf(TypeBtnSetting{}).Entries())
        absences.Need(HasFeatureRow(&SettingKind::type, static_cast<TypeBtnSetting>(kind.value)), "setting",
                      std::string(kind.name), "framework/rows/setting_rows.h");
    absences.Need(HasFeatureRow(&StartStep::moment, StartMoment::Loading), "start", "Loading",
                  "home/main_menu.cpp");
    // What a row must bring depends on the row itself: the tournament needs both a map and a
    // price, and a row whose eventHero is 0 or more needs its next difficulty. Others are asked
    // for nothing.
    for (const SelectHeroMode* row : FeatureRow<SelectHeroMode>::All()) {
        if (row->mode == GameMode::TOURNAMENT)
            absences.Need(row->mapId && row->pay, "map-and-price", ToText(row->mode),
                          "home/select_hero_modes.h");
        if (row->eventHero >= 0)
            absences.Need(bool(row->nextDifficulty), "difficulties", ToText(row->mode),
                          "home/select_hero_modes.h");
    }
}

// The map is also the way to what has no button on it yet, and opens things by itself.
ABSENCE_CHECK(WaysFromTheMap) {
    // Lacks are told under the map, which counts on the rows, since a row that is not there has no
    // place to name.
    const std::string place = "home/world_map.cpp";
    // Each of these scenes needs a door row with exactly this name in its scene field.
    for (std::string_view scene : {"QuestScene", "GiftCalendarScene", "RewardVideoScene", "SpinScene",
                                   "CrystalMinePopup", "EnhancedTower", "DailyDungeonScene",
                                   "TournamentScene", "FacebookScene", "CommunityScene", "QAManager"})
        absences.Need(HasFeatureRow(&WorldMapDoor::scene, scene), "door", std::string(scene), place);

    // Popups are found by name, apart from those that lead on, which are counted by kind below.
    for (std::string_view popup :
         {"premium_gifts", "EventSkinOffer", "GiftCalendarScene", "EventReinhardSkinFlashSale",
          "EventRookieRushFlashSale", "EventRookieRush", "EventTrialOfGod", "EventSaleNewRune", "EventSummer",
          "ShopTowerBundle", "ShopPromotionFlashSaleScene", "ShopStarterPack", "ShopFirstPurchase",
          "EventVirenScene", "EventChristmasScene", "BlackFridayScene", "CommunityScene"})
        absences.Need(HasFeatureRow(&WorldMapPopup::name, popup), "popup", std::string(popup), place);
    // The next stage, the tournament's lobby and Halloween.
    absences.Need(FeatureRow<WorldMapPopup>::Where(&WorldMapPopup::kind, PopupKind::WayOn).size() >= 3,
                  "popup", "way on", place);
    // One row is enough here and for the lessons; which rows they are is not asked.
    absences.Need(!FeatureRow<WorldMapOffer>::All().empty(), "offers", "WorldMap", place);
    absences.Need(!FeatureRow<WorldMapTutorial>::All().empty(), "lessons", "WorldMap", place);
    // Here the list in the settings is asked, not a row: it must hold at least one entry.
    absences.Need(!Settings<HomeSettings>().premiumGifts.empty(), "setting", "premiumGifts",
                  "settings/home.json");
}
