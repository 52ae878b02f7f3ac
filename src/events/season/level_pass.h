// One side of a step in a season's pass, and how it stands. Steps are known by their place in the table.
#pragma once
#include "events/battle_pass.h"
#include "events/season/season_info.h"

struct BattlePassItemData;

struct SeasonStep {
    using State = PassRewardUI::State;
    const SeasonInfo& season;
    int index = 0;
    bool isPremium = false;

    static std::vector<SeasonStep> All(const SeasonInfo& season);
    const BattlePassItemData& Row() const;
    State GetState() const;
    // Marks it as claimed, and answers its gifts: whoever asks gives them.
    std::vector<GiftItem> Claim() const;
};
