/*
 * Places figures beside a spot within the visible field, and supplies fast sine and cosine, Bezier
 * curves, throws and the choice of a middle lane. It is plain arithmetic, save that Beside asks
 * Ground where one can stand and RealTimeOf reads the world's time scale. Only Parabola keeps
 * state: Init must run before its position and direction are asked for.
 */
#include "battle/map/geometry.h"

#include "engine/physics/ground.h"
#include "engine/scene/world.h"

Vec2 VisibleField::Beside(Vec2 place, float aside) {
    constexpr Vec2 kWays[] = {{1, 0},        {0.8f, -0.6f}, {0.8f, 0.6f},   {0.5f, -0.87f},
                              {0.5f, 0.87f}, {-1, 0},       {0.2f, -0.98f}, {0.2f, 0.98f}};
    // Turns back only if the step leads outward: 9 plus 1 passes 9.54, so the place becomes 8.
    const bool isBeyond = std::abs(place.x + aside) > kMostAside && place.x * aside > 0;
    const float reach = isBeyond ? -aside : aside;
    if (Ground::CanStand(place, place))
        for (const Vec2 way : kWays)
            if (Ground::CanStand(place, place + way * reach)) return place + way * reach;
    return place + kWays[0] * reach;
}

static float OneTurn(float angle) {
    return angle < -MathUtils::DOUBLE_PI / 2  ? angle + MathUtils::DOUBLE_PI
           : angle > MathUtils::DOUBLE_PI / 2 ? angle - MathUtils::DOUBLE_PI
                                              : angle;
}

float MathUtils::FastSin(float angle) {
    angle = OneTurn(angle);
    // A parabola through 0 and both ends of the half turn, which the next line bends closer to the
    // sine: for pi/6, y is 0.556 and the result 0.5.
    float y = angle * (1.2732395f - 0.40528473f * std::abs(angle));
    return y + 0.225f * (y * std::abs(y) - y);
}
// Turned first, so that the added quarter leaves at most 3/2 pi, which FastSin can bring back.
float MathUtils::FastCos(float angle) { return FastSin(OneTurn(angle) + HALF_PI); }

Vec2 Bezier::GetPoint(Vec2 p0, Vec2 p1, Vec2 p2, float t) {
    t = Clamp01(t);
    float u = 1 - t;
    return p0 * (u * u) + p1 * (2 * u * t) + p2 * (t * t);
}
Vec2 Bezier::GetPoint(Vec2 p0, Vec2 p1, Vec2 p2, Vec2 p3, float t) {
    t = Clamp01(t);
    float u = 1 - t;
    return p0 * (u * u * u) + p1 * (3 * u * u * t) + p2 * (3 * u * t * t) + p3 * (t * t * t);
}
Vec2 Bezier::GetFirstDerivative(Vec2 p0, Vec2 p1, Vec2 p2, float t) {
    return (p1 - p0) * (2 * (1 - t)) + (p2 - p1) * (2 * t);
}
Vec2 Bezier::GetFirstDerivative(Vec2 p0, Vec2 p1, Vec2 p2, Vec2 p3, float t) {
    t = Clamp01(t);
    float u = 1 - t;
    return (p1 - p0) * (3 * u * u) + (p2 - p1) * (6 * u * t) + (p3 - p2) * (3 * t * t);
}

void Parabola::Init(float gravityScale, Vec2 startPos, Vec2 endPos, float t) {
    start = startPos;
    end = endPos;
    gravity = gravityScale;
    acceleration = {0, kGravity * gravity};
    // Solves end = start + v * t + a * t * t / 2 for v, so t must not be zero.
    startVel = (end - start) / t - acceleration * (t / 2);
    v0 = startVel.Length();
}

float MyMathExtensions::RealTimeOf(float duration) {
    float real = duration / World::Instance().TimeScale();
    return real > 0 ? real : 0;  // also for nothing divided by nothing
}

// The middle start is the one outside the widest pair: at x 0, 1 and 5 that pair is 0 and 2, so
// the answer is 1.
int PathExtensions::GetIndexMidPath(const std::array<Vec2, 3>& starts) {
    float d01 = (starts[0] - starts[1]).SqrLength(), d02 = (starts[0] - starts[2]).SqrLength(),
          d12 = (starts[1] - starts[2]).SqrLength();
    if (d01 > d02) return d01 > d12 ? 2 : 0;
    return d02 > d12 ? 1 : 0;
}
