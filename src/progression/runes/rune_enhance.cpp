/*
 * Shows what the next level of a rune brings and costs, and tries for it once or again and again.
 * ShowDetails works out chance and spentItem for the coming try and Enhance uses just these, so
 * the details are worked out anew after each bought try. The try itself runs in the callback given
 * to ShopService: roll, record, price, display, in that order. isMultiEnhance marks an automatic
 * run, which shows the stop button, blocks the single try and picks other sounds.
 */
#include "progression/runes/rune_enhance.h"

#include "data/build_settings.h"
#include "data/formulas/random_utils.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/records/runes.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/widgets/reward_item_ui.h"
#include "home/rating.h"
#include "player/base_user.h"
#include "progression/heroes/level_up_scene.h"
#include "progression/runes/rune_utils.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(RuneEnhanceContent);

static int HighestRuneLevel() { return BuildSettings::Instance().LimitMaxEnhanceRune; }

void RuneEnhanceContent::Describe(Type<RuneEnhanceContent>& t) {
    t.Base<RuneContentUI>();
    t.Field("detailsLb", &RuneEnhanceContent::detailsLb);
    t.Field("detailsSetLb", &RuneEnhanceContent::detailsSetLb);
    t.Field("bonusLb", &RuneEnhanceContent::bonusLb);
    t.Field("detailsItem", &RuneEnhanceContent::detailsItem);
    t.Field("spentItemsUI", &RuneEnhanceContent::spentItemsUI);
    t.Field("itemUI", &RuneEnhanceContent::itemUI);
    t.Field("enhanceVFX", &RuneEnhanceContent::enhanceVFX);
    t.Field("stopMultiEnhanceGo", &RuneEnhanceContent::stopMultiEnhanceGo);
    t.Field("enhanceOnceBtn", &RuneEnhanceContent::enhanceOnceBtn);
    t.Field("enhanceAllBtn", &RuneEnhanceContent::enhanceAllBtn);
    t.Field("s_enhance_success", &RuneEnhanceContent::s_enhance_success);
    t.Field("s_enhance_multi_success", &RuneEnhanceContent::s_enhance_multi_success);
    t.Field("s_enhance_fail", &RuneEnhanceContent::s_enhance_fail);
    t.Field("s_enhance_multi_fail", &RuneEnhanceContent::s_enhance_multi_fail);
    t.Action("OnClickEnhanceBtn", &RuneEnhanceContent::OnClickEnhanceBtn);
    t.Action("OnClickEnhanceAllBtn", &RuneEnhanceContent::OnClickEnhanceAllBtn);
    t.Action("OnClickStopMultiEnhanceBtn", &RuneEnhanceContent::OnClickStopMultiEnhanceBtn);
    t.Action("OnClickExitBtn", &RuneEnhanceContent::OnClickExitBtn);
}

// ---- what it shows ----

void RuneEnhanceContent::SetData(RuneId chosen, RuneCallback answer, int hero) {
    RuneContentUI::SetData(chosen, std::move(answer), hero);
    ShowDetails();
}

void RuneEnhanceContent::ShowDetails() {
    // Cleared before anything can return, so a missing rune or unknown kind leaves no old price
    // behind, and RequireCanEnhance then refuses.
    spentItem.clear();
    const RuneItem* rune = Rune();
    const RuneItemData* kind = rune ? RuneRowOf(rune->id) : nullptr;
    if (!kind) return;
    const bool canGrow = rune->level < HighestRuneLevel();
    itemUI->SetData(rune);
    detailsLb->SetText(
        *Wording::Fill("{1} <color=#2C6E32>+{0}</color> ({2} <color=#2C6E32>{3}/{4}</color>)",
                       {rune->level, kind->MyName(), LocalizeUtils::GetText(LocalizeKey::GAMEPLAY_LEVEL),
                        rune->level, HighestRuneLevel()}));
    // Rates are kept under the level to be reached: a rune at level 4 asks for the rate of level
    // 5.
    chance = kind->GetSuccessRate(rune->level + 1);
    bonusLb->SetText(
        LocalizeUtils::GetFormattedText(LocalizeKey::RUNE_ENHANCE_RATE, {chance, rune->enhanceRatioBonus}));

    auto line = [rune](const StatValueItem& stat, std::string_view color) {
        return stat.type == StatValueType::BONUS_FROM_PASSIVE
                   ? RuneUtils::GetEnhanceDetailsRunePassive(rune->id, stat, color)
                   : RuneUtils::GetEnhanceDetails(stat, color);
    };
    const auto now = kind->GetBonus(rune->star, rune->level),
               next = kind->GetBonus(rune->star, rune->level + 1);
    // The rows pair now[i] with next[i], which relies on GetBonus listing the same stats in the
    // same order for both levels. At the top level the right side is "--" and next is not read.
    for (size_t i = 0; i < detailsItem.size(); ++i)
        if (i < now.size())
            detailsItem[i]->SetData(line(now[i], ""), canGrow ? line(next[i], "green") : "--");
        else
            detailsItem[i]->SetData("", "");

    // Two set stats are joined as "a,b". A kind without any leaves the whole label empty, heading
    // included.
    std::string set;
    for (const StatValueItem& stat : kind->GetBonusSet())
        set += (set.empty() ? "" : ",") + RuneUtils::GetDetailsSet(stat);
    detailsSetLb->SetText(
        set.empty()
            ? ""
            : LocalizeUtils::GetFormattedText(LocalizeKey::RUNE_SET_OF, {kind->numberBonus}) + "\t" + set);

    spentItem = kind->PriceToEnhance(rune->star, rune->level + 1);
    for (size_t i = 0; i < spentItemsUI.size(); ++i) {
        spentItemsUI[i]->SetActive(i < spentItem.size());
        if (i < spentItem.size()) spentItemsUI[i]->SetPrice(spentItem[i]);
    }
    // Both buttons carry the price of one try, because an automatic run pays for each try
    // separately.
    for (const Ref<Button>& button : {enhanceOnceBtn, enhanceAllBtn})
        PriceButton::Show(button->Object(), spentItem);
}

void RuneEnhanceContent::SetMultiEnhance(bool isOn) {
    isMultiEnhance = isOn;
    stopMultiEnhanceGo->SetActive(isOn);
    enhanceOnceBtn->isInteractable = !isOn;
}

// ---- its buttons ----

void RuneEnhanceContent::OnClickEnhanceBtn() {
    // Ends an automatic run first, so that just one try follows the press.
    OnClickStopMultiEnhanceBtn();
    Enhance();
}

void RuneEnhanceContent::OnClickEnhanceAllBtn() {
    // A second press while a run is going starts it afresh instead of letting two loops spend side
    // by side.
    StopAll();
    Start(IEAutoEnhance());
}

void RuneEnhanceContent::OnClickStopMultiEnhanceBtn() {
    // Stopping the routine keeps it from reaching its own last line, so the flag and the buttons
    // must be reset here.
    StopAll();
    SetMultiEnhance(false);
}

// The first try comes at once and the others 1.5 seconds apart, so the fifth comes 6 seconds after
// the first. The run ends by itself as soon as Enhance refuses.
Routine RuneEnhanceContent::IEAutoEnhance() {
    SetMultiEnhance(true);
    while (Enhance()) co_await Seconds(1.5f);
    SetMultiEnhance(false);
}

// ---- a try ----

bool RuneEnhanceContent::RequireCanEnhance() const {
    // The lines below read Rune() without asking again, so a missing rune must be turned away
    // here.
    if (!Rune()) {
        Popups::ShowNotifyError();
        return false;
    }
    // An empty price list must be refused explicitly, as all_of is true for an empty range and
    // would let the try through for nothing.
    const bool canPay =
        !spentItem.empty() && std::all_of(spentItem.begin(), spentItem.end(), [](auto& price) {
            return BaseUser::Instance().MoneyData.RequirePrice(price, {}, AnalyticsConstants::rune_enhance);
        });
    if (Rune()->level < HighestRuneLevel()) return canPay;
    Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::LIMIT_LEVEL));
    return false;
}

bool RuneEnhanceContent::Enhance() {
    if (!RequireCanEnhance()) return false;
    // The roll needs the chance as it stood before the try. FinishTry must come before
    // ShowDetails, because it pays spentItem, which ShowDetails replaces with the price of the
    // next try.
    auto attempt = [this](bool isBought) {
        if (!isBought) return;
        const bool isSuccess = RandomEnhanceResult();
        FinishTry(isSuccess);
        ShowDetails();
        PlayAnimationEnhance(isSuccess);
        if (isSuccess) Report(RuneReport::EnhanceComplete, data);
    };
    ShopService::EnhanceRune(spentItem, {this, "EnhanceRune", attempt});
    // True tells only that the try was handed to the shop; whether it was bought is settled in the
    // callback.
    return true;
}

bool RuneEnhanceContent::RandomEnhanceResult() const {
    // The number is built from the rune's id, its level and its bonus in half steps: id 7 at level
    // 3 with a bonus of 2.5 gives (700 + 3) * 1000 + 5 = 703005. It stays the same until one of
    // the three changes.
    const OwnLuck luck("rune",
                       (data * 100 + Rune()->level) * 1000 + std::lround(Rune()->enhanceRatioBonus * 2));
    // With a chance of 40 and a bonus of 5, a roll below 45 succeeds. A sum above 100 cannot fail,
    // and a sum of 0 cannot succeed.
    return RandomUtils::RangeFloat(0, 100, otherDice) < chance + Rune()->enhanceRatioBonus;
}

void RuneEnhanceContent::FinishTry(bool isSuccess) {
    Rune()->Enhance(isSuccess);
    // Copied after the try is entered, so the event below carries the rune's new state.
    const RuneItem rune = *Rune();
    OwnedRunes::Save(isSuccess && OwnedRunes::Record().IsWornInCurrentSet(data));
    for (const BaseItem& price : spentItem)
        RewardUtils::PayPrice(price, true, AnalyticsConstants::rune_enhance, std::to_string(rune.id));
    EventManager::RuneEnhanced(rune, isSuccess);
    CelebrateTopLevel();
}

// The equality is met only by the try that reaches the top, since RequireCanEnhance turns away a
// rune that is already there.
void RuneEnhanceContent::CelebrateTopLevel() const {
    if (Rune()->level == HighestRuneLevel() &&
        RatingService::Instance().IsMomentToAsk(RatingType::RUNE_ENHANCE))
        SSSceneManager::Instance().PopUp(SceneNameConstants::HeroLevelUpScene,
                                         RuneLevelUpData{{*Rune()}, {}});
}

void RuneEnhanceContent::PlayAnimationEnhance(bool isSuccess) {
    SceneObject& cell = itemUI->Object();
    ShowEffect(*enhanceVFX.at(isSuccess ? 0 : 1), *itemUI);
    // Tries can follow each other quickly; the last punch is stopped so that two do not pull at
    // the cell together.
    Tween::Stop(cell);
    if (isSuccess) {
        Tween::PunchScale(cell, {0.3f, 0.3f}, 0.4f, 6).RealTime();
        SoundManager::Instance().PlaySound(isMultiEnhance ? s_enhance_multi_success : s_enhance_success);
    } else {
        Tween::PunchMove(cell, {12, 0}, 0.4f, 16).RealTime();
        SoundManager::Instance().PlaySound(isMultiEnhance ? s_enhance_multi_fail : s_enhance_fail);
    }
}
