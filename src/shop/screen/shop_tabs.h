// The shop's groups, and the pages of each, by the numbers with which other screens ask for them.
#pragma once

enum class ShopTabMainType { Comsumables, Special, Equipement, Mileage, UnlockTower, AutoSkill };

enum class SubTabConsumable { Topaz, Gem, Stamina };
enum class SubTabSpecial { Hero, Skin, Subcription, Package };
enum class SubTabEquipment { Rune, PowerUp };
enum class SubTabMileage { Mileage };
enum class SubTabTowerPurpel { TowerPurpel, TowerDragon };
enum class SubTabAutoSkill { AutoScroll };
