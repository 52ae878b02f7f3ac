/*
 * Runs the lessons one step at a time: on waking, the factory turns the rows of the three step
 * tables into step objects, and the manager looks up the one for the current id and executes it.
 * Starting a step first cancels the one before it together with the manager's timers, so two do
 * not overlap. The id outlives the step: after a cancel nothing is running, yet the id still tells
 * how far the player came. What he has completed is kept apart from this, in his own TutorialData.
 */
#include "tutorial/tutorial_manager.h"

#include "data/names/analytics_names.h"
#include "data/player_changed.h"
#include "data/records/tutorial.h"
#include "framework/events/event_manager.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"
#include "progression/runes/owned_runes.h"
#include "rewards/reward_utils.h"
#include "services/game_analytics.h"
#include "tutorial/step_names.h"
#include "tutorial/tutorial_ui.h"

REGISTER_COMPONENT(TutorialManager);

TutorialFactory::TutorialFactory() = default;
// Destroying the steps needs their complete type, which is known here.
TutorialFactory::~TutorialFactory() = default;

void TutorialFactory::InitialFactory() {
    if (IsInitialized()) return;
    for (auto rows : {BattleSteps, RuneSteps, StageSteps}) {
        for (const StepRow& row : rows()) {
            // A target makes a focus step, else a scene makes an animation, and a row with neither
            // is a dialog: DIALOG_DAENA_2, which has nothing but its id, becomes a DialogStep. A
            // row with both would be a focus step.
            std::unique_ptr<TutorialBase>& step = anyTutorials[row.id];
            if (row.target)
                step = std::make_unique<FocusStep>(row);
            else if (row.scene)
                step = std::make_unique<Tutorial::AnimationStep>(row);
            else
                step = std::make_unique<DialogStep>(row);
        }
    }
}

// Unknown ids give nullptr, such as the 0 set after a restore or an id counted past the last step;
// the manager then simply runs nothing.
TutorialBase* TutorialFactory::GetTutorial(int tutorialId) const {
    const auto found = anyTutorials.find(tutorialId);
    return found == anyTutorials.end() ? nullptr : found->second.get();
}

void TutorialManager::OnWake() {
    SingletonMonoDontDestroy::OnWake();
    factory.InitialFactory();
    EventManager::PlayerRestored += {this, &TutorialManager::HandleOnRestoreData};
}

void TutorialManager::OnDestroy() {
    EventManager::PlayerRestored -= {this, &TutorialManager::HandleOnRestoreData};
}

// The lesson was another player's.
void TutorialManager::HandleOnRestoreData() {
    // GiveUp and not just Cancel, so that the listeners of givenUp also learn that the lesson is
    // over.
    GiveUp();
    currentTutorialId = 0;
}

// ---- steps ----

void TutorialManager::ExecuteStepTutorial(int tutorialId) {
    // Asking again for the step that is running does not restart it. The same id may start anew
    // once that step has been cancelled.
    if (IsSkipped() || (running && IsCurrentTutorial(tutorialId))) return;
    currentTutorialId = tutorialId;
    ExecuteCurrentStepTutorial();
}

void TutorialManager::ExecuteCurrentStepTutorial() {
    Cancel();
    running = factory.GetTutorial(currentTutorialId);
    if (running) running->Execute();
}

void TutorialManager::CompleteCurrentTutorial() {
    if (running) running->Complete();
}

void TutorialManager::GoToNextStep() {
    const StepTutorialData* row = GetStepTutorialData(currentTutorialId);
    // A 0 in the data means that no successor is named. From step 12 that leads to 13, while a
    // named 20 leads to 20. This just moves the id; ExecuteCurrentStepTutorial starts the step.
    const int next = row ? row->customizeNextTutorialId : 0;
    currentTutorialId = next != 0 ? next : currentTutorialId + 1;
}

void TutorialManager::LeadOn(int from, int to) {
    if (!IsCurrentTutorial(from)) return;
    // A screen that opens at once is here before the step has heard of the touch.
    CompleteCurrentTutorial();
    // If completing has already brought the lesson to this step, the call finds it running and
    // does nothing.
    ExecuteStepTutorial(to);
}

void TutorialManager::Cancel() {
    StopAll();
    TimerService::Instance().CancelInvoke(this);
    // The pointer is emptied before the step hears of it, so a call back into the manager from
    // there finds nothing running and cannot cancel it twice.
    if (TutorialBase* step = std::exchange(running, nullptr)) step->Cancel();
    if (TutorialUi* layer = TutorialUi::Find()) layer->LetTouchesPass();
}

void TutorialManager::GiveUp() {
    Cancel();
    givenUp();
}

void TutorialManager::BlockTouchesUntilNextStep() {
    constexpr float kLongestWait = 6;  // the rune chest takes the longest
    if (running) return;
    TutorialUi::Instance().BlockTouches();
    // The next step cancels this timer and the block together, as it starts with Cancel. If none
    // comes, the timer gives the lesson up and the touches pass again.
    InvokeDelay({this, &TutorialManager::GiveUp}, kLongestWait);
}

// ---- the record ----

static TutorialData& Lessons() { return BaseUser::Instance().TutorialData; }

bool TutorialManager::IsSkipped() { return Lessons().SkipAllTutorial || TutorialData::isSwitchedOff; }
bool TutorialManager::CheckCompleteGroupTutorial(int groupId) {
    return Lessons().CheckCompleteGroupTutorial(groupId);
}
bool TutorialManager::CheckStepComplete(int stepId) { return Lessons().CheckStepComplete(stepId); }
void TutorialManager::SkipAllTutorial() { Lessons().SkipAll(); }
void TutorialManager::SaveData() { Lessons().QueueSave(); }

void TutorialManager::SkipPrologue() {
    Lessons().CompletePrologue();
    GameAnalytics::TutorialSkip();
}

// ---- runes ----

void TutorialManager::ReplaceRunes() {
    // Takes away all runes the player owns, not just those of an earlier try, then gives three,
    // one per gift.
    OwnedRunes::Record().ClearAllRune();
    for (int i = 0; i < 3; ++i)
        RewardUtils::GiveGifts(BaseItem(0, 1, ItemType::Rune), false, AnalyticsConstants::FIRST_TUTORIAL,
                               "0");
}

void TutorialManager::ReplaceRunesByKeys() {
    constexpr int kKeys = 10;
    OwnedRunes::Record().ClearAllRune();
    BaseUser::Instance().Accessories.largeChestsOpened = 0;  // the same runes, however often he begins it
    // Sets the number instead of adding to it, so beginning the step again leaves ten keys, not
    // twenty.
    BaseUser::Instance().MoneyData.SetRuneKey(kKeys);
}

// Fetches the list anew for each rune, because unequipping shortens it, and stops when it is
// empty. The change is announced once, after both heroes are done.
void TutorialManager::UnequipRunesOfLuciusAndDaena() {
    RuneData& runes = OwnedRunes::Record();
    for (HeroType hero : {HeroType::Lucius, HeroType::Daena}) {
        const int id = static_cast<int>(hero);
        while (!runes.GetHeroRunes(id).empty()) runes.UnequipRune(*runes.GetHeroRunes(id).front(), id);
    }
    PlayerChanged::Run();
}

// ---- waiting ----

void TutorialManager::InvokeDelay(Action action, float time) {
    TimerService::Instance().Invoke(this, std::move(action), time);
}

void TutorialManager::CancelDelay(Action action) {
    TimerService::Instance().CancelInvoke(this, std::move(action));
}
