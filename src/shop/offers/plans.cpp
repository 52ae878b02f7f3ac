/*
 * Shows three plans in one popup and lets the player fetch what they owe him. A tab's index is
 * also the plan's id in the table and its place among the badges, so the three orders must agree.
 * OnTabBarChanged fills the list of the chosen plan, its sums and its price. A tap on a cell runs
 * PlanDayUI::ClaimClick, which gives the payment and raises an event; PlansScene::PlanDayClaimed
 * answers it, records the day of a daily plan and reloads the list. The lists read the player's
 * records anew at each fill.
 */
#include "shop/offers/plans.h"

#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "events/holidays/black_friday.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/events/notification_center.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/earning_card.h"
#include "framework/widgets/reward_item_ui.h"
#include "framework/widgets/tab_bar.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"
#include "shop/screen/shop_item.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(PlanDayUI);
REGISTER_COMPONENT(PlanDays);
REGISTER_COMPONENT(GrowthRewardContent);
REGISTER_COMPONENT(PlanSum);
REGISTER_COMPONENT(PlansScene);

namespace {

constexpr int kGrowthTab = PlanRow::kGrowth;

GrowthData& Growth() { return BaseUser::Instance().ShopData.GrowthData; }
// Whatever is not the small plan gets the record of the big one, the growth tab too, so callers
// must branch off growth before they come here.
PlanRecord& PlanOf(int plan) {
    ShopData& shop = BaseUser::Instance().ShopData;
    return plan == PlanRow::kSmall ? shop.SmallPlan : shop.BigPlan;
}
const PlanRow* RowOfPlan(int plan) { return BaseData::Instance().GetTableRow<TableKind::ShopPlan>(plan); }
bool HasPlanToClaim(int plan) {
    return plan == kGrowthTab ? Growth().CheckCanReceive() : PlanOf(plan).CheckCanClaim();
}
void PostPlanBadge(int plan) {
    constexpr BadgeType kBadges[] = {BadgeType::SmallPlan, BadgeType::BigPlan, BadgeType::Growth};
    NotificationCenter::DefaultCenter().PostNotificationBadge(kBadges[plan], HasPlanToClaim(plan));
}

const FeatureRow<WorldMapOffer> kPlansOffer{{
    .order = 7,
    .button = "PlansButton",
    .icon = "UI/calendar",
    .text = "worldmap/plans",
    .state =
        [] {
            return WorldMapOffer::State{.isShown = true,
                                        .badge = HasPlanToClaim(0) || HasPlanToClaim(1) || HasPlanToClaim(2)};
        },
    .tap =
        [](WorldMapScene& map) {
            // The search goes down from the growth package: with payments waiting in 0 and 1 it
            // opens 1, and with none at all it ends at 0.
            int plan = kGrowthTab;  // the one that calls him
            while (plan > 0 && !HasPlanToClaim(plan)) --plan;
            SSSceneManager::Instance().PopUp(SceneNameConstants::PLANS, plan, {},
                                             {&map, "plans", [&map](SSController&) { map.RefreshSigns(); }});
        },
}};

}  // namespace

bool IsPlanRunning(int id) { return id == kGrowthTab ? Growth().IsOpen() : PlanOf(id).IsOpen(); }

// ---- one payment ----

void PlanDayUI::Describe(Type<PlanDayUI>& t) {
    t.Base<Component>();
    t.Field("ItemsUI", &PlanDayUI::ItemsUI);
    t.Field("dayLb", &PlanDayUI::dayLb);
    t.Field("claimedGo", &PlanDayUI::claimedGo);
    t.Field("lockGo", &PlanDayUI::lockGo);
    t.Field("claimBtn", &PlanDayUI::claimBtn);
    t.Action("ClaimClick", &PlanDayUI::ClaimClick);
}

void PlanDayUI::SetData(std::vector<GiftItem> gifts, int index, bool isClaimed, bool isLock, bool isBought,
                        std::string from) {
    rewards = std::move(gifts);
    dataIndex = index;
    source = std::move(from);
    // A payment is due when the plan is bought, its day has come and it is still untaken. In the
    // other unclaimed cases the button stays visible and carries a reason instead.
    const bool isDue = isBought && !isClaimed && !isLock;
    claimedGo->SetActive(isClaimed);
    lockGo->SetActive(isLock);
    Get<Image>()->sprite = EarningCardPicture(isClaimed, isDue);
    claimBtn->Object().SetActive(!isClaimed);
    ButtonLook::Of(*claimBtn).whyNot = isDue ? "" : LocalizeUtils::GetText(LocalizeKey::NOT_REWARD);
    for (size_t i = 0; i < ItemsUI.size(); ++i) {
        ItemsUI[i]->Object().SetActive(i < rewards.size());
        if (i < rewards.size()) ItemsUI[i]->SetData(rewards[i]);
    }
}

void PlanDayUI::SetDataGrowth(std::vector<GiftItem> gifts, int index, bool isClaimed, bool complete,
                              std::string from) {
    // A stage that is not complete counts as locked, and an open growth package as bought, so both
    // kinds of plan share one rule for what is due.
    SetData(std::move(gifts), index, isClaimed, !complete, Growth().IsOpen(), std::move(from));
}

void PlanDayUI::SetDay(int day) { SetTitle(LocalizeUtils::GetNameOfDay(day)); }

// The order matters: the callback marks a growth stage as received before its gifts are given, and
// the event comes last because its listener reloads the list, which can fill this cell anew and
// replace its rewards.
void PlanDayUI::ClaimClick() {
    if (rewards.empty()) return;
    claimCallback(int(dataIndex));
    RewardUtils::GiveGifts(rewards, true, source, std::to_string(dataIndex + 1));
    HudTextManager::Instance().ShowGifts(rewards);
    EventManager::OnPlanDayClaimed(dataIndex);
}

// ---- the lists ----

void PlanDays::Describe(Type<PlanDays>& t) {
    t.Base<Component>();
    t.Field("source", &PlanDays::source);
}

PlanRecord& PlanDays::Plan() const { return PlanOf(planId); }

// Without a second gift in the row the list stays as it was. The id is set ahead of the reload,
// since count and fill find their record through it on every call.
void PlanDays::SetData(const PlanRow& row) {
    const RewardItemData* all = row.GetGiftIndex(1);
    if (!all) return;
    planId = row.id;
    RecycledList& list = *Get<RecycledList>();
    list.count = [this] { return Plan().Days(); };
    list.fill = [this, gift = GiftItem(all->id, row.PaymentOfDay(), all->type)](int i, SceneObject& object) {
        PlanDayUI& cell = *object.Get<PlanDayUI>();
        const int day = i + 1;
        // Days count from 1 and cells from 0: with currentDay at 3, cell 2 is day 3 and open,
        // while cell 3 is day 4 and locked.
        cell.SetData({gift}, i, Plan().CheckDayClaimed(day), Plan().currentDay < day, Plan().IsOpen(),
                     source);
        cell.SetDay(day);
    };
    ReloadData();
}

void PlanDays::ReloadData() {
    RecycledList& list = *Get<RecycledList>();
    list.Reload();
    // With days 1, 2 and 4 taken the search stops at the gap, day 3, and jumps to cell 2; with 1,
    // 2 and 3 taken it also stops at 3, the last one.
    int day = 1;  // the last that he has taken, or the first that he has left out
    while (day < Plan().GetLastDayClaimed() && Plan().CheckDayClaimed(day)) ++day;
    list.JumpTo(day - 1);
}

// Both callbacks hold the row by reference, so it must live as long as the list uses them; it is
// not copied here.
void GrowthRewardContent::SetData(const GrowthItemData& row) {
    RecycledList& list = *Get<RecycledList>();
    list.count = [&row] { return static_cast<int>(row.QuestData.size()); };
    list.fill = [this, &row](int i, SceneObject& object) {
        PlanDayUI& cell = *object.Get<PlanDayUI>();
        const QuestItem quest = Growth().QuestOrNew(i);
        cell.SetDataGrowth(row.GetGiftQuest(i), i, quest.IsReceived(), quest.IsComplete(),
                           "shop_invest_growth");
        cell.SetTitle(LocalizeUtils::GetFormattedText(LocalizeKey::NAME_QUEST_GROWTH_PACKAGE, {i + 1}));
        cell.claimCallback = {this, &GrowthRewardContent::ClaimCallback};
    };
    list.Reload();
    // At what he can take next, or else at what he has not won yet.
    const auto find = [&list](auto isMeant) {
        int stage = 0;
        while (stage < list.count() && !isMeant(Growth().QuestOrNew(stage))) ++stage;
        return stage;
    };
    // A search without a match returns the count. Once every stage is received, next is still the
    // count after both searches, and the jump goes to the last stage: with 10 stages, 10 - 1 = 9.
    int next = find([](const QuestItem& quest) { return quest.CanReceive(); });
    if (next == list.count()) next = find([](const QuestItem& quest) { return !quest.IsReceived(); });
    list.JumpTo(next - 1);
}

// There is no reload here: ClaimClick still has to give the gifts, and the event that follows them
// makes PlansScene reload the list.
void GrowthRewardContent::ClaimCallback(int dataIndex) {
    Growth().SetQuestReceived(dataIndex);
    Growth().QueueSave();
}

// ---- the popup ----

void PlanSum::Describe(Type<PlanSum>& t) {
    t.Base<Component>();
    t.Field("titleLb", &PlanSum::titleLb);
    t.Field("valueLb", &PlanSum::valueLb);
    t.Field("icon", &PlanSum::icon);
}

void PlanSum::SetInfoValue(const std::string& title, int infoValue, ItemType typeReward) {
    titleLb->SetText(title);
    valueLb->SetText(Wording::Number(infoValue));
    icon->sprite = PathUtils::GetIcon(typeReward, 0, 0, true, 0);
}

void PlansScene::Describe(Type<PlansScene>& t) {
    using Self = PlansScene;
    t.Base<SSController>();
    t.Field("tabBar", &Self::tabBar);
    t.Field("planDays", &Self::planDays);
    t.Field("growthContent", &Self::growthContent);
    t.Field("infoPurchase", &Self::infoPurchase);
    t.Field("infoDaily", &Self::infoDaily);
    t.Field("infoTotal", &Self::infoTotal);
    t.Field("chestImg", &Self::chestImg);
    t.Field("chests", &Self::chests);
    t.Field("buyBtn", &Self::buyBtn);
    t.Field("lbPrice", &Self::lbPrice);
    t.Field("vipBonus", &Self::vipBonus);
    t.Action("OnTabBarChanged", &Self::OnTabBarChanged);
    t.Action("OnClickBtnBuy", &Self::OnClickBtnBuy);
    t.Action("OnNewDay", &Self::OnNewDay);
}

void PlansScene::OnWake() { LatePurchases::Follow(this, &PlansScene::ShowAnew); }

void PlansScene::OnSet(const Data& data) { tabBar->SetSelected(data.IsEmpty() ? 0 : data.Get<int>()); }

// The price stays as it was shown, also when its sale has ended meanwhile.
void PlansScene::OnNewDay() {
    // A new day can unlock a payment, so the daily list in view is filled again; the bound keeps
    // the growth tab from being used as an index into planDays.
    if (tabId < kGrowthTab) planDays.at(static_cast<size_t>(tabId))->ReloadData();
    for (int plan = 0; plan <= kGrowthTab; ++plan) PostPlanBadge(plan);
    RefreshBuyButton();
}

void PlansScene::OnShow() {
    EventManager::PlanDayClaimed += {this, &PlansScene::PlanDayClaimed};
    for (int plan = 0; plan <= kGrowthTab; ++plan) PostPlanBadge(plan);
}

void PlansScene::OnHide() { EventManager::PlanDayClaimed -= {this, &PlansScene::PlanDayClaimed}; }

void PlansScene::OnTabBarChanged(int index) {
    tabId = index;
    // The offer is dropped first, so that if the tab has no row, OnClickBtnBuy finds nothing to
    // sell instead of the offer of the tab before.
    onOffer = nullptr;
    const PlanRow* row = RowOfPlan(index);
    if (!row) return;
    chestImg->sprite = chests.at(static_cast<size_t>(index));
    if (const auto* growth = dynamic_cast<const GrowthItemData*>(row))
        growthContent->SetData(*growth);
    else
        planDays.at(static_cast<size_t>(index))->SetData(*row);
    ShowInfoCommon(*row);
    ShowInfoPrice(*row);
    RefreshBuyButton();
}

void PlansScene::ShowInfoCommon(const PlanRow& row) {
    const RewardItemData *first = row.GetGiftIndex(0), *second = row.GetGiftIndex(1);
    if (!first || !second) return;
    infoPurchase->Object().SetActive(tabId != kGrowthTab);
    if (tabId == kGrowthTab) {
        auto all = [](std::string_view of) {
            return LocalizeUtils::GetFormattedText("shop/shop_label_total", {LocalizeUtils::GetText(of)});
        };
        infoDaily->SetInfoValue(all(LocalizeKey::GEMS_NAME), first->quantity, ItemType::Ruby);
        return infoTotal->SetInfoValue(all(LocalizeKey::CRYSTAL_NAME), second->quantity, ItemType::Topaz);
    }
    infoPurchase->SetInfoValue(LocalizeUtils::GetText("shop/shop_label_purchase_reward"), first->quantity,
                               first->type);
    infoDaily->SetInfoValue(LocalizeUtils::GetText("shop/shop_label_daily_reward"), row.PaymentOfDay(),
                            first->type);
    // The two gifts of the row are added, and the sum counts once more for each repeated payment:
    // 100 and 3000 with paidAgain at 1 make 3100 * 2 = 6200.
    infoTotal->SetInfoValue(LocalizeUtils::GetText("shop/shop_label_total_reward"),
                            (first->quantity + second->quantity) * (1 + PlanOf(tabId).paidAgain),
                            first->type);
}

void PlansScene::ShowInfoPrice(const PlanRow& row) {
    onOffer = &PlanOnOffer(row);
    lbPrice->SetText(IAPManager::Instance().GetPrice(*onOffer));
    vipBonus->SetData(onOffer->vipPoint);
}

void PlansScene::RefreshBuyButton() { buyBtn->SetActive(!IsPlanRunning(tabId)); }

void PlansScene::OnClickBtnBuy() {
    if (onOffer) ShopService::Buy(*onOffer, {this, &PlansScene::OnPurchaseAnswered});
}

void PlansScene::OnPurchaseAnswered(bool isBought, const std::vector<GiftItem>& gifts) {
    if (!isBought) return;
    Popups::ShowGiftPopup(gifts);
    ShowAnew();
}

// He may have it since. Else it stays where he has moved it.
void PlansScene::ShowAnew() {
    // RefreshBuyButton shows the button exactly when the plan is not running, so equal values mean
    // that it is out of date: still active while the plan now runs gives true on both sides. Only
    // then is the tab chosen again, which rebuilds its list.
    if (buyBtn->IsActive() == IsPlanRunning(tabId)) tabBar->SetSelected(tabId);
    PostPlanBadge(tabId);
}

void PlansScene::PlanDayClaimed(int id) {
    if (tabId == kGrowthTab) {
        growthContent->ReloadData();
    } else {
        // The event carries just the index of the cell, so the plan is taken from the open tab,
        // and index 4 becomes day 5. The claim is recorded before the reload, or the cell would
        // still be drawn as unclaimed.
        PlanOf(tabId).AddDayClaim(id + 1);
        PlanOf(tabId).QueueSave();
        planDays.at(static_cast<size_t>(tabId))->ReloadData();
    }
    PostPlanBadge(tabId);
}
