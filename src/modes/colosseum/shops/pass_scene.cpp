// The popup of a pass of the colosseum: the stages side by side, the free rewards above the premium ones.
#include "cloud/player_cloud.h"
#include "cloud/rankings/season_rankings.h"
#include "engine/animation/tween.h"
#include "events/battle_pass.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_controller.h"
#include "framework/time/time_remain_ui.h"
#include "modes/colosseum/shops/colosseum_pass_info.h"
#include "modes/colosseum/stage_name.h"
#include "modes/shared/base_scroll_view_enhanced.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "shop/screen/shop_item.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"

// One reward of a stage, beside its PassRewardUI.
class ChildItemColosseumPass final : public Component {
  public:
    // The free and the premium view of a stage are both of this class; this value alone decides
    // whose state, reward and claim a view deals with.
    ColosseumPassInfo::Track _typeReward = ColosseumPassInfo::Track::Normal;

    static void Describe(Type<ChildItemColosseumPass>& t) {
        t.Base<Component>();
        t.Field("_typeReward", &ChildItemColosseumPass::_typeReward);
    }

    void SetData(const ColosseumPassItemData& row, const ColosseumPassInfo& info) {
        using enum PassRewardUI::State;
        stage = &row;
        pass = &info;
        // Claimed is asked before locked, so a reward that he has taken shows as received whatever
        // the lock says.
        const auto state = pass->IsClaimed(row.id, _typeReward)  ? Received
                           : pass->IsLocked(row.id, _typeReward) ? Locked
                                                                 : Claimable;
        PassRewardUI& view = *Get<PassRewardUI>();
        view.SetData(ColosseumPassInfo::Reward(row, _typeReward), state,
                     {this, &ChildItemColosseumPass::OnClickBtnClaimColosseumCurrency});
        // The same view is filled again after a claim. Without the stop and the reset, a reward
        // just taken would go on pulsing or stay at whatever size the pulse had reached.
        Tween::Stop(*view.outlight);
        view.outlight->SetScale({1, 1});
        if (state == Claimable)
            Tween::Scale(*view.outlight, {1.05f, 1.05f}, 0.5f).Repeat(-1).Yoyo().RealTime();
    }

  private:
    // Claim itself turns down a locked or taken reward with an empty list, so the state is not
    // checked here. The view is drawn again after it, to pick up the new state, and gifts are
    // announced only when there are some.
    void OnClickBtnClaimColosseumCurrency() {
        const std::vector<GiftItem> gifts = pass->Claim(*stage, _typeReward);
        SetData(*stage, *pass);
        if (!gifts.empty()) HudTextManager::Instance().ShowGifts(gifts);
    }

    const ColosseumPassItemData* stage = nullptr;
    const ColosseumPassInfo* pass = nullptr;
};
REGISTER_COMPONENT(ChildItemColosseumPass);

// A cell of the scroll view: one stage with both of its rewards. It keeps no stage of its own and
// can be filled again with another.
class ItemColosseumPass final : public Component {
  public:
    Ref<Label> _textStage;
    Ref<SceneObject> reachedGo;
    Ref<ChildItemColosseumPass> _normalItem, _premiumItem;

    static void Describe(Type<ItemColosseumPass>& t) {
        t.Base<Component>();
        t.Field("_textStage", &ItemColosseumPass::_textStage);
        t.Field("reachedGo", &ItemColosseumPass::reachedGo);
        t.Field("_normalItem", &ItemColosseumPass::_normalItem);
        t.Field("_premiumItem", &ItemColosseumPass::_premiumItem);
    }

    void SetDataItem(const ColosseumPassItemData& stage, const ColosseumPassInfo& pass) {
        Object().name = "step_" + std::to_string(stage.id);
        // Row ids count from 1, while ColosseumStageName expects a count from 0 and adds the 1
        // itself: id 5 is passed as 4 and reads 5.
        _textStage->SetText(ColosseumStageName(stage.id - 1));
        // The free track is asked because its lock tells whether the stage is reached; the premium
        // one can also be locked for want of the purchase.
        reachedGo->SetActive(!pass.IsLocked(stage.id, ColosseumPassInfo::Track::Normal));
        _normalItem->SetData(stage, pass);
        _premiumItem->SetData(stage, pass);
    }
};
REGISTER_COMPONENT(ItemColosseumPass);

class ScrollViewColosseumPass final : public BaseScrollViewEnhanced {
  public:
    static void Describe(Type<ScrollViewColosseumPass>& t) { t.Base<BaseScrollViewEnhanced>(); }

    // Has to run before the other methods that need `pass`, as they read it without a check.
    void SetDataColosseumPassReward(const ColosseumPassInfo& info) {
        pass = &info;
        _dataColosseumPassRewards = info.Stages();
        UpdateStatePremiumItemReward();
    }
    // It stands behind the last stage that he has emptied.
    void UpdateStatePremiumItemReward() {
        // Reloaded before the jump, so that cells show their new state, such as premium rewards
        // that a purchase has just unlocked.
        enhancedScroller().Reload();
        const auto& record = BaseUser::Instance().ColosseumUserData.Pass(pass->id);
        const auto next = std::ranges::find_if(
            _dataColosseumPassRewards, [&](const auto* stage) { return record.IsWaiting(stage->id); });
        // If the first waiting stage has index 4, the list jumps to 3, which is emptied. If none
        // is waiting, `next` is the end, so with 30 stages the jump goes to 29, the last.
        enhancedScroller().JumpTo(static_cast<int>(next - _dataColosseumPassRewards.begin()) - 1);
    }

    int GetNumberOfCells() const override { return static_cast<int>(_dataColosseumPassRewards.size()); }
    void SetDataItem(SceneObject& cell, int dataIndex) override {
        cell.Get<ItemColosseumPass>()->SetDataItem(
            *_dataColosseumPassRewards.at(static_cast<size_t>(dataIndex)), *pass);
    }

  private:
    const ColosseumPassInfo* pass = nullptr;
    std::vector<const ColosseumPassItemData*> _dataColosseumPassRewards;
};
REGISTER_COMPONENT(ScrollViewColosseumPass);

// One class serves both passes: _colosseumPassId picks the ColosseumPassInfo, and the rest is
// asked of that. Opening fills the whole popup, while a purchase refreshes just the button and the
// list.
class ColosseumPass final : public SSController {
  public:
    ColosseumPassId _colosseumPassId = ColosseumPassId::FirstPass;
    Ref<Button> _btnBuyPremium;
    Ref<PassStandingUI> standing;
    Ref<ScrollViewColosseumPass> _scrollViewColosseumPass;
    Ref<VipBonusUI> vipBonus;
    Ref<SceneObject> goTimeReset;
    Ref<TimeRemainUI> textTimeSeasonEnd;

    static void Describe(Type<ColosseumPass>& t) {
        t.Base<SSController>();
        t.Field("_colosseumPassId", &ColosseumPass::_colosseumPassId);
        t.Field("_btnBuyPremium", &ColosseumPass::_btnBuyPremium);
        t.Field("standing", &ColosseumPass::standing);
        t.Field("_scrollViewColosseumPass", &ColosseumPass::_scrollViewColosseumPass);
        t.Field("vipBonus", &ColosseumPass::vipBonus);
        t.Field("goTimeReset", &ColosseumPass::goTimeReset);
        t.Field("textTimeSeasonEnd", &ColosseumPass::textTimeSeasonEnd);
        t.Action("OnClickBtnBuyPremiumRewards", &ColosseumPass::OnClickBtnBuyPremiumRewards);
    }

    // A purchase that does not come back through OnBought still refreshes the popup this way.
    void OnWake() override { LatePurchases::Follow(this, &ColosseumPass::ShowAnew); }
    void OnSet(const Data&) override {
        ShowBuyButton();
        // The current stage counts from 0, so one less names the last stage behind him: at 7 the
        // label gets 6 and reads 7. A negative stage is raised to 0 first, and the label reads 0.
        standing->Show(
            ColosseumStageName(std::max(BaseUser::Instance().ColosseumUserData.CurrentStage(), 0) - 1));
        _scrollViewColosseumPass->SetDataColosseumPassReward(Pass());
        const ColosseumSeasonData& season = Season();
        goTimeReset->SetActive(season.isLive);
        // A countdown from an earlier opening may still be running, so it is stopped and not just
        // hidden.
        if (!season.isLive) return textTimeSeasonEnd->StopUpdateTimeRemain();
        textTimeSeasonEnd->EndsIn(season.GetTimeRemain());
    }

  private:
    static const ColosseumSeasonData& Season() {
        return PlayerCloud::Instance().colosseumRankings->currDataSeasonColosseum;
    }
    const ColosseumPassInfo& Pass() const { return ColosseumPassInfo::Of(_colosseumPassId); }

    void ShowBuyButton() {
        _btnBuyPremium->Object().SetActive(!Pass().IsPremium());
        vipBonus->SetActive(!Pass().IsPremium());
        // With the track bought there is no price to show, and having it on screen counts as seen.
        // Below this line Product() is used without a check, so the pass needs a row for sale in
        // its table.
        if (Pass().IsPremium()) return BaseUser::Instance().ColosseumUserData.SeePremium(_colosseumPassId);
        vipBonus->SetData(Pass().Product()->vipPoint);
        _btnBuyPremium->Object().GetInChildren<Label>()->SetText(
            IAPManager::Instance().GetPrice(*Pass().Product()));
    }

    void OnClickBtnBuyPremiumRewards() {
        if (Pass().IsPremium()) return;
        // After a failed read his record may be of an earlier season, and the next good one would take the
        // track.
        const int season = Season().seasonId;
        // An id below 1 is refused on its own account, so that two unset zeros do not pass for the
        // same season. With season 5 in the cloud and 4 in the record nothing is bought either.
        if (season < 1 || season != BaseUser::Instance().ColosseumUserData.CurrentSeason())
            return Popups::ShowNotifyError();
        ShopService::Buy(*Pass().Product(), {this, &ColosseumPass::OnBought});
    }

    // The goods are not needed here: the popup reads the premium track back through IsPremium. A
    // failed purchase changes nothing, and no backup is asked for.
    void OnBought(bool isBought, const std::vector<GiftItem>&) {
        if (!isBought) return;
        BaseUser::AskForBackup(std::string(Pass().backupReason));
        ShowAnew();
    }
    // Follows both a purchase made here and a late one. What is skipped while the popup is
    // inactive is made up for by OnSet at the next opening.
    void ShowAnew() {
        if (!IsActive()) return;  // what is bought counts as seen here
        ShowBuyButton();
        _scrollViewColosseumPass->UpdateStatePremiumItemReward();
    }
};
REGISTER_COMPONENT(ColosseumPass);
using ColosseumPass1 = ColosseumPass;
