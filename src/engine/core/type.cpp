/*
 * Describes C++ types at run time and moves their values between memory, text and JSON. A TypeInfo
 * holds a list of fields, each with a byte offset and a ValueType that can read, write and copy
 * what lies there, so saving, loading and copying an object are loops over that list. Loading also
 * reports to UnknownFields what no field takes. The second half implements the converters for
 * plain types, most of which parse and print text and use that for JSON too.
 */
#include "engine/core/type.h"

#include <charconv>
#include <nlohmann/json.hpp>

#include "engine/core/log.h"
#include "engine/core/unknown_fields.h"

// With no list to collect into, the message goes to the log at once.
void ReadContext::Fault(std::string_view what) const {
    std::string line = (place.empty() ? "" : place + ": ") + std::string(what);
    if (faults)
        faults->push_back(line);
    else
        Log::Error(line);
}

// The offsets count from the start of the whole object, also for bases of bases. The type itself
// is not in the list, so asking for it gives nullopt.
std::optional<std::ptrdiff_t> TypeInfo::FindBase(const std::type_info& base) const {
    for (const BaseInfo& known : bases)
        if (*known.type == base) return known.offset;
    return std::nullopt;
}

// The lists are filled by describe while the object is being constructed, so a finished TypeInfo
// is complete.
TypeInfo::TypeInfo(std::string_view name, void (*describe)(TypeInfo&)) : name(name) { describe(*this); }
TypeInfo::~TypeInfo() = default;

void TypeInfo::AddBase(const TypeInfo& base, const std::type_info& type, std::ptrdiff_t shift) {
    // The fields are copied with their flags and moved to where the base lies: offset 8 in a base
    // that begins at 16 becomes 24. Later changes to the copy leave the base's own list alone.
    for (const FieldInfo& field : base.fields) fields.emplace_back(field).offset += shift;
    actions.insert(actions.end(), base.actions.begin(), base.actions.end());
    bases.push_back({&type, shift});
    for (const BaseInfo& further : base.bases) bases.push_back({further.type, further.offset + shift});
}

// The stored key equals the name until Json() replaces it. The returned reference stays valid
// while more fields are appended, because a deque does not move its elements then. Names are
// views, so their text must outlive this object.
FieldInfo& TypeInfo::AddField(std::string_view fieldName, const ValueType& value, std::ptrdiff_t offset) {
    return fields.emplace_back(
        FieldInfo{.name = fieldName, .json = fieldName, .value = &value, .offset = offset});
}

void TypeInfo::AddAction(const ActionInfo& action) { actions.push_back(action); }

// Searching from the back lets a type's own field win over one of the same name that AddBase
// copied in earlier.
const FieldInfo* TypeInfo::FindField(std::string_view fieldName) const {
    for (size_t i = fields.size(); i-- > 0;)
        if (fields[i].name == fieldName) return &fields[i];
    return nullptr;
}

// Last one first, as in FindField, so a redeclared action hides that of the base.
const ActionInfo* TypeInfo::FindAction(std::string_view actionName) const {
    for (size_t i = actions.size(); i-- > 0;)
        if (actions[i].name == actionName) return &actions[i];
    return nullptr;
}

bool ValueType::ParseTree(void* value, std::string_view text) const {
    Json json = JsonTree::TryParse(text);
    return !json.is_discarded() && FromJson(value, json);
}

std::string ValueType::PrintTree(const void* value) const {
    Json json;
    ToJson(value, json);
    return JsonTree::Print(json);
}

Json TypeInfo::ToJson(const void* object) const {
    Json json = Json::object();
    ToJson(object, json);
    return json;
}

// The target must already be an object, otherwise get_ref throws. Members are appended without a
// check for duplicates, so two saved fields with one key would both be written.
void TypeInfo::ToJson(const void* object, Json& json) const {
    // Each name stands there once, so nobody has to look for it.
    auto& members = json.get_ref<Json::object_t&>();
    members.reserve(members.size() + fields.size());
    for (const FieldInfo& field : fields)
        if (!field.isRuntime)
            field.value->ToJson(field.At(object), members.emplace_back(field.json, nullptr).second);
}

// Reads one member with its key noted as the current place, so that whatever is left over below it
// is filed under that key.
static bool ReadField(const FieldInfo& field, void* own, const Json& json) {
    UnknownFields::Inside place(field.json, json);
    auto written = [&field, own] {
        Json text;
        field.value->ToJson(own, text);
        return text;
    };
    // What holds nothing may have held it.
    if (place.IsOfLaterVersion() && written().is_null()) return place.Pass(), true;
    // The right side runs only after a failed read, so written() shows what was taken. If
    // PassNameless can keep the members that are missing there, the read counts as a success.
    return field.value->FromJson(own, json) || place.PassNameless(written());
}

bool TypeInfo::FromJson(void* object, const Json& json) const {
    if (!json.is_object()) return false;
    UnknownFields::SetType(*this);
    bool fits = true;
    // Counts the members found under their stored key. One found only by field name is not
    // counted, which merely makes PassUnknown run, and that accepts both names.
    size_t known = 0;
    auto next = json.begin();  // they are written in the order of the fields
    for (const FieldInfo& field : fields) {
        if (field.isRuntime) continue;
        // Tries the expected member before searching. With fields a, b, c and members a, c, the
        // search for b fails and leaves next at c, so c matches at once.
        auto it = next != json.end() && next.key() == field.json ? next : json.find(field.json);
        known += it != json.end();
        if (it == json.end()) it = json.find(field.name);  // settings are written by hand
        if (it == json.end()) continue;
        next = std::next(it);
        // Such a member still counts as known, so it is not kept as an unknown one. Null leaves
        // the field as it is.
        if (field.isWriteOnly || it->is_null()) continue;
        fits &= ReadField(field, field.At(object), *it);
    }
    if (known != json.size()) UnknownFields::PassUnknown(json, *this);
    return fits;
}

// Runtime fields are copied too, while computed ones do nothing in their Copy.
void TypeInfo::Copy(void* to, const void* from) const {
    for (const FieldInfo& field : fields) field.value->Copy(field.At(to), field.At(from));
}

// Only these spellings count; any other text leaves the value untouched.
bool Value<bool>::Read(bool& value, std::string_view text) const {
    text = Trim(text);
    if (text == "true" || text == "True" || text == "TRUE" || text == "1") return value = true, true;
    if (text == "false" || text == "False" || text == "FALSE" || text == "0") return value = false, true;
    return false;
}
std::string Value<bool>::Write(const bool& value) const { return value ? "true" : "false"; }
void Value<bool>::ToJson(const void* value, Json& json) const { json = *static_cast<const bool*>(value); }
bool Value<bool>::FromJson(void* value, const Json& json) const {
    if (json.is_boolean()) return *static_cast<bool*>(value) = json.get<bool>(), true;
    // Any integer other than 0 means true.
    if (json.is_number_integer()) return *static_cast<bool*>(value) = json.get<int64_t>() != 0, true;
    return PlainValue::FromJson(value, json);
}

// Whole numbers pass through int64_t. A fraction is cut off, so 3.7 is read as 3, but a float
// beyond 9e18 is refused first because converting one outside the range is undefined. For int the
// number must survive narrowing: 3000000000 would turn into -1294967296 and is refused. JSON that
// is no number is tried as text.
#define NUMBER_VALUE(T, print)                                                                           \
    bool Value<T>::Read(T& value, std::string_view text) const { return ParseNumber(text, value); }      \
    std::string Value<T>::Write(const T& value) const { return print(value); }                           \
    void Value<T>::ToJson(const void* value, Json& json) const { json = *static_cast<const T*>(value); } \
    bool Value<T>::FromJson(void* value, const Json& json) const {                                       \
        if (!json.is_number()) return PlainValue::FromJson(value, json);                                 \
        if constexpr (std::is_integral_v<T>)                                                             \
            if (json.is_number_float() && std::abs(json.get<double>()) > 9e18) return false;             \
        auto number = json.get<std::conditional_t<std::is_integral_v<T>, int64_t, T>>();                 \
        if constexpr (std::is_same_v<T, int>)                                                            \
            if (number != static_cast<int>(number)) return false;                                        \
        return *static_cast<T*>(value) = static_cast<T>(number), true;                                   \
    }
NUMBER_VALUE(int, std::to_string)
NUMBER_VALUE(int64_t, std::to_string)
NUMBER_VALUE(float, FormatFloat)
NUMBER_VALUE(double, [](double d) { return JsonTree::Print(Json(d)); })

bool Value<std::string>::Read(std::string& value, std::string_view text) const { return value = text, true; }
std::string Value<std::string>::Write(const std::string& value) const { return value; }
void Value<std::string>::ToJson(const void* value, Json& json) const {
    json = *static_cast<const std::string*>(value);
}
bool Value<std::string>::FromJson(void* value, const Json& json) const {
    return PlainValue::FromJson(value, json);
}

// The count must match exactly, so "1 2 3" is no Vec2. A failure may leave the array partly
// filled, which is why callers pass a local one and assign the value only on success.
static bool ReadNumbers(std::string_view text, float* numbers, size_t count) {
    std::vector<std::string_view> words = Words(text);
    if (words.size() != count) return false;
    for (size_t i = 0; i < count; ++i)
        if (!ParseNumber(words[i], numbers[i])) return false;
    return true;
}

// Value<T> declares both overrides for each plain type, so they need a body even where the text
// form is enough.
#define TEXT_JSON(T)                                                                                \
    void Value<T>::ToJson(const void* value, Json& json) const { PlainValue::ToJson(value, json); } \
    bool Value<T>::FromJson(void* value, const Json& json) const { return PlainValue::FromJson(value, json); }
TEXT_JSON(Vec2)
TEXT_JSON(Rect)
TEXT_JSON(Color)

bool Value<Vec2>::Read(Vec2& value, std::string_view text) const {
    float n[2];
    return ReadNumbers(text, n, 2) && (value = {n[0], n[1]}, true);
}
std::string Value<Vec2>::Write(const Vec2& v) const { return FormatFloat(v.x) + " " + FormatFloat(v.y); }

bool Value<Rect>::Read(Rect& value, std::string_view text) const {
    float n[4];
    return ReadNumbers(text, n, 4) && (value = {n[0], n[1], n[2], n[3]}, true);
}
std::string Value<Rect>::Write(const Rect& r) const {
    return FormatFloat(r.x) + " " + FormatFloat(r.y) + " " + FormatFloat(r.w) + " " + FormatFloat(r.h);
}

bool Value<Color>::Read(Color& value, std::string_view text) const {
    text = Trim(text);
    if (text.starts_with('#')) text.remove_prefix(1);
    if (text.size() != 6 && text.size() != 8) return false;
    uint32_t hex = 0;
    const char* const end = text.data() + text.size();
    // Stopping before the end means that a character was no hex digit.
    if (std::from_chars(text.data(), end, hex, 16).ptr != end) return false;
    // With eight digits the last two are the alpha: FF000080 gives colour FF0000 and alpha 128 /
    // 255, about 0.5.
    value = text.size() == 6 ? Color::FromHex(hex) : Color::FromHex(hex >> 8, (hex & 255) / 255.0f);
    return true;
}
std::string Value<Color>::Write(const Color& c) const {
    char text[9];
    // Clamping keeps each part within two digits, so the eight digits and the closing zero fit the
    // buffer. A part of 0.5 gives 127.5, rounded to 128 and written as 80.
    auto byte = [](float part) { return static_cast<unsigned>(std::lround(Clamp01(part) * 255)); };
    std::snprintf(text, sizeof text, "%02X%02X%02X%02X", byte(c.r), byte(c.g), byte(c.b), byte(c.a));
    return text;
}
