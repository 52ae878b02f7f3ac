/*
 * Turns the number of medals a newcomer holds into gifts, and shows this on a bar. A milestone is
 * just a place in the settings' list; whether it is reached comes from the medals each time, while
 * what is claimed or taken stands in the record of RookieDays. The bar lays out the milestones and
 * hands each the shared offer popup, which a tap opens for that place. The popup claims through
 * RookieMilestone, then reports by its events closed and saleBegun. The views keep no state of
 * their own about claims, so they must be filled again after each change.
 */
#include "events/rookie/rookie_milestones.h"

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "engine/core/format.h"
#include "events/rookie/rookie_days.h"
#include "events/sales/sale_bundle.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "rewards/gifts.h"
#include "rewards/hud_text.h"
#include "rewards/reward_picker.h"
#include "rewards/reward_utils.h"
#include "shop/offers/gift_row.h"

REGISTER_COMPONENT(RushOfferUI);
REGISTER_COMPONENT(RookieMilestoneUI);
REGISTER_COMPONENT(RookieMilestoneBar);

static const BonusRewardRookieRushEvent& RookieBonus(int index) {
    return Settings<RookieMilestones>().BonusReward(index);
}
// The gift as the settings have it, whatever he already owns. RookieMilestone::Gift adapts it to
// him, while the bar shows it unchanged.
static BaseItem RookieGift(int index) {
    const BonusRewardRookieRushEvent& bonus = RookieBonus(index);
    return {bonus.ID, bonus.Quantity, bonus.ItemType};
}
static int RookieMedals() { return BaseUser::Instance().MoneyData.RookieMedal(); }

std::vector<RookieMilestone> RookieMilestone::All() {
    std::vector<RookieMilestone> all;
    for (int index = 0; index < std::ssize(Settings<RookieMilestones>().rewards); ++index)
        all.push_back({index});
    return all;
}

// Holding exactly the medals asked for is enough: with 50 asked, 49 is short and 50 reaches it.
bool RookieMilestone::IsReached() const { return RookieMedals() >= RookieBonus(index).ValueTriggerCondition; }
bool RookieMilestone::IsWaiting() const {
    return IsReached() && !RookieDays::Record().IsMilestoneClaimed(index);
}

// Who has the hero already gets what she costs; more would make it a bargain to buy her first.
BaseItem RookieMilestone::Gift() const {
    // A claimed milestone shows its settings' gift again. Without this, a hero won here would
    // count as owned straight after the claim, and the popup would show her price in her place.
    const BaseItem gift = RookieGift(index);
    if (RookieDays::Record().IsMilestoneClaimed(index)) return gift;
    const auto* row = gift.type == ItemType::Hero && RewardUtils::HasHero(gift.id)
                          ? BaseData::Instance().GetTableRow<TableKind::ShopUnlockHero>(gift.id)
                          : nullptr;
    // The row is null unless the gift is a hero he has and the shop has a row for her. Otherwise
    // the gift goes through WithoutOwned as a list of one, and at(0) throws if that list comes
    // back empty.
    return row ? row->PriceInGame() : BaseItem(WithoutOwned({gift}).at(0));
}

// Whoever had the hero already got something else, and needs no sale for her.
static bool BeginsSale(const std::vector<GiftItem>& gifts) {
    // Looks at what was really drawn, not at the settings, so a hero replaced by her price begins
    // no sale.
    return std::ranges::find(gifts, ItemType::Hero, &GiftItem::type) != gifts.end();
}

// Does not ask whether the milestone is waiting: the caller must check IsWaiting first, as
// RushOfferUI::OnClickBtnClaim does, or the gift is given again.
std::vector<GiftItem> RookieMilestone::Claim() const {
    EventRookieRushData& record = RookieDays::Record();
    // Drawn before the claim is noted, because Gift answers differently afterwards: noted first,
    // an owned hero would come as herself and not as her price.
    const std::vector<GiftItem> gifts = RewardDraw::Draw(Gift());
    record.ClaimMilestone(index);
    RewardUtils::GiveGifts(gifts, true, AnalyticsConstants::EVENT_ROOKIE_RUSH_OFFER, std::to_string(index));
    // Saved with the claim: a game that ends over the gift must not cost him the sale.
    if (BeginsSale(gifts))
        record.OpenSaleFor(
            BaseData::Instance().GetTableRow<TableKind::RookieRushFlashSale>(0)->timeFlashSale);
    return gifts;
}

// ---- gift and offer ----

static std::vector<ItemType> ArraySkinIgnore() {
    using enum ItemType;
    return {ArrelySkinSwimSuit1, ArrelySkinSwimSuit2, DaenaSkinSwimSuit,
            ZivadoSkinSwimSuit,  VirenSkinSwimSuit,   ZanniaSkinSwimSuit,
            LydiaSkinKimono,     AzarishSkinNewYear,  AldrychSkinDragon};
}

// An offer can be bought once: IsOfferTaken becomes 0 or 1 purchases, held against a limit of 1.
// The rules read the record through functions, so they follow it as it changes. The sale is over
// from the moment no seconds are left.
static const SaleRules kRookieOfferRules{
    .isOver = [] { return RookieDays::Record().RookieSecondsLeft() <= 0; },
    .table = TableKind::RookieRushOffer,
    .purchases = [](int index) -> int { return RookieDays::Record().IsOfferTaken(index); },
    .limit = [](const EventOfferRow&) { return 1; },
    .skinsIgnored = ArraySkinIgnore};

static constexpr float kRushOfferSeconds = 0.35f;

void RushOfferUI::Describe(Type<RushOfferUI>& t) {
    t.Base<Component>();
    t.Field("_content", &RushOfferUI::_content);
    t.Field("_itemClaim", &RushOfferUI::_itemClaim);
    t.Field("_btnClaim", &RushOfferUI::_btnClaim);
    t.Field("offer", &RushOfferUI::offer);
    t.Field("_textProfit", &RushOfferUI::_textProfit);
    t.Field("closed", &RushOfferUI::closed);
    t.Field("saleBegun", &RushOfferUI::saleBegun);
    t.Action("OnClickBtnClaim", &RushOfferUI::OnClickBtnClaim);
    t.Action("OnClickBtnClose", &RushOfferUI::OnClickBtnClose);
}

// The place must be stored first, since both loads read it. It may be called while the popup is
// still shrinking from an earlier close; stopping that tween keeps its end from hiding what has
// just been opened.
void RushOfferUI::ShowPopup(int index) {
    _indexBonusItem = index;
    Object().SetActive(true);
    LoadDataRewardOffer();
    LoadDataRewardBonus();
    Tween::Stop(*_content);
    _content->SetScale({0, 0});
    Tween::Scale(*_content, {1, 1}, kRushOfferSeconds).SetEase(Ease::OutBack).RealTime();
}

void RushOfferUI::LoadDataRewardBonus() {
    _itemClaim->SetSaleBundleData(RookieMilestone{_indexBonusItem}.Gift());
    ShowClaimButton();
}

// Whatever is not waiting reads as claimed. This holds because the bar opens the popup only for
// milestones already reached, so an unreached one never gets here from there.
void RushOfferUI::ShowClaimButton() {
    const bool isWaiting = RookieMilestone{_indexBonusItem}.IsWaiting();
    _btnClaim->isInteractable = isWaiting;
    _btnClaim->Object().FindByName("label")->Get<Label>()->SetText(
        LocalizeUtils::GetText(isWaiting ? LocalizeKey::CLAIM : LocalizeKey::CLAIMED));
}

// Offers are matched to milestones by place, and there may be fewer of them. With 5 rows, places 0
// to 4 have an offer, and place 5 shows the gift alone in a narrower popup.
void RushOfferUI::LoadDataRewardOffer() {
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::RookieRushOffer>();
    const bool isOffered = _indexBonusItem < std::ssize(rows);
    offer->Object().SetActive(isOffered);
    _content->SetSize({isOffered ? 660.0f : 440.0f, _content->Size().y});
    // With nothing to buy, the offer is noted as taken at once. GetStateItemBonus asks for both
    // gift and offer, so without this the milestone would stay at GetMore for good.
    if (!isOffered) return RookieDays::Record().NoteOfferTaken(_indexBonusItem);
    offer->SetData(kRookieOfferRules, _indexBonusItem);
    const float profit = rows[static_cast<size_t>(_indexBonusItem)]->profitValue;
    // The parent goes too, so that the badge around the text does not stay behind empty when there
    // is no profit to tell.
    _textProfit->Object().Parent()->SetActive(profit > 0);
    _textProfit->SetText(Wording::Percent(profit));
}

void RushOfferUI::OnClickBtnClaim() {
    const RookieMilestone milestone{_indexBonusItem};
    // A second tap finds the milestone claimed and gives nothing.
    if (!milestone.IsWaiting()) return;
    const std::vector<GiftItem> gifts = milestone.Claim();
    ShowClaimButton();
    // The popup stays open under the gift, and OpenFlashSale is handed on to close it and begin
    // the sale. Other gifts are shown on the HUD, and the popup closes at once.
    if (BeginsSale(gifts)) return Popups::ShowGiftPopup(gifts, {}, {this, &RushOfferUI::OpenFlashSale});
    HudTextManager::Instance().ShowGifts(gifts);
    OnClickBtnClose();  // the milestone still leads to its offer
}

void RushOfferUI::OpenFlashSale() {
    // Raises closed before saleBegun, so listeners to the first have run by the time the sale is
    // announced.
    OnClickBtnClose();
    saleBegun();
}

void RushOfferUI::OnClickBtnClose() {
    Tween::Stop(*_content);
    Tween::Scale(*_content, {0, 0}, kRushOfferSeconds)
        .SetEase(Ease::InBack)
        .RealTime()
        .OnEnd({this, &RushOfferUI::Hide});
    // Raised as the shrinking begins, not when it ends: listeners run while the object is still
    // active, and Hide follows 0.35 seconds later.
    closed();
}

void RushOfferUI::Hide() { Object().SetActive(false); }

// ---- a milestone ----

void RookieMilestoneUI::Describe(Type<RookieMilestoneUI>& t) {
    using Self = RookieMilestoneUI;
    t.Base<Component>();
    t.Field("_iconReward", &Self::_iconReward);
    t.Field("_textQuantityReward", &Self::_textQuantityReward);
    t.Field("_textValueTriggerCondition", &Self::_textValueTriggerCondition);
    t.Field("_panelGetMore", &Self::_panelGetMore);
    t.Field("_iconLock", &Self::_iconLock);
    t.Field("_halo", &Self::_halo);
    t.Field("dot", &Self::dot);
    t.Field("taken", &Self::taken);
    t.Field("frame", &Self::frame);
    t.Action("OnClickBtnItem", &Self::OnClickBtnItem);
}

// GetMore covers two cases: the gift still waits, or it is taken and the offer is not. Inactive
// needs both done, and Lock comes before either, whatever the record says.
StateItemBonusRewardRookieRush RookieMilestoneUI::GetStateItemBonus(int index) {
    using enum StateItemBonusRewardRookieRush;
    const EventRookieRushData& record = RookieDays::Record();
    if (!RookieMilestone{index}.IsReached()) return Lock;
    return record.IsMilestoneClaimed(index) && record.IsOfferTaken(index) ? Inactive : GetMore;
}

// Draws the settings' gift, so an owned hero still appears as herself here, while the popup shows
// what he gets for her.
void RookieMilestoneUI::SetData(int index, RushOfferUI& offerUI) {
    using enum StateItemBonusRewardRookieRush;
    _index = index;
    _offerUI = &offerUI;
    const BonusRewardRookieRushEvent& bonus = RookieBonus(index);
    const StateItemBonusRewardRookieRush state = GetStateItemBonus(index);
    const bool isHero = bonus.ItemType == ItemType::Hero;
    _iconReward->sprite =
        isHero ? Sprite::Find(bonus.IconReward) : PathUtils::GetIcon(bonus.ItemType, bonus.ID);
    frame->sprite = PathUtils::ItemFrame(GiftItem(RookieGift(index)));
    const bool isTaken = RookieDays::Record().IsMilestoneClaimed(index);
    taken->SetActive(isTaken);
    _textQuantityReward->SetText(Wording::Number(bonus.Quantity));
    _textQuantityReward->Object().SetActive(!isHero && bonus.Quantity > 1);
    _textValueTriggerCondition->SetText(Wording::Number(bonus.ValueTriggerCondition));
    // Halo and dot call for a claim; the panel below takes over once the gift is taken and the
    // offer is left. The two never show together.
    for (const Ref<SceneObject>& sign : {_halo, dot}) sign->SetActive(RookieMilestone{index}.IsWaiting());
    _panelGetMore->SetActive(state == GetMore && isTaken);
    _iconLock->SetActive(state == Lock);
    // A locked milestone can still be tapped, since OnClickBtnItem then tells about its gift.
    Get<Button>()->isInteractable = state != Inactive;
}

void RookieMilestoneUI::OnClickBtnItem() {
    if (GetStateItemBonus(_index) != StateItemBonusRewardRookieRush::Lock) return _offerUI->ShowPopup(_index);
    const BaseItem gift = RookieGift(_index);
    Popups::OpenPopupInfoItem(gift.type, gift.id, _iconReward->sprite);
}

// ---- the bar ----

void RookieMilestoneBar::Describe(Type<RookieMilestoneBar>& t) {
    t.Base<Component>();
    t.Field("_fillBar", &RookieMilestoneBar::_fillBar);
    t.Field("_star", &RookieMilestoneBar::_star);
    t.Field("_textMedal", &RookieMilestoneBar::_textMedal);
    t.Field("milestones", &RookieMilestoneBar::milestones);
    t.Field("_offerUI", &RookieMilestoneBar::_offerUI);
}

// The one scale for both the filling and the places of the milestones, so the star meets a
// milestone just as its medals are reached. 175 of 350 medals gives 0.5, and 420 stops at 1. The
// cast keeps the division from dropping the fraction.
static float PartOfRookieBar(int medals) {
    return std::min(static_cast<float>(medals) / RookieMilestoneBar::_maxValue, 1.0f);
}

void RookieMilestoneBar::UpdateFillBar() {
    _textMedal->SetText(Wording::Number(RookieMedals()));
    WaitFillAmount(PartOfRookieBar(RookieMedals()));
}

// Starts from what is shown now, so a change that comes during an earlier run carries on from
// there. That run is stopped first, or two tweens would write the same fill.
void RookieMilestoneBar::WaitFillAmount(float amount) {
    constexpr float kSeconds = 0.2f;
    Tween::Stop(_fillBar->Object());
    Tween::Value(_fillBar->Object(), _fillBar->fill, amount, kSeconds, [this](float now) {
        ShowFill(now);
    }).RealTime();
    Tween::PunchScale(*_star, {1.05f, 1.05f}, kSeconds, 1).RealTime();
}

// The star follows every step of the fill: at 0.5 on a bar 600 wide it stands at 300, counted from
// the bar's left end.
void RookieMilestoneBar::ShowFill(float amount) {
    _fillBar->fill = amount;
    _star->SetPosition({amount * _fillBar->Object().Size().x, _star->Position().y});
}

// Can be called again after each claim: places, looks and states are all set anew. The index is
// the row's place in the settings, the same by which claims are recorded.
void RookieMilestoneBar::SetDataBonus() {
    auto fill = [this](RookieMilestoneUI& view, const BonusRewardRookieRushEvent& bonus, int index) {
        view.Object().name = "milestone_" + std::to_string(index);
        view.Object().SetPosition({PartOfRookieBar(bonus.ValueTriggerCondition) * _fillBar->Object().Size().x,
                                   view.Object().Position().y});
        view.SetData(index, *_offerUI);
    };
    Fill<RookieMilestoneUI>(*milestones, Settings<RookieMilestones>().rewards, fill);
}
