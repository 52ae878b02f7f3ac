#include "player/events/event_record.h"

#include "data/records/shop.h"
#include "engine/core/log.h"
#include "framework/time/game_clock.h"
#include "player/base_user.h"

void EventOnlineData::Describe(Type<EventOnlineData>& t) {
    t.Field("eventType", &EventOnlineData::eventType);
    t.Field("seasionId", &EventOnlineData::seasionId);
    t.Field("isLive", &EventOnlineData::isLive);
    t.Field("startTime", &EventOnlineData::startTime);
    t.Field("endTime", &EventOnlineData::endTime);
}

bool EventOnlineData::CheckOpenTime() const {
    if (startTime < 0) return isLive;
    const TimeManager& clock = TimeManager::Instance();
    const int64_t now = clock.NowInSeconds();
    return isLive && clock.IsSyncedTimeWithServer && startTime < now && now < endTime;
}

int64_t EventOnlineData::TimeRemain() const { return endTime - TimeManager::Instance().NowInSeconds(); }

void MapBundleData::Describe(Type<MapBundleData>& t) { t.Field("map", &MapBundleData::Map).Json("bundle"); }

void BaseEventItemData::Describe(Type<BaseEventItemData>& t) {
    t.Field("TimeStart", &BaseEventItemData::TimeStart).Json("0");
    t.Field("TimeEnd", &BaseEventItemData::TimeEnd).Json("1");
    t.Field("isOpenEvent", &BaseEventItemData::isOpenEvent).Json("2");
    t.Field("quest", &BaseEventItemData::QuestMap).Json("3");
    t.Field("eventType", &BaseEventItemData::eventType).Json("5");
    t.Field("seasonId", &BaseEventItemData::seasonId).Json("6");
}

void BaseEventItemData::InitData() {
    seasonId = 0;
    TimeStart = TimeEnd = 0;
    isOpenEvent = false;
    ResetQuest();
}

void BaseEventItemData::Follow(const EventOnlineData& online) {
    eventType = online.eventType;
    seasonId = online.seasionId;
    TimeStart = online.startTime;
    TimeEnd = online.endTime;
    isOpenEvent = online.IsOpenEvent();
}

void BaseEventItemData::ResetEvent(const EventOnlineData& online) {
    Follow(online);
    ResetQuest();
}

void BaseEventItemData::SetData(const EventOnlineData* online) {
    if (!online) return SetIsOpen(false);
    // The first schedule that a record hears of only names its season: a game that began offline may have
    // come far by then.
    if (online->seasionId == seasonId || seasonId == 0) {
        Follow(*online);
    } else {
        Log::Info("[Event] reset event type: " + std::to_string(online->eventType));
        InitAll();
        ResetEvent(*online);
    }
    // Not before its end: an event that is switched off for an hour must not take a paid pass with it.
    const TimeManager& clock = TimeManager::Instance();
    if (!isOpenEvent && clock.IsSyncedTimeWithServer && TimeEnd >= 1 && clock.NowInSeconds() >= TimeEnd)
        ResetEvent(*online);
}

int64_t BaseEventItemData::TimeRemain() const {
    return eventType == 0 ? 0 : TimeEnd - TimeManager::Instance().NowInSeconds();
}

void BaseEventItemData::ForgetChoices(LocalDataType table) {
    ShopData& shop = BaseUser::Instance().ShopData;
    for (const ShopItemData* row : BaseData::Instance().GetAllLocalData<ShopItemData>(table))
        shop.ClearItemSelectedWithProductId(row->productID);
    shop.SaveData();
}
