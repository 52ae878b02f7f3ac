// The shop: six groups of pages at the side, the counters of what the open group spends, and a banner below.
// Other screens come here through SceneUtils::GoToShop.
#pragma once
#include "framework/scene/scene_controller.h"
#include "framework/scene/scene_utils.h"

class ShopGroup;
class RuneSummonPage;
class ScrollSnapRect;
class TabBar;

// One page of the banner.
class ItemBannerController : public Component {
  public:
    static void Describe(Type<ItemBannerController>& t);
    void InitBanner(int id, Callback<int> onClick);
    void ItemClick() { bannerClick(idBanner); }

  private:
    int idBanner = 0;
    Callback<int> bannerClick;
};

class ResourceBannerUi : public ItemBannerController {
  public:
    Ref<Label> titleBanner;

    static void Describe(Type<ResourceBannerUi>& t);
    void OnEnable() override;
};

class PlansBannerUi : public ItemBannerController {
  public:
    Ref<Label> titleBanner;
    std::vector<Ref<Label>> title30DaysBanner;

    static void Describe(Type<PlansBannerUi>& t);
    void OnEnable() override;
};

class ShopScene : public SSController, public ITabScreen {
  public:
    Ref<TabBar> tabBar;
    std::vector<Ref<ShopGroup>> listContent;  // by ShopTabMainType
    // The counters that only one group shows; `tabEnergyObj` has room where none of them stands.
    Ref<SceneObject> tabRuneKeyObj, tabMileageObj, tabTowerObj, tabAutoScroll, tabEnergyObj;
    Ref<Label> title;  // with the name of whoever is signed in on somebody else's device
    Ref<ScrollSnapRect> banner;
    Ref<RuneSummonPage> runePage;

    static void Describe(Type<ShopScene>& t);
    void OnWake() override;
    void OnDestroy() override;
    // The group and the page; below 0 they are the last group and its first page.
    void OnSet(const Data& data) override;
    void OnShow() override;
    void OnHide() override;
    void SelectTab(int indexTab, int indexSubTab) override;
    void OnTabBarChanged(int index);
    void OnClickExit() { Close(); }

  private:
    void HandleReloadShop(Referable* sender, const Data& page);
    void HandleOnRestoreData() { activeIndex = activeSubIndex = -1; }
    void PostBadges();
    void TurnBanner();
    void BannerClick(int id);

    int activeIndex = -1;
    int activeSubIndex = -1;  // for the next group that is chosen
};
