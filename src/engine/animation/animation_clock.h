// One clock moves all figures, sprite animations and cut-scenes on: in game time once a step, or in real time
// once a frame, always in the order in which they were switched on.
#pragma once
#include <vector>

#include "engine/core/ref.h"

// Switch it on and off with the component that moves.
class Animated {
  public:
    bool isRealTime = false;  // also moves while the game is paused

  protected:
    ~Animated() = default;
    virtual void Tick(float seconds) = 0;
    void StartClock();
    void StopClock();

  private:
    friend class AnimationClock;
};

class AnimationClock : public Referable {
  public:
    AnimationClock();

  private:
    friend class Animated;
    void RunStep();
    void RunFrame();
    void Run(bool isRealTime, float seconds);
    std::vector<Animated*> running;  // with gaps while they move
};
