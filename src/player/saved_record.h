// What the game remembers of the player. A record is one text below its key in the preferences; whoever
// changes one calls QueueSave(), and within a moment everything that the player owns is written as it
// was at the end of one frame. So nobody ever finds half a purchase: the gems that were paid and the thing
// that was bought are both there, or neither is.
//
//     Money& money = BaseUser::Instance().MoneyData;
//     money.SetRuby(money.Ruby() - price);
//     money.QueueSave();
//
// Records and their entries are found anew whenever they are needed, never kept: restoring or resetting the
// player's data makes new ones.
#pragma once
#include <map>

#include "engine/core/type.h"
#include "engine/core/unknown_fields.h"
#include "engine/scene/world.h"

class StoredRecord;
class Worker;
using RecordTexts = std::vector<std::pair<std::string, std::string>>;

// A record, or a part of one that asks to be saved by itself.
class RecordPart : public Referable {
  public:
    RecordPart() = default;
    // A copy holds the same, but stays a part of what it belongs to.
    RecordPart(const RecordPart& other) : Referable(other) {}
    RecordPart& operator=(const RecordPart&) { return *this; }

    // The values of a new player.
    virtual void InitData() {}
    // After everything is loaded: what follows from the time and from other records.
    virtual void RefreshData() {}
    // The same for its parts, which come first, and for itself. A part learns here whose it is.
    void InitAll();
    void RefreshAll();
    // Has it written soon.
    virtual void QueueSave();

    void SetOwner(StoredRecord* owner) { ownerRecord = owner; }

  protected:
    virtual std::vector<RecordPart*> Children() { return {}; }
    // Makes it a part of this one, with the values of a new player.
    void Adopt(RecordPart& child);

  private:
    StoredRecord* ownerRecord = nullptr;

  public:
    // ---- nobody calls these at present ----
    // The record that this is a part of.
    StoredRecord* GetDataSave() const { return ownerRecord; }
};

// A record takes a new form. Nearly no change needs that: see docs/saved_games.md.
struct Conversion {
    std::string_view version;  // that brings it: earlier ones cannot read the record from then on
    void (*run)(Json& stored);
};

class StoredRecord : public RecordPart {
  public:
    explicit StoredRecord(std::string_view key) : key(key) {}
    StoredRecord(const StoredRecord& other) : RecordPart(other), key(other.key), later(other.later) {}
    StoredRecord& operator=(const StoredRecord&) { return *this; }
    const std::string_view key;

    void QueueSave() override;
    // Has it written with this frame.
    void SaveData();
    // The stored text; empty when there is none.
    std::string StoredText() const;
    virtual void ClearData();
    // The values of a new player, then those that are stored. What cannot be read is kept under a second key.
    void LoadAndInsertData();
    bool isBroken = false;  // it was, when it was loaded
    // Empty when it holds nothing.
    std::string Text() const;

    virtual void ToJson(Json& json) const = 0;
    // False when something did not fit; what fits is taken over all the same.
    virtual bool InsertJson(const Json& loaded) = 0;

  protected:
    // All that it has ever had, the first one first.
    virtual std::vector<Conversion> Conversions() const { return {}; }
    // What only a later version knows is carried on.
    void Write(Json& json, const TypeInfo& type, const void* record) const;
    bool Read(const Json& json, const TypeInfo& type, void* record);

  private:
    UnknownFields later;
};

// How a field is reached that is a part of its record.
struct ChildField {
    virtual ~ChildField() = default;
    virtual RecordPart& Of(void* field) const = 0;
    virtual void Insert(void* field, const void* loaded) const = 0;
};
template <class T>
struct ChildValue : RecordValue<T>, ChildField {
    RecordPart& Of(void* field) const override { return *static_cast<T*>(field); }
    void Insert(void* field, const void* loaded) const override {
        static_cast<T*>(field)->InsertData(*static_cast<const T*>(loaded));
    }
};

// A part of a record, written within its text. Being a field in its owner's Describe is all that it takes:
// it is begun, loaded and refreshed with its owner, and QueueSave() has the owner saved. What its own
// Describe does not name lasts for the run. Saving reads a copy on another thread.
//
// `Base` is for fields and rules that several parts share.
template <class T, class Base = RecordPart>
class SubRecord : public Base {
  public:
    using Base::Base;
    using Part = T;
    // Takes over what a stored record held: whatever is read back, unless the record knows better.
    virtual void InsertData(const T& loaded) {
        for (const FieldInfo& field : TypeOf<T>().fields) {
            if (field.isWriteOnly) continue;
            void* own = field.At(static_cast<T*>(this));
            if (const auto* child = dynamic_cast<const ChildField*>(field.value))
                child->Insert(own, field.At(&loaded));
            else
                field.value->Copy(own, field.At(&loaded));
        }
    }

  protected:
    std::vector<RecordPart*> Children() override {
        std::vector<RecordPart*> children;
        for (const FieldInfo& field : TypeOf<T>().fields)
            if (const auto* child = dynamic_cast<const ChildField*>(field.value); child && !field.isWriteOnly)
                children.push_back(&child->Of(field.At(static_cast<T*>(this))));
        return children;
    }
};
template <Described T>
requires std::is_same_v<typename T::Part, T>
struct Value<T> final : ChildValue<T> {
};

// Parts by a key, such as a count for each hero. A new entry has the values of a new player.
template <class K, class V>
class SubRecordMap final : public RecordPart {
  public:
    V& operator[](const K& key) {
        if (V* known = entries.Find(key)) return *known;
        V& entry = entries[key];
        Adopt(entry);
        return entry;
    }
    V* Find(const K& key) { return entries.Find(key); }
    const V* Find(const K& key) const { return entries.Find(key); }
    bool Remove(const K& key) { return entries.Remove(key); }
    void Clear() { entries.Clear(); }
    size_t Count() const { return entries.Count(); }
    auto begin() { return entries.begin(); }
    auto end() { return entries.end(); }
    auto begin() const { return entries.begin(); }
    auto end() const { return entries.end(); }

    void InitData() override { Clear(); }
    void InsertData(const SubRecordMap& loaded) {
        for (const auto& [key, entry] : loaded) (*this)[key].InsertData(entry);
    }

  private:
    friend struct Value<SubRecordMap>;
    std::vector<RecordPart*> Children() override {
        std::vector<RecordPart*> children;
        for (auto& [key, entry] : entries) children.push_back(&entry);
        return children;
    }
    OrderedMap<K, V> entries;
};
template <class K, class V>
struct Value<SubRecordMap<K, V>> final : ChildValue<SubRecordMap<K, V>> {
    void ToJson(const void* value, Json& json) const override {
        ValueOf<OrderedMap<K, V>>().ToJson(&static_cast<const SubRecordMap<K, V>*>(value)->entries, json);
    }
    bool FromJson(void* value, const Json& json) const override {
        return ValueOf<OrderedMap<K, V>>().FromJson(&static_cast<SubRecordMap<K, V>*>(value)->entries, json);
    }
};

// A record with a key of its own.
template <class T>
class SavedRecord : public SubRecord<T, StoredRecord> {
  public:
    explicit SavedRecord(std::string_view key) : SubRecord<T, StoredRecord>(key) {}

    void ToJson(Json& json) const final { this->Write(json, TypeOf<T>(), static_cast<const T*>(this)); }
    bool InsertJson(const Json& json) final {
        T loaded;
        const bool fits = this->Read(json, TypeOf<T>(), &loaded);
        this->InsertData(loaded);
        return fits;
    }
};

// Writes what has changed, at most every 0.3 s of game time; besides, whenever the app is left.
class AutoSaveData final : public Referable {
  public:
    static constexpr float TIME_DELTA = 0.3f;
    AutoSaveData();
    ~AutoSaveData() override;
    static AutoSaveData& Instance() { return World::Instance().Service<AutoSaveData>(); }

    // A key holds one record at most.
    void QueueRecord(std::string_view key, StoredRecord* data);
    // Hands everything to the preferences, but nothing of a player who is not loaded. It is written with all
    // else that this frame changes, so whoever ends the game has all of that or nothing.
    void Save();
    // The same, if a record waits.
    void SaveIfWaiting();
    // Saves and waits for the disk: true only when the player is there as he is now. For goods that were paid
    // with money, before the store is told that they have arrived.
    [[nodiscard]] bool SaveToDisk();
    // Forgets what waits. It belongs to a player who is being replaced.
    void ForgetWaiting();
    // The player is written as he is at the end of this frame, not within TIME_DELTA.
    void SaveSoon() { timeCurrent = 0; }

  private:
    struct Snapshot;
    void OnFrame();
    std::map<std::string, Ref<StoredRecord>, std::less<>> mapData;
    std::unique_ptr<Worker> scribe;
    std::unique_ptr<Snapshot> snapshot;
    float timeCurrent = 0;
};
