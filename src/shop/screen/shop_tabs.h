// The shop's groups, and the pages of each, by the numbers with which other screens ask for them.
#pragma once

enum class ShopTabMainType { Consumables, Special, Equipment, Mileage, UnlockTower, AutoSkill };

enum class SubTabConsumable { Topaz, Gem, Stamina };
enum class SubTabSpecial { Hero, Skin, Plans, Package };
enum class SubTabEquipment { Rune, PowerUp };
enum class SubTabMileage { Mileage };
enum class SubTabUnlockTower { TowerPurple, TowerDragon };
enum class SubTabAutoSkill { AutoScroll };
