// The towers that can be built on an empty plot.
#pragma once
#include "battle/towers/base_tower.h"

class TowerManager : public Component {
  public:
    static void Describe(Type<TowerManager>& t);
    static TowerManager* Instance() { return instance.Get(); }

    std::vector<Ref<BaseTower>> basicTower;  // templates, by TowerType
    void OnWake() override;

  private:
    static inline Ref<TowerManager> instance;
};
