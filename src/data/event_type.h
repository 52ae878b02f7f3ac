// The live events. The schedule, the player's records and the shop's tables carry these numbers.
#pragma once
#include "engine/core/enum_names.h"

ENUM(EventType, NONE, Membership, BattlePass, LimitedBundle, Tournament = 1000, DailyDungeon = 2000,
     VirenHalloween = 3000, BlackFriday, MerryChristmas, NewYear = 3004, EventColosseum, EventSummer,
     EventNewRune, EventRookieRush, EventNewRune1, EventToG, EventReinhardSkin)
