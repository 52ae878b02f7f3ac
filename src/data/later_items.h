// Things that only a later version of the game has. A saved record, a gift code or a friend may name them;
// here nobody could use them, so they wait for the update.
#pragma once
#include "data/item.h"

bool IsOfLaterVersion(const BaseItem& item);
