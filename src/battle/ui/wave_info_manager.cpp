#include "battle/ui/wave_info_manager.h"

#include "battle/flow/game_data.h"
#include "framework/content/resource_paths.h"

REGISTER_COMPONENT(WaveInfoUnit);
REGISTER_COMPONENT(WaveInfoManager);

using GamePlay::GameData;

void WaveInfoUnit::Describe(Type<WaveInfoUnit>& t) {
    t.Base<Component>();
    t.Field("icon", &WaveInfoUnit::icon);
    t.Field("quantity", &WaveInfoUnit::quantity);
}

void WaveInfoUnit::Init(int enemyId, int count) {
    id = enemyId;
    icon->sprite = Sprite::Find(PathUtils::EnemyMiniIcon(id));
    quantity->SetText("x " + std::to_string(count));
    Object().SetActive(true);
}

void WaveInfoManager::Describe(Type<WaveInfoManager>& t) {
    t.Base<Component>();
    t.Field("template", &WaveInfoManager::unitTemplate);
}

WaveInfoManager::Quantities WaveInfoManager::GetEnemyQuanlities(const std::vector<int>& gates) const {
    const GameData& data = GameData::Instance();
    const EnemyWave* wave = data.GetEnemyWave(data.CurrentWave());
    Quantities found;
    for (int id : data.enemyID) {
        int count = 0;
        if (wave)
            for (const EnemySpawnInfo& enemy : wave->listEnemies)
                count += enemy.id == id && std::find(gates.begin(), gates.end(), enemy.gate) != gates.end();
        if (count > 0) found.emplace_back(id, count);
    }
    return found;
}

WaveInfoUnit& WaveInfoManager::GetInfo(size_t index) {
    while (listUnit.size() <= index)
        listUnit.push_back(
            unitTemplate->Object().Instantiate(*unitTemplate->Object().Parent()).Get<WaveInfoUnit>());
    return *listUnit[index];
}

void WaveInfoManager::ShowWaveInfo(const std::vector<int>& gates) {
    for (Ref<WaveInfoUnit>& unit : listUnit) unit->Reset();
    size_t shown = 0;
    for (auto [id, count] : GetEnemyQuanlities(gates)) GetInfo(shown++).Init(id, count);
    Get<Grid>()->Arrange();
}
