#include "battle/ui/tower_point_controller.h"

#include "battle/towers/base_tower.h"

REGISTER_COMPONENT(TowerPointController);

void TowerPointController::Describe(Type<TowerPointController>& t) {
    t.Base<Component>();
    t.Field("defaultPos", &TowerPointController::defaultPos);
}

void TowerPointController::OnPressed() { WhenPressed(this); }
