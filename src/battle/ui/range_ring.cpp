/*
 * Keeps a range circle in step with what the player is choosing. Selection, skill and tower button
 * events end in Show, which places, scales and colours one sprite; Frame then moves it along with
 * followedUnit, if there is one. With isPrimary set it serves units and skills, otherwise the
 * rally and upgrade buttons. Hide is the common way back: it clears the followed unit and drops
 * the handlers that were added for a single showing.
 */
#include "battle/ui/range_ring.h"

#include "battle/heroes/base_hero.h"
#include "battle/soldiers/dragons/dragon_soldier.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/ui/skill_button.h"
#include "framework/events/event_manager.h"

namespace GamePlay {

REGISTER_COMPONENT(RangeRing);

void RangeRing::Describe(Type<RangeRing>& t) {
    t.Base<Component>();
    t.Field("myRenderer", &RangeRing::myRenderer);
    t.Field("rallyColor", &RangeRing::rallyColor);
    t.Field("rangeColor", &RangeRing::rangeColor);
    t.Field("isPrimary", &RangeRing::isPrimary);
}

// After the tower ring: it hears of a touch first, and what it does hides the rings.
void RangeRing::OnStart() {
    if (isPrimary) {
        EventManager::UnitSelected += {this, &RangeRing::HandleSelectUnit};
        EventManager::UnitDeselected += {this, &RangeRing::HandleDeselectUnit};
        SkillButton::OnSelected += {this, &RangeRing::HandleSkillSelected};
    }
    TowerButton::OnPressed += {this, &RangeRing::HandleOnPressed};
    TowerButton::OnNotEnoughGold += {this, &RangeRing::HandleOnPressed};
}

// The permanent handlers go here and the momentary ones in Hide; a handler left behind would be
// called on a destroyed ring.
void RangeRing::OnDestroy() {
    EventManager::UnitSelected -= {this, &RangeRing::HandleSelectUnit};
    EventManager::UnitDeselected -= {this, &RangeRing::HandleDeselectUnit};
    SkillButton::OnSelected -= {this, &RangeRing::HandleSkillSelected};
    TowerButton::OnPressed -= {this, &RangeRing::HandleOnPressed};
    TowerButton::OnNotEnoughGold -= {this, &RangeRing::HandleOnPressed};
    Hide();
}

// Around the feet that one sees: heroes who stand together are drawn beside their places.
void RangeRing::Frame() {
    if (followedUnit) Object().SetWorldPosition(followedUnit->Position() + followedUnit->DrawnShift());
}

void RangeRing::Show(Vec2 place, float reach, const Color& color) {
    Object().SetWorldPosition(place);
    // The picture measures kRadius at scale 1, so a reach of 6.6348 gives 6.6348 / 3.3174 = 2. A
    // reach of 0 leaves nothing to see although the renderer is on.
    Object().SetScale(Vec2{1, 1} * (reach / kRadius));
    myRenderer->color = color;
    myRenderer->Object().SetActive(true);
}

// May be called at any time, also when nothing shows: OnWake does so before a handler was added.
void RangeRing::Hide() {
    followedUnit = nullptr;
    myRenderer->Object().SetActive(false);
    EventManager::TargetDone -= {this, &RangeRing::HandleTargetDone};
    EventManager::RallyDone -= {this, &RangeRing::HandleRallyDone};
    EventManager::UIStateChanged -= {this, &RangeRing::Hide};
    TowerOption::HideEvent -= {this, &RangeRing::Hide};
}

// ---- whoever is chosen ----

void RangeRing::HandleSelectUnit(BaseUnit* unit) {
    auto* tower = dynamic_cast<BaseTower*>(unit);
    auto* hero = dynamic_cast<BaseHero*>(unit);
    if (!tower && !hero && !dynamic_cast<DragonSoldier*>(unit)) return;
    followedUnit = tower ? nullptr : unit;
    // The preview of a tower has no range of its own yet.
    float reach = tower && !tower->canAttack ? tower->maxAttackRange : unit->attackRange;
    // The order of these choices matters: a hero who cannot shoot shows his melee distance instead
    // of attackRange, and a tower that may not show its range ends at 0 whatever was chosen
    // before.
    if (hero && !hero->CanShoot()) reach = hero->DistanceMeleeAttack();
    if (tower && !tower->CheckCanShowRangeTower()) reach = 0;
    Show(unit->Position(), reach, rangeColor);
}

void RangeRing::HandleSkillSelected(BaseSkillHero* skill) {
    constexpr float kOnTheSpot = 0.1f;  // he goes to the very place, wherever it is
    // Returns without hiding, so a ring that already shows stays as it is.
    if (!skill || skill->range <= kOnTheSpot) return;
    Show(skill->Object().WorldPosition(), skill->range, rallyColor);
    // The ring starts at the place of the skill, but from the next Frame on it follows the hero,
    // so it stays around him if he walks while the skill is aimed.
    followedUnit = skill->myHero.Get();
    EventManager::TargetDone += {this, &RangeRing::HandleTargetDone};
    EventManager::UIStateChanged += {this, &RangeRing::Hide};
}

// ---- what the tower ring offers ----

void RangeRing::HandleOnPressed(TowerButton* button, TowerOption::ACTION action) {
    if (isPrimary) {
        if (!button || action == TowerOption::RALLY) Hide();
        return;
    }
    // Must come before the new preview: it clears the old one and its handlers even when no button
    // or tower is left to show.
    Hide();
    const TowerPointController* point = TowerOption::Instance()->openPoint.Get();
    const BaseTower* tower = point ? point->myTower.Get() : nullptr;
    if (!button || !tower) return;
    if (action == TowerOption::UPGRADE) ShowUpgrade(*button);
    if (action != TowerOption::RALLY) return;
    Show(tower->Position(), tower->rallyRange, rallyColor);
    EventManager::RallyDone += {this, &RangeRing::HandleRallyDone};
    EventManager::UIStateChanged += {this, &RangeRing::Hide};
}

void RangeRing::ShowUpgrade(const TowerButton& button) {
    const BaseTower& tower = *TowerOption::Instance()->openPoint->myTower;
    // A negative index becomes a huge size_t, so the one comparison below turns away both ends of
    // the range.
    const auto next = static_cast<size_t>(button.GetNextTowerIndex());
    if (next >= tower.nextLevelTower.size()) return;
    const BaseTower& model = *tower.nextLevelTower[next];
    // The unraised range of the next level, to which the present bonus is applied as a ratio: 10
    // against a base of 8 is 1.25, and turns a 12 into 15. A base of 0 is left out to avoid
    // dividing by it.
    float reach = model.CheckCanShowRangeTower() ? model.maxAttackRange : 0;
    // What raises this tower's range now will raise that one's too.
    if (tower.attackRange > tower.maxAttackRange && tower.maxAttackRange != 0)
        reach *= tower.attackRange / tower.maxAttackRange;
    Show(tower.Position(), reach, rangeColor);
    TowerOption::HideEvent += {this, &RangeRing::Hide};
}

}  // namespace GamePlay
