#include <nlohmann/json.hpp>

#include "data/item.h"

#include "engine/core/log.h"

void BaseItem::Describe(Type<BaseItem>& t) {
    t.Field("id", &BaseItem::id).Json("i");
    t.Field("quantity", &BaseItem::quantity).Json("q");
    t.Field("type", &BaseItem::type).Json("t");
}

std::string BaseItem::GetKeyCheckSame() const {
    return std::to_string(id) + "_" + std::to_string(static_cast<int>(type));
}

// Reads as far as the parts are numbers; true when all three are.
static bool ReadParts(std::string_view cell, char separator, BaseItem& item) {
    std::vector<std::string_view> parts = Split(cell, separator);
    return ParseNumber(parts[0], item.id) && parts.size() > 1 && ParseNumber(parts[1], item.quantity) &&
           parts.size() > 2 && ValueOf<ItemType>().Parse(&item.type, parts[2], {});
}

BaseItem BaseItem::ParseFromStringValue(std::string_view cell) {
    BaseItem item;
    if (!ReadParts(cell, '@', item))
        Log::Error("\"" + std::string(cell) + "\" is no item (id@quantity@type)");
    return item;
}

bool Value<BaseItem>::Parse(void* value, std::string_view text, const ReadContext&) const {
    BaseItem item;
    if (!ReadParts(text, text.find('@') == std::string_view::npos ? '_' : '@', item)) return false;
    *static_cast<BaseItem*>(value) = item;
    return true;
}
std::string Value<BaseItem>::Print(const void* value) const {
    const auto& item = *static_cast<const BaseItem*>(value);
    return std::to_string(item.id) + "@" + std::to_string(item.quantity) + "@" +
           std::to_string(static_cast<int>(item.type));
}
void Value<BaseItem>::ToJson(const void* value, Json& json) const {
    json = Json::object();
    TypeOf<BaseItem>().ToJson(value, json);
}
bool Value<BaseItem>::FromJson(void* value, const Json& json) const {
    return TypeOf<BaseItem>().FromJson(value, json);
}
void Value<BaseItem>::Copy(void* to, const void* from) const {
    *static_cast<BaseItem*>(to) = *static_cast<const BaseItem*>(from);
}
