#include "data/data_storage.h"

#include "data/records/power_items.h"
#include "engine/core/content.h"

static std::string FileOf(std::string_view path) { return "tables/" + std::string(path) + ".csv"; }

CsvTable TableLoad::Read(std::string_view path) {
    const std::string file = FileOf(path);
    auto text = Content::Read(file);
    if (text)
        files.push_back(file);
    else
        faults.push_back(file + ": is missing");
    return CsvTable(file, text.value_or(""), &faults, isStrict);
}

bool TableLoad::Exists(std::string_view path) const { return Content::Exists(FileOf(path)); }

std::vector<std::string> TableLoad::List(std::string_view name) const {
    std::vector<std::string> paths;
    for (;;) {
        std::string path = std::string(name) + "/" + std::to_string(paths.size());
        if (!Exists(path)) return paths;
        paths.push_back(std::move(path));
    }
}

bool DataStorage::LoadData() {
    coreFault.clear();
    BaseData& data = BaseData::Instance();
    for (const DataLoader& loader : TableManifest()) {
        TableLoad load;
        loader.load(load, loader.path);
        for (const std::string& fault : load.faults) Log::Error(fault);
        if (loader.isCore && !load.faults.empty() && coreFault.empty()) coreFault = load.faults.front();
    }
    if (coreFault.empty() && data.map_data.empty()) coreFault = FileOf("map/maps/0") + ": is missing";

    auto count = [&](LocalDataType kind) { return data.GetNumberFromMap(kind); };
    data.configHero.MaxNumberHero = count(LocalDataType::Hero);
    data.configItem.MaxNumberItem = count(LocalDataType::Item);
    data.configMap.MaxNumberMap = static_cast<int>(data.map_data.size());
    ConfigGuide& guide = data.configGuide;
    guide.MaxNumberEnemy = count(LocalDataType::EnemyNormal);
    guide.MaxNumberArcherTower = count(LocalDataType::Archer);
    guide.MaxNumberBarrackTower = count(LocalDataType::Barrack);
    guide.MaxNumberMageTower = count(LocalDataType::Mage);
    guide.MaxNumberGolemTower = count(LocalDataType::Golem);
    guide.MaxNumberDragonTower = count(LocalDataType::Dragon);
    guide.MaxNumberTower = guide.MaxNumberArcherTower + guide.MaxNumberBarrackTower +
                           guide.MaxNumberMageTower + guide.MaxNumberGolemTower + guide.MaxNumberDragonTower;
    // What the player has made of them; whoever loads another player does the same.
    ApplyPowerUpUpgrade();
    data.UpdateCacheHero(-1);
    return coreFault.empty();
}
