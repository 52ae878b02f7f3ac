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
    if (currentDay > 0) return void(++paidAgain);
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
    if (++currentDay > Days() && std::ssize(listDayClaimed) == Days()) ResetPackage();
    currentDay = std::min(currentDay, Days());
}

static void MovePlansOn() {
    ShopData& shop = BaseUser::Instance().ShopData;
    for (PlanRecord* plan : {&shop.SmallPlan, &shop.BigPlan}) {
        if (!plan->IsOpen()) continue;
        plan->RefreshNewDay();
        plan->QueueSave();
    }
    shop.MembershipData.OnDayBegan();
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
    dayBeforeStart = std::abs(currentDay);  // below 0 where a wrong clock had ended it
    if (hasMissedDays) lastDayBefore = dayBeforeStart - 1;
    if (timeEnd != 0 || !CheckMembershipOpen()) return;
    EndAfter(kDaysWithoutEnd);
    QueueSave();
}

int MembershipData::Days() const {
    const auto* benefit = BaseData::Instance().GetTableRow<TableKind::MEMBERSHIP_BENEFIT>(0);
    return benefit ? benefit->lengthInDays * (1 + paidAgain) : 0;
}

int64_t MembershipData::GetTimeRemain() const {
    return timeEnd - TimeManager::Instance().SeasonNowInSeconds();
}
void MembershipData::EndAfter(int days) {
    timeEnd = TimeManager::Instance().EndOfGameDaySeconds(days - currentDay);
}
void MembershipData::AddPaid() {
    const bool isFirst = !CheckMembershipOpen();
    DayClaims::AddPaid();
    if (isFirst) AddDayClaim(currentDay);  // it begins with a gift
    SetTimeEnd();
}
void MembershipData::SetTimeEnd() {
    EndAfter(Days());
    WrongClock::NoteMembership();
}

void MembershipData::BeginWithDate(bool isSameVisit) {
    const int today = std::max(static_cast<int>(listDayClaimed.size()), 1);
    SetDaysToCome(Days() - today + 1, isSameVisit && CheckDayClaimed(currentDay));
}

int MembershipData::DaysToCome() const {
    const int taken = static_cast<int>(listDayClaimed.size()) - HasGiftOfToday();
    return CheckMembershipOpen() ? std::max(Days() - std::max(DayByDate() - 1, taken), 0) : 0;
}

void MembershipData::SetDaysToCome(int days, bool hasGiftOfToday) {
    const bool wasOpen = CheckMembershipOpen();
    currentDay = Days() - days + 1;
    ResetListDayClaimed();
    for (int day = 1; day < currentDay + hasGiftOfToday; ++day) AddDayClaim(day);
    SetTimeEnd();
    if (days == 0) currentDay = 0;
    QueueSave();
    if (CheckMembershipOpen() != wasOpen) PlayerChanged::Run();
}

void MembershipData::OnOpened(bool hasComeInVain) {
    const int last = std::exchange(dayBeforeStart, 0);
    if (!hasComeInVain || last == 0) return;
    lastDayBefore = last;
    RefreshNewDay();
}

void MembershipData::OnDayBegan() {
    if (lastDayBefore > 0) lastDayBefore = currentDay;
}

int MembershipData::DayByDate() const {
    const auto left = static_cast<double>(timeEnd - TimeManager::Instance().EndOfGameDaySeconds(0));
    return Days() -
           static_cast<int>(std::lround(left / static_cast<double>(BuildSettings::Instance().secondsPerDay)));
}

void MembershipData::RefreshNewDay() {
    const int days = Days();
    if (timeEnd == 0 || days == 0) return;
    const auto before = std::tuple(currentDay, timeEnd, hasMissedDays);
    const bool wasOpen = CheckMembershipOpen();
    const int64_t aDay = BuildSettings::Instance().secondsPerDay;
    int day = DayByDate();
    const int missed = lastDayBefore > 0 ? std::max(day - lastDayBefore - 1, 0) : 0;
    day -= missed;
    hasMissedDays = missed > 0 && WrongClock::MayBeAhead();
    if (!WrongClock::MayBeAhead()) {
        timeEnd += missed * aDay;
        lastDayBefore = 0;
    }
    if (day > 0)
        currentDay = day > days ? 0 : day;
    else if (WrongClock::IsMembershipUndated())  // by a clock that ran ahead it ends too late
        wasOpen ? EndAfter(days) : void(timeEnd = 0);
    if (before != std::tuple(currentDay, timeEnd, hasMissedDays)) QueueSave();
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
    paidAgain += std::exchange(isOpen, 1);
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
