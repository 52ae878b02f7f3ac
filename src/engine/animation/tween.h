// Motion from one value to another: moves, fades, punches, shakes, paths. A tween belongs to an object: it
// ends with that object's life, and `Tween::Stop(object)` ends all of them.
//
//     Tween::Scale(badge, {1.2f, 1.2f}, 1).Yoyo().Repeat(-1).RealTime();
//     Tween::Move(panel, {0, 0}, 0.2f).SetEase(Ease::OutQuad).OnEnd({this, &Shop::Opened});
#pragma once
#include <functional>
#include <vector>

#include "engine/core/enum_names.h"
#include "engine/scene/object.h"

ENUM(Ease, Linear, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InSine, OutSine, InOutSine,
     InBack, OutBack, InOutBack, OutBounce, OutElastic, InExpo, OutExpo)
float ApplyEase(Ease ease, float t);

class Tween {
  public:
    // What all of them come down to: `apply` gets the eased part of the way, 0 to 1 (beyond with some eases).
    static Tween& Run(SceneObject& owner, float seconds, std::function<void(float)> apply);

    static Tween& Move(SceneObject& object, Vec2 to,
                       float seconds);  // Position(); of a canvas rectangle, its anchored one
    static Tween& MoveWorld(SceneObject& object, Vec2 to, float seconds);
    static Tween& Scale(SceneObject& object, Vec2 to, float seconds);
    static Tween& Rotate(SceneObject& object, float toDegrees, float seconds);
    static Tween& Path(SceneObject& object, std::vector<Vec2> points,
                       float seconds);  // smooth, in world positions
    static Tween& Value(SceneObject& owner, float from, float to, float seconds,
                        std::function<void(float)> set);
    static Tween& Tint(SceneObject& owner, Color from, Color to, float seconds,
                       std::function<void(Color)> set);
    // A decaying wobble around the present scale or position that ends exactly there.
    static Tween& PunchScale(SceneObject& object, Vec2 punch, float seconds, int vibrato = 10,
                             float elasticity = 1);
    static Tween& PunchMove(SceneObject& object, Vec2 punch, float seconds, int vibrato = 10);
    static Tween& ShakeMove(SceneObject& object, float strength, float seconds, int vibrato = 10);

    Tween& SetEase(Ease value);   // Linear without it
    Tween& Delay(float seconds);  // where it starts from is looked up when the delay is over
    Tween& Repeat(int times);     // in all; -1 for ever
    Tween& Yoyo();                // there and back again; each way takes the given time
    Tween& RealTime();            // also moves while the game is paused
    Tween& OnEnd(Action action);

    // Jumping to the end also calls OnEnd. A wobble always leaves its object where it found it.
    static void Stop(const SceneObject& owner, bool jumpToEnd = false);
    static void Pause(const SceneObject& owner);
    static void Resume(const SceneObject& owner);
    static void Restart(const SceneObject& owner);
    static bool IsRunning(const SceneObject& owner);

  private:
    friend class Tweens;
    enum class Kind { Move, MoveWorld, Scale, Rotate, Path, Value, Tint, PunchScale, PunchMove, Shake };

    static Tween& Make(const SceneObject& owner, Kind kind, float seconds);
    static Tween& Wobble(SceneObject& object, Kind kind, Vec2 strength, float seconds, int vibrato,
                         float elasticity);
    bool IsWobble() const { return kind >= Kind::PunchScale; }
    void Begin(SceneObject& object);
    void Advance(float passed);
    void Apply(float part);
    void RoundPath(Vec2 start);
    Vec2 AlongPath(float part) const;
    void JumpToEnd();

    LifeRef<SceneObject> owner;
    Kind kind = Kind::Value;
    Ease ease = Ease::Linear;
    float seconds = 0;
    float delay = 0;
    float time = 0;  // since the delay was over; before that below 0
    int times = 1;
    bool isYoyo = false;
    bool isRealTime = false;
    bool isPaused = false;
    bool hasBegun = false;
    bool isOver = false;
    uint64_t startFrame = 0;
    Color from;  // two numbers of a point, one of a value, or a colour
    Color to;
    int swings = 0;
    float elasticity = 1;
    uint32_t seed = 0;
    std::vector<Vec2> points;
    std::vector<float> lengths;  // of the path up to each point
    std::function<void(float)> set;
    std::function<void(Color)> tint;
    Action onEnd;
};
