// Game tables as text: the first line names the columns, every further one is a row. There are no quotes; "|"
// stands for a comma inside a cell. Whatever is wrong with a table is collected with its line and column.
#pragma once
#include <span>

#include "engine/core/type.h"

class CsvRow;

class CsvTable {
  public:
    // `name` is for messages. Faults are logged when nobody collects them. A strict table takes it as a fault
    // when a column is never read: it may be misspelt.
    CsvTable(std::string name, std::string text, std::vector<std::string>* faults = nullptr,
             bool isStrict = false);
    CsvTable(const CsvTable&) = delete;
    ~CsvTable();

    size_t Count() const { return rows.size(); }
    bool IsEmpty() const { return rows.empty(); }
    CsvRow operator[](size_t index) const;
    const std::vector<std::string_view>& Columns() const { return columns; }
    // The numbers of one column, one for each row that has such a cell; empty ones are left out when
    // `isLenient`.
    void ReadColumn(std::string_view column, std::vector<float>& values, bool isLenient = false) const;
    const std::string& Name() const { return name; }

    // `line` counts from 1, as editors do; 0 is the whole table.
    void Fault(int line, std::string_view column, std::string_view what) const;

  private:
    friend class CsvRow;
    struct Line {
        int number;
        uint32_t first;  // its place in `cells`
        uint32_t count;
    };
    // Which column fills which field of one type of record. Numbers and texts, which most cells are, take a
    // short way.
    enum class CellType { Float, Whole, Text, Other };
    struct Cell {
        uint32_t column;
        CellType way;
        const FieldInfo* field;
    };
    struct Plan {
        const TypeInfo* type;
        std::vector<Cell> cells;
    };
    const Plan& PlanOf(const TypeInfo& type) const;
    void ReadInto(void* record, const TypeInfo& type, const Line& line) const;
    static bool ReadValue(void* value, std::string_view cell, const Cell& how);

    std::string name;
    std::string text;
    std::vector<std::string_view> columns;
    std::vector<std::string_view> cells;
    std::vector<Line> rows;
    std::vector<std::string>* faults;
    mutable std::deque<Plan> plans;
    mutable std::vector<bool> isRead;
    bool isStrict;
};

class CsvRow {
  public:
    CsvRow(const CsvTable& table, size_t index) : table(table), line(table.rows[index]) {}

    // None when this line has no such cell.
    std::optional<std::string_view> Find(std::string_view column) const;

    // Fills the fields whose columns the table has.
    template <Described T>
    void ReadInto(T& record) const {
        table.ReadInto(&record, TypeOf<T>(), line);
    }
    template <Described T>
    T Read() const {
        T record{};
        ReadInto(record);
        return record;
    }
    // False, with `value` as it was, when there is no such cell or it is empty; what cannot be read is a
    // fault.
    template <class V>
    bool Read(std::string_view column, V& value) const {
        auto cell = Find(column);
        if (!cell || cell->empty()) return false;
        return ReadCell(column, *cell, &value, ValueOf<V>());
    }
    template <class V>
    V Get(std::string_view column, V otherwise = {}) const {
        Read(column, otherwise);
        return otherwise;
    }
    // Columns that hold 5 for 5 %.
    float GetShare(std::string_view column) const { return Get<float>(column) / 100; }

    void Fault(std::string_view column, std::string_view what) const {
        table.Fault(line.number, column, what);
    }
    const CsvTable& Table() const { return table; }

  private:
    bool ReadCell(std::string_view column, std::string_view cell, void* value, const ValueType& type) const;
    const CsvTable& table;
    const CsvTable::Line& line;
};

inline CsvRow CsvTable::operator[](size_t index) const { return CsvRow(*this, index); }

// A record that reads more of its row than its list of fields says.
template <class T>
concept ParsesRows = requires(T& record, const CsvRow& row) {
    record.ParseData(row);
};
// A record that is made of several rows: it is given each of them, also the first.
template <class T>
concept AddsRows = requires(T& record, const CsvRow& row) {
    record.AddData(row);
};

class CSVReader {
  public:
    template <class T>
    static T Parse(const CsvRow& row) {
        T record = row.Read<T>();
        if constexpr (ParsesRows<T>) record.ParseData(row);
        return record;
    }

    // One record a row.
    template <class T>
    static std::vector<T> ReadAndParseData(const CsvTable& table) {
        std::vector<T> records;
        records.reserve(table.Count());
        for (size_t i = 0; i < table.Count(); ++i) records.push_back(Parse<T>(table[i]));
        return records;
    }

    // One record for all rows with the same number in the column `customItemId`; its item type stands in
    // `customType`, if there is such a column. The numbers have to ascend.
    template <class T>
    static std::vector<T> ReadItemLocalData(const CsvTable& table, std::string_view customItemId,
                                            std::string_view customType = {}) {
        std::vector<T> records;
        for (size_t i = 0; i < table.Count(); ++i) {
            CsvRow row = table[i];
            int id = row.Get<int>(customItemId);
            auto known = std::find_if(records.begin(), records.end(), [&](const T& r) { return r.id == id; });
            if (known == records.end()) {
                if (id < static_cast<int>(records.size())) {
                    row.Fault(customItemId, "comes after a larger one, so this row is lost");
                    continue;
                }
                records.push_back(Parse<T>(row));
                known = records.end() - 1;
                known->id = id;
                if constexpr (requires { known->type; }) row.Read(customType, known->type);
            }
            if constexpr (AddsRows<T>) known->AddData(row);
        }
        return records;
    }

    // One record for all rows with the same number in the column `idColumn`, which is its place in the list.
    // `append(row, id)` adds the record of a row to the list and answers it; a number that is left out gets
    // one from the row after the gap.
    template <class T, class F>
    static void ReadByPosition(const CsvTable& table, std::string_view idColumn, F append) {
        std::vector<T*> records;
        for (size_t i = 0; i < table.Count(); ++i) {
            const CsvRow row = table[i];
            const int id = row.Get<int>(idColumn);
            if (id < 0 || id > kLastPosition) {
                row.Fault(idColumn, "is no place in a list");
                continue;
            }
            // Not by the ids of the records: the one in a gap has that of its item.
            while (static_cast<int>(records.size()) <= id) records.push_back(&append(row, id));
            T& record = *records[static_cast<size_t>(id)];
            record.id = id;
            record.AddData(row);
        }
    }

  private:
    static constexpr int kLastPosition = 9999;
};
