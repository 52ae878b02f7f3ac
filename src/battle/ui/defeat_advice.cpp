/*
 * Tests the possible reasons of a defeat in a fixed order and returns the first that applies:
 * unspent gold, unasked help, too few mages, too few archers, then what is left. The helpers read
 * the battle's own tally, its plots and its rules on towers, so these must still exist when the
 * advice is sought.
 */
#include "battle/ui/defeat_advice.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/battle_tally.h"
#include "battle/towers/base_tower.h"
#include "battle/towers/tower_manager.h"
#include "battle/ui/challenge_rules.h"
#include "battle/ui/tower_point_controller.h"
#include "data/names/tags_layers.h"
#include "data/records/units.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "player/base_user.h"

// That part of his towers, or more.
static bool HasTowerShare(float part, std::initializer_list<TowerType> types) {
    const BattleTally& tally = BattleTally::Instance();
    int standing = 0;
    for (TowerType type : types) standing += tally.CountStanding(type);
    // The test for standing towers matters on an empty field, where 0 >= 0 would pass as a
    // sufficient share. With ten towers in the tally and a part of 0.5, five are enough and four
    // are not.
    return standing > 0 && static_cast<float>(standing) >= part * static_cast<float>(tally.towers.size());
}

static bool CanBuild(const BaseTower& model) {
    return GamePlay::BattleState::Instance().CheckTowerUnlock(model.id, model.level, model.branch) &&
           IsAllowedByChallenge(static_cast<size_t>(model.id), 1);
}
// The type serves as index, so basicTower has to be in the order of TowerType.
static bool CanBuild(TowerType type) {
    return CanBuild(*TowerManager::Instance()->basicTower[static_cast<size_t>(type)]);
}

// Of all that he could still build or raise.
static int LowestPrice() {
    // Stays at the largest int if nothing can be built, which no usual sum of gold reaches. An
    // empty plot offers the basic towers, an occupied one the next levels of its tower: 70 for a
    // new one and 110 for a raise give 70.
    int lowest = std::numeric_limits<int>::max();
    for (const SceneObject* plot : World::Instance().FindTagged(TagConstants::TOWER_POINT)) {
        const BaseTower* tower = plot->Get<TowerPointController>()->myTower.Get();
        for (const auto& next : tower ? tower->nextLevelTower : TowerManager::Instance()->basicTower)
            if (CanBuild(*next)) lowest = std::min(lowest, next->cost);
    }
    return lowest;
}

static bool HasGodToAsk() {
    constexpr int kGods = 5;
    // Where power items are locked, or PowerUp already counts some, this advice is not given.
    if (BattleMode::Current().powerItems == BattleMode::PowerItems::Locked ||
        BattleTally::Instance().PowerUp > 0)
        return false;
    for (int god = 0; god < kGods; ++god)
        if (const PowerItem* item = BaseUser::Instance().ProgressData.GetPower(god);
            item && item->quantity > 0)
            return true;
    return false;
}

DefeatAdvice FindDefeatAdvice(int guest, bool canGrow) {
    using enum DefeatAdvice;
    if (BattleTally::Instance().IdleGold() >= LowestPrice()) return gold;
    // Their help turns more battles than other towers would.
    if (HasGodToAsk()) return god;
    const SceneObject* model = FindTemplate(TemplatePaths::Enemy(guest));
    const BaseEnemy* enemy = model ? model->Get<BaseEnemy>() : nullptr;
    const BaseEnemyData* row = EnemySpawner::Instance()->GetEnemyData(guest);
    // Also guards the lines below, which use the enemy without asking again. With armor 10, a
    // resistance of 31 ends here and one of 30 goes on.
    if (!enemy || !row || enemy->IsBoss() || row->resistance > row->armor + 20) return page;
    // A third of mages is worth its gold on every map; more archers only help against who flies.
    if (CanBuild(TowerType::Mage) && !HasTowerShare(1 / 3.0f, {TowerType::Mage})) return mage;
    // Mages count towards this half, as both types are passed: two archers and three mages among
    // ten towers are enough.
    if (enemy->IsType(UnitType::FLY) && CanBuild(TowerType::Archer) &&
        !HasTowerShare(0.5f, {TowerType::Archer, TowerType::Mage}))
        return archer;
    return canGrow ? grow : page;
}
