// Covers the screen while the player waits for the cloud. When that takes too long he is told so and gets his
// screen back; the answer may still come.
//
//     const CloudWait wait(0, 10);
//     Ask({this, "save", [wait](bool isDone) { wait.End(); ... }});
#pragma once
#include <memory>

#include "engine/core/callback.h"

class CloudWait {
  public:
    // `shade` darkens the screen. `released` runs when he has waited long enough.
    CloudWait(float shade, float seconds, Action released = {});
    // False when the player has stopped waiting: he may be anywhere by now.
    bool End() const;

  private:
    std::shared_ptr<bool> isOver = std::make_shared<bool>(false);
};

// Tells the player that the cloud has not answered; without a network he hears that it is for want of one.
void ShowCloudFailure();
