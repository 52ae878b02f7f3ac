/*
 * Builds quests from table rows, ties them to the entries of a saved record, and collects the
 * gifts of those that are done. ReadQuests() makes the objects and BindToRecord() gives them their
 * record, so the second has to follow the first. The static rows at the top say which table and
 * record belong to a type of list, and the shared code finds both by that type. The growth package
 * takes its rows out of a shop plan, and the dragons' quests are grouped by tower.
 */
#include "quests/quest_lists.h"

#include "data/base_data.h"
#include "data/names/analytics_names.h"
#include "data/records/plans.h"
#include "data/records/special_item.h"
#include "player/base_user.h"
#include "quests/quest_manager.h"
#include "rewards/reward_utils.h"

// For a record that is its own progress.
template <auto Find, bool makesEntries = false>
static QuestListSource SourceIn(QuestType type, TableKind table, std::string_view source = {},
                                std::optional<EventID> claimed = {}) {
    // Find is a template argument, so these lambdas capture nothing and can be kept as plain
    // function pointers. They ask for the player at each call, so no record is looked up while the
    // static rows are made.
    return {.type = type,
            .table = table,
            .progress = []() -> QuestProgress& { return Find(BaseUser::Instance()); },
            .record = []() -> RecordPart& { return Find(BaseUser::Instance()); },
            .makesEntries = makesEntries,
            .source = source,
            .claimed = claimed};
}
static auto& DailyRecord(BaseUser& user) { return user.DailyQuestUserData; }
static auto& WeeklyRecord(BaseUser& user) { return user.WeeklyQuestUserData; }
static auto& OwnAchievements(BaseUser& user) { return user.Achievements; }
static auto& GrowthRecord(BaseUser& user) { return user.ShopData.GrowthData; }
static auto& TrialRecord(BaseUser& user) { return user.TrialOfGodsUserData; }
static auto& DragonRecord(BaseUser& user) { return user.ShopData.DragonTowerUserData; }

static const FeatureRow<QuestListSource> kDailySource{SourceIn<DailyRecord>(
    QuestType::Daily, TableKind::QUEST_DAILY, AnalyticsConstants::quest_daily, EventID::OnReceiveDailyQuest)};
static const FeatureRow<QuestListSource> kWeeklySource{
    SourceIn<WeeklyRecord>(QuestType::Weekly, TableKind::QUEST_WEEKLY, AnalyticsConstants::quest_weekly,
                           EventID::OnReceiveWeeklyQuest)};
// No event is named here, so a claim in this list posts none, unlike those of the day and the
// week.
static const FeatureRow<QuestListSource> kAchievementSource{SourceIn<OwnAchievements>(
    QuestType::Achievement, TableKind::QuestNormal, AnalyticsConstants::SOURCE_QUEST_ACHIEVEMENT)};
static const FeatureRow<QuestListSource> kGrowthSource{
    SourceIn<GrowthRecord>(QuestType::GrowthPackage, TableKind::ShopPlan)};
// With true, BindToRecord() first adds the entries that the record lacks.
static const FeatureRow<QuestListSource> kTrialSource{
    SourceIn<TrialRecord, true>(QuestType::TrialOfGodAchievement, TableKind::TrialOfGodAchievement)};
static const FeatureRow<QuestListSource> kDragonSource{
    SourceIn<DragonRecord, true>(QuestType::UnlockDragonQuest, TableKind::UnlockDragonTower)};

const QuestListSource& QuestListSource::Of(QuestType type) {
    const auto found = FeatureRow<QuestListSource>::Where(&QuestListSource::type, type);
    if (found.empty()) throw std::runtime_error("[Quest] no record keeps the list " + ToText(type));
    return *found.front();
}

// ---- any list ----

std::vector<const QuestItemData*> QuestList::Rows() const {
    const auto& rows = BaseData::Instance().GetTableRows<QuestItemData>(QuestListSource::Of(type).table);
    return {rows.begin(), rows.end()};
}

void QuestList::ReadQuests() {
    ownQuests.clear();
    for (const QuestItemData* row : Rows()) {
        std::unique_ptr<BaseQuest> quest = QuestManager::CreateQuest(row->questType);
        if (!quest) {
            Log::Error("[Quest] Not implement quest type: " + ToText(row->questType));
            // A row of an unknown kind is left out, so the list can be shorter than its table:
            // three rows with one unknown kind give two quests.
            continue;
        }
        quest->SetTableData(row);
        quest->Init();
        quest->IsQuestAchievement = type == QuestType::UnlockDragonQuest;
        ownQuests.push_back(std::move(quest));
    }
}

void QuestList::BindToRecord() {
    const QuestListSource& source = QuestListSource::Of(type);
    // This has to come before the loop, which passes over quests without an entry. The number is
    // that of the quests made, not of the rows in the table.
    if (source.makesEntries) source.progress().AddMissingQuests(static_cast<int>(ownQuests.size()));
    for (BaseQuest* quest : All()) {
        // A quest without an entry stays unbound: it gets no owner, no data and no handler that
        // saves.
        if (!source.progress().GetQuest(quest->id)) continue;
        quest->SetOwner(&source.record());
        quest->SetData(source.progress);
        // Quests of the kinds KILL and KILL_BY get no handler, so their counts do not queue a save
        // one by one.
        if (QuestManager::SavesEachCount(quest->questType))
            quest->OnIncrement += {this, &QuestList::HandleOnIncrement};
    }
}

void QuestList::RefreshLocalize() {
    for (const auto& quest : ownQuests) quest->RefreshLocalize();
}

std::vector<BaseQuest*> QuestList::All() const {
    std::vector<BaseQuest*> quests;
    for (const auto& quest : ownQuests) quests.push_back(quest.get());
    return quests;
}

BaseQuest* QuestList::Find(int id) const {
    const auto found = std::ranges::find(ownQuests, id, &BaseQuest::id);
    return found == ownQuests.end() ? nullptr : found->get();
}

// Counts quests, not levels: one with two levels to claim still counts as one.
int QuestList::GetCountCanReceive() const {
    return static_cast<int>(std::ranges::count_if(ownQuests, &BaseQuest::CanReceive));
}

std::vector<GiftItem> QuestList::ClaimGifts() {
    const std::optional<EventID> claimed = QuestListSource::Of(type).claimed;
    // The number is asked anew in each round, because an event may complete a further quest: with
    // two to claim, a post that completes a third brings a third round. All this happens before
    // anything is claimed, so that the late one is still collected below.
    for (int told = 0; claimed && told < GetCountCanReceive(); ++told) PostEvent(this, *claimed);
    std::vector<GiftItem> gifts;
    for (BaseQuest* quest : All())
        while (quest->QuestData() && quest->CanReceive()) {  // one level after the other
            AppendGifts(gifts, RewardUtils::RollGifts(quest->RawGifts()));
            // This has to change what CanReceive() answers, or the loop would not end. The gifts
            // are read before it, while the quest still stands at the level that is paid.
            quest->SetClaimed();
        }
    return gifts;
}

// ---- the growth package ----

std::vector<const QuestItemData*> GrowthPackageQuest::Rows() const {
    // The quests lie inside one single plan, so the pointers lead into that row and not to rows of
    // their own. Without the plan the list is empty.
    std::vector<const QuestItemData*> rows;
    if (const auto* growth = BaseData::Instance().GetTableRow<GrowthItemData>(QuestListSource::Of(type).table,
                                                                              PlanRow::kGrowth))
        for (const QuestItemData& row : growth->QuestData) rows.push_back(&row);
    return rows;
}

// Takes the first subject of a quest as the id of its map and adds one to the count if that map is
// won. Quests without subjects are passed over before front() is asked, which an empty list does
// not allow.
void GrowthPackageQuest::CatchUpWithMaps() {
    for (BaseQuest* quest : All())
        if (!quest->subjects.empty() && BaseUser::Instance().ProgressData.IsMapWon(quest->subjects.front()))
            quest->SetCurrentCount(quest->currentCount() + 1);
}

// ---- the dragons ----

int UnlockDragonQuest::TowerOfBundle(int bundleId) {
    // An id that is none of the three named dragons ends at 0, the group of the baby: EarthDragon
    // gives 2, an unknown id 0.
    switch (static_cast<UnlockTowerPurpleType>(bundleId)) {
        case UnlockTowerPurpleType::FireDragon:
            return 1;
        case UnlockTowerPurpleType::EarthDragon:
            return 2;
        case UnlockTowerPurpleType::IceDragon:
            return 3;
        default:
            return 0;
    }
}

std::vector<BaseQuest*> UnlockDragonQuest::GetListQuestByBundleId(int bundleId) const {
    std::vector<BaseQuest*> quests = All();
    // The cast is unchecked: it relies on this list being filled from the dragons' own table,
    // whose rows carry IdTower.
    std::erase_if(quests, [tower = TowerOfBundle(bundleId)](const BaseQuest* quest) {
        return static_cast<const QuestUnlockDragonItemData*>(quest->tableRow)->IdTower != tower;
    });
    return quests;
}

// A table that could not be read gives no dragons away.
bool UnlockDragonQuest::CheckCanUnlockByBundleId(int bundleId) const {
    // The test for an empty list is needed because all_of answers true when there is nothing to
    // look at.
    return !All().empty() && !BaseUser::Instance().ShopData.CheckUnlockTowerDragon(bundleId) &&
           std::ranges::all_of(GetListQuestByBundleId(bundleId), &BaseQuest::IsComplete);
}

// Runs once while statics are set up and merely stores the function, so the shop's record can ask
// about quests through a pointer. The manager is not touched until somebody asks.
[[maybe_unused]] static const bool kAnswersForDragons = [] {
    ShopData::askDragonQuests = [](int rowId) {
        return QuestManager::Instance().Dragons().CheckCanUnlockByBundleId(rowId);
    };
    return true;
}();
