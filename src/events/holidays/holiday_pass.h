// One side of a step in a season's pass, and how it stands. Steps are known by their place in the table.
#pragma once
#include "events/battle_pass.h"
#include "events/holidays/holiday_info.h"

struct BattlePassItemData;

struct HolidayPassStep {
    using State = PassRewardUI::State;
    const HolidayInfo& season;
    int index = 0;
    bool isPremium = false;

    static std::vector<HolidayPassStep> All(const HolidayInfo& season);
    const BattlePassItemData& Row() const;
    State GetState() const;
    // Marks it as claimed, and answers its gifts: whoever asks gives them.
    std::vector<GiftItem> Claim() const;
};
