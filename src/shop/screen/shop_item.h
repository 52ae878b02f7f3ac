// What all cards of the shop are made of: one offer with its name, its picture and its price. A card keeps
// nothing of the player's; it looks at his record each time it is shown.
#pragma once
#include "data/item.h"
#include "framework/widgets/buttons.h"
#include "shop/screen/shop_tabs.h"

struct ShopItemData;

// The points that come with a purchase.
class VipBonusUI : public Component {
  public:
    Ref<Label> bonusLb;

    static void Describe(Type<VipBonusUI>& t);
    void SetData(std::string text) { bonusLb->SetText(std::move(text)); }
    void SetData(float number);
    void SetActive(bool show) { Object().SetActive(show); }
};

// What the offer is worth in per cent of its price. The label's parent hides when that is no gain.
void ShowValueBadge(Label& percent, const ShopItemData& row);

class ShopItemUI : public Component {
  public:
    // A card has those of them that it needs.
    Ref<BaseButtonUI> buttonUI;
    Ref<Label> lbName, lbPrice, lbPercent;
    // A price that is touched is paid. So a button that first shows what is in the offer says that, and the
    // price stands here.
    Ref<Label> lbOfferPrice;
    Ref<Image> img;
    Ref<VipBonusUI> bonusVipPoint;

    static void Describe(Type<ShopItemUI>& t);
    void SetData(const ShopItemData* row);
    virtual void ReloadData();
    const ShopItemData* GetData() const { return data; }
    // Under which names a touch on its button is counted.
    void SetLogData(std::string category, std::string name, int id);
    virtual void OnClickBtnBuy() {}

  protected:
    virtual void Show() {}
    // With the row's points. A touch is counted as the prefix and the row's id.
    void ShowOffer(std::string title, std::string_view picture, const std::string& clickPrefix);
    // What he owns has a grey button that says so.
    void ShowPrice(std::string text, bool isOwned = false);
    // Of what he has in the game.
    void ShowPrice(const BaseItem& price, bool isOwned = false);
    // Has the shop fill that page of its open group again.
    template <class SubTab>
    void RequestReload(SubTab page) {
        PostReload(static_cast<int>(page));
    }
    // A popup that does the selling; the page is filled again when it has closed.
    void OpenOffer(std::string_view scene, Data offer, SubTabSpecial page);

    const ShopItemData* data = nullptr;

  private:
    void PostReload(int page);
};
