/*
 * Rewards the player for visiting the game's social pages and chat, and puts both popups on the
 * world map with their badges. Like, join and chat open something outside the game; the visit is
 * first only noted in the player's record. GiveEarnedGifts pays later, when the app comes back or
 * the loading screen calls it. As it can be called without a new visit, it decides from the record
 * alone and marks a gift as received before paying it. Then it asks for the map's badges to be
 * reloaded.
 */
#include "home/social_scenes.h"

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/names/scene_names.h"
#include "data/records/social.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/core/app.h"
#include "engine/storage/preferences.h"
#include "framework/device/social_links.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/timer_service.h"
#include "framework/widgets/earning_card.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/reward_item_ui.h"
#include "home/daily_badges.h"
#include "home/popup_director.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"
#include "services/social_manager.h"

REGISTER_COMPONENT(FBGiftItemUI);
REGISTER_COMPONENT(FBItemUI);
REGISTER_COMPONENT(FacebookScene);
REGISTER_COMPONENT(CommunityScene);

namespace {

// Where the player stands with one action. Liking and joining count for good, the others by the day.
struct SocialAction {
    // The references point into the player's records, so a change made through a SocialAction,
    // even a const one, changes the record itself.
    int& count;
    bool& isReceived;
    StoredRecord& record;
    bool isDaily;
    const FBItemData* row;

    static SocialAction Of(FBType type) {
        BaseUser& user = BaseUser::Instance();
        FacebookData& pages = user.SocialData.facebook;
        DailyFacebook& today = user.Daily.Facebook;
        const FBItemData* row = BaseData::Instance().GetTableRow<TableKind::Facebook>(static_cast<int>(type));
        if (type == FBType::LIKE) return {pages.like, pages.received_like, user.SocialData, false, row};
        if (type == FBType::JOIN) return {pages.join, pages.received_join, user.SocialData, false, row};
        if (type == FBType::INVITE) return {today.invite, today.received_invite, user.Daily, true, row};
        return {today.share, today.received_share, user.Daily, true, row};
    }
    // Without a row nothing can be earned: the maximum is 0, so UnclaimedGifts returns 0 for every
    // count before it would use the row.
    int Maximum() const { return row ? row->quantity : 0; }
    // What waits for him.
    int UnclaimedGifts() const {
        // Actions are counted from 1, gifts from 0. With a maximum of 3, a second action not yet
        // paid gives gift 1; a count of 0 or 4, or a gift already received, gives 0.
        return count < 1 || count > Maximum() || isReceived ? 0 : row->GetQuantityGift(count - 1, isDaily);
    }
};

int CountSocialGifts() {
    auto most = [](FBType type) { return SocialAction::Of(type).Maximum(); };
    // All four are plain numbers, so the compiler would not notice a changed order: share, invite,
    // like, join.
    return BaseUser::Instance().GetCountNotifyFacebook(most(FBType::SHARE), most(FBType::INVITE),
                                                       most(FBType::LIKE), most(FBType::JOIN));
}

// Both the label in OnSet and the gift itself use it, so what is promised is what is paid.
constexpr int kChatGift = 500;  // rubies

}  // namespace

// ---- on the world map ----

static const FeatureRow<WorldMapDoor> kSocialDoor{{
    .place = DoorPlace::Folded,
    .order = 6,
    .button = "SocialButton",
    .icon = "UI/social",
    .text = "worldmap/social",
    .badge = BadgeType::Facebook,
    .scene = SceneNameConstants::FACEBOOK,
    .isPopup = true,
}};
static const FeatureRow<WorldMapBadge> kSocialBadge{
    {.order = 4, .type = BadgeType::Facebook, .count = CountSocialGifts}};

static const FeatureRow<WorldMapDoor> kCommunityDoor{{
    .place = DoorPlace::Folded,
    .order = 7,
    .button = "LinksButton",
    .icon = "UI/links",
    .text = "worldmap/links",
    .badge = BadgeType::Community,
    .scene = SceneNameConstants::COMMUNITY,
    .isPopup = true,
}};
static const FeatureRow<WorldMapBadge> kCommunityBadge{{
    .order = 16,
    .type = BadgeType::Community,
    .count =
        [] {
            return DailyBadges::ShowsAfterFirstDay("LinksButton",
                                                   !BaseUser::Instance().MoneyData.isClaimedRewardDiscord);
        },
}};
static const FeatureRow<WorldMapPopup> kCommunityOnce{{
    .order = 20,
    .kind = PopupKind::Notice,
    .name = SceneNameConstants::COMMUNITY,
    .isDue =
        [](WorldMapScene&) {
            return Preferences::Instance().GetInt(PlayerPrefsConstants::show_community) == 0 &&
                   !PopupDirector::IsFirstDay();
        },
    .open =
        [](WorldMapScene&) {
            // Marked before the popup opens, so isDue is false from then on, whatever the player
            // does in it.
            Preferences::Instance().SetInt(PlayerPrefsConstants::show_community, 1);
            SSSceneManager::Instance().PopUp(SceneNameConstants::COMMUNITY);
        },
}};

// ---- leaving and coming back ----

void VisitScene::OnEnable() { App::backgroundChanged += {this, &VisitScene::OnBackgroundChanged}; }
// Has to undo exactly what OnEnable added; otherwise App would go on calling a scene that is
// disabled.
void VisitScene::OnDisable() { App::backgroundChanged -= {this, &VisitScene::OnBackgroundChanged}; }

void VisitScene::WaitForReturn() {
    SSSceneManager::Instance().ShowLoading(0, 1, true, {this, &VisitScene::GiveEarnedGifts});
}

// Called on leaving and on coming back, and the loading screen is hidden in both cases. A return
// looks for gifts even if no visit came before it, so GiveEarnedGifts must cope with having
// nothing to give.
void VisitScene::OnBackgroundChanged(bool isAway) {
    SSSceneManager::Instance().HideLoading();
    if (!isAway) TimerService::Instance().Invoke(this, &VisitScene::GiveEarnedGifts, 0.2f);
}

// ---- the page and the group ----

void FBGiftItemUI::Describe(Type<FBGiftItemUI>& t) {
    t.Base<Component>();
    t.Field("lbQuantity", &FBGiftItemUI::lbQuantity);
    t.Field("lbName", &FBGiftItemUI::lbName);
    t.Field("image", &FBGiftItemUI::image);
    t.Field("colorText", &FBGiftItemUI::colorText);
}

// The tile on which that number stands also tells what the gift is good for.
static void ShowGift(const Label& number, const BaseItem& gift) {
    number.Object().GetInParents<RewardItemUI>()->SetData(gift);
}

void FBGiftItemUI::SetData(const BaseItem& gift, std::string_view nameKey, bool isReceived) {
    constexpr Color kGrey{0.5f, 0.5f, 0.5f, 1};
    ShowGift(*lbQuantity, gift);
    lbName->SetText(LocalizeUtils::GetText(nameKey));
    // Both cases set a colour, so a tile that is filled again does not stay grey.
    image->color = isReceived ? kGrey : Color{1, 1, 1, 1};
    lbQuantity->color = isReceived ? kGrey : colorText;
}

void FBItemUI::Describe(Type<FBItemUI>& t) {
    t.Base<Component>();
    t.Field("lbQuantity", &FBItemUI::lbQuantity);
    t.Field("lbCount", &FBItemUI::lbCount);
    t.Field("receiveGo", &FBItemUI::receiveGo);
    t.Field("Gifts", &FBItemUI::Gifts);
}

void FBItemUI::SetData(FBType type) {
    const SocialAction action = SocialAction::Of(type);
    Object().SetActive(action.row != nullptr);
    if (!action.row) return;
    // A count above the maximum is shown as the maximum: 5 of 3 reads 3 / 3.
    const int done = std::min(action.count, action.Maximum());
    if (lbCount) lbCount->SetText(Wording::Number(done) + " / " + Wording::Number(action.Maximum()));
    const ItemType kind = action.row->type;
    // The count serves as the index of the next gift: after 2 actions it is gift 2, counted from
    // 0, while UnclaimedGifts takes count - 1, the one just earned.
    if (lbQuantity) ShowGift(*lbQuantity, {0, action.row->GetQuantityGift(action.count, true), kind});
    receiveGo->SetActive(done == action.Maximum());
    Get<Image>()->sprite = EarningCardPicture(done == action.Maximum(), false);
    if (!action.isDaily) return;
    // The last gift for sharing comes again and again, so it is never grey.
    const int grey = std::min(action.count, static_cast<int>(action.row->Gifts.size()) - 1);
    // With 4 gifts and 2 shares, grey is min(2, 3) = 2, so tiles 0 and 1 are grey; after 9 shares
    // it is 3, and tile 3 keeps its colour. Invite tiles share one name and are never grey; share
    // tiles have keys numbered from 1.
    Fill<FBGiftItemUI>(*Gifts, action.row->Gifts, [&](FBGiftItemUI& cell, int quantity, int i) {
        if (type == FBType::INVITE)
            cell.SetData({0, quantity, kind}, LocalizeKey::SOCIAL_FRIEND, false);
        else
            cell.SetData({0, quantity, kind}, std::string(LocalizeKey::SOCIAL_SHARE) + std::to_string(i + 1),
                         i < grey);
    });
}

void FacebookScene::Describe(Type<FacebookScene>& t) {
    t.Base<VisitScene>();
    t.Field("Items", &FacebookScene::Items);
    t.Action("OnClickLike", &FacebookScene::OnClickLike);
    t.Action("OnClickJoin", &FacebookScene::OnClickJoin);
}

// The place in Items is the FBType, so the items have to stand in the order of that enum.
void FacebookScene::ShowRows() {
    for (size_t i = 0; i < Items.size(); ++i) Items[i]->SetData(static_cast<FBType>(i));
}

void FacebookScene::OnClickLike() {
    GameAnalytics::LogEvent(AnalyticsConstants::ANALYTICS_EVENT_FACEBOOK_CLICK_LIKE);
    SocialManager::Instance().Facebooks.OpenPageToLike({this, &FacebookScene::HandleResult});
}

void FacebookScene::OnClickJoin() {
    GameAnalytics::LogEvent(AnalyticsConstants::ANALYTICS_EVENT_FACEBOOK_CLICK_JOIN);
    SocialManager::Instance().Facebooks.OpenGroupToJoin({this, &FacebookScene::HandleResult});
}

void FacebookScene::HandleResult(FBType type, FacebookResultCode result) {
    if (result != FacebookResultCode::Success) return Popups::ShowNotifyError();
    Log::Info("Set Count Data: " + ToText(type));
    const SocialAction action = SocialAction::Of(type);
    ++action.count;
    // A new action makes the next gift claimable by clearing the flag, unless the maximum is
    // passed. With a maximum of 3, the third action leaves it false and can be paid; the fourth
    // sets it and earns nothing.
    action.isReceived = action.row && action.count > action.Maximum();
    action.record.QueueSave();
    WaitForReturn();
}

void FacebookScene::GiveEarnedGifts() {
    Log::Info("[Tournament] Check receive");
    std::vector<GiftItem> gifts;
    for (FBType type : {FBType::LIKE, FBType::JOIN, FBType::INVITE, FBType::SHARE}) {
        const SocialAction action = SocialAction::Of(type);
        if (action.UnclaimedGifts() < 1) continue;
        // The amount is taken before isReceived is set: the flag is a reference into the record,
        // and UnclaimedGifts would answer 0 afterwards.
        gifts.push_back(BaseItem(0, action.UnclaimedGifts(), action.row->type));
        Log::Info("Set Receive Data: " + ToText(type));
        action.isReceived = true;
        action.record.QueueSave();
    }
    // Comes before the early return, so the rows show a new count even when it earned no gift.
    ShowRows();
    if (gifts.empty()) return;
    RewardUtils::GiveGifts(gifts, true, AnalyticsConstants::FACEBOOK_RECEIVE);
    HudTextManager::Instance().ShowGifts(gifts);
    PostEvent(this, EventID::ReloadBadgeWorldMap);
}

// ---- the links ----

void CommunityScene::Describe(Type<CommunityScene>& t) {
    t.Base<VisitScene>();
    t.Field("rewardLb", &CommunityScene::rewardLb);
    t.Field("rewardAmount", &CommunityScene::rewardAmount);
    t.Action("OnClickPage", &CommunityScene::OnClickPage);
    t.Action("OnClickGroup", &CommunityScene::OnClickGroup);
    t.Action("OnClickChat", &CommunityScene::OnClickChat);
}

void CommunityScene::OnSet(const Data&) {
    rewardAmount->SetText("+" + Wording::Number(kChatGift));
    rewardLb->SetActive(!BaseUser::Instance().MoneyData.isClaimedRewardDiscord);
}

void CommunityScene::OnClickPage() { SocialUtils::OpenFacebookFanpage(); }
void CommunityScene::OnClickGroup() { SocialUtils::OpenFacebookGroup(); }
void CommunityScene::OnClickChat() { SocialUtils::OpenDiscordLink({this, &CommunityScene::GoToChat}); }

void CommunityScene::GoToChat() {
    Money& money = BaseUser::Instance().MoneyData;
    money.canClaimRewardDiscord = true;
    if (!money.isClaimedRewardDiscord) WaitForReturn();
}

void CommunityScene::GiveEarnedGifts() {
    Money& money = BaseUser::Instance().MoneyData;
    // A return to the app leads here also from the page or the group, which earn nothing in this
    // popup. So the chat must have been opened, and its gift not yet taken.
    if (!money.canClaimRewardDiscord || money.isClaimedRewardDiscord) return;
    // Set before paying, so that a second call after the same visit stops at the check above.
    money.isClaimedRewardDiscord = true;
    const GiftItem gift = BaseItem(0, kChatGift, ItemType::Ruby);
    RewardUtils::GiveGifts(gift, true, AnalyticsConstants::discord);
    HudTextManager::Instance().ShowGifts({gift});
    PostEvent(this, EventID::ReloadBadgeWorldMap);
    // OnSet hides it at later openings; this does it for the popup that is still open.
    rewardLb->SetActive(false);
}
