// The dangers of the ground: bursting cones, poison and bleeding.
#pragma once
#include "data/data_storage.h"
#include "data/records/units.h"

class EnvironmentDataLoader final : public DataLoader {
  public:
    static inline PinealExplodeData PinealExplodeItem;  // all cones are alike
    void LoadData(TableLoad& load) override;
};
