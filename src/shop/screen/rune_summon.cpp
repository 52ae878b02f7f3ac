/*
 * Sells rune summons and leads the player from the payment to the runes in the bag. Buy and the
 * video buttons end in Summon, which draws the runes, puts them into ShopData.waitingRunes, takes
 * the price and starts the show. A first tap on the veil runs Spin and the next ClaimRune;
 * AllowTouchAfter keeps taps out until each part is over. GiveWaitingRunes hands the runes over,
 * on a claim or when the page is left. Until then a draw for another video may replace them.
 */
#include "shop/screen/rune_summon.h"

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/records/runes.h"
#include "data/text/localize_utils.h"
#include "engine/canvas/touch_delay.h"
#include "framework/events/event_manager.h"
#include "framework/events/notification_center.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "home/rating.h"
#include "player/base_user.h"
#include "progression/runes/rune_utils.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"
#include "shop/screen/rune_chest.h"
#include "shop/store/shop_service.h"
#include "tutorial/tutorial_manager.h"

REGISTER_COMPONENT(RuneOpenOnceItemUI);
REGISTER_COMPONENT(RuneOpenMultiItemUI);
REGISTER_COMPONENT(RuneSummonPage);

// Counts from 1, as the player reads it; Summon takes one off for the rune.
static constexpr int kCertainStars = 3;  // of the first of many runes

static const RuneSummonItemData& SummonRow(SummonKind kind) {
    // The kind is the index of its row, so the table must keep the order of SummonKind.
    return *BaseData::Instance().GetTableRows<TableKind::RuneSummon>().at(static_cast<size_t>(kind));
}

static bool HasKeysFor(const RuneSummonItemData& row) {
    // A row whose key price is of another type never counts as payable with keys, however rich the
    // player is.
    return row.keyPrice.type == ItemType::RuneKey && BaseUser::Instance().MoneyData.CanPay(row.keyPrice);
}

// Offers a larger bag when it has not.
static bool RequireRoomFor(int runes) {
    if (RuneUtils::FitsInBag(runes)) return true;
    RuneUtils::ExpandRuneBag({}, true);
    return false;
}

// ---- the two cards ----

void RuneShopItemUI::Describe(Type<RuneShopItemUI>& t) {
    t.Base<ShopItemUI>();
    t.Field("veil", &RuneShopItemUI::veil);
}

void RuneShopItemUI::SetData(const RuneSummonItemData& row) {
    // Keeps a pointer, so the row must outlive the card. ReloadData uses it, hence SetData comes
    // first.
    summon = &row;
    ReloadData();
}

void RuneShopItemUI::OnClickBtnBuy() {
    // While the veil is open, runes may still be waiting, and another summon would overwrite them.
    if (!veil->isOpen) OnClickOpen(runeOpenType);
}

void RuneShopItemUI::ShowKeysOrGems() {
    // Keys go before gems. The choice is kept for the click, so the button pays with what it
    // shows.
    runeOpenType = HasKeysFor(*summon) ? SummonPayment::Key : SummonPayment::Gem;
    ShowPrice(runeOpenType == SummonPayment::Key ? summon->keyPrice : summon->PriceToSummon());
}

void RuneOpenOnceItemUI::Describe(Type<RuneOpenOnceItemUI>& t) {
    t.Base<RuneShopItemUI>();
    t.Field("timeRemainUI", &RuneOpenOnceItemUI::timeRemainUI);
}

void RuneOpenOnceItemUI::ReloadData() {
    const ShopData& shop = BaseUser::Instance().ShopData;
    // Negative once the free rune is due; then there is no countdown.
    const int64_t wait = shop.TimeFreeOpenRune - TimeManager::Instance().SeasonNowInSeconds();
    lbName->SetText(LocalizeUtils::GetText(LocalizeKey::SHOP_RUNE_ITEM_0));
    timeRemainUI->StopUpdateTimeRemain();
    const bool isTimed = wait >= 0 && TimeManager::Instance().IsSyncedTimeWithServer;
    timeRemainUI->Object().SetActive(isTimed);
    // At the end of the wait the card reloads itself and can offer the free rune without a visit
    // to another page.
    if (isTimed) timeRemainUI->ComesIn("shop/rune_free_in", wait, {this, &RuneOpenOnceItemUI::ReloadData});
    // The countdown is set up before this, so it also shows beside a price in keys or gems.
    if (!shop.CheckCanFreeOpenRune()) return ShowKeysOrGems();
    runeOpenType = SummonPayment::Free;
    ShowPrice(LocalizeUtils::GetText(LocalizeKey::FreeName));
    PriceButton::Show(lbPrice->Object(), std::vector<BaseItem>());
}

void RuneOpenMultiItemUI::Describe(Type<RuneOpenMultiItemUI>& t) {
    t.Base<RuneShopItemUI>();
    t.Field("lbDetails", &RuneOpenMultiItemUI::lbDetails);
}

void RuneOpenMultiItemUI::ReloadData() {
    lbName->SetText(
        LocalizeUtils::GetFormattedText(LocalizeKey::SHOP_RUNE_ITEM_1, {summon->quantity - 1, 1}));
    // The same constant sets the star in Summon, so the text and the draw agree.
    lbDetails->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::SHOP_RUNE_DETAIL_BONUS, {kCertainStars}));
    ShowKeysOrGems();
}

// ---- the page ----

void RuneSummonPage::Describe(Type<RuneSummonPage>& t) {
    t.Base<ShopPage>();
    t.Field("Items", &RuneSummonPage::Items);
    t.Field("chest", &RuneSummonPage::chest);
    t.Field("veil", &RuneSummonPage::veil);
    t.Field("claimOptions", &RuneSummonPage::claimOptions);
    t.Field("claimButton", &RuneSummonPage::claimButton);
    t.Field("drawAgainButton", &RuneSummonPage::drawAgainButton);
    t.Field("watchAdsButton", &RuneSummonPage::watchAdsButton);
    t.Field("videosLeft", &RuneSummonPage::videosLeft);
    t.Field("audioOpen", &RuneSummonPage::audioOpen);
    t.Field("audioSpinOnce", &RuneSummonPage::audioSpinOnce);
    t.Field("audioSpinMulti", &RuneSummonPage::audioSpinMulti);
    t.Action("DrawForVideo", &RuneSummonPage::DrawForVideo);
    t.Action("ShowRuneDropRatePopup", &RuneSummonPage::ShowRuneDropRatePopup);
}

// The chest lies over the whole shop, outside this page: so its buttons are told here what they do.
void RuneSummonPage::OnEnable() {
    claimButton->SetData({this, &RuneSummonPage::ClaimRune});
    drawAgainButton->SetData({this, &RuneSummonPage::DrawAgain});
    // Item 0 is the single summon and item 1 the large one. Buy finds the card by casting the kind
    // to an index, so this order must stay.
    Items.at(0)->OnClickOpen = {this, &RuneSummonPage::OnClickOpenOnce};
    Items.at(1)->OnClickOpen = {this, &RuneSummonPage::OnClickOpenMulti};
}

void RuneSummonPage::Load() {
    Items.at(0)->SetData(SummonRow(SummonKind::OpenOnce));
    Items.at(1)->SetData(SummonRow(SummonKind::OpenMulti));
}

void RuneSummonPage::ReloadData() { Load(); }

// Only the lesson can do without the server's time.
static std::string WhyNoSummon() {
    // An empty text means that a summon is possible. The lesson is asked first, so it goes on even
    // without a connection.
    if (TutorialManager::Instance().IsCurrentTutorial(AnyTutorialConstants::FOCUS_GACHA_10)) return "";
    if (!GlobalFunction::IsConnected()) return LocalizeUtils::GetText(GlobalFunction::HowToConnect());
    return TimeManager::Instance().IsSyncedTimeWithServer ? "" : LocalizeUtils::GetText("default/no_answer");
}

void RuneSummonPage::Frame() {
    // Renewed each frame, as the connection, the time and the lesson can change while the page is
    // open.
    for (const Ref<RuneShopItemUI>& item : Items)
        ButtonLook::Of(item->buttonUI->Object()).whyNot = WhyNoSummon();
    UpdateWatchAdsButton();
}

void RuneSummonPage::UpdateWatchAdsButton() {
    ButtonLook::Of(*watchAdsButton).whyNot = AdsManager::Instance().WhyNoVideo(AdsPlacementType::OPEN_RUNE);
    const AdsData& videos = BaseUser::Instance().AdsData;
    videosLeft->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::daily_bundle_limit,
                                                        {videos.AdsLeft(AdsPlacementType::OPEN_RUNE)}));
}

void RuneSummonPage::ShowRuneDropRatePopup() {
    SSSceneManager::Instance().PopUp(SceneNameConstants::RUNE_DROP_INFO_SCENE);
}

void RuneSummonPage::Buy(SummonKind kind, SummonPayment type) {
    // The look of a button is no guard, so the reason is asked again before anything is paid.
    if (const std::string whyNot = WhyNoSummon(); !whyNot.empty()) return Popups::ShowNotifyPopup(whyNot);
    const RuneSummonItemData& row = SummonRow(kind);
    // Room comes before the payment, so nobody pays for runes that do not fit.
    if (!RequireRoomFor(row.quantity)) return;

    BaseUser& user = BaseUser::Instance();
    const bool isOnce = kind == SummonKind::OpenOnce;
    auto pay = [this, kind, isOnce](const char* with, const BaseItem& price) {
        // The answer may come after Buy has returned, so kind and price are captured as copies.
        auto summon = [this, kind, price](bool isBought) {
            if (isBought) Summon(kind, price);
        };
        // The names put together here are RuneOnce or RuneMulti followed by Key or Gem.
        ShopService::BuyRune(std::string(isOnce ? "RuneOnce" : "RuneMulti") + with, price,
                             {this, "BuyRune", summon});
    };
    if (type == SummonPayment::Key) {
        // The keys are counted again: they may have been spent since the card was last loaded.
        HasKeysFor(row) ? pay("Key", row.keyPrice) : Popups::ShowNotifyError();
    } else if (type == SummonPayment::Gem) {
        const auto source =
            isOnce ? AnalyticsConstants::RUNE_SUMMON_ONE : AnalyticsConstants::RUNE_SUMMON_MULTI;
        PriceButton::Pay(row.PriceToSummon(), Items.at(static_cast<size_t>(kind))->lbName->Text(),
                         {this, "pay", [pay, price = row.PriceToSummon()] { pay("Gem", price); }}, source);
    } else if (type == SummonPayment::Free && user.ShopData.CheckCanFreeOpenRune()) {
        TouchDelay::BeginForClicked();  // the next one costs a key
        // The wait must begin before Summon, which reloads the cards and posts the badge;
        // otherwise both would still offer a free rune.
        user.ShopData.BeginFreeChestWait(TimeManager::Instance().SeasonNowInSeconds() +
                                         ShopData::kFreeRuneSeconds);
        Summon(kind, std::nullopt);
    }
}

void RuneSummonPage::DrawForVideo() {
    if (RequireRoomFor(1)) SummonAfterVideo(AdsPlacementType::OPEN_RUNE, SummonKind::OpenOnce);
}

bool RuneSummonPage::CanDrawAgain() const {
    constexpr AdsPlacementType kOne = AdsPlacementType::RETRY_RUNE_SUMMON_1,
                               kMany = AdsPlacementType::RETRY_RUNE_SUMMON_10;
    const AdsData& videos = BaseUser::Instance().AdsData;
    // Both placements draw on each other's count. With 2 single retries left and 1 large one
    // watched the first test passes; with 1 left it fails. Needing a purchase also limits it to
    // one retry, since a draw for a video clears isJustBought.
    return isJustBought && videos.AdsLeft(kOne) > videos.WatchedToday(kMany) &&
           videos.AdsLeft(kMany) > videos.WatchedToday(kOne);
}

void RuneSummonPage::SetActiveClaimPopupOptions(bool active) {
    claimOptions->SetActive(active);
    drawAgainButton->Object().SetActive(CanDrawAgain());
}

void RuneSummonPage::DrawAgain() {
    // The record may have handed them over meanwhile: then there is nothing to trade.
    if (BaseUser::Instance().ShopData.waitingRunes.empty()) return ClaimRune();
    // Trades for the same kind that was drawn. The number of runes stays the same, so room is not
    // asked for again.
    SummonAfterVideo(isMulti ? AdsPlacementType::RETRY_RUNE_SUMMON_10 : AdsPlacementType::RETRY_RUNE_SUMMON_1,
                     isMulti ? SummonKind::OpenMulti : SummonKind::OpenOnce);
}

void RuneSummonPage::SummonAfterVideo(AdsPlacementType placement, SummonKind kind) {
    auto summon = [this, kind](bool isWatched) {
        // When the video is not watched, nothing is touched and the waiting runes can still be
        // claimed.
        if (isWatched) Summon(kind, std::nullopt);
    };
    AdsManager::Instance().ShowRewardAds(placement, {this, "SummonAfterVideo", summon});
}

void RuneSummonPage::Summon(SummonKind kind, std::optional<BaseItem> price) {
    const int quantity = SummonRow(kind).quantity;
    isMulti = kind == SummonKind::OpenMulti;
    // True for a single rune without a price, whether from the free wait or a video.
    // GiveWaitingRunes reads it to name the source.
    isOpenRuneFree = !isMulti && !price;
    isJustBought = price.has_value();
    std::vector<RuneItem> runes;
    {
        // Each kind has its own luck, or somebody who knows it would draw a bad eleven away with single ones.
        Accessory& accessories = BaseUser::Instance().Accessories;
        accessories.QueueSave();
        // The luck holds until the end of this block, so it covers SummonRune and nothing after
        // it. Raising the counter first gives each opening a new number.
        const OwnLuck luck = isMulti ? OwnLuck("chests", ++accessories.largeChestsOpened)
                                     : OwnLuck("chest", ++accessories.chestsOpened);
        runes = RuneUtils::SummonRune(quantity);
    }
    // Stars count from 0, so three stars are stored as 2.
    if (isMulti) runes.at(0).star = kCertainStars - 1;

    ShopData& shop = BaseUser::Instance().ShopData;
    // The record holds the runes before the show starts. Replacing the list is also what gives up
    // the old runes when the player draws again.
    shop.waitingRunes = runes;
    if (price)
        RewardUtils::PayPrice({price->id, std::abs(price->quantity), price->type}, true,
                              AnalyticsConstants::rune_summon);
    shop.QueueSave();
    BaseUser::AskForBackup("[Rune] Back up when open rune chest");
    EventManager::RunesSummoned(runes, quantity);

    // Comes after the payment and the flags: the cards reload with what the player has left, and
    // CanDrawAgain reads isJustBought.
    ShowChest(runes);
    NotificationCenter::DefaultCenter().PostNotificationBadge(BadgeType::ReceiveKeyOpenRune,
                                                              shop.CheckCanFreeOpenRune());
}

void RuneSummonPage::ShowChest(const std::vector<RuneItem>& runes) {
    // Veil, chest and routine get the same time and must end together. For many it is longer, as
    // more cards have to fly out.
    const float seconds = isMulti ? 3.433f : 2.667f;
    for (const auto& button : {claimButton, drawAgainButton})
        button->SetButtonName(isMulti ? "video_claim_tenrune" : "video_claim_onerune");
    SoundManager::Instance().PlaySound(audioOpen);
    ReloadData();
    SetActiveClaimPopupOptions(false);
    veil->Show(seconds);
    // The first tap turns the cards; Spin then sets what the second one does.
    veil->OnClick = {this, &RuneSummonPage::Spin};
    chest->Open(runes, seconds);
    Start(AllowTouchAfter(seconds, false));
}

void RuneSummonPage::Spin() {
    const float seconds = isMulti ? 1.667f : 1.333f;
    SoundManager::Instance().PlaySound(isMulti ? audioSpinMulti : audioSpinOnce);
    // Closed while the cards turn, or a tap would claim runes that nobody has seen yet.
    veil->SetCanClick(false);
    veil->OnClick = {this, &RuneSummonPage::ClaimRune};
    chest->Spin(seconds);
    // The veil is not shown anew here, so its half second is already over and taps count as soon
    // as the routine allows them.
    Start(AllowTouchAfter(seconds, true));
}

Routine RuneSummonPage::AllowTouchAfter(float seconds, bool showsOptions) {
    SSSceneManager::Instance().ShowLoading(0, seconds, false);
    // PutAwayChest stops the routine during this wait, so a chest that is gone does not open the
    // veil to taps or bring the buttons back.
    co_await Seconds(seconds);
    veil->SetCanClick();
    // With the buttons shown, the hint of the veil stays away.
    veil->hasButtons = showsOptions;
    SetActiveClaimPopupOptions(showsOptions);
    using namespace AnyTutorialConstants;
    if (showsOptions)
        TutorialManager::Instance().LeadOn(FOCUS_OPEN_CARD, FOCUS_CONFIRM_BUTTON);
    else
        TutorialManager::Instance().LeadOn(FOCUS_GACHA_10, FOCUS_OPEN_CARD);
}

void RuneSummonPage::ClaimRune() {
    // The runes are handed over before the veil closes, because the shop's cards accept clicks
    // again once it does.
    GiveWaitingRunes();
    veil->Hide();
    PutAwayChest();
    RatingService::Instance().Ask(RatingType::SUMMON_RUNE_6_STAR);
}

void RuneSummonPage::Leave() {
    // A closed veil means that no chest is on show, so there is nothing to hand over or put away.
    if (!veil->isOpen) return;
    GiveWaitingRunes();
    // Init in place of Hide: the veil is gone at once, without a fade that would run on after the
    // page is left.
    veil->Init();
    PutAwayChest();
}

void RuneSummonPage::GiveWaitingRunes() {
    BaseUser& user = BaseUser::Instance();
    // Read before the flag is cleared below.
    const auto source =
        isOpenRuneFree ? AnalyticsConstants::rune_summon_ads : AnalyticsConstants::rune_summon;
    // The exchange empties the list before the first rune is given, so a second call finds nothing
    // and no rune is given twice.
    for (const RuneItem& rune : std::exchange(user.ShopData.waitingRunes, {}))
        RewardUtils::GiveGifts(rune, false, source, std::to_string(rune.id));
    isOpenRuneFree = false;
    user.ShopData.QueueSave();
    user.Accessories.QueueSave();
    BaseUser::AskForBackup("[Rune] Back up when claim rune chest");
}

void RuneSummonPage::PutAwayChest() {
    // Ends a wait of AllowTouchAfter that may still be running.
    StopAll();
    chest->Object().SetActive(false);
    SetActiveClaimPopupOptions(false);
}
