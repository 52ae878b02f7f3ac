// The keeper of all quests: their lists, those that mirror the achievements of the games service, and the one
// that fills the encyclopedia. It reads them when the player is read, and a list again when its record
// renews.
#pragma once
#include "engine/scene/singleton.h"
#include "framework/events/event_dispatcher.h"
#include "quests/quest_lists.h"

class QuestUserData;

class QuestManager final : public Singleton<QuestManager> {
  public:
    QuestManager();
    ~QuestManager() override;

    QuestList& ListOf(QuestType type) { return *questLists[static_cast<size_t>(type)]; }
    GrowthPackageQuest& Growth();
    UnlockDragonQuest& Dragons();
    // None, and an error, for the types that only events count by themselves.
    static std::unique_ptr<BaseQuest> CreateQuest(QUEST_TYPE type);
    // Kills are too many to be saved one by one: they wait for the end of the battle.
    static bool WaitsForBattleEnd(QUEST_TYPE type) {
        return type == QUEST_TYPE::KILL || type == QUEST_TYPE::KILL_BY;
    }
    static bool SavesEachCount(QUEST_TYPE type) { return !WaitsForBattleEnd(type); }

    // Once tables and player are read.
    void Init() { ReadQuestData(); }
    void ReadQuestData();
    void RefreshLocalizeQuest();
    // The player has signed out.
    void ClearData();
    // Whatever is due begins anew: each visit of the world map asks, and each midnight there.
    static void RenewDueLists();
    // When the time of a list is over, what he has earned there and not taken comes to him.
    static void GiveUnclaimed(QuestType type, const QuestUserData& record, int64_t period);

    // ---- one list, made anew and bound to its record ----
    void Read(QuestType type);
    void ReadEventTrialOfGodQuest() { Read(QuestType::EventTrialOfGodQuest); }

    // The games service has told what the player has there.
    void ReadAchievementData();

  private:
    void MakeLists();
    void HandleOnRestoreData() { ReadQuestData(); }
    void HandleOnLanguageChange() { RefreshLocalizeQuest(); }
    void HandleOnRenewed(const QuestProgress& progress);
    void IncrementAchievement(BaseQuest& quest);
    void CompleteAchievement(BaseQuest& quest);

    std::vector<std::unique_ptr<QuestList>> questLists;  // by QuestType
    std::vector<std::unique_ptr<BaseQuest>> platformQuests;
    std::unique_ptr<BaseQuest> encyclopediaQuest;

  public:
    // ---- nobody calls these at present ----
    void ReadDailyQuestNormal() { Read(QuestType::Daily); }
    void ReadWeeklyQuestNormal() { Read(QuestType::Weekly); }
    void ReadAchievementQuestNormal() { Read(QuestType::Achievement); }
    void ReadGrowthQuest() { Read(QuestType::GrowthPackage); }
    void ReadNewYearDailyQuest() { Read(QuestType::NewYearDailyQuest); }
    void ReadNewYearAchievementQuest() { Read(QuestType::NewYearAchievementQuest); }
    void ReadAchievementTrialOfGod() { Read(QuestType::TrialOfGodAchievement); }
    void ReadUnlockDragonTowerQuest() { Read(QuestType::UnlockDragonQuest); }
};
