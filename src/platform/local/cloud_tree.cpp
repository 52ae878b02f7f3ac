/*
 * Turns values into rows and back: ForEachLeaf cuts a value into leaves with their stored paths,
 * and AddLeaf joins such leaves again. AddLeaf needs them in the order of their paths, because
 * LastMember compares only with the newest member.
 */
#include "platform/local/cloud_tree.h"

std::string CloudTree::StoredPath(std::string_view path) {
    if (!CloudDatabase::IsPath(path)) throw std::invalid_argument("\"" + std::string(path) + "\" is no path");
    return ReplaceAll(std::string(path.substr(path.starts_with('/'))), "/", std::string(1, kBetween));
}

std::string_view CloudTree::PopLastKey(std::string_view& path) {
    const size_t at = path.rfind(kBetween);
    // Without a tab `at` is npos, and npos + 1 is 0: the whole path is the key, and nothing
    // remains.
    const std::string_view key = path.substr(at + 1);
    path = path.substr(0, at == path.npos ? 0 : at);
    return key;
}

Json& CloudTree::LastMember(Json& object, std::string_view key) {
    if (!object.is_object()) object = Json::object();
    auto& members = object.get_ref<Json::object_t&>();
    if (members.empty() || members.back().first != key) members.emplace_back(std::string(key), Json());
    return members.back().second;
}

void CloudTree::AddLeaf(Json& tree, std::string_view below, std::string_view value) {
    Json* place = &tree;
    while (!below.empty()) {
        // `below` begins with a tab, so the search for the next one starts behind it.
        const size_t end = std::min(below.find(kBetween, 1), below.size());
        place = &LastMember(*place, below.substr(1, end - 1));
        below.remove_prefix(end);
    }
    *place = JsonTree::TryParse(value);
    if (place->is_discarded()) *place = value;
}

void CloudTree::ForEachLeaf(const std::string& path, const Json& value,
                            const std::function<void(const std::string&, const Json&)>& visit) {
    if (value.is_null()) return;
    // Each level adds at least two characters, so this also bounds the recursion.
    if (path.size() > kLongestPath) throw Refused(path.substr(0, 40) + "... is too deep");
    if (!value.is_object()) return visit(path, value);
    for (const auto& [key, member] : value.get_ref<const Json::object_t&>()) {
        if (!CloudDatabase::IsKey(key)) throw Refused("\"" + key.substr(0, 40) + "\" is no key");
        ForEachLeaf(path + kBetween + key, member, visit);
    }
}
