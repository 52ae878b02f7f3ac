// Whom the skills of bosses pick among the player's side. A list that is given belongs to the picker and is
// good until the next question.
#pragma once
#include <vector>

class BaseTower;
class BaseUnit;

struct FindRandomUnit {
    // A living hero or soldier: a coin says which kind. None when nobody of that kind is there.
    static BaseUnit* ChooseOne();
    // So many of them, nobody twice; never Asura.
    static const std::vector<BaseUnit*>& ChooseSeveral(int quantity);
    static const std::vector<BaseTower*>& ChooseTowers(int numTower);
    // At the end of a battle.
    static void Dispose();

    // ---- nobody calls these at present ----
    // Those who fight; heroes only with at most that share of their health.
    static const std::vector<BaseUnit*>& GetUnitsAttacking(int quantity, float percentHp);
};
