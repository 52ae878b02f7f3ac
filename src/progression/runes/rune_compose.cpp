/*
 * Fills the fusing panel from the chosen rune and turns the runes gathered for it into one rune of
 * a higher star. SetData gathers listCompose and spentItem; a click checks them again, asks first
 * if something precious would be lost, and then Compose changes the record before a routine plays
 * the show. The fusion is saved and paid for before the first picture moves, so closing the panel
 * midway costs only the picture. itemPlaces holds entries only while the show runs, which is how
 * EndFusion knows whether there is something to put back.
 */
#include "progression/runes/rune_compose.h"

#include "data/build_settings.h"
#include "data/game_limits.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "player/base_user.h"
#include "progression/runes/rune_utils.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(RuneComposeContent);

void RuneComposeContent::Describe(Type<RuneComposeContent>& t) {
    t.Base<RuneContentUI>();
    t.Field("detailsLb", &RuneComposeContent::detailsLb);
    t.Field("nameLb", &RuneComposeContent::nameLb);
    t.Field("composePriceLb", &RuneComposeContent::composePriceLb);
    t.Field("composeImg", &RuneComposeContent::composeImg);
    t.Field("button", &RuneComposeContent::button);
    t.Field("result", &RuneComposeContent::result);
    t.Field("items", &RuneComposeContent::items);
    t.Field("composeVFX", &RuneComposeContent::composeVFX);
    t.Field("s_compose_star", &RuneComposeContent::s_compose_star);
    t.Action("OnClickComposeBtn", &RuneComposeContent::OnClickComposeBtn);
    t.Action("OnClickExitBtn", &RuneComposeContent::OnClickExitBtn);
}

void RuneComposeContent::SetData(RuneId chosen, RuneCallback answer, int hero) {
    RuneContentUI::SetData(chosen, std::move(answer), hero);
    const RuneItem* rune = Rune();
    if (!rune) return;
    detailsLb->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::RUNE_COMPOSE_DETAILS,
                                                       {ConfigStatics::RUNE_MAX_NUMBER_COMPOSE}));
    nameLb->SetText(LocalizeUtils::GetRuneName(rune->id));
    listCompose = OwnedRunes::Record().GetListCompose(data);
    const bool isComplete = std::ssize(listCompose) >= ConfigStatics::RUNE_MAX_NUMBER_COMPOSE;
    // ShowFusion switches the button off, and this is the line that switches it on again. A lack
    // of runes does not block it but is told through whyNot.
    button->isInteractable = true;
    ButtonLook::Of(*button).whyNot = isComplete ? "" : detailsLb->Text();
    // With two runes found for three cells, the third cell gets the grey picture.
    for (size_t i = 0; i < items.size(); ++i)
        if (i < listCompose.size())
            items[i]->SetData(OwnedRunes::Find(listCompose[i]));
        else
            items[i]->ShowStandIn(*rune);

    // A rune of 3 stars is previewed with 4, and one already at the limit stays at the limit. The
    // price below is looked up by this resulting star, not by the present one.
    const int star = std::min(rune->star + 1, BuildSettings::Instance().LimitMaxStarRune);
    const RuneItem resultCompose(rune->id, rune->quantity, star, 0);
    if (isComplete)
        result->SetData(&resultCompose);
    else
        result->ShowStandIn(resultCompose);

    const RuneItemData* kind = RuneRowOf(rune->id);
    spentItem = kind ? kind->PriceToCompose(star) : std::nullopt;
    composePriceLb->SetText(spentItem ? Wording::Number(spentItem->quantity) : "");
    if (!spentItem) return;
    composeImg->sprite = PathUtils::GetIcon(spentItem->type, spentItem->id, 0, true);
    PriceButton::Show(button->Object(), *spentItem);
}

// The price is tested for presence first, because RequirePrice dereferences it. The click asks
// this once before the question and once after the answer, as things may have changed while the
// popup was open.
bool RuneComposeContent::CheckCanCompose() const {
    return spentItem && std::ssize(listCompose) >= ConfigStatics::RUNE_MAX_NUMBER_COMPOSE &&
           BaseUser::Instance().MoneyData.RequirePrice(*spentItem);
}

void RuneComposeContent::OnClickComposeBtn() {
    if (!CheckCanCompose()) return;
    std::vector<GiftItem> precious;
    for (RuneId rune : listCompose)
        if (const RuneItem* item = OwnedRunes::Find(rune); RuneUtils::IsPrecious(*item))
            precious.push_back(*item);
    if (precious.empty()) return Compose();
    auto answer = [this](bool isSure) {
        if (isSure && CheckCanCompose()) Compose();
    };
    Popups::Ask(QuestionKind::Loses, LocalizeUtils::GetText("rune/fuse_precious"),
                {this, "OnClickComposeBtn", answer}, LocalizeUtils::GetText("rune/fuse"),
                std::move(precious));
}

void RuneComposeContent::Compose() {
    FuseRunes();
    Start(ShowFusion());
}

void RuneComposeContent::FuseRunes() {
    RuneData& runes = OwnedRunes::Record();
    // The list is emptied as it is handed over, so CheckCanCompose refuses further clicks until
    // SetData gathers a new one.
    runes.ComposeRune(std::exchange(listCompose, {}));
    OwnedRunes::Save(runes.IsWornInCurrentSet(data));
    RewardUtils::PayPrice(*spentItem, true, AnalyticsConstants::RUNE_COMPOSE);
    PostEvent(this, EventID::ComposeRune, *Rune());
}

// The three draw back, rush into one, and the new rune springs out of the flash.
Routine RuneComposeContent::ShowFusion() {
    // kFlight is both the length of the flight and the wait after it, so the new rune appears just
    // as the cells arrive. The whole show takes 0.55 + 0.5 = 1.05 seconds.
    constexpr float kFlight = 0.55f, kCheer = 0.5f;
    SoundManager::Instance().PlaySound(s_compose_star);
    button->isInteractable = false;
    SSSceneManager::Instance().ShowLoading(0, 0, false);
    Report(RuneReport::ComposeComplete, data);
    result->ShowStandIn(*Rune());
    for (const auto& item : items) {
        // Each place is noted before its cell starts to move, in the order of items, since
        // EmptySlots looks it up by the same index.
        itemPlaces.push_back(item->Object().Position());
        Tween::Move(item->Object(), result->Object().Position(), kFlight).SetEase(Ease::InBack).RealTime();
    }
    co_await RealSeconds(kFlight);
    EmptySlots();
    result->SetData(Rune());
    ShowEffect(*composeVFX, *result);
    Tween::PunchScale(result->Object(), {0.45f, 0.45f}, kCheer, 6).RealTime();
    co_await RealSeconds(kCheer);
    EndFusion();
}

void RuneComposeContent::EmptySlots() {
    for (size_t i = 0; i < items.size(); ++i) {
        if (!items[i]) continue;  // the room is being pulled down
        // The tween has to stop first, or it would drag the cell away from the place it is given
        // next.
        Tween::Stop(items[i]->Object());
        items[i]->Object().SetPosition(itemPlaces[i]);
        items[i]->ResetData();
    }
}

void RuneComposeContent::EndFusion() {
    // No places means no show is running. Without this test, disabling an idle panel would hide a
    // loading cover that it never put up.
    if (itemPlaces.empty()) return;
    EmptySlots();
    itemPlaces.clear();
    SSSceneManager::Instance().HideLoading();
}

// When the panel goes away in mid-show the routine may never reach its own EndFusion, and the
// loading cover would stay.
void RuneComposeContent::OnDisable() { EndFusion(); }
