/*
 * Turns stored end times into seconds left and decides from them whether an offer is hidden,
 * running or resting. For a timed bundle, OpenIfDue checks the conditions of the sale and calls
 * BeginOfferTime, which hands the length to BeginOnce; BeginOfferPause replaces the end by a rest.
 * Asking whether such a bundle is open can therefore start its time and queue a save. A stored
 * time of 0 means that none is set.
 */
#include "player/shop/offer_data.h"

#include "data/build_settings.h"
#include "data/data_utils.h"
#include "framework/scene/global_function.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

// Negative once the time is past. An unset 0 gives a huge negative number, so it reads as long
// over.
static int64_t SecondsUntil(int64_t time) { return time - TimeManager::Instance().NowInSeconds(); }

void OfferSnooze::Describe(Type<OfferSnooze>& t) {
    t.Field("timeReopenPackage", &OfferSnooze::hiddenUntil).Json("0");
}
bool OfferSnooze::MayShowToday() const {
    const int64_t left = SecondsUntil(hiddenUntil);
    // An end one hour ahead hides the offer; one that is past, unset or more than a day ahead does
    // not.
    return left < 1 || left > TimeManager::kDay;  // "today" was set by a clock that ran ahead
}
void OfferSnooze::HideForToday() {
    const TimeManager& clock = TimeManager::Instance();
    hiddenUntil = clock.NowInSeconds() + clock.SecondsLeftToday();
}

static void ShowHiddenOffers() {
    ShopData& shop = BaseUser::Instance().ShopData;
    shop.ExpertPackSnooze.StopHiding();
    shop.StarterPackData.StopHiding();
}
ON_NEW_DAY(HiddenOffers, ShowHiddenOffers);

void TowerBundleData::Describe(Type<TowerBundleData>& t) {
    t.Field("timeOpenPackage", &TowerBundleData::offerEnd).Json("0");
}
int64_t TowerBundleData::OfferSecondsLeft() const { return SecondsUntil(offerEnd); }

void AllHeroBundleData::Describe(Type<AllHeroBundleData>& t) {
    t.Field("timeEndBundle", &AllHeroBundleData::timeEndBundle).Json("0");
}
int64_t AllHeroBundleData::GetTimeRemain() const { return SecondsUntil(timeEndBundle); }

void EventHeroSkinOfferData::Describe(Type<EventHeroSkinOfferData>& t) {
    t.Field("timeEndOffer", &EventHeroSkinOfferData::timeEndOffer).Json("0");
}
int64_t EventHeroSkinOfferData::GetTimeRemain(int id) const {
    const int64_t* end = timeEndOffer.Find(id);
    return end ? SecondsUntil(*end) : 0;
}
void EventHeroSkinOfferData::NoteOfferEnd(int id, int64_t timeEnd) {
    // Keeps the first end, so that noting the same hero again cannot prolong his offer; after
    // ClearData a new end is accepted.
    if (!timeEndOffer.Contains(id)) timeEndOffer[id] = timeEnd;
}

// ---- bundles with a time ----

template <class T>
static void DescribeWindow(Type<T>& t) {
    t.Field("timeOpenPackage", &T::offerEnd).Json("0");
    t.Field("timeWaitReopenPackage", &T::offerRestEnd).Json("1");
    t.Field("promotionId", &T::PromotionId).Json("2");
}
void PromotionBundleData::Describe(Type<PromotionBundleData>& t) { DescribeWindow(t); }
void PromotionFlashSaleBundleData::Describe(Type<PromotionFlashSaleBundleData>& t) { DescribeWindow(t); }

int64_t BundleLimitData::OfferSecondsLeft() const { return SecondsUntil(offerEnd); }
int64_t BundleLimitData::OfferPauseLeft() const { return SecondsUntil(offerRestEnd); }

static int64_t LengthOfOfferPause() { return 7 * BuildSettings::Instance().SecondsPerDay(); }

void BundleLimitData::BeginOnce(int64_t seconds) {
    // An end that is further away was set by a clock that ran ahead.
    const bool hasBegun = offerEnd > 0 && OfferSecondsLeft() <= seconds;
    // Past ends pass both tests too, because what is left is then negative: an offer that has run
    // out or rested does not begin again. With 86400 seconds, an end 3600 ahead or 3600 ago counts
    // as begun, while one 90000 ahead does not.
    const bool isOver = offerRestEnd > 0 && OfferPauseLeft() <= LengthOfOfferPause();
    // Without the server's time nothing begins, as the end would be reckoned from an unconfirmed
    // clock.
    if (hasBegun || isOver || !TimeManager::Instance().IsSyncedTimeWithServer) return;
    offerRestEnd = 0;
    offerEnd = TimeManager::Instance().NowInSeconds() + seconds;
    QueueSave();
}

void BundleLimitData::BeginOfferPause() {
    offerEnd = 0;
    offerRestEnd = TimeManager::Instance().NowInSeconds() + LengthOfOfferPause();
    QueueSave();
}

bool BundleLimitData::OpenUnlessPaused(int promotionId) {
    // OpenIfDue goes first because it may itself begin the pause that is then looked at.
    return OpenIfDue(promotionId) && OfferPauseLeft() <= 0;
}

static bool IsForSale(const SaleBundleItemData* row) {
    return row && row->IsConditionMet() && !BaseUser::Instance().ShopData.CheckItemPurchased(row->productID);
}

void PromotionBundleData::BeginOfferTime(int promotionId) {
    // This table counts timeResetNextBuy in days, the one for flash sales in seconds.
    if (const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopPromotion>(promotionId))
        BeginOnce(row->timeResetNextBuy * BuildSettings::Instance().SecondsPerDay());
}

bool PromotionBundleData::OpenIfDue(int promotionId) {
    if (!IsForSale(BaseData::Instance().GetTableRow<TableKind::ShopPromotion>(promotionId))) return false;
    BeginOfferTime(promotionId);
    return true;
}

void PromotionFlashSaleBundleData::BeginOfferTime(int promotionId) {
    const int id = promotionId < 0 ? PromotionId : promotionId;
    if (const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopPromotionFlashSale>(id))
        BeginOnce(row->timeResetNextBuy);
    // Without a network it waits for him: see OwnOffers.
    const bool isOpen = TimeManager::Instance().IsSyncedTimeWithServer && GlobalFunction::IsConnected();
    // Follows BeginOnce, so a sale that has just begun has time left and is passed over. One that
    // has run out gets its rest, and when that is over another rest begins; offerEnd stays 0 and
    // OpenIfDue keeps answering no.
    if (isOpen && OfferSecondsLeft() < 1 && OfferPauseLeft() < 1) BeginOfferPause();
}

// Two of them are only for those who have just begun.
static bool IsOnlyForBeginners(int flashSale) {
    const BaseUser& user = BaseUser::Instance();
    return (flashSale == 18 || flashSale == 19) &&
           (user.ShopData.starterPackPurchased || user.ShopData.expertPackPurchased ||
            user.ProgressData.GetNumberUnlockedHero() > 2);
}

bool PromotionFlashSaleBundleData::OpenIfDue(int promotionId) {
    const int id = promotionId < 0 ? PromotionId : promotionId;
    // Asked before BeginOfferTime, so that a sale he may not see does not use up its time.
    if (!ShopHooks::Current().IsFlashSaleOn(id) || IsOnlyForBeginners(id)) return false;
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopPromotionFlashSale>(id);
    if (!IsForSale(row) || !DataUtils::IsBundleStillWanted(*row)) return false;
    BeginOfferTime(id);
    // Also false where BeginOnce could not start for want of the server's time: offerEnd is then
    // still 0.
    return OfferSecondsLeft() >= 0;
}
