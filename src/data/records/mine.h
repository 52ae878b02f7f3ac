// One level of the topaz mine; the first row is level 1.
#pragma once
#include "data/base_data.h"
#include "data/names/columns.h"

struct CrystalMineData {
    int level = 0;
    int storage = 0;
    int productionRate = 0;  // in an hour
    int gemCost = 0;         // of digging down to this level,
    int time = 0;            // and the seconds that it takes
    static void Describe(Type<CrystalMineData>& t) {
        t.Field(Column::LEVEL, &CrystalMineData::level).Required();
        t.Field("storage", &CrystalMineData::storage).Required();
        t.Field("production_rate", &CrystalMineData::productionRate).Required();
        t.Field("gem_cost", &CrystalMineData::gemCost).Required();
        t.Field(Column::TIME, &CrystalMineData::time).Required();
    }
};
TABLE_RECORD(CrystalMine, CrystalMineData);
