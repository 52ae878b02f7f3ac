/*
 * Picks units and towers at random from the children of the spawners' objects, with battleDice for
 * each draw. Answers are built in the shared lists units and towers, while heroes and soldiers
 * hold the candidates; the next question overwrites them, so a caller who needs an answer for
 * longer must copy it. ChooseOne fills units too and thereby spoils an earlier list.
 */
#include "battle/enemies/find_random_unit.h"

#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/soldiers/troop_tower.h"
#include "data/hero_type.h"

namespace {

std::vector<BaseUnit*> units, heroes, soldiers;
std::vector<BaseTower*> towers;

SceneObject* HeroPlace() { return HeroSpawner::Instance() ? &HeroSpawner::Instance()->Object() : nullptr; }
SceneObject* SoldierPlace() {
    return SoldierSpawner::Instance() ? &SoldierSpawner::Instance()->Object() : nullptr;
}

// Those of a pool who live and are out on the field.
void Collect(const SceneObject* pool, std::vector<BaseUnit*>& found) {
    found.clear();
    // A null pool simply leaves the list empty, so callers need not check for a spawner.
    for (int i = 0; pool && i < pool->ChildCount(); ++i) {
        const SceneObject& child = pool->Child(i);
        auto* unit = child.IsActive() ? child.Get<BaseUnit>() : nullptr;
        if (unit && !unit->isDead) found.push_back(unit);
    }
}

// Takes the drawn one out of the list, so that it cannot come up twice. An empty list gives null
// without using the dice.
BaseUnit* Draw(std::vector<BaseUnit*>& list) {
    if (list.empty()) return nullptr;
    const int index = RandomUtils::Range(0, static_cast<int>(list.size()), battleDice);
    BaseUnit* drawn = list[static_cast<size_t>(index)];
    list.erase(list.begin() + index);
    return drawn;
}

// Empties units for a new answer, refills both candidate lists and returns their joint size, with
// which the callers cap the quantity. ChooseOne does not come through here, so Asura is left out
// only of these lists.
int CollectHeroesAndSoldiers() {
    units.clear();
    Collect(SoldierPlace(), soldiers);
    Collect(HeroPlace(), heroes);
    std::erase_if(heroes, [](const BaseUnit* hero) { return hero->id == static_cast<int>(HeroType::Asura); });
    return static_cast<int>(soldiers.size() + heroes.size());
}

template <class F>
BaseUnit* FirstNotChosen(const SceneObject* pool, F fits) {
    BaseUnit* first = nullptr;
    if (pool)
        pool->ForEach<BaseUnit>([&](BaseUnit& unit) {
            // ForEach visits everybody, so the test of first keeps later matches from replacing
            // the earliest one.
            if (!first && fits(unit) && std::find(units.begin(), units.end(), &unit) == units.end())
                first = &unit;
        });
    return first;
}

}  // namespace

BaseUnit* FindRandomUnit::ChooseOne() {
    const bool isHero = RandomUtils::Range(0, 2, battleDice) == 1;
    const SceneObject* chosen = isHero ? HeroPlace() : SoldierPlace();
    // ChildCount includes the inactive and the dead. A pool that holds only those is therefore
    // kept, and units stays empty although the other kind may have somebody.
    if (!chosen || chosen->ChildCount() == 0) chosen = isHero ? SoldierPlace() : HeroPlace();
    Collect(chosen, units);
    return RandomUtils::Random(units, battleDice);
}

const std::vector<BaseUnit*>& FindRandomUnit::ChooseSeveral(int quantity) {
    // The cap ensures that whenever one list has run out, the other still has somebody. With 1
    // soldier, 2 heroes and a quantity of 5 there are 3 rounds, each adds one unit, and no null
    // gets into the list.
    for (int left = std::min(CollectHeroesAndSoldiers(), quantity); left > 0; --left) {
        const bool isHero = RandomUtils::Range(0, 2, battleDice) == 1;
        BaseUnit* drawn = Draw(isHero ? heroes : soldiers);
        units.push_back(drawn ? drawn : Draw(isHero ? soldiers : heroes));
    }
    return units;
}

const std::vector<BaseUnit*>& FindRandomUnit::GetUnitsAttacking(int quantity, float percentHp) {
    auto fightingSoldier = [](const BaseUnit& unit) {
        auto* soldier = dynamic_cast<const Soldier*>(&unit);
        return soldier && soldier->myState() == Soldier::AI_STATE::ATTACK;
    };
    auto fightingHero = [percentHp](const BaseUnit& unit) {
        auto* hero = dynamic_cast<const BaseHero*>(&unit);
        return hero && hero->myState == StateUnit::ATTACK && hero->HealthPercent() <= percentHp;
    };
    // The count is only an upper limit of rounds here: it includes those who do not fight, and a
    // round that finds nobody adds nothing, so the answer may be shorter.
    for (int left = std::min(CollectHeroesAndSoldiers(), quantity); left > 0; --left) {
        const bool isSoldierFirst = RandomUtils::Range(0, 2, battleDice) != 0;
        BaseUnit* soldier = FirstNotChosen(SoldierPlace(), fightingSoldier);
        BaseUnit* hero = FirstNotChosen(HeroPlace(), fightingHero);
        // The coin matters only when both kinds have a candidate; otherwise the one there is gets
        // taken.
        BaseUnit* found = soldier && (isSoldierFirst || !hero) ? soldier : hero;
        if (found) units.push_back(found);
    }
    return units;
}

const std::vector<BaseTower*>& FindRandomUnit::ChooseTowers(int numTower) {
    towers.clear();
    if (!TowerSpawner::Instance()) return towers;
    std::vector<BaseTower*> standing;
    TowerSpawner::Instance()->Object().ForEach<BaseTower>(
        [&](BaseTower& tower) { standing.push_back(&tower); });
    for (int index : RandomUtils::GetRandomIndex(numTower, static_cast<int>(standing.size()), battleDice))
        towers.push_back(standing[static_cast<size_t>(index)]);
    return towers;
}

// The lists are static and hold bare pointers, which would otherwise outlast the units and towers
// of the battle.
void FindRandomUnit::Dispose() {
    for (auto* list : {&units, &heroes, &soldiers}) list->clear();
    towers.clear();
}
