// The cards on the shop's pages. Some sell in the store, some for what the player has in the game, and some
// only lead to the popup of their offer.
#pragma once
#include "framework/scene/scene_controller.h"
#include "shop/screen/shop_item.h"

class ItemViewUI;
class ListItemViewUI;
class RewardItemUI;

// ---- in the store ----

// So many rubies or topaz, and a bonus on top.
class GemItemUI : public ShopItemUI {
  public:
    std::string titlePrefix;  // of the text's key, before the row's id
    std::string clickPrefix;
    Ref<RewardItemUI> rewardItem;
    Ref<Label> lbValueBonus;

    static void Describe(Type<GemItemUI>& t);
    void OnClickBtnBuy() override;

  protected:
    void Show() override;
    virtual void OnBought(bool isBought, const std::vector<GiftItem>& gifts);
};

// Shows its bonus within the amount, and only a line when it was bought.
class GoldItemUI : public GemItemUI {
  public:
    Ref<VipBonusUI> bonusGem;
    static void Describe(Type<GoldItemUI>& t);

  private:
    void Show() override;
    void OnBought(bool isBought, const std::vector<GiftItem>& gifts) override;
    void ShowBought();
};

// ---- for what he has in the game ----

class StaminaItemUI : public ShopItemUI {
  public:
    Ref<RewardItemUI> rewardItem;

    static void Describe(Type<StaminaItemUI>& t);
    void OnClickBtnBuy() override;

  private:
    void Show() override;
    void OnBought(bool isBought);
};

class PowerItemUI : public ShopItemUI {
  public:
    Ref<Label> lbQuantity, lbQuantityCurrent;
    Ref<Image> imgSmallItem;

    static void Describe(Type<PowerItemUI>& t);
    void OnClickBtnBuy() override;
    void InfoClick();

  private:
    void Show() override;
    void OnBought(bool isBought);
};

// For the points that purchases bring.
class MileageItemUI : public ShopItemUI {
  public:
    Ref<ItemViewUI> rewardItem;
    Ref<Label> lbQuantity;

    static void Describe(Type<MileageItemUI>& t);
    void OnClickBtnBuy() override;

  private:
    void Show() override;
    void OnAnswered(bool isSure);
    void OnGiftsSettled(bool isSettled, const std::vector<GiftItem>& gifts);
    bool RequirePoints() const;
    std::string ChoiceKey() const;
};

// ---- leading to an offer ----

class HeroItemShopUI : public ShopItemUI {
  public:
    Ref<Button> clickArea;

    static void Describe(Type<HeroItemShopUI>& t);
    void OnClickBtnBuy() override;

  private:
    void Show() override;
};

// Beside the skin's card in the hero room.
class SkinBundleItemUI : public ShopItemUI {
  public:
    Ref<ListItemViewUI> skins;
    Ref<Image> imgCover;  // until a map is won
    Ref<Label> lbUnlockCondition;

    static void Describe(Type<SkinBundleItemUI>& t);
    void Frame() override { FitSkins(); }
    void OnClickBtnBuy() override;
    void InfoClick();

  private:
    void Show() override;
    void FitSkins();
};
namespace Shop {
using SkinItemUI = SkinBundleItemUI;
}

// A plan that pays over time.
class PlanItemUI : public ShopItemUI {
  public:
    static void Describe(Type<PlanItemUI>& t) { t.Base<ShopItemUI>(); }
    void OnClickBtnBuy() override;

  private:
    void Show() override;
};

class BundleItemShopUI : public ShopItemUI {
  public:
    static void Describe(Type<BundleItemShopUI>& t) { t.Base<ShopItemUI>(); }
    void OnClickBtnBuy() override;

  private:
    void Show() override;
};

// The way to other people's offers.
class OfferwallCard : public Component {
  public:
    static void Describe(Type<OfferwallCard>& t);
    void GoOfferwallClick();
};

// What a card has no room to say. It is given the text.
class InfoItemShopScene : public SSController {
  public:
    Ref<Label> lb;

    static void Describe(Type<InfoItemShopScene>& t);
    void OnSet(const Data& data) override {
        lb->SetText(data.Is<std::string>() ? data.Get<std::string>() : "");
    }
};

// ---- nobody uses these names at present ----
using TopazItemUI = GemItemUI;
