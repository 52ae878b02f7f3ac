#include "battle/ui/ring_layout.h"

// In reference pixels, also what a place costs: the way there, and as much more as it is worth to avoid it.
static constexpr float kButtonRadius = 44;
static constexpr float kBelowButton = 16;  // its price hangs there
static constexpr float kPriceWidth = 76, kPriceBelow = 58;
static constexpr float kControl = 300;  // the least weight of one

static float DistanceTo(const Rect& box, Vec2 point) {
    return Distance(point, {std::clamp(point.x, box.x, box.Right()), std::clamp(point.y, box.y, box.Top())});
}

RingLayout::RingLayout(Vec2 center, const Rect& screen) : center(center) {
    constexpr float kEdge = kButtonRadius + 2;
    room = {screen.x + kEdge, screen.y + kEdge + kBelowButton, screen.w - 2 * kEdge,
            screen.h - 2 * kEdge - kBelowButton};
}

void RingLayout::Avoid(const Rect& box, float reach, float weight) {
    constexpr float kFar = 350;  // no button gets there
    if (DistanceTo(box, center) < kFar + reach)
        obstacles.push_back({{box.x, box.y, box.w, box.h + kBelowButton}, reach, weight});
}

float RingLayout::CostOf(Vec2 button) const {
    constexpr float kCutOff = 2000, kCovering = 50, kTooNear = 0.85f;
    float cost = kCutOff * DistanceTo(room, button);
    for (const Obstacle& obstacle : obstacles) {
        const float gap = DistanceTo(obstacle.box, button) - obstacle.reach;
        const float nearness = 1 - gap / kButtonRadius;
        if (nearness > 0) cost += obstacle.weight * (nearness > kTooNear ? kCovering : nearness * nearness);
        // Only controls lie above its price; on the field it may cover what it likes.
        for (const float aside : {-kPriceWidth / 2, 0.0f, kPriceWidth / 2})
            if (obstacle.weight >= kControl && obstacle.box.Contains(button + Vec2{aside, -kPriceBelow}))
                cost += 2 * obstacle.weight;
    }
    return cost;
}

Vec2 RingLayout::Arrange(const std::vector<Vec2>& buttons) const {
    constexpr float kFar = 160, kStep = 8, kMoving = 0.1f;
    Vec2 best;
    float least = INFINITY;
    for (float x = -kFar; x <= kFar; x += kStep)
        for (float y = -kFar; y <= kFar; y += kStep) {
            const Vec2 move{x, y};
            float cost = kMoving * move.Length() * move.Length();
            for (size_t i = 0; i < buttons.size() && cost < least; ++i)
                cost += CostOf(center + move + buttons[i]);
            if (cost < least) least = cost, best = move;
        }
    return best;
}
