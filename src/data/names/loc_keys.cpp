/*
 * Builds text keys from patterns and numbers. GetFormat fills the places of a pattern, or logs an
 * error and returns an empty string; the two item methods pass their type and id through it.
 */
#include "data/names/loc_keys.h"

#include "engine/core/log.h"

std::string LocalizeKey::GetFormat(std::string_view value, std::initializer_list<FormatValue> args) {
    const auto text = TryFormat(value, args);
    if (!text) Log::Error("\"" + std::string(value) + "\" has a place that no value fills");
    return text.value_or("");
}

std::string LocalizeKey::GetItemNameKey(ItemType type, int id) {
    return std::string(ITEM_NAME_) + GetFormat("{0}_{1}", {static_cast<int>(type), id});
}

std::string LocalizeKey::GetDetailsItemKey(ItemType itemType, int id) {
    return GetFormat(DETAILS_ITEM_, {static_cast<int>(itemType), id});
}
