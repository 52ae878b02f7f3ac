// Distances, curves and quick formulas on the battlefield.
#pragma once
#include <array>
#include <cmath>

#include "data/formulas/random_utils.h"
#include "engine/scene/object.h"

struct MathUtils {
    static constexpr float DOUBLE_PI = 6.2831855f;
    static constexpr float HALF_PI = 1.5707964f;

    static bool IsInCircleRange(Vec2 positionCurrent, Vec2 position, float range) {
        return (positionCurrent - position).SqrLength() < range * range;
    }
    // Whether a place lies beyond a map of this half width and height; never when there is no limit.
    static bool IsOffMap(Vec2 position, float limitWidth, float limitHeight) {
        return limitWidth != 0 && limitHeight != 0 &&
               (std::abs(position.x) > limitWidth || std::abs(position.y) > limitHeight);
    }
    // What a blow must bring so that, after the armour has taken its part, it counts as if a part of the
    // armour were not there.
    static float GetDamageIgnoreArmor(float damage, float armor, float ignorePercent) {
        if (damage <= 0) return damage;
        return damage * (std::abs(armor) + 100) / (std::abs(armor) * (1 - ignorePercent) + 100);
    }
    static float GetDamageIgnoreResistance(float damage, float resistance, float ignorePercent) {
        return GetDamageIgnoreArmor(damage, resistance, ignorePercent);
    }
    // Right to a thousandth, for angles up to one turn beyond [-pi, pi].
    static float FastSin(float angle);
    static float FastCos(float angle);

    // ---- nobody calls these at present ----
    static bool IsSmallerThanRange(Vec2 position1, Vec2 position2, float range) {
        return IsInCircleRange(position1, position2, range);
    }
};

// What every screen shows of the field; a long one may have to be dragged there.
struct VisibleField {
    static constexpr Vec2 kHalf{10.24f, 5.76f};
    static constexpr float kMostAside = kHalf.x - 0.7f;  // there a broad figure is still whole
    // Whoever stands there, with so much of him above his feet.
    static bool Shows(Vec2 feet, float height = 0.4f) {
        constexpr float kFeet = 0.15f;
        return std::abs(feet.x) <= kMostAside && feet.y >= -kHalf.y - kFeet && feet.y + height <= kHalf.y;
    }
    // So far beside that place, on its other side where this one lies beyond the edge; at an angle where the
    // road runs up or down and would end before.
    static Vec2 Beside(Vec2 place, float aside);
};

struct Bezier {
    static Vec2 GetPoint(Vec2 p0, Vec2 p1, Vec2 p2, float t);
    static Vec2 GetPoint(Vec2 p0, Vec2 p1, Vec2 p2, Vec2 p3, float t);

    // ---- nobody calls these at present ----
    static Vec2 GetFirstDerivative(Vec2 p0, Vec2 p1, Vec2 p2, float t);
    static Vec2 GetFirstDerivative(Vec2 p0, Vec2 p1, Vec2 p2, Vec2 p3, float t);
};

// The flight of something thrown so that it reaches its end after a given time.
struct Parabola {
    static constexpr float kGravity = -9.81f;

    Vec2 start;
    Vec2 end;
    Vec2 startVel;
    Vec2 acceleration;
    float v0 = 0;         // the speed of the throw
    float gravity = -50;  // in parts of kGravity

    void Init(float gravityScale, Vec2 startPos, Vec2 endPos, float t);
    Vec2 GetPosition(float t) const { return start + startVel * t + acceleration * (t * t / 2); }
    Vec2 GetDirection(float t) const { return (startVel + acceleration * t).Normalized(); }

    // ---- nobody calls these at present ----
    Vec2 GetStartVelocity() const { return startVel; }
};

struct MyMathExtensions {
    static std::vector<int> GetRandomIndex(int numIndex, int count) {
        return RandomUtils::GetRandomIndex(numIndex, count, battleDice);
    }
    // The real seconds that pass in so much game time; without end while the game is paused.
    static float RealTimeOf(float duration);

    // ---- nobody calls these at present ----
    static float SquareDistanceWithoutZ(Vec2 a, Vec2 b) { return (a - b).SqrLength(); }
    static float DistanceWithoutZ(Vec2 a, Vec2 b) { return Distance(a, b); }
};

struct VectorExtensions {
    // ---- nobody calls these at present ----
    // The length itself, not its square.
    static float LengthWithoutZ(Vec2 v) { return v.Length(); }
};

struct PathExtensions {
    // Which of three lanes with these starts lies between the others.
    static int GetIndexMidPath(const std::array<Vec2, 3>& starts);
};

struct EffectPoint {
    // The point on a figure that may be mirrored to face the other way.
    static Vec2 EffectPointFollowAnim(Vec2 effectOffset, const SceneObject& trfAnim) {
        return effectOffset.x * trfAnim.Scale().x < 0 ? Vec2{-effectOffset.x, effectOffset.y} : effectOffset;
    }
};
