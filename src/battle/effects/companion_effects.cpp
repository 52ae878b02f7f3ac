/*
 * Two buffs that take back exactly what they gave: one raises a unit's armor, resistance and
 * damages, the other shortens the time a barrack needs to train a soldier. The amounts are stored
 * first, Begin adds them and End subtracts the same stored numbers, so they must not change in
 * between.
 */
#include "battle/effects/companion_effects.h"

#include "battle/soldiers/troop_tower.h"
#include "data/formulas/stats_utils.h"

REGISTER_COMPONENT(LuciusSkill3Buff);
REGISTER_COMPONENT(GaleReduceTimeSpawnSoldierEffect);

// Pointers let Begin and End write to the unit itself. The order matters: damageValues uses the
// same indexes, and Tell passes them on in that order.
static std::array<float*, 4> DamagesOf(BaseUnit& unit) {
    return {&unit.minDamage, &unit.maxDamage, &unit.minRangedDamage, &unit.maxRangedDamage};
}

void LuciusSkill3Buff::SetAffectData(float valueAttack, float valueArmor, float valueResis, BaseUnit*,
                                     BaseUnit* unit, float time) {
    _affectValueAttack = valueAttack;
    _affectValueArmor = valueArmor;
    _affectValueResis = valueResis;
    SetData(time, unit->Position(), unit, 1, false);
}

void LuciusSkill3Buff::PoolReset() {
    DynamicEffect::PoolReset();
    _affectValueAttack = _affectValueArmor = _affectValueResis = 0;
    std::fill(std::begin(damageValues), std::end(damageValues), 0.0f);
}

void LuciusSkill3Buff::Begin() {
    target->armor += _affectValueArmor;
    target->resistance += _affectValueResis;
    const auto damages = DamagesOf(*target);
    for (size_t i = 0; i < damages.size(); ++i) {
        // A damage of 0 or less gets no bonus; its entry keeps the 0 from PoolReset, so End takes
        // nothing off.
        if (*damages[i] <= 0) continue;
        damageValues[i] = StatsUtils::GetBonusDamageClaim(_affectValueAttack, *damages[i]);
        *damages[i] += damageValues[i];
    }
    Tell(1);
}

void LuciusSkill3Buff::End() {
    target->armor -= _affectValueArmor;
    target->resistance -= _affectValueResis;
    const auto damages = DamagesOf(*target);
    // Stops at 0 if the damage fell meanwhile: raised from 10 to 15 and then cut to 3, it would
    // otherwise end at -2.
    for (size_t i = 0; i < damages.size(); ++i) *damages[i] = std::max(*damages[i] - damageValues[i], 0.0f);
    Tell(-1);
}

void LuciusSkill3Buff::Tell(float sign) const {
    auto* told = dynamic_cast<IUpdateStatChange*>(target.Get());
    if (!told) return;
    float args[5]{0, sign * damageValues[0], sign * damageValues[1], sign * damageValues[2],
                  sign * damageValues[3]};
    const std::pair<StatType, float> changes[] = {{StatType::ARMOR, _affectValueArmor},
                                                  {StatType::RESISTANCE, _affectValueResis},
                                                  {StatType::DAMAGE, _affectValueAttack}};
    for (auto [type, value] : changes) {
        // Only the first entry differs from stat to stat; the four damage amounts go along each
        // time, negative when the buff ends.
        args[0] = sign * value;
        told->UpdateStatChange(type, args);
    }
}

void GaleReduceTimeSpawnSoldierEffect::SetDataEffect(float timeReduce, BarrackTower* towerBarrack) {
    _tower = towerBarrack;
    _timeReduce = timeReduce;
    SetData(UNCONTROL_LIFETIME, towerBarrack->Position(), towerBarrack, 1, false);
    // Starts the effect itself, whereas SetAffectData above leaves Init to the caller.
    Init();
}

void GaleReduceTimeSpawnSoldierEffect::Begin() { _tower->timeTrainNewSoldier -= _timeReduce; }
void GaleReduceTimeSpawnSoldierEffect::End() {
    // The tower may be gone before its effect ends.
    if (_tower) _tower->timeTrainNewSoldier += _timeReduce;
}
