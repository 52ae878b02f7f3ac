#include "player/wrong_clock.h"

#include <nlohmann/json.hpp>

#include "data/names/push_keys.h"
#include "data/settings.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "platform/network_date.h"
#include "player/base_user.h"
#include "player/own_offers.h"

// Beside the records, for each game: what he has paid for without a date.
static std::string KeyOfPaid() { return "past.paid." + BaseUser::Instance().Lineage.Game(); }
static constexpr const char* kRent = "rent";            // in seconds
static constexpr const char* kRentBefore = "rent end";  // of what he had then, by the date
static constexpr const char* kMembership = "member";

static constexpr const char* kToldBefore = "past.told";  // the network has told this machine the date

static Json PaidWithoutDate() {
    return JsonTree::TryParse(Preferences::Instance().GetText(KeyOfPaid(), "{}"));
}

static void NotePaid(const std::function<void(Json& paid)>& note) {
    if (NetworkDate::IsTold()) return;
    Json paid = PaidWithoutDate();
    note(paid);
    Preferences::Instance().SetText(KeyOfPaid(), JsonTree::Print(paid));
}
void WrongClock::NoteRent(int64_t seconds) {
    NotePaid([seconds](Json& paid) {
        if (!paid.contains(kRent))
            paid[kRentBefore] = BaseUser::Instance().ProgressData.autoSkillData.endTime;
        paid[kRent] = paid.value(kRent, int64_t{0}) + seconds;
    });
}
void WrongClock::NoteMembership() {
    NotePaid([](Json& paid) { paid[kMembership] = 1; });
}
bool WrongClock::IsMembershipUndated() { return PaidWithoutDate().contains(kMembership); }

void WrongClock::RenewPaid(bool isSameVisit) {
    Preferences::Instance().SetInt(kToldBefore, 1);
    const Json paid = PaidWithoutDate();
    if (paid.empty()) return;
    Preferences::Instance().Delete(KeyOfPaid());
    BaseUser& user = BaseUser::Instance();
    if (paid.contains(kRent))
        user.ProgressData.autoSkillData.endTime =
            std::max(paid.value(kRentBefore, int64_t{0}), TimeManager::Instance().NowInSeconds()) +
            paid[kRent].get<int64_t>();
    MembershipData& membership = user.ShopData.MembershipData;
    if (paid.contains(kMembership)) membership.BeginWithDate(isSameVisit);
    user.ShopData.QueueSave();
    user.ProgressData.QueueSave();
}

void WrongClock::GoOnWithPaid() {
    BaseUser& user = BaseUser::Instance();
    RenewPaid(true);
    user.ShopData.MembershipData.RefreshNewDay();
    PostEvent(&user, EventID::ReloadShop);  // an open page may show a price for what he has
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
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
    const TimeManager& clock = TimeManager::Instance();
    const int64_t today = TimeManager::ToDays(clock.NowInSeconds());
    const int64_t ahead = (TimeManager::ToDays(lastDay) - today) * TimeManager::kDay;
    // A day that was still to come may really come later.
    const bool wasWrong = lastDay > 0 && TimeManager::ToDays(lastDay) == TimeManager::ToDays(wrong) &&
                          (wrong > right) == (ahead > 0);
    if (!wasWrong && ahead <= 0) return;

    BaseUser& user = BaseUser::Instance();
    int64_t& skills = user.ProgressData.autoSkillData.endTime;
    // Else it ends when it says, whatever this clock does.
    const bool isRentUndated = PaidWithoutDate().contains(kRent);
    if (wasWrong) OwnOffers::MoveEnds(ShortenByClockError);
    if (wasWrong && isRentUndated) ShortenByClockError(skills);
    // After a clock that ran ahead, all else is known by its length to end too late. Of this he may have
    // several.
    const int64_t longest = clock.NowInSeconds() + Settings<AutoSkillSettings>().timeRentAutoSkill;
    if (ahead > 0 && isRentUndated && skills > longest) skills = std::max(longest, skills - ahead);
    user.ShopData.QueueSave();
    user.EventData.QueueSave();
    user.ProgressData.QueueSave();
}
