// The running game as the engine sees it: the tree of objects, the clock and the one fixed order in which
// everything takes its turn.
#pragma once
#include <array>
#include <memory>
#include <vector>

#include "engine/core/signal.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

// The turns of a frame, in their order. Services that need one add themselves to `World::On(turn)`.
enum class Turn {
    Input,    // once a frame: touches and keys arrive, then every component's Frame()
    Overlap,  // each step: who has met whom since the last step
    Timers,   // each step: delayed and repeating calls
    Update,   // each step: every component's Step()
    // each step, here: routines that wait for game time
    Motion,  // each step: tweens and animation clocks in game time
    // once a frame, here: routines that wait for real time
    RealMotion,  // once a frame: tweens and animation clocks in real time
    Draw,
    // once a frame, here: end-of-frame routines, then the memory of destroyed objects is freed
    Count
};

class World {
  public:
    static constexpr double kStep = 1.0 / 60;  // seconds of game time in a step
    static constexpr int kMostSteps = 12;      // in one frame; what is due beyond them is dropped

    World();
    ~World();
    // The one world of this run: every screen, popup and battle lives in it. Which screen is open,
    // SSSceneManager knows; `CloudWorld`, `SharedWorld` and `WorldTime` are the cloud's.
    static World& Instance();

    // ---- clock ----
    // 0 while paused; 2 runs twice as many steps.
    float TimeScale() const { return timeScale; }
    void SetTimeScale(float scale);
    // The whole steps that a wait of `seconds` of game time lasts, at least one. A rounding error does not
    // cost another step.
    static uint64_t StepsIn(double seconds);
    // How many steps `seconds` of real time make due at the present speed.
    int DueSteps(double seconds);
    // One frame: `seconds` of real time, `steps` of game time.
    void RunFrame(double seconds, int steps);
    void RunFrame(double seconds) { RunFrame(seconds, DueSteps(seconds)); }

    double GameTime() const { return static_cast<double>(stepCount) * kStep; }
    // The same, but between two steps: what is only looked at moves smoothly on every display.
    double DrawnTime() const { return (static_cast<double>(stepCount) + owed) * kStep; }
    double RealTime() const { return realTime; }
    // The real time of this frame.
    float FrameTime() const { return frameTime; }
    // The game time that has passed since the last step: what is drawn may be so much further.
    float SinceStep() const { return static_cast<float>(owed * kStep); }
    uint64_t StepCount() const { return stepCount; }
    uint64_t FrameCount() const { return frameCount; }
    bool IsEndOfFrame() const { return isEndOfFrame; }
    // The time that passes between two calls of the hook that runs now: a step's, or this frame's at the
    // game's speed.
    float DeltaTime() const { return isInStep ? static_cast<float>(kStep) : frameTime * timeScale; }

    Signal<>& On(Turn turn) { return turns[static_cast<size_t>(turn)]; }

    // ---- objects ----
    // Everything active hangs below it; its children are the roots of the loaded scenes.
    SceneObject& Root() { return *root; }
    SceneObject& Create(std::string name) { return root->AddChild(std::move(name)); }
    SceneObject* Find(std::string_view name) { return root->FindByName(name); }
    // Active objects with that tag, in tree order.
    std::vector<SceneObject*> FindTagged(std::string_view tag);
    template <class T>
    T* FindComponent() {
        return root->GetInChildren<T>();
    }

    // A part of the engine that lives as long as this world, made when it is first asked for.
    template <class T>
    T& Service() {
        static const size_t index = serviceTypes++;
        if (index >= services.size() || !services[index]) KeepService(index, new T());
        return static_cast<T&>(*services[index]);
    }

    Routines routines;
    // Runs with the scene, not with a component; stopped by its tag.
    RoutineId Start(Routine routine, std::string_view tag = {}) {
        return routines.Start(std::move(routine), nullptr, tag);
    }

    // Frees what was destroyed; each frame ends with it.
    void FreeDestroyed();

  private:
    friend class SceneObject;
    friend class Component;
    using Hook = void (Component::*)();
    struct Listed {
        Component* component;
        int order;
    };
    class HookList {
      public:
        void Add(Component* component, int order);
        void Remove(Component* component);
        void Run(Hook hook);

      private:
        std::vector<Listed> entries;
        std::vector<Listed> added;
        int depth = 0;
        bool hasGaps = false;
    };

    void RunStep();
    void StartNew();
    // One failing component does not stop the others: its failure is logged once.
    static void Guard(Component& component, Hook hook);

    static inline size_t serviceTypes = 0;
    void KeepService(size_t index, Referable* made);
    std::vector<std::unique_ptr<Referable>> services;  // first, so that they outlive every object
    std::array<Signal<>, static_cast<size_t>(Turn::Count)> turns;
    HookList steps;
    HookList frames;
    std::vector<Ref<Component>> unstarted;
    std::vector<std::unique_ptr<SceneObject>> destroyedObjects;
    std::vector<std::unique_ptr<Component>> destroyedComponents;
    std::unique_ptr<SceneObject> root;
    float timeScale = 1;
    float frameTime = 0;
    double realTime = 0;
    double owed = 0;
    uint64_t stepCount = 0;
    uint64_t frameCount = 0;
    bool isInStep = false;
    bool isEndOfFrame = false;
};
