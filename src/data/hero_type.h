// The heroes, by their ids, and whose skin an item is.
#pragma once
#include "data/item_type.h"

ENUM(HeroType, Lucius, Asura, Daena, Lydia, Gale, Aldrych, Graldur, Elduin, Zannia, Azarish, Viren, Melaena,
     Arrely, Zivado, Reinhard, None)

// Items such as DaenaSkinHalloween, each of which is one skin of one hero.
bool IsTypeHeroSkin(ItemType type);
// None, with a line in the log, when it is nobody's.
HeroType GetHeroType(ItemType type);
