// The pool of enemies. Whoever is dead or through the gate rests here until the next one of its kind is
// needed.
#pragma once
#include <map>
#include <vector>

#include "data/map_table.h"
#include "data/records/units.h"
#include "data/table_kind.h"
#include "engine/scene/object.h"

class BaseEnemy;

class EnemySpawner : public Component {
  public:
    static EnemySpawner* Instance() { return instance.Get(); }

    std::vector<Ref<BaseEnemy>> enemiesOnField;  // on the field, in the order in which they came

    // The table of the chosen mode and difficulty gives the enemies their stats.
    void ChooseStats();
    void ChooseStats(TableKind table);
    const BaseEnemyData* GetEnemyData(int enemyId) const;

    // Active and with fresh stats; the caller places it and starts it on its lane. None, with a line in the
    // log, when there is no such template.
    BaseEnemy* TakeEnemy(int id);
    BaseEnemy* TakeEnemy(int id, const EnemySpawnInfo& data);
    BaseEnemy* TakeEnemy(int id, float healthIncrease, float damageIncrease, float armorIncrease,
                         float resistanceIncrease, float moveSpeedIncrease);
    void ReadEnemyData(BaseEnemy* enemy, int id) const;
    // Also takes one that was made elsewhere; none waits twice.
    void ReturnEnemy(BaseEnemy* enemy);
    void PreLoadEnemy(int enemyId);
    // Its template.
    BaseEnemy* Peek(int enemyId) const;
    // Kills all that are on the field.
    void KillAllEnemies();

    void OnWake() override;

  private:
    BaseEnemy* InstantiateEnemy(int id);

    static inline Ref<EnemySpawner> instance;
    std::map<int, std::vector<Ref<BaseEnemy>>> poolEnemy;  // by id
    std::map<int, const BaseEnemyData*> enemiesData;       // by id
};
