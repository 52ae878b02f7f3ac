// The quest screen: what there is to do today, this week and for good, and what it pays.
#pragma once
#include "data/ads_placement.h"
#include "framework/scene/scene_controller.h"
#include "quests/quest_widgets.h"

class RecycledList;
class TabBar;

// The page of one list.
class QuestContentUI : public Component {
  public:
    int index = 0;  // of its tab
    Ref<RecycledList> scroller;

    static void Describe(Type<QuestContentUI>& t);
    void OnTabBarChanged(int tab);
    // Something has changed while that tab is open.
    void Refresh(int tab);
    virtual void SetData();

  protected:
    explicit QuestContentUI(QuestType type) : type(type) {}
    virtual std::vector<BaseQuest*> Quests() const;
    virtual void Claim(const BaseQuest& quest, const std::vector<GiftItem>& gifts) = 0;
    // Marks the quest as claimed, grants the gifts and tells of it. None when it has nothing to pay, or no
    // longer. Its gifts are counted under the name of its list when they have none of their own.
    BaseQuest* Give(int questId, const std::vector<GiftItem>& gifts, std::string_view source = {});
    const QuestType type;

  private:
    void HandleOnReceive(QuestItemUI& row);
    std::vector<int> listQuests;  // their ids, in the order of the rows
};

// The page of a list that the server's clock renews. Its quest for all the others can be doubled.
class RenewedQuestContentUI : public QuestContentUI {
  public:
    Ref<SceneObject> requireInternetGo;

    static void Describe(Type<RenewedQuestContentUI>& t);
    void SetData() override;

  protected:
    struct Period {
        QuestType type;
        TARGET_TYPE allQuests;
        AdsPlacementType placement;
        std::string_view sourceDoubled;
        int64_t (*end)();  // when its quests begin anew
    };
    explicit RenewedQuestContentUI(const Period& period) : QuestContentUI(period.type), period(period) {}
    static const Period kDay, kWeek;

  private:
    void Claim(const BaseQuest& quest, const std::vector<GiftItem>& gifts) override;
    void ReceiveGifts(bool canDouble, std::vector<GiftItem> gifts, int questId, int64_t end);
    void OnConnection(bool isThere);
    const Period& period;
    int64_t doubledAfter = 0;  // the end of the period that he was late for
};
struct DailyQuestContentUI final : RenewedQuestContentUI {
    DailyQuestContentUI() : RenewedQuestContentUI(kDay) {}
};
struct WeeklyQuestContentUI final : RenewedQuestContentUI {
    WeeklyQuestContentUI() : RenewedQuestContentUI(kWeek) {}
};

class AchievementQuestContentUI final : public QuestContentUI {
  public:
    AchievementQuestContentUI() : QuestContentUI(QuestType::Achievement) {}
    static std::vector<BaseQuest*> WithoutMapQuests(std::vector<BaseQuest*> quests);

  private:
    std::vector<BaseQuest*> Quests() const override { return WithoutMapQuests(QuestContentUI::Quests()); }
    void Claim(const BaseQuest& quest, const std::vector<GiftItem>& gifts) override;
};

class QuestScene final : public SSController {
  public:
    Ref<TabBar> tabBar;
    std::vector<Ref<QuestTabBarButtonUI>> tabBarsUI;
    std::vector<Ref<QuestContentUI>> pages;

    static void Describe(Type<QuestScene>& t);
    // It is filled before it shows.
    void OnSet(const Data&) override;
    void OnEnable() override;
    void OnDisable() override;
    void UpdateTabBarUI();

    // The first tab with something to claim, or -1.
    static int FirstTabToClaim();
    static bool CanReceive(QuestType type);
    static int64_t GetTimeRemainReset(QuestType type);
    static std::vector<BaseQuest*> SortedQuests(std::vector<BaseQuest*> quests);

  private:
    void OnTabBarChanged(int index);
    void HandleOnReloadQuestNormal(Referable*, const Data&);
};
