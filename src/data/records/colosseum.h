// The tables of the colosseum: its settings, what its stages give, and what it sells.
#pragma once
#include "data/records/event_rows.h"
#include "data/records/gift_tables.h"

struct ColosseumConfig {
    int64_t timeCountdown = 0;         // seconds of a battle
    float rangeDetectHeroPercent = 0;  // how much further heroes see: 1 is twice as far
    float dmgHeroReducePercent = 0;    // from 0 to 1
    int mapUnlock = 0;
    static void Describe(Type<ColosseumConfig>& t);
};
TABLE_RECORD(ColosseumConfig, ColosseumConfig);

// What the first victory on a stage gives. Its id is the stage's, from 0.
struct StageGiftRow : RankGiftsRow {
    int isBonus = 0;  // above 0: a video gives more
    static void Describe(Type<StageGiftRow>& t);
};
TABLE_RECORD(ColosseumGift, StageGiftRow);

// The first record of each is no step, but what the store sells as the paid track.
TABLE_RECORD(ColosseumPassReward, ColosseumPassItemData);
TABLE_RECORD(ColosseumPass1Reward, ColosseumPassItemData);
TABLE_RECORD(ColosseumExchange, ExchangeItemData);

// An offer that passing a stage opens for a while.
struct FlashSaleColosseumModeItemData : FlashSaleEventItemData {
    int64_t DurationBundle = 0;  // seconds
    int Profit = 0;              // per cent, as the offer shows it
    int StageCondition = 0;
    static void Describe(Type<FlashSaleColosseumModeItemData>& t);
};
TABLE_RECORD(FlashSaleModeColosseum, FlashSaleColosseumModeItemData);
