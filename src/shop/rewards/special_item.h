// Rewards that stand for others: a rune of any kind, one of each power. They turn into those when the player
// gets them.
#pragma once
#include <vector>

#include "player/rune_data.h"

struct SpecialItem {
    std::vector<BaseItem> items;
    std::vector<RuneItem> runes;

    // What the player chooses himself is nothing here.
    static SpecialItem GetGifts(SpecialItemType type, int quantity);
    // From 0, as a rune counts; 0 for what is no rune.
    static int GetStarRune(SpecialItemType type);
};
