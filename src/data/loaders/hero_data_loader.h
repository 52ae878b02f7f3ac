// The heroes, a folder of tables for each, and what the hero room asks for them and for their levels.
#pragma once
#include "data/data_storage.h"
#include "data/records/heroes.h"

// The numbers of somebody whom a hero calls.
struct CalledUnitData final : BaseUnitData {
    float move_speed_fast = 0, exp_up_level = 0, time_revive = 0;
    float time_cooldown_regen_rate = 0, detect_range = 0;
    static void Describe(Type<CalledUnitData>& t);
};

class HeroDataLoader final : public DataLoader {
  public:
    static inline CalledUnitData AldrychSkeleton;  // what the necromancer raises
    void LoadData(TableLoad& load) override;

  private:
    static void ReadHeroLocalData(TableLoad& load);
    static void ReadHeroRoomLocalData(TableLoad& load);
};
