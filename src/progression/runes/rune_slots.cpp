/*
 * Shows what a hero wears and lets the player switch between rune sets or buy a locked one.
 * WornSlots reads its runes from the record on every reload and reports a touched rune as the new
 * choice. RuneSetController writes the chosen set to the record, saves it and has the hero scene
 * update itself. A locked set goes from its tab through a question to payment, and then the tabs
 * are drawn again.
 */
#include "progression/runes/rune_slots.h"

#include "data/names/analytics_names.h"
#include "data/names/constants.h"
#include "data/names/loc_keys.h"
#include "data/records/runes.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "player/base_user.h"
#include "progression/heroes/hero_scene.h"
#include "progression/runes/rune_bag.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(WornSlots);
REGISTER_COMPONENT(SlotsOwner);
REGISTER_COMPONENT(RuneSetTabItemUI);
REGISTER_COMPONENT(RuneSetController);

// ---- slots ----

void WornSlots::Describe(Type<WornSlots>& t) {
    t.Base<RuneContentUI>();
    t.Field("RunesUI", &WornSlots::RunesUI);
    t.Field("runeListItem", &WornSlots::runeListItem);
    t.Field("_tabBar", &WornSlots::_tabBar);
}

void WornSlots::SetData(RuneId rune, RuneCallback answer, int hero) {
    RuneContentUI::SetData(rune, std::move(answer), hero);
    ReloadData();
}

void WornSlots::ReloadData() {
    // The place of a cell in RunesUI is the number of its slot, so the order of that list matters.
    // The number goes up only after it was used for both the rune and the cell.
    for (int slot = 0; const Ref<RuneItemUI>& cell : RunesUI) {
        const RuneItem* rune = OwnedRunes::Record().GetHeroRune(heroId, slot);
        cell->SetData(rune, {this, &WornSlots::HandleOnClick}, slot++);
        // The test for a rune keeps empty slots unchecked, also when no rune is chosen.
        cell->SetActiveCheck(rune && rune->uId == data);
    }
}

void WornSlots::HandleOnClick(RuneId rune, int) {
    if (rune == NO_RUNE) return;
    // The tab changes before the report: the page opens with no rune chosen, so a choice reported
    // earlier could be wiped out again.
    if (_tabBar->activeIndex != Constants::HERO_INFO_RUNE_TAB)
        _tabBar->SetSelected(Constants::HERO_INFO_RUNE_TAB);
    Report(RuneReport::Menu, rune);
    runeListItem->MarkRune(rune);
}

void SlotsOwner::Describe(Type<SlotsOwner>& t) {
    t.Base<Component>();
    t.Field("heroLevelLb", &SlotsOwner::heroLevelLb);
    t.Field("heroLargeImg", &SlotsOwner::heroLargeImg);
}

void SlotsOwner::SetData(int heroId) {
    const HeroItem* hero = BaseUser::Instance().ProgressData.GetHeroItem(heroId);
    // An unknown hero leaves the last picture and level as they are.
    if (!hero) return;
    // A hero at level 0 is shown with level 1.
    heroLevelLb->SetText(Wording::Number(std::max(hero->level, 1)));
    heroLargeImg->sprite = Sprite::Find(PathUtils::HeroLargeIcon(heroId, 0));
    heroLargeImg->isGrey = !hero->IsUnlocked();
}

// ---- sets ----

void RuneSetTabItemUI::Describe(Type<RuneSetTabItemUI>& t) {
    t.Base<Component>();
    t.Field("setIndex", &RuneSetTabItemUI::setIndex);
    t.Field("lockGo", &RuneSetTabItemUI::lockGo);
    t.Action("OnClickUnlock", &RuneSetTabItemUI::OnClickUnlock);
}

void RuneSetTabItemUI::SetData(bool isUnlock, Callback<int> unlock) {
    onClickUnlock = std::move(unlock);
    lockGo->SetActive(!isUnlock);
}

void RuneSetController::Describe(Type<RuneSetController>& t) {
    t.Base<Component>();
    t.Field("heroScene", &RuneSetController::heroScene);
    t.Action("OnTabBarChanged", &RuneSetController::OnTabBarChanged);
}

void RuneSetController::ShowRuneSets() {
    const RuneData& runes = OwnedRunes::Record();
    // Selecting the set that the record already names makes OnTabBarChanged return early, so
    // drawing the tabs does not save.
    Get<TabBar>()->SetSelected(runes.SetsIndex());
    Object().ForEach<RuneSetTabItemUI>([&](RuneSetTabItemUI& tab) {
        tab.SetData(runes.CheckUnlockRuneSet(tab.setIndex), {this, &RuneSetController::HandleOnClickUnlock});
    });
}

void RuneSetController::OnTabBarChanged(int index) {
    if (index == OwnedRunes::Record().SetsIndex()) return;
    OwnedRunes::Record().SetSetsIndex(index);
    OwnedRunes::Save(true);
    heroScene->UpdateUI();
}

void RuneSetController::HandleOnClickUnlock(int setIndex) {
    const auto* row = BaseData::Instance().GetTableRow<TableKind::RuneSummon>(0);
    // Indices start at 0 and the price fields at 1, so index 2 takes itemUnlockSet3, index 3 takes
    // itemUnlockSet4 and anything higher itemUnlockSet5. The first two sets have no price here.
    if (!row || setIndex < 2) return;
    const auto price = setIndex == 2   ? row->itemUnlockSet3
                       : setIndex == 3 ? row->itemUnlockSet4
                                       : row->itemUnlockSet5;
    if (!price) return;
    // Its tab has no room for the price, so the question names it, also to who cannot pay.
    auto answer = [this, setIndex, price](bool isSure) {
        // The money is checked only after a yes. Payment comes before the unlocking, and
        // ShowRuneSets then lifts the lock from the tab.
        if (!isSure ||
            !BaseUser::Instance().MoneyData.RequirePrice(*price, {}, AnalyticsConstants::RUNE_UNLOCK_SET))
            return;
        RewardUtils::PayPrice(*price, true, AnalyticsConstants::RUNE_UNLOCK_SET);
        OwnedRunes::Record().SetUnlockSet(setIndex);
        ShowRuneSets();
    };
    Popups::AskToBuy(LocalizeUtils::GetText(LocalizeKey::RUNE_REQUIRE_UNLOCK_SET), *price,
                     {this, "HandleOnClickUnlock", answer});
}
