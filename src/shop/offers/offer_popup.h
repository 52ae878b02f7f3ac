// The two kinds of popup in which an offer is sold: one row, or one for each tab. Each offer is a few lines
// of rules, a class that names them, and a scene on the template OfferPopup:
//
//     static const OfferPopup::Rules kRules{.row = OfferRow<TableKind::ShopTowerBundle>};
//     OFFER_POPUP(ShopTowerBundleScene, OfferPopup, kRules);
//
// They only show what was bought: it is the purchase that gives it (PurchaseKind).
#pragma once
#include "framework/scene/scene_controller.h"
#include "shop/offers/offer_sheet.h"

class ShopData;
class TabBar;
class TabBarTab;
struct OfferSnooze;

template <TableKind Table, int Position = 0>
const ShopItemData* OfferRow() {
    return BaseData::Instance().GetTableRow<Table>(Position);
}

class OfferPopup : public SSController {
  public:
    struct Rules {
        const ShopItemData* (*row)() = nullptr;  // none: the popup closes
        Worth worth = Worth::Value;
        std::optional<int64_t> (*secondsLeft)() = nullptr;
        bool ShopData::*purchased = nullptr;      // for an offer with several products; else its product
        OfferSnooze ShopData::*snooze = nullptr;  // gives it the switch "not again today"
        void (*report)() = nullptr;               // of a purchase
        std::string_view logPrefix{};             // of a failure while it opens
    };

    static void Describe(Type<OfferPopup>& t);
    void OnWake() override;
    void OnSet(const Data& data) override;
    void OnClickBtnBuy();
    void SetNotAgainToday(bool isOn);

  protected:
    explicit OfferPopup(const Rules& rules) : rules(rules) {}

  private:
    void LoadUi(const ShopItemData& shown);
    bool WasBought(const ShopItemData& row) const;
    void CloseIfBought();
    void OnBought(bool isBought, const std::vector<GiftItem>& gifts);
    void LeaveSoldOffer();
    const Rules& rules;
};

// Tab i sells row i of a table, once, and tells how cheap it is. It is given the tab to begin with, or
// nothing.
class TabbedOfferPopup : public SSController {
  public:
    struct Rules {
        TableKind table{};
        Worth worth = Worth::Value;
        bool (*isOpen)(int tab) = nullptr;
        int64_t (*secondsLeft)(int tab) = nullptr;
    };

    Ref<TabBar> tabBar;
    static void Describe(Type<TabbedOfferPopup>& t);
    void OnWake() override;
    void OnSet(const Data& data) override;
    void OnTabBarChanged(int index) { ShowOfferOf(index); }
    void ShowOfferOf(int tab);
    void OnClickBtnBuy();

  protected:
    explicit TabbedOfferPopup(const Rules& rules) : rules(rules) {}

  private:
    const SaleBundleItemData* RowAt(int tab) const;
    void ShowOpenTabs();
    void ShowAnew();
    void OnBought(bool isBought, const std::vector<GiftItem>& gifts);
    void LeaveSoldOffer();
    const Rules& rules;
    int tabId = -1;
};

#define OFFER_POPUP(Name, Kind, rules)                          \
    struct Name final : Kind {                                  \
        Name() : Kind(rules) {}                                 \
        static void Describe(Type<Name>& t) { t.Base<Kind>(); } \
    };                                                          \
    REGISTER_COMPONENT(Name)

// ---- nobody uses these names at present ----
using ShopPromotionTabController = TabBarTab;
using FlashSalePromotionTabController = TabBarTab;
