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
#include "data/table_kind.h"
#include "data/table_rows.h"
#include "engine/core/log.h"
#include "engine/scene/singleton.h"

// The type of a kind's records. TABLE_RECORD(Hero, BaseHeroData); stands beside each record.
template <TableKind Kind>
struct TableRowOf;
#define TABLE_RECORD(Kind, Record)       \
    template <>                          \
    struct TableRowOf<TableKind::Kind> { \
        using type = Record;             \
    }
template <TableKind Kind>
using TableRow = typename TableRowOf<Kind>::type;

// The spawn table of a battle map. It is read when its battle starts: see ReadMapData.
struct MapFile {
    std::string path;  // below content/tables, without its ending
};
TABLE_RECORD(Map, MapFile);

class BaseData final : public Singleton<BaseData> {
  public:
    BaseData();
    ~BaseData() override;

    ConfigHero configHero;
    ConfigMap configMap;
    ConfigItem configItem;
    ConfigGuide configGuide;
    ConfigQuest configQuest;
    ConfigData configData;

    // A battle asks for its map by the position in the list of its mode.
    std::vector<MapFile> map_data;
    std::vector<MapFile> tournament_map_data;
    std::vector<MapFile> trial_hero_map_data;  // none: a hero is tried on a map of the tournament
    std::vector<MapFile> challenge_map_data;
    std::vector<MapFile> daily_dungeon_topaz_data;
    std::vector<MapFile> halloween_map_data;
    std::vector<MapFile> christmas_map_data;
    std::vector<MapFile> newyear_map_data;
    std::vector<MapFile> colosseum_map_data;
    std::vector<MapFile> trial_of_gods_map_data;

    std::map<std::string, std::string> countries;  // their names by their codes

    // All records of a kind; empty when there is no such table.
    //     for (const BaseHeroData* hero : BaseData::Instance().GetTableRows<TableKind::Hero>())
    template <TableKind Kind>
    const std::vector<const TableRow<Kind>*>& GetTableRows() const {
        return GetTableRows<TableRow<Kind>>(Kind);
    }
    // The record at that place of its table: nullptr, with a line in the log, when there is none.
    template <TableKind Kind>
    const TableRow<Kind>* GetTableRow(int index) const {
        return GetTableRow<TableRow<Kind>>(Kind, index);
    }

    // For a kind that is known only while the game runs, and for records as another class than their kind
    // names: a base of it, or the derived class of one in a mixed list. None, with a line in the log, when a
    // record is no T.
    template <class T>
    const std::vector<const T*>& GetTableRows(TableKind kind) const {
        static const std::vector<const T*> none;
        if (const auto* own = dynamic_cast<const TableRows<T>*>(List(kind))) return own->all;
        if (!List(kind)) return none;
        const std::vector<const T*>& all = List(kind)->All<T>();
        const auto other = std::find(all.begin(), all.end(), nullptr);
        if (other == all.end()) return all;
        LogWrongType(kind, static_cast<int>(other - all.begin()), TypeName<T>());
        return none;
    }
    template <class T>
    const T* GetTableRow(TableKind kind, int index) const {
        if (index < 0 || index >= CountTableRows(kind)) {
            Log::Error("[LocalData] Data null:" + ToText(kind) + " index: " + std::to_string(index));
            return nullptr;
        }
        const auto* own = dynamic_cast<const TableRows<T>*>(List(kind));
        const T* record = (own ? own->all : List(kind)->All<T>())[static_cast<size_t>(index)];
        if (!record) LogWrongType(kind, index, TypeName<T>());
        return record;
    }

    int CountTableRows(TableKind kind) const;
    // Ids of enemies have gaps, so the number of rows does not say which there are.
    bool IsEnemy(int id) const;
    int GetNumberQuest() const { return CountTableRows(TableKind::QuestNormal); }
    // Also true for a table without rows.
    bool HasTable(TableKind kind) const { return List(kind) != nullptr; }

    template <TableKind Kind>
    void SetTableData(std::vector<TableRow<Kind>> records) {
        SetTableData(Kind, std::make_unique<TableRows<TableRow<Kind>>>(std::move(records)));
    }
    void SetTableData(TableKind kind, std::unique_ptr<TableRowList> records);

    // What the player's upgrades do to a record: `change` is given a copy of what the table says, which then
    // takes the record's place. `state` says how far they are: while it is the same, nothing is done. Nor is
    // it when there is no such record.
    template <TableKind Kind, class F>
    void ChangeTableRow(int index, int64_t state, F change) {
        auto* list = dynamic_cast<TableRows<TableRow<Kind>>*>(List(Kind));
        if (list && index >= 0 && index < static_cast<int>(list->all.size()))
            list->Change(static_cast<size_t>(index), state, change);
    }

    // Makes a hero's stats anew from what the player has; those of all heroes below 0.
    void RenewHeroStats(int heroId);

    // Frees the lists and records that newer ones have replaced. The main menu does it once it has opened
    // again.
    void FreeOldData();

  private:
    TableRowList* List(TableKind kind) const {
        auto index = static_cast<size_t>(kind);
        return index < lists.size() ? lists[index].get() : nullptr;
    }
    void LogWrongType(TableKind kind, int index, std::string_view needed) const;

    std::array<std::unique_ptr<TableRowList>, kCountOf<TableKind>> lists;
    std::vector<std::unique_ptr<TableRowList>> old;
};
