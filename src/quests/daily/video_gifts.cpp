/*
 * Runs the popup in which the day's gifts are taken in order, and describes its door and badge on
 * the world map. LoadUI fills the items from the gift table and the number of videos left. A click
 * on an item goes back to the scene, which shows a video or, on the free button, skips it; both
 * ways meet in HandleRewardVideo. There the gift is noted as earned and the day's counter goes
 * down, then GrantEarnedGift hands it out and calls LoadUI again. A gift that is noted but not yet
 * handed out is served before a new video.
 */
#include "quests/daily/video_gifts.h"

#include "data/game_limits.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/player_view.h"
#include "data/records/gift_tables.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/time/timer_service.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/reward_item_ui.h"
#include "home/daily_badges.h"
#include "home/rating.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"
#include "services/game_analytics.h"

REGISTER_COMPONENT(RewardVideoItemUI);
REGISTER_COMPONENT(RewardVideoScene);

static DailyAds& VideosToday() { return BaseUser::Instance().Daily.Ads; }
static AdsRewardVideoData& EarnedGift() { return BaseUser::Instance().AdsData.rewardVideo; }
// Gives 1 or 0, as the || makes a bool of it: the badge tells that something waits, not how many
// gifts. An earned gift that is not handed out yet counts even when the day has no videos left.
static int CountVideoGifts() {
    return EarnedGift().HasEarnedGift() ||
           DailyBadges::ShowsAfterFirstDay("VideosButton", VideosToday().CanReward());
}

static const FeatureRow<WorldMapDoor> kVideoGiftDoor{{
    .place = DoorPlace::Folded,
    .order = 2,
    .button = "VideosButton",
    .icon = "UI/video",
    .text = "worldmap/videos",
    .badge = BadgeType::AdsRewardVideo,
    .scene = SceneNameConstants::REWARD_VIDEO,
    .isPopup = true,
    .onClosed = [](WorldMapScene& map) { map.RefreshSigns(); },  // videos also count for quests
}};
// Uses the badge type that the door above names, so change both together.
static const FeatureRow<WorldMapBadge> kVideoGiftBadge{
    {.order = 7, .type = BadgeType::AdsRewardVideo, .count = CountVideoGifts}};

// ---- a gift ----

void RewardVideoItemUI::Describe(Type<RewardVideoItemUI>& t) {
    t.Base<Component>();
    t.Field("detailsLb", &RewardVideoItemUI::detailsLb);
    t.Field("watchText", &RewardVideoItemUI::watchText);
    t.Field("freeText", &RewardVideoItemUI::freeText);
    t.Field("rewardBtn", &RewardVideoItemUI::rewardBtn);
    t.Field("claimFreeBtn", &RewardVideoItemUI::claimFreeBtn);
    t.Field("giftsUI", &RewardVideoItemUI::giftsUI);
    t.Field("claimGo", &RewardVideoItemUI::claimGo);
    t.Field("waitGo", &RewardVideoItemUI::waitGo);
    t.Field("nextGo", &RewardVideoItemUI::nextGo);
    t.Action("OnClickWatch", &RewardVideoItemUI::OnClickBtn);
    t.Action("OnClickFreeBtn", &RewardVideoItemUI::OnClickFreeBtn);
}

void RewardVideoItemUI::OnEnable() {
    // Ticks from the start, even before SetData. Until an item is claimable for a non-member,
    // canUpdate is false and the ticks change nothing.
    TimerService::Instance().InvokeRepeating(this, &RewardVideoItemUI::UpdateWait, 0, 1);
}
void RewardVideoItemUI::OnDisable() { TimerService::Instance().CancelInvoke(this); }

void RewardVideoItemUI::SetData(int index, int videosLeft, const std::vector<GiftItem>& gifts,
                                Callback<int> click, Action clickFree) {
    // The callbacks are stored before the check for gifts, so a click has something to call even
    // if the rest of the item stays as it was.
    itemIndex = index;
    onClick = std::move(click);
    onClickFree = std::move(clickFree);
    if (gifts.empty()) return;
    detailsLb->SetText(
        LocalizeUtils::GetText(std::string(LocalizeKey::SOCIAL_SHARE) + std::to_string(index + 1)));
    // Slots beyond the gifts are hidden: with 3 slots and 1 gift, slots 1 and 2 go. Gifts beyond
    // the slots are not shown.
    for (size_t i = 0; i < giftsUI.size(); ++i) {
        giftsUI[i]->SetActive(i < gifts.size());
        if (i < gifts.size()) giftsUI[i]->SetData(gifts[i]);
    }
    // The number taken is also the index of the next gift. With a maximum of 3 and 2 left, 1 is
    // taken: item 0 is claimed, item 1 can be claimed and item 2 has to wait.
    const int taken = ConfigStatics::REWARD_VIDEO_MAX_VIEW - videosLeft;
    SetStateBtn(index == taken, index < taken);
}

// Both flags false means a gift whose turn has not come. Members see the free button in each
// state; others see either claimGo or waitGo.
void RewardVideoItemUI::SetStateBtn(bool isClaimable, bool isClaimed) {
    const bool isMember = PlayerView::Current().HasMembership();
    nextGo->SetActive(isClaimable);
    claimFreeBtn->Object().SetActive(isMember);
    claimGo->SetActive(!isMember && !isClaimed);
    waitGo->SetActive(!isMember && isClaimed);
    freeText->SetText(LocalizeUtils::GetText(isClaimed ? LocalizeKey::CLAIMED : LocalizeKey::CLAIM));
    watchText->SetText(LocalizeUtils::GetText(LocalizeKey::WATCH_VIDEO_ADS));
    // A claimed gift can't be pressed. One whose turn has not come can, but carries the reason why
    // it gives nothing yet.
    for (const Ref<Button>& button : {claimFreeBtn, rewardBtn}) {
        button->isInteractable = !isClaimed;
        ButtonLook::Of(*button).whyNot =
            isClaimable || isClaimed ? "" : LocalizeUtils::GetText(LocalizeKey::need_get_first);
    }
    // Must be set before UpdateWait, which returns at once without it and would leave the new
    // state without its countdown until the next tick.
    canUpdate = isClaimable && !isMember;
    UpdateWait();
}

void RewardVideoItemUI::UpdateWait() {
    if (!canUpdate) return;
    const AdsManager& ads = AdsManager::Instance();
    // Seconds until the next video may be shown. With an interval of 30 and 12 seconds since the
    // last video, 18 are left; the cast drops fractions. Once the rest is below 0 the label
    // invites to watch again, and the button takes its reason from the ads service.
    const double rest = AdsManager::VIEW_ADS_INTERVAL - ads.SecondsSinceVideo();
    if (rest >= 0) return watchText->SetText(TimeManager::TimeLeft(static_cast<int64_t>(rest)));
    watchText->SetText(LocalizeUtils::GetText(LocalizeKey::WATCH_VIDEO_ADS));
    ButtonLook::Of(*rewardBtn).whyNot = ads.WhyNoVideo(AdsPlacementType::DAILY_GIFT);
}

// ---- the popup ----

void RewardVideoScene::Describe(Type<RewardVideoScene>& t) {
    t.Base<SSController>();
    t.Field("timeRemainUI", &RewardVideoScene::timeRemainUI);
    t.Field("ItemsUI", &RewardVideoScene::ItemsUI);
    t.Action("LoadUI", &RewardVideoScene::LoadUI);
}

// None when the table has no gift for that kind of video.
static const RewardVideoData* GiftOfVideo(RewardVideoType kind) {
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::AdsRewardVideo>();
    const auto place = static_cast<size_t>(kind);
    // The loader leaves blank rows for kinds without a gift, so being inside the table is not
    // enough: the row must also carry the kind itself and hold gifts. A negative kind becomes a
    // huge size_t and fails the size check.
    const bool isThere = kind != RewardVideoType::None && place < rows.size() &&
                         rows[place]->rewardId() == kind && !rows[place]->GetGifts().empty();
    return isThere ? rows[place] : nullptr;
}

static RewardVideoType KindOfVideoGift(int index) {
    // Relies on the kinds of these gifts following each other in the enum: index 2 is
    // WorldMapReward0 + 2.
    return static_cast<RewardVideoType>(static_cast<int>(RewardVideoType::WorldMapReward0) + index);
}

void RewardVideoScene::LoadUI() {
    // An item whose kind has no gift in the table is skipped and keeps what it showed.
    for (int i = 0; i < static_cast<int>(ItemsUI.size()); ++i)
        if (const RewardVideoData* row = GiftOfVideo(KindOfVideoGift(i)))
            ItemsUI[static_cast<size_t>(i)]->SetData(i, VideosToday().rewardVideosLeft, row->GetGifts(),
                                                     {this, &RewardVideoScene::HandleOnClick},
                                                     {this, &RewardVideoScene::HandleFreeOnClick});
    const TimeManager& clock = TimeManager::Instance();
    // LoadUI runs again after each gift, so a countdown from the last run is stopped before the
    // text may be replaced.
    timeRemainUI->StopUpdateTimeRemain();
    // A member with gifts left needs neither a video nor the server's clock, so without a synced
    // clock the line is hidden for him instead of telling of a missing network.
    const bool needsNothing = PlayerView::Current().HasMembership() && VideosToday().CanReward();
    timeRemainUI->Object().SetActive(clock.IsSyncedTimeWithServer || !needsNothing);
    if (!clock.IsSyncedTimeWithServer)  // nobody knows when there are new ones
        return timeRemainUI->SetText(LocalizeUtils::GetText(
            GlobalFunction::IsConnected() ? "default/no_answer" : "default/needs_network"));
    timeRemainUI->ComesIn(LocalizeKey::REFRESH_IN, clock.EndTimeOfDaySeconds() - clock.SeasonNowInSeconds());
}

void RewardVideoScene::HandleOnClick(int index) {
    if (EarnedGift().HasEarnedGift()) return GrantEarnedGift();
    // The item's index goes along with the video but does not choose the gift: HandleRewardVideo
    // works that out from the counter.
    if (VideosToday().CanReward())
        TimeManager::Instance().ExecuteIfSyncedTime({this, "video", [this, index] { ShowVideo(index); }});
}

void RewardVideoScene::HandleFreeOnClick() {
    if (EarnedGift().HasEarnedGift()) return GrantEarnedGift();
    // Counts as a watched video. SetStateBtn shows this button to members alone.
    HandleRewardVideo(true);
}

void RewardVideoScene::ShowVideo(int index) {
    AdsManager& ads = AdsManager::Instance();
    if (ads.RequireRest())
        ads.ShowRewardAds(AdsPlacementType::DAILY_GIFT, {this, &RewardVideoScene::HandleRewardVideo}, index);
}

void RewardVideoScene::HandleRewardVideo(bool isWatched) {
    DailyAds& today = VideosToday();
    // Asks CanReward again, because the day's state may have changed while the video ran.
    if (!isWatched || !today.CanReward()) return;
    // Worked out before SpendRewardVideos, or it would name the following gift. With a maximum of
    // 3 and 2 left it is WorldMapReward0 + 1. The max keeps a counter above the maximum from
    // giving a kind before the first.
    const int kind = static_cast<int>(
        KindOfVideoGift(std::max(ConfigStatics::REWARD_VIDEO_MAX_VIEW - today.rewardVideosLeft, 0)));
    GameAnalytics::LogEvent(std::string(AnalyticsConstants::ANALYTICS_EVENT_REWARD_VIDEO) +
                            std::to_string(kind));
    EarnedGift().NoteEarnedGift(true, kind);
    today.SpendRewardVideos(1);
    today.QueueSave();
    // Nobody has shown a member a video, but his quests count one.
    if (PlayerView::Current().HasMembership()) EventManager::OnVideoFinished();
    GrantEarnedGift();
}

void RewardVideoScene::GrantEarnedGift() {
    // The kind is read first, since the next line overwrites it with -1. The note is cleared
    // before the table is asked, so a kind without a row is logged once and does not hold up later
    // clicks.
    const RewardVideoType kind = EarnedGift().ReceiveType();
    EarnedGift().NoteEarnedGift(false, -1);
    BaseUser::Instance().AdsData.QueueSave();
    const RewardVideoData* row = GiftOfVideo(kind);
    if (!row) return Log::Error("[Ads] Receive type error: " + ToText(kind));
    RewardUtils::GiveGifts(row->GetGifts(), true, AnalyticsConstants::video_reward,
                           std::to_string(static_cast<int>(kind)));
    // The counter has already gone down, so this marks the gift as claimed and opens the next one.
    LoadUI();
    RatingService::Instance().SetShowPopupRewardVideo(true);
    PostEvent(this, EventID::RewardVideo, kind);
    HudTextManager::Instance().ShowGifts(row->GetGifts());
}
