/*
 * Moves what was bought for days or quests forward and keeps count of what has been claimed. The
 * plans add one to currentDay on each new day, whereas the membership works out its day from
 * timeEnd and uses the claim list as a mere count of gifts. Paying again raises paidAgain; for
 * plans and membership that lengthens Days(). DayByDate counts back from Days(), so the
 * membership's timeEnd has to be set anew whenever its length changes.
 */
#include "player/shop/plan_data.h"

#include "data/build_settings.h"
#include "data/player_changed.h"
#include "data/records/heroes.h"
#include "data/text/text_value.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "player/wrong_clock.h"

bool DayClaims::CheckDayClaimed(int day) const {
    return std::find(listDayClaimed.begin(), listDayClaimed.end(), day) != listDayClaimed.end();
}
void DayClaims::AddDayClaim(int day) {
    // Without duplicates the size of the list is the number of claims, which CheckCanClaim and
    // RefreshNewDay compare with days.
    if (!CheckDayClaimed(day)) listDayClaimed.push_back(day);
}

void DayClaims::AddPaid() {
    if (currentDay > 0) return void(++paidAgain);
    // Old claims have to go before day 1 begins, or its gifts would look taken.
    ResetPackage();
    currentDay = 1;
}

template <class T>
static void DescribeDays(Type<T>& t) {
    t.Field("currentDay", &T::currentDay).Json("0");
    t.Field("listDayClaimed", &T::listDayClaimed).Json("1");
    t.Field("paidAgain", &T::paidAgain);
}

// ---- the small plan and the big one ----

void PlanRecord::Describe(Type<PlanRecord>& t) { DescribeDays(t); }

TEXT_VALUE(plan_days, PlanRecord::kDays);

void PlanRecord::RefreshNewDay() {
    // On day 30 of 30 the counter becomes 31. With 30 claims the plan is reset to 0 and closes;
    // with 29 the next line brings it back to 30, where it waits.
    if (++currentDay > Days() && std::ssize(listDayClaimed) == Days()) ResetPackage();
    currentDay = std::min(currentDay, Days());
}

static void MovePlansOn() {
    ShopData& shop = BaseUser::Instance().ShopData;
    for (PlanRecord* plan : {&shop.SmallPlan, &shop.BigPlan}) {
        // A closed plan stands at 0, and the increment in RefreshNewDay would open it.
        if (!plan->IsOpen()) continue;
        plan->RefreshNewDay();
        plan->QueueSave();
    }
}
ON_NEW_DAY(Plans, MovePlansOn);

// ---- the membership ----

void MembershipData::Describe(Type<MembershipData>& t) {
    DescribeDays(t);
    t.Field("timeEnd", &MembershipData::timeEnd).Json("2");
    t.Field("hasMissedDays", &MembershipData::hasMissedDays);
}

void MembershipData::InsertData(const MembershipData& loaded) {
    constexpr int kDaysWithoutEnd = 15;  // of one that was stored before it had an end
    SubRecord::InsertData(loaded);
    currentDay = std::abs(currentDay);  // below 0 where a wrong clock had ended it
    const auto taken = static_cast<int>(listDayClaimed.size());
    ResetListDayClaimed();
    // When it was over, earlier versions forgot them.
    const bool isForgotten = timeEnd != 0 && currentDay == 0 && taken == 0;
    // The list is rebuilt as 1, 2, 3 and so on: claims of days 3 and 7 become 1 and 2.
    // NoteGiftsTaken relies on such a list without gaps, since it takes size plus one as the next
    // free day.
    NoteGiftsTaken(isForgotten ? Days() : taken);
    if (timeEnd != 0 || !CheckMembershipOpen()) return;
    EndAfter(kDaysWithoutEnd);
    QueueSave();
}

// How many they are matters, and not of which days.
void MembershipData::NoteGiftsTaken(int gifts) {
    for (; gifts > 0; --gifts) AddDayClaim(static_cast<int>(listDayClaimed.size()) + 1);
}

int MembershipData::Days() const {
    const auto* benefit = BaseData::Instance().GetTableRow<TableKind::MEMBERSHIP_BENEFIT>(0);
    // With 30 days in the table and paidAgain at 1 this is 60. Without the row it is 0, which
    // RefreshNewDay takes as a reason to change nothing.
    return benefit ? benefit->lengthInDays * (1 + paidAgain) : 0;
}

int64_t MembershipData::GetTimeRemain() const {
    return timeEnd - TimeManager::Instance().SeasonNowInSeconds();
}
void MembershipData::EndAfter(int days) {
    // Day 1 of 30 ends with the game day 29 days from now, because today counts as well.
    timeEnd = TimeManager::Instance().EndOfGameDaySeconds(days - currentDay);
}
void MembershipData::AddPaid() {
    const bool isRunning = CheckMembershipOpen();
    // Has to be read before DayClaims::AddPaid raises paidAgain. If 30 days are over but gifts
    // still wait, the new time begins on day 31 of 60 and those gifts stay due; a closed
    // membership begins on day 1.
    const int before = currentDay > 0 ? Days() : 0;
    DayClaims::AddPaid();
    if (!isRunning) {
        currentDay = before + 1;
        isOver = false;
        NoteGiftsTaken(1);  // it begins with one
    }
    SetTimeEnd();
}
void MembershipData::SetTimeEnd() {
    EndAfter(Days());
    WrongClock::NoteMembership();
}

// A clock that ran ahead may have brought him all gifts at once.
void MembershipData::BeginWithDate() {
    const auto taken = static_cast<int>(listDayClaimed.size());
    // Of 30 days with 4 gifts taken, today becomes day 4 and nothing is due; with none taken it is
    // day 1 with one gift due. With all 30 taken it is day 1 again, and giftsDue of -29 makes
    // GoOnWith note all 30, so none comes twice.
    const int today = taken < Days() ? std::max(taken, 1) : 1;
    GoOnWith(Days() - today + 1, today - taken);
}

int MembershipData::DaysToCome() const {
    // The 1 counts today: day 30 of 30 leaves 1, day 31 leaves 0.
    return timeEnd == 0 ? 0 : std::clamp(Days() - DayByDate() + 1, 0, Days());
}

int MembershipData::DaysBegun() const { return timeEnd == 0 ? 0 : std::clamp(DayByDate(), 0, Days()); }

void MembershipData::GoOnWith(int daysToCome, int giftsDue) {
    currentDay = std::min(Days() - daysToCome + 1, Days());
    ResetListDayClaimed();
    NoteGiftsTaken(currentDay - giftsDue);
    // The end has to stand before RefreshNewDay, which derives the day from it and may change
    // currentDay again.
    timeEnd = TimeManager::Instance().EndOfGameDaySeconds(daysToCome - 1);
    WrongClock::NoteMembership();
    RefreshNewDay();
    QueueSave();
    PlayerChanged::Run();
}

int MembershipData::DayByDate() const {
    const auto left = static_cast<double>(timeEnd - TimeManager::Instance().EndOfGameDaySeconds(0));
    // Of 30 days, an end three days after the end of today gives day 27, an end today 30 and one
    // yesterday 31. Rounding absorbs differences of less than half a day.
    return Days() -
           static_cast<int>(std::lround(left / static_cast<double>(BuildSettings::Instance().secondsPerDay)));
}

void MembershipData::RefreshNewDay() {
    const int days = Days(), day = DayByDate();
    if (timeEnd == 0 || days == 0) return;
    const auto before = std::pair(currentDay, timeEnd);
    const bool wasOpen = CheckMembershipOpen();
    isOver = day > days;
    if (day > 0) {
        // It falls back to 0 only when every gift is taken; otherwise it stays on the last day,
        // over but with gifts to claim.
        const bool isClosed = isOver && (currentDay == 0 || std::ssize(listDayClaimed) >= days);
        currentDay = isClosed ? 0 : std::min(day, days);
    } else if (WrongClock::IsMembershipUndated()) {  // by a clock that ran ahead it ends too late
        // The day is 0 or less when the end lies further off than the whole length. A membership
        // with a current day keeps that day and gets its end from it; one without loses its end.
        currentDay > 0 ? EndAfter(days) : void(timeEnd = 0);
    }
    if (before != std::pair(currentDay, timeEnd)) QueueSave();
    if (CheckMembershipOpen() != wasOpen) PlayerChanged::Run();
}

// ---- quests ----

void GrowthData::Describe(Type<GrowthData>& t) {
    t.Field("isOpen", &GrowthData::isOpen).Json("0");
    t.Field("timeCdReopen", &GrowthData::TimeCdReopen).Json("1");
    t.Field("quests", &GrowthData::QuestMap).Json("2");
    t.Field("paidAgain", &GrowthData::paidAgain);
}

void GrowthData::OpenGrowthPackage() {
    if (!IsOpen()) ResetQuest();
    // The exchange yields the old value: 0 on the first purchase, 1 on a later one, so only later
    // ones are put aside in paidAgain.
    paidAgain += std::exchange(isOpen, 1);
    // Comes before PayAgain, whose all_of also holds for an empty map and would spend a waiting
    // payment on no quests.
    PrepareQuests();
    PayAgain();
}

void GrowthData::PayAgain() {
    auto isReceived = [](const auto& quest) { return quest.second.IsReceived(); };
    if (paidAgain == 0 || !std::ranges::all_of(QuestMap, isReceived)) return;
    --paidAgain;
    for (auto& [id, quest] : QuestMap) quest.SetReceived(0);
}

void GrowthData::PrepareQuests() { Refill(BaseData::Instance().configQuest.MaxNumberGrowthQuest); }

void GrowthData::SetQuestReceived(int id) {
    QuestItem* quest = GetQuest(id);
    if (!quest) return;
    quest->SetReceived(1);
    // Claiming the last quest may start the next paid round at once, after which this very quest
    // is no longer marked as received.
    PayAgain();
    QueueSave();
}

void DragonTowerUserData::Describe(Type<DragonTowerUserData>& t) {
    t.Field("unlockTowerPurpleDragon", &DragonTowerUserData::unlockTowerPurpleDragon).Json("0");
    t.Field("unlockTowerBabyDragon", &DragonTowerUserData::unlockTowerBabyDragon).Json("1");
    t.Field("unlockTowerEarthDragon", &DragonTowerUserData::unlockTowerEarthDragon).Json("2");
    t.Field("unlockTowerFireDragon", &DragonTowerUserData::unlockTowerFireDragon).Json("3");
    t.Field("quests", &DragonTowerUserData::QuestMap).Json("4");
}
