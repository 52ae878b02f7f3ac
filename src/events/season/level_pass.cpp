// A season's pass: steps that the player's progress opens, each with a free and a premium reward.
#include <fmt/format.h>

#include "data/event_settings.h"
#include "data/text/localize_utils.h"
#include "events/battle_pass.h"
#include "events/event_service.h"
#include "events/sales/sale_goods.h"
#include "events/season/season_screen.h"
#include "framework/popups/popup_utils.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "shop/rewards/reward_utils.h"
#include "shop/store/shop_service.h"

using UIChristmasBattlePassItem = BattlePassItemUI;
using UINewYearBattlePassItem = BattlePassItemUI;
using UIHalloweenBattlePassItem = BattlePassItemUI;

// Fills one row per step from the player's record: StateOf decides what a touch may do, Pay
// claims, and SetActive then redraws the list. The screen keeps no claims of its own, so whatever
// changes the record here has to call SetActive to be seen.
class SeasonPassScene final : public SeasonScreen {
  public:
    Ref<ScrollView> scrollRect;  // the first child of its content is the model of a step
    Ref<BaseButtonUI> buyButton;
    Ref<Label> textStarSilver;  // where he stands

    static void Describe(Type<SeasonPassScene>& t) {
        t.Base<SeasonScreen>();
        t.Field("scrollRect", &SeasonPassScene::scrollRect);
        t.Field("buyButton", &SeasonPassScene::buyButton);
        t.Field("textStarSilver", &SeasonPassScene::textStarSilver);
        t.Action("OnClickBuy", &SeasonPassScene::OnClickBuy);
    }

    void OnSet(const Data&) override { SetActive(); }

  private:
    using State = PassRewardUI::State;
    SeasonEventData& Userdata() const { return Season().Record(); }
    const std::vector<BattlePassItemData>& Items() const { return Userdata().Rules().steps; }
    const BattlePassItemData& Row(int index) const { return Items().at(static_cast<size_t>(index)); }
    const ShopItemData& ShopItem() const { return Userdata().Rules().premium; }
    // Each side has its own map of claims, keyed by the step's place in the table. Reordering the
    // steps of a running season would shift what counts as claimed.
    MapBundleData& Claims(bool isPremium) const {
        return isPremium ? Userdata().MapBattlePassPremium : Userdata().MapBattlePassFree;
    }

    // A claim is looked up first, so a claimed side stays Received whatever the points are. With
    // 12 points and a step at 10, the free side is Claimable, while the premium side is Locked
    // until the pass is bought and Claimable from then on.
    State StateOf(int index, bool isPremium) const {
        if (Claims(isPremium).GetNumberPuchased(index) > 0) return State::Received;
        const bool isReached = Userdata().GetLevelPassPoint() >= Row(index).wave;
        return isReached && (!isPremium || Userdata().IsBattlePassPremium) ? State::Claimable : State::Locked;
    }

    std::string Caption(int level) const {
        return Season().passCountsStars
                   ? fmt::format("<sprite=UI/star_normal> {}", level)
                   : fmt::format("{0} {1}", LocalizeUtils::GetText("gameplay/level"), level);
    }

    void SetActive() {
        Fill<BattlePassItemUI>(*scrollRect->content, Items(),
                               [&](BattlePassItemUI& view, const BattlePassItemData& step, int i) {
                                   view.Object().name = "step_" + std::to_string(i);
                                   // The handlers run later, at a touch, so they take i by copy.
                                   // They ask for the state again instead of relying on the one
                                   // drawn here.
                                   view.SetData(step, Caption(step.wave), StateOf(i, false), StateOf(i, true),
                                                {this, "free", [this, i] { HandleOnClickFree(i); }},
                                                {this, "premium", [this, i] { HandleOnClickPremium(i); }},
                                                SaleGoods::KeysOfStep(ShopItem(), step));
                                   view.DimUnclaimable(StateOf(i, false), StateOf(i, true));
                               });
        buyButton->SetActive(!Userdata().IsBattlePassPremium);
        if (!Userdata().IsBattlePassPremium)
            buyButton->Object().GetInChildren<Label>()->SetText(IAPManager::Instance().GetPrice(ShopItem()));
        // Points below 0 are shown as 0, while StateOf compares them as they are.
        textStarSilver->SetText(LocalizeUtils::GetFormattedText(
            "event/pass_standing", {Caption(std::max(Userdata().GetLevelPassPoint(), 0))}));
    }

    void HandleOnClickFree(int index) {
        if (StateOf(index, false) == State::Claimable)
            Pay(index, false, RewardUtils::GetGifts(Row(index).free));
    }

    void HandleOnClickPremium(int index) {
        if (StateOf(index, true) != State::Claimable) return;
        const std::vector<GiftItem>& offered = Row(index).premium;
        const std::vector<std::string> keys = SaleGoods::KeysOfStep(ShopItem(), Row(index));
        // keys[i] belongs to offered[i], so both lists have to keep one order. The first gift that
        // still lacks its choice ends the call, before anything is marked or given.
        for (size_t i = 0; i < offered.size(); ++i)
            if (RewardUtils::IsCustomSelected(offered[i]) &&
                !BaseUser::Instance().ShopData.GetItemSelected(keys[i]))
                return PopUpUtils::ShowNotifyPopup(LocalizeUtils::GetText("shop/require_select_item"));
        Pay(index, true, SaleGoods::OfStep(ShopItem(), Row(index)));
    }

    // Checks nothing itself: the handlers call it only for a Claimable side. The mark is set
    // before SetActive, so the redrawn side is Received and a second touch gives nothing.
    void Pay(int index, bool isPremium, const std::vector<GiftItem>& gifts) {
        Claims(isPremium).AddNumberPuchased(index);
        RewardUtils::AddData(gifts, true,
                             isPremium ? Season().sources.passPremium : Season().sources.passFree);
        Userdata().AddStackSaveData();
        PopUpUtils::ShowGiftPopup(gifts);
        SetActive();
    }

    void OnClickBuy() {
        if (Userdata().IsBattlePassPremium || !EventService::CheckInSeason(season)) return;
        // Goes over all steps, reached or not, because the one purchase opens the premium side of
        // them all.
        for (const BattlePassItemData& step : Items())
            SaleGoods::SetAside(SaleGoods::KeysOfStep(ShopItem(), step));
        ShopService::Buy(ShopItem(), {this, &SeasonPassScene::OnBought});
    }

    // Sets no flag itself: SetActive hides the button and opens the premium sides only if
    // IsBattlePassPremium is already set in the record by then. A failed purchase leaves the
    // screen as it was.
    void OnBought(bool isBought, const std::vector<GiftItem>& gifts) {
        if (!isBought) return;
        PopUpUtils::ShowGiftPopup(gifts);
        BaseUser::AutoSaveToCloud(
            fmt::format("[{}] Auto save when unlock premium level pass", Season().name));
        SetActive();
    }
};
REGISTER_COMPONENT(SeasonPassScene);

using ChristmasLevelPassScene = SeasonPassScene;
using NewYearLevelPassScene = SeasonPassScene;
using VirenLevelPassScene = SeasonPassScene;
