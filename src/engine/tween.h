// Motion from one value to another: moves, fades, punches, shakes, paths. A tween belongs to an object: it
// ends with that object's life, and `Tween::Stop(object)` ends all of them.
//
//     Tween::Scale(badge, {1.2f, 1.2f}, 1).Yoyo().Repeat(-1).RealTime();
//     Tween::Move(panel, {0, 0}, 0.2f).SetEase(Ease::OutQuad).OnEnd({this, &Shop::Opened});
#pragma once
#include <functional>
#include <vector>

#include "engine/enum_names.h"
#include "engine/object.h"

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
    static Tween& PunchMove(SceneObject& object, Vec2 punch, float seconds, int vibrato = 10,
                            float elasticity = 1);
    static Tween& ShakeMove(SceneObject& object, float strength, float seconds, int vibrato = 10);

    Tween& SetEase(Ease value);
    Tween& Delay(float seconds);
    Tween& Repeat(int times);  // in all; -1 for ever
    Tween& Yoyo();             // there and back again
    Tween& RealTime();         // also moves while the game is paused
    Tween& OnEnd(Action action);

    static void Stop(const SceneObject& owner, bool jumpToEnd = false);
    static void Pause(const SceneObject& owner);
    static void Resume(const SceneObject& owner);
    static void Restart(const SceneObject& owner);
    static bool IsRunning(const SceneObject& owner);
};
