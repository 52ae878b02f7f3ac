/*
 * Calls back after a number of world steps. Invoke, InvokeRepeating and CancelInvoke mostly just
 * queue requests; Tick advances the step, applies the requests in the order they were made and
 * then runs what is due, owner by owner. A callback can therefore add or cancel timers without
 * changing the list being walked, and its request takes effect in the next Tick.
 */
#include "framework/time/timer_service.h"

#include "engine/core/log.h"
#include "engine/scene/world.h"

static void Call(const Action& callback, const Referable* caller) {
    // A standard exception ends here, so one failing callback does not keep the other timers from
    // running.
    try {
        callback();
    } catch (const std::exception& e) {
        Log::RepeatedException("a timer of " + PlaceOf(caller), e);
    }
}

TimerService::TimerService() {
    timers.Reserve(1024);
    requests.reserve(1024);
    World::Instance().On(Turn::Timers) += {this, &TimerService::Tick};
}

TimerService& TimerService::Instance() { return World::Instance().Service<TimerService>(); }

void TimerService::Invoke(const Referable* caller, Action callback, float delay) {
    if (!caller || !callback) return;
    // Runs inside this call and is never queued, so there is nothing to cancel.
    if (delay <= 0) return Call(callback, caller);
    requests.push_back({Kind::Add,
                        caller->GetHandle(),
                        {std::move(callback), step + World::StepsIn(delay), 0, caller->Life()}});
}

void TimerService::InvokeRepeating(const Referable* caller, Action callback, float delay, float interval) {
    if (!caller || !callback) return;
    requests.push_back(
        {Kind::Add,
         caller->GetHandle(),
         {std::move(callback), step + World::StepsIn(delay), World::StepsIn(interval), caller->Life()}});
}

void TimerService::CancelInvoke(const Referable* caller) {
    if (caller) requests.push_back({Kind::CancelAll, caller->GetHandle(), {}});
}

void TimerService::CancelInvoke(const Referable* caller, Action callback) {
    if (caller && callback) requests.push_back({Kind::Cancel, caller->GetHandle(), {std::move(callback)}});
}

void TimerService::Apply(const Request& request) {
    auto isSame = [&](const Timer& timer) { return timer.callback == request.timer.callback; };
    if (request.kind == Kind::Add) {
        if (!Referable::Find(request.caller)) return;
        Timers& own = timers[request.caller];
        // The same callback of the same caller is replaced, so asking again restarts its delay
        // instead of running it twice.
        std::erase_if(own.list, isSame);
        own.list.push_back(request.timer);
        // The earliest step at which this owner needs a look. Cancelling does not raise it; that
        // costs one needless pass, after which it is worked out anew.
        own.due = std::min(own.due, request.timer.due);
    } else if (Timers* own = timers.Find(request.caller)) {
        if (request.kind == Kind::CancelAll)
            own->list.clear();
        else
            std::erase_if(own->list, isSame);
    }
}

void TimerService::Tick() {
    ++step;
    for (const Request& request : requests) Apply(request);
    requests.clear();

    timers.ForEachBusy([this](auto& owner) {
        auto& [handle, own] = owner;
        if (own.due > step) return;
        std::vector<Timer>& list = own.list;
        // Goes backwards so that erasing an entry does not shift those still to be visited.
        for (size_t i = list.size(); i-- > 0;) {
            if (list[i].due > step) continue;
            const Referable* caller = Referable::Find(handle);
            if (!caller) {
                list.clear();
                break;
            }
            // A timer from an earlier life of its caller is removed without being called.
            const bool isOver = list[i].life != caller->Life();
            // Copied first, because erasing the entry destroys the callback kept in it.
            Action callback = list[i].callback;
            if (isOver || list[i].interval == 0)
                list.erase(list.begin() + static_cast<std::ptrdiff_t>(i));
            else
                list[i].due = step + list[i].interval;
            // The next due step is already set: a timer run at step 100 with an interval of 60 is
            // due at 160.
            if (!isOver) Call(callback, caller);
        }
        // The highest value means that nothing is due. Timers at 120 and 300 bring it down to 120.
        own.due = ~uint64_t{0};
        for (const Timer& timer : list) own.due = std::min(own.due, timer.due);
        if (list.empty()) timers.SetIdle(handle);
    });
}
