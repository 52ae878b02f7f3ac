// What a stage of the colosseum is called.
#pragma once
#include "data/text/localize_utils.h"

inline std::string ColosseumStageName(int stageId) {
    return LocalizeUtils::GetText("colosseum/text_stage") + " " + std::to_string(stageId + 1);
}
