/*
 * Turns items and gifts into text and back, and names their fields for tables and JSON. Text is
 * split into parts, ReadParts fills the first three, and a gift may add star and level. The Value
 * parsers report failure to their caller, while ParseFromStringValue logs it and returns an item
 * regardless.
 */
#include "data/item.h"

#include "data/names/columns.h"
#include "engine/core/log.h"

void BaseItem::Describe(Type<BaseItem>& t) {
    t.Field(Column::id, &BaseItem::id).Json("i");
    t.Field(Column::quantity, &BaseItem::quantity).Json("q");
    t.Field(Column::type, &BaseItem::type).Json("t");
}

void GiftItem::Describe(Type<GiftItem>& t) {
    t.Base<BaseItem>();
    t.Field("star", &GiftItem::star);
    t.Field(Column::LEVEL, &GiftItem::level);
    t.Field(Column::SKIN_ID, &GiftItem::idSkin);
}

void ListBaseItem::Describe(Type<ListBaseItem>& t) { t.Field("items", &ListBaseItem::items); }

// Leaves out the quantity, so 5 and 50 of the same thing share a key: id 3 of type number 7 gives
// "3_7".
std::string BaseItem::GetKeyCheckSame() const {
    return std::to_string(id) + "_" + std::to_string(static_cast<int>(type));
}

// Reads as far as the parts are numbers; true when all three are.
static bool ReadParts(const std::vector<std::string_view>& parts, BaseItem& item) {
    // Each size check stands before the access it guards. The chain stops at the first part that
    // fails, with the fields before it already filled.
    return ParseNumber(parts[0], item.id) && parts.size() > 1 && ParseNumber(parts[1], item.quantity) &&
           parts.size() > 2 && ValueOf<ItemType>().Parse(&item.type, parts[2], {});
}

BaseItem BaseItem::ParseFromStringValue(std::string_view cell) {
    BaseItem item;
    if (!ReadParts(Split(cell, Column::SPLIT_LIST_CHAR), item))
        Log::Error("\"" + std::string(cell) + "\" is no item (id@quantity@type)");
    return item;
}

static std::vector<std::string_view> PartsOfItem(std::string_view text) {
    return Split(text, text.find(Column::SPLIT_LIST_CHAR) == std::string_view::npos
                           ? Column::SPLIT_ITEM
                           : Column::SPLIT_LIST_CHAR);
}

bool Value<BaseItem>::Parse(void* value, std::string_view text, const ReadContext&) const {
    // Read into a local item first, so a text that fails leaves the target as it was.
    BaseItem item;
    if (!ReadParts(PartsOfItem(text), item)) return false;
    *static_cast<BaseItem*>(value) = item;
    return true;
}
std::string Value<BaseItem>::Print(const void* value) const {
    const auto& item = *static_cast<const BaseItem*>(value);
    return std::to_string(item.id) + "@" + std::to_string(item.quantity) + "@" +
           std::to_string(static_cast<int>(item.type));
}

bool Value<GiftItem>::Parse(void* value, std::string_view text, const ReadContext&) const {
    const std::vector<std::string_view> parts = PartsOfItem(text);
    GiftItem gift;
    // Star and level may be missing, but once there they must be numbers. Parts after the fifth
    // are ignored.
    if (!ReadParts(parts, gift) || (parts.size() > 3 && !ParseNumber(parts[3], gift.star)) ||
        (parts.size() > 4 && !ParseNumber(parts[4], gift.level)))
        return false;
    *static_cast<GiftItem*>(value) = gift;
    return true;
}
std::string Value<GiftItem>::Print(const void* value) const {
    const auto& gift = *static_cast<const GiftItem*>(value);
    const std::string item = ValueOf<BaseItem>().Print(static_cast<const BaseItem*>(&gift));
    // Star and level are written together or not at all, since the reader goes by position: level
    // 2 with star 0 ends in "@0@2".
    if (gift.star == 0 && gift.level == 0) return item;
    return item + "@" + std::to_string(gift.star) + "@" + std::to_string(gift.level);
}
