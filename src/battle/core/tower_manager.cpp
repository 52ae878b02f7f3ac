/*
 * Gives every tower template its localized name on waking; its index goes into the text key, so
 * slot 2 reads tower/tower_name_2_0. Empty slots are skipped.
 */
#include "battle/core/tower_manager.h"

#include "data/text/localize_utils.h"

REGISTER_COMPONENT(TowerManager);

void TowerManager::Describe(Type<TowerManager>& t) {
    t.Base<Component>();
    t.Field("basicTower", &TowerManager::basicTower);
}

void TowerManager::OnWake() {
    instance = this;
    for (size_t i = 0; i < basicTower.size(); ++i)
        if (basicTower[i])
            basicTower[i]->SetMyName(LocalizeUtils::GetText("tower/tower_name_" + std::to_string(i) + "_0"));
}
