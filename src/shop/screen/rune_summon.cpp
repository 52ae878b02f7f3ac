#include "shop/screen/rune_summon.h"

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/records/runes.h"
#include "data/text/localize_utils.h"
#include "engine/canvas/rests.h"
#include "framework/events/battle_events.h"
#include "framework/events/notification_center.h"
#include "framework/popups/popup_utils.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/countdown_label.h"
#include "framework/time/game_clock.h"
#include "home/rating.h"
#include "player/base_user.h"
#include "progression/runes/rune_utils.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"
#include "shop/screen/rune_chest.h"
#include "shop/store/shop_service.h"
#include "tutorial/tutorial_manager.h"

REGISTER_COMPONENT(RuneOpenOnceItemUI);
REGISTER_COMPONENT(RuneOpenMultiItemUI);
REGISTER_COMPONENT(ContentRune);

static constexpr int kCertainStars = 3;  // of the first of many runes

static const RuneSummonItemData& SummonRow(RuneItemType kind) {
    return *BaseData::Instance().GetTableRecords<TableKind::RuneSummon>().at(static_cast<size_t>(kind));
}

static bool HasKeysFor(const RuneSummonItemData& row) {
    return row.itemChange.type == ItemType::RuneKey &&
           BaseUser::Instance().MoneyData.CheckCanBuyItem(row.itemChange, false);
}

// Offers a larger bag when it has not.
static bool HasRoomFor(int runes) {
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
    summon = &row;
    ReloadData();
}

void RuneShopItemUI::OnClickBtnBuy() {
    if (!veil->isOpen) OnClickOpen(runeOpenType);
}

void RuneShopItemUI::ShowKeysOrGems() {
    runeOpenType = HasKeysFor(*summon) ? RuneOpenType::Key : RuneOpenType::Gem;
    ShowPrice(PriceText(runeOpenType == RuneOpenType::Key ? summon->itemChange : summon->SummonSpent()));
}

void RuneOpenOnceItemUI::Describe(Type<RuneOpenOnceItemUI>& t) {
    t.Base<RuneShopItemUI>();
    t.Field("timeRemainUI", &RuneOpenOnceItemUI::timeRemainUI);
}

void RuneOpenOnceItemUI::ReloadData() {
    const ShopData& shop = BaseUser::Instance().ShopData;
    const int64_t wait = shop.TimeFreeOpenRune - TimeManager::Instance().NowInSeconds();
    lbName->SetText(LocalizeUtils::GetText(LocalizeKey::SHOP_RUNE_ITEM_0));
    timeRemainUI->StopUpdateTimeRemain();
    const bool isTimed = wait >= 0 && TimeManager::Instance().IsSyncedTimeWithServer;
    timeRemainUI->Object().SetActive(isTimed);
    if (isTimed)
        timeRemainUI->SetTimeRemain(wait, LocalizeUtils::GetText("shop/rune_free_in"), {},
                                    TimeRemainFormatType::HHMMSS, {},
                                    {this, &RuneOpenOnceItemUI::ReloadData});
    if (!shop.CheckCanFreeOpenRune()) return ShowKeysOrGems();
    runeOpenType = RuneOpenType::Free;
    ShowPrice(LocalizeUtils::GetText(LocalizeKey::FreeName));
}

void RuneOpenMultiItemUI::Describe(Type<RuneOpenMultiItemUI>& t) {
    t.Base<RuneShopItemUI>();
    t.Field("lbDetails", &RuneOpenMultiItemUI::lbDetails);
}

void RuneOpenMultiItemUI::ReloadData() {
    lbName->SetText(
        LocalizeUtils::GetFormattedText(LocalizeKey::SHOP_RUNE_ITEM_1, {summon->quantity - 1, 1}));
    lbDetails->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::SHOP_RUNE_DETAIL_BONUS, {kCertainStars}));
    ShowKeysOrGems();
}

// ---- the page ----

void ContentRune::Describe(Type<ContentRune>& t) {
    t.Base<ShopPage>();
    t.Field("Items", &ContentRune::Items);
    t.Field("chest", &ContentRune::chest);
    t.Field("veil", &ContentRune::veil);
    t.Field("claimOptions", &ContentRune::claimOptions);
    t.Field("claimButton", &ContentRune::claimButton);
    t.Field("retryButton", &ContentRune::retryButton);
    t.Field("watchAdsButton", &ContentRune::watchAdsButton);
    t.Field("videosLeft", &ContentRune::videosLeft);
    t.Field("audioOpen", &ContentRune::audioOpen);
    t.Field("audioSpinOnce", &ContentRune::audioSpinOnce);
    t.Field("audioSpinMulti", &ContentRune::audioSpinMulti);
    t.Action("DrawAgainForVideo", &ContentRune::DrawAgainForVideo);
    t.Action("ShowRuneDropRatePopup", &ContentRune::ShowRuneDropRatePopup);
}

// The chest lies over the whole shop, outside this page: so its buttons are told here what they do.
void ContentRune::OnEnable() {
    claimButton->SetData({this, &ContentRune::ClaimRune});
    retryButton->SetData({this, &ContentRune::DrawAgain});
    Items.at(0)->OnClickOpen = {this, &ContentRune::OnClickOpenOnce};
    Items.at(1)->OnClickOpen = {this, &ContentRune::OnClickOpenMulti};
}

void ContentRune::Load() {
    Items.at(0)->SetData(SummonRow(RuneItemType::OpenOnce));
    Items.at(1)->SetData(SummonRow(RuneItemType::OpenMulti));
}

void ContentRune::ReloadData() { Load(); }

void ContentRune::UpdateWatchAdsButton() {
    watchAdsButton->isInteractable = AdsManager::Instance().CanOfferVideo(AdsPlacementType::OPEN_RUNE);
    const AdsData& videos = BaseUser::Instance().AdsData;
    videosLeft->SetText(fmt::format("{0} {1}/{2}", LocalizeUtils::GetText(LocalizeKey::SHOP_LIMIT_ADS),
                                    videos.AdsLeft(AdsPlacementType::OPEN_RUNE),
                                    videos.GetNumberLimitAds(AdsPlacementType::OPEN_RUNE)));
}

void ContentRune::ShowRuneDropRatePopup() {
    SSSceneManager::Instance().PopUp(SceneNameConstants::RUNE_DROP_INFO_SCENE);
}

void ContentRune::Buy(RuneItemType kind, RuneOpenType type) {
    const bool isLesson = TutorialManager::Instance().IsCurrentTutorial(AnyTutorialConstants::FOCUS_GACHA_10);
    if (!isLesson && !GlobalFunction::RequireConnection()) return;
    if (!isLesson && !TimeManager::Instance().IsSyncedTimeWithServer)
        return PopUpUtils::ShowNotifyPopup(LocalizeUtils::GetText("default/no_answer"));
    const RuneSummonItemData& row = SummonRow(kind);
    if (!HasRoomFor(row.quantity)) return;

    BaseUser& user = BaseUser::Instance();
    const bool isOnce = kind == RuneItemType::OpenOnce;
    auto pay = [this, kind, isOnce](const char* with, const BaseItem& price) {
        auto summon = [this, kind, price](bool isBought) {
            if (isBought) Summon(kind, price);
        };
        ShopService::BuyRune(std::string(isOnce ? "RuneOnce" : "RuneMulti") + with, price,
                             {this, "Buy", summon});
    };
    if (type == RuneOpenType::Key) {
        HasKeysFor(row) ? pay("Key", row.itemChange) : PopUpUtils::ShowNotifyError();
    } else if (type == RuneOpenType::Gem) {
        const auto source =
            isOnce ? AnalyticsConstants::RUNE_SUMMON_ONE : AnalyticsConstants::RUNE_SUMMON_MULTI;
        if (user.MoneyData.CheckCanBuyItem(row.SummonSpent(), true, {}, source))
            pay("Gem", row.SummonSpent());
    } else if (type == RuneOpenType::Free && user.ShopData.CheckCanFreeOpenRune()) {
        Rests::BeginForClicked();  // the next one costs a key
        user.ShopData.BeginFreeChestWait(TimeManager::Instance().NowInSeconds() + ShopData::kFreeRuneSeconds);
        Summon(kind, std::nullopt);
    }
}

void ContentRune::DrawAgainForVideo() {
    if (HasRoomFor(1)) SummonAfterVideo(AdsPlacementType::OPEN_RUNE, RuneItemType::OpenOnce);
}

bool ContentRune::CanDrawAgain() const {
    constexpr AdsPlacementType kOne = AdsPlacementType::RETRY_RUNE_SUMMON_1,
                               kMany = AdsPlacementType::RETRY_RUNE_SUMMON_10;
    const AdsData& videos = BaseUser::Instance().AdsData;
    return isJustBought && videos.AdsLeft(kOne) > videos.WatchedToday(kMany) &&
           videos.AdsLeft(kMany) > videos.WatchedToday(kOne);
}

void ContentRune::SetActiveClaimPopupOptions(bool active) {
    claimOptions->SetActive(active);
    retryButton->Object().SetActive(CanDrawAgain());
}

void ContentRune::DrawAgain() {
    // The record may have handed them over meanwhile: then there is nothing to trade.
    if (BaseUser::Instance().ShopData.waitingRunes.empty()) return ClaimRune();
    SummonAfterVideo(isMulti ? AdsPlacementType::RETRY_RUNE_SUMMON_10 : AdsPlacementType::RETRY_RUNE_SUMMON_1,
                     isMulti ? RuneItemType::OpenMulti : RuneItemType::OpenOnce);
}

void ContentRune::SummonAfterVideo(AdsPlacementType placement, RuneItemType kind) {
    auto summon = [this, kind](bool isWatched) {
        if (isWatched) Summon(kind, std::nullopt);
    };
    AdsManager::Instance().ShowRewardAds(placement, {this, "SummonAfterVideo", summon});
}

void ContentRune::Summon(RuneItemType kind, std::optional<BaseItem> price) {
    const int quantity = SummonRow(kind).quantity;
    isMulti = kind == RuneItemType::OpenMulti;
    isOpenRuneFree = !isMulti && !price;
    isJustBought = price.has_value();
    std::vector<RuneItem> runes;
    {
        // Each kind has its own luck, or somebody who knows it would draw a bad eleven away with single ones.
        Accessory& accessories = BaseUser::Instance().Accessories;
        accessories.QueueSave();
        const OwnLuck luck = isMulti ? OwnLuck("chests", ++accessories.largeChestsOpened)
                                     : OwnLuck("chest", ++accessories.chestsOpened);
        runes = RuneUtils::SummonRune(quantity);
    }
    if (isMulti) runes.at(0).star = kCertainStars - 1;

    ShopData& shop = BaseUser::Instance().ShopData;
    shop.waitingRunes = runes;
    if (price)
        RewardUtils::TakePrice({price->id, std::abs(price->quantity), price->type}, true,
                               AnalyticsConstants::rune_summon);
    shop.QueueSave();
    BaseUser::AskForBackup("[Rune] Back up when open rune chest");
    EventManager::RunesSummoned(runes, quantity);

    ShowChest(runes);
    NotificationCenter::DefaultCenter().PostNotificationBadge(BadgeType::ReceiveKeyOpenRune,
                                                              shop.CheckCanFreeOpenRune());
}

void ContentRune::ShowChest(const std::vector<RuneItem>& runes) {
    const float seconds = isMulti ? 3.433f : 2.667f;
    for (const auto& button : {claimButton, retryButton})
        button->SetButtonName(isMulti ? "video_claim_tenrune" : "video_claim_onerune");
    SoundManager::Instance().PlaySound(audioOpen);
    ReloadData();
    SetActiveClaimPopupOptions(false);
    veil->Show(seconds);
    veil->OnClick = {this, &ContentRune::Spin};
    chest->Open(runes, seconds);
    Start(IEAllowTouchAfter(seconds, false));
}

void ContentRune::Spin() {
    const float seconds = isMulti ? 1.667f : 1.333f;
    SoundManager::Instance().PlaySound(isMulti ? audioSpinMulti : audioSpinOnce);
    veil->SetCanClick(false);
    veil->OnClick = {this, &ContentRune::ClaimRune};
    chest->Spin(seconds);
    Start(IEAllowTouchAfter(seconds, true));
}

Routine ContentRune::IEAllowTouchAfter(float seconds, bool showsOptions) {
    SSSceneManager::Instance().ShowLoading(0, seconds, false);
    co_await Seconds(seconds);
    veil->SetCanClick();
    SetActiveClaimPopupOptions(showsOptions);
    using namespace AnyTutorialConstants;
    if (showsOptions)
        TutorialManager::Instance().LeadOn(FOCUS_OPEN_CARD, FOCUS_CONFIRM_BUTTON);
    else
        TutorialManager::Instance().LeadOn(FOCUS_GACHA_10, FOCUS_OPEN_CARD);
}

void ContentRune::ClaimRune() {
    GrantPending();
    veil->Hide();
    PutAwayChest();
    RatingService::Instance().Ask(RatingType::SUMMON_RUNE_6_STAR);
}

void ContentRune::Leave() {
    if (!veil->isOpen) return;
    GrantPending();
    veil->Init();
    PutAwayChest();
}

void ContentRune::GrantPending() {
    BaseUser& user = BaseUser::Instance();
    const auto source =
        isOpenRuneFree ? AnalyticsConstants::rune_summon_ads : AnalyticsConstants::rune_summon;
    for (const RuneItem& rune : std::exchange(user.ShopData.waitingRunes, {}))
        RewardUtils::AddData(rune, false, source, std::to_string(rune.id));
    isOpenRuneFree = false;
    user.ShopData.QueueSave();
    user.Accessories.QueueSave();
    BaseUser::AskForBackup("[Rune] Back up when claim rune chest");
}

void ContentRune::PutAwayChest() {
    StopAll();
    chest->Object().SetActive(false);
    SetActiveClaimPopupOptions(false);
}
