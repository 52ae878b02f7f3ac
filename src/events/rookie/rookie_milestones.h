// What a newcomer's medals lead to: a bar with seven milestones, and for each a gift and an offer.
#pragma once
#include "data/records/rookie_rush.h"
#include "engine/canvas/canvas.h"

class SaleBundle;
class SaleBundleGiftItemUI;

ENUM(StateItemBonusRewardRookieRush, Lock, GetMore, Inactive)

// The gift of a milestone, by its place on the bar.
struct RookieMilestone {
    int index = 0;

    static std::vector<RookieMilestone> All();
    bool IsReached() const;
    // It is his, and he has not taken it.
    bool IsWaiting() const;
    // What it is for him: rubies in place of a hero whom he has.
    BaseItem Gift() const;
    // Gives it and answers it; with Zivado her sale begins.
    std::vector<GiftItem> Claim() const;
};

// The gift of a milestone and, beside it, what the store offers with it. It lies over the screen.
class RushOfferUI final : public Component {
  public:
    Ref<SceneObject> _content;
    Ref<SaleBundleGiftItemUI> _itemClaim;
    Ref<Button> _btnClaim;
    Ref<SaleBundle> offer;
    Ref<Label> _textProfit;
    Event<> closed;
    Event<> saleBegun;  // he has seen that he has won Zivado
    static void Describe(Type<RushOfferUI>& t);

    void ShowPopup(int index);
    void OnClickBtnClaim();
    void OnClickBtnClose();
    void Hide();

  private:
    void LoadDataRewardBonus();
    void ShowClaimButton();
    void LoadDataRewardOffer();
    void OpenFlashSale();
    int _indexBonusItem = 0;
};

class RookieMilestoneUI final : public Component {
  public:
    Ref<Image> _iconReward;
    Ref<Label> _textQuantityReward, _textValueTriggerCondition;
    Ref<SceneObject> _panelGetMore, _iconLock, _halo, dot, taken;
    Ref<Image> frame;
    static void Describe(Type<RookieMilestoneUI>& t);

    void SetData(int index, RushOfferUI& offerUI);
    static StateItemBonusRewardRookieRush GetStateItemBonus(int index);

  private:
    void OnClickBtnItem();
    Ref<RushOfferUI> _offerUI;
    int _index = 0;
};

class RookieMilestoneBar final : public Component {
  public:
    static constexpr int _maxValue = 350;  // medals that fill it
    Ref<Image> _fillBar;
    Ref<SceneObject> _star;  // at the end of what is filled
    Ref<Label> _textMedal;
    Ref<SceneObject> milestones;  // at the left end of the bar; its first child is their model
    Ref<RushOfferUI> _offerUI;
    static void Describe(Type<RookieMilestoneBar>& t);

    void UpdateFillBar();
    void SetDataBonus();

  private:
    void WaitFillAmount(float amount);
    void ShowFill(float amount);
};
