/*
 * Shows one way to get automatic skills and carries out its button: a video for tickets, a rent or
 * a purchase for good. What a card shows follows from its entry and from AutoSkillData, which the
 * cards share. A click leads through the ads or the shop to a callback, and after a success the
 * callback shows the gifts and calls NotifyChange. That reloads the card and tells the rest of the
 * game. The end of a rent takes the same way while the card is active.
 */
#include "shop/screen/auto_scroll_card.h"

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/push_keys.h"
#include "data/settings.h"
#include "data/text/localize_utils.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/buttons.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(AutoScrollUI);

// A reference into the player's progress: what is changed through it is changed in the record,
// which then needs QueueSave.
static AutoSkillData& AutoSkills() { return BaseUser::Instance().ProgressData.autoSkillData; }

std::vector<AutoScrollData> AutoScrollData::All() {
    // The one entry made here keeps its defaults, id 0 and no row, and so is the free one.
    std::vector<AutoScrollData> entries(1);
    for (const ShopItemData* row : BaseData::Instance().GetTableRows<TableKind::ShopAutoBundle>())
        entries.push_back({.id = static_cast<int>(entries.size()), .shopItemData = row});
    return entries;
}

void AutoScrollUI::Describe(Type<AutoScrollUI>& t) {
    t.Base<ShopItemUI>();
    t.Field("bgrImg", &AutoScrollUI::bgrImg);
    t.Field("txtLimit", &AutoScrollUI::txtLimit);
    t.Field("txtTimeRemainUi", &AutoScrollUI::txtTimeRemainUi);
    t.Field("frame", &AutoScrollUI::frame);
    t.Field("buyFreeGo", &AutoScrollUI::buyFreeGo);
    t.Field("purchaseGo", &AutoScrollUI::purchaseGo);
    t.Field("ownerGo", &AutoScrollUI::ownerGo);
    t.Field("spritesBgr", &AutoScrollUI::spritesBgr);
    t.Field("spritesIcon", &AutoScrollUI::spritesIcon);
    t.Action("WatchAdsClick", &AutoScrollUI::WatchAdsClick);
    t.Action("BuyAutoSkill", &AutoScrollUI::BuyAutoSkill);
    t.Action("InfoClick", &AutoScrollUI::InfoClick);
}

void AutoScrollUI::SetData(const AutoScrollData& entry) {
    // ReloadData takes the id from this copy, so it is set before the base class gets the row.
    _autoScrollData = entry;
    ShopItemUI::SetData(entry.shopItemData);
}

void AutoScrollUI::ReloadData() {
    const AutoScrollData& entry = _autoScrollData;
    const AutoSkillData& skills = AutoSkills();
    // Entries after kForGood borrow the pictures of the free one, so more rows in the table do not
    // run past the sprite lists.
    const auto look = static_cast<size_t>(entry.id <= AutoScrollData::kForGood ? entry.id : 0);
    lbName->SetText(
        LocalizeUtils::GetText(std::string(LocalizeKey::SHOP_AUTO_SCROLL_NAME) + std::to_string(entry.id)));
    bgrImg->sprite = spritesBgr.at(look);
    img->sprite = spritesIcon.at(look);

    // Three states: nothing, a rent, or unlocked for good. During a rent the free card shows the
    // owner's mark, the rent card its countdown and the last card its purchase button.
    const bool hasNone = !skills.IsAvailable(), isRented = !hasNone && !skills.isUnlocked;
    const bool isFree = entry.id == AutoScrollData::kFree;
    const bool showsVideos = hasNone && isFree, showsRent = isRented && entry.id == AutoScrollData::kRent;
    ownerGo->SetActive(skills.isUnlocked || (isRented && isFree));
    buyFreeGo->SetActive(showsVideos);
    // With nothing owned, both paid cards can be bought. During a rent just the one for good can,
    // so a rent is not bought on top of another.
    purchaseGo->SetActive(hasNone ? !isFree : isRented && entry.id == AutoScrollData::kForGood);
    frame->SetActive(showsVideos);
    txtLimit->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::daily_bundle_limit, {skills.videosLeft}));
    txtTimeRemainUi->Object().SetActive(showsRent);
    // ReloadData runs again and again on the same card, so an earlier countdown is stopped before
    // a new one may start.
    txtTimeRemainUi->StopUpdateTimeRemain();
    if (showsRent) txtTimeRemainUi->EndsIn(skills.TimeRemainAuto(), {this, &AutoScrollUI::EndRent});
    bonusVipPoint->SetActive(purchaseGo->IsSelfActive());
    // Without a row there are neither points nor a price to read.
    if (!data) return;
    bonusVipPoint->SetData(data->vipPoint);
    lbPrice->SetText(IAPManager::Instance().GetPrice(*data));
}

void AutoScrollUI::Frame() {
    if (!buyFreeGo->IsActive()) return;
    // A reference to the button's own text: writing it changes the button, and empty means that
    // nothing stands in the way.
    std::string& whyNot = ButtonLook::Of(*buyFreeGo).whyNot;
    // The day's limit comes first, then the time, and the video is asked about last, when the
    // others have no objection.
    whyNot = AutoSkills().videosLeft > 0 ? TimeManager::Instance().WhyNoTime()
                                         : LocalizeUtils::GetText(LocalizeKey::MAX_ADS_PER_DAY);
    if (whyNot.empty()) whyNot = AdsManager::Instance().WhyNoVideo(AdsPlacementType::AutoScroll);
}

void AutoScrollUI::WatchAdsClick() {
    TimeManager::Instance().ExecuteIfSyncedTime({this, &AutoScrollUI::ShowVideo});
}

void AutoScrollUI::ShowVideo() {
    // Asked again, because the call comes through ExecuteIfSyncedTime and not straight from the
    // click.
    if (AutoSkills().videosLeft < 1) return;
    AdsManager& ads = AdsManager::Instance();
    if (ads.RequireRest()) ads.ShowRewardAds(AdsPlacementType::AutoScroll, {this, &AutoScrollUI::OnVideo});
}

void AutoScrollUI::OnVideo(bool isWatched) {
    // A video that was not watched to its end costs none of the day's videos and gives nothing.
    if (!isWatched) return;
    AutoSkills().SpendVideo();
    BaseUser::Instance().ProgressData.QueueSave();
    const GiftItem scrolls(0, Settings<AutoSkillSettings>().scrollPerWatchAds, ItemType::AutoTicket);
    RewardUtils::GiveGifts(scrolls, true, AnalyticsConstants::auto_scroll_exchange_ads);
    Popups::ShowGiftPopup(scrolls);
    NotifyChange();
}

// Needs a row, which the free card lacks; its purchase button stays hidden in ReloadData.
void AutoScrollUI::BuyAutoSkill() { ShopService::Buy(*data, {this, &AutoScrollUI::OnBought}); }

// The purchase itself has begun the rent or given the skills.
void AutoScrollUI::OnBought(bool isBought, const std::vector<GiftItem>& gifts) {
    // A purchase that did not happen leaves the card as it was.
    if (!isBought) return;
    Popups::ShowGiftPopup(gifts);
    BaseUser::AskForBackup("[Auto Skill] Auto save when buy auto scroll " + lbName->Text());
    NotifyChange();
}

// Whoever looks at another page of the shop stays there.
void AutoScrollUI::EndRent() { IsActive() ? NotifyChange() : ReloadData(); }

void AutoScrollUI::NotifyChange() {
    // The card itself comes first, then the badge and the other listeners, who all read the
    // record. So change AutoSkillData before calling this.
    ReloadData();
    NotificationCenter::DefaultCenter().PostNotificationBadge(BadgeType::AutoSkill, AutoSkills().HasVideo());
    RequestReload(SubTabAutoSkill::AutoScroll);
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
}

void AutoScrollUI::InfoClick() {
    Popups::OpenPopupInfoItem({0, 0, ItemType::AutoTicket}, nullptr,
                              LocalizeUtils::GetText(LocalizeKey::SHOP_AUTO_SCROLL_DESC));
}
