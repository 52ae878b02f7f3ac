// The languages that the player can choose from.
#include "data/data_storage.h"
#include "data/records/languages.h"

class LanguageDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<TableKind::Language>().Rows("language/language_text_asset");
    }
};
DATA_LOADER(LanguageDataLoader, LoadOrder::Own);
