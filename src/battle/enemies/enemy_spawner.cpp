#include "battle/enemies/enemy_spawner.h"

#include <algorithm>

#include "battle/enemies/base_enemy.h"
#include "battle/flow/start_game_data.h"
#include "engine/animation/puppet.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"

REGISTER_COMPONENT(EnemySpawner);

void EnemySpawner::OnWake() {
    instance = this;
    const int enemies = BaseData::Instance().configGuide.MaxNumberEnemy;
    poolEnemy.assign(static_cast<size_t>(enemies == 0 ? 51 : enemies + 1), {});
    poolEnemyActive.reserve(512);
}

void EnemySpawner::SetEnemyType() {
    if (StartGameData::selectedMode == GameMode::TOURNAMENT)
        dataType = LocalDataType::EnemyTournament;
    else if (StartGameData::selectedMode == GameMode::TRIALOFGODS)
        dataType = LocalDataType::EnemyGod;
    else if (StartGameData::selectedDifficulty == DifficultyType::NORMAL)
        dataType = LocalDataType::EnemyNormal;
    else if (StartGameData::selectedDifficulty == DifficultyType::NIGHTMARE)
        dataType = LocalDataType::EnemyHard;
    else if (StartGameData::selectedDifficulty == DifficultyType::HELL)
        dataType = LocalDataType::EnemyChallenge;
    enemiesData.clear();
    for (const BaseEnemyData* row : BaseData::Instance().GetAllLocalData<BaseEnemyData>(dataType)) {
        if (row->id < 0) continue;
        const auto id = static_cast<size_t>(row->id);
        if (id >= enemiesData.size()) enemiesData.resize(id + 1);
        if (!enemiesData[id]) enemiesData[id] = row;
    }
}

const BaseEnemyData* EnemySpawner::GetEnemyData(int enemyId) const {
    return enemyId >= 0 && enemyId < static_cast<int>(enemiesData.size())
               ? enemiesData[static_cast<size_t>(enemyId)]
               : nullptr;
}

BaseEnemy* EnemySpawner::GetEnemy(int id) {
    BaseEnemy* enemy = nullptr;
    if (id >= 0 && id < static_cast<int>(poolEnemy.size())) {
        auto& idle = poolEnemy[static_cast<size_t>(id)];
        while (!idle.empty() && !enemy) {
            enemy = idle.front().Get();
            idle.pop_front();
        }
    }
    if (enemy)
        enemy->Object().SetActive(true);
    else
        enemy = InstantiateEnemy(id);
    if (!enemy) return nullptr;
    ReadEnemyData(enemy, id);
    poolEnemyActive.push_back(enemy);
    return enemy;
}

BaseEnemy* EnemySpawner::GetEnemy(int id, const EnemySpawnInfo& data) {
    return GetEnemy(id, data.healthIncrease, data.damageIncrease, data.armorIncrease, data.resistanceIncrease,
                    data.moveSpeedIncrease);
}

BaseEnemy* EnemySpawner::GetEnemy(int id, float healthIncrease, float damageIncrease, float armorIncrease,
                                  float resistanceIncrease, float moveSpeedIncrease) {
    BaseEnemy* enemy = GetEnemy(id);
    if (enemy)
        enemy->SetUpgradeData(healthIncrease, damageIncrease, armorIncrease, resistanceIncrease,
                              moveSpeedIncrease);
    return enemy;
}

BaseEnemy* EnemySpawner::InstantiateEnemy(int id) {
    BaseEnemy* model = Peek(id);
    if (!model) {
        Log::ExceptionOnce("EnemySpawner", std::runtime_error("the template " + PrefabPathUtils::Enemy(id) +
                                                              " is missing or holds no BaseEnemy"));
        return nullptr;
    }
    return model->Object().Instantiate(Object()).Get<BaseEnemy>();
}

void EnemySpawner::ReadEnemyData(BaseEnemy* enemy, int id) const {
    const BaseEnemyData* row = GetEnemyData(id);
    if (enemy && row) enemy->SetData(row);
}

void EnemySpawner::PushEnemy(BaseEnemy* enemy) {
    if (!enemy) return;
    auto place = std::find(poolEnemyActive.begin(), poolEnemyActive.end(), enemy);
    if (place == poolEnemyActive.end()) return;
    poolEnemyActive.erase(place);
    enemy->Object().SetActive(false);
    enemy->Object().EndLives();
    if (enemy->id >= 0 && enemy->id < static_cast<int>(poolEnemy.size()))
        poolEnemy[static_cast<size_t>(enemy->id)].push_back(enemy);
}

void EnemySpawner::PreLoadEnemy(int enemyId) {
    BaseEnemy* model = Peek(enemyId);
    ReadEnemyData(model, enemyId);
    if (model) Puppet::Prepare(model->Object());
}

BaseEnemy* EnemySpawner::Peek(int enemyId) const {
    SceneObject* model = FindTemplate(PrefabPathUtils::Enemy(enemyId));
    return model ? model->Get<BaseEnemy>() : nullptr;
}

void EnemySpawner::PushAllEnemyActive() {
    const std::vector<Ref<BaseEnemy>> all = poolEnemyActive;
    for (const Ref<BaseEnemy>& enemy : all)
        if (enemy && !enemy->IsDead())
            enemy->EventGetAttacked(
                {kKnockOutDamage, DamageType::KO, AttackType::DAMAGE_OVER_TIME, enemy.Get(), enemy.Get()});
}
