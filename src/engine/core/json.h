// Trees of saved data. This header stays light, because nearly everything includes it: whoever takes a tree
// apart himself includes <nlohmann/json.hpp> too.
#pragma once
#include <functional>
#include <nlohmann/json_fwd.hpp>
#include <string>

using Json = nlohmann::ordered_json;

struct JsonTree {
    // Reader and writer are compiled once, here. A broken text throws, or is tried and `is_discarded()`.
    static Json Parse(std::string_view text);
    static Json TryParse(std::string_view text);
    // On one line; bytes that are no text are replaced.
    static std::string Print(const Json& json);

    static void SetText(Json& json, std::string text);
    static void SetNumber(Json& json, int64_t number);
    static void SetNull(Json& json);
    static bool IsNull(const Json& json);
    // None when it holds something else.
    static const std::string* Text(const Json& json);
    static bool Number(const Json& json, int64_t& number);

    static void MakeList(Json& json);
    static Json& Add(Json& list);
    static void MakeObject(Json& json);
    static Json& Member(Json& object, const std::string& key);  // a new one: none may have that name yet
    // Both answer false when it is no list, or no object.
    static bool ForEachItem(const Json& list, const std::function<void(const Json&)>& visit);
    static bool ForEachMember(const Json& object,
                              const std::function<void(const std::string&, const Json&)>& visit);
};
