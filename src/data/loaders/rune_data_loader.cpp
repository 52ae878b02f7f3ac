// The kinds of runes, a table for each, with what making and summoning them costs.
#include "data/data_storage.h"
#include "data/names/columns.h"
#include "data/records/runes.h"

class RuneDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.ReadRequired([&] { ReadRunes(load); });
        load.Into<TableKind::RuneSummon>().Rows("rune/rune_summon");
        // Without it every rune that is given would be of the first kind.
        load.ReadRequired(
            [&] { load.Into<TableKind::RUNE_RATE_TYPE_DATA>().Rows("rune/rune_rate_type_text"); });
    }

    static void ReadRunes(TableLoad& load) {
        constexpr int kKinds = static_cast<int>(RuneType::None);
        auto runes = load.Into<TableKind::RuneItem>();
        const auto price = std::make_shared<const std::vector<RunePrice>>(
            CSVReader::ReadAndParseData<RunePrice>(load.Read("rune/rune_compose")));
        const auto enhance = std::make_shared<const std::vector<RuneEnhanceItemData>>(
            CSVReader::ReadAndParseData<RuneEnhanceItemData>(load.Read("rune/rune_enhance")));
        for (int i = 0; i < kKinds; ++i) {
            const CsvTable table = load.Read(TableLoad::Numbered("rune/runes_data", i));
            if (table.IsEmpty()) continue;
            RuneItemData rune;
            rune.id = i;  // unless the table says it
            table[0].ReadInto(rune);
            if (rune.id < 0 || rune.id >= kKinds) {
                table[0].Fault(Column::id, "[Rune] Not implement type: " + ToText(rune.GetRuneType()));
                continue;
            }
            rune.ParseData(table[0]);
            rune.price = price;
            rune.enhance = enhance;
            runes.Add(std::move(rune));
        }
        BaseData::Instance().configData.MaxNumberRune = kKinds;
    }
};
DATA_LOADER(RuneDataLoader, LoadOrder::Own);
