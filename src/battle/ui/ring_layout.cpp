#include "battle/ui/ring_layout.h"

// In reference pixels: a button, and the round that it takes with its price below.
static constexpr float kButton = 43, kRadius = 51, kDown = 8;

static Vec2 Nearest(const Rect& box, Vec2 point) {
    return {std::clamp(point.x, box.x, box.Right()), std::clamp(point.y, box.y, box.Top())};
}

RingLayout::RingLayout(std::vector<Vec2> places, const Rect& screen) : buttons(std::move(places)) {
    Vec2 least{screen.x, screen.y}, most{screen.Right(), screen.Top()};
    for (Vec2& button : buttons) {
        button.y -= kDown;
        least = {std::max(least.x, screen.x + kButton - button.x),
                 std::max(least.y, screen.y + kRadius - button.y)};
        most = {std::min(most.x, screen.Right() - kButton - button.x),
                std::min(most.y, screen.Top() - kRadius - button.y)};
    }
    room = {least.x, least.y, most.x - least.x, most.y - least.y};
}

// Whether the place is seen between its buttons.
bool RingLayout::IsWithin(Vec2 aside) const {
    constexpr float kWithin = 85, kSeen = 64;
    return aside.Length() < kWithin &&
           std::ranges::none_of(buttons, [&](Vec2 button) { return Distance(button, aside * -1) < kSeen; });
}

// By how much its buttons are cut off, or too near to a control.
float RingLayout::Penalty(Vec2 middle) const {
    constexpr float kGap = 8;
    float trouble = 3 * Distance(Nearest(room, middle), middle);
    for (const Vec2 button : buttons)
        for (const Rect& control : controls) {
            const float distance = Distance(Nearest(control, middle + button), middle + button);
            trouble += std::max(kRadius + kGap - distance, 0.0f);
        }
    return trouble;
}

RingLayout::Spot RingLayout::Find(Vec2 place, const Rect& reach) const {
    constexpr float kStep = 8, kFarthest = 700, kAside = 10, kTrouble = 1000, kOutside = 1e6f;
    constexpr float kLeap = 150;  // the map goes no further than that beyond what the screen's edge asks
    const Vec2 whole = Nearest(room, place);
    const Rect near{whole.x - kLeap, whole.y - kLeap, 2 * kLeap, 2 * kLeap};
    Spot best;
    const auto look = [&](Vec2 middle) {
        // At a side it is seen between two buttons, and not below one.
        for (const float below : {0.0f, 24.0f}) {
            Spot spot{.place = Nearest(reach, Nearest(near, middle - Vec2{0, below}))};
            spot.aside = middle - spot.place;
            spot.cost = kAside * spot.aside.Length() + Distance(spot.place, place);
            if (!IsWithin(spot.aside)) spot.cost += kOutside;
            if (spot.cost < best.cost) spot.cost += kTrouble * Penalty(middle);
            if (spot.cost < best.cost) best = spot;
        }
    };
    // In squares around the place: no way is shorter than its cost.
    for (float way = 0; way < std::min(best.cost, kFarthest); way += kStep)
        for (float side = -way; side <= way; side += kStep) {
            look(place + Vec2{side, way});
            look(place + Vec2{side, -way});
            look(place + Vec2{way, side});
            look(place + Vec2{-way, side});
        }
    return best;
}
