// For whoever balances the game: what every kind of unit has dealt and taken in this battle. The key A shows
// it in builds that allow it (see BuildSettings::IsShowAnalyticsPopup).
#pragma once
#include <map>

#include "battle/units/base_unit.h"
#include "data/item_type.h"
#include "framework/scene/scene_controller.h"

class BaseEnemy;
class Soldier;

struct AnalyticsUnitData {
    float TotalDamage = 0;    // that it dealt, before armour
    float InflictedLoss = 0;  // that it took from others
    float LostHealth = 0;     // that it lost
    const ::Sprite* Sprite = nullptr;
    int Id = 0;
    std::string Name;
    ::ItemType ItemType = ::ItemType::None;
};

class DamageStatistics final : public Referable {
  public:
    static DamageStatistics& Instance() { return World::Instance().Service<DamageStatistics>(); }
    // A battle begins.
    void StartStage();
    std::vector<AnalyticsUnitData> GetListData() const;

  private:
    AnalyticsUnitData& GetOrCreateData(const BaseUnit& unit);
    void Watch(BaseUnit* unit);
    void WatchEnemy(BaseEnemy* enemy);
    void WatchSoldier(Soldier* soldier);
    void AddTakeDamageAttack(const Hit& hit);
    void HandleDealDamage(const Hit& hit);
    std::map<std::string, AnalyticsUnitData> analyticsUnit;
};

class DamageStatisticsItemUI : public Component {
  public:
    static void Describe(Type<DamageStatisticsItemUI>& t);
    Ref<Label> nameLb, damageLb, dealHealthLb, takeHealthLb;
    Ref<Image> spriteImg, fillImg, dealtHealthBar, takenHealthBar;
    // Bars are full at the highest of their column.
    void SetData(const AnalyticsUnitData& data, const AnalyticsUnitData& highest);
};

class AnalyticsGameScene : public SSController {
  public:
    static void Describe(Type<AnalyticsGameScene>& t);
    Ref<RecycledList> scroller;
    void OnShow() override;
    void OnDisable() override;
    void OnClickBtnOnlyHero() { Show(ItemType::Hero); }
    void OnClickBtnOnlyTower() { Show(ItemType::Tower); }
    void OnClickBtnOnlyEnemy() { Show(ItemType::Enemy); }

  private:
    void Show(ItemType type);  // all for None
    std::vector<AnalyticsUnitData> list;
    AnalyticsUnitData highest;
    float timeScale = 1;
};
