/*
 * Sells a bundle either for a rewarded video or from the store, and lets the cost in its row
 * decide which. Show dresses the button for one of the two ways, and OnClickBtnBuy takes the same
 * branch again. The video way runs on through Claim, which settles the gifts and gives them, while
 * the store way hands over to a popup and waits for its answer. Both end in ReceiveGift, which
 * posts the event for a reload.
 */
#include "shop/offers/period_bundle_card.h"

#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_manager.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/video_sign.h"
#include "player/events/lasting_events.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"
#include "shop/offers/package_scene.h"
#include "shop/offers/state_button.h"
#include "shop/store/iap_manager.h"

REGISTER_COMPONENT(PeriodBundleCard);

void PeriodBundleCard::Describe(Type<PeriodBundleCard>& t) {
    t.Base<LimitedBundleCard>();
    t.Field("freeGo", &PeriodBundleCard::freeGo);
}

int PeriodBundleCard::Count() const { return counts->GetNumberPurchased(data->imageId); }

void PeriodBundleCard::Show() {
    const bool isFree = data->CostsNothing();
    lbName->SetText(
        LocalizeUtils::GetText(std::string(LocalizeKey::BUNDLE_NAME) + std::to_string(data->imageId)));
    img->sprite = Sprite::Find(PathUtils::ShopWeekBundle(data->imageId));
    if (freeGo) freeGo->SetActive(isFree);
    ButtonLook::Dress(uiButton->Object(), isFree ? VideoSign::ButtonTemplate() : "ButtonGreen");
    uiButton->SetData(true, false,
                      LocalizeUtils::GetText(isFree ? LocalizeKey::WATCH_VIDEO_ADS : "button/view"));
    // The button of a store bundle offers a look at it and not its price, so the price has a label
    // of its own; it is hidden for a free bundle and for one that is sold out.
    lbOfferPrice->Object().SetActive(!isFree && !IsSoldOut());
    lbOfferPrice->SetText(isFree ? "" : IAPManager::Instance().GetPrice(*data));
    if (isFree)
        ButtonLook::Of(*uiButton).askWhyNot = [] {
            return AdsManager::Instance().WhyNoVideo(AdsPlacementType::EVENT_BUNDLE_WEEK);
        };
    LimitedBundleCard::Show();
}

void PeriodBundleCard::OnClickBtnBuy() {
    if (!data || IsSoldOut()) return;
    if (data->CostsNothing()) {
        auto hear = [this](bool isWatched) {
            // The count may have changed while the video ran, so the limit is checked a second
            // time before anything is given.
            if (isWatched && !IsSoldOut()) Claim(*data);
        };
        return AdsManager::Instance().ShowRewardAds(AdsPlacementType::EVENT_BUNDLE_WEEK,
                                                    {this, "video", hear});
    }
    auto hear = [this](bool isBought, const ShopItemData& row, const std::vector<GiftItem>& gifts) {
        if (isBought) ReceiveGift(false, gifts, row);
    };
    SSSceneManager::Instance().PopUp(SceneNameConstants::SHOP_PACKAGE_BUNDLE,
                                     ShopPackageData{data, {this, "bought", hear}});
}

void PeriodBundleCard::Claim(const ShopItemData& row) {
    // The row is held by reference until the choices are settled, so it must outlive that step; an
    // unsettled answer gives and counts nothing.
    auto give = [this, &row](bool isSettled, const std::vector<GiftItem>& gifts) {
        if (!isSettled) return;
        RewardUtils::GiveGifts(gifts, true, "event_bundle_ads", buttonUI->logName, false);
        ReceiveGift(true, gifts, row);
    };
    RewardUtils::ResolveChoices(RewardUtils::ResolvedGifts(row), {this, "give", give}, "");
}

void PeriodBundleCard::ReceiveGift(bool canAddData, const std::vector<GiftItem>& gifts,
                                   const ShopItemData& item) {
    if (canAddData) {
        counts->AddNumberPurchased(item.imageId);
        HudTextManager::Instance().ShowGifts(gifts);
    }
    PostEvent(this, EventID::ReloadBundleWeek);
}
