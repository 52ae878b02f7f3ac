// What the player has done of his quests: the achievements, which last, and those of the day and the week.
// The quests themselves count into these records (quests/base_quest.h).
#pragma once
#include <span>

#include "player/quest_item.h"
#include "player/saved_record.h"

struct SaleBundleItemData;
struct ShopItemData;

// The achievements.
class AchievementRecord final : public SavedRecord<AchievementRecord>, public QuestProgress {
  public:
    AchievementRecord();
    static void Describe(Type<AchievementRecord>& t);
    void InitData() override;
    void InsertData(const AchievementRecord& loaded) override;

    // Only what the quest screen shows.
    bool CanReceive() const;
    int64_t GetTimeRemainReset() const { return -1; }

    // ---- nobody calls these at present ----
    std::vector<int> GetCampaignMapQuestsId() const;
};

// Quests that begin anew from time to time, by the server's clock alone.
class QuestUserData : public QuestProgress {
  public:
    int64_t timeResetQuest = 0;
    static void Describe(Type<QuestUserData>& t);

    int64_t GetTimeRemainReset() const;
    bool AreQuestsDue() const;
    // Until the end of the day.
    void ResetQuest();

  protected:
    static int64_t NextDayEnd();
    // Begins the day or week with that end. One that has been before goes on.
    void Renew(std::string_view what, int64_t end);

  public:
    // ---- nobody calls these at present ----
    void SetTimeResetQuest(int64_t time) { timeResetQuest = time; }
};

class DailyQuestUserData final : public SavedRecord<DailyQuestUserData>, public QuestUserData {
  public:
    DailyQuestUserData();
    static void Describe(Type<DailyQuestUserData>& t) { t.Base<QuestUserData>(); }

    bool CanReceive() const;
    // Renews them when it is time, and adds those that the table has gained.
    void PrepareQuests();
};

class WeeklyQuestUserData final : public SavedRecord<WeeklyQuestUserData>, public QuestUserData {
  public:
    WeeklyQuestUserData();
    static void Describe(Type<WeeklyQuestUserData>& t) { t.Base<QuestUserData>(); }

    bool CanReceive() const;
    void ResetQuest();
    void PrepareQuests();
};

// The quests of an event, within its record.
struct QuestEventUserData : QuestProgress {
    static void Describe(Type<QuestEventUserData>& t);
};

// The same for an event that shows one quest at a time.
struct QuestsItemData : QuestProgress {
    static void Describe(Type<QuestsItemData>& t);

    void Add(int id, const QuestItem& quest) { QuestMap[id] = quest; }
    void Remove(int id) { QuestMap.Remove(id); }
    void Clear() { ResetQuest(); }
    QuestItem* Get(int questId) { return GetQuest(questId); }
    std::vector<QuestItem*> GetQuests();
    int GetNumberCanReceive(std::span<const int> ignoreIds = {}) const;

    // ---- nobody calls these at present ----
    OrderedMap<int, QuestItem>& GetMapQuests() { return QuestMap; }
    int GetCountQuest() const { return static_cast<int>(QuestMap.Count()); }
    QuestItem* FindQuestCanReceive();
    // The first one that has not paid yet, or else the last.
    QuestItem* FindQuestOpen();
    QuestItem* FindQuest(int id);
};

// How often each offer of an event was bought. Whoever holds it has it saved.
struct PurchaseEventData {
    OrderedMap<int, int> Bundles;
    static void Describe(Type<PurchaseEventData>& t);

    int TryGetValue(int id) const;
    int NumberPurchased(const ShopItemData& row) const;
    bool IsPurchased(const ShopItemData& row) const;  // as often as it can be
    void Clear() { Bundles.Clear(); }

    // ---- nobody calls these at present ----
    bool CanPurchase(const SaleBundleItemData& row) const;
    void AddPurchased(const ShopItemData& row);
};
