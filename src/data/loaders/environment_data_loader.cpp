/*
 * Fills the shared plant record and two tables of one row each; a fault in one file blanks only
 * that one.
 */
#include "data/loaders/environment_data_loader.h"

DATA_LOADER(EnvironmentDataLoader, LoadOrder::Own);

void EnvironmentDataLoader::LoadData(TableLoad& load) {
    burstingPlantData = load.First<BurstingPlantData>("environment/pineal_explode_data");
    load.Into<TableKind::POISON_AFFECT_STAT_DATA>().FirstRow("environment/poison_data");
    load.Into<TableKind::BLEED_AFFECT_STAT_DATA>().FirstRow("environment/bleed_data");
}
