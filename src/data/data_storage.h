// Reads the tables of content/tables into BaseData, loader by loader. A loader registers itself in its own
// source, in whatever folder its feature has:
//
//     DATA_LOADER(TrialHeroDataLoader, LoadOrder::Own);
#pragma once
#include "data/loaders/table_load.h"

// Reads the tables of one subject.
class DataLoader {
  public:
    virtual ~DataLoader() = default;
    virtual void LoadData(TableLoad& load) = 0;
};

// Loaders of one order run by their names.
namespace LoadOrder {
inline constexpr int Own = 0;      // needs nothing but its own tables
inline constexpr int Linked = 10;  // looks at the records of those
}  // namespace LoadOrder

#define DATA_LOADER(Class, order)                              \
    [[maybe_unused]] static const bool is##Class##Registered = \
        DataStorage::Register(order, #Class, std::make_unique<Class>())

class DataStorage final : public Singleton<DataStorage> {
  public:
    // Reads everything anew. What is wrong with a table is written to the log, and all others are read all
    // the same. False when a table is broken without which nobody can play: RequiredFault then says which.
    bool LoadData();
    // The same in parts, as much of it as one frame bears. False when there is no more.
    bool LoadNext();
    const std::string& RequiredFault() const { return requiredFault; }
    // Whether they are read, and nothing is broken without which nobody can play.
    bool IsLoaded() const { return isRead && requiredFault.empty(); }
    // The same for the tables of one loader.
    template <class T>
    void ReloadData() {
        Reload(GetDataLoader<T>());
    }
    // None for one that is not registered.
    template <class T>
    static T* GetDataLoader() {
        return static_cast<T*>(Find(typeid(T)));
    }
    // Decides between the variants of a table in every load from now on: see TableLoad::Variant.
    void SetRemoteFlag(const std::string& flag, bool isOn);

    // Only runs the loaders: for those who want to look at the load itself.
    static void ReadAll(TableLoad& load);
    static bool Register(int order, std::string_view name, std::unique_ptr<DataLoader> loader);

  private:
    static DataLoader* Find(const std::type_info& type);
    void Reload(DataLoader* loader);
    void Finish(const TableLoad& load);
    // Counts what the loaders have registered.
    static void ConfigData();

    std::optional<TableLoad> load;  // while it is under way
    size_t loadersDone = 0;
    std::string requiredFault;
    std::set<std::string, std::less<>> remoteFlags;  // those that are on
    bool isRead = false;
};
