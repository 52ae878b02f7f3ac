#include "player/event_data.h"

#include <algorithm>

#include "engine/core/log.h"
#include "framework/time/game_clock.h"

void EventData::Describe(Type<EventData>& t) {
    t.Field("ratingCount", &EventData::ratingCount).Json("2");
    t.Field("timeCanRating", &EventData::timeCanRating).Json("3");
    t.Field("campaignRating", &EventData::campaignRating).Json("4");
}

void EventData::AddStackSaveData() {
    SavedRecord::AddStackSaveData();
    Log::Info("[EventData] Add stack save data");
}

bool EventData::IsCanRate() const {
    return ratingCount < 1 && TimeManager::Instance().NowInSeconds() >= timeCanRating;
}

void EventData::SetTimeCanRating(int64_t seconds) {
    timeCanRating = seconds;
    AddStackSaveData();
}

void EventData::SetRate() {
    ++ratingCount;
    AddStackSaveData();
}

void EventData::InitRating() {
    ratingCount = 0;
    timeCanRating = 0;
    campaignRating.clear();
}

bool EventData::CheckCampaignEnableShowRating(int campaignId) const {
    return std::ranges::find(campaignRating, campaignId) == campaignRating.end();
}

void EventData::SetCampaignShowRating(int campaignId) {
    if (CheckCampaignEnableShowRating(campaignId)) campaignRating.push_back(campaignId);
}
