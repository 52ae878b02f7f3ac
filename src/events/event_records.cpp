// Where the schedule finds each event's record, and what the records ask of the events in turn.
#include "events/event_service.h"
#include "events/week_bundles.h"
#include "player/base_user.h"
#include "services/ads_manager.h"

namespace {

template <auto Owner, auto Record>
EventRecordSource RecordOf(EventType type) {
    return {.type = type,
            .record = []() -> BaseEventItemData& { return BaseUser::Instance().*Owner.*Record; }};
}

constexpr auto kLasting = &BaseUser::OfflineEventData;
constexpr auto kPassing = &BaseUser::EventData;
using RecordRow = HomeRow<EventRecordSource>;
const RecordRow kEventRecords[] = {
    RecordRow(RecordOf<kLasting, &OfflineEventData::battlePassEventData>(EventType::BattlePass)),
    RecordRow(RecordOf<kLasting, &OfflineEventData::bundleWeekEventData>(EventType::LimitedBundle)),
    RecordRow(RecordOf<kPassing, &EventData::halloweenEventData>(EventType::VirenHalloween)),
    RecordRow(RecordOf<kPassing, &EventData::blackFridayEventData>(EventType::BlackFriday)),
    RecordRow(RecordOf<kPassing, &EventData::christmasEventData>(EventType::MerryChristmas)),
    RecordRow(RecordOf<kPassing, &EventData::newYearEventData>(EventType::NewYear)),
    RecordRow(RecordOf<kPassing, &EventData::eventColosseumData>(EventType::EventColosseum)),
    RecordRow(RecordOf<kPassing, &EventData::eventSummerData>(EventType::EventSummer)),
    RecordRow(RecordOf<kPassing, &EventData::eventFlashSaleNewRuneData>(EventType::EventNewRune)),
    RecordRow(RecordOf<kPassing, &EventData::eventRookieRushData>(EventType::EventRookieRush)),
    RecordRow(RecordOf<kPassing, &EventData::eventFlashSaleNewRune1Data>(EventType::EventNewRune1)),
    RecordRow(RecordOf<kPassing, &EventData::eventFlashSaleTrialOfGod>(EventType::EventToG)),
    RecordRow(RecordOf<kPassing, &EventData::reinhardSkinFlashSaleData>(EventType::EventReinhardSkin)),
};

struct AroundEvents final : EventSurroundings {
    const EventOnlineData* Entry(EventType type) const override {
        return EventService::Instance().GetEventData(type);
    }
    bool CanShowVideo(AdsPlacementType placement) const override {
        return AdsManager::Instance().CanShowRewardAds(placement);
    }
    const std::vector<ShopItemData>& Bundles(BundlePeriod period) const override {
        return GetBundles(period);
    }
} aroundEvents;

}  // namespace
