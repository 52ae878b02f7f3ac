// The three ways to heroes who cast their skills by themselves: a scroll for a video, a rent, and for good.
#pragma once
#include "shop/screen/shop_item.h"

class TimeRemainUI;

struct AutoScrollData {
    static constexpr int kFree = 0, kRent = 1, kForGood = 2;
    int id = 0;
    const ShopItemData* shopItemData = nullptr;  // none for the free one

    // The free one, then the rows of the table.
    static std::vector<AutoScrollData> All();
};

class AutoScrollUI : public ShopItemUI {
  public:
    Ref<Image> bgrImg;
    Ref<Label> txtLimit;
    Ref<TimeRemainUI> txtTimeRemainUi;
    Ref<SceneObject> frame;  // of the videos that are left
    Ref<SceneObject> buyFreeGo, purchaseGo, ownerGo;
    std::vector<const Sprite*> spritesBgr, spritesIcon;  // by the entry

    static void Describe(Type<AutoScrollUI>& t);
    void SetData(const AutoScrollData& entry);
    void ReloadData() override;
    void Frame() override;
    void WatchAdsClick();
    void BuyAutoSkill();
    void InfoClick();

  private:
    void ShowVideo();
    void OnVideo(bool isWatched);
    void OnBought(bool isBought, const std::vector<GiftItem>& gifts);
    void NotifyChange();
    void EndRent();

    AutoScrollData _autoScrollData;
};
