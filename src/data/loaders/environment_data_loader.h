// The dangers of the ground: bursting plants, poison and bleeding.
#pragma once
#include "data/data_storage.h"
#include "data/records/units.h"

class EnvironmentDataLoader final : public DataLoader {
  public:
    static inline BurstingPlantData burstingPlantData;  // all plants are alike
    void LoadData(TableLoad& load) override;
};
