/*
 * Answers what can be claimed from the battle pass and from the bundles of the day, the week and
 * the month, and begins those periods anew. The pass compares the highest wave reached with the
 * wave last claimed on each track. The bundles of all three periods share one map, told apart by
 * imageId, and each period has its own end. RenewPeriods is to run before the claims are asked
 * for, since CheckCanClaim only reads the counts and does not look at the clock. LastingEvents
 * holds both and sums them up, with the membership, in one answer.
 */
#include "player/events/lasting_events.h"

#include <nlohmann/json.hpp>

#include "data/build_settings.h"
#include "data/event_settings.h"
#include "data/names/pref_keys.h"
#include "engine/core/log.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "player/past_period.h"

void BattlePassEventData::Describe(Type<BattlePassEventData>& t) {
    t.Base<BaseEventItemData>();
    t.Field("wave_free", &BattlePassEventData::waveFree);
    t.Field("wave_premium", &BattlePassEventData::wavePremium);
    t.Field("wave", &BattlePassEventData::wave);
    t.Field("is_premium", &BattlePassEventData::isPremium);
    t.Field("is_initied", &BattlePassEventData::isInitialized);
}

bool BattlePassEventData::CanReceive() const {
    // With premium, the track that is further behind decides. With free claimed to 10, premium to
    // 5 and wave 12 reached, a step at 10 still waits; without premium it does not.
    const int claimed = IsPremium() ? std::min(waveFree, wavePremium) : waveFree;
    return std::ranges::any_of(
        Settings<EventSettings>().battlePassItems,
        [&](const BattlePassItemData& step) { return claimed < step.wave && step.wave <= wave; });
}

bool BattlePassEventData::HasReceivedAll() const {
    const auto& steps = Settings<EventSettings>().battlePassItems;
    return IsPremium() && !steps.empty() && std::min({wave, waveFree, wavePremium}) >= steps.back().wave;
}

void BattlePassEventData::ResetData(int season) {
    // The season is only logged; it is not stored here.
    Log::Info("[BattlePass] Reset data season: " + std::to_string(season));
    wave = waveFree = wavePremium = 0;
    isInitialized = true;
    // A value below 0 becomes 0, while a pass that was paid for stays above it.
    isPremium = std::max(isPremium, 0);
    QueueSave();
}

void PeriodBundles::Describe(Type<PeriodBundles>& t) {
    t.Base<BaseEventItemData>();
    t.Field("bundle", &PeriodBundles::Map);
    t.Field("time_reset_daily", &PeriodBundles::time_daily);
    t.Field("time_reset_weekly", &PeriodBundles::time_weekly);
    t.Field("time_reset_monthly", &PeriodBundles::time_monthly);
}

static BundlePeriod PeriodOf(int imageId) {
    // 7 gives 0, the day; 13 gives 1, the week; 45 gives 4, which is cut to 2, the month. The cast
    // relies on the order of BundlePeriod.
    return static_cast<BundlePeriod>(std::clamp(imageId / 10, 0, 2));
}

void PeriodBundles::RenewPeriods() {
    namespace chrono = std::chrono;
    const TimeManager& clock = TimeManager::Instance();
    // Without the server's time nothing is renewed, so the device's own clock cannot bring the
    // bundles back.
    if (!clock.IsSyncedTimeWithServer) return;
    const DateTime now = clock.SeasonNow();
    const auto today = chrono::floor<chrono::days>(now);
    // The end is taken by reference, so the exchange below writes the field itself.
    auto renew = [this, now, today](BundlePeriod period, int64_t& end, int64_t moreDays) {
        const int64_t next = TimeManager::ToSeconds(today) + TimeManager::kDay - 1 +
                             BuildSettings::Instance().secondsPerDay * moreDays;
        // One that ends later was begun by a clock that ran ahead.
        if (TimeManager::ToSeconds(now) <= end && end <= next) return;
        const int64_t ended = std::exchange(end, next);
        // The whole record is handed over before ResetPeriod, while the counts of the ended period
        // are still in it.
        const Json before = PastPeriod::EndAndBegin("bundles" + std::to_string(static_cast<int>(period)),
                                                    ended, end, ToJson(*this));
        ResetPeriod(period);
        PeriodBundles past;
        if (!before.is_null()) FromJson(past, before);
        // What came back is a whole record too. Only the counts of the period that begins are
        // taken from it; the other two periods go on with their own.
        for (const auto& [imageId, count] : past.Map)
            if (PeriodOf(imageId) == period) Map[imageId] = count;
        QueueSave();
    };
    const chrono::year_month_day date(today);
    renew(BundlePeriod::Daily, time_daily, 0);
    // A week ends with Sunday: Wednesday is 3, which leaves 4 more days.
    renew(BundlePeriod::Weekly, time_weekly, 7 - chrono::weekday(today).c_encoding());
    // On the 10th of a month with 30 days this gives 20, on its last day 0.
    renew(BundlePeriod::Monthly, time_monthly,
          (chrono::sys_days(date.year() / date.month() / chrono::last) - today).count());
}

void PeriodBundles::ResetPeriod(BundlePeriod period) {
    // Walks over a copy, because entries are removed from the map on the way.
    for (const auto& [imageId, count] : OrderedMap(Map))
        if (PeriodOf(imageId) == period) Map.Remove(imageId);
}

void PeriodBundles::ResetData() {
    Map.Clear();
    // With ends of 0, the next RenewPeriods on the server's time begins all three periods.
    time_daily = time_weekly = time_monthly = 0;
}

bool PeriodBundles::CheckCanClaim(BundlePeriod period) const {
    const auto& rows = EventHooks::Current().Bundles(period);
    // The first free row decides. Its limit is for the whole period, since the count is cleared
    // with it.
    const auto free = std::ranges::find_if(rows, &ShopItemData::CostsNothing);
    return free != rows.end() && GetNumberPurchased(free->imageId) < free->limitTotalNumber;
}

LastingEvents::LastingEvents() : SavedRecord(PlayerPrefsConstants::EVENT_DATA_OFFLINE) {}

void LastingEvents::InitData() { InsertData(LastingEvents()); }

void LastingEvents::Describe(Type<LastingEvents>& t) {
    t.Field("battlePassEventData", &LastingEvents::battlePassEventData).Json("04");
    t.Field("bundleWeekEventData", &LastingEvents::periodBundles).Json("05");
}

int LastingEvents::GetNumberCanReceive() const {
    const EventHooks& events = EventHooks::Current();
    // Several things to claim still give 1, not their number. Each counts only while its own event
    // is open.
    return (battlePassEventData.CanReceive() && events.IsOpen(EventType::BattlePass)) ||
           (BaseUser::Instance().ShopData.MembershipData.CheckCanClaim() &&
            events.IsOpen(EventType::Membership)) ||
           (periodBundles.CheckCanClaimFree() && events.IsOpen(EventType::LimitedBundle));
}
