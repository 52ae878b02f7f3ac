// Every kind of battle can be played, and the battle's buttons lead where they should.
#include "content/absences.h"
#include "data/names/scene_names.h"
#include "modes/modes_to_come.h"

ABSENCE_CHECK(BattleModes) {
    using enum GameMode;
    for (GameMode mode : {CAMPAIGN, TOURNAMENT, HERO_TRIAL, DAILY_DUNGEON_TOPAZ, CHALLENGE, HALLOWEEN,
                          CHRISTMAS, NEWYEAR, COLOSSEUM, TRIALOFGODS})
        absences.Need(!dynamic_cast<ModeToCome*>(&BattleMode::Of(mode)), "mode", ToText(mode),
                      "src/modes/modes_to_come.cpp");
    absences.NeedScene(std::string(SceneNameConstants::AUTO_SCROLL_OFFER_SCENE),
                       "UIManager::AutoClick, which shows a notice in its place");
}
