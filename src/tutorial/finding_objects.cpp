/*
 * Looks up the tutorial's targets afresh at every call: scenes by name through SSSceneManager, map
 * scripts through their static Instance. Nothing is kept here, so a caller asks again instead of
 * holding on to an answer. A scene that is loaded but switched off counts as absent, and so do its
 * controller, its exit arrow and its doors.
 */
#include "tutorial/finding_objects.h"

#include "battle/ui/result_popup.h"
#include "data/names/scene_names.h"
#include "framework/scene/scene_manager.h"
#include "home/select_hero_scene.h"
#include "home/world_map.h"
#include "progression/heroes/hero_scene.h"
#include "progression/upgrades/upgrade_scene.h"
#include "shop/screen/shop_scene.h"
#include "tutorial/map_scripts.h"

static SceneObject* ShownScene(std::string_view name) {
    SceneObject* root = SSSceneManager::Instance().GetRoot(name);
    return root && root->IsActive() ? root : nullptr;
}

template <class T>
static T* ShownController(std::string_view name) {
    const SceneObject* root = ShownScene(name);
    return root ? root->Get<T>() : nullptr;
}

// The scripts are not tied to a shown scene: the answer is whatever Instance holds, which
// PrologueScript sets in OnWake.
PrologueScript* FindingObjects::FindPrologueScript() { return PrologueScript::Instance.Get(); }
Map1Script* FindingObjects::FindMap1Script() { return Map1Script::Instance.Get(); }
Map2Script* FindingObjects::FindMap2Script() { return Map2Script::Instance.Get(); }

HeroScene* FindingObjects::FindHeroSceneController() {
    return ShownController<HeroScene>(SceneNameConstants::HERO_ROOM);
}
ShopScene* FindingObjects::FindShopSceneController() {
    return ShownController<ShopScene>(SceneNameConstants::SHOP);
}
RewardPopupScene* FindingObjects::FindRewardPopupSceneController() {
    return ShownController<RewardPopupScene>(SceneNameConstants::REWARD_POPUP);
}
UpgradeScene* FindingObjects::FindUpgradeSceneController() {
    return ShownController<UpgradeScene>(SceneNameConstants::UPGRADE);
}
SelectHeroScene* FindingObjects::FindSelectHeroScene() {
    return ShownController<SelectHeroScene>(SceneNameConstants::SELECT_HERO);
}
WorldMapScene* FindingObjects::FindWorldMapScene() {
    return ShownController<WorldMapScene>(SceneNameConstants::WORLD_MAP);
}
SceneObject* FindingObjects::FindTournamentScene() { return ShownScene(SceneNameConstants::TOURNAMENT); }

SceneObject* FindingObjects::FindButtonExit(std::string_view screen) {
    SceneObject* root = ShownScene(screen);
    SceneObject* beam = root ? root->FindByName("beam") : nullptr;
    // The beam is only the way to its parent, whose children are searched next.
    if (!beam) return nullptr;
    // Not any card's or page's own "back".
    const SceneObject& hall = *beam->Parent();
    // Compares direct children and stops at the first match, so a "back" nested deeper is not
    // returned.
    for (int i = 0; i < hall.ChildCount(); ++i)
        if (hall.Child(i).name == "back") return &hall.Child(i);
    return nullptr;
}

SceneObject* FindingObjects::FindDoor(std::string_view button) {
    // While the world map is switched off its doors answer null, even if the buttons exist.
    SceneObject* map = ShownScene(SceneNameConstants::WORLD_MAP);
    return map ? map->FindByName(button) : nullptr;
}
