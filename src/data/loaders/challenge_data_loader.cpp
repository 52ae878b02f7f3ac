// What the challenge of each map asks of the player.
#include "data/data_storage.h"
#include "data/records/maps.h"

class ChallengeDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        auto maps = load.Into<TableKind::ChallengeMode>();
        const CsvTable table = load.Read("challenge/challenge_text_asset");
        std::map<int, ChallengeData*> known;  // a map's conditions need not stand in one block
        for (size_t i = 0; i < table.Count(); ++i) {
            auto row = CSVReader::Parse<ChallengeData>(table[i]);
            ChallengeData*& map = known[row.mapId];
            if (!map) map = &maps.Add(std::move(row));
            map->AddData(table[i]);
        }
    }
};
DATA_LOADER(ChallengeDataLoader, LoadOrder::Own);
