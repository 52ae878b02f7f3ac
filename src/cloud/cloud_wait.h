// Covers the screen while the player waits for the cloud. When that takes too long he is told so and gets his
// screen back; the answer may still come.
//
//     const CloudWait wait(0, 10);
//     Ask({this, "save", [wait](bool isDone) { wait.End(); ... }});
#pragma once
#include <memory>

class CloudWait {
  public:
    // `shade` darkens the screen.
    CloudWait(float shade, float seconds);
    // False when the player has stopped waiting: he may be anywhere by now.
    bool End() const;

  private:
    std::shared_ptr<bool> isOver = std::make_shared<bool>(false);
};
