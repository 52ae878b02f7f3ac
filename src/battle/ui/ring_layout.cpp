#include "battle/ui/ring_layout.h"

#include <numeric>

// In reference pixels, also what a place costs: the way there, and as much more as it is worth to avoid it.
static constexpr float kButtonRadius = 44;
static constexpr float kBetweenButtons = 92;
static constexpr float kBelowButton = 16;  // its price hangs there
static constexpr float kPriceWidth = 76, kPriceBelow = 58;
static constexpr float kControl = 300;  // the least weight of one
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
    constexpr float kCutOff = 200, kCovering = 50, kTooNear = 0.85f;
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

void RingLayout::Compare(const std::vector<Vec2>& places, const std::vector<Vec2>& usual, Vec2 move,
                         Layout& best) const {
    constexpr float kFar = 76, kMoving = 0.04f, kLeavingItsPlace = 0.7f, kFirst = 3;
    if (move.Length() > kFar) return;  // the tower stays inside
    float cost = kMoving * move.Length() * move.Length();
    for (size_t i = 0; i < places.size(); ++i) cost += kLeavingItsPlace * Distance(places[i], usual[i]);
    for (size_t i = 0; i < places.size() && cost < best.cost; ++i)
        cost += (i == 0 ? kFirst : 1) * CostOf(center + move + places[i]);
    if (cost < best.cost) best = {move, places, cost};
}

void RingLayout::TryWhole(const std::vector<Vec2>& usual, Layout& best) const {
    constexpr float kFar = 70, kStep = 14;
    for (float x = -kFar; x <= kFar; x += kStep)
        for (float y = -kFar; y <= kFar; y += kStep) Compare(usual, usual, {x, y}, best);
}

void RingLayout::TryFans(const std::vector<Vec2>& usual, Layout& best) const {
    constexpr float kTurn = 15;
    const auto angleOf = [&](size_t i) { return std::atan2(usual[i].y, usual[i].x) / kDegToRad; };
    std::vector<size_t> order(usual.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, {}, angleOf);
    std::vector<Vec2> places(usual.size());
    // Opened at each of its gaps in turn.
    for (size_t opened = 0; opened < order.size(); ++opened, std::ranges::rotate(order, order.begin() + 1))
        for (const float width : {1.0f, 0.8f, 0.65f, 0.5f, 0.4f})
            for (const float radius : {1.0f, 1.25f, 1.5f})
                for (float turn = 0; turn < 360; turn += kTurn) {
                    bool isTight = false;
                    for (size_t i = 0; i < order.size(); ++i) {
                        const float from = angleOf(order[0]), way = angleOf(order[i]) - from;
                        const float angle = turn + width * (way < 0 ? way + 360 : way);
                        places[order[i]] =
                            Matrix::Make({}, angle, {radius, radius}).x * usual[order[i]].Length();
                        isTight |=
                            i > 0 && Distance(places[order[i]], places[order[i - 1]]) < kBetweenButtons;
                    }
                    for (const float x : {0, -50, 50})
                        for (const float y : {0, -50, 50})
                            if (!isTight) Compare(places, usual, {x, y}, best);
                }
    const Layout found = best;
    for (float x = -30; x <= 30; x += 10)
        for (float y = -30; y <= 30; y += 10) Compare(found.places, usual, found.move + Vec2{x, y}, best);
}

// Each for itself, along the ring or outside of it. The first ones choose first.
void RingLayout::TryEach(const std::vector<Vec2>& usual, Layout& best) const {
    constexpr float kOutside = 1.4f, kLeavingTheRing = 100, kCoveringAnother = 30000;
    constexpr float kMovingTheRing = 16;
    const auto choose = [&](Vec2 place, Vec2 move, const std::vector<Vec2>& taken) {
        std::pair<Vec2, float> found{{}, kNever};
        for (const float distance : {1.0f, kOutside})
            for (float turn = 0; turn < 360; turn += 10) {
                const Vec2 spot = Matrix::Make(move, turn, {distance, distance}).Apply(place);
                float cost =
                    Distance(spot, place) + CostOf(center + spot) + (distance > 1 ? kLeavingTheRing : 0);
                for (const Vec2 other : taken)
                    if (Distance(spot, other) < kBetweenButtons) cost += kCoveringAnother;
                if (cost < found.second) found = {spot, cost};
            }
        return found;
    };
    for (const float x : {0, -40, 40, -80, 80})
        for (const float y : {0, -40, 40, -80, 80}) {
            const Vec2 move{x, y};
            float cost = kMovingTheRing * move.Length();
            std::vector<Vec2> spots;
            while (spots.size() < usual.size() && cost < best.cost) {
                const auto [spot, more] = choose(usual[spots.size()], move, spots);
                spots.push_back(spot);
                cost += more;
            }
            if (cost >= best.cost) continue;
            for (Vec2& spot : spots) spot = spot - move;
            best = {move, spots, cost};
        }
}

void RingLayout::Settle(Layout& best) const {
    constexpr float kFar = 32, kStep = 8;
    for (size_t i = 0; i < best.places.size(); ++i) {
        const Vec2 from = best.places[i];
        const auto isFree = [&](Vec2 place) {
            for (size_t other = 0; other < best.places.size(); ++other)
                if (other != i && Distance(place, best.places[other]) < kBetweenButtons) return false;
            return true;
        };
        float least = CostOf(center + best.move + from);
        for (float x = -kFar; x <= kFar; x += kStep)
            for (float y = -kFar; y <= kFar; y += kStep) {
                const Vec2 place = from + Vec2{x, y};
                const float cost = Distance(place, from) + CostOf(center + best.move + place);
                if (cost < least && isFree(place)) least = cost, best.places[i] = place;
            }
    }
}

Vec2 RingLayout::Arrange(std::vector<Vec2>& buttons) const {
    constexpr float kGoodEnough = 120, kSomethingIsCovered = 1500;
    Layout best{{}, buttons, kNever};
    TryWhole(buttons, best);
    if (best.cost > kGoodEnough) TryFans(buttons, best);
    if (best.cost > kSomethingIsCovered) TryEach(buttons, best);
    if (best.cost > kGoodEnough) Settle(best);
    buttons = best.places;
    return best.move;
}
