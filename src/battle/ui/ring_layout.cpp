#include "battle/ui/ring_layout.h"

// In reference pixels, also what a place costs: the way there, and as much more as it is worth to avoid it.
static constexpr float kButtonRadius = 44;
static constexpr float kBelowButton = 16;  // its price hangs there
static constexpr float kPriceWidth = 76;
static constexpr float kNever = 1e9f;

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
    constexpr float kCutOff = 200, kCovering = 50;
    float cost = kCutOff * DistanceTo(room, button);
    for (const Obstacle& obstacle : obstacles) {
        const float gap = DistanceTo(obstacle.box, button) - obstacle.reach;
        if (gap < kButtonRadius) cost += obstacle.weight * (gap <= 0 ? kCovering : 1 - gap / kButtonRadius);
        for (const float corner : {-kPriceWidth / 2, kPriceWidth / 2})
            if (obstacle.box.Contains(button + Vec2{corner, -kButtonRadius})) cost += obstacle.weight / 2;
    }
    return cost;
}

RingLayout::Choice RingLayout::Choose(Vec2 usual, Vec2 ringMove, std::span<const Vec2> taken) const {
    constexpr float kOutside = 1.4f, kLeavingTheRing = 100, kBetweenButtons = 92, kCoveringAnother = 30000;
    Choice best{{}, kNever};
    for (const float distance : {1.0f, kOutside})
        for (int turn = 0; turn < 360; turn += 10) {
            const Vec2 place =
                Matrix::Make(ringMove, static_cast<float>(turn), {distance, distance}).Apply(usual);
            float cost = Distance(place, usual) + CostOf(center + place);
            if (distance > 1) cost += kLeavingTheRing;
            for (const Vec2 other : taken)
                if (Distance(place, other) < kBetweenButtons) cost += kCoveringAnother;
            if (cost < best.cost) best = {place, cost};
        }
    return best;
}

Vec2 RingLayout::Arrange(std::vector<Vec2>& buttons) const {
    constexpr float kMovingTheRing = 16;
    const std::vector<Vec2> usual = buttons;
    Vec2 best;
    float least = kNever;
    for (const float x : {0, -40, 40, -80, 80})
        for (const float y : {0, -40, 40, -80, 80}) {
            const Vec2 move{x, y};
            float cost = kMovingTheRing * move.Length();
            std::vector<Vec2> places;
            while (places.size() < usual.size() && cost < least) {
                const Choice choice = Choose(usual[places.size()], move, places);
                places.push_back(choice.place);
                cost += choice.cost;
            }
            if (cost >= least) continue;
            least = cost;
            best = move;
            for (size_t i = 0; i < usual.size(); ++i) buttons[i] = places[i] - move;
        }
    return best;
}
