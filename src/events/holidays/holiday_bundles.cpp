// A season's bundles: one that is free a few times each day, and those from the store.
#include "data/names/loc_keys.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "events/holidays/event_bundle_card.h"
#include "events/holidays/holiday_screen.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/video_sign.h"
#include "player/events/holiday_records.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"
#include "shop/offers/state_button.h"

// One card for both kinds of bundle. Those with a price go through the store as in the base class;
// those that cost nothing are given by Take, either at once or after a video. NeedsVideo decides
// between these last two, for the look of the button as well as for the touch.
class HolidayBundleItemUI final : public EventBundleCard {
  public:
    Ref<SceneObject> freeGo;
    const HolidayInfo* season = nullptr;  // from its screen, before its row

    static void Describe(Type<HolidayBundleItemUI>& t) {
        t.Base<EventBundleCard>();
        t.Field("freeGo", &HolidayBundleItemUI::freeGo);
    }

  private:
    EventType Event() const override { return season->type; }
    // Count and Take must use the same key, or a bundle taken would not lower what is left of it.
    int Key() const { return season->Record().BundleKey(*data); }
    int Count() const override { return season->Record().BundlesBought.GetNumberPurchased(Key()); }
    AdsPlacementType Placement() const { return season->Record().Rules().placement; }
    // Three cases: a bundle with a price never needs a video; the free one with id 0 needs none if
    // the season gives its first bundle away; any other free one does. With `givesFirstBundle`
    // set, free bundles 0 and 1 thus give false and true.
    bool NeedsVideo() const { return data->CostsNothing() && !(season->givesFirstBundle && data->id == 0); }

    void Show() override {
        EventBundleCard::Show();
        // Names count from 1 and ids from 0, so id 0 takes the text that ends in 1. The picture
        // goes by `imageId` instead, with nothing added.
        lbName->SetText(
            LocalizeUtils::GetText(std::string(season->bundleNameKey) + std::to_string(data->id + 1)));
        img->sprite = Sprite::Find(std::string(season->bundlePicture) + std::to_string(data->imageId));
        freeGo->SetActive(NeedsVideo());
        ButtonLook::Dress(uiButton->Object(), NeedsVideo() ? VideoSign::ButtonTemplate() : "ButtonGreen");
    }

    void ShowButton() override {
        if (!data->CostsNothing()) return EventBundleCard::ShowButton();
        uiButton->SetData(
            true, false,
            LocalizeUtils::GetText(NeedsVideo() ? LocalizeKey::WATCH_VIDEO_ADS : LocalizeKey::FreeName));
        // The placement is copied into the callback, so it does not depend on this card. The ads
        // manager is asked only when the reason is wanted, and its answer is therefore up to date.
        if (NeedsVideo())
            ButtonLook::Of(*uiButton).askWhyNot = [placement = Placement()] {
                return AdsManager::Instance().WhyNoVideo(placement);
            };
    }

    void Buy() override {
        // A price leads to the store, a free gift straight to Take, and everything else to a video
        // whose result calls Take.
        if (!data->CostsNothing()) return EventBundleCard::Buy();
        if (!NeedsVideo()) return Take(true);
        AdsManager::Instance().ShowRewardAds(Placement(), {this, &HolidayBundleItemUI::Take});
    }

    void Take(bool isEarned) {
        // Asks again whether any are left, because time passes while a video plays and
        // OnClickBtnBuy checked before it. A video that was not earned gives and counts nothing.
        if (!isEarned || IsSoldOut()) return;
        // Resolved once and kept, so that the gifts given and the gifts shown are the same ones.
        const std::vector<GiftItem> gifts = RewardUtils::ResolvedGifts(*data);
        RewardUtils::GiveGifts(gifts, true, season->sources.bundle);
        season->Record().BundlesBought.AddNumberPurchased(Key());
        season->Record().QueueSave();
        HudTextManager::Instance().ShowGifts(gifts);
        // Comes last, so the card shows the count with this bundle already in it.
        ReloadData();
    }
};
REGISTER_COMPONENT(HolidayBundleItemUI);

// The bundles come from the rules of whichever season HolidayScreen names, so one scene serves
// them all.
class HolidayBundleScene final : public HolidayScreen {
  public:
    Ref<SceneObject> uiItems;  // its first child is the model
    Ref<TimeRemainUI> timeRemainUI;

    static void Describe(Type<HolidayBundleScene>& t) {
        t.Base<HolidayScreen>();
        t.Field("uiItems", &HolidayBundleScene::uiItems);
        t.Field("timeRemainUI", &HolidayBundleScene::timeRemainUI);
    }

    void OnSet(const Data&) override { LoadData(); }

  private:
    void LoadData() {
        Fill<HolidayBundleItemUI>(*uiItems, Holiday().Record().Rules().bundles,
                                  [&](HolidayBundleItemUI& card, const ShopItemData& row) {
                                      // Must be set before SetData: filling the card reads names,
                                      // pictures and counts through `season`, which is null until
                                      // then.
                                      card.season = &Holiday();
                                      card.SetData(&row);
                                  });
        CountDownTheDay(*timeRemainUI);
    }
};
REGISTER_COMPONENT(HolidayBundleScene);

// ---- nobody uses these names at present ----
using ChristmasBundleScene = HolidayBundleScene;
using NewYearBundleScene = HolidayBundleScene;
using VirenBundleScene = HolidayBundleScene;
using UIChristmasBundleItem = HolidayBundleItemUI;
using UINewYearBundleItem = HolidayBundleItemUI;
using UIHalloweenBundleItem = HolidayBundleItemUI;
