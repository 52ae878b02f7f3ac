/*
 * Lends out enemies by id and takes them back, so that one that was returned serves again before
 * another is copied from the template. TakeEnemy moves an enemy out of poolEnemy, or makes it, and
 * lists it in enemiesOnField; ReturnEnemy goes the other way. Stats come from the rows that
 * ChooseStats has indexed, so it must run before enemies are taken: without a row, ReadEnemyData
 * leaves the stats as they are.
 */
#include "battle/enemies/enemy_spawner.h"

#include <algorithm>

#include "battle/enemies/base_enemy.h"
#include "battle/flow/battle_mode.h"
#include "data/base_data.h"
#include "engine/animation/puppet.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"

REGISTER_COMPONENT(EnemySpawner);

void EnemySpawner::OnWake() {
    instance = this;
    enemiesOnField.reserve(512);
}

void EnemySpawner::ChooseStats() { ChooseStats(BattleMode::Current().EnemyTable()); }

void EnemySpawner::ChooseStats(TableKind table) {
    enemiesData.clear();
    // Should two rows share an id, the first one counts, as try_emplace leaves an existing entry
    // alone.
    for (const BaseEnemyData* row : BaseData::Instance().GetTableRows<BaseEnemyData>(table))
        enemiesData.try_emplace(row->id, row);
}

const BaseEnemyData* EnemySpawner::GetEnemyData(int enemyId) const {
    const auto found = enemiesData.find(enemyId);
    return found == enemiesData.end() ? nullptr : found->second;
}

BaseEnemy* EnemySpawner::TakeEnemy(int id) {
    BaseEnemy* enemy = nullptr;
    // Each pass reads the front entry and then erases it, so entries that no longer lead to an
    // enemy are dropped on the way to the first that does.
    for (auto& idle = poolEnemy[id]; !idle.empty() && !enemy; idle.erase(idle.begin()))
        enemy = idle.front().Get();
    if (enemy)
        enemy->Object().SetActive(true);
    else
        enemy = InstantiateEnemy(id);
    if (!enemy) return nullptr;
    ReadEnemyData(enemy, id);
    enemiesOnField.push_back(enemy);
    return enemy;
}

BaseEnemy* EnemySpawner::TakeEnemy(int id, const EnemySpawnInfo& data) {
    return TakeEnemy(id, data.healthIncrease, data.damageIncrease, data.armorIncrease,
                     data.resistanceIncrease, data.moveSpeedIncrease);
}

BaseEnemy* EnemySpawner::TakeEnemy(int id, float healthIncrease, float damageIncrease, float armorIncrease,
                                   float resistanceIncrease, float moveSpeedIncrease) {
    BaseEnemy* enemy = TakeEnemy(id);
    if (enemy)
        enemy->StrengthenBy(healthIncrease, damageIncrease, armorIncrease, resistanceIncrease,
                            moveSpeedIncrease);
    return enemy;
}

BaseEnemy* EnemySpawner::InstantiateEnemy(int id) {
    BaseEnemy* model = Peek(id);
    if (!model) {
        Log::RepeatedException("EnemySpawner", std::runtime_error("the template " + TemplatePaths::Enemy(id) +
                                                                  " is missing or holds no BaseEnemy"));
        return nullptr;
    }
    return model->Object().Instantiate(Object()).Get<BaseEnemy>();
}

void EnemySpawner::ReadEnemyData(BaseEnemy* enemy, int id) const {
    const BaseEnemyData* row = GetEnemyData(id);
    if (enemy && row) enemy->LoadStats(row);
}

void EnemySpawner::ReturnEnemy(BaseEnemy* enemy) {
    if (!enemy) return;
    const bool wasOut = std::erase(enemiesOnField, Ref<BaseEnemy>(enemy)) > 0;
    enemy->Object().SetActive(false);
    enemy->Object().EndLives();
    auto& idle = poolEnemy[enemy->id];
    // One that was on the field is queued at once; any other only if it is not waiting yet, so
    // returning an enemy twice in a row adds no second entry.
    if (wasOut || std::find(idle.begin(), idle.end(), enemy) == idle.end()) idle.push_back(enemy);
}

void EnemySpawner::PreLoadEnemy(int enemyId) {
    BaseEnemy* model = Peek(enemyId);
    // The stats go into the template itself here, not into a copy.
    ReadEnemyData(model, enemyId);
    if (model) Puppet::Prepare(model->Object());
}

BaseEnemy* EnemySpawner::Peek(int enemyId) const {
    SceneObject* model = FindTemplate(TemplatePaths::Enemy(enemyId));
    return model ? model->Get<BaseEnemy>() : nullptr;
}

void EnemySpawner::KillAllEnemies() {
    // Walks over a copy, because a death may lead to ReturnEnemy, which erases from enemiesOnField
    // and would invalidate the loop.
    const std::vector<Ref<BaseEnemy>> all = enemiesOnField;
    // Each enemy is named as its own attacker: God::TakeDamage, for one, drops a hit that has
    // none.
    for (const Ref<BaseEnemy>& enemy : all)
        if (enemy && !enemy->IsDead())
            enemy->EventGetAttacked(
                {kKnockOutDamage, DamageType::KO, AttackType::DAMAGE_OVER_TIME, enemy.Get(), enemy.Get()});
}
