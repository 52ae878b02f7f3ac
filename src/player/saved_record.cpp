/*
 * Carries the player's records between memory and the preferences. Loading begins with a new
 * player's values, lays the stored text over them and turns to a second copy if that text does not
 * fit. For saving, a change only puts its record in a queue; when the time is up, OnFrame copies
 * the whole player, a worker turns the copy into texts, and a later frame writes them. Save takes
 * the shorter way and does all of it at once. Both ways drop what waits while the player cannot be
 * saved.
 */
#include "player/saved_record.h"

#include <future>
#include <nlohmann/json.hpp>

#include "data/later_items.h"
#include "engine/core/app.h"
#include "engine/core/worker.h"
#include "engine/storage/disk_state.h"
#include "engine/storage/preferences.h"
#include "player/base_user.h"

// The owner is the stored record at the top, however deep the child lies. It must be set before
// InitAll, which hands it on to the child's own parts.
void RecordPart::Adopt(RecordPart& child) {
    child.SetOwner(ownerRecord ? ownerRecord : dynamic_cast<StoredRecord*>(this));
    child.InitAll();
}

// Parts come first, so InitData of the whole can still change what its parts have set.
void RecordPart::InitAll() {
    for (RecordPart* child : Children()) Adopt(*child);
    InitData();
}

void RecordPart::RefreshAll() {
    for (RecordPart* child : Children()) child->RefreshAll();
    RefreshData();
}

// In a part, this climbs straight to the stored record, whose override does the queueing. A part
// that was never adopted has no owner, and nothing is saved.
void RecordPart::QueueSave() {
    if (ownerRecord)
        ownerRecord->QueueSave();
    else
        Log::Error("[Data] Data save null");
}

// The library gathers all parts of a tree before it frees them, which costs as much as to write it.
static void Free(Json& json) {
    if (auto* members = json.get_ptr<Json::object_t*>()) {
        // From the inside out: by the time clear() runs, the containers within are already empty.
        for (auto& member : *members) Free(member.second);
        members->clear();
    } else if (auto* entries = json.get_ptr<Json::array_t*>()) {
        for (Json& entry : *entries) Free(entry);
        entries->clear();
    }
}

void StoredRecord::Write(Json& json, const TypeInfo& type, const void* record) const {
    json = Json::object();
    // The last conversion names the form of this text, and Read compares it to see which ones
    // still have to run.
    if (const auto conversions = Conversions(); !conversions.empty())
        json[std::string(UnknownFields::kNeeds)] = conversions.back().version;
    type.ToJson(record, json);
    later.AddTo(json);
}

// An item is stored with these three before all else.
static bool IsLaterItem(const Json& thing) {
    // The iterators below need three entries, so the size is checked before they are taken.
    if (!thing.is_object() || thing.size() < 3) return false;
    const auto id = thing.begin(), quantity = std::next(id), type = std::next(quantity);
    // The kinds are checked before get, which throws for a value that is no number.
    return id.key() == "i" && quantity.key() == "q" && type.key() == "t" && id->is_number() &&
           type->is_number() && IsOfLaterVersion(BaseItem(id->get<int>(), 0, type->get<ItemType>()));
}

bool StoredRecord::Read(const Json& stored, const TypeInfo& type, void* record) {
    bool fits = false;
    auto read = [&](const Json& json) {
        later = UnknownFields::CollectWhile(IsLaterItem, [&] { fits = type.FromJson(record, json); });
    };
    const auto conversions = Conversions();
    if (conversions.empty()) return read(stored), fits;
    // Conversions change the text, so they work on a copy. If the record was written in the form
    // of the first of two, only the second one runs.
    Json json = stored;
    const std::string form = json.value(UnknownFields::kNeeds, "");
    // The mark is no field of the record; left in, it would be met as an unknown one.
    json.erase(std::string(UnknownFields::kNeeds));
    for (const Conversion& next : conversions)
        if (UnknownFields::IsEarlier(form, next.version)) next.run(json);
    return read(json), fits;
}

// Only the record is noted, not its text, so later changes in the same frame are saved too.
void StoredRecord::QueueSave() { AutoSaveData::Instance().QueueRecord(key, this); }
void StoredRecord::SaveData() {
    QueueSave();
    AutoSaveData::Instance().SaveSoon();
}

std::string StoredRecord::StoredText() const { return Preferences::Instance().GetText(key); }
void StoredRecord::ClearData() { Preferences::Instance().Delete(key); }

std::string StoredRecord::Text() const {
    Json json;
    ToJson(json);
    // A name from elsewhere may hold broken characters; nothing else may be lost for them.
    std::string text = json.is_null() ? "" : JsonTree::Print(json);
    Free(json);
    return text;
}

// The first key of that record under which nothing, or the same text, is kept.
static std::string KeyAside(std::string_view key, const std::string& text) {
    const Preferences& preferences = Preferences::Instance();
    for (int i = 1;; ++i) {
        // If "x.broken1" holds another text and "x.broken2" is free, the answer is "x.broken2".
        // Finding the same text again reuses its key, so repeated loading does not pile up copies.
        std::string aside = std::string(key) + ".broken" + std::to_string(i);
        if (!preferences.Has(aside) || preferences.GetText(aside) == text) return aside;
    }
}

// Takes over what fits, and answers why not all of it did.
static std::string ReadInto(StoredRecord& record, const std::string& text) {
    // Clears what an earlier attempt has left behind, since this may run up to three times for one
    // record.
    record.InitAll();
    try {
        Json json = JsonTree::Parse(text);
        if (!json.is_object()) return "it is no record";
        const bool fits = record.InsertJson(json);
        Free(json);
        return fits ? "" : "it holds a value of the wrong kind";
    } catch (const std::exception& e) {
        // An exception may come when part of the values is already in, so the record starts over.
        // A mere misfit above keeps what did fit.
        record.InitAll();
        return e.what();
    }
}

void StoredRecord::LoadAndInsertData() {
    isBroken = false;
    const std::string text = StoredText();
    if (text.empty()) return InitAll();
    const std::string fault = ReadInto(*this, text);
    if (fault.empty()) return;
    const std::string copied = DiskState::TextInCopy(key);
    const bool isMended = !copied.empty() && ReadInto(*this, copied).empty();
    if (!isMended) {
        // The attempt with the copy has overwritten the record, so the first text is read again
        // for whatever it can give.
        ReadInto(*this, text);
        DiskState::found = DiskState::Found::Broken;
    } else if (DiskState::found == DiskState::Found::Whole) {
        // Only Whole may become Copy: a record that was mended must not hide that another one is
        // broken.
        DiskState::found = DiskState::Found::Copy;
    }
    const std::string aside = KeyAside(key, text);
    Preferences& preferences = Preferences::Instance();
    // Has to happen before the next save, which puts a new text under the record's own key.
    preferences.SetText(aside, text);
    isBroken = true;
    Log::Error("[Data] the player's record \"" + std::string(key) + "\" cannot be read (" + fault +
               "): it is kept as \"" + aside + "\", and " +
               (isMended ? "its copy has taken its place" : "what could not be read starts anew"));
}

// The player as he was at the end of one frame. He is put into words beside the game, since one who has
// everything would cost a visible part of a frame; the next frame takes the texts.
struct AutoSaveData::Snapshot {
    const BaseUser player;
    RecordTexts others;  // that are not his own records
    std::future<RecordTexts> texts;

    // The player is declared before the texts and so is copied before the worker starts to read
    // him. The task holds this pointer, so a snapshot must stay where it was made.
    Snapshot(const BaseUser& now, Worker& scribe)
        : player(now), texts(scribe.Do([this] { return player.Texts(); })) {}
    // The worker may still be reading the player, who must not vanish under it.
    ~Snapshot() {
        if (texts.valid()) texts.wait();
    }

    // Writes the one before, and takes the next one when it is due.
    static void TakeTurn(AutoSaveData& data);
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
    World::Instance().On(Turn::Draw) += {this, &AutoSaveData::OnFrame};
    App::save += {this, &AutoSaveData::Save};
}
// Stands here because the header does not know Worker and Snapshot in full. The snapshot is
// destroyed before the worker, so it can still wait for its texts.
AutoSaveData::~AutoSaveData() = default;

void AutoSaveData::QueueRecord(std::string_view key, StoredRecord* data) {
    if (key.empty()) return Log::Error("[SaveData] key null");
    mapData.insert_or_assign(std::string(key), data);
}
void AutoSaveData::ForgetWaiting() {
    mapData.clear();
    snapshot.reset();
}

static RecordTexts OthersIn(const std::map<std::string, Ref<StoredRecord>, std::less<>>& waiting) {
    RecordTexts texts;
    // His own records are left out, as Texts() covers them, and so are records that no longer
    // exist.
    for (const auto& [key, data] : waiting)
        if (data && !BaseUser::Instance().Owns(*data)) texts.emplace_back(key, data->Text());
    return texts;
}

void AutoSaveData::OnFrame() {
    timeCurrent -= World::Instance().DeltaTime();
    // A waiting snapshot is taken up in the next frame, even if the time for a new one has not
    // come.
    if (snapshot || timeCurrent <= 0) Snapshot::TakeTurn(*this);
}

void AutoSaveData::Snapshot::TakeTurn(AutoSaveData& data) {
    auto& snapshot = data.snapshot;
    if (snapshot && !BaseUser::Instance().CanSave()) snapshot.reset();
    if (snapshot) {
        // Waits if the worker is not done yet. His texts and the others go in before the one
        // Write(), so they reach it together.
        Write(snapshot->texts.get());
        Write(std::move(snapshot->others));
        Preferences::Instance().Write();
        snapshot.reset();
    }
    if (data.timeCurrent > 0) return;
    // Starts again even when nothing waits: at 60 frames a second the next look comes after about
    // 18 frames.
    data.timeCurrent = TIME_DELTA;
    const auto waiting = std::exchange(data.mapData, {});
    if (waiting.empty() || !BaseUser::Instance().CanSave()) return;
    snapshot = std::make_unique<Snapshot>(BaseUser::Instance(), *data.scribe);
    snapshot->others = OthersIn(waiting);
}

void AutoSaveData::SaveIfWaiting() {
    if (!mapData.empty() || snapshot) Save();
}

void AutoSaveData::Save() {
    // Both are taken out before the question whether he can be saved, so nothing old is left
    // waiting if he cannot.
    const auto waiting = std::exchange(mapData, {});
    const auto before = std::exchange(snapshot, nullptr);
    if (!BaseUser::Instance().CanSave()) return;
    // These go first, because the same key may follow with a newer text from those still waiting.
    if (before) Write(std::move(before->others));  // the player himself is newer by now
    Write(BaseUser::Instance().Texts());
    Write(OthersIn(waiting));
}

bool AutoSaveData::SaveToDisk() {
    Save();
    // Save returns silently when there is no player to save, so this is asked again; a successful
    // write alone would not prove that he is in it.
    return BaseUser::Instance().CanSave() && Preferences::Instance().WriteNow();
}
