/*
 * Shows one bundle and sells it. OnSet brings both forms of input into package, LoadUI draws it
 * through the OfferSheet, and the store's answer goes on to the callback that came with it. CanBuy
 * is the judge on opening, after a late purchase and at the press of the button. Since package is
 * emptied when the scene is disabled, its row may be null at the start of these methods.
 */
#include "shop/offers/package_scene.h"

#include "data/data_utils.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "shop/offers/offer_sheet.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(ShopPackageScene);

void ShopPackageScene::Describe(Type<ShopPackageScene>& t) {
    t.Base<SSController>();
    t.Field("titleLb", &ShopPackageScene::titleLb);
    t.Action("OnClickBtnBuy", &ShopPackageScene::OnClickBtnBuy);
}

void ShopPackageScene::OnWake() { LatePurchases::Follow(this, &ShopPackageScene::ShowState); }

void ShopPackageScene::OnSet(const Data& data) {
    package = {};
    if (data.Is<ShopPackageData>()) package = data.Get<ShopPackageData>();
    if (data.Is<const ShopItemData*>()) package.Data = data.Get<const ShopItemData*>();
    LoadUI();
}

void ShopPackageScene::LoadUI() {
    OfferSheet& sheet = *Get<OfferSheet>();
    ShowState();
    // Without a row there is nothing to sell: the list is emptied, and ShowState has already
    // switched the button off.
    if (!package.Data) return sheet.ShowGifts(nullptr);
    const ShopItemData& row = *package.Data;
    sheet.Show(row, Worth::Value);

    const auto* bundle = dynamic_cast<const SaleBundleItemData*>(&row);
    // The title takes the first hero, so a hero bundle without heroes goes on to the next case and
    // is shown as resources.
    if (bundle && row.type == ItemType::SaleBundleHero && !bundle->GetHeroes().empty()) {
        sheet.picture->sprite = Sprite::Find(PathUtils::ShopHeroIcon(row.id));
        titleLb->SetText(LocalizeUtils::GetHeroName(bundle->GetHeroes().front().id));
    } else if (bundle) {
        sheet.picture->sprite = Sprite::Find(PathUtils::ShopResourceIcon(row.id));
        titleLb->SetText(LocalizeUtils::GetText("shop/shop_resource_" + std::to_string(row.id)));
    } else if (row.type == ItemType::WeekBundle) {
        // Writes over the worth that Show has just set, so it has to come after it. A bonus of 0
        // hides the star.
        sheet.ShowValue(row.bonus > 0 ? Wording::Percent(row.bonus) : "", Worth::Value);  // as on its card
        sheet.picture->sprite = Sprite::Find(PathUtils::ShopWeekBundle(row.imageId));
        titleLb->SetText(
            LocalizeUtils::GetText(std::string(LocalizeKey::BUNDLE_NAME) + std::to_string(row.imageId)));
    }
}

bool ShopPackageScene::CanBuy() const {
    // The null test comes first because the other two dereference the row.
    return package.Data && DataUtils::IsBundleStillWanted(*package.Data) &&
           !LatePurchases::IsOwnedAlready(*package.Data);
}

void ShopPackageScene::ShowState() { UpdateStateBtn(CanBuy()); }

void ShopPackageScene::UpdateStateBtn(bool canPurchase) {
    OfferSheet& sheet = *Get<OfferSheet>();
    SceneUtils::SetStateButton(*sheet.buyBtn, canPurchase);
    // A button that can be used keeps the price it has; the text changes just when buying is off.
    if (canPurchase) return;
    const bool isLimited = package.Data && package.Data->type == ItemType::WeekBundle;
    sheet.lbPrice->SetText(LocalizeUtils::GetText(isLimited ? LocalizeKey::SOLD_OUT : LocalizeKey::OWNED));
}

void ShopPackageScene::OnClickBtnBuy() {
    // Also guards the lines below, which dereference the row: CanBuy is false without one.
    if (!CanBuy()) return Popups::ShowNotifyError();
    // Its heroes are picked in a popup of its own.
    if (dynamic_cast<const SaleBundleSpecialItemData*>(package.Data)) {
        // That popup is opened in place of the purchase below, and this scene closes when its
        // callback comes.
        auto close = [this](SSController&) { Close(); };
        return SSSceneManager::Instance().PopUp("ShopSaleBundleSpecialScene", {}, {},
                                                {this, "picked", close});
    }
    if (OfferSheet::RequireChoices(*package.Data))
        ShopService::Buy(*package.Data, {this, &ShopPackageScene::OnPurchaseAnswered});
}

void ShopPackageScene::OnPurchaseAnswered(bool isBought, const std::vector<GiftItem>& gifts) {
    if (isBought) {
        Popups::ShowGiftPopup(gifts);
        // Set outright instead of asking CanBuy again, so the button is off as soon as the store
        // has said yes.
        UpdateStateBtn(false);
    }
    // The scene may have been disabled while the store was answering, which empties package; the
    // gifts are shown even then, but there is no row left to report. A refusal is reported too.
    if (package.Data) package.BuyCallback(isBought, *package.Data, gifts);
}
