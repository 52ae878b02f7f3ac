// All tables together: what the game ships, and what happens when a file is broken.
#include <gtest/gtest.h>

#include "data/data_storage.h"

TEST(Tables, OfTheGameHaveNoFaults) {
    std::string faults;
    for (const DataLoader& loader : TableManifest()) {
        TableLoad load;
        load.isStrict = true;
        loader.load(load, loader.path);
        for (const std::string& fault : load.faults) faults += "\n" + fault;
    }
    EXPECT_EQ(faults, "");
    EXPECT_TRUE(DataStorage::Instance().LoadData()) << DataStorage::Instance().CoreFault();
    const BaseData& data = BaseData::Instance();
    EXPECT_EQ(data.configMap.MaxNumberMap, 41);
    EXPECT_EQ(data.configHero.MaxNumberHero, 15);
    EXPECT_EQ(data.configGuide.MaxNumberTower, 30);
    EXPECT_EQ(data.GetNumberFromMap(LocalDataType::VipItem), 0);
}
