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
    if (!CheckDayClaimed(day)) listDayClaimed.push_back(day);
}

void DayClaims::AddPaid() {
    ++paidAhead;
    if (currentDay == 0) GoOnWithNextPaid();
}
void DayClaims::GoOnWithNextPaid() {
    const int before = std::exchange(paidAhead, std::max(paidAhead - 1, 0));
    currentDay = std::min(before, 1);
    ResetListDayClaimed();
}

template <class T>
static void DescribeDays(Type<T>& t) {
    t.Field("currentDay", &T::currentDay).Json("0");
    t.Field("listDayClaimed", &T::listDayClaimed).Json("1");
    t.Field("paidAhead", &T::paidAhead);
}

// ---- the small plan and the big one ----

void PlanRecord::Describe(Type<PlanRecord>& t) { DescribeDays(t); }

TEXT_VALUE(plan_days, PlanRecord::kDays);

void PlanRecord::RefreshNewDay() {
    if (++currentDay > kDays && std::ssize(listDayClaimed) == kDays) GoOnWithNextPaid();
    currentDay = std::min(currentDay, kDays);
}

static void MovePlansOn() {
    ShopData& shop = BaseUser::Instance().ShopData;
    for (PlanRecord* plan : {&shop.SmallPlan, &shop.BigPlan}) {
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
}

void MembershipData::InsertData(const MembershipData& loaded) {
    constexpr int kDaysWithoutEnd = 15;  // of one that was stored before it had an end
    SubRecord::InsertData(loaded);
    dayBeforeStart = std::abs(currentDay);  // below 0 where a wrong clock had ended it
    if (timeEnd != 0 || !CheckMembershipOpen()) return;
    EndAfter(kDaysWithoutEnd);
    QueueSave();
}

static int DaysOfMembership() {
    const auto* benefit = BaseData::Instance().GetTableRow<TableKind::MEMBERSHIP_BENEFIT>(0);
    return benefit ? benefit->lengthInDays : 0;
}

int64_t MembershipData::GetTimeRemain() const {
    const int64_t ahead = paidAhead * DaysOfMembership() * int64_t{BuildSettings::Instance().secondsPerDay};
    return timeEnd + ahead - TimeManager::Instance().SeasonNowInSeconds();
}
void MembershipData::EndAfter(int days) {
    timeEnd = TimeManager::Instance().EndOfGameDaySeconds(days - currentDay);
}
void MembershipData::AddPaid() {
    const bool isFirst = !CheckMembershipOpen();
    DayClaims::AddPaid();
    if (!isFirst) return;
    AddDayClaim(currentDay);  // it begins with a gift
    SetTimeEnd();
}
void MembershipData::SetTimeEnd() {
    EndAfter(DaysOfMembership());
    WrongClock::NoteMembership();
}

void MembershipData::BeginWithDate(bool isSameVisit) {
    const bool hasGiftOfToday = isSameVisit && CheckDayClaimed(currentDay);
    currentDay = std::max(static_cast<int>(listDayClaimed.size()), 1);
    ResetListDayClaimed();
    for (int day = 1; day < currentDay + hasGiftOfToday; ++day) AddDayClaim(day);
    EndAfter(DaysOfMembership());
}

void MembershipData::OnOpened(bool hasComeInVain) {
    const int last = std::exchange(dayBeforeStart, 0);
    if (!hasComeInVain || last == 0) return;
    lastDayBefore = last;
    RefreshNewDay();
}

void MembershipData::RefreshNewDay() {
    const int days = DaysOfMembership();
    if (timeEnd == 0 || days == 0) return;
    const auto before = std::pair(currentDay, timeEnd);
    const bool wasOpen = CheckMembershipOpen();
    const int64_t aDay = BuildSettings::Instance().secondsPerDay;
    const double left = static_cast<double>(timeEnd - TimeManager::Instance().EndOfGameDaySeconds(0));
    int day = days - static_cast<int>(std::lround(left / static_cast<double>(aDay)));
    const int missed = lastDayBefore > 0 ? std::max(day - lastDayBefore - 1, 0) : 0;
    day -= missed;
    if (!WrongClock::MayBeAhead()) {
        timeEnd += missed * aDay;
        lastDayBefore = 0;
    }
    for (; day > days && paidAhead > 0; day -= days) GoOnWithNextPaid(), timeEnd += days * aDay;
    if (day > 0)
        currentDay = day > days ? 0 : day;
    else if (WrongClock::IsMembershipUndated())  // by a clock that ran ahead it ends too late
        wasOpen ? EndAfter(days) : void(timeEnd = 0);
    if (before != std::pair(currentDay, timeEnd)) QueueSave();
    if (CheckMembershipOpen() != wasOpen) PlayerChanged::Run();
}

// ---- quests ----

void GrowthData::Describe(Type<GrowthData>& t) {
    t.Field("isOpen", &GrowthData::isOpen).Json("0");
    t.Field("timeCdReopen", &GrowthData::TimeCdReopen).Json("1");
    t.Field("quests", &GrowthData::QuestMap).Json("2");
}

void GrowthData::OpenGrowthPackage() {
    isOpen = 1;
    ResetQuest();
    PrepareQuests();
}

void GrowthData::PrepareQuests() { Refill(BaseData::Instance().configQuest.MaxNumberGrowthQuest); }

void GrowthData::SetQuestReceived(int id) {
    QuestItem* quest = GetQuest(id);
    if (!quest) return;
    quest->SetReceived(1);
    QueueSave();
}

void DragonTowerUserData::Describe(Type<DragonTowerUserData>& t) {
    t.Field("unlockTowerPurpleDragon", &DragonTowerUserData::unlockTowerPurpleDragon).Json("0");
    t.Field("unlockTowerBabyDragon", &DragonTowerUserData::unlockTowerBabyDragon).Json("1");
    t.Field("unlockTowerEarthDragon", &DragonTowerUserData::unlockTowerEarthDragon).Json("2");
    t.Field("unlockTowerFireDragon", &DragonTowerUserData::unlockTowerFireDragon).Json("3");
    t.Field("quests", &DragonTowerUserData::QuestMap).Json("4");
}
