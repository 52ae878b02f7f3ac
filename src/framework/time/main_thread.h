// Work that has to wait for the game's own turn in the frame: it is done in the next one, in the order in
// which it was handed over.
#pragma once
#include <deque>

#include "engine/scene/singleton.h"

class DoOnMainThread : public SingletonMonoDontDestroy<DoOnMainThread> {
  public:
    static void Describe(Type<DoOnMainThread>& t) { t.Base<Component>(); }
    void Frame() override;

  private:
    std::deque<Action> waitingActions;

  public:
    // ---- nobody calls these at present ----
    static void Enqueue(Action action) { Instance().waitingActions.push_back(std::move(action)); }
};
