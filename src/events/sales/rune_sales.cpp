// The two sales of the gods' runes. Each has three bundles, a tab for each, and a gift box that fills every
// day.

#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"
#include "events/event_screen.h"
#include "events/event_service.h"
#include "events/sales/sale_badges.h"
#include "events/sales/sale_bundle.h"
#include "events/sales/sale_popup.h"
#include "framework/popups/popups.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/buttons.h"
#include "home/daily_badges.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"

namespace {

// All that differs between the two sales, so that one scene, one gift box and one kind of map
// button serve both. The code below keeps references and pointers to the two constants, which live
// as long as the program.
struct RuneSale {
    std::string_view scene, titleKey, descriptionKey;
    AdsPlacementType placement;  // its name is also the source of the box's gifts
    // Decides both the dot on the map button and the badge in the box.
    bool (*hasGift)();
    SaleRules bundles;

    // Const for the sale, yet it hands out the player's own record, in which Give counts. The
    // record is looked up at each call and not kept, and it must exist by then.
    RuneSaleRecord& Record() const {
        return *EventService::Instance().GetEventUserData<RuneSaleRecord>(bundles.event);
    }
};

// SaleBundle calls purchases with the index alone, so the event goes in as a template argument and
// each sale gets a function of its own.
template <EventType Sale>
int RuneBundlesBought(int index) {
    return EventService::Instance()
        .GetEventUserData<RuneSaleRecord>(Sale)
        ->DataChildQuantityBundlePurchased.QuantityBundlePurchased(index);
}

// Rules that are not named here, such as isWithdrawn and isOver, keep their defaults. As the event
// is set, SaleBundle asks the event whether the sale has ended.
const RuneSale kFirstRuneSale{SceneNameConstants::EVENT_NEW_RUNE,
                              "event/rune_sale_title",
                              LocalizeKey::KEY_FLASH_SALE_NEW_RUNE_DESC,
                              AdsPlacementType::GiftBoxNewRune,
                              RuneSaleBadges::HasGiftOfFirstRuneSale,
                              {.event = EventType::EventNewRune,
                               .table = TableKind::FlashSaleEventNewRune,
                               .purchases = RuneBundlesBought<EventType::EventNewRune>,
                               .runes = [] {
                                   // Where the slot is an ItemViewSelect, a choice of rune is
                                   // offered from these two kinds alone.
                                   return std::vector{RuneType::Asura, RuneType::Jupiter};
                               }}};
// The event picks the record in which the counts are kept, and the placement names the video and
// the source of the gifts. Sharing either with the first sale would mix the two.
const RuneSale kSecondRuneSale{SceneNameConstants::EVENT_NEW_RUNE_1,
                               "event/rune_sale_title_1",
                               LocalizeKey::KEY_FLASH_SALE_NEW_RUNE_1_DESC,
                               AdsPlacementType::GiftBoxNewRune1,
                               RuneSaleBadges::HasGiftOfSecondRuneSale,
                               {.event = EventType::EventNewRune1,
                                .table = TableKind::FlashSaleEventNewRune1,
                                .purchases = RuneBundlesBought<EventType::EventNewRune1>,
                                .runes = [] {
                                    return std::vector{RuneType::Sol, RuneType::Nyx};
                                }}};

// Adds what follows from the sale; order, name, icon and text come from the caller. The sale is
// captured by reference and must outlive the button, as a constant of this file does.
WorldMapOffer RuneSaleButton(const RuneSale& sale, WorldMapOffer button) {
    // The name is captured by itself because button is a parameter, gone by the time the state is
    // asked.
    button.state = [&sale, name = button.button] {
        return EventButtonState(sale.bundles.event, DailyBadges::ShowsToday(name, sale.hasGift()));
    };
    button.tap = [&sale](WorldMapScene& map) {
        // A gift taken in the box can change the answer of hasGift, so the signs of the map are
        // refreshed when the popup closes.
        map.Open({.scene = sale.scene, .isPopup = true, .onClosed = &WorldMapScene::RefreshSigns});
    };
    button.hidesAtEnd = true;
    return button;
}

// Objects of one file are built in the order of their definition, so the sale above is ready when
// its titleKey is read here. Moved to another file, that would no longer be certain.
const FeatureRow<WorldMapOffer> kNewRunesOffer(RuneSaleButton(kFirstRuneSale,
                                                              {.order = 13,
                                                               .button = "RuneSaleButton",
                                                               .icon = "Events/sign_rune_sale",
                                                               .text = kFirstRuneSale.titleKey}));
const FeatureRow<WorldMapOffer> kLaterRunesOffer(RuneSaleButton(kSecondRuneSale,
                                                                {.order = 14,
                                                                 .button = "RuneSale1Button",
                                                                 .icon = "Events/sign_rune_sale_1",
                                                                 .text = kSecondRuneSale.titleKey}));

// Borrows the tap of the button and so opens the same scene in the same way; kNewRunesOffer has to
// stand above it.
const FeatureRow<WorldMapPopup> kNewRunePopup{{
    .order = 9,
    .name = kFirstRuneSale.scene,
    .event = EventType::EventNewRune,
    .open = kNewRunesOffer.row.tap,
}};

}  // namespace

// One gift for nothing and one for a video, each so many times a day.
class FreeRewardGiftBoxNewRune final : public Component {
  public:
    Ref<SceneObject> panel;
    // Counts down to the end of the day, and is shown while at least one of the two limits is used
    // up.
    Ref<TimeRemainUI> _timeRemain;
    Ref<Label> _textLimitedVideo, _textLimitedFree;
    Ref<RewardView> videoGift, freeGift;
    Ref<Button> _btnVideo, _btnFree;
    Ref<BadgeUI> _notify;

    static void Describe(Type<FreeRewardGiftBoxNewRune>& t) {
        using Self = FreeRewardGiftBoxNewRune;
        t.Base<Component>();
        t.Field("panel", &Self::panel);
        t.Field("_timeRemain", &Self::_timeRemain);
        t.Field("_textLimitedVideo", &Self::_textLimitedVideo);
        t.Field("_textLimitedFree", &Self::_textLimitedFree);
        t.Field("videoGift", &Self::videoGift);
        t.Field("freeGift", &Self::freeGift);
        t.Field("_btnVideo", &Self::_btnVideo);
        t.Field("_btnFree", &Self::_btnFree);
        t.Field("_notify", &Self::_notify);
        t.Action("OnClickBtnVideo", &Self::OnClickBtnVideo);
        t.Action("OnClickBtnFree", &Self::OnClickBtnFree);
    }

    // Must run before any other method here, since sale is null until then. Only the first item of
    // each table row is shown, and Give later draws from these same two views. The scene calls
    // this again whenever the box is opened.
    void SetData(const RuneSale& shown) {
        sale = &shown;
        videoGift->SetData(Box(Row::kVideo).ItemsData.at(0));
        freeGift->SetData(Box(Row::kFree).ItemsData.at(0));
        ActionWhenEnd();
    }

  private:
    using Row = RewardGiftBoxNewRuneData;
    // The row number is the place in the table, so the table must keep the order of kVideo and
    // kFree.
    static const Row& Box(int row) {
        return *BaseData::Instance().GetTableRows<TableKind::RewardGiftBoxNewRune>().at(
            static_cast<size_t>(row));
    }
    // Any row other than kVideo is taken for the free one.
    int Taken(int row) const {
        return row == Row::kVideo ? sale->Record().numCountWatchVideo
                                  : sale->Record().numCountClaimFreeReward;
    }
    // With a limit of 3, counts of 0 to 2 leave a gift and a count of 3 leaves none.
    bool IsLeft(int row) const { return Taken(row) < Box(row).limitNumberInDay; }

    void ShowPart(int row, Label& limit, Button& button) const {
        // Shows what is left: a limit of 5 with 2 taken gives 3. A count above the limit shows as
        // 0 and not as a negative number.
        limit.SetText(LocalizeUtils::GetFormattedText(LocalizeKey::daily_bundle_limit,
                                                      {std::max(Box(row).limitNumberInDay - Taken(row), 0)}));
        // Answered when the button asks, not now, so row is captured by value and the counts are
        // those of that moment. A used-up limit is named before the ads service is asked; an empty
        // text means that nothing stands in the way.
        ButtonLook::Of(button).askWhyNot = [this, row]() -> std::string {
            if (!IsLeft(row)) return LocalizeUtils::GetText(LocalizeKey::MAX_ADS_PER_DAY);
            return row == Row::kVideo ? AdsManager::Instance().WhyNoVideo(sale->placement) : "";
        };
    }

    void Refresh() {
        ShowPart(Row::kVideo, *_textLimitedVideo, *_btnVideo);
        ShowPart(Row::kFree, *_textLimitedFree, *_btnFree);
        // The button must keep a child named label with a Label on it, as it is found by that
        // name.
        _btnFree->Object().FindByName("label")->Get<Label>()->SetText(
            LocalizeUtils::GetText(IsLeft(Row::kFree) ? "event/free" : LocalizeKey::CLAIMED));
        _notify->UpdateBadge(sale->hasGift());
        // One used-up part is enough for the clock, even if the other still has gifts.
        const bool isWaiting = !IsLeft(Row::kVideo) || !IsLeft(Row::kFree);
        _timeRemain->Object().SetActive(isWaiting);
        // The panel grows by 58 while the clock is shown; its width stays.
        panel->SetSize({panel->Size().x, isWaiting ? 448.0f : 390.0f});
        if (!isWaiting) return _timeRemain->StopUpdateTimeRemain();
        const TimeManager& clock = TimeManager::Instance();
        // Both times are in seconds, so an hour before the end of the day this gives 3600. At the
        // end ActionWhenEnd renews the day and draws the box again, which sets the clock anew if
        // it is still needed.
        _timeRemain->ComesIn(LocalizeKey::REFRESH_IN,
                             clock.EndTimeOfDaySeconds() - clock.SeasonNowInSeconds(),
                             {this, &FreeRewardGiftBoxNewRune::ActionWhenEnd});
    }

    // It is the new day that fills the box, so that it is filled once.
    void ActionWhenEnd() {
        // Has to precede Refresh, which reads the counts of the day.
        BaseUser::Instance().Daily.RefreshData();
        Refresh();
    }

    // A video goes from here through ShowVideo to HandleRewardVideo, and is counted only at that
    // last step.
    void OnClickBtnVideo() {
        if (!EventService::RequireEventOn(sale->bundles.event)) return;
        TimeManager::Instance().ExecuteIfSyncedTime({this, &FreeRewardGiftBoxNewRune::ShowVideo});
    }
    void ShowVideo() {
        AdsManager& ads = AdsManager::Instance();
        if (ads.RequireRest())
            ads.ShowRewardAds(sale->placement, {this, &FreeRewardGiftBoxNewRune::HandleRewardVideo});
    }
    void HandleRewardVideo(bool success) {
        // A video that does not succeed costs nothing: it is not counted and gives no gift.
        if (success) Give(Row::kVideo);
    }
    void OnClickBtnFree() {
        if (EventService::RequireEventOn(sale->bundles.event)) Give(Row::kFree);
    }

    void Give(int row) {
        // Asked again at the last moment, because a video ends well after the tap that started it
        // and the count may have changed meanwhile.
        if (!IsLeft(row)) return;
        RuneSaleRecord& record = sale->Record();
        row == Row::kVideo ? record.AddWatchedVideo() : record.CountFreeReward();
        // Drawn once and kept, since the same list is both given and shown; a second draw could
        // bring another rune or piece.
        const std::vector<GiftItem> gifts = (row == Row::kVideo ? videoGift : freeGift)->DrawReward();
        RewardUtils::GiveGifts(gifts, true, ToText(sale->placement));
        Popups::ShowGiftPopup(gifts);
        Refresh();
    }

    // Points to one of the two constants above.
    const RuneSale* sale = nullptr;
};
REGISTER_COMPONENT(FreeRewardGiftBoxNewRune);

// Its scene says which of the two sales it is.
class SaleNewRuneScene final : public SalePopup {
  public:
    EventType event = EventType::NONE;
    Ref<TabBar> tabBar;
    std::vector<Ref<SaleBundle>> _contentRewardOffer;
    Ref<FreeRewardGiftBoxNewRune> giftBox;
    Ref<SceneObject> _popupFreeRewardKey, _contentFreeRewardKey;  // the box's layer, and its panel

    static void Describe(Type<SaleNewRuneScene>& t) {
        t.Base<SalePopup>();
        t.Field("event", &SaleNewRuneScene::event);
        t.Field("tabBar", &SaleNewRuneScene::tabBar);
        t.Field("_contentRewardOffer", &SaleNewRuneScene::_contentRewardOffer);
        t.Field("giftBox", &SaleNewRuneScene::giftBox);
        t.Field("_popupFreeRewardKey", &SaleNewRuneScene::_popupFreeRewardKey);
        t.Field("_contentFreeRewardKey", &SaleNewRuneScene::_contentFreeRewardKey);
        t.Action("OnClickOpenBox", &SaleNewRuneScene::OnClickOpenBox);
        t.Action("OnClickCloseBox", &SaleNewRuneScene::OnClickCloseBox);
        t.Action("OnClickBtnInfo", &SaleNewRuneScene::OnClickBtnInfo);
    }

    void OnSet(const Data&) override {
        ShowTime(event);
        giftBox->SetData(Sale());
        // Bundle and table row share the index, so the scene needs a place for each row of the
        // sale's table.
        for (int i = 0; i < std::ssize(Sale().bundles.Rows()); ++i)
            _contentRewardOffer.at(static_cast<size_t>(i))->SetData(Sale().bundles, i);
        tabBar->SetSelected(0);
        // An animation still running would go on changing the scale that is set next. The box then
        // starts closed without being seen to close.
        Tween::Stop(*_contentFreeRewardKey);
        _contentFreeRewardKey->SetScale({0, 0});
        HideBox();
    }
    // The back key closes the box first; TakesBackKey is set only from its opening until HideBox.
    void OnBackKeyPressed() override { OnClickCloseBox(); }

  private:
    // Any event but EventNewRune, NONE included, gives the second sale, so the first scene must
    // have its event set.
    const RuneSale& Sale() const {
        return event == EventType::EventNewRune ? kFirstRuneSale : kSecondRuneSale;
    }

    void OnClickOpenBox() { OpenBox(true); }
    void OnClickCloseBox() { OpenBox(false); }
    void OpenBox(bool isActive) {
        constexpr float kSeconds = 0.25f;
        // Opening and closing change the same scale. A closing left to finish would hide a box
        // that has just been opened again.
        Tween::Stop(*_contentFreeRewardKey);
        if (!isActive) {
            // The layer stays active until the panel has shrunk, and HideBox follows at the end;
            // hidden at once, the closing would not be seen.
            Tween::Scale(*_contentFreeRewardKey, {0, 0}, kSeconds)
                .SetEase(Ease::InBack)
                .RealTime()
                .OnEnd({this, &SaleNewRuneScene::HideBox});
            return;
        }
        TakesBackKey = true;
        _popupFreeRewardKey->SetActive(true);
        // Filled again at each opening, as a new day may have begun since the scene was set.
        giftBox->SetData(Sale());
        Tween::Scale(*_contentFreeRewardKey, {1, 1}, kSeconds).SetEase(Ease::OutBack).RealTime();
    }
    void HideBox() {
        TakesBackKey = false;
        _popupFreeRewardKey->SetActive(false);
    }

    void OnClickBtnInfo() {
        Popups::ShowPageOfText(LocalizeUtils::GetText(Sale().titleKey),
                               LocalizeUtils::GetText(Sale().descriptionKey));
    }
};
REGISTER_COMPONENT(SaleNewRuneScene);

// ---- nobody uses these names at present ----
using SaleNewRune1Scene = SaleNewRuneScene;
using FreeRewardGiftBoxNewRune1 = FreeRewardGiftBoxNewRune;
using TabEventFlashSaleNewRune = TabBarTab;
