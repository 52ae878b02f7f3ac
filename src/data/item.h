// An item: so many of one thing that the game counts, such as 100 gems, a hero or a rune. Rewards, prices and
// table rows are items, and so is most of what a player owns.
#pragma once
#include <concepts>
#include <string>

#include "data/item_type.h"
#include "engine/core/type.h"

struct BaseItem {
    int id = 0;
    int quantity = 0;
    ItemType type = ItemType::Ruby;

    BaseItem() = default;
    BaseItem(int id, int quantity, ItemType type) : id(id), quantity(quantity), type(type) {}

    // The same thing, however many of it.
    bool CheckSame(const BaseItem& other) const { return id == other.id && type == other.type; }
    // "id_type": the same for all items that CheckSame holds to be the same.
    std::string GetKeyCheckSame() const;
    // Reads an item cell, "id@quantity@type". What cannot be read is logged and stays 0.
    static BaseItem ParseFromStringValue(std::string_view cell);

    static void Describe(Type<BaseItem>& t);
};

// The names that an item has as a table row, as a reward and as the price of something.
using BaseItemData = BaseItem;
using RewardItemData = BaseItem;
using RewardItem = BaseItem;

// An item on its way to the player, in whatever list of gifts. Whoever takes a gift takes this, since a
// BaseItem would cut off what a rune, a hero or a look brings along; each of them turns into it by itself.
struct GiftItem : BaseItem {
    int star = 0;    // of a rune, from 0
    int level = 0;   // of a rune or a hero
    int idSkin = 0;  // of a SkinHero, whose id is the hero's

    GiftItem() = default;
    GiftItem(int id, int quantity, ItemType type, int star = 0, int level = 0)
        : BaseItem(id, quantity, type), star(star), level(level) {}
    template <std::derived_from<BaseItem> Item>
    GiftItem(const Item& item) : BaseItem(item) {
        if constexpr (requires { item.star; }) star = item.star;
        if constexpr (requires { item.level; }) level = item.level;
        if constexpr (requires { item.idSkin; }) idSkin = item.idSkin;
    }

    static void Describe(Type<GiftItem>& t);
};

// Pieces of the hero whom the player has picked; its id is the hero's.
struct HeroPieceItem : BaseItem {
    using BaseItem::BaseItem;
    static void Describe(Type<HeroPieceItem>& t) { t.Base<BaseItem>(); }
};

struct ListBaseItem {
    std::vector<BaseItem> items;
    static void Describe(Type<ListBaseItem>& t);
};

// In a cell or an attribute an item is written "id@quantity@type", in a list of items "id_quantity_type".
template <>
struct Value<BaseItem> final : RecordValue<BaseItem> {
    std::string Name() const override { return "item (id@quantity@type)"; }
    bool Parse(void* value, std::string_view text, const ReadContext&) const override;
    std::string Print(const void* value) const override;
};
// A gift may go on with its star and its level.
template <>
struct Value<GiftItem> final : RecordValue<GiftItem> {
    std::string Name() const override { return "gift (id@quantity@type, or with @star@level)"; }
    bool Parse(void* value, std::string_view text, const ReadContext&) const override;
    std::string Print(const void* value) const override;
};
