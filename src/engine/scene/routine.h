// Routines: steps of the game that run across frames, written as one function.
//
//     Routine PausePopupScene::IEClose() {
//         co_await RealSeconds(0.2f);
//         co_await Until([this] { return !isBusy; });
//     }
//     Start(IEClose());
//
// Pass values, not references: a routine outlives the call that started it. Keep braced records and lambdas
// that capture more than plain values out of a `co_await` expression (GCC 12 destroys them twice): name them
// on the line before.
#pragma once
#include <coroutine>
#include <exception>
#include <memory>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "engine/core/ref.h"

// What a routine waits for. Step waits belong to the rules of a battle: they stand still while the game is
// paused and come out the same at every speed. Frame waits go on during a pause.
struct RoutineWait {
    enum Kind { Frame, EndOfFrame, Step, GameTime, RealTime, FrameCondition, StepCondition };
    Kind kind = Frame;
    double seconds = 0;
    bool (*condition)(const void*) = nullptr;
    const void* data = nullptr;
};

struct RoutineTask;

class Routine {
  public:
    struct promise_type {
        RoutineTask* task = nullptr;
        std::coroutine_handle<promise_type> caller;  // the routine that waits for this one
        std::exception_ptr failure;

        Routine get_return_object() {
            return Routine(std::coroutine_handle<promise_type>::from_promise(*this));
        }
        std::suspend_always initial_suspend() noexcept { return {}; }
        struct Final {
            bool await_ready() noexcept { return false; }
            void await_suspend(std::coroutine_handle<promise_type> ended) noexcept;
            void await_resume() noexcept {}
        };
        Final final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { failure = std::current_exception(); }
        void Wait(const RoutineWait& wait);

        // Frames of routines are recycled, so that a steady battle allocates nothing.
        static void* operator new(size_t size);
        static void operator delete(void* memory, size_t size);
    };
    using Coroutine = std::coroutine_handle<promise_type>;

    Routine() = default;
    explicit Routine(Coroutine coroutine) : coroutine(coroutine) {}
    Routine(Routine&& other) noexcept : coroutine(std::exchange(other.coroutine, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(coroutine, other.coroutine);
        return *this;
    }
    ~Routine() {
        if (coroutine) coroutine.destroy();
    }

    // `co_await IEOther();` runs another routine to its end.
    bool await_ready() const { return !coroutine || coroutine.done(); }
    void await_suspend(Coroutine caller);
    void await_resume() const {
        if (coroutine && coroutine.promise().failure) std::rethrow_exception(coroutine.promise().failure);
    }

  private:
    friend class Routines;
    Coroutine coroutine;
};

struct WaitFor {
    RoutineWait wait;
    bool await_ready() const { return false; }
    void await_suspend(Routine::Coroutine routine) const { routine.promise().Wait(wait); }
    void await_resume() const {}
};

inline WaitFor NextFrame() { return {{RoutineWait::Frame}}; }
inline WaitFor EndOfFrame() { return {{RoutineWait::EndOfFrame}}; }
inline WaitFor NextStep() { return {{RoutineWait::Step}}; }
// Game time: faster at double speed, still during a pause. 0 or less waits for the next step.
inline WaitFor Seconds(float seconds) { return {{RoutineWait::GameTime, seconds}}; }
inline WaitFor RealSeconds(float seconds) { return {{RoutineWait::RealTime, seconds}}; }

template <class F>
struct WaitUntil {
    F condition;
    RoutineWait::Kind kind;
    bool await_ready() const { return condition(); }
    void await_suspend(Routine::Coroutine routine) const {
        routine.promise().Wait(
            {kind, 0, [](const void* f) { return (*static_cast<const F*>(f))(); }, &condition});
    }
    void await_resume() const {}
};
// Goes on at once when the condition holds; otherwise looks again each frame, also during a pause.
template <class F>
WaitUntil<F> Until(F condition) {
    static_assert(std::is_trivially_copyable_v<F>, "capture plain values only: name anything else before");
    return {condition, RoutineWait::FrameCondition};
}
// The same, looking each game step.
template <class F>
WaitUntil<F> UntilStep(F condition) {
    static_assert(std::is_trivially_copyable_v<F>, "capture plain values only: name anything else before");
    return {condition, RoutineWait::StepCondition};
}

using RoutineId = uint64_t;  // 0: none

struct RoutineTask {
    Routine root;
    Routine::Coroutine current;
    RoutineWait wait;
    uint64_t dueStep = 0;
    uint64_t dueFrame = 0;
    double dueReal = 0;
    RoutineId id = 0;
    Handle owner;
    uint32_t life = 0;
    size_t tag = 0;
    bool isRunning = false;
    bool isStopped = false;
};

// Runs the started routines, in the order of their start.
class Routines {
  public:
    Routines();
    ~Routines();

    // Runs until the routine's first wait. It ends with its owner, and with its owner's life.
    RoutineId Start(Routine routine, const Referable* owner = nullptr, std::string_view tag = {});
    void Stop(RoutineId id);
    void StopOwner(const Referable* owner);
    void StopTag(std::string_view tag);
    void StopAll();
    bool IsRunning(RoutineId id) const;
    int Count() const;

    // Called by the frame at their places.
    void RunStep();
    void RunFrame();
    void RunEndOfFrame();

  private:
    enum Phase { InStep, InFrame, AtEnd };
    void Run(Phase phase);
    bool IsDue(const RoutineTask& task, Phase phase) const;
    void Resume(RoutineTask& task);
    template <class F>
    void StopWhere(F matches);
    void RemoveStopped();

    std::vector<std::unique_ptr<RoutineTask>> tasks;
    std::vector<std::unique_ptr<RoutineTask>> spare;
    RoutineId lastId = 0;
    int depth = 0;
};
