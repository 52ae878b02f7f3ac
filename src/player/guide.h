// The encyclopedia: the enemies and towers that the player has met. Its entries are those of the tables.
#pragma once
#include "data/item.h"
#include "data/unit_types.h"
#include "player/saved_record.h"
#include "player/table_list.h"

struct UnitItem : BaseItem {
    int unlock = 0;
    UnitItem() = default;
    UnitItem(int id, int unlock, ItemType type) : BaseItem(id, 0, type), unlock(unlock) {}
    bool IsUnlocked() const { return unlock > 0; }
    static void Describe(Type<UnitItem>& t);
};

class Guide final : public SavedRecord<Guide> {
  public:
    Guide();
    static void Describe(Type<Guide>& t);
    void InitData() override;
    void InsertData(const Guide& loaded) override;
    void RefreshData() override;

    TableList<UnitItem> Enemies;       // by their ids
    OrderedMap<int, UnitItem> Towers;  // by ConfigStatics::GetTowerIdUnlock

    bool IsEnemyUnlocked(int id) const;
    bool CheckUnlockTower(int towerType, int towerId) const;
    // The caller has them saved.
    void UnlockAllEnemy();
    void UnlockAllTower();
    // Those of every map that was won, and of the first.
    void UnlockMetEnemies();

  private:
    void UnlockFirst();
};
