#include "tutorial/tutorial_ui.h"

#include <numbers>

#include "battle/flow/chosen_battle.h"
#include "battle/map/camera_controller.h"
#include "battle/ui/ui_manager.h"
#include "cloud/game_remote_config.h"
#include "data/build_settings.h"
#include "data/game_limits.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/canvas/touch_delay.h"
#include "engine/play/play.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popups.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "tutorial/tutorial_manager.h"

REGISTER_COMPONENT(DialogUi);
REGISTER_COMPONENT(Dimming);
REGISTER_COMPONENT(FieldTarget);
REGISTER_COMPONENT(FocusUi);
REGISTER_COMPONENT(LayerFocusPoint);
REGISTER_COMPONENT(TutorialUi);

// In pixels of the window.
static Rect ScreenRectOf(const SceneObject& element) {
    return element.GetInParents<Canvas>()->ToScreen(element).BoundsOf(element.LocalRect());
}

// ---- the speaker ----

void DialogUi::Describe(Type<DialogUi>& t) {
    t.Base<Component>();
    t.Field("heroTitleTxt", &DialogUi::heroTitleTxt);
    t.Field("dialogTxt", &DialogUi::dialogTxt);
    t.Field("heroIconImage", &DialogUi::heroIconImage);
    t.Field("bossImage", &DialogUi::bossImage);
    t.Field("nextBtn", &DialogUi::nextBtn);
    t.Field("dialogElement", &DialogUi::dialogElement);
    t.Field("listAvatarHero", &DialogUi::listAvatarHero);
    t.Action("OnNextBtnClick", &DialogUi::OnNextBtnClick);
}

void DialogUi::OnStart() { TouchDelay::Exempt(*dialogElement); }

const Sprite& DialogUi::PortraitOf(int heroId) const {
    return heroId < 0 ? *bossImage->sprite : *listAvatarHero.at(static_cast<size_t>(std::max(heroId - 1, 0)));
}

void DialogUi::ShowDialog(int heroId, const std::string& dialog) {
    const bool isBoss = heroId < 0;
    bossImage->Object().SetActive(isBoss);
    heroIconImage->Object().SetActive(!isBoss);
    if (!isBoss) heroIconImage->sprite = &PortraitOf(heroId);
    heroTitleTxt->SetText(isBoss ? LocalizeUtils::GetText(LocalizeKey::TUTORIAL_NAME_BOSS)
                                 : LocalizeUtils::GetHeroName(heroId == 1 ? 0 : heroId));
    dialogTxt->SetText(LocalizeUtils::GetText(std::string(LocalizeKey::TUTORIAL_DIALOG) + dialog));
    dialogTxt->shown = 0;
    shownAt = World::Instance().RealTime();
    dialogElement->SetActive(true);
}

// The whole text takes a second.
void DialogUi::Frame() {
    if (IsTyping()) dialogTxt->shown = Clamp01(static_cast<float>(World::Instance().RealTime() - shownAt));
}

void DialogUi::OnNextBtnClick() {
    if (IsTyping())
        dialogTxt->shown = 1;
    else
        TutorialManager::Instance().CompleteCurrentTutorial();
}

// ---- the hand ----

void Dimming::Draw(Painter& painter, const Matrix& toScreen) {
    if (light.w <= 0) return painter.Fill(toScreen, Object().LocalRect(), color);
    // Three rings: where the light begins to fade, where it has, and far beyond the screen.
    constexpr int kRays = 40;
    constexpr float kRings[] = {0.5f, 0.62f, 60};
    Painter::Vertex vertices[3 * kRays];
    int indices[12 * kRays], count = 0;
    for (int ray = 0; ray < kRays; ++ray) {
        const float turn = 2 * std::numbers::pi_v<float> * static_cast<float>(ray) / kRays;
        const Vec2 way = Vec2{std::cos(turn), std::sin(turn)} * light.Size();
        for (int ring = 0; ring < 3; ++ring) {
            const int at = 3 * ray + ring, beside = 3 * ((ray + 1) % kRays) + ring;
            vertices[at] = {toScreen.Apply(light.Center() + way * kRings[ring]), {}, color};
            if (ring == 0) vertices[at].color.a = 0;
            if (ring == 2) continue;
            for (int corner : {at, at + 1, beside, beside, at + 1, beside + 1}) indices[count++] = corner;
        }
    }
    painter.Triangles(-1, vertices, 3 * kRays, indices, count);
}

void FieldTarget::Describe(Type<FieldTarget>& t) {
    t.Base<Component>();
    t.Field("lift", &FieldTarget::lift);
}

SceneObject* FieldTarget::ShowOver(SceneObject& thing) {
    over = &thing;
    Object().SetActive(true);
    Frame();
    return &Object();
}

void FieldTarget::Frame() {
    if (!over) return;
    UIManager::PlaceOnScreen(Object(), over->HasRect() ? ScreenRectOf(*over).Center()
                                                       : CameraController::Instance()->WorldToScreen(
                                                             over->WorldPosition() + lift));
}

void FocusUi::Describe(Type<FocusUi>& t) {
    t.Base<Component>();
    t.Field("focusElement", &FocusUi::focusElement);
    t.Field("focusTransform", &FocusUi::focusTransform);
    t.Field("focusDesc", &FocusUi::focusDesc);
    t.Field("blockRegion", &FocusUi::blockRegion);
}

void FocusUi::ShowFocus(SceneObject& pointed, Vec2 handOffset, const std::string& desc) {
    target = &pointed;
    offset = handOffset;
    focusDesc->SetText(desc);
    focusDesc->Object().Parent()->SetActive(!desc.empty());
    focusElement->SetActive(true);

    constexpr float kHandHeight = 150;
    const Vec2 middle = RectOf(*target).Center() + offset;
    focusTransform->SetScale({1, 1});
    if (middle.x > 160) FlipHand();
    RotationHand(middle.y < kHandHeight - Canvas::ReferenceSize().y / 2 ? 100 : 0);
    Frame();
}

void FocusUi::HideFocus() {
    target = nullptr;
    focusElement->SetActive(false);
    SetDimmed(false);
}

Rect FocusUi::RectOf(const SceneObject& thing) const {
    return Object().GetInParents<Canvas>()->ToScreen().Inverse().BoundsOf(ScreenRectOf(thing));
}

// A little off the middle, so that the finger leaves the target's sign to be seen.
Vec2 FocusUi::CalculateFocusPosition(const Rect& box) const {
    const Vec2 side{focusTransform->Scale().x, focusTransform->Child(0).Rotation() == 0 ? -1.0f : 1.0f};
    return box.Center() + offset + side * Vec2{std::min(box.w * 0.22f, 60.0f), std::min(box.h * 0.2f, 22.0f)};
}

void FocusUi::Frame() {
    if (!target) return;
    const Rect box = RectOf(*target);
    const Vec2 tip = CalculateFocusPosition(box);
    MoveHand(tip);
    blockRegion->light = target->Get<FieldTarget>() ? box : Rect{};

    // The words stand beyond the hand, and whole on the screen.
    constexpr float kHandWidth = 108, kMargin = 20;
    SceneObject& words = *focusDesc->Object().Parent();
    // A screen whose pictures have not come waits out of sight, and they with it.
    if (std::abs(tip.x) > Canvas::ReferenceSize().x) return words.SetPosition(tip);
    const float side = focusTransform->Scale().x;
    const float clear =
        blockRegion->IsActive() ? std::abs(box.Center().x + side * box.w / 2 - tip.x) + 12 : 0;
    const Vec2 place{tip.x + side * (std::max(kHandWidth, clear) + words.Size().x / 2),
                     tip.y + (tip.y - box.Center().y - offset.y)};
    const Vec2 room = (Canvas::ReferenceSize() - words.Size()) / 2 - Vec2{kMargin, kMargin};
    Vec2 spot{std::clamp(place.x, -room.x, room.x), std::clamp(place.y, -room.y, room.y)};
    // Nor does the button that skips the lessons cover them.
    if (const SceneObject& skip = *TutorialUi::Instance().skipAllBtn; skip.IsActive()) {
        const Rect taken = RectOf(skip);
        const Vec2 half = words.Size() / 2;
        if (spot.x + half.x > taken.x && spot.x - half.x < taken.Right() && spot.y + half.y > taken.y)
            spot.y = taken.y - half.y - 6;
    }
    words.SetPosition(spot);
}

void LayerFocusPoint::IncreaseLayer(int sortingOrder) {
    above = sortingOrder;
    if (!_canvas) {
        _canvas = &Object().Add<Canvas>();
        list = Object().GetInParents<ScrollView>();
        if (list) {
            list->StopMoving();
            wasHorizontal = std::exchange(list->isHorizontal, false);
            wasVertical = std::exchange(list->isVertical, false);
        }
    }
    Frame();
}

void LayerFocusPoint::DecreaseLayer() {
    if (!_canvas) return;
    std::exchange(_canvas, nullptr)->Destroy();
    if (!list) return;
    list->isHorizontal = wasHorizontal;
    list->isVertical = wasVertical;
}

// A screen that sorts its canvases anew does not undo it.
void LayerFocusPoint::Frame() {
    if (!_canvas) return;
    _canvas->SetEnabled(true);
    _canvas->order = TutorialUi::Instance().GetSortingOrder() + 1 + above;
}

// ---- the layer ----

void TutorialUi::Describe(Type<TutorialUi>& t) {
    t.Base<TutorialLayer>();
    t.Field("DialogUi", &TutorialUi::DialogUi);
    t.Field("FocusUi", &TutorialUi::FocusUi);
    t.Field("blockRegion", &TutorialUi::blockRegion);
    t.Field("canvas", &TutorialUi::canvas);
    t.Field("front", &TutorialUi::front);
    t.Field("skipAllBtn", &TutorialUi::skipAllBtn);
    t.Field("soundSwitch", &TutorialUi::soundSwitch);
    t.Action("SkipAllButtonClick", &TutorialUi::SkipAllButtonClick);
    t.Action("Hide", &TutorialUi::Hide);
}

// A hint leaves him free.
bool TutorialUi::IsInTutorial() const {
    return DialogUi->IsShowing() || FocusUi->blockRegion->IsActive() || blockRegion->IsSelfActive();
}

void TutorialUi::SetSortingOrder(int order) {
    canvas->order = order;
    front->order = order + 2;
}

static bool IsBattle() { return SSSceneManager::Instance().IsSceneActive(SceneNameConstants::GAME_PLAY); }

// It has a skip button of its own, which leads into the lessons after it.
static bool IsInPrologue() { return ChosenBattle::IsPrologue() && IsBattle(); }

// Above the screens and the two popups that have lessons; with its target and its hand beneath the next
// popup, so that a question can always be answered.
void TutorialUi::Frame() {
    constexpr int kStep = SSSceneManager::DEPTH_DISTANCE;
    const SSSceneManager& scenes = SSSceneManager::Instance();
    int floor = 0;
    if (IsInTutorial() || FocusUi->IsShowing())
        for (std::string_view popup : {SceneNameConstants::SELECT_HERO, SceneNameConstants::REWARD_POPUP})
            if (const SceneObject* root = scenes.IsSceneActive(popup) ? scenes.GetRoot(popup) : nullptr)
                floor = root->Get<Canvas>()->order / kStep * kStep;
    SetSortingOrder(floor + kStep - 3);
    ShowSoundSwitch(IsInTutorial());
    if (IsInPrologue()) return;
    IsInTutorial() ? ShowSkipButton() : HideSkipButton();
}

// The first battles have no pause yet.
static bool IsPauseHidden() {
    const UIManager* hud = UIManager::Instance();
    return IsBattle() && hud && !(hud->btnPause && hud->btnPause->IsSelfActive());
}

// The button that skips the lesson, and the switch for the sound, side by side. They lie on no counter and on
// no way out: beside the pause of a battle or in its corner, one of them below the numbers of a chosen unit
// where those reach as far; elsewhere between the name of the page and what it spends.
struct TopPlaces {
    Vec2 skip, sound;
    float skipWidth = 150;
};
static TopPlaces FindTopPlaces() {
    constexpr float kTop = -42, kBattleTop = -48, kBeside = 117, kRoomForAll = 1580, kRoomAbove = 844;
    const Vec2 screen = Canvas::ReferenceSize();
    const float right = screen.x / 2;
    if (IsBattle()) {
        const Vec2 sound{right - (IsPauseHidden() ? 52 : 132), kBattleTop};
        return {screen.x < kRoomForAll ? Vec2{right - 91, -136} : sound - Vec2{kBeside, 0}, sound};
    }
    if (!SSSceneManager::Instance().IsSceneActive(SceneNameConstants::SELECT_HERO) || screen.y >= kRoomAbove)
        return {{-250, kTop}, {-250 + kBeside, kTop}};
    // The name of the map is in their way: they stand between it and the player's, or cover that whole.
    if (screen.x >= kRoomForAll) return {{371 - right, kTop}, {371 + kBeside - right, kTop}};
    return {{111 - right, kTop}, {252 - right, kTop}, 198};
}

void TutorialUi::ShowSoundSwitch(bool isLed) {
    soundSwitch->SetPosition(FindTopPlaces().sound);
    soundSwitch->SetActive(isLed || IsPauseHidden());
}

void TutorialUi::ShowSkipButton() {
    const TopPlaces places = FindTopPlaces();
    skipAllBtn->SetSize({places.skipWidth, skipAllBtn->Size().y});
    skipAllBtn->SetPosition(places.skip);
    skipAllBtn->SetActive(GameRemoteConfig::Instance().GetValue(GameRemoteConfig::gameplay_skip_tut, false) ||
                          BuildSettings::Instance().IsTest);
}

void TutorialUi::SkipAllButtonClick() {
    const bool isLater = !IsInPrologue();
    Popups::ShowQuestion(
        LocalizeUtils::GetText(isLater ? "tutorial/skip_lessons" : LocalizeKey::TUTORIAL_REQUIRE_SKIP),
        {this, isLater ? &TutorialUi::HandleSkipLessons : &TutorialUi::HandleSkipAnswer});
}

void TutorialUi::HandleSkipAnswer(bool isSure) {
    if (!isSure) return;
    TutorialManager::SkipPrologue();
    TutorialManager::Instance().Cancel();
    HideSkipButton();
    BaseUser::Instance().TutorialData.NotePrologueSkipped(ConfigStatics::MapTutorialId);
    LeavePrologue();
}

// He goes on from where he stands. Who has begun the lesson of the summons, and has not come to them, gets
// its keys.
void TutorialUi::HandleSkipLessons(bool isSure) {
    if (!isSure) return;
    const TutorialManager& lesson = TutorialManager::Instance();
    if (const int step = lesson.CurrentStepId(); lesson.Running() &&
                                                 step >= AnyTutorialConstants::DIALOG_DAENA_2 &&
                                                 step <= AnyTutorialConstants::FOCUS_GACHA_10)
        TutorialManager::ReplaceRunesByKeys();
    TutorialManager::SkipAllTutorial();
    TutorialManager::Instance().GiveUp();
}

void TutorialUi::LeavePrologue() {
    if (GameRemoteConfig::Instance().GetValue(GameRemoteConfig::skip_all_tut, false))
        TutorialManager::SkipAllTutorial();
    TutorialManager::SaveData();
    TimeManager::SetTimeScale(1);
    SSSceneManager::Instance().GoHome();
}

// In a play, "tap hand": what the hand points at, or else the way on from words that have been typed or from
// the new towers of a map.
PLAY_TARGET(hand) {
    const TutorialUi* layer = TutorialUi::Find();
    if (!layer || SSSceneManager::Instance().IsBusy() || SSSceneManager::Instance().IsShowLoading())
        return nullptr;
    if (const SSSceneManager& scenes = SSSceneManager::Instance();
        scenes.IsSceneActive(SceneNameConstants::NEW_TOWER_SCENE))
        return LoadingBar::Instance().IsShowLoading()
                   ? nullptr
                   : scenes.GetRoot(SceneNameConstants::NEW_TOWER_SCENE)->FindByName("ok");
    if (SceneObject* pointed = layer->FocusUi->Pointed()) return pointed;
    const DialogUi& dialog = *layer->DialogUi;
    return dialog.IsShowing() && !dialog.IsTyping() ? &dialog.nextBtn->Object() : nullptr;
}
