// The plan as it was before the present ones: thirty different gifts, counted down. Nothing leads to it, and
// the store does not sell it.
#include "data/data_storage.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/reward_item_ui.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "shop/offers/plans.h"
#include "shop/screen/shop_item.h"
#include "shop/store/shop_service.h"

TABLE_RECORD(OlderPlan, ShopItemData);
TABLE_RECORD(OlderPlanGift, ShopItemData);

// Fills the two tables that the scenes below read by position: the plan is row 0 of the first, and
// the gift of day d is row d - 1 of the second. The order of the rows is therefore part of the
// data.
class OlderPlanLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<TableKind::OlderPlan>().Rows("shop/invest_shop");
        load.Into<TableKind::OlderPlanGift>().Rows("shop/invest_gifts");
    }
};
DATA_LOADER(OlderPlanLoader, LoadOrder::Own);

static const auto& GiftsOfDays() { return BaseData::Instance().GetTableRows<TableKind::OlderPlanGift>(); }

class BuyOlderPlanScene final : public SSController {
  public:
    // Filled by position, rubies at 0 and topaz at 1, so the scene has to bind at least two.
    std::vector<Ref<RewardItemUI>> rewards;  // all rubies, all topaz
    Ref<Label> lbPrice;
    Ref<Button> buyBtn;
    Ref<VipBonusUI> vipBonus;

    static void Describe(Type<BuyOlderPlanScene>& t) {
        t.Base<SSController>();
        t.Field("rewards", &BuyOlderPlanScene::rewards);
        t.Field("lbPrice", &BuyOlderPlanScene::lbPrice);
        t.Field("buyBtn", &BuyOlderPlanScene::buyBtn);
        t.Field("vipBonus", &BuyOlderPlanScene::vipBonus);
        t.Action("OnClickBuy", &BuyOlderPlanScene::OnClickBuy);
        t.Action("OnClickShowFullRewardList", &BuyOlderPlanScene::OnClickShowFullRewardList);
    }
    void OnSet(const Data&) override { LoadUI(); }
    void OnClickBuy() {
        // Asked again at the press, because the button shows the state of the moment when it was
        // last drawn.
        if (CanBuy()) ShopService::BuyAndAnswer(Row(), {this, &BuyOlderPlanScene::ShowBought});
    }
    void OnClickShowFullRewardList() { SSSceneManager::Instance().PopUp(SceneNameConstants::OLDER_PLAN); }

  private:
    static bool CanBuy() { return BaseUser::Instance().ShopData.CanBuyOlderPlan(); }
    static const ShopItemData& Row() {
        return *BaseData::Instance().GetTableRows<TableKind::OlderPlan>().at(0);
    }
    // Adds up one kind of gift over the days of the plan; a gift of another type adds 0. Days with
    // 10 rubies, 5 topaz and 20 rubies give 30 for Ruby and 5 for Topaz.
    static GiftItem Sum(ItemType type) {
        GiftItem sum(0, 0, type);
        for (const ShopItemData* gift : GiftsOfDays())
            sum.quantity += gift->type == type ? gift->quantity : 0;
        return sum;
    }
    void LoadUI() {
        rewards.at(0)->SetData(Sum(ItemType::Ruby));
        rewards.at(1)->SetData(Sum(ItemType::Topaz));
        vipBonus->SetData(Row().vipPoint);
        ShowButton();
    }
    // Takes both label and button from CanBuy at the time of the call, so it serves the opening of
    // the scene as well as the moment after a purchase.
    void ShowButton() {
        lbPrice->SetText(CanBuy() ? IAPManager::Instance().GetPrice(Row())
                                  : LocalizeUtils::GetText(LocalizeKey::OWNED));
        SceneUtils::SetStateButton(*buyBtn, CanBuy());
    }
    void ShowBought(bool isBought) {
        if (!isBought) return;
        // The sums and the VIP bonus come from the tables and do not change with a purchase, so
        // the button alone is drawn again.
        ShowButton();
        HudTextManager::Instance().ShowGiftText(LocalizeUtils::GetText(LocalizeKey::OLDER_PLAN_NAME) + " x1");
        PostEvent(this, EventID::ReloadBadgeWorldMap);
    }
};
REGISTER_COMPONENT(BuyOlderPlanScene);

// It reads all anew each time, so a restored game needs no care.
class OlderPlanScene final : public SSController {
  public:
    Ref<Label> detailsLb;
    Ref<RecycledList> list;
    Ref<PlanDayUI> next;

    static void Describe(Type<OlderPlanScene>& t) {
        t.Base<SSController>();
        t.Field("detailsLb", &OlderPlanScene::detailsLb);
        t.Field("list", &OlderPlanScene::list);
        t.Field("next", &OlderPlanScene::next);
    }
    void OnSet(const Data&) override { LoadUI(); }

  private:
    void LoadUI() {
        constexpr int kDays = PlanRecord::kDays;
        const int left = BaseUser::Instance().ShopData.OlderPlanDaysLeft;
        // Turns the days left into a position from 0. With kDays at 30, 30 left gives 0 and 1 left
        // gives 29. A count outside 1 to kDays, such as 0 without a running plan, gives 0, so the
        // index below stays within the plan.
        const int current = left >= 1 && left <= kDays ? kDays - left : 0;
        detailsLb->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::OLDER_PLAN_DETAILS_ALL_DAY, {kDays}));
        list->count = [] { return static_cast<int>(GiftsOfDays().size()); };
        // The list keeps this function after LoadUI has returned, so current is captured by value.
        list->fill = [current](int day, SceneObject& object) {
            PlanDayUI& cell = *object.Get<PlanDayUI>();
            // The two flags are opposites: with current at 2, days 0 and 1 pass true and false,
            // and day 2 and later pass false and true.
            cell.SetData({*GiftsOfDays().at(static_cast<size_t>(day))}, day, day < current, day >= current,
                         true, "");
            // Positions count from 0, the days that the player reads from 1.
            cell.SetDay(day + 1);
        };
        // Needs count and fill to be set first; the jump comes after it, when the list knows its
        // rows.
        list->Reload();
        list->JumpTo(current);
        // The separate cell goes through the same function, so it cannot differ from its twin in
        // the list. Its object must carry a PlanDayUI.
        list->fill(current, next->Object());
    }
};
REGISTER_COMPONENT(OlderPlanScene);

// Its button on the map of the world.
class OlderPlanButtonUI final : public Component {
  public:
    Ref<TimeRemainUI> timeRemainUI;
    Ref<Label> daysLb;

    static void Describe(Type<OlderPlanButtonUI>& t) {
        t.Base<Component>();
        t.Field("timeRemainUI", &OlderPlanButtonUI::timeRemainUI);
        t.Field("daysLb", &OlderPlanButtonUI::daysLb);
    }
    void SetData() {
        const ShopData& shop = BaseUser::Instance().ShopData;
        daysLb->Object().SetActive(!shop.CanBuyOlderPlan());
        // Once the plan is bought and nothing can be received, the button counts down to the end
        // of today. In the other cases there is nothing to wait for.
        if (!shop.CanBuyOlderPlan() && !shop.CanReceiveOlderPlan())
            return timeRemainUI->SetTimeRemain(TimeManager::Instance().SecondsLeftToday(),
                                               TimeRemainFormatType::HHMMSS);
        // An earlier call may have started the countdown, which would otherwise run on beside the
        // new state.
        timeRemainUI->StopUpdateTimeRemain();
        daysLb->SetText(Wording::Number(shop.OlderPlanDaysLeft) + "/" + Wording::Number(PlanRecord::kDays));
    }
};
REGISTER_COMPONENT(OlderPlanButtonUI);

// That of the champion's sale, which is as old.
class WorldMapChampionPackageButtonUI final : public Component {
  public:
    Ref<TimeRemainUI> timeRemainUI;
    Ref<BadgeUI> badgeUI;

    static void Describe(Type<WorldMapChampionPackageButtonUI>& t) {
        t.Base<Component>();
        t.Field("timeRemainUI", &WorldMapChampionPackageButtonUI::timeRemainUI);
        t.Field("badgeUI", &WorldMapChampionPackageButtonUI::badgeUI);
    }
    void UpdateTimeRemainUI(int64_t timeEndSeconds) {
        // Takes a moment, not a length, and subtracts the present: an end at 5000 with the clock
        // at 4400 leaves 600 seconds, ten minutes.
        timeRemainUI->SetTimeRemain(timeEndSeconds - TimeManager::Instance().NowInSeconds(),
                                    TimeRemainFormatType::HHMMSS);
    }
    void UpdateBadge(bool v) {
        // The badge may be left unbound in the scene; the time may not.
        if (badgeUI) badgeUI->UpdateBadge(v);
    }
};
REGISTER_COMPONENT(WorldMapChampionPackageButtonUI);
