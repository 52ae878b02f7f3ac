// A step of the tutorial: somebody speaks, the hand points at something, or a scene is played. The step table
// has its words and its group; what it does is its row here.
#pragma once
#include <functional>
#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/object.h"

class FocusStep;

enum class StepThen {
    MovesOn,  // to the next one of the table
    Awaits,   // the screen that the touch opens begins the next one
    Ends,     // the player is on his own
};

struct StepRow {
    int id = 0;
    std::function<void()> begin{};
    std::function<void()> scene{};  // plays it; its end completes the step

    // ---- of a step that points ----
    float wait = 0;                      // real seconds for the screen to come to rest
    std::function<bool()> isNeedless{};  // asked then: it is completed without the hand
    // Asked until it shows. The layer's clear sheet means a touch anywhere, with nothing dimmed.
    std::function<SceneObject*()> target{};
    // Tells the step what completes it. None: a click on the target.
    std::function<void(FocusStep&)> listen{};
    // What the target tells about itself at a first touch, to be read before the second.
    std::function<SceneObject*()> card{};
    Vec2 offset{};        // of the hand from the target's middle
    bool isHint = false;  // the screen stays bright and free: the hand comes to who has not touched by then
    float clicksItselfAfter = 0;
    float lingers = 0;  // seconds in which the player watches what his touch has done

    // ---- when it is completed ----
    bool needsServer = false;  // without one its door refuses: he learns it another time
    int completesGroup = -1;
    std::function<void()> gift{};  // only the first time: a lesson that is broken off begins again
    std::function<void()> end{};
    StepThen then = StepThen::MovesOn;
};

// A button of the world map that opens a screen, and the arrow that leaves one.
StepRow DoorStep(int id, SceneObject* (*button)());
StepRow ExitStep(int id, std::string_view screen, int completesGroup);
// A target on a screen that may not be open yet.
template <class T>
std::function<SceneObject*()> On(T* (*screen)(), SceneObject* (*find)(T&)) {
    return [screen, find] { return screen() ? find(*screen()) : nullptr; };
}

std::vector<StepRow> BattleSteps();
std::vector<StepRow> RuneSteps();
std::vector<StepRow> StageSteps();

class TutorialBase : public Referable {
  public:
    explicit TutorialBase(StepRow given) : tutorialId(given.id), row(std::move(given)) {}
    const int tutorialId;

    virtual void Execute();
    // Does nothing unless it is running: late touches and double signals are harmless.
    void Complete();
    // Takes away all that it has shown, and listens no longer.
    virtual void Cancel() {}
    static void ExecuteNextStepTutorial();

  protected:
    const StepRow row;
};

class DialogStep final : public TutorialBase {
  public:
    using TutorialBase::TutorialBase;
    void Execute() override;
    void Cancel() override;

  private:
    Routine Speak();
};

namespace Tutorial {
class AnimationStep final : public TutorialBase {
  public:
    using TutorialBase::TutorialBase;
    void Execute() override;
};
}  // namespace Tutorial

class FocusStep final : public TutorialBase {
  public:
    using TutorialBase::TutorialBase;
    void Execute() override;
    void Cancel() override;

    // The signal completes it. It has to live as long as the target.
    template <class... Args>
    void CompleteOn(Signal<Args...>& signal) {
        const Callback<Args...> handler(this, "touched", [this](Args...) { CompleteAfterLingering(); });
        signal += handler;
        stopListening = [&signal, handler] { signal -= handler; };
    }

    // An element of a canvas is drawn and touched above the dimming, so many orders above the lowest.
    static void IncreaseLayerFocusPoint(SceneObject& focusPoint, int sortingOrder);
    static void DecreaseLayerFocusPoint(SceneObject& focusPoint);

  private:
    Routine DoExecute();
    void Point();
    void CompleteAfterLingering();
    // Some want a second touch, and tell about themselves at the first, where the words are.
    void HandleClicked();
    void AutoClick();

    Ref<SceneObject> target, card;
    std::function<void()> stopListening;

  public:
    // ---- nobody calls these at present ----
    // The same for a picture of the battlefield, among the things there.
    static void IncreaseLayerUnit(SceneObject& focusPoint, int sortingOrder);
    static void DecreaseLayerUnit(SceneObject& focusPoint);
};
