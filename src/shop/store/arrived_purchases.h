// What the player has paid for and what came of it while he was elsewhere: a payment may take days, or the
// game may have ended meanwhile. The map of the world tells him, once.
#pragma once
#include "data/item.h"

struct ArrivedPurchases {
    // Call it before the gifts are saved: then both are on the disk, or neither is.
    static void Note(const std::string& productId, const std::vector<GiftItem>& gifts);
    static void NoteFailed(const std::string& productId);
    // As soon as he is on the map, and nothing lies over it.
    static void Tell();
};
