// The earth dragon poisons the road, and hardens itself and its friends with every shot.
#pragma once
#include "battle/soldiers/dragons/dragon_skill.h"
#include "battle/soldiers/dragons/dragon_soldier.h"
#include "battle/visuals/vfx_spawner.h"

class EarthDragonSoldier final : public GrownDragon {
  protected:
    bool StartSkill() override;
    void OnCastBegin(float seconds) override;
    void MoveToRallyPoint() override;

  private:
    std::vector<Vec2> _pathsSkill1;  // of its flight beside the road
};

// The trail: a cloud runs along the road and leaves pools, which poison whoever is in them.
class EarthDragonSkill0 final : public DragonSkill {
  public:
    static void Describe(Type<EarthDragonSkill0>& t);
    VfxData impactSkill0;  // the cloud
    float moveImpactDuration = 0;
    float timeDelaySpawnPoison = 0, intervalSpawnPoison = 0;
    std::vector<Vec2> pathSkillInTrialOfGods;  // from the target, where a battle has no road

    // Chooses the piece of road, and makes `beside` the dragon's way along it.
    void ChooseRoad(std::vector<Vec2>& beside);
    Vec2 FirstRoadPoint() const { return _listPaths.front(); }
    void PlaySkill() override;
    void StopSkill() override;

  private:
    void SpawnImpactDetect();
    void HandleInPoisonArea(BaseUnit* unit);
    void HandleOutPoisonArea(BaseUnit* unit);

    std::vector<Vec2> _listPaths;
    LifeRef<SceneObject> _impact;
    // As they were at the cast: the pools outlast a dragon that is sold, and serves another tower.
    struct {
        float damage = 0, ofResistance = 0, slower = 0;
        LifeRef<BaseUnit> dragon;
    } poison;
};

// Each shot heals and hardens all friends around the dragon, and the dragon itself.
class EarthDragonSkill1 final : public SoldierSkill {
  public:
    void StartListening() override;
    void StopListeningToSignals() override;

  private:
    void HandleTriggerBuffHp(const Hit& hit);
    void Buff(BaseUnit* unit);
};

// Its shots poison.
class EarthDragonSkillPassive final : public DragonPassiveSkill {
  protected:
    void Afflict(BaseUnit* unit) override;
};

// ---- nobody uses these names at present ----
using EarthDragonSkill0Data = TowerSkillTable;
using EarthDragonSkill1Data = TowerSkillTable;
using EarthDragonSkillPassiveData = TowerSkillTable;
