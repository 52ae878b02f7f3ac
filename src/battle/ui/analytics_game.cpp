/*
 * Adds up the damage and lost health of the units in a battle and shows the sums as rows with
 * bars. Units are watched as they are announced. A hit on one of them credits its attacker with
 * the damage, then hooks that attacker's own event, which reports the health behind the second
 * pair of sums. The popup stops the clock, copies the sums, filters and sorts them, and lets the
 * scroller fill its cells from that copy.
 */
#include "battle/ui/analytics_game.h"

#include <algorithm>

#include "battle/enemies/base_enemy.h"
#include "battle/soldiers/soldier.h"
#include "battle/towers/base_tower.h"
#include "data/lock_scene.h"
#include "data/text/wording.h"
#include "framework/events/battle_events.h"
#include "framework/time/game_clock.h"

REGISTER_COMPONENT(AnalyticsGamePlayItemUI);
REGISTER_COMPONENT(AnalyticsGameScene);

// The old sums go before the switch is asked, so a stage without the popup starts with an empty
// list and not with the last battle's.
void AnalyticsGamePlay::StartStage() {
    analyticsUnit.clear();
    if (!LockScene::Instance().IsShowAnalyticsPopup) return;
    EventManager::NewEnemySpawned += {this, &AnalyticsGamePlay::WatchEnemy};
    EventManager::NewHeroSpawned += {this, &AnalyticsGamePlay::Watch};
    // Taken off before it is put on, so that a second start does not call WatchSoldier twice for
    // one soldier.
    EventManager::SoldierObjectCreated -= {this, &AnalyticsGamePlay::WatchSoldier};
    EventManager::SoldierObjectCreated += {this, &AnalyticsGamePlay::WatchSoldier};
}

void AnalyticsGamePlay::WatchEnemy(BaseEnemy* enemy) { Watch(enemy); }
void AnalyticsGamePlay::WatchSoldier(Soldier* soldier) { Watch(soldier); }

// A unit may be announced more than once. Removing the handler first keeps it single, otherwise
// one hit would be added twice.
void AnalyticsGamePlay::Watch(BaseUnit* unit) {
    if (!unit) return;
    unit->OnTakeDamage -= {this, &AnalyticsGamePlay::AddTakeDamageAttack};
    unit->OnTakeDamage += {this, &AnalyticsGamePlay::AddTakeDamageAttack};
}

// TotalDamage takes the damage as the hit states it. If a blow of 50 meets a unit with 20 health
// left and the next event reports 20, the attacker has 50 here and 20 in DealHealth. Towers are
// not watched at their start, so their event is hooked here, at the first hit that counts.
void AnalyticsGamePlay::AddTakeDamageAttack(const Hit& hit) {
    if (!hit.attacker || hit.damage <= 0) return;
    GetOrCreateData(*hit.attacker).TotalDamage += hit.damage;
    // Told next, with the health that was really lost.
    hit.attacker->OnDealDamage -= {this, &AnalyticsGamePlay::HandleDealDamage};
    hit.attacker->OnDealDamage += {this, &AnalyticsGamePlay::HandleDealDamage};
}

// Without an attacker the loss is still booked for the target.
void AnalyticsGamePlay::HandleDealDamage(const Hit& hit) {
    if (hit.damage <= 0 || !hit.target) return;
    if (hit.attacker) GetOrCreateData(*hit.attacker).DealHealth += hit.damage;
    GetOrCreateData(*hit.target).TakeHealth += hit.damage;
}

// Whatever is neither an enemy nor a hero counts as a tower, and so do the soldiers.
static ItemType KindOf(const BaseUnit& unit) {
    if (dynamic_cast<const BaseEnemy*>(&unit)) return ItemType::Enemy;
    return unit.IsType(UnitType::HERO) ? ItemType::Hero : ItemType::Tower;
}

// The key joins the name and the class, so units that agree in both share one row: ten equal
// enemies add to a single sum.
AnalyticsUnitData& AnalyticsGamePlay::GetOrCreateData(const BaseUnit& unit) {
    const std::string name = unit.MyName() + "_" + std::string(unit.GetType().name);
    auto [entry, isNew] = analyticsUnit.try_emplace(name);
    // Picture, id and kind come from the first unit with this key; later ones add to its numbers.
    if (isNew) entry->second = {0, 0, 0, unit.myAvatar, unit.id, name, KindOf(unit)};
    return entry->second;
}

// Hands out copies, so the popup can drop and sort rows while the sums stay as they are.
std::vector<AnalyticsUnitData> AnalyticsGamePlay::GetListData() const {
    std::vector<AnalyticsUnitData> list;
    for (const auto& [name, data] : analyticsUnit) list.push_back(data);
    return list;
}

void AnalyticsGamePlayItemUI::Describe(Type<AnalyticsGamePlayItemUI>& t) {
    t.Base<Component>();
    t.Field("nameLb", &AnalyticsGamePlayItemUI::nameLb);
    t.Field("damageLb", &AnalyticsGamePlayItemUI::damageLb);
    t.Field("dealHealthLb", &AnalyticsGamePlayItemUI::dealHealthLb);
    t.Field("takeHealthLb", &AnalyticsGamePlayItemUI::takeHealthLb);
    t.Field("spriteImg", &AnalyticsGamePlayItemUI::spriteImg);
    t.Field("processImg", &AnalyticsGamePlayItemUI::processImg);
    t.Field("processDealHealthImg", &AnalyticsGamePlayItemUI::processDealHealthImg);
    t.Field("processTakeHealthImg", &AnalyticsGamePlayItemUI::processTakeHealthImg);
}

void AnalyticsGamePlayItemUI::SetData(const AnalyticsUnitData& data, const AnalyticsUnitData& highest) {
    // A value of 30 against a highest of 120 fills a quarter of the bar. Where nobody has
    // anything, most is 0 and the bar stays empty instead of dividing by it.
    auto show = [](Label& label, Image& bar, float value, float most) {
        label.SetText(Wording::Number(std::round(value)));
        bar.fill = most > 0 ? value / most : 0;
    };
    nameLb->SetText(data.Name);
    spriteImg->sprite = data.Sprite;
    spriteImg->Object().SetActive(data.Sprite != nullptr);
    show(*damageLb, *processImg, data.TotalDamage, highest.TotalDamage);
    show(*dealHealthLb, *processDealHealthImg, data.DealHealth, highest.DealHealth);
    show(*takeHealthLb, *processTakeHealthImg, data.TakeHealth, highest.TakeHealth);
}

void AnalyticsGameScene::Describe(Type<AnalyticsGameScene>& t) {
    t.Base<SSController>();
    t.Field("scroller", &AnalyticsGameScene::scroller);
    t.Action("OnClickBtnOnlyHero", &AnalyticsGameScene::OnClickBtnOnlyHero);
    t.Action("OnClickBtnOnlyTower", &AnalyticsGameScene::OnClickBtnOnlyTower);
    t.Action("OnClickBtnOnlyEnemy", &AnalyticsGameScene::OnClickBtnOnlyEnemy);
}

// The speed is read before it is set to 0, because OnDisable has to give back what the player had.
// Both callbacks read list and highest when they are called, so Show may replace the two and then
// just reload.
void AnalyticsGameScene::OnShow() {
    timeScale = TimeManager::GetTimeScale();
    TimeManager::SetTimeScale(0);
    scroller->count = [this] { return static_cast<int>(list.size()); };
    scroller->fill = [this](int index, SceneObject& cell) {
        cell.Get<AnalyticsGamePlayItemUI>()->SetData(list[static_cast<size_t>(index)], highest);
    };
    Show(ItemType::None);
}

void AnalyticsGameScene::OnDisable() { TimeManager::SetTimeScale(timeScale); }

// None stands for no filter by kind, but it leaves out rows with a negative id. A given kind keeps
// those.
void AnalyticsGameScene::Show(ItemType type) {
    list = AnalyticsGamePlay::Instance().GetListData();
    std::erase_if(list, [&](const AnalyticsUnitData& data) {
        return type == ItemType::None ? data.Id < 0 : data.ItemType != type;
    });
    // Stable, so rows with equal damage keep the order in which the list gave them.
    std::stable_sort(list.begin(), list.end(), [](const AnalyticsUnitData& a, const AnalyticsUnitData& b) {
        return a.TotalDamage > b.TotalDamage;
    });
    // Taken after the filter, so the bars compare the rows in view. The three maxima may come from
    // different rows: 100 and 20 beside 60 and 50 give 100 and 50.
    highest = {};
    for (const AnalyticsUnitData& data : list) {
        highest.TotalDamage = std::max(highest.TotalDamage, data.TotalDamage);
        highest.DealHealth = std::max(highest.DealHealth, data.DealHealth);
        highest.TakeHealth = std::max(highest.TakeHealth, data.TakeHealth);
    }
    scroller->Reload();
}
