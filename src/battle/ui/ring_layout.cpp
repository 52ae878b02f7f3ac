#include "battle/ui/ring_layout.h"

// In reference pixels: a button, and the round that it takes with its price below.
static constexpr float kButton = 43, kRadius = 51, kDown = 8;

static Vec2 Nearest(const Rect& box, Vec2 point) {
    return {std::clamp(point.x, box.x, box.Right()), std::clamp(point.y, box.y, box.Top())};
}

RingLayout::RingLayout(std::vector<Vec2> places, const Rect& screen) : buttons(std::move(places)) {
    for (Vec2& button : buttons) button.y -= kDown;
    room = {screen.x + kButton, screen.y + kRadius, screen.w - 2 * kButton, screen.h - 2 * kRadius};
}

// How many places one could take for another, or not reach.
int RingLayout::Doubts(Vec2 middle, Vec2 place) const {
    constexpr float kWithin = 84, kOutside = 105, kSeen = 70;
    bool isSeen = Distance(middle, place) < kWithin;
    for (const Vec2 button : buttons) isSeen &= Distance(middle + button, place) > kSeen;
    int doubts = isSeen ? 0 : 1;
    for (const Vec2 way : neighbours) {
        const Vec2 there = place + way - middle;
        doubts += there.Length() < kOutside || std::ranges::any_of(buttons, [&](Vec2 button) {
                      return std::abs(there.x - button.x) < kButton && std::abs(there.y - button.y) < kRadius;
                  });
    }
    return doubts;
}

// By how much its buttons are cut off, or too near to a control.
float RingLayout::Trouble(Vec2 middle) const {
    constexpr float kGap = 14;
    float trouble = 0;
    for (const Vec2 way : buttons) {
        const Vec2 button = middle + way;
        trouble += 3 * Distance(Nearest(room, button), button);
        for (const Rect& control : controls)
            trouble += std::max(kRadius + kGap - Distance(Nearest(control, button), button), 0.0f);
    }
    return trouble;
}

RingLayout::Spot RingLayout::Find(Vec2 place, const Rect& reach) const {
    constexpr float kStep = 8, kFarthest = 700, kAside = 10, kDoubt = 2000, kTrouble = 1000;
    Spot best;
    const auto look = [&](Vec2 middle) {
        Spot spot{.place = Nearest(reach, middle)};
        spot.aside = middle - spot.place;
        spot.cost = kAside * spot.aside.Length() + Distance(spot.place, place);
        if (spot.cost >= best.cost) return;
        const int doubts = Doubts(middle, spot.place);
        spot.isPlain = doubts == 0;
        spot.cost += kDoubt * static_cast<float>(doubts);
        if (spot.cost < best.cost) spot.cost += kTrouble * Trouble(middle);
        if (spot.cost < best.cost) best = spot;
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
