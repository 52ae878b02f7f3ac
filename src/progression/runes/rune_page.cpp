/*
 * Decides what the rune page shows, and keeps the bag, the slots and the hero's numbers in step
 * with it. RunePanels hands its panels a callback to its own SetData, so a report from a panel
 * comes back there and either opens another panel or refreshes what the change has touched. The
 * page passes the hero down and sends clicks in the bag the same way, as Menu reports.
 * _lastRuneItems is what the next equip notice is measured against, so a change that is not to be
 * told must renew it first.
 */
#include "progression/runes/rune_page.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "engine/core/strings.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_utils.h"
#include "progression/heroes/hero_info.h"
#include "progression/runes/rune_bag.h"
#include "progression/runes/rune_menu.h"
#include "progression/runes/rune_slots.h"
#include "progression/runes/rune_utils.h"
#include "rewards/hud_text.h"

REGISTER_COMPONENT(RunePanels);
REGISTER_COMPONENT(RuneSceneContent);

void RunePanels::Describe(Type<RunePanels>& t) {
    t.Base<Component>();
    t.Field("Items", &RunePanels::Items);
    t.Field("runeContent", &RunePanels::runeContent);
    t.Field("runeHeroContent", &RunePanels::runeHeroContent);
    t.Field("menuLeft", &RunePanels::menuLeft);
    t.Field("heroPanel", &RunePanels::heroPanel);
    t.Field("idleGo", &RunePanels::idleGo);
    t.Field("heroDetails", &RunePanels::heroDetails);
    t.Field("_runeNotice", &RunePanels::_runeNotice);
    t.Field("_emptyRuneNotice", &RunePanels::_emptyRuneNotice);
    t.Field("_noticeColor", &RunePanels::_noticeColor);
    t.Action("ShowSellRune", &RunePanels::ShowSellRune);
    t.Action("OnEquipmentItemClick", &RunePanels::OnEquipmentItemClick);
}

// The worn runes are noted first, so that the next notice compares this hero with himself and not
// with the hero shown before.
void RunePanels::SetData(int hero) {
    heroId = hero;
    _lastRuneItems = OwnedRunes::WornBy(heroId);
    heroPanel->SetData(heroId);
    ReloadUI();
}

// Leaves _lastRuneItems alone, so that ShowRuneEquipNotice can still compare after it.
void RunePanels::ReloadUI() {
    Open(RuneReport::Menu, NO_RUNE);
    runeContent->LetGoOfRune(NO_RUNE);
    heroDetails->SetData(heroId);
    ShowNotice();
}

void RunePanels::ShowNotice() {
    const bool hasRunes = !OwnedRunes::Record().UnwornRunes().empty();
    _runeNotice->SetActive(hasRunes);
    _emptyRuneNotice->SetActive(!hasRunes);
}

// The slots stay beside every panel but the sale, which needs their room.
void RunePanels::Open(RuneReport type, RuneId rune) {
    // SetData is overloaded, so the cast has to name the one that takes a report.
    const RuneCallback despatch{this,
                                static_cast<void (RunePanels::*)(RuneReport, RuneId)>(&RunePanels::SetData)};
    // The number of the report is the index into Items, so enum and list must keep the same order.
    // For Compose, index 1, panels 0 and 1 are active; for Sell, index 3, only panel 3 is. A
    // report without a panel makes at() below throw.
    const auto open = static_cast<size_t>(type);
    for (size_t i = 0; i < Items.size(); ++i)
        Items[i]->Object().SetActive(i == open || (i == 0 && type != RuneReport::Sell));
    const bool isMenu = type == RuneReport::Menu;
    idleGo->SetActive(isMenu && rune == NO_RUNE);
    menuLeft->Object().SetActive(isMenu && rune != NO_RUNE);
    Items.at(open)->SetData(rune, despatch, heroId);
    if (isMenu) menuLeft->SetData(rune, despatch, heroId);
}

void RunePanels::SetData(RuneReport actionType, RuneId data) {
    using enum RuneReport;
    switch (actionType) {
        case Menu:
        case Compose:
        case Enhance:
        case Sell:
            return Open(actionType, data);
        case Equip:
        case Unequip:
            runeContent->ReloadData();
            ReloadUI();
            return ShowRuneEquipNotice();
        case Exit:
            return ReloadUI();
        case ComposeComplete:
            runeContent->ReloadData();
            return ShowGrownRunes();
        case EnhanceComplete:
            runeContent->ReloadItemData(data);
            return ShowGrownRunes();
        case SellComplete:
            runeContent->GoOnToNextRune();
            // The sale stays open for further runes until no unworn one is left.
            if (OwnedRunes::Record().UnwornRunes().empty()) ReloadUI();
            return;
        case UnequipOtherSet:
            return;
    }
}

// Items[0] is left out: the slots also show beside other panels and are no step to go back from.
// The first active panel takes the step.
bool RunePanels::GoBack() {
    std::vector<RuneContentUI*> panels{menuLeft.Get()};
    for (size_t i = 1; i < Items.size(); ++i) panels.push_back(Items[i].Get());
    const auto open =
        std::ranges::find_if(panels, [](auto* panel) { return panel->Object().IsSelfActive(); });
    if (open == panels.end()) return false;
    (*open)->GoBack();
    return true;
}

// What a worn rune has gained must not be told as part of the next change.
void RunePanels::ShowGrownRunes() {
    _lastRuneItems = OwnedRunes::WornBy(heroId);
    runeHeroContent->ReloadData();
}

void RunePanels::ShowRuneEquipNotice() {
    // The exchange returns the old runes and stores the new ones at once, so the next notice
    // starts from here.
    const std::vector<RuneItem> before = std::exchange(_lastRuneItems, OwnedRunes::WornBy(heroId));
    const std::string text = HeroRuneSetStats::GetStatsFormat(
        before, _lastRuneItems, _noticeColor.at(EQUIP_COLOR_INDEX), _noticeColor.at(UNEQUIP_COLOR_INDEX));
    // Each notice line ends in a line break, so splitting leaves an empty piece behind the last
    // one, which is dropped.
    std::vector<std::string> lines;
    for (std::string_view line : Split(text, '\n'))
        if (!line.empty()) lines.emplace_back(line);
    HudTextManager::Instance().ShowGainOf(runeHeroContent->Object(), lines, true);
}

void RunePanels::OnEquipmentItemClick() {
    Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::NOTIFY_EQUIPMENT_ITEM));
}

// ---- the page ----

void RuneSceneContent::Describe(Type<RuneSceneContent>& t) {
    t.Base<ITabContentHeroInfo>();
    t.Field("runeContent", &RuneSceneContent::runeContent);
    t.Field("runePanels", &RuneSceneContent::runePanels);
    t.Field("runeSetController", &RuneSceneContent::runeSetController);
    t.Field("menuLeft", &RuneSceneContent::menuLeft);
    t.Field("heroStage", &RuneSceneContent::heroStage);
    t.Action("OnClickBuyRuneBtn", &RuneSceneContent::OnClickBuyRuneBtn);
}

void RuneSceneContent::OnEnable() {
    ITabContentHeroInfo::OnEnable();
    heroStage->SetActive(false);
}

void RuneSceneContent::OnDisable() {
    ITabContentHeroInfo::OnDisable();
    if (heroStage) heroStage->SetActive(true);
}

// The bag learns the hero before it loads its runes. The panels come last, because their SetData
// makes the bag let go of its rune.
void RuneSceneContent::SetData(int heroId) {
    runeSetController->ShowRuneSets();
    runeContent->SetHeroSelected(heroId);
    runeContent->LoadData({this, &RuneSceneContent::HandleOnClickBagRune});
    runePanels->SetData(heroId);
}

void RuneSceneContent::GoToSummon() { SceneUtils::GoToShop(2, 0); }
