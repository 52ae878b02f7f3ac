/*
 * Turns text into Json trees and back, and offers small operations for building and visiting them.
 * Reading goes through TreeReader, which gets the parser's events and keeps finished values on a
 * stack until the object or list around them closes. Printing is one recursive walk that appends
 * to a single string. The visiting methods announce each entry to UnknownFields before handing it
 * on.
 */
#include "engine/core/json.h"

#include <charconv>
#include <nlohmann/json.hpp>

#include "engine/core/json_member.h"
#include "engine/core/unknown_fields.h"

// The library's own reader adds the members of an object one by one, which copies all those before them, with
// everything below, whenever their list grows. Here they come together, once their number is known.
class TreeReader final : public nlohmann::json_sax<Json> {
  public:
    TreeReader() = default;
    // Of the outermost object it keeps one member.
    explicit TreeReader(std::string_view only) : only(only) {}
    // After a successful parse the outermost value alone is left on the stack. It is moved out, so
    // this works once.
    Json Result() { return std::move(values.front()); }

    bool null() override { return Add(nullptr); }
    bool boolean(bool value) override { return Add(value); }
    bool number_integer(number_integer_t value) override { return Add(value); }
    bool number_unsigned(number_unsigned_t value) override { return Add(value); }
    bool number_float(number_float_t value, const string_t&) override { return Add(value); }
    bool string(string_t& value) override { return Add(std::move(value)); }
    bool binary(binary_t& value) override { return Add(std::move(value)); }
    bool key(string_t& value) override {
        // Only keys directly in the outermost object decide. Within a skipped member `begins` does
        // not grow, so its size stays 1 there and `passed` has to tell the depth.
        if (only && begins.size() == 1 && passed == 0) isPassing = value != *only;
        if (!isPassing) keys.push_back(std::move(value));
        return true;
    }
    bool start_object(size_t) override { return Begin(); }
    bool start_array(size_t) override { return Begin(); }
    bool end_object() override {
        if (passed > 0) return --passed, true;
        // The last member may have been a skipped one; without this reset, Add would drop the
        // finished object as well.
        isPassing = false;
        // Each kept member has left one key and one value, so the last `count` keys belong to this
        // object. In {"x":{"a":1,"b":2}} the inner end finds two values and three keys, and begins
        // at key 1, leaving "x" for the outer object.
        const size_t begin = begins.back(), count = values.size() - begin, firstKey = keys.size() - count;
        Json::object_t members;
        members.reserve(count);
        // When a key is repeated, its last value wins.
        for (size_t i = 0; i < count; ++i)
            members[std::move(keys[firstKey + i])] = std::move(values[begin + i]);
        keys.resize(firstKey);
        return End(std::move(members));
    }
    bool end_array() override {
        if (passed > 0) return --passed, true;
        const auto begin = values.begin() + static_cast<std::ptrdiff_t>(begins.back());
        return End(Json::array_t(std::make_move_iterator(begin), std::make_move_iterator(values.end())));
    }
    bool parse_error(size_t, const std::string&, const nlohmann::detail::exception&) override {
        // Makes sax_parse return false instead of throwing; the callers choose what follows.
        return false;
    }

  private:
    bool Begin() {
        // Inside a skipped member only the depth is counted, and the matching end counts it down.
        isPassing ? void(++passed) : begins.push_back(values.size());
        return true;
    }
    bool Add(Json value) {
        if (!isPassing) values.push_back(std::move(value));
        return true;
    }
    bool End(Json whole) {
        // The parts were moved into `whole`, so their emptied places go and the whole takes their
        // position as one value of the level above.
        values.resize(begins.back());
        begins.pop_back();
        return Add(std::move(whole));
    }

    std::vector<Json> values;       // that still wait for the end of their object or list
    std::vector<std::string> keys;  // of those that are members
    std::vector<size_t> begins;     // the first value of each object and list that is open
    std::optional<std::string_view> only;
    bool isPassing = false;  // a member that is not kept
    int passed = 0;          // the objects and lists within it that are open
};

Json JsonTree::Parse(std::string_view text) {
    Json json = TryParse(text);
    if (json.is_discarded()) json = Json::parse(text);  // which throws, and says where the fault lies
    return json;
}
Json JsonTree::TryParse(std::string_view text) {
    TreeReader reader;
    return Json::sax_parse(text, &reader) ? reader.Result() : Json(Json::value_t::discarded);
}

// The result is still an object, with at most that member: key "b" of {"a":1,"b":[2]} gives
// {"b":[2]}. The skipped parts are parsed too, so a fault in them also leads to the second parse,
// which throws.
Json ParseMember(std::string_view text, std::string_view key) {
    TreeReader reader(key);
    return Json::sax_parse(text, &reader) ? reader.Result() : Json::parse(text);
}

// Whole numbers and plain texts are nearly all that is saved: the library's own writer looks at each letter.
static void Write(const Json& json, std::string& text) {
    auto writeText = [&text](const std::string& value) {
        // Printable ASCII without quote or backslash needs no escaping. Anything else goes to the
        // library, which replaces invalid UTF-8 rather than throwing.
        const bool isPlain =
            std::ranges::all_of(value, [](char c) { return c >= ' ' && c <= '~' && c != '"' && c != '\\'; });
        isPlain ? text.append(1, '"').append(value).append(1, '"')
                : text.append(Json(value).dump(-1, ' ', false, Json::error_handler_t::replace));
    };
    if (const auto* members = json.get_ptr<const Json::object_t*>()) {
        text += '{';
        for (const auto& [key, value] : *members) {
            // The first member is known by its address, so the loop must go by reference.
            if (&key != &members->front().first) text += ',';
            writeText(key);
            text += ':';
            Write(value, text);
        }
        text += '}';
    } else if (const auto* entries = json.get_ptr<const Json::array_t*>()) {
        text += '[';
        for (const Json& value : *entries) {
            if (&value != &entries->front()) text += ',';
            Write(value, text);
        }
        text += ']';
    } else if (const std::string* value = JsonTree::Text(json)) {
        writeText(*value);
    } else if (json.is_number_integer()) {
        // Enough for both extremes: the largest uint64_t has 20 digits, the smallest int64_t 19
        // and a minus.
        char digits[20];
        // Unsigned numbers count as integers too; read as int64_t, the upper half of their range
        // would come out negative.
        const auto end = json.is_number_unsigned()
                             ? std::to_chars(digits, std::end(digits), json.get<uint64_t>())
                             : std::to_chars(digits, std::end(digits), json.get<int64_t>());
        text.append(digits, end.ptr);
    } else if (json.is_boolean()) {
        text += json.get<bool>() ? "true" : "false";
    } else {
        text += json.dump();
    }
}
std::string JsonTree::Print(const Json& json) {
    std::string text;
    Write(json, text);
    return text;
}

void JsonTree::SetText(Json& json, std::string text) { json = std::move(text); }
void JsonTree::SetNumber(Json& json, int64_t number) { json = number; }
void JsonTree::SetNull(Json& json) { json = nullptr; }
bool JsonTree::IsNull(const Json& json) { return json.is_null(); }

const std::string* JsonTree::Text(const Json& json) { return json.get_ptr<const std::string*>(); }

bool JsonTree::Number(const Json& json, int64_t& number) {
    // Keeps the conversion within int64_t, which ends near 9.22e18. Written as a negation, the
    // test refuses NaN too. Smaller fractions are cut: 2.9 gives 2.
    if (json.is_number_float() && !(std::abs(json.get<double>()) < 9e18)) return false;
    return json.is_number() && (number = json.get<int64_t>(), true);
}

void JsonTree::MakeList(Json& json) { json = Json::array(); }
// The new entry is null until the caller fills it; the reference holds only until the list grows
// again.
Json& JsonTree::Add(Json& list) {
    list.push_back(nullptr);
    return list.back();
}
void JsonTree::MakeObject(Json& json) { json = Json::object(); }
// Appends without looking for an equal key, so the caller has to name each member once. The object
// must exist already, by MakeObject for instance, or get_ref throws. The reference is good until
// the next member is added.
Json& JsonTree::Member(Json& object, const std::string& key) {
    auto& members = object.get_ref<Json::object_t&>();
    // The library would copy those before it, with everything below them, whenever their list grows.
    if (members.size() == members.capacity()) {
        Json::object_t more;
        // Room grows from 8 to 16, 32 and so on, so moving stays rare.
        more.reserve(std::max<size_t>(8, 2 * members.size()));
        for (auto& [name, value] : members) more.emplace_back(name, std::move(value));
        members = std::move(more);
    }
    return members.emplace_back(key, nullptr).second;
}

bool JsonTree::ForEachItem(const Json& list, const std::function<void(const Json&)>& visit) {
    if (!list.is_array()) return false;
    for (size_t i = 0; i < list.size(); ++i) {
        // Stands for this entry while it is visited, and ends before the next begins.
        UnknownFields::Inside entry(i, list[i]);
        entry.IsOfLaterVersion() ? entry.Pass() : visit(list[i]);
    }
    return true;
}

bool JsonTree::ForEachMember(const Json& object,
                             const std::function<void(const std::string&, const Json&)>& visit) {
    // False means that this is no object; an empty one gives true without a visit.
    if (!object.is_object()) return false;
    for (const auto& [key, item] : object.items()) {
        UnknownFields::Inside entry(key, item);
        entry.IsOfLaterVersion() ? entry.Pass() : visit(key, item);
    }
    return true;
}
