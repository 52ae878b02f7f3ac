// Every kind of battle can be played, and the battle's buttons lead where they should.
#include "battle/flow/battle_mode.h"
#include "content/absences.h"
#include "data/names/scene_names.h"

ABSENCE_CHECK(BattleModes) {
    using enum GameMode;
    for (GameMode mode : {CAMPAIGN, TOURNAMENT, HERO_TRIAL, DAILY_DUNGEON_TOPAZ, CHALLENGE, HALLOWEEN,
                          CHRISTMAS, NEWYEAR, COLOSSEUM, TRIALOFGODS})
        absences.NeedScene(std::string(BattleMode::Of(mode).scene), "the battles of " + ToText(mode));
    absences.NeedScene(std::string(SceneNameConstants::AUTO_SCROLL_OFFER_SCENE),
                       "UIManager::ToggleAutoCast, which shows a notice in its place");
}
