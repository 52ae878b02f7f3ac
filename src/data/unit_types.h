// The kinds of damage, towers, god powers and enemy tables. Their numbers stand in tables and saved records.
#pragma once
#include "engine/core/enum_names.h"

// Armour takes from physical damage, resistance from magic, nothing from the rest; KO kills.
ENUM(DamageType, PHYSICAL, MAGIC, DIRECT, KO)

ENUM(TowerType, Archer, Barrack, Mage, Golem, Dragon, ElfBarrack)

ENUM(PowerType, Jupiter, Glacia, Sol, Asura, Nyx, None)

// The table that an enemy came from, which is also the row of each of its skills.
ENUM(EnemyDataType, NORMAL, NIGHTMARE, CHALLENGE, TOURNAMENT, TRIALOFGODS = 0)
