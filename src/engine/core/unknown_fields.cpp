/*
 * Keeps the parts of a JSON tree that the reading code has no place for, so that they can be put
 * back when the data is written again. CollectWhile runs a read with a root place, and the places
 * below it form a chain through outer, the innermost one being the thread's current place. What is
 * passed on goes into a tree of Parts that mirrors the path to it. AddTo later walks that tree
 * alongside freshly written JSON. A separate check searches saved text for a version newer than
 * the running one.
 */
#include "engine/core/unknown_fields.h"

#include <nlohmann/json.hpp>

#include "engine/core/app.h"
#include "engine/core/type.h"

// While this is null nothing is being collected, and SetType and PassUnknown do nothing.
constinit thread_local UnknownFields::Inside* UnknownFields::inside = nullptr;
constinit thread_local UnknownFields::IsOfLaterVersion UnknownFields::isOfLaterVersion = nullptr;

// Of one object or list.
struct UnknownFields::Part {
    struct Below {
        size_t index;
        std::string key;  // of a member; or that by which the entries of the list are told apart,
        Json id;          // since others may come and go before this one
        std::unique_ptr<Part> part;
    };
    // Members passed from an object are kept by key, those from a list in order. The places in
    // between lead to deeper Parts.
    Json members = Json::object(), entries = Json::array();
    std::vector<Below> below;

    static Json* Find(const Below& place, Json& written);
    void AddTo(Json& written) const;
};

UnknownFields UnknownFields::CollectWhile(IsOfLaterVersion later, const std::function<void()>& read) {
    const Json none;
    Inside top("", none);
    const auto all = std::make_shared<Part>();
    // The root has its Part from the start, which is where the climb in Own ends.
    top.part = all.get();
    // Restores the former place and test even when read throws, and before top is destroyed.
    struct Turn {
        Inside* const before;
        const IsOfLaterVersion known;
        ~Turn() { inside = before, isOfLaterVersion = known; }
    } const turn{std::exchange(inside, &top), std::exchange(isOfLaterVersion, later)};
    read();
    UnknownFields unread;
    if (!all->members.empty() || !all->below.empty()) unread.all = all;
    return unread;
}

// ---- what needs an update ----

bool UnknownFields::IsEarlier(std::string_view version, std::string_view than) {
    auto numbers = [](std::string_view text) {
        std::vector<int> parts;
        for (std::string_view part : Split(text, '.')) ParseNumber(part, parts.emplace_back());
        return parts;
    };
    // Vectors compare number by number, so 1.9 is earlier than 1.10, and 1.2 is earlier than
    // 1.2.0.
    return numbers(version) < numbers(than);
}

bool UnknownFields::NeedsUpdate(std::string_view saved) {
    // Within a player's words the quotes would be escaped.
    static const std::string kStart = "{\"" + std::string(kNeeds) + "\":\"";
    for (size_t at = saved.find(kStart); at != saved.npos; at = saved.find(kStart, at)) {
        at += kStart.size();
        // Without a closing quote the length is huge and substr stops at the end of the text.
        if (IsEarlier(App::kVersion, saved.substr(at, saved.find('"', at) - at))) return true;
    }
    return false;
}

// ---- reading ----

static const FieldInfo* FindId(const TypeInfo* type) {
    // The first of these names that the type has wins.
    for (const char* name : {"uId", "id", "name"})
        if (const FieldInfo* field = type ? type->FindField(name) : nullptr) return field;
    return nullptr;
}

// Creates the Part on first use, and those of the outer places with it, so places where nothing
// was left over take no room.
UnknownFields::Part& UnknownFields::Inside::Own() {
    if (part) return *part;
    Part::Below below{index, std::string(key), nullptr, std::make_unique<Part>()};
    // Needs the type that TypeInfo::FromJson sets before it reads any field. Without an id the
    // entry is known by its index alone.
    if (const FieldInfo* id = isEntry ? FindId(type) : nullptr; id && value.contains(id->json))
        below.key = id->json, below.id = value[below.key];
    // Stays valid when the vector grows, since the Part itself lives on the heap.
    part = below.part.get();
    outer->Own().below.push_back(std::move(below));
    return *part;
}

void UnknownFields::Inside::Pass() {
    if (!outer) return;
    Part& around = outer->Own();
    // Own appended this place last to the outer list, so the last element is the one to drop.
    // Keeping it would store the same content twice.
    if (std::exchange(part, nullptr)) around.below.pop_back();  // it goes with the whole
    if (isEntry)
        around.entries.push_back(value);
    else
        around.members[std::string(key)] = value;
}

// Serves values without a described type, such as a map with a key that cannot be parsed: the
// entries that were read appear in written, the others are kept.
bool UnknownFields::Inside::PassNameless(const Json& written) {
    bool isAny = false;
    if (outer && !type && value.is_object() && written.is_object())
        for (const auto& member : value.items())
            if (!written.contains(member.key())) Inside(member.key(), member.value()).Pass(), isAny = true;
    return isAny;
}

void UnknownFields::SetType(const TypeInfo& type) {
    if (inside) inside->type = &type;
}

void UnknownFields::PassUnknown(const Json& object, const TypeInfo& type) {
    if (!inside) return;
    for (const auto& member : object.items()) {
        // Matches both names because TypeInfo::FromJson reads a member under either.
        auto isIt = [&](const FieldInfo& f) { return f.json == member.key() || f.name == member.key(); };
        if (std::ranges::none_of(type.fields, isIt)) Inside(member.key(), member.value()).Pass();
    }
}

// ---- writing ----

Json* UnknownFields::Part::Find(const Below& place, Json& written) {
    // Asks first, because operator[] would add a missing key.
    if (written.is_object()) return written.contains(place.key) ? &written[place.key] : nullptr;
    auto isIt = [&place](const Json& entry) {
        return place.id.is_null() || (entry.is_object() && entry.value(place.key, Json()) == place.id);
    };
    if (!written.is_array()) return nullptr;
    // The old index is tried first, then the id. If the entry with id 7 was at index 2 and an
    // earlier one is gone, index 2 does not match and the search finds it at 1.
    if (place.index < written.size() && isIt(written[place.index])) return &written[place.index];
    const auto moved = place.id.is_null() ? written.end() : std::ranges::find_if(written, isIt);
    return moved == written.end() ? nullptr : &*moved;
}

void UnknownFields::Part::AddTo(Json& written) const {
    // Deeper places come first, while the list holds only what was written, so an old index cannot
    // hit an entry appended below.
    for (const Below& place : below)
        if (Json* found = Find(place, written)) place.part->AddTo(*found);
    // Looking up a missing key creates a null, so missing and null members are both filled in,
    // while any other written value wins.
    if (written.is_object())
        for (const auto& member : members.items())
            if (Json& own = written[member.key()]; own.is_null()) own = member.value();
    if (written.is_array()) written.insert(written.end(), entries.begin(), entries.end());
}
void UnknownFields::AddTo(Json& written) const {
    if (all) all->AddTo(written);
}
