/*
 * Counts how many enemies of each kind the current wave sends through the given gates, and shows
 * one entry for each kind. Both forms of ShowWaveInfo count with GetEnemyQuantities and hand the
 * pairs of id and number to ShowKinds, which fills copies of the template and lays them out.
 */
#include "battle/ui/wave_info_manager.h"

#include "battle/flow/battle_state.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/widgets/growing_list.h"

REGISTER_COMPONENT(WaveInfoUnit);
REGISTER_COMPONENT(WaveInfoManager);

using GamePlay::BattleState;

void WaveInfoUnit::Describe(Type<WaveInfoUnit>& t) {
    t.Base<Component>();
    t.Field("icon", &WaveInfoUnit::icon);
    t.Field("quantity", &WaveInfoUnit::quantity);
}

void WaveInfoUnit::Init(int enemyId, int count) {
    id = enemyId;
    icon->sprite = Sprite::Find(PathUtils::EnemyMiniIcon(id));
    quantity->SetText("x " + Wording::Number(count));
}

void WaveInfoManager::Describe(Type<WaveInfoManager>& t) {
    t.Base<Component>();
    // `template` is a C++ keyword, so the member cannot bear the name under which it is
    // registered.
    t.Field("template", &WaveInfoManager::unitTemplate);
}

WaveInfoManager::Quantities WaveInfoManager::GetEnemyQuantities(const std::vector<int>& gates) const {
    const BattleState& data = BattleState::Instance();
    const EnemyWave* wave = data.GetEnemyWave(data.CurrentWave());
    Quantities found;
    // The outer loop runs over enemyID, which therefore sets the order of the result; an enemy
    // whose id is not in it is not counted. If id 7 comes twice through gate 1 and once through
    // gate 3, gates {1, 2} give {7, 2}. Without a wave the result is empty.
    for (int id : data.enemyID) {
        int count = 0;
        if (wave)
            for (const EnemySpawnInfo& enemy : wave->listEnemies)
                count += enemy.id == id && std::find(gates.begin(), gates.end(), enemy.gate) != gates.end();
        if (count > 0) found.emplace_back(id, count);
    }
    return found;
}

void WaveInfoManager::ShowWaveInfo(const std::vector<int>& gates) { ShowKinds(GetEnemyQuantities(gates)); }

void WaveInfoManager::ShowWaveInfo(int gate) {
    Quantities kinds = GetEnemyQuantities({gate});
    // Pairs compare by their first member, the id, before the number.
    std::sort(kinds.begin(), kinds.end());
    ShowKinds(kinds);
}

void WaveInfoManager::ShowKinds(const Quantities& kinds) {
    listUnit = Fill<WaveInfoUnit>(Object(), unitTemplate->Object(), kinds,
                                  [](WaveInfoUnit& unit, auto kind) { unit.Init(kind.first, kind.second); });
    // Comes after Fill, so that the grid is arranged with the new entries in it.
    Get<Grid>()->Arrange();
}
