// A cut-scene: what happens on a template's objects, moment by moment, and which actions of its controller
// are called on the way. content/timelines/NAME.txt holds the lines (keyed_clip.h explains them).
#pragma once
#include <string>

#include "engine/animation/animation_clock.h"
#include "engine/animation/keyed_clip.h"

class Timeline : public Component, public Animated {
  public:
    std::string timeline;     // content/timelines/NAME.txt
    bool playsAtOnce = true;  // when its object is switched on
    Event<> ended;            // also when it was skipped
    static void Describe(Type<Timeline>& t);

    void Play();  // from the beginning
    void Stop();
    // To the end at once: everything stands as it would stand there, and every action that is still to come
    // is called.
    void Skip();
    // To the next thing that it shows, or to the end when there is none.
    void Hurry();
    bool IsPlaying() const { return isPlaying; }
    float Time() const { return time; }
    float Length() const { return clip ? clip->length : 0; }  // of the one played last

    void OnEnable() override;
    void OnDisable() override;

  private:
    void Tick(float seconds) override { GoTo(time + seconds); }
    void GoTo(float to);

    const KeyedClip* clip = nullptr;
    ClipPlayer player;
    float time = 0;
    bool isPlaying = false;
    uint32_t started = 0;
};
