#include "player/wrong_clock.h"

#include <nlohmann/json.hpp>

#include "data/names/push_keys.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "platform/network_date.h"
#include "player/base_user.h"
#include "player/own_offers.h"

static constexpr const char* kToldBefore = "past.told";  // somebody has told this machine the date

// Beside the records, for each game: what he has paid for without a date.
static std::string KeyOfPaid() { return "past.paid." + BaseUser::Instance().Lineage.Game(); }
static constexpr const char* kMembership = "member";
// Written by earlier versions: a rent's seconds, and the end of what he had then.
static constexpr const char *kRent = "rent", *kRentBefore = "rent end";

static Json PaidWithoutDate() {
    return JsonTree::TryParse(Preferences::Instance().GetText(KeyOfPaid(), "{}"));
}
void WrongClock::NoteMembership() {
    if (NetworkDate::IsTold()) return;
    Json paid = PaidWithoutDate();
    paid[kMembership] = 1;
    Preferences::Instance().SetText(KeyOfPaid(), JsonTree::Print(paid));
}
bool WrongClock::IsMembershipUndated() { return PaidWithoutDate().contains(kMembership); }

void WrongClock::RenewPaid() {
    Preferences::Instance().SetInt(kToldBefore, 1);
    BaseUser& user = BaseUser::Instance();
    AutoSkillData& skills = user.ProgressData.autoSkillData;
    if (skills.GoOnByDate()) user.ProgressData.QueueSave();
    const Json paid = PaidWithoutDate();
    if (paid.empty()) return;
    Preferences::Instance().Delete(KeyOfPaid());
    if (paid.contains(kRent)) {
        skills.endTime =
            std::max(paid.value(kRentBefore, int64_t{0}), TimeManager::Instance().SeasonNowInSeconds()) +
            paid[kRent].get<int64_t>();
        user.ProgressData.QueueSave();
    }
    if (!paid.contains(kMembership)) return;
    user.ShopData.MembershipData.BeginWithDate();
    user.ShopData.QueueSave();
}

void WrongClock::GoOnWithPaid() {
    BaseUser& user = BaseUser::Instance();
    RenewPaid();
    user.ShopData.MembershipData.RefreshNewDay();
    PostEvent(&user, EventID::ReloadShop);  // an open page may show a price for what he has
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
}

bool WrongClock::IsDateInForce() {
    const TimeManager& clock = TimeManager::Instance();
    const std::optional<DateTime> told = NetworkDate::Now();
    return clock.IsSyncedTimeWithServer &&
           (NetworkDate::isToldByWorld ||
            (told && std::chrono::floor<std::chrono::days>(*told) == clock.StartOfToday()));
}

bool WrongClock::MayBeAhead() {
    return !NetworkDate::IsTold() &&
           (NetworkDate::ComesFromServer() || Preferences::Instance().Has(kToldBefore));
}

// What had ended by then is over all the same.
static void ShortenByClockError(int64_t& end) {
    const int64_t wrong = TimeManager::ToSeconds(WrongClock::wrong);
    if (end > wrong) end += TimeManager::ToSeconds(WrongClock::right) - wrong;
}

void WrongClock::CorrectDayOfWrongClock(int64_t lastDay) {
    const int64_t day = TimeManager::ToDays(lastDay);
    const bool isAhead = day > TimeManager::ToDays(TimeManager::Instance().NowInSeconds());
    // A day that was still to come may really come later.
    const bool wasWrong = lastDay > 0 && day == TimeManager::ToDays(wrong) && (wrong > right) == isAhead;
    if (wasWrong) OwnOffers::MoveEnds(ShortenByClockError);
}
