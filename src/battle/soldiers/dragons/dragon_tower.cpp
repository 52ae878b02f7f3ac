#include "battle/soldiers/dragons/dragon_tower.h"

#include "battle/effects/skill_kit.h"

REGISTER_COMPONENT(DragonTower);

Soldier* DragonTower::TakeTroop(int troopId) { return SoldierSpawner::Instance()->TakeDragon(troopId); }

// Unlike a soldier's, a dragon's training only begins when the last one has left the field.
void DragonTower::ReplaceTroop() { BeginTraining(); }

void DragonTower::OnUpgradeTroopFrom(const std::vector<Ref<Soldier>>& troops) {
    TroopTower::OnUpgradeTroopFrom(troops);
    const auto& dragons = trainModule().Troops();
    for (size_t i = 0; i < std::min(dragons.size(), troops.size()); ++i) {
        dragons[i]->ReturnToRallyPoint();  // it has no fight to take over, and looks around by itself
        SkillKit::Show(EffectIdConstants::BUILD_TOWER, dragons[i]->Position());
    }
}
