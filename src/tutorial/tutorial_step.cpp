/*
 * Runs one tutorial step from its table row: touches are blocked, then words, a hand or a scene
 * appear, and the finished step is recorded and leads on. Dialog and pointing steps do their
 * waiting in a coroutine of TutorialManager and lift the clear sheet once there is something to
 * touch. Complete is reached from the dialog's button or from the signal that a pointing step
 * listens to. Cancel clears the screen and records nothing, so the same step object can be
 * executed again.
 */
#include "tutorial/tutorial_step.h"

#include "data/names/loc_keys.h"
#include "data/records/tutorial.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/draw/shared_pages.h"
#include "engine/draw/wait_sign.h"
#include "framework/device/connectivity.h"
#include "player/base_user.h"
#include "services/game_analytics.h"
#include "tutorial/tutorial_manager.h"
#include "tutorial/tutorial_ui.h"

// ---- all steps ----

void TutorialBase::Execute() {
    Log::Info("TUTORIAL EXECUTE " + std::to_string(tutorialId));
    // Until the step shows what may be touched, nothing may.
    TutorialUi::Instance().BlockTouches();
    // Whoever speaks in this lesson is on his way from its beginning.
    for (const StepTutorialData* step : GetAllStepInGroupData(GetStepTutorialData(tutorialId)->groupId))
        if (!step->dialog.empty())
            SharedPages::Preload(TutorialUi::Instance().DialogUi->PortraitOf(step->speakerId));
    if (row.begin) row.begin();
}

void TutorialBase::Complete() {
    TutorialManager& manager = TutorialManager::Instance();
    if (manager.Running() != this) return;
    Log::Info("TUTORIAL COMPLETE " + std::to_string(tutorialId));
    // The screen is cleared before the server is asked for, so a refused step still ends, but
    // unrecorded and without its gift.
    manager.Cancel();
    if (row.needsServer && !NoConnectionPanel::IsServerThere()) return;
    TutorialData& record = BaseUser::Instance().TutorialData;
    // Read before AddCompletedStep, which would make every completion look like a repeat and
    // withhold the gift.
    const bool isFirstTime = !record.CheckStepComplete(tutorialId);
    record.AddCompletedStep(tutorialId);
    if (row.completesGroup >= 0) record.CompleteGroup(row.completesGroup);
    TutorialManager::SaveData();
    GameAnalytics::TutorialStep(tutorialId, std::to_string(tutorialId));
    if (isFirstTime && row.gift) row.gift();
    if (row.end) row.end();
    if (row.then == StepThen::MovesOn) ExecuteNextStepTutorial();
    if (row.then == StepThen::Awaits) manager.BlockTouchesUntilNextStep();
}

void TutorialBase::ExecuteNextStepTutorial() {
    TutorialManager::Instance().GoToNextStep();
    TutorialManager::Instance().ExecuteCurrentStepTutorial();
}

// ---- somebody speaks ----

void DialogStep::Execute() {
    TutorialBase::Execute();
    TutorialManager::Instance().ExecuteCoroutine(Speak());
}

// Nobody speaks before he is there.
Routine DialogStep::Speak() {
    const StepTutorialData& words = *GetStepTutorialData(tutorialId);
    const Sprite* portrait = &TutorialUi::Instance().DialogUi->PortraitOf(words.speakerId);
    // The sheet from Execute stays up during this wait. The wait sign follows each check, so the
    // last one, which succeeds, also turns it off.
    co_await Until([portrait] {
        const bool isThere =
            App::isHeadless || (SharedPages::PreparePicture(*portrait) && Pages::IsLoaded(portrait->page));
        WaitSign::isAsked = !isThere;
        return isThere;
    });
    TutorialUi::Instance().LetTouchesPass();
    TutorialUi::Instance().DialogUi->ShowDialog(words.speakerId, words.dialog);
}

void DialogStep::Cancel() {
    if (TutorialUi* layer = TutorialUi::Find()) layer->DialogUi->HideDialog();
}

// ---- a scene ----

void Tutorial::AnimationStep::Execute() {
    TutorialBase::Execute();
    row.scene();
}

// ---- the hand points ----

void FocusStep::Execute() {
    TutorialBase::Execute();
    // A hint frees the screen at once, before row.wait, so that the player can act without ever
    // seeing the hand.
    if (row.isHint) TutorialUi::Instance().LetTouchesPass();
    TutorialManager::Instance().ExecuteCoroutine(DoExecute());
}

// A target that does not come, or goes away, must not leave the player before a screen that he cannot touch.
Routine FocusStep::DoExecute() {
    constexpr int kPatience = 180;  // frames
    if (row.wait > 0) co_await RealSeconds(row.wait);
    if (row.isNeedless && row.isNeedless()) {
        Complete();
        co_return;
    }
    // Counts frames in a row without an active target. One that is seen sets the count back to 0;
    // after about 180 without it the step gives up. A hidden target is kept and waited for, while
    // an emptied one is looked up again and pointed at anew.
    for (int missed = 0; missed < kPatience; ++missed) {
        if (SceneObject* found = target ? nullptr : row.target(); found && found->IsActive()) {
            target = found;
            Point();
        }
        if (target && target->IsActive()) missed = 0;
        co_await NextFrame();
    }
    Log::Info("[Tutorial] step " + std::to_string(tutorialId) + " has nothing to point at");
    TutorialManager::Instance().GiveUp();
}

// Without row.listen the target must have a Button, and clicksItselfAfter needs one too.
void FocusStep::Point() {
    if (row.listen)
        row.listen(*this);
    else
        CompleteOn(target->Get<Button>()->click);
    if (Button* button = target->Get<Button>()) button->click += {this, &FocusStep::HandleClicked};
    if (row.clicksItselfAfter > 0)
        TutorialManager::Instance().InvokeDelay({this, &FocusStep::AutoClick}, row.clicksItselfAfter);

    TutorialUi& layer = TutorialUi::Instance();
    // When the sheet itself is the target it must stay active to receive the touch, so this branch
    // neither lifts it nor dims.
    if (row.isHint || target == layer.blockRegion) {
        layer.FocusUi->BrightenScreen();
    } else {
        IncreaseLayerFocusPoint(*target, 0);
        layer.LetTouchesPass();
        layer.FocusUi->DimScreen();
    }
    const std::string& caption = GetStepTutorialData(tutorialId)->descFocus;
    layer.FocusUi->ShowFocus(
        *target, row.offset,
        caption.empty() ? "" : LocalizeUtils::GetText(std::string(LocalizeKey::TUTORIAL_DIALOG) + caption));
}

void FocusStep::AutoClick() {
    if (target) target->Get<Button>()->click();
}

void FocusStep::HandleClicked() {
    // The same click may already have completed the step, and Cancel has then emptied target.
    if (!target) return;
    TutorialUi::Instance().FocusUi->HideWords();
    if (!row.card || card) return;
    card = row.card();
    IncreaseLayerFocusPoint(*card, 0);
}

void FocusStep::CompleteAfterLingering() {
    if (row.lingers <= 0) return Complete();
    TutorialManager& manager = TutorialManager::Instance();
    // Otherwise DoExecute would find target emptied by Cancel, look it up again and bring the hand
    // back.
    manager.StopAll();
    manager.CancelDelay({this, &FocusStep::AutoClick});
    // Only this step's own Cancel: the manager still holds it as running, or the delayed Complete
    // would do nothing.
    Cancel();
    TutorialUi::Instance().BlockTouches();
    manager.InvokeDelay({this, &TutorialBase::Complete}, row.lingers);
}

void FocusStep::Cancel() {
    if (target) {
        // Called only while the target lives, because the signal may be gone with it.
        stopListening();
        if (Button* button = target->Get<Button>()) button->click -= {this, &FocusStep::HandleClicked};
        DecreaseLayerFocusPoint(*target);
        if (card) DecreaseLayerFocusPoint(*card);
    }
    // A card left here would keep HandleClicked from showing it when the step runs again.
    target = card = nullptr;
    if (TutorialUi* layer = TutorialUi::Find()) layer->FocusUi->HideFocus();
}

// DecreaseLayer leaves the component on the object, so a second lift reuses it.
void FocusStep::IncreaseLayerFocusPoint(SceneObject& focusPoint, int sortingOrder) {
    LayerFocusPoint* lift = focusPoint.Get<LayerFocusPoint>();
    (lift ? *lift : focusPoint.Add<LayerFocusPoint>()).IncreaseLayer(sortingOrder);
}

void FocusStep::DecreaseLayerFocusPoint(SceneObject& focusPoint) {
    if (LayerFocusPoint* lift = focusPoint.Get<LayerFocusPoint>()) lift->DecreaseLayer();
}

// The object must have a Visual in it; only the one found is changed.
static void SortPicture(SceneObject& object, SortingLayer layer, int order) {
    Visual& picture = *object.GetInChildren<Visual>(true);
    picture.layer = layer;
    picture.order = order;
}

void FocusStep::IncreaseLayerUnit(SceneObject& focusPoint, int sortingOrder) {
    SortPicture(focusPoint, SortingLayer::Tutorial, sortingOrder);
}

// Puts back fixed values, not those the picture had before: an order other than 0 is lost.
void FocusStep::DecreaseLayerUnit(SceneObject& focusPoint) { SortPicture(focusPoint, SortingLayer::unit, 0); }
