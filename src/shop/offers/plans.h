// The plans that pay over time: a small and a big one, which pay for each of thirty days, and the growth
// package, which pays for each stage that is won. The player fetches every payment himself.
#pragma once
#include "data/records/plans.h"
#include "framework/scene/scene_controller.h"

class RewardItemUI;
class TabBar;
class VipBonusUI;
struct PlanRecord;

// It still pays the player.
bool IsPlanRunning(int id);

// One day or stage of a plan.
class PlanDayUI final : public Component {
  public:
    std::vector<Ref<RewardItemUI>> ItemsUI;
    Ref<Label> dayLb;
    Ref<SceneObject> claimedGo, lockGo;
    Ref<Button> claimBtn;
    Callback<int> claimCallback;
    static void Describe(Type<PlanDayUI>& t);

    void SetData(std::vector<GiftItem> gifts, int index, bool isClaimed, bool isLock, bool isBought,
                 std::string from);
    void SetDataGrowth(std::vector<GiftItem> gifts, int index, bool isClaimed, bool complete,
                       std::string from);
    void SetTitle(std::string title) { dayLb->SetText(std::move(title)); }
    // "Day 3".
    void SetDay(int day);
    void ClaimClick();

  private:
    std::vector<GiftItem> rewards;
    int dataIndex = 0;
    std::string source;
};

// Each beside its RecycledList.
class PlanDays final : public Component {
  public:
    std::string source;  // of what its days pay
    static void Describe(Type<PlanDays>& t);
    void SetData(const PlanRow& row);
    void ReloadData();

  private:
    PlanRecord& Plan() const;
    int planId = 0;
};

class GrowthRewardContent final : public Component {
  public:
    static void Describe(Type<GrowthRewardContent>& t) { t.Base<Component>(); }
    void SetData(const GrowthItemData& row);
    void ReloadData() { Get<RecycledList>()->Reload(true); }
    void ClaimCallback(int dataIndex);
};

// One of the sums of a plan.
class PlanSum final : public Component {
  public:
    Ref<Label> titleLb, valueLb;
    Ref<Image> icon;
    static void Describe(Type<PlanSum>& t);
    void SetInfoValue(const std::string& title, int infoValue, ItemType typeReward);
};

// Given the tab to begin with, or nothing.
class PlansScene final : public SSController {
  public:
    Ref<TabBar> tabBar;
    std::vector<Ref<PlanDays>> planDays;
    Ref<GrowthRewardContent> growthContent;
    Ref<PlanSum> infoPurchase, infoDaily, infoTotal;
    Ref<Image> chestImg;
    std::vector<const Sprite*> chests;
    Ref<SceneObject> buyBtn;
    Ref<Label> lbPrice;
    Ref<VipBonusUI> vipBonus;
    static void Describe(Type<PlansScene>& t);

    void OnWake() override;
    void OnSet(const Data& data) override;
    void OnShow() override;
    void OnHide() override;
    void OnTabBarChanged(int index);
    void OnNewDay();
    void OnClickBtnBuy();

  private:
    void ShowInfoCommon(const PlanRow& row);
    void ShowInfoPrice(const PlanRow& row);
    void RefreshBuyButton();
    void OnPurchaseAnswered(bool isBought, const std::vector<GiftItem>& gifts);
    void ShowAnew();
    void PlanDayClaimed(int id);
    int tabId = 0;
    const ShopItemData* onOffer = nullptr;  // whose price is shown, even if a sale has ended since
};
