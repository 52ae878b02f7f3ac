/*
 * Lets the player place heroes in numbered slots and swap two slots by tapping them one after the
 * other. The slots hold who stands where, the figures and their buttons show it, and the outline
 * marks a slot that was tapped first. Enabling the screen fills the slots from the mode's record;
 * disabling it has the slots save the team, and SaveHeroSelected turns slots back into the record.
 * OnWake has to run before the rest, as it builds the slots and the outline that the other methods
 * dereference.
 */
#include "modes/shared/line_up_screen.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"
#include "framework/popups/popups.h"
#include "framework/sound/sound_manager.h"

void LineUpScreen::Describe(Type<LineUpScreen>& t) {
    t.Base<SSController>();
    t.Field("_btnSelectHero", &LineUpScreen::_btnSelectHero);
    t.Field("_parentBtnSelectHero", &LineUpScreen::_parentBtnSelectHero);
    t.Field("_parentUiHero", &LineUpScreen::_parentUiHero);
    t.Field("_parentSlot", &LineUpScreen::_parentSlot);
    t.Field("_outlineSelectHero", &LineUpScreen::_outlineSelectHero);
    t.Field("_contentBtnSelectHero", &LineUpScreen::_contentBtnSelectHero);
    t.Field("_inputSwapUiHero", &LineUpScreen::_inputSwapUiHero);
    t.Field("_spriteSlot", &LineUpScreen::_spriteSlot);
    t.Action("OnClickBtnStartBattle", &LineUpScreen::OnClickBtnStartBattle);
    t.Action("SlideLeft", &LineUpScreen::SlideLeft);
    t.Action("SlideRight", &LineUpScreen::SlideRight);
    t.Action("OnClickBack", &LineUpScreen::OnClickBack);
}

void LineUpScreen::OnWake() {
    _listSlotsHero.emplace(*_parentSlot, *_spriteSlot, Settings<TeamSize>());
    _listSlotsHero->SaveHeroSelectedCallback = {this, &LineUpScreen::SaveHeroSelected};
    _logicOutlineSelectHero.emplace(*_outlineSelectHero);
    // Both optionals have to be filled before this line, which dereferences them.
    _inputSwapUiHero->Init(*this, *_listSlotsHero, _logicSelectHero, *_logicOutlineSelectHero);
    _inputSwapUiHero->slotTapped = {this, &LineUpScreen::OnClickSlot};
    _inputSwapUiHero->setDown = {this, &LineUpScreen::UnselectPrevious};
}

void LineUpScreen::OnEnable() {
    UnselectPrevious();
    // The buttons come before the team, because PutTeamInSlots looks up each hero's button and
    // skips a hero who has none.
    _logicSelectHero.ShowBtnSelectHero(*_btnSelectHero, *_parentBtnSelectHero, *this, *_listSlotsHero);
    PutTeamInSlots();
}

void LineUpScreen::OnDisable() { SaveTeam(); }

// ---- the record ----

void LineUpScreen::PutTeamInSlots() {
    // Every slot is emptied first, with -1 for no hero, so that nobody is left from an earlier
    // visit if the record has changed since.
    for (int i = 0; i < _listSlotsHero->Count(); ++i) _listSlotsHero->Slot(i).SetDataSlot(false, -1);
    for (const auto& [idSlot, idHero] : HeroesBySlot()) {
        // A record that was restored may name a hero whom its player does not have.
        LineUpHeroButton* button = _logicSelectHero.ButtonSelectHero(idHero);
        // A slot number outside the present slots is skipped as well: with 5 slots, 0 to 4 pass.
        if (!button || idSlot < 0 || idSlot >= _listSlotsHero->Count()) continue;
        // Should the record name a hero in two slots, the later one wins, as he leaves the earlier
        // one here.
        _listSlotsHero->EmptySlotOf(idHero);
        PickHeroToSlot(idHero, idSlot);
        button->SetStateButton(true);
    }
    // Each pick has done this already, but an empty record picks nobody and the button would keep
    // its old state.
    UpdateStateButtonStartBattle();
}

void LineUpScreen::SaveHeroSelected(const std::vector<::Slot>& slots) {
    OrderedMap<int, int>& saved = HeroesBySlot();
    // Only picked slots are written below, so without this a slot that has been emptied would keep
    // its former hero in the record.
    saved.Clear();
    for (size_t i = 0; i < slots.size(); ++i)
        if (slots[i].isPicked) saved[static_cast<int>(i)] = slots[i].idHero;
    QueueSave();
}

std::string LineUpScreen::WhyNotReady() const {
    return _listSlotsHero->isPlayerPickEnoughHero()
               ? ""
               : LocalizeUtils::GetFormattedText(LocalizeKey::TEXT_WARNING_AVAILABLE_HERO, {1});
}

// ---- picking ----

SceneObject& LineUpScreen::FigureOf(int idHero) {
    return _logicSelectHero.ShowFigure(idHero, *_parentUiHero);
}

void LineUpScreen::PickHeroToSlot(int idHero) { ShowPicked(_listSlotsHero->PutInEmptySlot(idHero)); }

void LineUpScreen::PickHeroToSlot(int idHero, int idSlot) {
    ::Slot& slot = _listSlotsHero->Slot(idSlot);
    if (slot.isPicked) {
        // Both lines read slot.idHero and so must run before SetDataSlot writes the newcomer over
        // it.
        _logicSelectHero.ButtonSelectHero(slot.idHero)->SetStateButton(false);
        UnPickHero(slot.idHero);
    }
    slot.SetDataSlot(true, idHero);
    ShowPicked(slot);
}

// Both ways of picking end here. A first tap that still waits for its second is dropped, so that
// the next tap chooses a slot anew instead of swapping.
void LineUpScreen::ShowPicked(const ::Slot& slot) {
    _logicSelectHero.ShowFigureIn(slot.idHero, *_parentUiHero, slot);
    UpdateStateButtonStartBattle();
    UnselectPrevious();
}

void LineUpScreen::UnPickHero(int idHero) {
    // With no figure to hide, the slots and the start button are left as they are.
    if (!_logicSelectHero.HideFigure(idHero)) return;
    _listSlotsHero->EmptySlotOf(idHero);
    UpdateStateButtonStartBattle();
}

void LineUpScreen::OnClickSlot(int idSlot) {
    if (_inputSwapUiHero->isHold) return;
    SoundManager::Instance().PlayUISound(UI_SOUND::CLICK);
    // Copied because UnselectPrevious sets the field back to -1. Tapping slot 2 and then slot 4
    // swaps them; tapping slot 2 twice only takes the choice back.
    const int previous = _idSlotPrevious;
    UnselectPrevious();
    if (previous < 0) {
        _listSlotsHero->Slot(idSlot).SelectSlot(OutlineSelectHero::kScale);
        _logicOutlineSelectHero->Show(_listSlotsHero->Slot(idSlot).Position());
        _idSlotPrevious = idSlot;
    } else if (previous != idSlot) {
        _listSlotsHero->Swap(previous, idSlot);
        // The slots have changed heroes by now, so both are passed on for the figures to follow.
        for (int slot : {previous, idSlot}) _logicSelectHero.SetPosUiHero(_listSlotsHero->Slot(slot));
    }
}

void LineUpScreen::UnselectPrevious() {
    if (_idSlotPrevious < 0) return;
    // The exchange clears the choice while it is being read, so a further call finds -1 and
    // returns at once.
    _listSlotsHero->Slot(std::exchange(_idSlotPrevious, -1)).UnselectSlot();
    _logicOutlineSelectHero->Hide();
}

void LineUpScreen::OnClickBtnSlideContentSelectHero(bool isLeft) {
    const Ref<ScrollView> list = _contentBtnSelectHero;
    // A scroll that is still moving and an earlier tween would pull at the same position, so both
    // are stopped before the new tween runs from wherever the list is now to 0 or 1.
    list->StopMoving();
    Tween::Stop(list->Object());
    Tween::Value(list->Object(), list->NormalizedPosition().x, isLeft ? 0 : 1, 0.25f, [list](float x) {
        list->SetNormalizedPosition({x, 1});
    }).RealTime();
}
