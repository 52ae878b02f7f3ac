// What would have stopped the guests who beat the player, with what he owns: the result of a defeat says it.
#pragma once
#include "engine/core/enum_names.h"

// As in the texts; `page` is what the book says of that guest.
ENUM(DefeatAdvice, gold, archer, mage, god, grow, page)

// Against the guest who took most lives. `canGrow`: something waits for the player among upgrades or heroes.
DefeatAdvice FindDefeatAdvice(int guest, bool canGrow);
