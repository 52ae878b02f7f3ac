/*
 * Draws a circle on the ground by scaling one sprite to a given reach. Events drive it: a chosen
 * unit, an aimed skill or a pressed tower button leads to Show, and the end of each leads to Hide.
 * isPrimary divides the work: a primary circle answers to units and skills, any other one previews
 * rally and upgrade ranges. Handlers that wait for the end of an action are added when the circle
 * shows and removed together in Hide.
 */
#include "battle/ui/range.h"

#include "battle/heroes/base_hero.h"
#include "battle/soldiers/dragons/dragon_soldier.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/ui/skill_button.h"
#include "framework/events/battle_events.h"

namespace GamePlay {

REGISTER_COMPONENT(range);

void range::Describe(Type<range>& t) {
    t.Base<Component>();
    t.Field("myRenderer", &range::myRenderer);
    t.Field("rallyColor", &range::rallyColor);
    t.Field("rangeColor", &range::rangeColor);
    t.Field("isPrimary", &range::isPrimary);
}

// After the tower ring: it hears of a touch first, and what it does hides the rings.
void range::OnStart() {
    if (isPrimary) {
        EventManager::SelectUnit += {this, &range::HandleSelectUnit};
        EventManager::DeselectUnit += {this, &range::HandleDeselectUnit};
        SkillButton::OnSelected += {this, &range::HandleSkillSelected};
    }
    TowerButton::OnPressed += {this, &range::HandleOnPressed};
    TowerButton::OnNotEnoughGold += {this, &range::HandleOnPressed};
}

// Takes off the primary's handlers without asking isPrimary, and through Hide those added for the
// moment, so that none of these events calls an object that is gone.
void range::OnDestroy() {
    EventManager::SelectUnit -= {this, &range::HandleSelectUnit};
    EventManager::DeselectUnit -= {this, &range::HandleDeselectUnit};
    SkillButton::OnSelected -= {this, &range::HandleSkillSelected};
    TowerButton::OnPressed -= {this, &range::HandleOnPressed};
    TowerButton::OnNotEnoughGold -= {this, &range::HandleOnPressed};
    Hide();
}

// Around the feet that one sees: heroes who stand together are drawn beside their places.
void range::Frame() {
    if (transformTarget)
        Object().SetWorldPosition(transformTarget->Position() + transformTarget->DrawnShift());
}

// The scale is the reach divided by the picture's own radius: twice kRadius gives 2, and a reach
// of 0 shrinks the circle to nothing. It leaves transformTarget alone, so callers set that
// themselves.
void range::Show(Vec2 place, float reach, const Color& color) {
    Object().SetWorldPosition(place);
    Object().SetScale(Vec2{1, 1} * (reach / kRadius));
    myRenderer->color = color;
    myRenderer->Object().SetActive(true);
}

void range::Hide() {
    transformTarget = nullptr;
    myRenderer->Object().SetActive(false);
    EventManager::TargetDone -= {this, &range::HandleTargetDone};
    EventManager::RallyDone -= {this, &range::HandleRallyDone};
    EventManager::UIStateChanged -= {this, &range::Hide};
    TowerOption::HideEvent -= {this, &range::Hide};
}

// ---- whoever is chosen ----

void range::HandleSelectUnit(BaseUnit* unit) {
    // A null unit fails all three casts and returns before anything reads it.
    auto* tower = dynamic_cast<BaseTower*>(unit);
    auto* hero = dynamic_cast<BaseHero*>(unit);
    if (!tower && !hero && !dynamic_cast<DragonSoldier*>(unit)) return;
    // Towers stand still, so the circle keeps the place that Show gives it; a hero or dragon is
    // followed by Frame.
    transformTarget = tower ? nullptr : unit;
    // The preview of a tower has no range of its own yet.
    float reach = tower && !tower->canAttack ? tower->maxAttackRange : unit->attackRange;
    if (hero && !hero->CanShoot()) reach = hero->DistanceMeleeAttack();
    if (tower && !tower->CheckCanShowRangeTower()) reach = 0;
    Show(unit->Position(), reach, rangeColor);
}

void range::HandleSkillSelected(BaseSkillHero* skill) {
    constexpr float kOnTheSpot = 0.1f;  // he goes to the very place, wherever it is
    if (!skill || skill->range <= kOnTheSpot) return;
    Show(skill->Object().WorldPosition(), skill->range, rallyColor);
    transformTarget = skill->myHero.Get();
    EventManager::TargetDone += {this, &range::HandleTargetDone};
    EventManager::UIStateChanged += {this, &range::Hide};
}

// ---- what the tower ring offers ----

void range::HandleOnPressed(TowerButton* button, TowerOption::ACTION action) {
    // The primary circle only makes way for the rally preview, or goes when no button is pressed
    // any more.
    if (isPrimary) {
        if (!button || action == TowerOption::RALLY) Hide();
        return;
    }
    // Hiding first also removes the handlers of the last preview, so repeated presses do not pile
    // them up.
    Hide();
    const TowerPointController* point = TowerOption::Instance()->openPoint.Get();
    const BaseTower* tower = point ? point->myTower.Get() : nullptr;
    if (!button || !tower) return;
    if (action == TowerOption::UPGRADE) ShowUpgrade(*button);
    if (action != TowerOption::RALLY) return;
    Show(tower->Position(), tower->rallyRange, rallyColor);
    EventManager::RallyDone += {this, &range::HandleRallyDone};
    EventManager::UIStateChanged += {this, &range::Hide};
}

void range::ShowUpgrade(const TowerButton& button) {
    const BaseTower& tower = *TowerOption::Instance()->openPoint->myTower;
    const auto next = static_cast<size_t>(button.GetNextTowerIndex());
    if (next >= tower.nextLevelTower.size()) return;
    const BaseTower& model = *tower.nextLevelTower[next];
    // With a range of 4 raised to 5 now, a next level of 6 is shown as 6 * 5 / 4 = 7.5. A tower
    // that shows no range stays at 0.
    float reach = model.CheckCanShowRangeTower() ? model.maxAttackRange : 0;
    // What raises this tower's range now will raise that one's too.
    if (tower.attackRange > tower.maxAttackRange && tower.maxAttackRange != 0)
        reach *= tower.attackRange / tower.maxAttackRange;
    Show(tower.Position(), reach, rangeColor);
    TowerOption::HideEvent += {this, &range::Hide};
}

}  // namespace GamePlay
