// The calendar of gifts: four weeks, one gift for each day on which the player comes. A missed day takes
// nothing away.
#pragma once
#include "framework/scene/scene_controller.h"
#include "rewards/item_view.h"

class NoConnectionPanel;
class ItemInfoButton;
class TabBar;
struct DailyGiftRow;
struct DailyPlanRow;

// One day.
class DailyGiftItemUI final : public BaseButtonUI {
  public:
    Ref<Label> lbQuantity, lbDay;
    Ref<Image> imgType;
    Ref<SceneObject> BadgeImg, effectFocus;  // of today's gift
    Ref<SceneObject> check, receivedBG;      // of those that are taken
    Ref<SceneObject> cover;                  // of those to come
    Ref<ItemInfoButton> infoBtn;
    static void Describe(Type<DailyGiftItemUI>& t);

    void SetData(const DailyGiftRow* data, int day, Callback<bool> onReceived);
    // The day of a plan, only to be looked at.
    void SetData(const DailyPlanRow& data, int day);
    void OnClickBtn() override;
    void ReceiveGift(bool isDoubled);

  private:
    void ShowGift(const BaseItem& item, int day);
    void ShowState();
    void FollowRecord();
    void Give(const std::vector<GiftItem>& gifts, bool isDoubled);

    Callback<bool> OnReceived;
    int index = 0;
    bool canReceive = false, isReceived = false;
    BaseItem gift;
};

// The name and the dot of a week's tab.
class DailyGiftTabUI final : public Component {
  public:
    std::vector<Ref<Label>> nameLabels;  // open and closed
    Ref<SceneObject> NotifyGo;
    static void Describe(Type<DailyGiftTabUI>& t);
    void SetTabName(const std::string& name);
    void SetNotify(bool isShown) { NotifyGo->SetActive(isShown); }
};

// One week.
class DailyGiftContentUI final : public Component {
  public:
    std::vector<Ref<DailyGiftItemUI>> GiftsUI;
    std::vector<Ref<DailyGiftTabUI>> Tabs;
    Ref<Label> hintLb;
    static void Describe(Type<DailyGiftContentUI>& t);

    void OnEnable() override;
    void OnTabBarChanged(int week);
    void SetData(std::span<const DailyGiftRow* const> data, int firstDay);
    void SetStateTab();
    void HandleOnReceived(bool) { OnTabBarChanged(indexTab); }

  private:
    int indexTab = 0;
};

class GiftCalendarScene final : public SSController {
  public:
    Ref<NoConnectionPanel> noConnection;
    Ref<TabBar> tabBar;
    Ref<SceneObject> goContent;
    static void Describe(Type<GiftCalendarScene>& t);

    void OnSet(const Data&) override;
    void LoadData();

  private:
    void OnConnection(bool isThere);
};

// A day of an event's calendar, which may hold several gifts.
class CheckInItemUI final : public BaseButtonUI {
  public:
    Ref<Label> dayLb;
    Ref<SceneObject> check;
    Ref<SceneObject> effectGo;  // while the day is highlighted
    Ref<ListItemViewUI> listItemView;
    static void Describe(Type<CheckInItemUI>& t);

    void SetData(const std::vector<GiftItem>& gifts, ItemViewType viewType, int day, std::string dayText,
                 bool isClaimed, bool isHighlighted, Callback<CheckInItemUI&> onClick);
    void SetData(int day, std::string dayText, bool isClaimed, bool isHighlighted,
                 Callback<CheckInItemUI&> onClick);
    int DataIndex() const { return dayIndex; }
    void OnClickBtn() override;

  private:
    Callback<CheckInItemUI&> OnClick;
    int dayIndex = 0;
};
