/*
 * Counts the videos watched today for each placement and holds them against the limits of the
 * table. CountAdsInDay also writes the counts to the device's preferences, apart from the saved
 * game; RestoreToday takes them from there, and CountAtLeast lets them only raise what the game
 * knows.
 */
#include "player/ads_data.h"

#include <nlohmann/json.hpp>

#include "data/base_data.h"
#include "data/names/pref_keys.h"
#include "data/records/social.h"
#include "engine/storage/preferences.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

void AdsRewardVideoData::Describe(Type<AdsRewardVideoData>& t) {
    t.Field("hasEarnedGift", &AdsRewardVideoData::hasEarnedGift).Json("1");
    t.Field("receiveIndex", &AdsRewardVideoData::receiveIndex).Json("2");
}

AdsData::AdsData() : SavedRecord(PlayerPrefsConstants::ADS_DATA) {}

void AdsData::Describe(Type<AdsData>& t) {
    t.Field("rewardVideo", &AdsData::rewardVideo).Json("0");
    t.Field("_currAdsInDay", &AdsData::_currAdsInDay).Json("1");
    t.Field("_adsCountInDay", &AdsData::_adsCountInDay).Json("2").WriteOnly();
}

void AdsData::RefreshNewDay() {
    _currAdsInDay.Clear();
    for (const auto& placement : NamesOf(AdsPlacementType{}).Entries()) _currAdsInDay[placement.value] = 0;
}

// Never negative: 7 watched with a limit of 5 leaves 0, not -2.
int AdsData::AdsLeft(AdsPlacementType placement) const {
    return std::max(GetNumberLimitAds(placement) - WatchedToday(placement), 0);
}

int AdsData::WatchedToday(AdsPlacementType placement) const {
    const int* count = _currAdsInDay.Find(static_cast<int>(placement));
    return count ? *count : 0;
}

// The first row of the placement decides. Without one the limit is 0, so nothing is left to watch.
int AdsData::GetNumberLimitAds(AdsPlacementType placement) const {
    for (const AdsLimitData* row : BaseData::Instance().GetTableRows<TableKind::DAILY_ADS_LIMIT_DATA>())
        if (row->Placement == placement) return row->Limit;
    return 0;
}

// With 3 counted, 2 changes nothing and 5 makes it 5. A save is queued only when the count rises.
int AdsData::CountAtLeast(AdsPlacementType placement, int watched) {
    int& count = _currAdsInDay[static_cast<int>(placement)];
    if (watched > count) count = watched, QueueSave();
    return count;
}

// The position in the list is taken as the placement's value, so the list must follow the values
// from 0 without a gap.
void AdsData::RestoreDay(const std::vector<int>& watched) {
    for (size_t placement = 0; placement < watched.size(); ++placement)
        CountAtLeast(static_cast<AdsPlacementType>(placement), watched[placement]);
}

static constexpr std::string_view kWatched = "past.watched";

// By the game, which its first start names, and the day.
static std::string GameAndDay(int64_t endOfDay) {
    // A first start at 1700 and a day that ends at 86399 give "1700 86399". Another game on the
    // same device has another first start, and does not inherit these counts.
    return std::to_string(BaseUser::Instance().Daily.TimeFirstOpenGame) + " " + std::to_string(endOfDay);
}

void AdsData::RestoreToday() {
    const Json watched = JsonTree::TryParse(Preferences::Instance().GetText(kWatched));
    const TimeManager& clock = TimeManager::Instance();
    const std::string today = GameAndDay(clock.EndTimeOfDaySeconds());
    // Without the server's time the day itself is in doubt. Missing or unreadable text is no
    // object, and then the counts stay as they are.
    if (clock.IsSyncedTimeWithServer && watched.is_object() && watched.contains(today))
        RestoreDay(watched[today].get<std::vector<int>>());
}

void AdsData::CountAdsInDay(AdsPlacementType placement) {
    ++_adsCountInDay;
    ++_currAdsInDay[static_cast<int>(placement)];
    std::vector<int> watched;
    for (const auto& each : NamesOf(AdsPlacementType{}).Entries())
        watched.push_back(WatchedToday(static_cast<AdsPlacementType>(each.value)));
    // A battle over midnight still belongs to yesterday.
    const std::string day = GameAndDay(BaseUser::Instance().Daily.EndOfDay());
    // Replaces the whole text, so only the day last counted is kept and the entry cannot grow from
    // day to day.
    Preferences::Instance().SetText(kWatched, JsonTree::Print({{day, watched}}));
}
