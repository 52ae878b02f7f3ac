#include "battle/ui/defeat_advice.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/battle_tally.h"
#include "battle/towers/base_tower.h"
#include "battle/towers/tower_manager.h"
#include "data/records/units.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "player/base_user.h"

// That part of his towers, or more.
static bool HasTowerShare(float part, std::initializer_list<TowerType> types) {
    const BattleTally& tally = BattleTally::Instance();
    int standing = 0;
    for (TowerType type : types) standing += tally.CountStanding(type);
    return standing > 0 && static_cast<float>(standing) >= part * static_cast<float>(tally.towers.size());
}

static bool CanBuild(TowerType type) {
    return GamePlay::BattleState::Instance().CheckTowerUnlock(static_cast<int>(type), 0, 0);
}

static bool HasGodToAsk() {
    constexpr int kGods = 5;
    if (BattleMode::Current().powerItems != BattleMode::PowerItems::Counted ||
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
    if (BattleTally::Instance().IdleGold() >= TowerManager::Instance()->basicTower[0]->cost) return gold;
    const SceneObject* model = FindTemplate(TemplatePaths::Enemy(guest));
    const BaseEnemy* enemy = model ? model->Get<BaseEnemy>() : nullptr;
    const BaseEnemyData* row = EnemySpawner::Instance()->GetEnemyData(guest);
    if (!enemy || !row || enemy->IsBoss() || row->resistance > row->armor + 20) return page;
    // A third of mages is worth its gold on every map; more archers only help against who flies.
    if (CanBuild(TowerType::Mage) && !HasTowerShare(1 / 3.0f, {TowerType::Mage})) return mage;
    if (enemy->IsType(UnitType::FLY) && !HasTowerShare(0.5f, {TowerType::Archer, TowerType::Mage}))
        return archer;
    if (HasGodToAsk()) return god;
    return canGrow ? grow : page;
}
