// Reads the tables of content/tables into BaseData. table_manifest.cpp says which table is which; a new table
// is one line there.
#pragma once
#include "data/base_data.h"
#include "data/csv.h"

// The reading of all tables, as those see it who read some of them.
class TableLoad {
  public:
    // The table at that path below content/tables, without its ending.
    CsvTable Read(std::string_view path);
    // NAME/0, NAME/1 and so on, up to the first that does not exist.
    std::vector<std::string> List(std::string_view name) const;
    bool Exists(std::string_view path) const;

    template <LocalDataType Kind>
    void Set(std::vector<LocalDataRecord<Kind>> records) {
        BaseData::Instance().SetLocalData<Kind>(std::move(records));
    }

    // Also reports columns that no record reads: for the check of the content, not for the game.
    bool isStrict = false;
    std::vector<std::string> faults;
    std::vector<std::string> files;  // all that were read
};

struct DataLoader {
    std::string_view path;
    void (*load)(TableLoad& load, std::string_view path);
    bool isCore = false;  // nobody can play without it
};
std::span<const DataLoader> TableManifest();

class DataStorage final : public Singleton<DataStorage> {
  public:
    // Reads everything anew. What is wrong with a table is written to the log, and all others are read all
    // the same. False when a table is broken without which nobody can play: CoreFault then says which.
    bool LoadData();
    const std::string& CoreFault() const { return coreFault; }

  private:
    std::string coreFault;
};
