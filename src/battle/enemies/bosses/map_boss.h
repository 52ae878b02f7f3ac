// Bosses who belong to a map and come with no wave: how they are put there, and how their successors enter.
#pragma once
#include "engine/scene/object.h"

class BaseEnemy;
class Lane;

// Brings the boss of its map once: some time after the battle has begun, or earlier when a scene asks.
class SpawnBossInMap final : public Component {
  public:
    static void Describe(Type<SpawnBossInMap>& t);
    Ref<BaseEnemy> boss;  // his template
    float timeDelay = 0;

    void SpawnEnemy();
    bool IsBossSpawned() const { return static_cast<bool>(_boss); }

    void OnStart() override;
    void OnDisable() override { _boss = nullptr; }

  private:
    Routine WaitForBattle();
    Ref<SceneObject> _boss;
};

namespace MapBoss {

// He has given up without being killed: the battle no longer waits for him.
void Withdraw(const BaseEnemy& boss);
// The battle cannot be won until that one has entered.
void Announce(int enemyId);
// The announced one comes out of the pool and walks that lane; none when the pool has no such enemy.
BaseEnemy* Enter(int enemyId, const Lane& lane);

}  // namespace MapBoss
