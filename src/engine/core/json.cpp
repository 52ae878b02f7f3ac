#include "engine/core/json.h"

#include <nlohmann/json.hpp>

#include "engine/core/unread.h"

Json JsonTree::Parse(std::string_view text) { return Json::parse(text); }
Json JsonTree::TryParse(std::string_view text) { return Json::parse(text, nullptr, false); }
std::string JsonTree::Print(const Json& json) {
    return json.dump(-1, ' ', false, Json::error_handler_t::replace);
}

void JsonTree::SetText(Json& json, std::string text) { json = std::move(text); }
void JsonTree::SetNumber(Json& json, int64_t number) { json = number; }
void JsonTree::SetNull(Json& json) { json = nullptr; }
bool JsonTree::IsNull(const Json& json) { return json.is_null(); }

const std::string* JsonTree::Text(const Json& json) { return json.get_ptr<const std::string*>(); }

bool JsonTree::Number(const Json& json, int64_t& number) {
    if (json.is_number_float() && !(std::abs(json.get<double>()) < 9e18)) return false;
    return json.is_number() && (number = json.get<int64_t>(), true);
}

void JsonTree::MakeList(Json& json) { json = Json::array(); }
Json& JsonTree::Add(Json& list) {
    list.push_back(nullptr);
    return list.back();
}
void JsonTree::MakeObject(Json& json) { json = Json::object(); }
Json& JsonTree::Member(Json& object, const std::string& key) { return object[key]; }

bool JsonTree::ForEachItem(const Json& list, const std::function<void(const Json&)>& visit) {
    if (!list.is_array()) return false;
    for (size_t i = 0; i < list.size(); ++i) {
        Unread::Inside entry(i, list[i]);
        entry.IsOfLater() ? entry.Pass() : visit(list[i]);
    }
    return true;
}

bool JsonTree::ForEachMember(const Json& object,
                             const std::function<void(const std::string&, const Json&)>& visit) {
    if (!object.is_object()) return false;
    for (const auto& [key, item] : object.items()) {
        Unread::Inside entry(key, item);
        entry.IsOfLater() ? entry.Pass() : visit(key, item);
    }
    return true;
}
