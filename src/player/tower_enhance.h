// How far each tower was enhanced with hammers, and which bonus each kind of tower has earned with that.
#pragma once
#include "data/unit_types.h"
#include "player/saved_record.h"

struct TowerEnhanceLevel {
    int levelEnhance = 0;
    void RaiseEnhanceLevel(int level) { levelEnhance = std::max(levelEnhance, level); }
    static void Describe(Type<TowerEnhanceLevel>& t);

    // ---- nobody calls these at present ----
    int LevelEnhance() const { return levelEnhance; }
};
struct TowerMastery {
    int indexMaster = 0;
    int IndexMaster() const { return indexMaster; }
    void RaiseTo(int index) { indexMaster = std::max(indexMaster, index); }
    static void Describe(Type<TowerMastery>& t);
};

class UserTowerEnhanceData final : public SavedRecord<UserTowerEnhanceData> {
  public:
    UserTowerEnhanceData();
    static void Describe(Type<UserTowerEnhanceData>& t);
    void ClearData() override;

    // Makes the entry when there is none; the caller has it saved.
    TowerEnhanceLevel& EnhanceLevelOf(TowerType type, int levelTower);
    int GetLevelEnhance(TowerType type, int levelTower) const;
    OrderedMap<TowerType, TowerMastery> MasteryByTower;

  private:
    OrderedMap<std::string, TowerEnhanceLevel> _dicDataTowerEnhance;  // by "type-level"
};
