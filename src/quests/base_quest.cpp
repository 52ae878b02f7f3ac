/*
 * Joins a table row to the player's stored entry, counts towards the goal of the current level and
 * tells listeners about each count and each finish. Add, RaiseTo and Finish all end in
 * SetCurrentCount, which writes the entry and decides completion. A claim then moves the level on,
 * starts the count over or ends the quest. What a kind listens to is remembered as a list of undo
 * steps, so it can be taken back as a whole.
 */
#include "quests/base_quest.h"

#include <limits>

#include "battle/flow/battle_mode.h"
#include "data/game_limits.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"

void BaseQuest::SetTableData(const QuestItemData* row) {
    if (!row) return;
    tableRow = row;
    id = row->id;
    description = rowDescription = row->description;
    targetType = row->targetType;
    questType = row->questType;
    order = row->order;
    loop = row->IsLoop();
    ItemId = row->ItemId;
    counts = row->counts;
    subjects = row->subjects;
    // Gifts already there win over the row's, so reading the row again does not replace them.
    if (const auto* gifts = row->GetRawRewards(); gifts && rowGifts.empty()) rowGifts = *gifts;
    if (counts.empty()) Log::Error("[Quest] quest " + std::to_string(id) + " has no count to reach");
}

void BaseQuest::Init() {
    DropAllListeners();
    Subscribe();
}

void BaseQuest::SetData(QuestProgressFinder progress) {
    saved = progress;
    QuestItem& item = Progress();
    // The table may hold fewer levels than the entry reached: level 5 with three counts becomes 2.
    item.Level = std::clamp(item.Level, 0, std::max(static_cast<int>(counts.size()) - 1, 0));
    // A completed entry stays complete when its goal has risen: a count of 10 against a new goal
    // of 15 is lifted to 15.
    SetCurrentCount(item.IsComplete() ? std::max(item.Count, Goal()) : item.Count);
    RefreshLocalize();
    CatchUp();
}

void BaseQuest::RefreshLocalize() {
    description = Text();
    if (description.empty() && !rowDescription.empty()) description = Counted(rowDescription);
    if (description.empty()) description = rowDescription;
}

void BaseQuest::DropAllListeners() {
    OnFinish.Clear();
    OnIncrement.Clear();
    StopListening();
}

void BaseQuest::EndForGood() {
    isFinishAll = true;
    DropAllListeners();
}

// ---- how far it is ----

QuestItem& BaseQuest::Progress() const {
    // The entry is looked up on every call, so it follows a change of player.
    QuestItem* item = QuestData();
    return item ? *item : unsaved;
}

void BaseQuest::SetCurrentCount(int value) {
    Progress().Count = value;
    OnIncrement(*this);
    if (!IsComplete()) return;
    Progress().SetComplete(1);
    if (!IsReceived()) OnQuestFinish();
}

int BaseQuest::Goal() const { return HasLevel() ? counts[static_cast<size_t>(level())] : 0; }

float BaseQuest::GetProgressComplete() const {
    return Goal() > 0 ? static_cast<float>(currentCount()) / static_cast<float>(Goal()) : 0;
}

// The damage of many trials outgrows a count.
static int FitCount(double value) {
    // Clamped before the cast, as a double beyond int's range has no defined conversion. Fractions
    // are cut: 2.9 gives 2.
    return static_cast<int>(std::clamp<double>(value, 0, std::numeric_limits<int>::max()));
}

void BaseQuest::Add(double amount) {
    // The sum is made when the deed runs, so it builds on the count of that moment.
    BattleMode::CountDeed(
        {this, "add", [this, amount] { SetCurrentCount(FitCount(currentCount() + amount)); }});
}

void BaseQuest::RaiseTo(double value) {
    if (FitCount(value) > currentCount()) SetCurrentCount(FitCount(value));
}

int BaseQuest::Subject() const { return subjects.empty() ? ConfigStatics::VALUE_ALL : subjects.front(); }

std::string BaseQuest::Counted(std::string_view key) const {
    return LocalizeUtils::GetFormattedText(key, {Goal()});
}

std::string BaseQuest::CountedFor(
    std::initializer_list<std::pair<TARGET_TYPE, std::string_view>> keys) const {
    for (const auto& [target, key] : keys)
        if (target == targetType) return Counted(key);
    return {};
}

// ---- its gifts ----

std::vector<GiftItem> BaseQuest::RawGifts() const {
    // A level without gifts of its own yields an empty list.
    const auto place = static_cast<size_t>(level());
    return place < rowGifts.size() ? rowGifts[place] : std::vector<GiftItem>();
}

void BaseQuest::ResolveChoices(Callback<bool, const std::vector<GiftItem>&> callback) const {
    RewardUtils::ResolveChoices(RawGifts(), std::move(callback), "");
}

void BaseQuest::SetRewardData(std::vector<std::vector<GiftItem>> gifts, std::vector<GiftItem> baseGifts) {
    rowGifts = std::move(gifts);
    BaseRewardItem = std::move(baseGifts);
}

void BaseQuest::SetClaimed() {
    if (IsLastLevel())
        Progress().SetReceived(1);
    else
        GoOnAfterClaim();
}

void BaseQuest::GoOnAfterClaim() {
    QuestItem& item = Progress();
    if (!IsLastLevel()) {
        // The level moves first because IsComplete compares with the new goal. The count is kept:
        // with goals of 10 and 30, a count of 12 goes on as 12 of 30.
        ++item.Level;
        item.SetComplete(IsComplete());
        const bool wasReceived = std::exchange(item.Receive, 0) > 0;
        if (wasReceived && IsComplete()) OnQuestFinish();
    } else if (loop) {
        // The flags are cleared before the count, whose signal lets listeners read the entry. The
        // level stays the last one.
        item.Receive = item.Complete = 0;
        SetCurrentCount(0);
    } else {
        EndForGood();
    }
}

void BaseQuest::SetOwner(RecordPart* record) { ownerRecord = record; }

void BaseQuest::QueueRecordSave() const {
    if (ownerRecord) ownerRecord->QueueSave();
}

// ---- listening ----

// One that asks for a hero's trial has nothing else to count.
bool BaseQuest::IsListeningNow() const {
    return BattleMode::CanCountDeeds() || targetType == TARGET_TYPE::TRIAL_HERO;
}

void BaseQuest::Listen(EventID event, std::function<void(const Data&)> answer) {
    const Ref<EventDispatcher> hub = &EventDispatcher::Instance();
    // The number from undo's size tells apart several listeners of one quest.
    const EventDispatcher::Listener handler(this, std::to_string(undo.size()),
                                            [this, answer](Referable*, const Data& told) {
                                                // Asked when the event arrives, not when
                                                // subscribing.
                                                if (IsListeningNow()) answer(told);
                                            });
    hub->RegisterListener(event, handler);
    undo.push_back([hub, event, handler] {
        if (hub) hub->RemoveListener(event, handler);
    });
}

void BaseQuest::CountEach(EventID event) {
    Listen(event, [this](const Data&) { Add(1); });
}

void BaseQuest::OnBattleStart(std::function<void()> answer) {
    Listen(EventManager::BattleStarted, std::move(answer));
}

void BaseQuest::OnBattleEnd(std::function<void(bool)> answer) {
    Listen(EventManager::BattleFinished, std::move(answer));
}

void BaseQuest::StopListening() {
    // The list is emptied before its steps run, so a second call finds nothing to remove.
    for (const auto& remove : std::exchange(undo, {})) remove();
}
