// The gifts in whatever a view or a popup is handed, with the star, level or look that they have.
#pragma once
#include "data/item.h"
#include "engine/core/data.h"

// Of any item or row of a table; none for anything else.
std::optional<GiftItem> GiftOf(const Data& data);
// Of a list of gifts, of plain items or of runes; none for anything else.
std::optional<std::vector<GiftItem>> GiftListOf(const Data& data);

// As it arrives: pieces of a hero who is complete become coins of the colosseum.
GiftItem AsReceived(const GiftItem& gift);
// Of a box of heroes or towers: those that the player has already are paid out in rubies.
std::vector<GiftItem> WithoutOwned(std::vector<GiftItem> gifts);
// Whether there are heroes, towers or looks among them, and none whom he lacks.
bool HasAllOf(const std::vector<GiftItem>& gifts);
