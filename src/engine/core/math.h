// Points, rectangles, colours and 2D transforms, as everything that moves or draws uses them. y points up.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

struct Vec2 {
    float x = 0;
    float y = 0;

    constexpr Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
    constexpr Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
    constexpr Vec2 operator-() const { return {-x, -y}; }
    constexpr Vec2 operator*(float s) const { return {x * s, y * s}; }
    constexpr Vec2 operator/(float s) const { return {x / s, y / s}; }
    constexpr Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
    constexpr Vec2& operator+=(Vec2 o) { return *this = *this + o; }
    constexpr Vec2& operator-=(Vec2 o) { return *this = *this - o; }
    // Compares exactly: two points that differ by a rounding error are not equal.
    constexpr bool operator==(const Vec2&) const = default;

    // Enough to compare distances, and spares the root.
    constexpr float SqrLength() const { return x * x + y * y; }
    float Length() const { return std::sqrt(SqrLength()); }
    // The direction with length 1; zero stays zero.
    Vec2 Normalized() const {
        float length = Length();
        // Lengths up to 0.00001 count as zero too, since dividing by them would blow rounding
        // errors up into a direction.
        return length > 1e-5f ? *this / length : Vec2{};
    }
};

constexpr float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }
inline float Distance(Vec2 a, Vec2 b) { return (a - b).Length(); }
// `t` is not limited: from 10 to 20, 0.25 gives 12.5 and 1.5 gives 25. Whoever must stay between
// the ends passes it through Clamp01 first.
constexpr float Lerp(float a, float b, float t) { return a + (b - a) * t; }
constexpr Vec2 Lerp(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }
constexpr float Clamp01(float t) { return t < 0 ? 0.0f : t > 1 ? 1.0f : t; }
constexpr float kDegToRad = 0.017453292f;

struct Rect {
    float x = 0;  // lower left corner
    float y = 0;
    float w = 0;
    float h = 0;

    constexpr bool operator==(const Rect&) const = default;
    constexpr Vec2 Center() const { return {x + w / 2, y + h / 2}; }
    constexpr Vec2 Size() const { return {w, h}; }
    constexpr float Right() const { return x + w; }
    constexpr float Top() const { return y + h; }
    // The left and lower edges belong to it, the right and upper ones do not, so a point on the
    // border of two neighbours is in one of them only. Without width or height it contains
    // nothing.
    constexpr bool Contains(Vec2 p) const { return p.x >= x && p.y >= y && p.x < x + w && p.y < y + h; }
    // The part that both cover; its size is never negative.
    constexpr Rect Intersect(const Rect& o) const {
        float left = std::max(x, o.x), bottom = std::max(y, o.y);
        // From 0 to 10 and from 6 to 16 share 6 to 10, a width of 4. From 0 to 4 and from 6 to 8
        // would give 4 - 6 = -2, which becomes 0.
        return {left, bottom, std::max(0.0f, std::min(Right(), o.Right()) - left),
                std::max(0.0f, std::min(Top(), o.Top()) - bottom)};
    }
};

struct Color {
    float r = 1;
    float g = 1;
    float b = 1;
    float a = 1;

    constexpr bool operator==(const Color&) const = default;
    constexpr Color operator*(const Color& o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    static constexpr Color FromHex(uint32_t rrggbb, float alpha = 1) {
        // 0xFF8000 gives 1, 128 / 255 and 0. Bits above the lowest 24 are ignored, so alpha can
        // only come from its own parameter.
        return {(rrggbb >> 16 & 255) / 255.0f, (rrggbb >> 8 & 255) / 255.0f, (rrggbb & 255) / 255.0f, alpha};
    }
};
constexpr Color Lerp(const Color& a, const Color& b, float t) {
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

// A 2D transform: columns x and y, and the origin.
struct Matrix {
    Vec2 x{1, 0};
    Vec2 y{0, 1};
    Vec2 origin;

    constexpr Vec2 Apply(Vec2 p) const { return x * p.x + y * p.y + origin; }
    constexpr Vec2 ApplyDirection(Vec2 p) const { return x * p.x + y * p.y; }
    constexpr Matrix operator*(const Matrix& o) const {
        // The right one acts first: (a * b).Apply(p) is a.Apply(b.Apply(p)), so a parent stands on
        // the left. Columns are directions and must not be moved by the origin.
        return {ApplyDirection(o.x), ApplyDirection(o.y), Apply(o.origin)};
    }
    // The transform that undoes this one; a flattened one (scale 0) is undone into zeros.
    constexpr Matrix Inverse() const {
        float det = x.x * y.y - x.y * y.x;
        if (det == 0) return {{0, 0}, {0, 0}, {0, 0}};
        Matrix m{{y.y / det, -x.y / det}, {-y.x / det, x.x / det}, {}};
        // Needs the inverted columns, so it comes after them. With scale 2 and origin (6, 0) the
        // columns become 0.5 and the origin (-3, 0), which takes (6, 0) back to zero.
        m.origin = -m.ApplyDirection(origin);
        return m;
    }
    // The smallest upright rectangle around a transformed one.
    Rect BoundsOf(const Rect& r) const {
        Vec2 center = Apply(r.Center());
        // The centre stays the centre, and each side adds its extent along an axis, without its
        // sign, so mirrored scales work too. A rectangle of 4 by 2 turned by 90 degrees becomes 2
        // by 4.
        float w = std::abs(x.x * r.w) + std::abs(y.x * r.h), h = std::abs(x.y * r.w) + std::abs(y.y * r.h);
        return {center.x - w / 2, center.y - h / 2, w, h};
    }
    static Matrix Make(Vec2 position, float degrees, Vec2 scale) {
        // Spares sine and cosine where nothing is turned.
        if (degrees == 0) return {{scale.x, 0}, {0, scale.y}, position};
        float c = std::cos(degrees * kDegToRad), s = std::sin(degrees * kDegToRad);
        // Scales first, then turns counterclockwise, then moves.
        return {{c * scale.x, s * scale.x}, {-s * scale.y, c * scale.y}, position};
    }
};
