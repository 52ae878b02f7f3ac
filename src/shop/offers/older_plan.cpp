// The investment as it was before the plans: thirty different gifts, counted down. Nothing leads to it, and
// the store does not sell it.
#include "data/data_storage.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/events/event_dispatcher.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/countdown_label.h"
#include "framework/time/game_clock.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/reward_item_ui.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "shop/offers/plans.h"
#include "shop/screen/shop_item.h"
#include "shop/store/shop_service.h"

TABLE_RECORD(ShopInvest, ShopItemData);
TABLE_RECORD(GiftInvest, ShopItemData);

class OlderPlanLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<TableKind::ShopInvest>().Rows("shop/invest_shop");
        load.Into<TableKind::GiftInvest>().Rows("shop/invest_gifts");
    }
};
DATA_LOADER(OlderPlanLoader, LoadOrder::Own);

static const auto& GiftsOfDays() { return BaseData::Instance().GetTableRecords<TableKind::GiftInvest>(); }

class RequireBuyInvestScene final : public SSController {
  public:
    std::vector<Ref<RewardItemUI>> rewards;  // all rubies, all topaz
    Ref<Label> lbPrice;
    Ref<Button> buyBtn;
    Ref<VipBonusUI> vipBonus;

    static void Describe(Type<RequireBuyInvestScene>& t) {
        t.Base<SSController>();
        t.Field("rewards", &RequireBuyInvestScene::rewards);
        t.Field("lbPrice", &RequireBuyInvestScene::lbPrice);
        t.Field("buyBtn", &RequireBuyInvestScene::buyBtn);
        t.Field("vipBonus", &RequireBuyInvestScene::vipBonus);
        t.Action("OnClickBuy", &RequireBuyInvestScene::OnClickBuy);
        t.Action("OnClickShowFullRewardList", &RequireBuyInvestScene::OnClickShowFullRewardList);
    }
    void OnSet(const Data&) override { LoadUI(); }
    void OnClickBuy() {
        if (CanBuy()) ShopService::BuyAndAnswer(Row(), {this, &RequireBuyInvestScene::UpdateInvestUI});
    }
    void OnClickShowFullRewardList() { SSSceneManager::Instance().PopUp(SceneNameConstants::INVEST); }

  private:
    static bool CanBuy() { return BaseUser::Instance().ShopData.CheckCanBuyInvest(); }
    static const ShopItemData& Row() {
        return *BaseData::Instance().GetTableRecords<TableKind::ShopInvest>().at(0);
    }
    static GiftItem Sum(ItemType type) {
        GiftItem sum(0, 0, type);
        for (const ShopItemData* gift : GiftsOfDays())
            sum.quantity += gift->type == type ? gift->quantity : 0;
        return sum;
    }
    void LoadUI() {
        rewards.at(0)->SetData(Sum(ItemType::Ruby));
        rewards.at(1)->SetData(Sum(ItemType::Topaz));
        lbPrice->SetText(IAPManager::Instance().GetPrice(Row()));
        vipBonus->SetData(Row().vipPoint);
        SceneUtils::SetStateButton(*buyBtn, CanBuy());
    }
    void UpdateInvestUI(bool isBought) {
        if (!isBought) return;
        SceneUtils::SetStateButton(*buyBtn, CanBuy());
        HudTextManager::Instance().ShowGiftText(LocalizeUtils::GetText(LocalizeKey::INVEST_NAME) + " x1");
        PostEvent(this, EventID::ReloadBadgeWorldmap);
    }
};
REGISTER_COMPONENT(RequireBuyInvestScene);

// It reads all anew each time, so a restored game needs no care.
class InvestScene final : public SSController {
  public:
    Ref<Label> detailsLb;
    Ref<RecycledList> list;
    Ref<InvestItemUI> next;

    static void Describe(Type<InvestScene>& t) {
        t.Base<SSController>();
        t.Field("detailsLb", &InvestScene::detailsLb);
        t.Field("list", &InvestScene::list);
        t.Field("next", &InvestScene::next);
    }
    void OnSet(const Data&) override { LoadUI(); }

  private:
    void LoadUI() {
        constexpr int kDays = InvestData::kDays;
        const int left = BaseUser::Instance().ShopData.NumberInvestRemain;
        const int current = left >= 1 && left <= kDays ? kDays - left : 0;
        detailsLb->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::INVEST_DETAILS_ALL_DAY, {kDays}));
        list->count = [] { return static_cast<int>(GiftsOfDays().size()); };
        list->fill = [current](int day, SceneObject& object) {
            InvestItemUI& cell = *object.Get<InvestItemUI>();
            cell.SetData({*GiftsOfDays().at(static_cast<size_t>(day))}, day, day < current, day >= current,
                         true, "");
            cell.SetDay(day + 1);
        };
        list->Reload();
        list->JumpTo(current);
        list->fill(current, next->Object());
    }
};
REGISTER_COMPONENT(InvestScene);

// Its button on the map of the world.
class WorldmapInvestItemUI final : public Component {
  public:
    Ref<TimeRemainUI> timeRemainUI;
    Ref<Label> daysLb;

    static void Describe(Type<WorldmapInvestItemUI>& t) {
        t.Base<Component>();
        t.Field("timeRemainUI", &WorldmapInvestItemUI::timeRemainUI);
        t.Field("daysLb", &WorldmapInvestItemUI::daysLb);
    }
    void SetData() {
        const ShopData& shop = BaseUser::Instance().ShopData;
        daysLb->Object().SetActive(!shop.CheckCanBuyInvest());
        if (!shop.CheckCanBuyInvest() && !shop.CheckCanReceiveInvest())
            return timeRemainUI->SetTimeRemain(TimeManager::Instance().SecondsLeftToday(),
                                               TimeRemainFormatType::HHMMSS);
        timeRemainUI->StopUpdateTimeRemain();
        daysLb->SetText(Wording::Number(shop.NumberInvestRemain) + "/" + Wording::Number(InvestData::kDays));
    }
};
REGISTER_COMPONENT(WorldmapInvestItemUI);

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
        timeRemainUI->SetTimeRemain(timeEndSeconds - TimeManager::Instance().NowInSeconds(),
                                    TimeRemainFormatType::HHMMSS);
    }
    void UpdateBadge(bool v) {
        if (badgeUI) badgeUI->UpdateBadge(v);
    }
};
REGISTER_COMPONENT(WorldMapChampionPackageButtonUI);
