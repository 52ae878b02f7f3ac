// The heroes, a folder of tables for each, and what the hero room asks for them and for their levels.
#pragma once
#include "data/data_storage.h"
#include "data/records/heroes.h"

// The numbers of somebody whom a hero calls: one row like a hero's own.
using HeroData = BaseHeroData;

class HeroDataLoader final : public DataLoader {
  public:
    static inline HeroData AldrychSkeleton;  // what the necromancer raises
    void LoadData(TableLoad& load) override;

  private:
    static void ReadHeroLocalData(TableLoad& load);
    static void ReadHeroRoomLocalData(TableLoad& load);
};
