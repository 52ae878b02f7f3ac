// The guided first hour is a chain of numbered steps; this runs one at a time. Only completed steps are
// saved: after a restart the world map and the maps' scripts decide anew where the lessons go on.
#pragma once
#include <map>

#include "data/names/tutorial_ids.h"
#include "engine/core/signal.h"
#include "engine/scene/singleton.h"

class TutorialBase;

// One of each step.
class TutorialFactory {
  public:
    TutorialFactory();
    ~TutorialFactory();
    void InitialFactory();
    bool IsInitialized() const { return !anyTutorials.empty(); }
    // None for an id without a step.
    TutorialBase* GetTutorial(int tutorialId) const;

  private:
    std::map<int, std::unique_ptr<TutorialBase>> anyTutorials;
};

class TutorialManager final : public SingletonMonoDontDestroy<TutorialManager> {
  public:
    static void Describe(Type<TutorialManager>& t) { t.Base<Component>(); }
    void OnWake() override;
    void OnDestroy() override;

    // ---- steps ----
    // Nothing for a player who has skipped all, and nothing for the step that is running.
    void ExecuteStepTutorial(int tutorialId);
    void ExecuteCurrentStepTutorial();
    void CompleteCurrentTutorial();
    void GoToNextStep();
    // A completed step stays the current one until the next begins.
    bool IsCurrentTutorial(int tutorialId) const { return currentTutorialId == tutorialId; }
    int CurrentStepId() const { return currentTutorialId; }
    // For the screen that a step has led to.
    void LeadOn(int from, int to);
    // Begun, and not yet completed.
    TutorialBase* Running() const { return running; }
    // The running step is over, and leaves nothing on the screen. Nothing is recorded.
    void Cancel();
    // The same for a step that cannot go on: whoever has taken something from the player gives it back.
    void GiveUp();
    Signal<> givenUp;
    // Keeps the player's hands off the screen until the next step begins, but not for ever.
    void BlockTouchesUntilNextStep();

    // ---- the record ----
    static bool IsSkipped();
    static bool CheckCompleteGroupTutorial(int groupId);
    static bool CheckStepComplete(int stepId);
    static void SkipPrologue();
    static void SkipAllTutorial();
    static void SaveData();

    // ---- what the lessons of the runes need ----
    // Both take away all runes that the player has. Then he gets three, or ten keys to draw new ones.
    static void ReplaceRunes();
    static void ReplaceRunesByKeys();
    static void UnequipRunesOfLuciusAndDaena();

    // ---- waiting: it outlasts the scenes, and ends with the step ----
    void ExecuteCoroutine(Routine routine) { Start(std::move(routine)); }
    void InvokeDelay(Action action, float time);  // game time
    void CancelDelay(Action action);

  private:
    void HandleOnRestoreData();

    TutorialFactory factory;
    int currentTutorialId = 0;
    TutorialBase* running = nullptr;
};
