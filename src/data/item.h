// An item: so many of one thing that the game counts, such as 100 gems, a hero or a rune. Rewards, prices and
// table rows are items, and so is most of what a player owns.
#pragma once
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

// In a cell or an attribute an item is written "id@quantity@type", in a list of items "id_quantity_type".
template <>
struct Value<BaseItem> final : ValueType {
    std::string Name() const override { return "item (id@quantity@type)"; }
    bool Parse(void* value, std::string_view text, const ReadContext&) const override;
    std::string Print(const void* value) const override;
    void ToJson(const void* value, Json& json) const override;
    bool FromJson(void* value, const Json& json) const override;
    void Copy(void* to, const void* from) const override;
};
