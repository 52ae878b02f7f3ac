// One reading of tables, as a loader sees it. A table is one line: its kind, how it is read, and what is done
// to its records.
//
//     load.Into<TableKind::ShopExpHero>().Rows("hero/hero_exp").OfType(ItemType::UpLevelHero);
//
// A file that is missing, has no row or holds a cell that cannot be read is a fault, and leaves its kind
// without any record: places are ids, so no row may be dropped, and a price of 0 is worse than no offer.
#pragma once
#include <set>

#include "data/base_data.h"
#include "data/csv.h"
#include "data/names/columns.h"

template <class T>
class TableBuilder;

// Paths are those below content/tables, without their ending.
class TableLoad {
  public:
    explicit TableLoad(std::set<std::string, std::less<>> remoteFlags = {})
        : remoteFlags(std::move(remoteFlags)) {}

    template <TableKind Kind>
    TableBuilder<TableRow<Kind>> Into() {
        return {*this, Kind};
    }
    template <class T>
    TableBuilder<T> Into(TableKind kind) {
        return {*this, kind};
    }
    // Nobody can play without the tables that `read` reads.
    template <class F>
    void ReadRequired(F read) {
        const size_t before = faults.size();
        read();
        if (faults.size() > before && requiredFault.empty()) requiredFault = faults[before];
    }
    // The second path for a player whose remote settings have that flag on.
    std::string_view Variant(std::string_view flag, std::string_view usual, std::string_view variant);

    CsvTable Read(std::string_view path);
    // The record of a table's first row; a blank one after a fault.
    template <class T>
    T First(std::string_view path) {
        const size_t before = faults.size();
        const CsvTable table = Read(path);
        T record = table.IsEmpty() ? T() : CSVReader::Parse<T>(table[0]);
        return faults.size() == before ? record : T();
    }
    // For a table that is read when it is needed: it only has to be there.
    void RequireFile(std::string_view path);
    bool Exists(std::string_view path) const;
    void Fault(std::string_view path, std::string_view what);
    // FOLDER/NUMBER
    static std::string Numbered(std::string_view folder, int number);

    // Also reports columns that no record reads: for the check of the content, not for the game.
    bool isStrict = false;
    std::vector<std::string> faults;
    std::string requiredFault;       // the first one that keeps everybody from playing
    std::vector<std::string> files;  // all that were read, or will be when they are needed

  private:
    std::set<std::string, std::less<>> remoteFlags;
};

// The records of one kind on their way into BaseData. They are registered when the line ends: none of them
// if there was a fault since it began.
template <class T>
class TableBuilder {
  public:
    TableBuilder(TableLoad& load, TableKind kind)
        : load(load), kind(kind), faultsBefore(load.faults.size()) {}
    TableBuilder(const TableBuilder&) = delete;
    ~TableBuilder() {
        if (load.faults.size() > faultsBefore) records = std::make_unique<TableRows<T>>();
        BaseData::Instance().SetTableData(kind, std::move(records));
    }

    // ---- ways to read ----

    // One record a row.
    TableBuilder& Rows(std::string_view path) { return Add(CSVReader::ReadAndParseData<T>(Open(path))); }
    TableBuilder& FirstRow(std::string_view path) {
        Add(load.First<T>(file = path));
        return *this;
    }
    // The first row of FOLDER/0, FOLDER/1 and so on.
    TableBuilder& FirstRows(std::string_view folder, int count) {
        for (int i = 0; i < count; ++i) FirstRow(TableLoad::Numbered(folder, i));
        return *this;
    }
    // One record from all rows, a later one over an earlier one.
    TableBuilder& OneRecord(std::string_view path) {
        const CsvTable table = Open(path);
        T& record = Add(T());
        for (size_t i = 0; i < table.Count(); ++i) {
            table[i].ReadInto(record);
            if constexpr (ParsesRows<T>) record.ParseData(table[i]);
        }
        return *this;
    }
    // One record for all rows with the same id: see CSVReader::ReadItemLocalData.
    TableBuilder& GroupedBy(std::string_view path, std::string_view idColumn) {
        return Add(CSVReader::ReadItemLocalData<T>(Open(path), idColumn, "item_type"));
    }
    // The same where a record's "item_id" is its place: see CSVReader::ReadByPosition. `append(line, row,
    // id)` adds a record of whatever class the row needs.
    template <class F>
    TableBuilder& GroupedByPosition(std::string_view path, F append) {
        CSVReader::ReadByPosition<T>(Open(path), Column::ITEM_ID,
                                     [&](const CsvRow& row, int id) -> T& { return append(*this, row, id); });
        return *this;
    }
    TableBuilder& GroupedByPosition(std::string_view path) {
        return GroupedByPosition(path, [](TableBuilder& line, const CsvRow& row, int) -> T& {
            return line.Add(CSVReader::Parse<T>(row));
        });
    }
    // Records that were made in another way; they may be of derived classes.
    template <std::derived_from<T> Record>
    Record& Add(Record record) {
        return records->Add(std::move(record));
    }
    TableBuilder& Add(std::vector<T> made) {
        for (T& record : made) Add(std::move(record));
        return *this;
    }

    // ---- what is done to the records ----

    // `change(record, position)`
    template <class F>
    TableBuilder& ForEachRecord(F change) {
        for (int i = 0; i < Count(); ++i) change((*this)[i], i);
        return *this;
    }
    TableBuilder& OfType(ItemType type) {
        return ForEachRecord([type](T& record, int) { record.type = type; });
    }
    // The records from position `first` on get these item types, and have to be there.
    TableBuilder& TypesByPosition(std::initializer_list<ItemType> types, int first = 0) {
        const int needed = first + static_cast<int>(types.size());
        if (Count() < needed) return Fault("needs " + std::to_string(needed) + " records");
        for (ItemType type : types) (*this)[first++].type = type;
        return *this;
    }
    // Each bundle loses its first item whose type lies between these two: the row that only says the price.
    TableBuilder& DropFirstItem(ItemType lowest, ItemType highest) {
        return ForEachRecord([&](T& bundle, int) {
            auto& items = bundle.itemList;
            auto item = std::find_if(items.begin(), items.end(), [&](const auto& one) {
                return one.type >= lowest && one.type <= highest;
            });
            if (item != items.end()) items.erase(item);
        });
    }
    TableBuilder& DropFirstItem(ItemType type) { return DropFirstItem(type, type); }
    // Each row of that table is a condition of the records for which `isFor(row, rowNumber, record,
    // position)`.
    template <class Condition, class F>
    TableBuilder& Conditions(std::string_view path, F isFor) {
        const CsvTable table = load.Read(path);
        for (size_t i = 0; i < table.Count(); ++i) {
            const CsvRow row = table[i];
            const auto condition = CSVReader::Parse<Condition>(row);
            ForEachRecord([&](T& record, int position) {
                if (isFor(row, static_cast<int>(i), record, position)) record.AddCondition(condition);
            });
        }
        return *this;
    }
    template <class Condition>
    TableBuilder& ConditionsById(std::string_view path) {
        return Conditions<Condition>(path, [](const CsvRow& row, int, const T& record, int) {
            return row.Get<int>(Column::ITEM_ID) == record.id;
        });
    }
    template <class Condition>
    TableBuilder& ConditionsByPosition(std::string_view path) {
        return Conditions<Condition>(
            path, [](const CsvRow&, int row, const T&, int position) { return row == position; });
    }

    int Count() const { return static_cast<int>(records->Count()); }
    T& operator[](int position) { return records->Unfinished(static_cast<size_t>(position)); }
    // Something is wrong with the table that was read last.
    TableBuilder& Fault(std::string_view what) {
        load.Fault(file, what);
        return *this;
    }

  private:
    CsvTable Open(std::string_view path) { return load.Read(file = path); }

    TableLoad& load;
    const TableKind kind;
    const size_t faultsBefore;
    std::string file;
    std::unique_ptr<TableRows<T>> records = std::make_unique<TableRows<T>>();
};
