// Animates pictures by a small state machine: an effect that swells and fades, a flower that blooms, a gate
// that opens. content/animators/NAME.txt holds the states; each has a clip of its own (keyed_clip.h).
//
//     state bud 1.2 loop             the first state is the one it begins in
//     leaf turn 0 -4
//     leaf turn 0.6 4
//     leaf turn 1.2 -4
//     go bloom when water > 2 and sunny
//     state bloom 0.8 speed haste    `haste` is a number set by the game
//     self scale 0 0.4
//     self scale 0.3 1 OutBack
//     call 0.8 Ready
//     go bud end                     when the clip has ended; "end when ..." asks for both
//
// A trigger named like a state leads there from everywhere, and begins it anew. `when` takes "NAME", "not
// NAME" and "NAME >, < or = NUMBER"; a trigger is used up by the way that it opens.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/animation_clock.h"
#include "engine/animation/keyed_clip.h"

class SpriteAnimator : public Component, public Animated {
  public:
    std::string animator;  // content/animators/NAME.txt
    float speed = 1;
    static void Describe(Type<SpriteAnimator>& t);

    void SetBool(std::string_view name, bool value) { Set(name, value); }
    void SetInteger(std::string_view name, int value) { Set(name, static_cast<float>(value)); }
    void SetFloat(std::string_view name, float value) { Set(name, value); }
    void SetTrigger(std::string_view name);
    float GetFloat(std::string_view name) const;  // 0 when it was never set

    std::string_view State() const;
    bool IsState(std::string_view name) const { return State() == name; }
    // Without waiting for a way that leads there.
    void Play(std::string_view state);
    float ClipLength(std::string_view state) const;  // 0 when there is no such state

    // What its clips call, besides the action of that name.
    Signal<std::string_view> event{SignalOption::Isolated};

    void OnEnable() override;
    void OnDisable() override { StopClock(); }

  private:
    struct StateMachine;
    struct Parameter {
        std::string name;
        float value = 0;
        bool isTrigger = false;
    };
    const StateMachine& States() const;
    void Set(std::string_view name, float value, bool isTrigger = false);
    void Tick(float seconds) override;
    void Enter(int state);
    bool ChangeState();  // along the first way that is open
    bool Call(std::string_view name);

    mutable const StateMachine* machine = nullptr;
    std::vector<Parameter> parameters;
    ClipPlayer player;
    int state = -1;
    float time = 0;
    bool hasEnded = false;
    uint32_t entered = 0;

  public:
    // ---- nobody calls these at present ----
    void ResetTrigger(std::string_view name) { Set(name, 0); }
    bool GetBool(std::string_view name) const { return GetFloat(name) != 0; }
};
