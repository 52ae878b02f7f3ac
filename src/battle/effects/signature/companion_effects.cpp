/*
 * Changes figures of units near two heroes: armour, resistance and damage of a companion, or the
 * training time of a barrack. The setters keep the values until Begin applies them. The barrack's
 * effect is laid until removed, and its End adds back exactly what Begin took.
 */
#include "battle/effects/signature/companion_effects.h"

#include "battle/soldiers/troop_tower.h"

REGISTER_COMPONENT(LuciusCompanionBuff);
REGISTER_COMPONENT(GaleReduceTimeSpawnSoldierEffect);

void LuciusCompanionBuff::SetAffectData(float valueAttack, float valueArmor, float valueResis, BaseUnit*,
                                        BaseUnit* unit, float time) {
    _affectValueAttack = valueAttack;
    _affectValueArmor = valueArmor;
    _affectValueResis = valueResis;
    SetData(time, unit->Position(), unit, 1, false);
}

void LuciusCompanionBuff::Begin() {
    change.Add(*target, StatType::ARMOR, _affectValueArmor);
    change.Add(*target, StatType::RESISTANCE, _affectValueResis);
    change.AddWithinLimits(*target, StatType::DAMAGE, _affectValueAttack, false);
    if (liveTime <= 0) Log::Info("[Effect] effect time:" + std::to_string(static_cast<int>(liveTime)));
}

void GaleReduceTimeSpawnSoldierEffect::SetDataEffect(float timeReduce, BarrackTower* towerBarrack) {
    _tower = towerBarrack;
    // Tower and reduction must be stored before Init, since Begin uses both.
    _timeReduce = timeReduce;
    SetData(UNTIL_REMOVED, towerBarrack->Position(), towerBarrack, 1, false);
    Init();
}

void GaleReduceTimeSpawnSoldierEffect::Begin() { _tower->timeTrainNewSoldier -= _timeReduce; }
void GaleReduceTimeSpawnSoldierEffect::End() {
    // The tower may be gone by the time the effect ends; then there is nothing to give back.
    if (_tower) _tower->timeTrainNewSoldier += _timeReduce;
}
