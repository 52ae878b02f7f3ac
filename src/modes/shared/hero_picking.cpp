/*
 * Turns touches into a line-up, in two ways. A button of the list toggles its hero on a tap, or
 * feeds its HeroCarrier each frame of a long press until the hero's figure comes out and can be
 * dropped on a slot. The layer over the slots lifts a hero who already stands there and swaps two
 * slots on release. Both ask the screen through ISelectHero for figures, while LineUpFigures keeps
 * one button and one figure per hero and hides them instead of destroying them.
 */
#include "modes/shared/hero_picking.h"

#include "data/home_settings.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/animation/puppet.h"
#include "engine/canvas/touch_delay.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_utils.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"
#include "modes/shared/figure_order.h"
#include "modes/shared/hero_slots.h"
#include "player/base_user.h"

REGISTER_COMPONENT(LineUpHeroButton);
REGISTER_COMPONENT(InputSwapUiHero);

namespace {

// Kept as a service of the world, so all buttons and carriers share one notice and cannot stack
// several.
struct TeamFullNoticeTime : Referable {
    double endsAt = 0;
};

int SkinWornBy(int idHero) { return BaseUser::Instance().Accessories.GetSkinIdCurrent(idHero); }

void BringToFront(SceneObject& object) { object.SetSiblingIndex(object.Parent()->ChildCount() - 1); }

}  // namespace

bool TeamFullNotice::IsShowing() {
    return World::Instance().RealTime() < World::Instance().Service<TeamFullNoticeTime>().endsAt;
}

void TeamFullNotice::Show() {
    if (IsShowing()) return;
    World::Instance().Service<TeamFullNoticeTime>().endsAt = World::Instance().RealTime() + 2.5;
    Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::TEXT_WARNING_SELECT_MAX_HERO));
}

// ---- out of the list ----

void HeroCarrier::Hold(Vec2 screen) {
    // Once the figure is out, the drag goes on before any check of notice, time or team. Until
    // then a showing notice stops the clock, and a finger that stays down on a full team is told
    // again when the notice has ended.
    const Vec2 press = _listSlotsHero->ScreenToWorldPoint(screen);
    if (isDragging) return Drag(press);
    if (TeamFullNotice::IsShowing()) return;
    _countTime += TimeManager::GetDeltaTime();
    if (_countTime < TIME_HOLD) return;
    if (_selectHero->IsTeamFull()) return TeamFullNotice::Show();
    _trfUiHero = &_selectHero->FigureOf(_idHero);
    BringToFront(*_trfUiHero);
    SetFirstPosUiHero(press);
    _selectHero->LetListScroll(false);
    isDragging = true;
}

// He comes out a part of the way towards the slots, where the finger does not cover him.
void HeroCarrier::SetFirstPosUiHero(Vec2 press) {
    constexpr int kCenterSlot = 4;
    // The offset is taken once and kept for the whole drag. With the centre slot 500 above the
    // finger, the figure hangs 150 above it. There must be at least five slots, because Slot
    // throws beyond the last.
    _vtDelta = (_listSlotsHero->Slot(kCenterSlot).Position() - press) * 0.3f;
    _trfUiHero->SetWorldPosition(press + _vtDelta);
    // A release before the next Drag must not drop him on the slot of an earlier drag.
    ForgetSlot();
}

void HeroCarrier::Drag(Vec2 press) {
    _trfUiHero->SetWorldPosition(press + _vtDelta);
    // The slot is sought below the figure, not below the finger.
    _indexSlot = _listSlotsHero->LitSlotForDrop(press + _vtDelta);
}

// Leaves isDragging alone, since OnRelease still has to read it afterwards.
void HeroCarrier::Reset() {
    _countTime = 0;
    _selectHero->LetListScroll(true);
}

bool HeroCarrier::DropFigure() {
    isDragging = false;
    _listSlotsHero->LightNoSlot();
    if (_indexSlot < 0)
        _trfUiHero->SetActive(false);
    else
        _selectHero->PickHeroToSlot(_idHero, _indexSlot);
    return _indexSlot >= 0;
}

void LineUpHeroButton::Describe(Type<LineUpHeroButton>& t) {
    t.Base<Selectable>();
    t.Field("_iconHero", &LineUpHeroButton::_iconHero);
    t.Field("_textLevelHero", &LineUpHeroButton::_textLevelHero);
    t.Field("_panelCheck", &LineUpHeroButton::_panelCheck);
}

void LineUpHeroButton::SetDataButton(const HeroItem& hero, ISelectHero& selectHero, ListSlotsHero& slotList) {
    _idHero = hero.id;
    _selectHero = &selectHero;
    // A new carrier replaces the old one, so no half-finished hold survives when the button is
    // filled again.
    _input.emplace(selectHero, hero.id, slotList);
    Object().name = "HeroItem" + std::to_string(hero.id);
    Object().SetActive(true);
    _iconHero->sprite = Sprite::Find(PathUtils::HeroIcon(hero.id, SkinWornBy(hero.id)));
    _textLevelHero->SetText(Wording::Number(hero.level));
    SetStateButton(false);
}

void LineUpHeroButton::SetStateButton(bool isPick) {
    _isPicked = isPick;
    _panelCheck->SetActive(isPick);
}

void LineUpHeroButton::OnClickBtnPickHero() {
    // Only adding is refused: a picked hero can still be taken out of a full team.
    if (!_isPicked && _selectHero->IsTeamFull()) return TeamFullNotice::Show();
    SoundManager::Instance().PlayUISound(UI_SOUND::CLICK);
    TouchDelay::BeginForToggled();
    SetStateButton(!_isPicked);
    ScrollExtensions::ShowWhole(Object());
    // The state has been flipped above, so true here means that he has just been picked.
    _isPicked ? _selectHero->PickHeroToSlot(_idHero) : _selectHero->UnPickHero(_idHero);
}

void LineUpHeroButton::OnPress(Vec2 screen) {
    _finger = screen;
    hasDragged = false;
}

// Sideways the list is meant; a finger that sets off for the slots early keeps its hero.
bool LineUpHeroButton::TakesDrag(Vec2 direction) const {
    // A direction of (3, 10) is taken, (10, 3) is not. A picked hero's button takes neither.
    return _input->isDragging || (!_isPicked && std::abs(direction.y) > std::abs(direction.x));
}

void LineUpHeroButton::Frame() {
    if (IsPressed() && !_isPicked) _input->Hold(_finger);
}

void LineUpHeroButton::OnRelease(Vec2) {
    _input->Reset();
    // Has to be noted before DropFigure clears isDragging; OnClick reads it to tell a drop from a
    // tap.
    hasDragged = _input->isDragging;
    if (hasDragged) SetStateButton(_input->DropFigure());
}

void LineUpHeroButton::OnCancel() {
    // Without a slot DropFigure hides the figure, and the button stays unpicked.
    _input->ForgetSlot();
    OnRelease(_finger);
}

void LineUpHeroButton::OnClick() {
    if (!hasDragged) OnClickBtnPickHero();
}

// ---- buttons and figures ----

void LineUpFigures::ShowBtnSelectHero(const SceneObject& model, SceneObject& parent, ISelectHero& selectHero,
                                      ListSlotsHero& slotList) {
    // Everything is hidden first, so a hero who is no longer listed or unlocked keeps a hidden
    // button.
    for (const auto& [id, button] : _dicBtnSelectHero) button->Object().SetActive(false);
    for (const auto& [id, figure] : _dicUiHero) figure->SetActive(false);
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    for (int id : info.GetListHero())
        if (const HeroItem& hero = *info.GetHeroItem(id); hero.IsUnlocked())
            CreateBtnSelectHero(model, parent, hero, selectHero, slotList);
}

void LineUpFigures::CreateBtnSelectHero(const SceneObject& model, SceneObject& parent, const HeroItem& hero,
                                        ISelectHero& selectHero, ListSlotsHero& slotList) {
    Ref<LineUpHeroButton>& button = _dicBtnSelectHero[hero.id];
    if (!button) button = model.Instantiate(parent).Get<LineUpHeroButton>();
    // Each button goes to the end in turn, which puts old and new ones alike in the order of
    // GetListHero.
    BringToFront(button->Object());
    button->SetDataButton(hero, selectHero, slotList);
}

LineUpHeroButton* LineUpFigures::ButtonSelectHero(int idHero) const {
    const auto found = _dicBtnSelectHero.find(idHero);
    // A hidden button is left over from an earlier list and counts as none.
    const bool isShown = found != _dicBtnSelectHero.end() && found->second->Object().IsSelfActive();
    return isShown ? found->second.Get() : nullptr;
}

static void PutOnSkin(int idHero, Puppet& puppet) {
    const ContentSkinHeroItem& skins = *Settings<HomeSettings>().GetSkin(idHero);
    // A record may name a skin of a newer game.
    const int skin = skins.GetAsset(SkinWornBy(idHero)).empty() ? 0 : SkinWornBy(idHero);
    puppet.SetSkin(skins.palettes.at(static_cast<size_t>(skin)));
}

SceneObject& LineUpFigures::ShowFigure(int idHero, SceneObject& parent) {
    Ref<SceneObject>& figure = _dicUiHero[idHero];
    // The parent matters only the first time; later calls return the figure where it already
    // hangs.
    if (!figure) figure = &FindTemplate(TemplatePaths::UIHeroColosseum(idHero))->Instantiate(parent);
    PutOnSkin(idHero, *figure->GetInChildren<Puppet>(true));
    figure->SetActive(true);
    return *figure;
}

void LineUpFigures::ShowFigureIn(int idHero, SceneObject& parent, const Slot& slot) {
    ShowFigure(idHero, parent);
    // Finds the figure by the slot's idHero, so the slot must have been given this hero before.
    SetPosUiHero(slot);
}

bool LineUpFigures::HideFigure(int idHero) {
    const auto found = _dicUiHero.find(idHero);
    if (found != _dicUiHero.end()) found->second->SetActive(false);
    return found != _dicUiHero.end();
}

void LineUpFigures::SetPosUiHero(const Slot& slot) {
    const auto found = _dicUiHero.find(slot.idHero);
    // An empty slot has idHero -1 and ends here, which lets SwapHero pass either slot without
    // asking.
    if (found == _dicUiHero.end()) return;
    SceneObject& figure = *found->second;
    figure.SetActive(true);
    figure.SetWorldPosition(slot.Position());
    // Depth follows height: a figure at y 120 is sorted before one at y 40 and so drawn behind it.
    // Sorting also undoes the BringToFront of a lifted hero.
    figure.SetDepth(figure.Position().y);
    // Everybody looks to the middle of the arena.
    figure.SetScale({figure.Position().x > 0 ? -1.0f : 1.0f, 1});
    SortByDepth(*figure.Parent());
}

// ---- from slot to slot ----

void InputSwapUiHero::Init(ISelectHero& selectHero, ListSlotsHero& slots, LineUpFigures& logic,
                           OutlineSelectHero& outline) {
    _selectHero = &selectHero;
    _listSlotsHero = &slots;
    _logicSelectHero = &logic;
    _outlineSelectHero = &outline;
}

void InputSwapUiHero::OnPress(Vec2 screen) {
    isHold = false;
    _countTime = 0;
    _finger = _listSlotsHero->ScreenToWorldPoint(screen);
    _slotSelect = _listSlotsHero->SlotAt(_finger);
    // An empty slot starts no drag, but _slotSelect keeps it for OnClick.
    _isDrag = _slotSelect >= 0 && _listSlotsHero->Slot(_slotSelect).isPicked;
    if (_isDrag) _trfUiHeroSelect = &_selectHero->FigureOf(_listSlotsHero->Slot(_slotSelect).idHero);
}

void InputSwapUiHero::OnDrag(Vec2 screen, Vec2) { _finger = _listSlotsHero->ScreenToWorldPoint(screen); }

void InputSwapUiHero::Frame() {
    if (!_isDrag) return;
    _countTime += TimeManager::GetDeltaTime();
    if (_countTime < LineUpScale::kHoldSeconds) return;
    // Brought to the front only in the first frame of the hold, as exchange returns the old value.
    if (!std::exchange(isHold, true)) BringToFront(*_trfUiHeroSelect);
    const Vec2 lifted = _finger + Vec2{0, 20};
    _trfUiHeroSelect->SetWorldPosition(lifted);
    _outlineSelectHero->Show(lifted);
    // Lit by the finger and not by the raised figure, because OnRelease looks for the target below
    // the finger too.
    _listSlotsHero->LightSlotAt(_finger);
}

void InputSwapUiHero::OnRelease(Vec2 screen) {
    SwapHero(_listSlotsHero->SlotAt(_listSlotsHero->ScreenToWorldPoint(screen)));
}

void InputSwapUiHero::SwapHero(int target) {
    // Ends the press in any case; a touch too short to lift anybody changes nothing. isHold stays
    // set until the next press.
    if (!std::exchange(_isDrag, false) || !isHold) return;
    _outlineSelectHero->Hide();
    _listSlotsHero->LightNoSlot();
    if (target >= 0) {
        _listSlotsHero->Swap(_slotSelect, target);
        _logicSelectHero->SetPosUiHero(_listSlotsHero->Slot(target));
    }
    // After a swap this places whoever came in exchange, if anybody; with target -1 it puts the
    // lifted hero back.
    _logicSelectHero->SetPosUiHero(_listSlotsHero->Slot(_slotSelect));
    setDown();
}

void InputSwapUiHero::OnClick() {
    if (_slotSelect >= 0) slotTapped(int(_slotSelect));
}
