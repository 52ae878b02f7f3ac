// Delayed and repeating calls in game time: they stand still while the game is paused and come twice as soon
// at double speed. Whoever schedules a call owns it; a second request for the same callback replaces the
// first.
//
//     TimerService::Instance().Invoke(this, &ArcherTower::Fire, 0.5f);
#pragma once
#include <vector>

#include "engine/core/callback.h"
#include "framework/time/object_table.h"

class TimerService final : public Referable {
  public:
    TimerService();
    static TimerService& Instance();

    // Calls it once after `delay` seconds, within this call when there is no delay. Timers of an object that
    // is switched off go on; those of one that is destroyed or returns to its pool never fire.
    void Invoke(const Referable* caller, Action callback, float delay);
    // First after `delay`, then every `interval` seconds, at most once a step; never within this call.
    void InvokeRepeating(const Referable* caller, Action callback, float delay, float interval);
    // Like every request, a cancel counts from the next step on: a call that is due in this one still comes.
    void CancelInvoke(const Referable* caller);
    void CancelInvoke(const Referable* caller, Action callback);

    template <class T, class M>
    void Invoke(T* caller, void (M::*method)(), float delay) {
        Invoke(caller, Action(caller, method), delay);
    }
    template <class T, class M>
    void InvokeRepeating(T* caller, void (M::*method)(), float delay, float interval) {
        InvokeRepeating(caller, Action(caller, method), delay, interval);
    }
    template <class T, class M>
    void CancelInvoke(T* caller, void (M::*method)()) {
        CancelInvoke(caller, Action(caller, method));
    }

  private:
    struct Timer {
        Action callback;
        uint64_t due = 0;       // the step in which it fires
        uint64_t interval = 0;  // steps; 0 for a single call
        uint32_t life = 0;      // the caller's life that it belongs to
    };
    enum class Kind { Add, Cancel, CancelAll };
    struct Request {
        Kind kind;
        Handle caller;
        Timer timer;
    };

    struct Timers {
        std::vector<Timer> list;
        uint64_t due = 0;  // no timer of the list fires before that step
    };

    void Tick();
    void Apply(const Request& request);

    ObjectTable<Timers> timers;     // by their callers
    std::vector<Request> requests;  // they wait for the next step, so that no list changes while it is walked
    uint64_t step = 0;
};
