// Rewards that stand for others: a rune of any kind, one of each power, something that the player chooses.
// They are written as an item of the type CustomItem, whose id is a SpecialItemType, and turn into what they
// stand for before they are granted or shown as received.
#pragma once
#include "data/item.h"

struct ShopItemData;

struct SpecialItem {
    // Everything is drawn. What the player chooses is what he has chosen for that place of that bundle.
    static std::vector<GiftItem> RollGifts(SpecialItemType type, int quantity, int index = -1,
                                           const ShopItemData* data = nullptr);
    // From 0, as a rune counts; 0 for what is no rune.
    static int GetStarRune(SpecialItemType type);

    // Of the runes that are offered to choose from.
    static int GetLevelRune(SpecialItemType type);

    // A kind below 0 is drawn. Their stars count down from the highest that there is.
    static GiftItem RollTopRune(int kind) { return BelowTop(kind, 1, 0); }
    static GiftItem RollRuneBelowTop(int kind, int quantity) { return BelowTop(kind, quantity, 1); }

  private:
    static GiftItem BelowTop(int kind, int quantity, int stars);

  public:
    // ---- nobody calls these at present ----
    static GiftItem GetRandomRune3StarFromQuantity(int kind, int quantity) {
        return BelowTop(kind, quantity, 2);
    }
    static GiftItem GetRandomRune5StarFromQuantity(int kind, int quantity) {
        return BelowTop(kind, quantity, 0);
    }
    // Of any kind; here the star counts from 1.
    static GiftItem GetRandomRuneStarFromQuantity(int quantity, int star);
};

// What one entry of a table or a list of gifts gives: itself, or what it stands for. So are draws from a box,
// and pieces of any hero.
std::vector<GiftItem> ExpandGift(const GiftItem& entry, int index = -1, const ShopItemData* bundle = nullptr);
std::vector<GiftItem> ExpandGifts(const std::vector<GiftItem>& entries);
inline void AppendGifts(std::vector<GiftItem>& gifts, const std::vector<GiftItem>& more) {
    gifts.insert(gifts.end(), more.begin(), more.end());
}
