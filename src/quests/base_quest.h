// One quest: a row of a table joined to the player's progress with it. Its kind (quest_kinds.h) says what it
// listens to. Counts go on from level to level. A list makes its quests anew whenever it is read, so whoever
// comes back to one later keeps its id.
#pragma once
#include <functional>

#include "data/records/quests.h"
#include "engine/core/data.h"
#include "engine/core/signal.h"
#include "player/quest_item.h"

class RecordPart;
enum class EventID : int;

// Finds a list's progress in the player of the moment: signing out and restoring replace him.
using QuestProgressFinder = QuestProgress& (*)();

class BaseQuest : public Referable {
  public:
    int id = 0;
    std::string description;  // as the player reads it; for the games service, its id there
    TARGET_TYPE targetType = TARGET_TYPE::ENEMY;
    QUEST_TYPE questType = QUEST_TYPE::NONE;
    int order = 0;  // higher ones stand first
    bool isFinishAll = false;
    bool loop = false;
    const QuestItemData* tableRow = nullptr;
    int ItemId = 0;
    Signal<BaseQuest&> OnFinish{SignalOption::Unique};  // with every count that completes an unclaimed level
    Signal<BaseQuest&> OnIncrement{SignalOption::Unique};
    bool IsQuestAchievement = false;  // of the games service, or for a dragon
    std::vector<GiftItem> BaseRewardItem;
    std::vector<int> counts;
    std::vector<int> subjects;
    std::vector<std::vector<GiftItem>> rowGifts;

    ~BaseQuest() override { StopListening(); }

    // ---- in this order ----
    void SetTableData(const QuestItemData* row);
    // It begins to count, and forgets who listened to it.
    void Init();
    // Goes on from its entry there, and catches up with what the player has done anyway.
    void SetData(QuestProgressFinder progress);
    void ReloadData() { SetData(saved); }
    void RefreshLocalize();
    // False with a target that its kind does not know: it would never move.
    bool IsListening() const { return !undo.empty(); }
    void DropAllListeners();
    void EndForGood();

    // ---- how far it is ----
    // None while it has no entry; it then counts for this run only.
    QuestItem* QuestData() const { return saved ? saved().GetQuest(id) : nullptr; }
    int level() const { return Progress().Level; }
    int currentCount() const { return Progress().Count; }
    void SetCurrentCount(int value);
    int Goal() const;  // that its level asks for
    bool IsComplete() const { return HasLevel() && currentCount() >= Goal(); }
    bool IsReceived() const { return QuestData() && QuestData()->IsReceived(); }
    bool CanReceive() const { return IsComplete() && !IsReceived(); }
    float GetProgressComplete() const;
    bool IsMapCampaignQuest() const { return tableRow && tableRow->IsMapCampaignQuest(); }

    // ---- its gifts ----
    std::vector<GiftItem> RawGifts() const;
    // With what its special items stand for.
    void ResolveChoices(Callback<bool, const std::vector<GiftItem>&> callback) const;
    // After its level has paid: on to the next one, if there is one.
    void SetClaimed();
    void GoOnAfterClaim();

    void SetOwner(RecordPart* record);
    void QueueRecordSave() const;

  protected:
    // ---- what a kind says ----
    virtual void Subscribe() = 0;
    virtual void CatchUp() {}
    // Whether it hears what happens at this moment.
    virtual bool IsListeningNow() const;
    // Empty where the row has to say it.
    virtual std::string Text() const { return {}; }

    // ---- and what it says it with ----
    // The first of its subjects; VALUE_ALL when it names none.
    int Subject() const;
    bool IsOpen() const { return !IsReceived() && !IsComplete(); }
    void Add(double amount);  // for what the player does now
    void RaiseTo(double value);
    void Finish() { SetCurrentCount(Goal()); }
    // The text of that key with its count.
    std::string Counted(std::string_view key) const;
    // The same with the key that stands beside its target; empty when none does.
    std::string CountedFor(std::initializer_list<std::pair<TARGET_TYPE, std::string_view>> keys) const;

    template <class... Args, class F>
    void Listen(Signal<Args...>& event, F answer) {
        event += Remember(event, std::move(answer));
    }
    void Listen(EventID event, std::function<void(const Data&)> answer);
    void CountEach(EventID event);
    // From the start of the next battle on. The battlefield's events forget their listeners after each one.
    template <class... Args, class F>
    void ListenInBattles(Signal<Args...>& event, F answer) {
        OnBattleStart([&event, handler = Remember(event, std::move(answer))] {
            event -= handler;
            event += handler;
        });
    }
    void OnBattleStart(std::function<void()> answer);
    void OnBattleEnd(std::function<void(bool isVictory)> answer);

    std::string rowDescription;

  private:
    template <class... Args, class F>
    Callback<Args...> Remember(Signal<Args...>& event, F answer) {
        auto hear = [this, answer = std::move(answer)](Args... args) {
            if (IsListeningNow()) answer(args...);
        };
        const Callback<Args...> handler(this, std::to_string(undo.size()), std::move(hear));
        undo.push_back([&event, handler] { event -= handler; });
        return handler;
    }
    void StopListening();
    QuestItem& Progress() const;
    bool HasLevel() const { return static_cast<size_t>(level()) < counts.size(); }
    bool IsLastLevel() const { return level() + 1 >= static_cast<int>(counts.size()); }
    void OnQuestFinish() { OnFinish(*this); }

    QuestProgressFinder saved = nullptr;
    mutable QuestItem unsaved;
    Ref<RecordPart> ownerRecord;
    std::vector<std::function<void()>> undo;

  public:
    // ---- nobody calls these at present ----
    void SetRewardData(std::vector<std::vector<GiftItem>> gifts, std::vector<GiftItem> baseGifts);
};
