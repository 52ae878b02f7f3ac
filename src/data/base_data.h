// The one place where the game's tables are found again: lists of records by kind, how many there are of
// each, and the texts of the battle maps. Records never change. What a player's upgrades do to one stands in
// a changed copy that takes its place, and reading the tables anew makes new records: the old ones stay until
// FreeOldData, so nobody is left with a pointer into nothing in the middle of something.
#pragma once
#include <array>
#include <memory>
#include <vector>

#include "data/game_limits.h"
#include "data/item_type.h"
#include "data/local_data_type.h"
#include "engine/core/log.h"
#include "engine/scene/singleton.h"

// The type of a kind's records. LOCAL_DATA(Hero, BaseHeroData); stands beside each record.
template <LocalDataType Kind>
struct LocalDataOf;
#define LOCAL_DATA(Kind, Record)              \
    template <>                               \
    struct LocalDataOf<LocalDataType::Kind> { \
        using type = Record;                  \
    }
template <LocalDataType Kind>
using LocalDataRecord = typename LocalDataOf<Kind>::type;

// The records of one kind, in the order of their table.
class LocalDataList {
  public:
    virtual ~LocalDataList() = default;
    virtual size_t Count() const = 0;
    virtual std::string_view TypeName() const = 0;
};
template <class T>
class LocalRecords final : public LocalDataList {
  public:
    std::vector<const T*> all;

    LocalRecords() = default;
    explicit LocalRecords(std::vector<T> records) {
        auto kept = std::make_shared<std::vector<T>>(std::move(records));
        for (const T& record : *kept) all.push_back(&record);
        owners.push_back(std::move(kept));
        table = all;
    }
    void Add(std::shared_ptr<const T> record) {
        all.push_back(record.get());
        table.push_back(record.get());
        owners.push_back(std::move(record));
    }
    // Puts a copy in the place of a record; it is made from what the table says, not from an earlier copy.
    template <class F>
    void Change(size_t index, F change) {
        auto copy = std::make_shared<T>(*table[index]);
        change(*copy);
        all[index] = copy.get();
        owners.push_back(std::move(copy));
    }

    size_t Count() const override { return all.size(); }
    std::string_view TypeName() const override { return ::TypeName<T>(); }

  private:
    std::vector<const T*> table;
    std::vector<std::shared_ptr<const void>> owners;
};

// The spawn table of a battle map. It is read when its battle starts: see ReadMapData.
struct MapText {
    std::string path;  // below content/tables, without its ending
};

class BaseData final : public Singleton<BaseData> {
  public:
    ConfigHero configHero;
    ConfigMap configMap;
    ConfigItem configItem;
    ConfigGuide configGuide;
    ConfigQuest configQuest;
    ConfigData configData;

    // A battle asks for its map by the position in the list of its mode.
    std::vector<MapText> map_data;
    std::vector<MapText> tournament_map_data;
    std::vector<MapText> trialhero_map_data;
    std::vector<MapText> chanllenge_map_data;
    std::vector<MapText> daily_dungeon_toppaz_data;
    std::vector<MapText> halloween_map_data;
    std::vector<MapText> christmas_map_data;
    std::vector<MapText> newyear_map_data;
    std::vector<MapText> colosseum_map_data;
    std::vector<MapText> trial_of_gods_map_data;

    // All records of a kind; empty when there is no such table.
    //     for (const BaseHeroData* hero : BaseData::Instance().GetAllLocalData<LocalDataType::Hero>())
    template <LocalDataType Kind>
    const std::vector<const LocalDataRecord<Kind>*>& GetAllLocalData() const {
        return GetAllLocalData<LocalDataRecord<Kind>>(Kind);
    }
    // The record at that place of its table: nullptr, with a line in the log, when there is none.
    template <LocalDataType Kind>
    const LocalDataRecord<Kind>* GetLocalData(int index) const {
        return GetLocalData<LocalDataRecord<Kind>>(Kind, index);
    }

    // For a kind that is known only while the game runs.
    template <class T>
    const std::vector<const T*>& GetAllLocalData(LocalDataType kind) const {
        static const std::vector<const T*> none;
        const auto* list = Find<T>(kind);
        return list ? list->all : none;
    }
    template <class T>
    const T* GetLocalData(LocalDataType kind, int index) const {
        const auto& all = GetAllLocalData<T>(kind);
        if (index >= 0 && index < static_cast<int>(all.size())) return all[static_cast<size_t>(index)];
        Log::Error("[LocalData] Data null:" + ToText(kind) + " index: " + std::to_string(index));
        return nullptr;
    }

    int GetNumberFromMap(LocalDataType kind) const;
    // Also true for a table without rows.
    bool CheclExistAllLocalData(LocalDataType kind) const { return List(kind) != nullptr; }

    template <LocalDataType Kind>
    void SetLocalData(std::vector<LocalDataRecord<Kind>> records) {
        SetLocalData(Kind, std::make_unique<LocalRecords<LocalDataRecord<Kind>>>(std::move(records)));
    }
    void SetLocalData(LocalDataType kind, std::unique_ptr<LocalDataList> records);

    // What the player's upgrades do to a record: `change` is given a copy of what the table says, which then
    // takes the record's place. Does nothing when there is no such record.
    template <LocalDataType Kind, class F>
    void ChangeLocalData(int index, F change) {
        auto* list = Find<LocalDataRecord<Kind>>(Kind);
        if (list && index >= 0 && index < static_cast<int>(list->all.size()))
            list->Change(static_cast<size_t>(index), change);
    }

    // Makes a hero's stats anew from what the player has; those of all heroes below 0.
    void UpdateCacheHero(int heroId);

    // Frees the lists that newer ones have replaced. The main menu does it once it has opened again.
    void FreeOldData() { old.clear(); }

  private:
    LocalDataList* List(LocalDataType kind) const {
        auto index = static_cast<size_t>(kind);
        return index < lists.size() ? lists[index].get() : nullptr;
    }
    template <class T>
    LocalRecords<T>* Find(LocalDataType kind) const {
        LocalDataList* list = List(kind);
        auto* found = dynamic_cast<LocalRecords<T>*>(list);
        if (list && !found)
            Log::Error("[CastType] Cast type exception: " + ToText(kind) + " holds " +
                       std::string(list->TypeName()) + ", not " + std::string(TypeName<T>()));
        return found;
    }

    std::array<std::unique_ptr<LocalDataList>, 166> lists;  // by LocalDataType
    std::vector<std::unique_ptr<LocalDataList>> old;
};
