/*
 * Opens the tower ring for a build point when the point is tapped, gives the point its drawing
 * depth once from its height on the map, and shows or hides its picture.
 */
#include "battle/ui/tower_point_controller.h"

#include "battle/ui/tower_option.h"
#include "battle/ui/ui_manager.h"
#include "engine/draw/draw.h"

REGISTER_COMPONENT(TowerPointController);

void TowerPointController::Describe(Type<TowerPointController>& t) {
    t.Base<Component>();
    t.Field("defaultRallyPoint", &TowerPointController::defaultRallyPoint);
    t.Field("chosen", &TowerPointController::chosen);
}

void TowerPointController::OnWake() {
    myRenderer = Object().GetInChildren<SpriteRenderer>();
    Object().SetDepth(Object().WorldPosition().y / 10);
}

void TowerPointController::OnPressed() {
    TowerOption* ring = TowerOption::Instance();
    if (!ring || !UIManager::Instance()) return;
    // The ring's Open takes no point, so this must be set before the manager opens it.
    ring->openPoint = this;
    UIManager::Instance()->TryOpenUI(ring);
}

void TowerPointController::SetVisible(bool visible) {
    if (myRenderer) myRenderer->Object().SetActive(visible);
}
