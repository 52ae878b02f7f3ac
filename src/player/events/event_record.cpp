/*
 * Takes event records from one season to the next as the schedule and the server's clock demand.
 * SetData is the way in: it settles a season that has been replaced, follows the new dates and has
 * CheckEnd pay out or reopen. BeginSeason puts the old season away in PastPeriod and fetches the
 * new one from there if it has been before. isOpenEvent says that the event runs, isUnsettled that
 * a payout is still owed, and hasEnded that the record already stands behind its season.
 */
#include "player/events/event_record.h"

#include <nlohmann/json.hpp>

#include "data/records/shop.h"
#include "engine/core/log.h"
#include "engine/storage/preferences.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "player/past_period.h"

void ScheduledEvent::Describe(Type<ScheduledEvent>& t) {
    t.Field("eventType", &ScheduledEvent::eventType);
    t.Field("seasionId", &ScheduledEvent::seasonId);
    t.Field("isLive", &ScheduledEvent::isLive);
    t.Field("startTime", &ScheduledEvent::startTime);
    t.Field("endTime", &ScheduledEvent::endTime);
}

bool ScheduledEvent::IsOpen() const {
    // A start below 0 means that there are no dates: isLive alone decides, even before the
    // server's time is known. Otherwise both bounds are excluded, so at endTime itself the event
    // is closed.
    if (startTime < 0) return isLive;
    const TimeManager& clock = TimeManager::Instance();
    const int64_t now = clock.SeasonNowInSeconds();
    return isLive && clock.IsSyncedTimeWithServer && startTime < now && now < endTime;
}

int64_t ScheduledEvent::TimeRemain() const { return endTime - TimeManager::Instance().SeasonNowInSeconds(); }

void EndedEvent::Describe(Type<EndedEvent>& t) {
    t.Field("name", &EndedEvent::name).Json("0");
    t.Field("gifts", &EndedEvent::gifts).Json("1");
    t.Field("changed", &EndedEvent::changed).Json("2");
}

void BundlesBought::Describe(Type<BundlesBought>& t) { t.Field("map", &BundlesBought::Map).Json("bundle"); }

void BaseEventItemData::Describe(Type<BaseEventItemData>& t) {
    t.Field("TimeStart", &BaseEventItemData::TimeStart).Json("0");
    t.Field("TimeEnd", &BaseEventItemData::TimeEnd).Json("1");
    t.Field("isOpenEvent", &BaseEventItemData::isOpenEvent).Json("2");
    t.Field("quest", &BaseEventItemData::QuestMap).Json("3");
    t.Field("eventType", &BaseEventItemData::eventType).Json("5");
    t.Field("seasonId", &BaseEventItemData::seasonId).Json("6");
    t.Field("isUnsettled", &BaseEventItemData::isUnsettled).Json("9");
    t.Field("hasEnded", &BaseEventItemData::hasEnded).Json("ended");
}

void BaseEventItemData::InitData() {
    // 0 tells SetData that no season is known, so the next schedule is taken on without a change
    // of season.
    seasonId = 0;
    TimeStart = TimeEnd = 0;
    isOpenEvent = isUnsettled = hasEnded = false;
    ResetQuest();
}

void BaseEventItemData::Follow(const ScheduledEvent& online) {
    eventType = online.eventType;
    seasonId = online.seasonId;
    TimeStart = online.startTime;
    TimeEnd = online.endTime;
    isOpenEvent = online.IsOpen();
}

void BaseEventItemData::ResetEvent(const ScheduledEvent& online) {
    Follow(online);
    ResetQuest();
}

// An event among those of its owner.
struct EventField {
    const FieldInfo* info = nullptr;
    void* at = nullptr;
};
template <class Owner>
static void FindEvent(Owner& owner, const RecordPart& event, EventField& found) {
    // The event is recognised by its address. Without a match `found` stays as it was, so one
    // result can serve several owners in turn.
    for (const FieldInfo& field : TypeOf<Owner>().fields)
        if (const auto* part = dynamic_cast<const ChildField*>(field.value);
            part && &part->Of(field.At(&owner)) == &event)
            found = {&field, field.At(&owner)};
}

// Begins the season of that entry, or the time behind it. A season that has been before goes on.
void BaseEventItemData::BeginSeason(const ScheduledEvent& online, bool isPast) {
    EventField field;
    FindEvent(BaseUser::Instance().EventData, *this, field);
    FindEvent(BaseUser::Instance().LastingEvents, *this, field);
    const std::string what = "event" + std::to_string(online.eventType);
    // This comes before ResetEvent, while seasonId still names the old season. A record that has
    // ended was put away at its end and its quests were reset; keeping it again would overwrite
    // the full copy.
    if (Json done; field.info && !hasEnded) {
        field.info->value->ToJson(field.at, done);
        PastPeriod::Keep(what, seasonId, done);
    }
    if (!isPast) InitAll();
    ResetEvent(online);
    const Json before = field.info && !isPast ? PastPeriod::Find(what, online.seasonId) : Json();
    if (!before.is_null()) {
        field.info->value->FromJson(field.at, before);
        if (!QuestMap.IsEmpty()) QuestProgress::renewed(*this);
    }
    // The kept copy brought its old dates and flags along, so the schedule is applied once more.
    Follow(online);
    hasEnded = isPast;
}

void BaseEventItemData::SetData(const ScheduledEvent* online) {
    if (!online) return SetIsOpen(false);
    const auto type = static_cast<EventType>(online->eventType);
    // The first schedule that a record hears of only names its season: a game that began offline may have
    // come far by then.
    if (online->seasonId != seasonId && seasonId != 0) {
        Log::Info("[Event] reset event type: " + std::to_string(online->eventType));
        // An event that was open owes its payout. That is settled before BeginSeason, which
        // replaces the seasonId and resets the quests.
        isUnsettled |= isOpenEvent;
        GiveUnclaimed(type);
        BeginSeason(*online, false);
    }
    Follow(*online);
    // Not before its end: an event that is switched off for an hour must not take a paid pass with it.
    const bool isPast = !isOpenEvent && IsOver();
    // A season that had ended goes on, for instance because its end was moved. It is fetched
    // before CheckEnd, so that currency bought back there is added to the fetched record.
    if (hasEnded && !isPast) BeginSeason(*online, false);
    CheckEnd(type, isOpenEvent);
    // Settled first and put away afterwards, so that the kept copy no longer owes a payout.
    if (!hasEnded && isPast) BeginSeason(*online, true);
}

bool BaseEventItemData::IsOver() const {
    const TimeManager& clock = TimeManager::Instance();
    // Without the server's time nothing is over, and a TimeEnd of 0 or below stands for no end.
    return clock.IsSyncedTimeWithServer && TimeEnd >= 1 && clock.SeasonNowInSeconds() >= TimeEnd;
}

// How much of a season's currency has become rubies.
static std::string KeyOfSold(EventType type, int season) {
    // The dot keeps the numbers apart: type 1 in season 12 gives "past.currency1.12", type 11 in
    // season 2 "past.currency11.2".
    return "past.currency" + std::to_string(static_cast<int>(type)) + "." + std::to_string(season);
}

// A season that goes on had only ended by a clock that ran ahead for a start: its currency comes back for the
// rubies.
static void BuyCurrencyBack(BaseEventItemData& event, EventType type) {
    auto* season = dynamic_cast<HolidayRecord*>(&event);
    const std::string key = KeyOfSold(type, event.seasonId);
    const int sold = season ? Preferences::Instance().GetInt(key) : 0;
    if (sold == 0) return;
    Money& money = BaseUser::Instance().MoneyData;
    // One ruby buys back one unit, as far as the rubies go: of 50 sold, with 30 rubies in hand, 30
    // come back. Clearing the key below keeps this from happening twice.
    const int back = std::min(sold, static_cast<int>(money.Ruby()));
    money.SetRuby(money.Ruby() - back);
    season->SetCurrency(season->Currency() + back);
    Preferences::Instance().SetInt(key, 0);
    money.QueueSave();
    season->QueueSave();
}

void BaseEventItemData::CheckEnd(EventType type, bool isOpen) {
    if (IsOver()) return GiveUnclaimed(type);
    if (isOpen) BuyCurrencyBack(*this, type);
    // Once set, this outlasts a switch-off, so that the payout still comes at the end.
    isUnsettled |= isOpen;
}

void BaseEventItemData::GiveUnclaimed(EventType type) {
    isOpenEvent = false;
    // The exchange lets an ended event pay once, however often it is looked at.
    if (!std::exchange(isUnsettled, false)) return;
    // Noted before the hook runs, as that may change the currency, and under the season that is
    // ending.
    if (const auto* season = dynamic_cast<const HolidayRecord*>(this); season && season->Currency() > 0)
        Preferences::Instance().SetInt(KeyOfSold(type, seasonId), season->Currency());
    EventHooks::Current().GiveUnclaimed(type);
}

int64_t BaseEventItemData::TimeRemain() const {
    // 0 while no schedule has named a type; below 0 once the end has passed.
    return eventType == 0 ? 0 : TimeEnd - TimeManager::Instance().SeasonNowInSeconds();
}

void BaseEventItemData::ForgetChoices(TableKind table) {
    ShopData& shop = BaseUser::Instance().ShopData;
    for (const ShopItemData* row : BaseData::Instance().GetTableRows<ShopItemData>(table))
        shop.ClearItemSelectedWithProductId(row->productID);
    // One save after the loop covers all rows of the table.
    shop.SaveData();
}
