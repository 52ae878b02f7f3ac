// What all screens of quests are made of: a quest's row, a list's tab, and the order of the rows.
#pragma once
#include "data/item.h"
#include "engine/canvas/canvas.h"
#include "quests/quest_lists.h"

class BadgeUI;
class RewardItemUI;
class TimeRemainUI;

// What can be claimed comes first, what has paid last; among equals the higher order, then the lower id.
struct QuestSortOrder {
    static int GetScore(const BaseQuest& quest);
    static int Compare(const BaseQuest& questX, const BaseQuest& questY);
};

// One row. It may lack any of its widgets.
class QuestItemUI : public Component {
  public:
    Ref<SceneObject> completeGo;
    Ref<Image> sign;  // of its kind
    Ref<Label> detailsLb;
    Ref<Label> progressLb;
    Ref<Image> fillImg;
    std::vector<Ref<RewardItemUI>> giftsUI;
    Ref<Image> card;
    Ref<SceneObject> receivedGo;
    Ref<Button> claimBtn;

    int id = 0;
    std::vector<GiftItem> Gifts;

    static void Describe(Type<QuestItemUI>& t);
    void SetData(const QuestItem* questData, bool canReceive, std::vector<GiftItem> gifts,
                 float vipBonusPercent, int count, std::string description, int id,
                 Callback<QuestItemUI&> onReceive);
    // The same with all that a quest knows of itself.
    void SetData(const BaseQuest& quest, Callback<QuestItemUI&> onReceive);
    // What a quest is about has the picture that stands for it elsewhere in the game.
    static std::string_view SignOf(const BaseQuest& quest);
    void ShowHowFar(int currentCount, int maxCount);
    static std::vector<GiftItem> WithVipBonus(std::vector<GiftItem> gifts, float share);
    void OnClickBtn();

  private:
    void ShowGifts(const std::vector<GiftItem>& shown);
    void HandleOnClickOneGift();

    Callback<QuestItemUI&> onReceive;
    bool canReceive = false;

  public:
    // ---- nobody calls these at present ----
    // One picture for all its gifts; a touch shows them.
    void ShowOneGiftUI(const GiftItem& gift);
};

// The tab of a list, with its red dot and the time until it is renewed.
class QuestTabBarButtonUI : public Component {
  public:
    Ref<BadgeUI> badgeGo;
    Ref<TimeRemainUI> timeRemainUI;
    Ref<SceneObject> tabGo;
    QuestType questType = QuestType::Daily;

    static void Describe(Type<QuestTabBarButtonUI>& t);
    // A time below 0 is one without an end. After it the list is renewed, unless it ends for good.
    void SetData(bool canReceive, bool isActive, int64_t timeRemain, bool isShowTime, bool isForGood = false);
    void SetActive(bool isActive) { tabGo->SetActive(isActive); }
    bool IsActive() const { return tabGo->IsSelfActive(); }
    void UpdateBadge(bool isShow);
};
