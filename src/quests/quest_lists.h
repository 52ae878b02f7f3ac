// The quests of one table, each bound to its entry in one of the player's records. A feature that has a list
// says in its own source where the two are:
//
//     static const FeatureRow<QuestListSource> kDaily{{
//         .type = QuestType::Daily,
//         .table = TableKind::QUEST_DAILY,
//         .progress = []() -> QuestProgress& { return BaseUser::Instance().DailyQuestUserData; },
//         .record = []() -> RecordPart& { return BaseUser::Instance().DailyQuestUserData; },
//     }};
#pragma once
#include <memory>
#include <optional>

#include "framework/rows/feature_row.h"
#include "quests/base_quest.h"

ENUM(QuestType, Daily, Weekly, Achievement, GrowthPackage, NewYearDailyQuest, NewYearAchievementQuest,
     TrialOfGodAchievement, EventTrialOfGodQuest, UnlockDragonQuest)

struct QuestListSource {
    QuestType type = QuestType::Daily;
    int order = 0;
    TableKind table{};
    QuestProgressFinder progress = nullptr;
    RecordPart& (*record)() = nullptr;  // that is saved when a count changes
    bool makesEntries = false;          // the record leaves it to the list to add those that it lacks
    bool isReadAtStart = true;
    std::string_view source{};         // under which name its gifts are counted
    std::optional<EventID> claimed{};  // told for each of its quests: one of them may ask for all others

    // Throws when no feature has brought one.
    static const QuestListSource& Of(QuestType type);
};

class QuestList : public Referable {
  public:
    explicit QuestList(QuestType type) : type(type) {}
    const QuestType type;

    // Makes its quests anew; they count, but keep nothing until BindToRecord().
    void ReadQuests();
    void BindToRecord();
    void RefreshLocalize();

    // In the order of the table, and good until it is read again.
    std::vector<BaseQuest*> All() const;
    // A list has no pages: all of them for an index below 0, else none.
    std::vector<BaseQuest*> GetQuests(int index) const {
        return index < 0 ? All() : std::vector<BaseQuest*>();
    }
    BaseQuest* Find(int id) const;
    int GetCountCanReceive() const;
    // Claims all that its quests have to pay, and answers it: whoever asks gives it.
    std::vector<GiftItem> ClaimGifts();

  protected:
    virtual std::vector<const QuestItemData*> Rows() const;

  private:
    void HandleOnIncrement(BaseQuest& quest) { quest.QueueRecordSave(); }
    std::vector<std::unique_ptr<BaseQuest>> ownQuests;

  public:
    // ---- nobody calls these at present ----
    bool CheckCanReceive(int) const { return false; }
    bool CheckComplete(int) const { return false; }
    bool CheckReceived(int) const { return false; }
};

using NewYearDailyQuest = QuestList;
using NewYearAchievementQuest = QuestList;
using EventTrialOfGodQuest = QuestList;

// The steps of the growth package.
class GrowthPackageQuest final : public QuestList {
  public:
    GrowthPackageQuest() : QuestList(QuestType::GrowthPackage) {}
    // After the purchase: the maps that were won before it count.
    void CatchUpWithMaps();

  private:
    std::vector<const QuestItemData*> Rows() const override;
};

// The quests that give the four dragons. A bundle is a dragon's row in the shop.
class UnlockDragonQuest final : public QuestList {
  public:
    UnlockDragonQuest() : QuestList(QuestType::UnlockDragonQuest) {}
    // Its group of quests: 0 the baby, then fire, earth and ice.
    static int TowerOfBundle(int bundleId);
    std::vector<BaseQuest*> GetListQuestByBundleId(int bundleId) const;
    bool CheckCanUnlockByBundleId(int bundleId) const;
};

// ---- nobody uses these names at present ----
using DailyQuest = QuestList;
using WeeklyQuest = QuestList;
using AchievementQuest = QuestList;
