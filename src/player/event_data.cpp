/*
 * Maps the records of the events to their saved form and keeps the rules for asking for a rating.
 * CanRate and MayAskAfter just answer. PauseRatingUntil and NoteRated change the record and queue
 * its save, while NoteRatingAsked and InitRating leave the saving to their caller.
 */
#include "player/event_data.h"

#include <algorithm>

#include "data/names/pref_keys.h"
#include "engine/core/log.h"
#include "framework/time/time_manager.h"

EventData::EventData() : SavedRecord(PlayerPrefsConstants::EVENT_DATA) {}

void EventData::InitData() { InsertData(EventData()); }

void EventData::Describe(Type<EventData>& t) {
    // Saved games are read by these short keys, so a field may be renamed but its key may not.
    t.Field("ratingCount", &EventData::ratingCount).Json("2");
    t.Field("timeCanRating", &EventData::timeCanRating).Json("3");
    t.Field("campaignRating", &EventData::mapsAsked).Json("4");
    t.Field("halloweenEventData", &EventData::halloweenEventData).Json("5");
    t.Field("blackFridayEventData", &EventData::blackFridayEventData).Json("6");
    t.Field("christmasEventData", &EventData::christmasEventData).Json("7");
    t.Field("newYearEventData", &EventData::newYearEventData).Json("8");
    t.Field("eventColosseumData", &EventData::eventColosseumData).Json("9");
    t.Field("eventSummerData", &EventData::eventSummerData).Json("10");
    t.Field("eventFlashSaleNewRuneData", &EventData::eventFlashSaleNewRuneData).Json("11");
    t.Field("eventRookieRushData", &EventData::eventRookieRushData).Json("12");
    t.Field("eventFlashSaleNewRune1Data", &EventData::eventFlashSaleNewRune1Data).Json("13");
    t.Field("eventTrialOfGodData", &EventData::eventTrialOfGodData).Json("14");
    t.Field("reinhardSkinFlashSaleData", &EventData::reinhardSkinFlashSaleData).Json("15");
    t.Field("endedEvents", &EventData::endedEvents).Json("16");
}

void EventData::QueueSave() {
    // The base does the queuing; without the qualifier this would call itself.
    SavedRecord::QueueSave();
    Log::Info("[EventData] Add stack save data");
}

bool EventData::CanRate() const {
    // timeCanRating begins at 0, so it does not hold back a new player. A single rating ends the
    // asking, whatever the time.
    return ratingCount < 1 && TimeManager::Instance().NowInSeconds() >= timeCanRating;
}

void EventData::PauseRatingUntil(int64_t until) {
    timeCanRating = until;
    QueueSave();
}

void EventData::NoteRated() {
    ++ratingCount;
    QueueSave();
}

void EventData::InitRating() {
    ratingCount = 0;
    timeCanRating = 0;
    mapsAsked.clear();
}

bool EventData::MayAskAfter(int campaignId) const {
    return std::ranges::find(mapsAsked, campaignId) == mapsAsked.end();
}

void EventData::NoteRatingAsked(int campaignId) {
    // A campaignId noted twice still has one entry.
    if (MayAskAfter(campaignId)) mapsAsked.push_back(campaignId);
}
