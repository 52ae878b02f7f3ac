#include "player/wrong_clock.h"

#include <nlohmann/json.hpp>

#include "data/player_changed.h"
#include "data/settings.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_dispatcher.h"
#include "framework/time/time_manager.h"
#include "platform/network_date.h"
#include "player/base_user.h"
#include "player/own_offers.h"

// Beside the records, for each game: what he has paid for without a date.
static std::string KeyOfPaid() { return "past.paid." + BaseUser::Instance().Lineage.Game(); }
static constexpr const char* kRentLeft = "rent";       // in seconds
static constexpr const char* kMemberSince = "member";  // by the device's clock

static constexpr const char* kToldBefore = "past.told";  // the network has told this machine the date

static Json PaidWithoutDate() {
    return JsonTree::TryParse(Preferences::Instance().GetText(KeyOfPaid(), "{}"));
}

static void NotePaid(const char* key, int64_t value) {
    if (NetworkDate::Now()) return;
    Json paid = PaidWithoutDate();
    paid[key] = value;
    Preferences::Instance().SetText(KeyOfPaid(), JsonTree::Print(paid));
}
void WrongClock::NoteRent() {
    NotePaid(kRentLeft, BaseUser::Instance().ProgressData.autoSkillData.endTime -
                            TimeManager::Instance().NowInSeconds());
}
void WrongClock::NoteMembership() { NotePaid(kMemberSince, TimeManager::ToSeconds(DeviceClock::Now())); }

void WrongClock::GoOnWithPaid() {
    BaseUser& user = BaseUser::Instance();
    MembershipData& membership = user.ShopData.MembershipData;
    if (membership.currentDay < 0 || !PaidWithoutDate().empty()) user.Daily.RefreshAll();
    membership.FollowClock();
    PostEvent(&user, EventID::ReloadShop);  // an open page may show a price for what he has
}

bool WrongClock::MayBeAhead() {
    if (NetworkDate::isToldByWorld || NetworkDate::Now()) return false;
    return NetworkDate::ComesFromServer() || Preferences::Instance().Has(kToldBefore);
}

bool WrongClock::RenewPaid() {
    Preferences::Instance().SetInt(kToldBefore, 1);
    const Json paid = PaidWithoutDate();
    if (paid.empty()) return false;
    Preferences::Instance().Delete(KeyOfPaid());
    const TimeManager& clock = TimeManager::Instance();
    BaseUser& user = BaseUser::Instance();
    if (paid.contains(kRentLeft))
        user.ProgressData.autoSkillData.endTime = clock.NowInSeconds() + paid[kRentLeft].get<int64_t>();
    bool isMemberSinceToday = false;
    if (paid.contains(kMemberSince)) {
        MembershipData& membership = user.ShopData.MembershipData;
        const int day = std::exchange(membership.currentDay, 1);  // its last day ends it, too
        membership.SetTimeEnd();
        membership.currentDay = std::abs(day);  // it may have been over
        isMemberSinceToday = clock.SeasonNowInSeconds() - clock.StartTimeOfDaySeconds() >=
                             TimeManager::ToSeconds(DeviceClock::Now()) - paid[kMemberSince].get<int64_t>();
    }
    user.ShopData.QueueSave();
    user.ProgressData.QueueSave();
    PlayerChanged::Run();
    return isMemberSinceToday;
}

// What had ended by then is over all the same.
static void ShortenByClockError(int64_t& end) {
    const int64_t wrong = TimeManager::ToSeconds(WrongClock::wrong);
    if (end > wrong) end += TimeManager::ToSeconds(WrongClock::right) - wrong;
}

bool WrongClock::CorrectDayOfWrongClock(int64_t lastDay) {
    const TimeManager& clock = TimeManager::Instance();
    const int64_t today = TimeManager::ToDays(clock.NowInSeconds());
    const int64_t ahead = (TimeManager::ToDays(lastDay) - today) * TimeManager::kDay;
    // A day that was still to come may really come later.
    const bool wasWrong = lastDay > 0 && TimeManager::ToDays(lastDay) == TimeManager::ToDays(wrong) &&
                          (wrong > right) == (ahead > 0);
    if (!wasWrong && ahead <= 0) return ahead == 0;

    BaseUser& user = BaseUser::Instance();
    int64_t& skills = user.ProgressData.autoSkillData.endTime;
    // Else it ends when it says, whatever this clock does.
    const bool isRentUndated = PaidWithoutDate().contains(kRentLeft);
    if (wasWrong) {
        // Several wrong dates in a row must not end what he has paid for. It has its days, and no more.
        int64_t& member = user.ShopData.MembershipData.timeEnd;
        const int64_t paidUntil = NetworkDate::Now() ? 0 : member;
        OwnOffers::MoveEnds(ShortenByClockError);
        member = std::max(member, paidUntil);
        if (isRentUndated) ShortenByClockError(skills);
    }
    // After a clock that ran ahead, all else is known by its length to end too late. Of this he may have
    // several.
    const int64_t longest = clock.NowInSeconds() + Settings<AutoSkillSettings>().timeRentAutoSkill;
    if (ahead > 0 && skills > longest && (isRentUndated || NetworkDate::Now()))
        skills = std::max(longest, skills - ahead);
    user.ShopData.MembershipData.FollowClock();
    user.ShopData.QueueSave();
    user.EventData.QueueSave();
    user.ProgressData.QueueSave();
    // Some days without a start look like a clock that was behind, and are days. The right clock may have
    // been doubted for a night: then it is the next day by now.
    constexpr std::chrono::days kSomeDays(7);
    const bool wasAway = right > wrong && right - wrong < kSomeDays;
    return wasWrong && !wasAway && TimeManager::ToDays(right) == today;
}
