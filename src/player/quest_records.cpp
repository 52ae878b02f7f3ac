/*
 * Keeps how far the player has come with his quests and decides which rewards wait for him. The
 * achievements start from blank entries, over which InsertData lays the saved ones. Those of the
 * day and the week go through PrepareQuests: it exchanges an ended period's entries by way of
 * PastPeriod, then fills in what is missing. The event types hold only their maps, and leave
 * saving to whoever holds them.
 */
#include "player/quest_records.h"

#include <nlohmann/json.hpp>

#include "data/base_data.h"
#include "data/data_utils.h"
#include "data/names/pref_keys.h"
#include "data/records/quests.h"
#include "data/records/shop.h"
#include "framework/time/time_manager.h"
#include "player/past_period.h"

// An entry whose quest has left the table would keep a red dot burning for ever.
static bool HasQuestReward(const QuestProgress& progress, TableKind table, bool countsMaps = true) {
    // With countsMaps false the campaign map's quests are passed over, so the answer may be no
    // though one of them could pay.
    for (const QuestItemData* row : BaseData::Instance().GetTableRows<QuestItemData>(table))
        if (const QuestItem* item = progress.QuestMap.Find(row->id))
            if (item->CanReceive() && (countsMaps || !row->IsMapCampaignQuest())) return true;
    return false;
}

// ---- achievements ----

AchievementRecord::AchievementRecord() : SavedRecord(PlayerPrefsConstants::QUEST) {}

void AchievementRecord::Describe(Type<AchievementRecord>& t) {
    t.Field("list", &AchievementRecord::QuestMap).Json("li");
}

void AchievementRecord::InitData() {
    ResetQuest();
    AddMissingQuests(BaseData::Instance().configQuest.MaxNumberQuest);
}

// While the table cannot be read all of them are kept.
void AchievementRecord::InsertData(const AchievementRecord& loaded) {
    // Asked before the loop: the first entry copied would make an empty map look like a table that
    // was read, and the rest would be dropped. InitData must have run by now.
    const bool hasTable = !QuestMap.IsEmpty();
    for (const auto& [id, item] : loaded.QuestMap)
        if (!hasTable || QuestMap.Contains(id)) QuestMap[id] = item;
}

bool AchievementRecord::CanReceive() const { return HasQuestReward(*this, TableKind::QuestNormal, false); }

std::vector<int> AchievementRecord::GetCampaignMapQuestsId() const {
    std::vector<int> ids;
    for (const QuestItemData* row : BaseData::Instance().GetTableRows<TableKind::QuestNormal>())
        if (row->IsMapCampaignQuest() && QuestMap.Contains(row->id)) ids.push_back(row->id);
    return ids;
}

// ---- the day and the week ----

void QuestUserData::Describe(Type<QuestUserData>& t) {
    t.Field("quests", &QuestUserData::QuestMap).Json("00");
    t.Field("timeResetQuest", &QuestUserData::timeResetQuest).Json("10");
}

int64_t QuestUserData::GetTimeRemainReset() const {
    return timeResetQuest - TimeManager::Instance().SeasonNowInSeconds();
}

// Of quests that last a day.
bool QuestUserData::AreQuestsDue() const {
    return TimeManager::Instance().HasCome(timeResetQuest, TimeManager::kDay);
}

// A renewal in the day's last second is that of the next day, or there would be two.
int64_t QuestUserData::NextDayEnd() {
    const TimeManager& time = TimeManager::Instance();
    return time.EndOfGameDaySeconds(time.SecondsLeftToday() < 1 ? 1 : 0);
}

// Not virtual: a call by way of QuestProgress only empties the map and leaves the end time as it
// was.
void QuestUserData::ResetQuest() {
    timeResetQuest = NextDayEnd();
    QuestMap.Clear();
}

void QuestUserData::Renew(std::string_view what, int64_t end) {
    // Rounds to the nearest minute: ends of 86399 and 86400 both give 1440, and so count as the
    // same period.
    auto period = [](int64_t lastSecond) { return (lastSecond + 30) / 60; };  // it may be a second off
    // The old quests and the old end have to be handed over before the lines below replace them.
    const QuestEventUserData done{*this};
    const Json before =
        PastPeriod::EndAndBegin(std::string(what), period(timeResetQuest), period(end), ToJson(done));
    timeResetQuest = end;
    QuestMap.Clear();
    // Quests that come back are told of here, since Refill is silent when none is missing. If none
    // come back the map stays empty, and Refill fills it and tells.
    if (QuestEventUserData past; FromJson(past, before)) {
        QuestMap = past.QuestMap;
        renewed(*this);
    }
}

DailyQuestUserData::DailyQuestUserData() : SavedRecord(PlayerPrefsConstants::QUEST_DAILY) {}

bool DailyQuestUserData::CanReceive() const { return HasQuestReward(*this, TableKind::QUEST_DAILY); }
void DailyQuestUserData::PrepareQuests() {
    // Renewal comes first, as it empties the map that Refill then completes. Only a renewal queues
    // a save here.
    if (AreQuestsDue()) Renew(key, NextDayEnd()), QueueSave();
    Refill(BaseData::Instance().configQuest.MaxNumberDailyQuest);
}

WeeklyQuestUserData::WeeklyQuestUserData() : SavedRecord(PlayerPrefsConstants::QUEST_WEEKLY) {}

bool WeeklyQuestUserData::CanReceive() const { return HasQuestReward(*this, TableKind::QUEST_WEEKLY); }
void WeeklyQuestUserData::ResetQuest() {
    timeResetQuest = TimeManager::Instance().GetEndTimeOfWeekSeconds();
    QuestMap.Clear();
}
void WeeklyQuestUserData::PrepareQuests() {
    const TimeManager& clock = TimeManager::Instance();
    if (clock.HasCome(timeResetQuest, TimeManager::kWeek))
        Renew(key, clock.GetEndTimeOfWeekSeconds()), QueueSave();
    Refill(BaseData::Instance().configQuest.MaxNumberWeeklyQuest);
}

// ---- for events ----

void QuestEventUserData::Describe(Type<QuestEventUserData>& t) {
    t.Field("quests", &QuestEventUserData::QuestMap).Json("00");
}

void QuestsItemData::Describe(Type<QuestsItemData>& t) {
    t.Field("MapQuest", &QuestsItemData::QuestMap).Json("0");
}

std::vector<QuestItem*> QuestsItemData::GetQuests() {
    std::vector<QuestItem*> quests;
    for (auto& [id, quest] : QuestMap) quests.push_back(&quest);
    return quests;
}

// Goes by the quests' own ids, not by the keys, which Add lets differ. Without ids to ignore, each
// quest that can be received counts.
int QuestsItemData::GetNumberCanReceive(std::span<const int> ignoreIds) const {
    int count = 0;
    for (const auto& [id, quest] : QuestMap)
        count += quest.CanReceive() && std::ranges::find(ignoreIds, quest.id) == ignoreIds.end();
    return count;
}

QuestItem* QuestsItemData::FindQuestCanReceive() {
    for (auto& [id, quest] : QuestMap)
        if (quest.CanReceive()) return &quest;
    return nullptr;
}

// Of received, open, open the second is answered; when all are received, the last; of an empty
// map, null.
QuestItem* QuestsItemData::FindQuestOpen() {
    QuestItem* last = nullptr;
    for (auto& [id, quest] : QuestMap) {
        last = &quest;
        if (!quest.IsReceived()) break;
    }
    return last;
}

QuestItem* QuestsItemData::FindQuest(int id) {
    for (auto& [key, quest] : QuestMap)
        if (quest.id == id) return &quest;
    return nullptr;
}

void PurchaseEventData::Describe(Type<PurchaseEventData>& t) {
    t.Field("bundles", &PurchaseEventData::Bundles).Json("00");
}

int PurchaseEventData::TryGetValue(int id) const {
    const int* count = Bundles.Find(id);
    return count ? *count : 0;
}
int PurchaseEventData::NumberPurchased(const ShopItemData& row) const { return TryGetValue(row.id); }
// With a limit of 3, two purchases answer false and three answer true. A limit of 0 is reached
// before the first.
bool PurchaseEventData::IsPurchased(const ShopItemData& row) const {
    return NumberPurchased(row) >= row.limitTotalNumber;
}
bool PurchaseEventData::CanPurchase(const SaleBundleItemData& row) const {
    return DataUtils::IsBundleStillWanted(row, false) && !IsPurchased(row);
}
// Counts on past the limit and queues no save: both are up to the caller.
void PurchaseEventData::AddPurchased(const ShopItemData& row) { ++Bundles[row.id]; }
