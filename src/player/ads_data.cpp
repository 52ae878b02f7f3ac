#include "player/ads_data.h"

#include "data/base_data.h"
#include "data/names/pref_keys.h"
#include "data/records/social.h"

void AdsRewardVideoData::Describe(Type<AdsRewardVideoData>& t) {
    t.Field("canReceived", &AdsRewardVideoData::canReceived).Json("1");
    t.Field("receiveIndex", &AdsRewardVideoData::receiveIndex).Json("2");
}

AdsData::AdsData() : SavedRecord(PlayerPrefsConstants::ADS_DATA) {}

void AdsData::Describe(Type<AdsData>& t) {
    t.Field("rewardVideo", &AdsData::rewardVideo).Json("0");
    t.Field("_currAdsInDay", &AdsData::_currAdsInDay).Json("1");
    t.Field("_adsCountInDay", &AdsData::_adsCountInDay).Json("2").WriteOnly();
}

void AdsData::RefreshData() {
    _currAdsInDay.Clear();
    for (const auto& placement : NamesOf(AdsPlacementType{}).Entries()) _currAdsInDay[placement.value] = 0;
}

static const AdsLimitData* FindAdsLimit(AdsPlacementType placement) {
    for (const AdsLimitData* row :
         BaseData::Instance().GetAllLocalData<LocalDataType::DAILY_ADS_LIMIT_DATA>())
        if (row->Placment == placement) return row;
    return nullptr;
}

bool AdsData::CanWatchAds(AdsPlacementType placement) const {
    const AdsLimitData* row = FindAdsLimit(placement);
    return !row || GetNumberAdsShowed(placement) < row->Limit;
}

int AdsData::GetNumberAdsShowed(AdsPlacementType placement) const {
    const int* count = _currAdsInDay.Find(static_cast<int>(placement));
    return count ? *count : 0;
}

int AdsData::GetNumberLimitAds(AdsPlacementType placement) const {
    const AdsLimitData* row = FindAdsLimit(placement);
    return row ? row->Limit : 0;
}

void AdsData::CountAdsInDay(AdsPlacementType placement) {
    ++_adsCountInDay;
    ++_currAdsInDay[static_cast<int>(placement)];
}
