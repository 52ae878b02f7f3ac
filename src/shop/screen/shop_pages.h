// The pages of the shop, each with a card for every row of its table, and the groups in which they stand. A
// page is filled whenever it is chosen; its cards stay, so a card's own touch may have it filled again.
#pragma once
#include "data/base_data.h"
#include "shop/screen/shop_item.h"

class BaseScrollView;
class TabBar;

class ShopPage : public Component {
  public:
    using Rows = std::vector<const ShopItemData*>;

    TableKind table{};
    Ref<SceneObject> ContentGo;  // the cards' parent
    Ref<SceneObject> itemTemplate;
    Ref<BaseScrollView> scrollView;
    std::vector<Ref<ShopItemUI>> listItemUI;

    static void Describe(Type<ShopPage>& t);
    void OnEnable() override;
    // Shows what there is to buy now.
    virtual void Load() { SetData(AllRows()); }
    void SetData(const Rows& list);
    virtual void ReloadData();

  protected:
    const Rows& AllRows() const;

  private:
    Routine ScrollToFirst();
};

// Without the rows that give nothing.
class ContentTopaz : public ShopPage {
  public:
    static void Describe(Type<ContentTopaz>& t) { t.Base<ShopPage>(); }
    void Load() override;
};

// The bundles that are open to the player.
class ContentSale : public ShopPage {
  public:
    std::vector<Ref<SceneObject>> emptyGo;  // tell when there are more, and fill the row of a new player

    static void Describe(Type<ContentSale>& t);
    void Load() override;

  private:
    static Rows OpenOnes(Rows rows);

  public:
    // ---- nobody calls these at present ----
    static bool CheckSaleBundleExist(const Rows& rows) { return !OpenOnes(rows).empty(); }
};

class ContentAutoScroll : public ShopPage {
  public:
    static void Describe(Type<ContentAutoScroll>& t) { t.Base<ShopPage>(); }
    void Load() override;
};

// The third branches of the four towers: the first rows of their table.
class ContentTowerPurple : public ShopPage {
  public:
    static constexpr int kCount = 4;
    static void Describe(Type<ContentTowerPurple>& t) { t.Base<ShopPage>(); }
    void Load() override;
};

// The rest of that table, from the youngest dragon on.
class ContentTowerDragon : public ShopPage {
  public:
    static void Describe(Type<ContentTowerDragon>& t) { t.Base<ShopPage>(); }
    void Load() override;
};

// The pages behind one tab at the side.
class ShopGroup : public Component {
  public:
    Ref<TabBar> tabBar;
    std::vector<Ref<ShopPage>> listContent;  // by the number of the page

    static void Describe(Type<ShopGroup>& t);
    virtual void OpenPage(int subTab);
    void OnTabBarChanged(int index);
    void OnNewDay();
};

// Its cards follow each tower that is unlocked.
class ShopTabTowers : public ShopGroup {
  public:
    static void Describe(Type<ShopTabTowers>& t) { t.Base<ShopGroup>(); }
    void OnWake() override;
    void OpenPage(int subTab) override;

  private:
    void HandleReloadShopTower(Referable* sender, const Data& param);
};

// ---- nobody uses these names at present ----
using ContentGem = ShopPage;
using ContentGold = ShopPage;
using ContentHero = ShopPage;
using ContentMileage = ShopPage;
using ContentPackage = ShopPage;
using ContentPower = ShopPage;
using ContentPowerUp = ShopPage;
using ContentSkin = ShopPage;
using ContentStamina = ShopPage;
using ContentPlans = ShopPage;
using ContentSaleBundleGift = ShopPage;
using ShopTabConsumable = ShopGroup;
using ShopTabSpecial = ShopGroup;
using ShopTabEquipment = ShopGroup;
using ShopTabMileage = ShopGroup;
using ShopTabAutoScroll = ShopGroup;
