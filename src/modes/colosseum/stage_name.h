// What a stage of the colosseum is called.
#pragma once
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"

inline std::string ColosseumStageName(int stageId) {
    return LocalizeUtils::GetText(LocalizeKey::TEXT_STAGE_COLOSSEUM) + " " + std::to_string(stageId + 1);
}
