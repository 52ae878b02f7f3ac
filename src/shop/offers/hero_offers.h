// What is offered around one hero: himself, where he is missed, and a look for three days after he has come.
#pragma once
#include "data/records/shop.h"
#include "framework/scene/scene_controller.h"

class ItemViewUI;
class RewardItemUI;
class TabBar;
class VipBonusUI;

// One for each of the heroes 5 to 12, from the list that the remote settings choose.
const std::vector<HeroSkinOfferData>& GetHeroSkinOffer();

// Beside the OfferSheet.
class HeroSkinOfferContent final : public Component {
  public:
    static void Describe(Type<HeroSkinOfferContent>& t);
    void OnWake() override;
    void SetData(const HeroSkinOfferData& offerData);
    void BuyClick();

  private:
    void ShowLabelSaleOff();
    void ShowImgSkinHero();
    void ShowStateBtnBuy();
    void OnBought(bool isBought, const std::vector<GiftItem>& gifts);
    const HeroSkinOfferData* offer = nullptr;
};

// Given the hero to begin with, or nothing.
class ShopNewHeroSkinOfferScene final : public SSController {
  public:
    Ref<TabBar> tabBar;
    static void Describe(Type<ShopNewHeroSkinOfferScene>& t);
    void OnSet(const Data& data) override;
    void OnHide() override { tabId = -1; }
    void OnTabBarChanged(int index);
    // -1 for a hero without an offer.
    static int TabOfHero(int heroType);

  private:
    void HideClosedTabs();
    int tabId = -1;
};

struct BuyHeroPopupData {
    const ShopUnlockHeroItemData* unlockData = nullptr;
    Action leftCallback, rightCallback;  // he wants to pay in the game, or in the store
    std::string message;
};

class BuyHeroPopupScene final : public SSController {
  public:
    Ref<Label> contentLb, rightLb;
    Ref<Button> leftBtn, rightBtn;
    Ref<RewardItemUI> leftItem;  // the price on that button
    Ref<ItemViewUI> hero;
    Ref<VipBonusUI> vipBonus;
    static void Describe(Type<BuyHeroPopupScene>& t);
    void OnSet(const Data& given) override;
    void OnLeftButtonClick();
    void OnRightButtonClick();

  private:
    void LoadUI();
    BuyHeroPopupData data;
};
