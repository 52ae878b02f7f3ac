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

template <class T>
static void DescribeDays(Type<T>& t) {
    t.Field("currentDay", &T::currentDay).Json("0");
    t.Field("listDayClaimed", &T::listDayClaimed).Json("1");
}

// ---- the small plan and the big one ----

void PlanRecord::Describe(Type<PlanRecord>& t) { DescribeDays(t); }

TEXT_VALUE(plan_days, PlanRecord::kDays);

void PlanRecord::RefreshNewDay() {
    if (++currentDay > kDays && std::ssize(listDayClaimed) == kDays) ResetPackage();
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
    if (timeEnd != 0 || !CheckMembershipOpen()) return;
    EndAfter(kDaysWithoutEnd);
    QueueSave();
}

static const auto* MembershipBenefit() {
    return BaseData::Instance().GetTableRow<TableKind::MEMBERSHIP_BENEFIT>(0);
}

// It also ends with its last day: a clock that ran ahead may have set a date that is too late.
int64_t MembershipData::GetTimeRemain() const {
    const TimeManager& clock = TimeManager::Instance();
    const auto* benefit = MembershipBenefit();
    const int64_t left = timeEnd - clock.NowInSeconds();
    return benefit ? std::min(left, clock.SecondsLeftToday(benefit->lengthInDays - currentDay)) : left;
}

void MembershipData::EndAfter(int days) {
    const TimeManager& clock = TimeManager::Instance();
    timeEnd = clock.NowInSeconds() + clock.SecondsLeftToday(days - currentDay);
}
void MembershipData::SetTimeEnd() {
    if (const auto* benefit = MembershipBenefit()) EndAfter(benefit->lengthInDays);
    WrongClock::NoteMembership();
}

// Past its end it is put aside, with its day below 0, and not thrown away: it was paid for, and the clock may
// only have run ahead for one start.
void MembershipData::FollowClock() {
    const bool wasOpen = CheckMembershipOpen();
    const int day = std::exchange(currentDay, std::abs(currentDay));
    const auto* benefit = MembershipBenefit();
    if (benefit && benefit->lengthInDays < currentDay)
        ResetPackage();
    else if (GetTimeRemain() < 1)
        currentDay = -currentDay;
    if (currentDay != day) QueueSave();
    if (CheckMembershipOpen() != wasOpen) PlayerChanged::Run();
}

static void MoveMembershipOn() {
    MembershipData& membership = BaseUser::Instance().ShopData.MembershipData;
    if (membership.currentDay == 0) return;
    membership.currentDay += membership.currentDay > 0 ? 1 : -1;
    membership.FollowClock();
    membership.QueueSave();
}
ON_NEW_DAY(Membership, MoveMembershipOn);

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
