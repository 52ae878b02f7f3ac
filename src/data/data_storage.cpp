/*
 * Keeps the registered loaders in one sorted list and runs them against a TableLoad, all in one go
 * or a few per call. Every load that DataStorage runs for itself, also that of a single loader,
 * ends in Finish, which logs the faults, counts the rows anew and then runs PlayerChanged.
 */
#include "data/data_storage.h"

#include "data/player_changed.h"

namespace {
struct LoaderEntry {
    int order;
    std::string_view name;
    std::unique_ptr<DataLoader> loader;
};
// In the order in which they run.
std::vector<LoaderEntry>& Loaders() {
    // Created at the first call, because loaders register from static initialisers of other
    // sources, whose order is not fixed.
    static std::vector<LoaderEntry> loaders;
    return loaders;
}
}  // namespace

// `name` is only a view, so its text must outlive the list; DATA_LOADER passes a literal. The
// answer just gives that macro something to initialise.
bool DataStorage::Register(int order, std::string_view name, std::unique_ptr<DataLoader> loader) {
    auto later = std::find_if(Loaders().begin(), Loaders().end(), [&](const LoaderEntry& other) {
        return std::tie(order, name) < std::tie(other.order, other.name);
    });
    Loaders().insert(later, {order, name, std::move(loader)});
    return true;
}

DataLoader* DataStorage::Find(const std::type_info& type) {
    // Compares the exact class, which the static_cast in GetDataLoader relies on.
    for (const LoaderEntry& entry : Loaders())
        if (DataLoader& loader = *entry.loader; typeid(loader) == type) return &loader;
    return nullptr;
}

void DataStorage::ReadAll(TableLoad& load) {
    for (const LoaderEntry& entry : Loaders()) entry.loader->LoadData(load);
}

// A load that LoadNext has begun is carried on, not started again.
bool DataStorage::LoadData() {
    while (LoadNext()) {
    }
    return requiredFault.empty();
}

bool DataStorage::LoadNext() {
    constexpr size_t kFiles = 20, kLoaders = 3;
    if (!load) load.emplace(remoteFlags), loadersDone = 0;
    // A call stops after three loaders or once 20 more files are in, but runs at least one loader
    // if any is left: seven small ones take three calls.
    const size_t enough = load->files.size() + kFiles,
                 last = std::min(loadersDone + kLoaders, Loaders().size());
    while (loadersDone < last && load->files.size() < enough)
        Loaders()[loadersDone++].loader->LoadData(*load);
    if (loadersDone < Loaders().size()) return true;
    // Cleared only now, so the former answer holds while loading, and before Finish, which keeps a
    // fault that is already there.
    requiredFault.clear();
    isRead = true;
    Finish(*load);
    load.reset();
    return false;
}

void DataStorage::Reload(DataLoader* loader) {
    if (!loader) return;
    TableLoad load(remoteFlags);
    loader->LoadData(load);
    Finish(load);
}

void DataStorage::SetRemoteFlag(const std::string& flag, bool isOn) {
    if (isOn)
        remoteFlags.insert(flag);
    else
        remoteFlags.erase(flag);
}

void DataStorage::ConfigData() {
    BaseData& data = BaseData::Instance();
    auto count = [&](TableKind kind) { return data.CountTableRows(kind); };
    data.configHero.MaxNumberHero = count(TableKind::Hero);
    data.configItem.MaxNumberItem = count(TableKind::Item);
    data.configMap.MaxNumberMap = count(TableKind::Map);
    ConfigGuide& guide = data.configGuide;
    guide.MaxNumberEnemy = count(TableKind::EnemyNormal);
    guide.MaxNumberArcherTower = count(TableKind::Archer);
    guide.MaxNumberBarrackTower = count(TableKind::Barrack);
    guide.MaxNumberMageTower = count(TableKind::Mage);
    guide.MaxNumberGolemTower = count(TableKind::Golem);
    guide.MaxNumberDragonTower = count(TableKind::Dragon);
    guide.MaxNumberTower = guide.MaxNumberArcherTower + guide.MaxNumberBarrackTower +
                           guide.MaxNumberMageTower + guide.MaxNumberGolemTower + guide.MaxNumberDragonTower;
}

// The counts come before PlayerChanged, so whatever that runs finds the new ones.
void DataStorage::Finish(const TableLoad& load) {
    for (const std::string& fault : load.faults) Log::Error(fault);
    if (requiredFault.empty()) requiredFault = load.requiredFault;
    ConfigData();
    PlayerChanged::Run();
}
