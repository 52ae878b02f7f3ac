// A language that the player can choose.
#pragma once
#include "data/base_data.h"
#include "data/item.h"

struct LanguageData : BaseItemData {
    std::string code;
    std::string language;  // its name, in that language
    static void Describe(Type<LanguageData>& t) {
        t.Base<BaseItemData>();
        t.Field("code", &LanguageData::code);
        t.Field("language", &LanguageData::language);
    }
};
TABLE_RECORD(Language, LanguageData);
