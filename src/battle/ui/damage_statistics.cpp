/*
 * Adds up, for each name of unit, the damage it dealt, the health it took and the health it lost,
 * and lists the sums with bars. The spawn events lead to Watch, which listens to the hits a unit
 * receives; such a hit in turn makes the attacker's own OnDealDamage heard. Both handlers write
 * into one map, found by name and type. The scene works on a filtered, sorted copy of it and hands
 * each row the highest value of each column to measure its bars by.
 */
#include "battle/ui/damage_statistics.h"

#include <algorithm>

#include "battle/enemies/base_enemy.h"
#include "battle/soldiers/soldier.h"
#include "data/build_settings.h"
#include "data/text/wording.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"

REGISTER_COMPONENT(DamageStatisticsItemUI);
REGISTER_COMPONENT(AnalyticsGameScene);

// The sums are cleared before the setting is asked, so an old battle's numbers go even where
// nothing new is watched.
void DamageStatistics::StartStage() {
    analyticsUnit.clear();
    if (!BuildSettings::Instance().IsShowAnalyticsPopup) return;
    EventManager::NewEnemySpawned += {this, &DamageStatistics::WatchEnemy};
    EventManager::NewHeroSpawned += {this, &DamageStatistics::Watch};
    // Removing first leaves one subscription, however often a battle starts.
    EventManager::SoldierObjectCreated -= {this, &DamageStatistics::WatchSoldier};
    EventManager::SoldierObjectCreated += {this, &DamageStatistics::WatchSoldier};
}

void DamageStatistics::WatchEnemy(BaseEnemy* enemy) { Watch(enemy); }
void DamageStatistics::WatchSoldier(Soldier* soldier) { Watch(soldier); }

// A unit announced twice must still be heard once, or its hits would be added twice; hence the
// removal before the addition.
void DamageStatistics::Watch(BaseUnit* unit) {
    if (!unit) return;
    unit->OnTakeDamage -= {this, &DamageStatistics::AddTakeDamageAttack};
    unit->OnTakeDamage += {this, &DamageStatistics::AddTakeDamageAttack};
}

// Counts the blow as struck. If 50 strike and 30 of health are lost, TotalDamage grows by 50 here,
// and HandleDealDamage later adds 30 to the attacker's InflictedLoss and 30 to the target's
// LostHealth.
void DamageStatistics::AddTakeDamageAttack(const Hit& hit) {
    if (!hit.attacker || hit.damage <= 0) return;
    GetOrCreateData(*hit.attacker).TotalDamage += hit.damage;
    // Told next, with the health that was really lost.
    hit.attacker->OnDealDamage -= {this, &DamageStatistics::HandleDealDamage};
    // StartStage hears of enemies, heroes and soldiers; an attacker of another kind, such as a
    // tower, is picked up here at his first counted hit.
    hit.attacker->OnDealDamage += {this, &DamageStatistics::HandleDealDamage};
}

void DamageStatistics::HandleDealDamage(const Hit& hit) {
    if (hit.damage <= 0 || !hit.target) return;
    if (hit.attacker) GetOrCreateData(*hit.attacker).InflictedLoss += hit.damage;
    GetOrCreateData(*hit.target).LostHealth += hit.damage;
}

// Whatever is neither an enemy nor a hero counts as a tower, soldiers included.
static ItemType KindOf(const BaseUnit& unit) {
    if (dynamic_cast<const BaseEnemy*>(&unit)) return ItemType::Enemy;
    return unit.IsType(UnitType::HERO) ? ItemType::Hero : ItemType::Tower;
}

// Units that share name and type share one entry, whose picture and id come from the first of
// them. The reference holds until StartStage clears the map, since a std::map does not move its
// entries when others are added.
AnalyticsUnitData& DamageStatistics::GetOrCreateData(const BaseUnit& unit) {
    const std::string name = unit.MyName() + "_" + std::string(unit.GetType().name);
    auto [entry, isNew] = analyticsUnit.try_emplace(name);
    // The values follow the order of the fields in AnalyticsUnitData; a change of order there has
    // to be made here too.
    if (isNew) entry->second = {0, 0, 0, unit.myAvatar, unit.id, name, KindOf(unit)};
    return entry->second;
}

// A copy in the order of the keys, which later hits do not change.
std::vector<AnalyticsUnitData> DamageStatistics::GetListData() const {
    std::vector<AnalyticsUnitData> list;
    for (const auto& [name, data] : analyticsUnit) list.push_back(data);
    return list;
}

void DamageStatisticsItemUI::Describe(Type<DamageStatisticsItemUI>& t) {
    t.Base<Component>();
    t.Field("nameLb", &DamageStatisticsItemUI::nameLb);
    t.Field("damageLb", &DamageStatisticsItemUI::damageLb);
    t.Field("dealHealthLb", &DamageStatisticsItemUI::dealHealthLb);
    t.Field("takeHealthLb", &DamageStatisticsItemUI::takeHealthLb);
    t.Field("spriteImg", &DamageStatisticsItemUI::spriteImg);
    t.Field("fillImg", &DamageStatisticsItemUI::fillImg);
    t.Field("dealtHealthBar", &DamageStatisticsItemUI::dealtHealthBar);
    t.Field("takenHealthBar", &DamageStatisticsItemUI::takenHealthBar);
}

void DamageStatisticsItemUI::SetData(const AnalyticsUnitData& data, const AnalyticsUnitData& highest) {
    auto show = [](Label& label, Image& bar, float value, float most) {
        label.SetText(Wording::Number(std::round(value)));
        // 150 under a highest of 600 fills a quarter; a column of nothing but zeros stays empty
        // instead of dividing by 0.
        bar.fill = most > 0 ? value / most : 0;
    };
    nameLb->SetText(data.Name);
    spriteImg->sprite = data.Sprite;
    // Set both ways, because the cell may have shown a unit without a picture before.
    spriteImg->Object().SetActive(data.Sprite != nullptr);
    show(*damageLb, *fillImg, data.TotalDamage, highest.TotalDamage);
    show(*dealHealthLb, *dealtHealthBar, data.InflictedLoss, highest.InflictedLoss);
    show(*takeHealthLb, *takenHealthBar, data.LostHealth, highest.LostHealth);
}

void AnalyticsGameScene::Describe(Type<AnalyticsGameScene>& t) {
    t.Base<SSController>();
    t.Field("scroller", &AnalyticsGameScene::scroller);
    t.Action("OnClickBtnOnlyHero", &AnalyticsGameScene::OnClickBtnOnlyHero);
    t.Action("OnClickBtnOnlyTower", &AnalyticsGameScene::OnClickBtnOnlyTower);
    t.Action("OnClickBtnOnlyEnemy", &AnalyticsGameScene::OnClickBtnOnlyEnemy);
}

void AnalyticsGameScene::OnShow() {
    // Kept before the game is stopped, so that OnDisable can bring back the speed the player had.
    timeScale = TimeManager::GetTimeScale();
    TimeManager::SetTimeScale(0);
    // Both callbacks read the members when they are called, so Show has only to replace the list
    // and reload. They must be set before the first Show.
    scroller->count = [this] { return static_cast<int>(list.size()); };
    scroller->fill = [this](int index, SceneObject& cell) {
        cell.Get<DamageStatisticsItemUI>()->SetData(list[static_cast<size_t>(index)], highest);
    };
    Show(ItemType::None);
}

void AnalyticsGameScene::OnDisable() { TimeManager::SetTimeScale(timeScale); }

void AnalyticsGameScene::Show(ItemType type) {
    list = DamageStatistics::Instance().GetListData();
    // None keeps every kind but drops negative ids; a chosen kind is compared by type alone.
    std::erase_if(list, [&](const AnalyticsUnitData& data) {
        return type == ItemType::None ? data.Id < 0 : data.ItemType != type;
    });
    // Equals stay in the order of their keys.
    std::stable_sort(list.begin(), list.end(), [](const AnalyticsUnitData& a, const AnalyticsUnitData& b) {
        return a.TotalDamage > b.TotalDamage;
    });
    // Taken anew from what is left after the filter: a hero with 300 beside a tower with 900 has a
    // third of a bar in the full list, but a full one among heroes if none beats him. The three
    // values may come from three different units.
    highest = {};
    for (const AnalyticsUnitData& data : list) {
        highest.TotalDamage = std::max(highest.TotalDamage, data.TotalDamage);
        highest.InflictedLoss = std::max(highest.InflictedLoss, data.InflictedLoss);
        highest.LostHealth = std::max(highest.LostHealth, data.LostHealth);
    }
    scroller->Reload();
}
