/*
 * Shows single hints over the hero room and the choice of heroes, and a tour of several points
 * over a battle. A TutorialOverlay hides itself in TurnOff and then runs the callback it was
 * given, so a chain grows by letting one callback turn on the next hint. TutorialScene walks a
 * list with a counter instead, holding the camera still and, unless the data says otherwise, the
 * time too. Hints keep out of the way of a running lesson, and marks in the preferences record
 * what has been shown.
 */
#include "tutorial/hints.h"

#include "battle/map/camera_controller.h"
#include "battle/ui/ui_manager.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/animation/sprite_animator.h"
#include "engine/storage/preferences.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "home/select_hero_scene.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "progression/heroes/hero_scene.h"
#include "tutorial/tutorial_ui.h"

REGISTER_COMPONENT(TutorialOverlay);
REGISTER_COMPONENT(HeroRoomEvent);
REGISTER_COMPONENT(SelectHeroEvent);
REGISTER_COMPONENT(TutorialScene);

static void PointTowards(SpriteAnimator& hand, int direction) {
    // The clip's name carries the enum's number: LEFT is 1 and plays "idle_1", so reordering
    // DIRECTION changes which clip runs.
    hand.Play("idle_" + std::to_string(direction));
}

// Two hands would point at different things.
static bool IsHintUnwanted() {
    const TutorialUi* layer = TutorialUi::Find();
    return TutorialData::isSwitchedOff || (layer && layer->IsInTutorial());
}

void TutorialOverlay::Describe(Type<TutorialOverlay>& t) {
    t.Base<Component>();
    t.Field("pointerAnim", &TutorialOverlay::pointerAnim);
    t.Field("guideText", &TutorialOverlay::guideText);
    t.Field("over", &TutorialOverlay::over);
    t.Action("TurnOff", &TutorialOverlay::TurnOff);
}

void TutorialOverlay::TurnOn(const std::string& message, int direction, Action turnedOff) {
    guideText->SetText(message);
    Object().SetActive(true);
    PointTowards(*pointerAnim, direction);
    // Replaces what an earlier use has left; without a third argument an empty Action is stored.
    callback = std::move(turnedOff);
}

void TutorialOverlay::TurnOff() {
    // Hidden before the callback runs, because TouchBelow asks what lies under the finger and the
    // hint covers the window.
    Object().SetActive(false);
    // The member is emptied before the call, so a callback may turn this same hint on again and
    // its new callback is kept.
    std::exchange(callback, {})();
}

void TutorialOverlay::Frame() {
    // Without a target the hint stays where it was placed.
    if (!over) return;
    const Rect box = over->LocalRect();  // the finger leaves its word to be read
    // The offset is taken in the target's own units and then brought to the world: for a box 100
    // high the hint sits 35 from the centre, 15 short of the edge.
    Object().SetWorldPosition(over->Transform().Apply(box.Center() + Vec2{0, 0.35f * box.h}));
    Object().SetActive(over->IsActive());  // the back key has put it away
}

// The hint lies over the whole window. The touch that closes it does what it would have done there: it may be
// the very one that the hint asks for, or START.
static void TouchBelow() {
    // Only a lifted touch counts, and the first one that meets a control ends the search.
    for (const Touch& touch : Touches::All())
        if (Selectable* control = touch.wentUp ? Touches::SelectableAt(touch.position) : nullptr)
            return control->OnClick();
}

// ---- the hero room ----

void HeroRoomEvent::Describe(Type<HeroRoomEvent>& t) {
    t.Base<Component>();
    t.Field("selectSkill", &HeroRoomEvent::selectSkill);
    t.Field("upgradeSkill", &HeroRoomEvent::upgradeSkill);
    t.Field("selectHero", &HeroRoomEvent::selectHero);
    t.Field("unlockHero", &HeroRoomEvent::unlockHero);
}

// Asked by the world map's way on and by the room itself, so both agree on whether the first hint
// is due.
static bool IsSkillHintDue() {
    return !IsHintUnwanted() && BaseUser::Instance().TutorialData.CanShowHeroRoomTutorial();
}

// The next stage opens by itself after each victory: he would go on and on without a visit to his heroes.
static const FeatureRow<WorldMapPopup> kFirstSkill{{
    .order = -10,
    .kind = PopupKind::WayOn,
    .isDue = [](WorldMapScene& map) { return map.data && map.data->IsVictory && IsSkillHintDue(); },
    .open = [](WorldMapScene&) { SSSceneManager::Instance().AddScreen(SceneNameConstants::HERO_ROOM); },
}};

void HeroRoomEvent::OnEnable() {
    // All four are put away first, so a room left in the middle of the chain does not open on a
    // later link.
    for (const Ref<TutorialOverlay>& left : {selectSkill, upgradeSkill, selectHero, unlockHero})
        left->Object().SetActive(false);
    if (IsSkillHintDue())
        selectSkill->TurnOn(LocalizeUtils::GetText(LocalizeKey::HROOM_SELECT_SKILL), HintPoint::DOWN,
                            {this, &HeroRoomEvent::OnCloseSelectSkillTutorial});
}

void HeroRoomEvent::OnCloseSelectSkillTutorial() {
    // Written when the hint is closed, not when it is shown: leaving the room with it still open
    // sets no mark.
    Preferences::Instance().SetInt(PlayerPrefsConstants::TUTORIAL_HERO_ROOM, 1);
    HeroScene& room = *Get<HeroScene>();
    // The hero is selected before his skills are opened, so the second hint does not depend on who
    // was shown before.
    room.Select(static_cast<int>(HeroType::Lucius));
    room.OpenSkills();
    upgradeSkill->TurnOn(LocalizeUtils::GetText(LocalizeKey::HROOM_LEVEL_SKILL), HintPoint::DOWN,
                         {this, &HeroRoomEvent::OnCloseUpgradeSkillTutorial});
}

void HeroRoomEvent::OnCloseUpgradeSkillTutorial() {
    // Handed on while the skill page is still open; after ClosePage something else could lie under
    // the finger.
    TouchBelow();
    const HeroItem* second = BaseUser::Instance().ProgressData.GetHeroItem(static_cast<int>(HeroType::Daena));
    // The chain ends here when there is no second hero to unlock, and the page stays open.
    if (!second || second->IsUnlocked()) return;
    Get<HeroScene>()->ClosePage();
    selectHero->TurnOn(LocalizeUtils::GetText(LocalizeKey::HROOM_SELECT_HERO), HintPoint::LEFT,
                       {this, &HeroRoomEvent::OnCloseSelectHeroTutorial});
}

void HeroRoomEvent::OnCloseSelectHeroTutorial() {
    // The hint has taken the touch that was meant for her card, and the next one is about her.
    Get<HeroScene>()->Select(static_cast<int>(HeroType::Daena));
    unlockHero->TurnOn(LocalizeUtils::GetText(LocalizeKey::HROOM_UNLOCK_HERO), HintPoint::DOWN);
}

// ---- the choice of heroes ----

void SelectHeroEvent::Describe(Type<SelectHeroEvent>& t) {
    t.Base<Component>();
    t.Field("selectHeroTutorial", &SelectHeroEvent::selectHeroTutorial);
}

void SelectHeroEvent::OnEnable() {
    selectHeroTutorial->Object().SetActive(false);
    Start(ShowToWhoHasNoTeam());
}

Routine SelectHeroEvent::ShowToWhoHasNoTeam() {
    co_await NextFrame();  // his last team stands there by then
    const auto& places = Get<SelectHeroScene>()->teamPlaces;
    // Needs both: no team taken over, and no place filled. An empty list of places passes all_of
    // as well.
    const bool isAlone = !SelectHeroScene::HasTakenTeam() &&
                         std::ranges::all_of(places, [](const auto& place) { return !place->btnHero; });
    Preferences& kept = Preferences::Instance();
    const std::vector<HeroItem>& heroes = BaseUser::Instance().ProgressData.Heroes;
    // Leaving here writes no mark, so a player without an unlocked first hero can still get the
    // hint on a later visit.
    if (heroes.empty() || !heroes.front().IsUnlocked() || !isAlone ||
        kept.GetInt(PlayerPrefsConstants::TUTORIAL_HERO_SELECT) != 0)
        co_return;
    // A lesson that leads here teaches the same.
    kept.SetInt(PlayerPrefsConstants::TUTORIAL_HERO_SELECT, 1);
    // The mark is already set by now: a hint withheld for a running lesson does not come later.
    if (!IsHintUnwanted())
        selectHeroTutorial->TurnOn(LocalizeUtils::GetText(LocalizeKey::HSELECT_SELECT), HintPoint::DOWN,
                                   {this, "touch below", TouchBelow});
}

// ---- a sequence of points ----

void TutorialScene::Describe(Type<TutorialScene>& t) {
    t.Base<SSController>();
    t.Field("pointer", &TutorialScene::pointer);
    t.Field("pointerAnim", &TutorialScene::pointerAnim);
    t.Field("btnImage", &TutorialScene::btnImage);
    t.Field("guideText", &TutorialScene::guideText);
    t.Action("OnPointerUp", &TutorialScene::OnPointerUp);
}

void TutorialScene::OnDisable() {
    // The camera is checked because this screen may be switched off after it has gone.
    if (CameraController* camera = CameraController::Instance()) camera->SetLessonOpen(false);
    TimeManager::SetTimeScale(1);
    Instance = nullptr;
}

void TutorialScene::OnSet(const Data& data) {
    myData = data.GetOr(Tutorial::PointerTourData());
    if (!myData.dontStopTime) TimeManager::SetTimeScale(0);
    // PointAtNext raises the counter before it reads, so it has to start at 0. Data without a tour
    // gives an empty list: the counter becomes 1, nothing is pointed at, and the next OnClickBtn
    // closes the screen.
    count = 0;
    cameraPosition = CameraController::Instance()->Position();
    PointAtNext();
}

// Puts the camera back each frame, so whatever else moves it has no lasting effect during the
// tour.
void TutorialScene::Frame() { CameraController::Instance()->SetPosition(cameraPosition); }

void TutorialScene::PointAtNext() {
    // The counter runs one ahead of the index. With two points it goes 1, 2, 3, and at 3 there is
    // nothing left to show.
    if (++count > myData.data.size()) return;
    const HintPoint& point = myData.data[count - 1];
    CameraController& camera = *CameraController::Instance();
    camera.SetLessonOpen(true);
    // A WORLD_BUTTON point leaves the pointer and its colour as the point before had them; only
    // the hand and the words change.
    if (point.myType != HintPoint::WORLD_BUTTON) {
        UIManager::PlaceOnScreen(*pointer, camera.WorldToScreen(point.position));
        // Cyan for a place on the field; for the other types alpha 0 keeps the image from being
        // seen.
        btnImage->color = point.myType == HintPoint::POSITION ? Color{0, 1, 1, 1} : Color{1, 1, 1, 0};
    }
    if (point.myType == HintPoint::RAY_CAST) camera.SetState(CAMERA_STATE::FREE);
    PointTowards(*pointerAnim, point.direction);
    guideText->SetText(point.description);
    // Read again for each point, or Frame would go on restoring the place of the one before.
    cameraPosition = camera.Position();
}

Vec2 TutorialScene::PointerOnScreen() const {
    return pointer->GetInParents<Canvas>()->ToScreen(*pointer).origin;
}

void TutorialScene::OnPointerUp() {
    // The reach is given in canvas units: at 2 pixels per unit a touch counts within 100 pixels.
    const float reach = 50 * Canvas::PixelsPerUnit();
    const auto isNear = [&](const Touch& touch) {
        return Distance(touch.position, PointerOnScreen()) < reach;
    };
    if (std::ranges::any_of(Touches::All(), isNear)) OnClickBtn();
}

void TutorialScene::OnClickBtn() {
    // At the last point the screen closes first and its touch is still handed on: with two points,
    // a count of 2 passes the next check and 3 does not. Close therefore has to leave this object
    // usable until the method ends.
    if (count >= myData.data.size()) Close();
    if (count > myData.data.size()) return;
    const HintPoint& point = myData.data[count - 1];
    CameraController& camera = *CameraController::Instance();
    if (point.myType == HintPoint::POSITION) camera.EventOnTap(PointerOnScreen());
    if (point.myType == HintPoint::BUTTON || point.myType == HintPoint::RAY_CAST)
        PassTouchOn((point.useLocalCanvas ? point.canvas : mainGraphicRaycaster).Get());
    if (point.myType == HintPoint::RAY_CAST) camera.SetState(CAMERA_STATE::FREE);
    PointAtNext();
}

void TutorialScene::PassTouchOn(const Canvas* receiver) {
    // With no canvas to receive the touch, the tour ends instead of waiting at this point.
    if (!receiver) return Close();
    const Vec2 place = PointerOnScreen();
    Selectable* hit = nullptr;  // the last one lies on top
    receiver->Object().ForEach<Selectable>([&](Selectable& control) {
        // The place is converted to each control's own coordinates before the test, and every
        // later hit replaces the earlier one.
        if (control.Object().LocalRect().Contains(control.FromScreen(place))) hit = &control;
    });
    // Where no control lies, the touch counts as a tap on the field.
    if (!hit) return CameraController::Instance()->TapForPlayer(place);
    if (auto* button = hit->Get<Button>()) return button->click();
    if (auto* toggle = hit->Get<Toggle>()) {
        // A toggle that is already on would see no change from SetOn(true) alone, so it is
        // switched off first.
        toggle->SetOn(false);
        toggle->SetOn(true);
    }
}
