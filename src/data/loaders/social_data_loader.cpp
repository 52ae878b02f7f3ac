// The rewards for visiting the game's pages, and the countries that a player can say he comes from.
#include "data/data_storage.h"
#include "data/records/social.h"

class SocialDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<TableKind::Facebook>().Rows("social/facebook");
        ReadCountryData(load);
    }

    // Does not go through a TableBuilder, so a fault here does not empty the list: the rows that
    // were read well stay.
    static void ReadCountryData(TableLoad& load) {
        constexpr std::string_view kPath = "social/country";
        const CsvTable table = load.Read(kPath);
        std::map<std::string, std::string> countries;
        for (size_t i = 0; i < table.Count(); ++i) {
            const auto code = table[i].Get<std::string>("code"), name = table[i].Get<std::string>("name");
            // The order matters: a blank code or name stops the test before emplace, so it never
            // enters the map. Of two rows with the same code the first keeps its name.
            if (code.empty() || name.empty() || !countries.emplace(code, name).second)
                load.Fault(kPath, "each country needs a name and a code of its own");
        }
        // Replaces the whole list, so a missing file leaves no country to choose.
        BaseData::Instance().countries = std::move(countries);
    }
};
DATA_LOADER(SocialDataLoader, LoadOrder::Own);
