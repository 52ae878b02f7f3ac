/*
 * Loads the player's records from the Preferences and writes them back with little delay to the
 * game. LoadAndInsertData falls back on a copy and puts aside a text that cannot be read. Changed
 * records queue by key in AutoSaveData; when its timer runs out, OnFrame copies the player, a
 * worker turns the copy into texts, and the next frame writes them. Save does it at once and
 * overtakes a snapshot under way.
 */
#include "player/record.h"

#include <future>
#include <nlohmann/json.hpp>

#include "data/names/pref_keys.h"
#include "engine/core/app.h"
#include "engine/core/worker.h"
#include "engine/storage/disk_state.h"
#include "engine/storage/preferences.h"
#include "player/base_user.h"

// The child gets its saver before InitAll, which hands it on to the child's own children. Without
// a saver of its own, a parent that is an IData serves as one.
void IChildrenData::Adopt(IChildrenData& child) {
    child.SetDataSave(dataSave ? dataSave : dynamic_cast<IData*>(this));
    child.InitAll();
}

void IChildrenData::InitAll() {
    for (IChildrenData* child : Children()) Adopt(*child);
    InitData();
}

void IChildrenData::RefreshAll() {
    for (IChildrenData* child : Children()) child->RefreshAll();
    RefreshData();
}

void IChildrenData::AddStackSaveData() {
    if (dataSave)
        dataSave->AddStackSaveData();
    else
        Log::Error("[Data] Data save null");
}

// ---- fields of later versions ----

// "+" are the members that are new, ">" those of its members, by key or place. An entry of a list is known by
// its id, since others may come and go before it.
static Json FieldsBeyond(const Json& stored, const Json& written) {
    // Stays null until something is found, which tells the callers that nothing is beyond. Stored
    // {"b":{"c":2,"d":3}} against written {"b":{"c":2}} gives {">":{"b":{"+":{"d":3}}}}.
    Json beyond;
    auto compare = [&](const std::string& key, const Json& old, const Json& now) {
        Json inner = FieldsBeyond(old, now);
        if (inner.is_null()) return;
        if (stored.is_array() && old.is_object() && old.contains("i")) inner["i"] = old["i"];
        beyond[">"][key] = std::move(inner);
    };
    if (stored.is_object() && written.is_object())
        for (const auto& member : stored.items())
            if (const auto known = written.find(member.key()); known != written.end())
                compare(member.key(), member.value(), *known);
            else
                beyond["+"][member.key()] = member.value();
    if (stored.is_array() && written.is_array())
        for (size_t i = 0; i < std::min(stored.size(), written.size()); ++i)
            compare(std::to_string(i), stored[i], written[i]);
    return beyond;
}

// Only fills gaps: a member that the record has written itself is not replaced.
static void AddFields(Json& record, const Json& beyond) {
    if (const auto added = beyond.find("+"); added != beyond.end() && record.is_object())
        for (const auto& member : added->items())
            if (!record.contains(member.key())) record[member.key()] = member.value();
    const auto inner = beyond.find(">");
    if (inner == beyond.end()) return;
    for (const auto& member : inner->items()) {
        // Stays null where the member is gone or the list is too short. If another id stands at
        // that place, the fields are left out rather than put on the wrong entry.
        Json* place = nullptr;
        if (record.is_object() && record.contains(member.key())) place = &record[member.key()];
        if (record.is_array() && std::stoul(member.key()) < record.size())
            place = &record[std::stoul(member.key())];
        const auto id = member.value().find("i");
        if (place && (id == member.value().end() || (place->is_object() && place->value("i", Json()) == *id)))
            AddFields(*place, member.value());
    }
}

void UnknownFields::Take(const Json& stored, const TypeInfo& type, const void* loaded) {
    Json beyond = FieldsBeyond(stored, type.ToJson(loaded));
    fields = beyond.is_null() ? nullptr : std::make_shared<const Json>(std::move(beyond));
}
void UnknownFields::AddTo(Json& record) const {
    if (fields) AddFields(record, *fields);
}

void IData::AddStackSaveData() { AutoSaveData::Instance().AddStack(key, this); }
void IData::SaveData() {
    AddStackSaveData();
    AutoSaveData::Instance().SaveSoon();
}

std::string IData::LoadData() const { return Preferences::Instance().GetText(key); }
void IData::ClearData() { Preferences::Instance().Delete(key); }

// A record that writes nothing gives an empty text, for which Write deletes the key.
std::string IData::Text() const {
    Json json;
    ToJson(json);
    // A name from elsewhere may hold broken characters; nothing else may be lost for them.
    return json.is_null() ? "" : JsonTree::Print(json);
}

// The first key of that record under which nothing, or the same text, is kept.
static std::string KeyAside(std::string_view key, const std::string& text) {
    const Preferences& preferences = Preferences::Instance();
    // A different text kept earlier is not overwritten, and the same one finds its own key again,
    // so repeated loads do not pile up copies.
    for (int i = 1;; ++i) {
        std::string aside = std::string(key) + ".broken" + std::to_string(i);
        if (!preferences.Has(aside) || preferences.GetText(aside) == text) return aside;
    }
}

// Takes over what fits, and answers why not all of it did.
static std::string ReadInto(IData& record, const std::string& text) {
    record.InitAll();
    try {
        const Json json = JsonTree::Parse(text);
        if (!json.is_object()) return "it is no record";
        return record.InsertJson(json) ? "" : "it holds a value of the wrong kind";
    } catch (const std::exception& e) {
        // The insert may have thrown halfway, so nothing of it is kept. After a mere value of the
        // wrong kind, what did fit stays.
        record.InitAll();
        return e.what();
    }
}

void IData::LoadAndInsertData() {
    isBroken = false;
    const std::string text = LoadData();
    if (text.empty()) return InitAll();
    const std::string fault = ReadInto(*this, text);
    if (fault.empty()) return;
    const std::string copied = DiskState::TextInCopy(key);
    const bool isMended = !copied.empty() && ReadInto(*this, copied).empty();
    if (!isMended) {
        // Trying the copy may have begun the record anew, so the first text is read again for what
        // fits.
        ReadInto(*this, text);
        DiskState::found = DiskState::Found::Broken;
    } else if (DiskState::found == DiskState::Found::Whole) {
        DiskState::found = DiskState::Found::Copy;
    }
    // Kept even when the copy has helped, since the next save writes over the record's own key.
    const std::string aside = KeyAside(key, text);
    Preferences& preferences = Preferences::Instance();
    preferences.SetText(aside, text);
    isBroken = true;
    Log::Error("[Data] the player's record \"" + std::string(key) + "\" cannot be read (" + fault +
               "): it is kept as \"" + aside + "\", and " +
               (isMended ? "its copy has taken its place" : "what could not be read starts anew"));
}

// The player as he was at the end of one frame. He is put into words beside the game, since one who has
// everything would cost a visible part of a frame; the next frame takes the texts.
struct AutoSaveData::Snapshot {
    // Has to stand before texts: members are made in this order, and the worker may read the
    // player as soon as texts is made.
    const BaseUser player;
    RecordTexts others;  // that are not his own records
    std::future<RecordTexts> texts;

    Snapshot(const BaseUser& now, Worker& scribe)
        : player(now), texts(scribe.Do([this] { return player.Texts(); })) {}
    // The worker may still be reading the player, who must not go before it is done. After get()
    // there is nothing left to wait for.
    ~Snapshot() {
        if (texts.valid()) texts.wait();
    }
};

static void Write(RecordTexts texts) {
    Preferences& preferences = Preferences::Instance();
    for (auto& [key, text] : texts) {
        if (!text.empty())
            preferences.SetText(key, std::move(text));
        else if (preferences.Has(key))  // of the player before
            preferences.Delete(key);
    }
}

AutoSaveData::AutoSaveData() : scribe(std::make_unique<Worker>()) {
    Scene().On(Turn::Draw) += {this, &AutoSaveData::OnFrame};
    App::save += {this, &AutoSaveData::Save};
}
AutoSaveData::~AutoSaveData() = default;

void AutoSaveData::AddStack(std::string_view key, IData* data) {
    if (key.empty()) return Log::Error("[SaveData] key null");
    mapData.insert_or_assign(std::string(key), data);
}
void AutoSaveData::ClearStack() {
    mapData.clear();
    snapshot.reset();
}

static RecordTexts OthersIn(const std::map<std::string, Ref<IData>, std::less<>>& waiting) {
    RecordTexts texts;
    for (const auto& [key, data] : waiting)
        if (data && !BaseUser::Instance().Owns(*data)) texts.emplace_back(key, data->Text());
    return texts;
}

void AutoSaveData::OnFrame() {
    // A snapshot from before saving was forbidden must not be written any more.
    if (snapshot && !BaseUser::Instance().CanSave()) snapshot.reset();
    // Comes before the timer, so that a snapshot is written and gone before a new one can be made.
    // If the worker is still busy, get() waits for it.
    if (snapshot) {
        Write(snapshot->texts.get());
        Write(std::move(snapshot->others));
        Preferences::Instance().Write();
        snapshot.reset();
    }
    timeCurrent -= Scene().DeltaTime();
    if (timeCurrent > 0) return;
    timeCurrent = TIME_DELTA;
    // Taken out whole: what is queued from here on waits for the next round.
    const auto waiting = std::exchange(mapData, {});
    if (waiting.empty() || !BaseUser::Instance().CanSave()) return;
    snapshot = std::make_unique<Snapshot>(BaseUser::Instance(), *scribe);
    snapshot->others = OthersIn(waiting);
}

// A snapshot counts as waiting, too: its texts have not reached the Preferences yet.
void AutoSaveData::CheckAndSaveData() {
    if (!mapData.empty() || snapshot) Save();
}

void AutoSaveData::Save() {
    const auto waiting = std::exchange(mapData, {});
    // Left in place, it would have OnFrame write its older texts over the newer ones later.
    const auto before = std::exchange(snapshot, nullptr);
    if (!BaseUser::Instance().CanSave()) return;
    if (before) Write(std::move(before->others));  // the player himself is newer by now
    Write(BaseUser::Instance().Texts());
    // Comes after the snapshot's others, so that the newer text wins where both have a key.
    Write(OthersIn(waiting));
    Preferences::Instance().Write();
}

bool AutoSaveData::SaveToDisk() {
    Save();
    // Save does not tell whether it was allowed to write, so CanSave is asked again.
    return BaseUser::Instance().CanSave() && Preferences::Instance().WriteNow();
}
