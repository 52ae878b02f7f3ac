#include "player/wrong_clock.h"

#include "data/player_changed.h"
#include "data/settings.h"
#include "framework/time/time_manager.h"
#include "platform/network_date.h"
#include "player/base_user.h"
#include "player/own_offers.h"

// Each end, and what the clock was then ahead of the time in which the game was open.
static std::map<int64_t, int64_t> paidWithoutDate;
static int64_t AheadOfOpenTime() {
    const double slept = std::chrono::duration<double>(DeviceClock::skipped).count();
    return TimeManager::Instance().NowInSeconds() - std::llround(DeviceClock::Elapsed() - slept);
}

void WrongClock::NotePaid(int64_t end) {
    if (!NetworkDate::Now()) paidWithoutDate[end] = AheadOfOpenTime();
}
void WrongClock::MovePaid() {
    BaseUser& user = BaseUser::Instance();
    for (int64_t* end : {&user.ShopData.MembershipData.timeEnd, &user.ProgressData.autoSkillData.endTime})
        if (const auto paid = paidWithoutDate.find(*end); paid != paidWithoutDate.end())
            *end += AheadOfOpenTime() - paid->second;
    paidWithoutDate.clear();
    user.ShopData.QueueSave();
    user.ProgressData.QueueSave();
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
    if (wasWrong) {
        // Several wrong dates in a row must not end what he has paid for. It has its days, and no more.
        int64_t& member = user.ShopData.MembershipData.timeEnd;
        const int64_t paidUntil = NetworkDate::Now() ? 0 : member;
        OwnOffers::MoveEnds(ShortenByClockError);
        member = std::max(member, paidUntil);
        ShortenByClockError(skills);
    }
    // After a clock that ran ahead, all else is known by its length to end too late. Of this he may have
    // several.
    const int64_t longest = clock.NowInSeconds() + Settings<AutoSkillSettings>().timeRentAutoSkill;
    if (ahead > 0 && skills > longest) skills = std::max(longest, skills - ahead);
    // It has run on, unless it is over by the right clock, too.
    MembershipData& membership = user.ShopData.MembershipData;
    if (membership.currentDay < 0 && membership.GetTimeRemain() > 0) {
        membership.currentDay = -membership.currentDay;
        PlayerChanged::Run();
    }
    user.ShopData.QueueSave();
    user.EventData.QueueSave();
    user.ProgressData.QueueSave();
    // Some days without a start look like a clock that was behind, and are days. The right clock may have
    // been doubted for a night: then it is the next day by now.
    constexpr std::chrono::days kSomeDays(7);
    const bool wasAway = right > wrong && right - wrong < kSomeDays;
    return wasWrong && !wasAway && TimeManager::ToDays(right) == today;
}
