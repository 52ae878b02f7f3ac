// A season's pass: steps that the player's progress opens, each with a free and a premium reward.
#include "events/holidays/holiday_pass.h"

#include <fmt/format.h>

#include "data/event_settings.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "events/event_service.h"
#include "events/holidays/holiday_screen.h"
#include "framework/popups/popups.h"
#include "framework/widgets/growing_list.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"
#include "rewards/sale_goods.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"

// Puts the free side of each step before its premium side, so 3 rows give 6 entries: 0 free, 0
// premium, 1 free and so on.
std::vector<HolidayPassStep> HolidayPassStep::All(const HolidayInfo& season) {
    std::vector<HolidayPassStep> steps;
    for (int index = 0; index < std::ssize(season.Record().Rules().steps); ++index)
        for (bool isPremium : {false, true}) steps.push_back({season, index, isPremium});
    return steps;
}

// Each side has its own tally under the same index, so taking the free reward of step 4 leaves its
// premium one open. It answers a reference because Claim writes through it.
static BundlesBought& ClaimsOf(const HolidayPassStep& step) {
    HolidayRecord& record = step.season.Record();
    return step.isPremium ? record.PremiumStepsTaken : record.FreeStepsTaken;
}

// The index has to lie within the current table, or at() throws. Claims are stored by this index
// too, so moving rows would attach old claims to other steps.
const BattlePassItemData& HolidayPassStep::Row() const {
    return season.Record().Rules().steps.at(static_cast<size_t>(index));
}

// Received is asked first, so a reward once taken stays so whatever the points are. Otherwise the
// points must reach the row's wave: with 10 needed, 10 or 12 open the free side and 9 do not. The
// premium side also needs the premium pass.
HolidayPassStep::State HolidayPassStep::GetState() const {
    if (ClaimsOf(*this).GetNumberPurchased(index) > 0) return State::Received;
    const HolidayRecord& record = season.Record();
    const bool isReached = record.PassPoints() >= Row().wave;
    return isReached && (!isPremium || record.IsBattlePassPremium) ? State::Claimable : State::Locked;
}

// Does not check the state, so the caller must have seen Claimable first; a second call would
// count the claim again and answer gifts again. The claim is noted and its save queued before the
// gifts are worked out.
std::vector<GiftItem> HolidayPassStep::Claim() const {
    ClaimsOf(*this).AddNumberPurchased(index);
    season.Record().QueueSave();
    return isPremium ? SaleGoods::OfStep(season.Record().Rules().premium, Row())
                     : RewardUtils::RollGifts(Row().free);
}

// Draws each step from the record and keeps no state of its own for them. A claim or a purchase
// changes the record, after which ShowSteps draws everything again.
class HolidayPassScene final : public HolidayScreen {
  public:
    Ref<ScrollView> scrollRect;  // the first child of its content is the model of a step
    Ref<PassOfferUI> offer;
    Ref<PassStandingUI> standing;

    static void Describe(Type<HolidayPassScene>& t) {
        t.Base<HolidayScreen>();
        t.Field("scrollRect", &HolidayPassScene::scrollRect);
        t.Field("offer", &HolidayPassScene::offer);
        t.Field("standing", &HolidayPassScene::standing);
        t.Action("OnClickBuy", &HolidayPassScene::OnClickBuy);
    }

    void OnWake() override { LatePurchases::Follow(this, &HolidayPassScene::ShowSteps); }
    // The rows have to be filled before the list can scroll to one of them.
    void OnSet(const Data&) override {
        ShowSteps();
        ScrollToNext();
    }

  private:
    HolidayRecord& Userdata() const { return Holiday().Record(); }
    const std::vector<BattlePassItemData>& Items() const { return Userdata().Rules().steps; }
    const ShopItemData& ShopItem() const { return Userdata().Rules().premium; }
    HolidayPassStep StepAt(int index, bool isPremium) const { return {Holiday(), index, isPremium}; }

    // The same number reads as stars or as a level, depending on the season: 12 becomes a star
    // sprite with 12, or the word for level with 12.
    std::string Caption(int level) const {
        return Holiday().passCountsStars
                   ? fmt::format("<sprite=UI/star_normal> {}", level)
                   : fmt::format("{0} {1}", LocalizeUtils::GetText(LocalizeKey::GAMEPLAY_LEVEL), level);
    }

    void ShowSteps() {
        Fill<BattlePassItemUI>(
            *scrollRect->content, Items(),
            [&](BattlePassItemUI& view, const BattlePassItemData& step, int i) {
                view.Object().name = "step_" + std::to_string(i);
                // The click handlers copy i, since they run long after this function and its
                // references are gone.
                view.SetData(step, Caption(step.wave), StepAt(i, false).GetState(),
                             StepAt(i, true).GetState(), {this, "free", [this, i] { HandleOnClickFree(i); }},
                             {this, "premium", [this, i] { HandleOnClickPremium(i); }},
                             SaleGoods::KeysOfStep(ShopItem(), step));
                view.DimUnclaimable(StepAt(i, false).GetState(), StepAt(i, true).GetState());
            });
        offer->Show(ShopItem(), Userdata().IsBattlePassPremium);
        // Points below 0 are shown as 0; GetState still compares the real number.
        standing->Show(Caption(std::max(Userdata().PassPoints(), 0)));
    }

    // Looks for the first step with something left to take. Without the premium pass a step is
    // done once its free side is received: with steps 0 and 1 taken it goes to 2. With the pass,
    // an untaken premium reward at 0 brings it back to 0. If all are done, next equals count.
    void ScrollToNext() {
        const int count = static_cast<int>(std::ssize(Items()));
        const auto isEmpty = [this](int i) {
            using enum PassRewardUI::State;
            return StepAt(i, false).GetState() == Received &&
                   (!Userdata().IsBattlePassPremium || StepAt(i, true).GetState() == Received);
        };
        int next = 0;
        while (next < count && isEmpty(next)) ++next;
        BattlePassItemUI::ShowNext(*scrollRect, next, count);
    }

    void HandleOnClickFree(int index) { Give(StepAt(index, false)); }

    // A claimable step in which a gift is still to be chosen stops with a notice, and nothing is
    // marked as claimed. Steps in another state fall through to Give, which ignores them.
    void HandleOnClickPremium(int index) {
        const HolidayPassStep step = StepAt(index, true);
        const std::vector<GiftItem>& offered = step.Row().premium;
        const std::vector<std::string> keys = SaleGoods::KeysOfStep(ShopItem(), step.Row());
        // A gift and its key are matched by position, so KeysOfStep has to answer one key for each
        // premium gift, in the same order.
        for (size_t i = 0; i < offered.size(); ++i)
            if (step.GetState() == HolidayPassStep::State::Claimable &&
                RewardUtils::IsPlayersChoice(offered[i]) &&
                !BaseUser::Instance().ShopData.GetItemSelected(keys[i]))
                return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::require_select_item));
        Give(step);
    }

    // Both sides are given here, and this check is what keeps a second touch from claiming twice.
    // Claim comes before GiveGifts because it works out the gifts, and the redraw comes last so
    // that it shows the new state.
    void Give(const HolidayPassStep& step) {
        if (step.GetState() != HolidayPassStep::State::Claimable) return;
        const std::vector<GiftItem> gifts = step.Claim();
        RewardUtils::GiveGifts(gifts, true,
                               step.isPremium ? Holiday().sources.passPremium : Holiday().sources.passFree);
        HudTextManager::Instance().ShowGifts(gifts);
        ShowSteps();
    }

    // The keys of all steps are handed over before the purchase begins, not just those of steps
    // already reached.
    void OnClickBuy() {
        if (Userdata().IsBattlePassPremium || !EventService::RequireEventOn(season)) return;
        for (const BattlePassItemData& step : Items())
            SaleGoods::SetAsideChoices(SaleGoods::KeysOfStep(ShopItem(), step));
        ShopService::Buy(ShopItem(), {this, &HolidayPassScene::OnBought});
    }

    // A failed purchase changes nothing here. After a successful one the list is drawn and
    // scrolled again, since premium rewards of earlier steps may now be open and ScrollToNext can
    // lead back to them.
    void OnBought(bool isBought, const std::vector<GiftItem>& gifts) {
        if (!isBought) return;
        Popups::ShowGiftPopup(gifts);
        BaseUser::AskForBackup(fmt::format("[{}] Auto save when unlock premium level pass", Holiday().name));
        ShowSteps();
        ScrollToNext();
    }
};
REGISTER_COMPONENT(HolidayPassScene);

// ---- nobody uses these names at present ----
using UIChristmasBattlePassItem = BattlePassItemUI;
using UINewYearBattlePassItem = BattlePassItemUI;
using UIHalloweenBattlePassItem = BattlePassItemUI;
using ChristmasLevelPassScene = HolidayPassScene;
using NewYearLevelPassScene = HolidayPassScene;
using VirenLevelPassScene = HolidayPassScene;
