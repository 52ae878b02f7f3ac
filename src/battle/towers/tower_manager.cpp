/*
 * Carries out the player's orders on a plot: building, moving on to a next tower, buying a skill
 * level and selling. Each order first checks whether it is allowed, then lets the tower do the
 * work, and reports to EventManager last. The gold is only compared here, so an order that sends
 * no event is not paid for.
 */
#include "battle/towers/tower_manager.h"

#include "battle/effects/skill_kit.h"
#include "battle/flow/battle_state.h"
#include "data/names/pool_ids.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_manager.h"

REGISTER_COMPONENT(TowerManager);

void TowerManager::Describe(Type<TowerManager>& t) {
    t.Base<Component>();
    t.Field("basicTower", &TowerManager::basicTower);
}

void TowerManager::OnWake() {
    instance = this;
    for (size_t i = 0; i < basicTower.size(); ++i)
        if (basicTower[i]) basicTower[i]->SetMyName(LocalizeUtils::GetTowerName(i, 0));
}

// A cost equal to the gold is enough: 100 gold buys a tower for 100. An empty template is refused
// before its cost is read.
static bool CanBuy(const BaseTower* model) {
    const GamePlay::BattleState& data = GamePlay::BattleState::Instance();
    return model && model->cost <= data.Gold() &&
           data.CheckTowerUnlock(model->id, model->level, model->branch);
}

bool TowerManager::Build(TowerPointController& point, int type) {
    // A negative type turns into a huge index, so the one size check refuses it too.
    const auto index = static_cast<size_t>(type);
    if (point.myTower || index >= basicTower.size() || !CanBuy(basicTower[index].Get())) return false;
    const BaseTower& model = *basicTower[index];
    BaseTower* tower = TowerSpawner::Instance()->TakeTower(model.id, model.level, model.branch);
    if (!tower) return false;
    tower->SetPosition(point.Object().WorldPosition());
    tower->InitTower(&point);
    point.myTower = tower;
    point.SetVisible(false);
    EventManager::OnNewTowerBuilt(tower);
    return true;
}

bool TowerManager::Upgrade(TowerPointController& point, int next) {
    const Ref<BaseTower> tower = point.myTower;
    const auto index = static_cast<size_t>(next);
    if (!tower || index >= tower->nextLevelTower.size() || !CanBuy(tower->nextLevelTower[index].Get()))
        return false;
    tower->UpgradeTo(next);
    // UpgradeTo has to put the successor on the plot; if the old tower or none stands there
    // afterwards, the order failed and no event is sent.
    if (!point.myTower || point.myTower == tower) return false;
    EventManager::OnTowerUpgraded(tower.Get(), point.myTower.Get());
    EventManager::OnNewTowerBuilt(point.myTower.Get());
    return true;
}

bool TowerManager::UpgradeSkill(TowerPointController& point, int index) {
    const Ref<BaseTower> tower = point.myTower;
    if (!tower || index < 0 || index >= static_cast<int>(tower->mySkills.size())) return false;
    const SkillState& skill = tower->mySkills[static_cast<size_t>(index)];
    // A locked skill is at -1 and asks for the price of level 0; at level 2 nothing is left to
    // buy.
    if (!skill.skill || skill.level >= TowerSkillTable::MaxLevel - 1 ||
        skill.skill->GetPrice(skill.level + 1) > GamePlay::BattleState::Instance().Gold())
        return false;
    tower->UpgradeTowerSkill(index);
    EventManager::OnTowerSkillUpgraded(tower.Get(), skill.skill, skill.level);
    return true;
}

bool TowerManager::SellTower(TowerPointController& point) {
    const Ref<BaseTower> tower = point.myTower;
    if (!tower || tower->unsellable) return false;
    SkillKit::Show(EffectIdConstants::BUILD_TOWER, tower->Position());
    tower->SellTower();
    EventManager::OnTowerSold(tower.Get());
    point.myTower = nullptr;
    point.isGiven = false;
    point.SetVisible(true);
    return true;
}
