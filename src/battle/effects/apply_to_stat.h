// One number of a unit changes: what an effect does to its bearer, and a barrack passes on to its troops.
#pragma once
#include "battle/effects/stat_change.h"

// DAMAGE is told in `damages`, every other stat in `amount`.
void ApplyToStat(BaseUnit& unit, StatType stat, float amount, const Damages& damages);
