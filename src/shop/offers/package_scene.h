// Shows and sells whatever bundle a card hands it: the row itself, or a ShopPackageData.
#pragma once
#include "data/records/shop.h"
#include "framework/scene/scene_controller.h"

struct ShopPackageData {
    const ShopItemData* Data = nullptr;
    // After each answer of the store: whether it was bought, the row, and what was given.
    Callback<bool, const ShopItemData&, const std::vector<GiftItem>&> BuyCallback;
};

class ShopPackageScene final : public SSController {
  public:
    Ref<Label> titleLb;
    static void Describe(Type<ShopPackageScene>& t);
    void OnWake() override;
    void OnSet(const Data& data) override;
    void OnDisable() override { package = {}; }
    void OnClickBtnBuy();

  private:
    void LoadUI();
    bool CanBuy() const;
    void ShowState();
    void UpdateStateBtn(bool canPurchase);
    void OnPurchaseAnswered(bool isBought, const std::vector<GiftItem>& gifts);
    ShopPackageData package;
};
