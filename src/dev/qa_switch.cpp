// The ways into the testers' tools. This folder is linked into game_qa and the tests, never into the game.
#include "data/names/scene_names.h"
#include "data/qa_manager.h"
#include "dev/cheat_ui.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_manager.h"
#include "framework/rows/world_map_rows.h"

void QAManager::SetEnableTest(bool isOn) {
    if (std::exchange(Instance()._enableTest, isOn) == isOn) return;
    const Action join{&Instance(), "cheats", CheatUI::JoinBattle};
    if (isOn)
        EventManager::BattleStarted += join;
    else
        EventManager::BattleStarted -= join;
}

// "set qa on": from the next visit of the world map, and in the next battle.
PLAY_SWITCH(qa) {
    if (words[0] != "on" && words[0] != "off") return "is on or off";
    QAManager::SetEnableTest(words[0] == "on");
    return "";
}

// "open NAME": a scene of one's own, with one of the workbench's tools in it, beside whatever shows.
PLAY_STEP(open) {
    if (words.size() != 1) return "needs the name of a scene";
    return LoadScene(words[0], World::Instance().Root()) ? "" : "cannot load that scene";
}

static const FeatureRow<WorldMapDoor> kCheatDoor{{
    .place = DoorPlace::Folded,
    .order = 98,
    .button = "btnQAManager",
    .icon = "UI/settings",
    .text = "QA",
    .isShown = QAManager::IsTesting,
    .scene = SceneNameConstants::QAManagerScene,
    .isPopup = true,
}};
