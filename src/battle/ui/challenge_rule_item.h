// A rule of a challenge, and whether the player keeps it.
#pragma once
#include <string>

#include "data/records/maps.h"

struct ChallengeRuleItem {
    std::string details;
    bool isPass = false;
    ChallengeConditionType type = ChallengeConditionType::BARRACK;
};
