#include "engine/scene/routine.h"

#include "engine/core/log.h"
#include "engine/scene/world.h"

namespace {
constexpr size_t kUnit = 64;
constexpr size_t kClasses = 32;  // frames up to 2 KB are kept for the next routine
std::vector<void*> spareFrames[kClasses];
}  // namespace

void* Routine::promise_type::operator new(size_t size) {
#ifndef __SANITIZE_ADDRESS__
    size_t index = (size + kUnit - 1) / kUnit;
    if (index < kClasses) {
        auto& spare = spareFrames[index];
        if (spare.empty()) return ::operator new(index* kUnit);
        void* memory = spare.back();
        spare.pop_back();
        return memory;
    }
#endif
    return ::operator new(size);
}

void Routine::promise_type::operator delete(void* memory, [[maybe_unused]] size_t size) {
#ifndef __SANITIZE_ADDRESS__
    size_t index = (size + kUnit - 1) / kUnit;
    if (index < kClasses) return spareFrames[index].push_back(memory);
#endif
    ::operator delete(memory);
}

void Routine::promise_type::Final::await_suspend(std::coroutine_handle<promise_type> ended) noexcept {
    promise_type& promise = ended.promise();
    if (promise.caller) promise.task->current = promise.caller;
}

void Routine::await_suspend(Coroutine caller) {
    coroutine.promise().caller = caller;
    coroutine.promise().task = caller.promise().task;
    coroutine.promise().task->current = coroutine;
}

void Routine::promise_type::Wait(const RoutineWait& wait) {
    World& world = World::Instance();
    task->wait = wait;
    task->dueFrame =
        world.FrameCount() + (wait.kind == RoutineWait::EndOfFrame && !world.IsEndOfFrame() ? 0 : 1);
    task->dueStep = world.StepCount() + World::StepsIn(wait.kind == RoutineWait::GameTime ? wait.seconds : 0);
    task->dueReal = world.RealTime() + wait.seconds;
}

Routines::Routines() { tasks.reserve(256), spare.reserve(256); }
Routines::~Routines() { StopAll(); }

RoutineId Routines::Start(Routine routine, const Referable* owner, std::string_view tag) {
    if (!routine.coroutine) return 0;
    std::unique_ptr<RoutineTask> task;
    if (spare.empty()) {
        task = std::make_unique<RoutineTask>();
    } else {
        task = std::move(spare.back());
        spare.pop_back();
    }
    RoutineTask& started = *task;
    started.root = std::move(routine);
    started.current = started.root.coroutine;
    started.current.promise().task = &started;
    started.id = ++lastId;
    started.owner = owner ? owner->GetHandle() : Handle{};
    started.life = owner ? owner->Life() : 0;
    started.tag = tag.empty() ? 0 : std::hash<std::string_view>()(tag);
    started.isStopped = false;
    tasks.push_back(std::move(task));
    RoutineId id = started.id;
    ++depth;
    Resume(started);
    --depth;
    RemoveStopped();
    return IsRunning(id) ? id : 0;
}

void Routines::Resume(RoutineTask& task) {
    task.isRunning = true;
    // It goes on with the routine that it now waits for, or that has waited for it.
    for (Routine::Coroutine before; before != task.current;) {
        before = task.current;
        before.resume();
    }
    task.isRunning = false;
    if (!task.root.coroutine.done()) return;
    task.isStopped = true;
    if (std::exception_ptr failure = task.root.coroutine.promise().failure) {
        try {
            std::rethrow_exception(failure);
        } catch (const std::exception& e) {
            Log::Error(std::string("a routine ended early: ") + e.what());
        }
    }
}

bool Routines::IsDue(const RoutineTask& task, Phase phase) const {
    const World& world = World::Instance();
    switch (task.wait.kind) {
        case RoutineWait::Frame:
            return phase == InFrame && world.FrameCount() >= task.dueFrame;
        case RoutineWait::EndOfFrame:
            return phase == AtEnd && world.FrameCount() >= task.dueFrame;
        case RoutineWait::Step:
        case RoutineWait::GameTime:
            return phase == InStep && world.StepCount() >= task.dueStep;
        case RoutineWait::RealTime:
            return phase == InFrame && world.FrameCount() >= task.dueFrame &&
                   world.RealTime() >= task.dueReal - 1e-6;
        case RoutineWait::FrameCondition:
            return phase == InFrame && task.wait.condition(task.wait.data);
        case RoutineWait::StepCondition:
            return phase == InStep && task.wait.condition(task.wait.data);
    }
    return false;
}

void Routines::Run(Phase phase) {
    ++depth;
    for (size_t i = 0, count = tasks.size(); i < count; ++i) {
        RoutineTask& task = *tasks[i];
        if (task.isStopped || task.isRunning) continue;
        if (task.owner != Handle{}) {
            const Referable* owner = Referable::Find(task.owner);
            if (!owner || owner->Life() != task.life) {
                task.isStopped = true;
                continue;
            }
        }
        try {
            if (!IsDue(task, phase)) continue;
        } catch (const std::exception& e) {  // a condition that asks a lost object
            Log::Error(std::string("a routine's condition failed: ") + e.what());
            task.isStopped = true;
            continue;
        }
        Resume(task);
    }
    --depth;
    RemoveStopped();
}

void Routines::RunStep() { Run(InStep); }
void Routines::RunFrame() { Run(InFrame); }
void Routines::RunEndOfFrame() { Run(AtEnd); }

// A routine that is stopped from inside itself is destroyed once it has given control back.
void Routines::RemoveStopped() {
    if (depth > 0) return;
    ++depth;  // destroying a routine's values may stop others
    size_t kept = 0;
    for (size_t i = 0; i < tasks.size(); ++i) {
        if (tasks[i]->isStopped) {
            tasks[i]->root = Routine();
            spare.push_back(std::move(tasks[i]));
        } else {
            if (kept != i) tasks[kept] = std::move(tasks[i]);
            ++kept;
        }
    }
    tasks.resize(kept);
    --depth;
}

template <class F>
void Routines::StopWhere(F matches) {
    bool any = false;
    for (auto& task : tasks)
        if (task && !task->isStopped && matches(*task)) any = task->isStopped = true;
    if (any) RemoveStopped();
}

void Routines::Stop(RoutineId id) {
    if (id) StopWhere([id](const RoutineTask& task) { return task.id == id; });
}
void Routines::StopOwner(const Referable* owner) {
    Handle handle = owner->GetHandle();
    StopWhere([handle](const RoutineTask& task) { return task.owner == handle; });
}
void Routines::StopTag(std::string_view tag) {
    size_t wanted = std::hash<std::string_view>()(tag);
    StopWhere([wanted](const RoutineTask& task) { return task.tag == wanted; });
}
void Routines::StopAll() {
    StopWhere([](const RoutineTask&) { return true; });
}

bool Routines::IsRunning(RoutineId id) const {
    for (const auto& task : tasks)
        if (task && task->id == id) return !task->isStopped;
    return false;
}

int Routines::Count() const {
    int count = 0;
    for (const auto& task : tasks) count += task && !task->isStopped;
    return count;
}
