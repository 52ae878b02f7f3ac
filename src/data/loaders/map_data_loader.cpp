// The maps of all modes, whose waves are read when their battle starts, and the energy that battles cost.
#include "data/data_storage.h"
#include "data/records/maps.h"

class MapDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        BaseData& data = BaseData::Instance();
        load.ReadRequired([&] {
            data.map_data = List(load, "map/maps", kCampaignMaps);
            load.Into<TableKind::CONFIG_CAMPAIGN_ENERGY>().Rows("map/config_energy_campaign");
        });
        data.SetTableData<TableKind::Map>(data.map_data);
        data.challenge_map_data = List(load, "map/challenge_maps", kCampaignMaps);
        data.tournament_map_data = List(load, "map/tournament_maps", 15);
        data.daily_dungeon_topaz_data = List(load, "map/daily_dungeons_topaz_maps", 3);
        data.halloween_map_data = List(load, "map/halloween_maps", 1);
        data.christmas_map_data = List(load, "map/christmas_maps", 1);
        data.newyear_map_data = List(load, "map/newyear_maps", 1);
        data.colosseum_map_data = List(load, "map/colosseum_maps", ConfigStatics::MAX_NUMBER_MAP_COLOSSEUM);
        data.trial_of_gods_map_data = List(load, "map/trial_of_gods_maps", 5);
        load.Into<TableKind::CONFIG_DAILY_DUNGEON_TOPAZ_ENERGY>().Rows(
            "map/config_energy_daily_dungeon_topaz");
        load.Into<TableKind::SIDE_GATE_DATA>().Rows("map/side_gate_data");
    }

    // With the very first battle.
    static constexpr int kCampaignMaps = ConfigStatics::MAX_NUMBER_MAP_CAMPAIGN + 1;

    // A map that is missing keeps its place: only its own battle does not begin.
    static std::vector<MapFile> List(TableLoad& load, std::string_view folder, int count) {
        std::vector<MapFile> maps;
        for (int i = 0; i < count; ++i)
            load.RequireFile(maps.emplace_back(MapFile{TableLoad::Numbered(folder, i)}).path);
        return maps;
    }
};
DATA_LOADER(MapDataLoader, LoadOrder::Own);
