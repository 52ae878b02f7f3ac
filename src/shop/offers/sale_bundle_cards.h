// Large cards that sell a bundle themselves, each once, and their parts.
#pragma once
#include "data/records/shop.h"
#include "shop/screen/shop_item.h"

class SaleBundleGiftItemUI;
struct SaleBundleColor;

class SaleBundleHeroItemUI final : public Component {
  public:
    Ref<Image> heroImg, auraImg;
    Ref<Image> borderImg;  // optional
    Ref<Label> nameLb, unlockLb;
    static void Describe(Type<SaleBundleHeroItemUI>& t);
    void SetData(int heroId);
    void SetColorData(const SaleBundleColor& color);
    static void UpdateColor(const SaleBundleColor& color, Label& text);
};

// What both kinds of card do: the price and the purchase.
class SaleBundleCard : public ShopItemUI {
  public:
    static void Describe(Type<SaleBundleCard>& t) { t.Base<ShopItemUI>(); }
    void OnClickBtnBuy() override;

  protected:
    // Its own part; answers whether the bundle may be bought.
    virtual bool ShowBundle(const SaleBundleItemData& row) = 0;

  private:
    void Show() override;
    void OnPurchaseAnswered(bool isBought, const std::vector<GiftItem>& gifts);
};

// Heroes, powers and rubies.
class SaleBundleItemUI : public SaleBundleCard {
  public:
    Ref<Label> lbGem;
    std::vector<Ref<SaleBundleGiftItemUI>> gifts;
    std::vector<Ref<SaleBundleHeroItemUI>> heroes;
    static void Describe(Type<SaleBundleItemUI>& t);

  protected:
    bool ShowBundle(const SaleBundleItemData& row) override;
};

// Shows a third hero behind the first two.
class SaleBundleMultiHeroItemUI final : public SaleBundleItemUI {
  public:
    Ref<Image> borderImg1;
    static void Describe(Type<SaleBundleMultiHeroItemUI>& t);

  private:
    bool ShowBundle(const SaleBundleItemData& row) override;

  public:
    // ---- nobody calls these at present ----
    void SetColorData1(const SaleBundleColor& color) { heroes.at(1)->SetColorData(color); }
};

class SaleBundleConditionItemUI final : public Component {
  public:
    Ref<Label> detailsLb;
    Ref<SceneObject> passedGo;
    static void Describe(Type<SaleBundleConditionItemUI>& t);
    void SetData(std::string details, bool isPassed);
};

// Its first child is the model of a line.
class SaleBundleConditionUI final : public Component {
  public:
    static void Describe(Type<SaleBundleConditionUI>& t) { t.Base<Component>(); }
    // Whether all that it shows are met. Heroes that he must own are not shown.
    bool SetData(std::vector<SaleBundleConditionData> saleConditions);
};

class SaleBundleGiftUI final : public Component {
  public:
    Ref<Label> topazLb, gemLb;
    Ref<SceneObject> runeGo;
    static void Describe(Type<SaleBundleGiftUI>& t);
    void SetData(const std::vector<ShopItemData>& shopItems, int saleBundleId);
};

// A bundle with conditions.
class SaleBundleDealUI final : public SaleBundleCard {
  public:
    Ref<SaleBundleConditionUI> conditionUI;
    Ref<SaleBundleGiftUI> giftUI;
    Ref<SaleBundleHeroItemUI> heroUI;
    static void Describe(Type<SaleBundleDealUI>& t);

  private:
    bool ShowBundle(const SaleBundleItemData& row) override;
};
