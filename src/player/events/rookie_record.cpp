/*
 * Runs an event of several days that starts for each player at his own time. RefreshData notes
 * when the game was last open with a network and makes up for days lost without one;
 * HearNetworkDays later takes back those on which the account was used elsewhere. OpenDueDay
 * raises the day that is due, and AddDueDay then makes the record of its missions. IsOver waits
 * for the first two, so that the event does not end before its lost days are settled. Claims and
 * offers are marked by their index.
 */
#include "player/events/rookie_record.h"

#include <algorithm>

#include "data/records/rookie_rush.h"
#include "data/settings.h"
#include "framework/scene/global_function.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "player/own_offers.h"
#include "player/past_period.h"

static int64_t RookieNow() { return TimeManager::Instance().NowInSeconds(); }

void RookieMissionRecord::Describe(Type<RookieMissionRecord>& t) {
    t.Field("value", &RookieMissionRecord::timesDone);
    t.Field("is_claim", &RookieMissionRecord::isClaim);
}

void RookieDayRecord::Describe(Type<RookieDayRecord>& t) {
    t.Field("quest", &RookieDayRecord::listDataQuest);
    t.Field("offer", &RookieDayRecord::isOffer);
    t.Field("claim", &RookieDayRecord::isClaim);
}

void EventRookieRushData::Describe(Type<EventRookieRushData>& t) {
    t.Base<BaseEventItemData>();
    t.Field("dayCurrent", &EventRookieRushData::dayCurrent).Json("00");
    t.Field("days", &EventRookieRushData::openDays).Json("01");
    t.Field("isBuyFlashSale", &EventRookieRushData::isBuyFlashSale).Json("02");
    t.Field("endTimeFlashSale", &EventRookieRushData::_endTimeFlashSale).Json("03");
    t.Field("timeEventRookieRush", &EventRookieRushData::_timeEventRookieRush).Json("04");
    t.Field("isStarted", &EventRookieRushData::hasClockStarted).Json("05");
    t.Field("timeEndNextDay", &EventRookieRushData::_timeEndNextDay).Json("06");
    t.Field("milestonesClaimed", &EventRookieRushData::milestonesClaimed).Json("07");
    t.Field("offersTaken", &EventRookieRushData::offersTaken).Json("08");
    t.Field("lastOpen", &EventRookieRushData::lastOpen).Json("09");
    t.Field("closedAt", &EventRookieRushData::closedAt).Json("11");
    t.Field("networkDays", &EventRookieRushData::networkDays).Json("13");
    t.Field("countingAccount", &EventRookieRushData::countingAccount).Json("14");
}

void EventRookieRushData::InitData() {
    BaseEventItemData::InitData();
    RestartDays();
}

// DaysInVain, SkipDays and RenewLooks all need the old lastOpen, so it is overwritten only after
// them.
void EventRookieRushData::RefreshData() {
    if (TimeManager::Instance().IsSyncedTimeWithServer && GlobalFunction::IsConnected()) {
        if (const int64_t days = DaysInVain(); days > 0) {
            skippedDays = days;
            skippedEnds = OwnOffers::SkipDays(lastOpen, days);
        }
        OwnOffers::RenewLooks(lastOpen == 0);
        lastOpen = RookieNow();
        closedAt = 0;
    } else if (closedAt == 0) {
        // Only the first moment without a network is kept; later calls leave it, so the whole gap
        // is measured from its start.
        closedAt = RookieNow();
    }
    QueueSave();
}

// Counts the whole days lost between the last good opening and today, with today left out. Last
// open on day 100, without network since day 102 and back on day 105 gives 105 - 102 = 3. With an
// account it counts from day 101 and gives 4. Without an account and with no offline start noted,
// it is 0.
int64_t EventRookieRushData::DaysInVain() const {
    if (lastOpen == 0) return 0;
    const int64_t today = TimeManager::ToDays(RookieNow()), next = TimeManager::ToDays(lastOpen) + 1;
    int64_t first = closedAt > 0 ? TimeManager::ToDays(closedAt) : today;
    // A clock that says something else was wrong. And who is signed in may have come on another device, which
    // had no network either; his account tells later whether it had one.
    if (first > today || !BaseUser::Instance().UserInfoData.token_id.empty()) first = next;
    // The day of the last good opening was not lost, so counting starts with the day after it at
    // the earliest.
    return std::max<int64_t>(today - std::max(first, next), 0);
}

void EventRookieRushData::HearNetworkDays(int count) {
    const std::string& account = BaseUser::Instance().UserInfoData.token_id;
    const bool isSame = std::exchange(countingAccount, account) == account;
    // The 1 is today. With 5 days noted here and 8 told by the account, he came on 2 days
    // elsewhere. A second call on the same day gives 0 and not -1. After a change of account there
    // is nothing to compare with.
    const int elsewhere = isSame ? std::max(count - networkDays - 1, 0) : 0;
    heardOn = PastPeriod::Today();
    // No more is taken back than was given. skippedDays is emptied with it, so another call does
    // not move the ends twice.
    const int64_t tooMany = std::min<int64_t>(elsewhere, std::exchange(skippedDays, 0));
    if (tooMany > 0)
        OwnOffers::MoveEnds([this, tooMany](int64_t& end) {
            // Only ends that SkipDays has reported are moved back; an offer that began later keeps
            // its own.
            if (std::ranges::count(skippedEnds, end) > 0) end -= tooMany * TimeManager::kDay;
        });
    // He has come on these, too, and each has opened a day there. One on which the account could not be asked
    // has opened here already.
    if (hasClockStarted)
        dayCurrent = std::max(dayCurrent, std::min({dayCurrent + elsewhere, DaysSinceStart(), kDays}));
    // If today's day is not opened yet, one less is noted, because OpenDueDay adds it: 8 is kept
    // as 7 and becomes 8 there.
    networkDays = isNextDay() ? count - 1 : count;
    QueueSave();
}

// The start is worked out as the end minus the length. Started on day 100, day 103 is the fourth.
// As long as today's day is not opened this gives 3, and OpenDueDay adds the last one.
int EventRookieRushData::DaysSinceStart() const {
    const auto length = static_cast<int64_t>(Settings<DayMissionRookieRushData>().timeDayEvent * 86400);
    const int64_t days =
        TimeManager::ToDays(RookieNow()) - TimeManager::ToDays(_timeEventRookieRush - length);
    return static_cast<int>(days) + (isNextDay() ? 0 : 1);
}

void EventRookieRushData::MoveEnds(const std::function<void(int64_t& end)>& move) {
    move(_timeEventRookieRush);
    move(_endTimeFlashSale);
}

void EventRookieRushData::RestartDays() {
    dayCurrent = 1;
    openDays.clear();
    milestonesClaimed.clear();
    offersTaken.clear();
}

// _timeEndNextDay stays, so after a reset the second day does not open before the next date.
void EventRookieRushData::Reset() {
    RestartDays();
    isBuyFlashSale = hasClockStarted = false;
    _endTimeFlashSale = _timeEventRookieRush = 0;
}

void EventRookieRushData::ClearShopData() {
    Reset();
    ForgetChoices(TableKind::RookieRushOffer);
}

void EventRookieRushData::StartRookieClock(float numDay) {
    if (!TimeManager::Instance().IsSyncedTimeWithServer) return;
    // Seven days are 604800 seconds. A running clock with 500000 left is kept; one with 700000
    // left is set anew. A clock that has run out has less than 0 left and is kept too, so the
    // event does not start again by itself.
    const auto length = static_cast<int64_t>(numDay * 86400);
    // An end that is further away was set by a clock that ran ahead.
    if (std::exchange(hasClockStarted, true) && RookieSecondsLeft() <= length) return;
    _timeEventRookieRush = RookieNow() + length;
    QueueSave();
}

// Not before his account has told on how many days he has come elsewhere: they pay for these, too.
bool EventRookieRushData::IsOver() const {
    // Without an account there is nobody to ask, so nothing has to be waited for.
    const bool isHeard = BaseUser::Instance().UserInfoData.token_id.empty() || heardOn == PastPeriod::Today();
    const bool isOpen = TimeManager::Instance().IsSyncedTimeWithServer && closedAt == 0 && isHeard;
    // As long as lost days are not made up for by RefreshData, the end may still move, and the
    // event is not over.
    return isOpen && DaysInVain() == 0 && hasClockStarted && RookieSecondsLeft() <= 0;
}

int64_t EventRookieRushData::RookieSecondsLeft() const { return _timeEventRookieRush - RookieNow(); }
bool EventRookieRushData::isNextDay() const {
    // This can also be true for an end that is still to come; OpenDueDay tells that case apart
    // with isAhead.
    return TimeManager::Instance().HasCome(_timeEndNextDay, 2 * TimeManager::kDay);
}

void EventRookieRushData::OpenDueDay() {
    // The day that is open may have got another date.
    if (PastPeriod::DayOf(TimeManager::ToDateTimeFromSeconds(_timeEndNextDay)) == PastPeriod::Today())
        _timeEndNextDay = TimeManager::Instance().EndTimeOfDaySeconds();
    if (isNextDay()) {
        // Today is added only if the account was heard today, since HearNetworkDays has then left
        // it out.
        if (heardOn == PastPeriod::Today()) ++networkDays;
        // A day that is still to come was opened by a clock that ran ahead: it counts for tomorrow.
        const bool isAhead = _timeEndNextDay > TimeManager::Instance().SeasonNowInSeconds();
        // On the very first call the end is 0: day 1 is open already, so only its end is set.
        const bool hasBegun = _timeEndNextDay >= 1;
        // Rises by one however long he was away, so no day of missions is passed over.
        if (hasBegun && !isAhead) dayCurrent = std::min(dayCurrent + 1, kDays);
        _timeEndNextDay = TimeManager::Instance().EndTimeOfDaySeconds();
        // The last second of a day must not open two.
        if (isAhead || isNextDay()) _timeEndNextDay += 86400;
    }
    QueueSave();
}

// Adds one day at most for each call: with dayCurrent at 3 and one day open, two calls are needed.
// With force, days can be added ahead of dayCurrent, up to kDays.
void EventRookieRushData::AddDueDay(const std::vector<QuestEventRookieRushData>& listQuest, bool force) {
    if (std::ssize(openDays) >= (force ? kDays : std::min(dayCurrent, kDays))) return;
    auto& missions = openDays.emplace_back().listDataQuest;
    missions.resize(listQuest.size());
    // The first mission of a day begins as done once.
    if (!missions.empty()) missions[0].timesDone = 1;
    QueueSave();
}

// The pointers lead into openDays, so they must not be kept once a day is added or the days are
// cleared. With dayCurrent at 3, these are the missions of days 1 and 2.
std::vector<RookieMissionRecord*> EventRookieRushData::RegisterEventQuestMission() {
    std::vector<RookieMissionRecord*> missions;
    int day = 0;
    for (RookieDayRecord& entry : openDays) {
        if (++day >= dayCurrent) break;
        for (RookieMissionRecord& mission : entry.listDataQuest) missions.push_back(&mission);
    }
    return missions;
}

bool EventRookieRushData::HasMark(const std::vector<int>& marks, bool RookieDayRecord::*flag,
                                  int index) const {
    // A claim may stand in the list of marks or as a flag in the day's own record, and either
    // counts. An index below 0 turns into a huge place and fails the size check, so openDays is
    // not read out of range.
    const auto place = static_cast<size_t>(index);
    return std::ranges::count(marks, index) > 0 || (place < openDays.size() && openDays[place].*flag);
}

bool EventRookieRushData::IsMilestoneClaimed(int index) const {
    return HasMark(milestonesClaimed, &RookieDayRecord::isClaim, index);
}

bool EventRookieRushData::IsOfferTaken(int index) const {
    return HasMark(offersTaken, &RookieDayRecord::isOffer, index);
}

void EventRookieRushData::NoteOfferTaken(int index) {
    // The same offer is not listed twice, also when only its day's flag says that it was taken.
    if (!IsOfferTaken(index)) offersTaken.push_back(index);
    QueueSave();
}

void EventRookieRushData::OpenSaleFor(float timeEventFlashSale) {
    // The length is in seconds, and a fraction is cut off: 90.5 gives 90. A sale that is still
    // running gets a new end from now, and its rest is not added.
    _endTimeFlashSale = RookieNow() + static_cast<int64_t>(timeEventFlashSale);
    QueueSave();
}

// Below 0 once the sale is over, and also when none was ever opened, since the end is then 0.
int64_t EventRookieRushData::SaleSecondsLeft() const { return _endTimeFlashSale - RookieNow(); }
