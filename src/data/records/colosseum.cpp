/*
 * Ties the columns of the colosseum's tables to the fields of their records. A record built on
 * another describes its base first and then adds its own columns.
 */
#include "data/records/colosseum.h"

#include "data/names/columns.h"

void ColosseumConfig::Describe(Type<ColosseumConfig>& t) {
    t.Field("time_countdown", &ColosseumConfig::timeCountdown);
    t.Field("range_detect_increase_ratio", &ColosseumConfig::rangeDetectHeroPercent).Percent();
    t.Field("damage_hero_reduce_ratio", &ColosseumConfig::dmgHeroReducePercent).Percent();
    t.Field("map_unlock", &ColosseumConfig::mapUnlock);
}

void StageGiftRow::Describe(Type<StageGiftRow>& t) {
    t.Base<RankGiftsRow>();
    t.Field("is_bonus", &StageGiftRow::isBonus);
}

// Through its base this offer also has the "limited" column and whatever a shop item reads; only
// duration, profit and stage are its own.
void FlashSaleColosseumModeItemData::Describe(Type<FlashSaleColosseumModeItemData>& t) {
    t.Base<FlashSaleEventItemData>();
    t.Field(Column::TIME, &FlashSaleColosseumModeItemData::DurationBundle);
    t.Field("profit", &FlashSaleColosseumModeItemData::Profit);
    t.Field("stage", &FlashSaleColosseumModeItemData::StageCondition);
}
