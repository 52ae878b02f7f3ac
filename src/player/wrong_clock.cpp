#include "player/wrong_clock.h"

#include "data/names/push_keys.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "platform/network_date.h"
#include "player/base_user.h"
#include "player/own_offers.h"

// Beside the records, for each game: he has paid for the membership without a date.
static std::string KeyOfMembership() { return "past.member." + BaseUser::Instance().Lineage.Game(); }

static constexpr const char* kToldBefore = "past.told";  // the network has told this machine the date

void WrongClock::NoteMembership() {
    if (!NetworkDate::IsTold()) Preferences::Instance().SetInt(KeyOfMembership(), 1);
}
bool WrongClock::IsMembershipUndated() { return Preferences::Instance().Has(KeyOfMembership()); }

void WrongClock::RenewPaid(bool isSameVisit) {
    Preferences::Instance().SetInt(kToldBefore, 1);
    BaseUser& user = BaseUser::Instance();
    if (user.ProgressData.autoSkillData.GoOnByDate()) user.ProgressData.QueueSave();
    if (!IsMembershipUndated()) return;
    Preferences::Instance().Delete(KeyOfMembership());
    user.ShopData.MembershipData.BeginWithDate(isSameVisit);
    user.ShopData.QueueSave();
}

void WrongClock::GoOnWithPaid() {
    BaseUser& user = BaseUser::Instance();
    RenewPaid(true);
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
    if (!wasWrong) return;
    OwnOffers::MoveEnds(ShortenByClockError);
    BaseUser::Instance().ShopData.QueueSave();
    BaseUser::Instance().EventData.QueueSave();
}
