// What can be built on an empty plot, and everything that the player orders on one.
#pragma once
#include "battle/towers/base_tower.h"

class TowerManager : public Component {
  public:
    static void Describe(Type<TowerManager>& t);
    static TowerManager* Instance() { return instance.Get(); }

    std::vector<Ref<BaseTower>> basicTower;  // templates, by TowerType
    // While a map builds what it gives: that is no deed of the player, and no rule or quest counts it.
    static inline bool isMapBuilding = false;

    // Each does nothing, and answers false, when the plot does not allow it, the map forbids it or the gold
    // does not reach. Whoever listens to EventManager learns of it, and the gold is charged there.
    bool Build(TowerPointController& point, int type);
    bool Upgrade(TowerPointController& point, int next);  // the place among the tower's next ones
    bool UpgradeSkill(TowerPointController& point, int index);
    bool SellTower(TowerPointController& point);

    void OnWake() override;

  private:
    static inline Ref<TowerManager> instance;
};
