/*
 * Gathers the changed places of a frame into a short list of rectangles, widened to a grid and
 * joined where that costs little, and tells whether drawing just those is still worth it.
 */
#include "engine/draw/little_changes.h"

#include <algorithm>
#include <cmath>

static float Area(const Rect& place) { return place.w * place.h; }
static Rect Between(Vec2 least, Vec2 most) { return {least.x, least.y, most.x - least.x, most.y - least.y}; }

bool AddChangedPlace(std::vector<Rect>& places, const Rect& place, Vec2 screen) {
    if (place.w <= 0 || place.h <= 0) return true;
    constexpr size_t kMostPlaces = 8;
    constexpr float kMostArea = 0.25f;  // of the screen
    // Its lines, in pixels, lie between two of them in a less sharp picture, too.
    constexpr float kGrid = 4;
    // Leaves at least 2 pixels and less than 6 on each side: 10 goes to 8 and 12, while 9 goes
    // down to 4.
    auto before = [](float at) { return std::floor(at / kGrid - 0.5f) * kGrid; };
    auto after = [](float at) { return std::ceil(at / kGrid + 0.5f) * kGrid; };
    Rect added = Between({before(place.x), before(place.y)}, {after(place.Right()), after(place.Top())})
                     .Intersect({0, 0, screen.x, screen.y});
    if (Area(added) <= 0) return true;
    // Those that lie near each other are drawn together.
    for (size_t i = 0; i < places.size();) {
        const Rect& other = places[i];
        const Rect both =
            Between({std::min(added.x, other.x), std::min(added.y, other.y)},
                    {std::max(added.Right(), other.Right()), std::max(added.Top(), other.Top())});
        // Two places of 8 by 8 with a gap of 8 join, as 192 is within 256; with a gap of 24 it is
        // 320, and they stay apart.
        if (Area(both) > 2 * (Area(added) + Area(other))) {
            ++i;
            continue;
        }
        added = both;
        places.erase(places.begin() + static_cast<std::ptrdiff_t>(i));
        // The grown place may now be near one that was passed over before.
        i = 0;
    }
    places.push_back(added);
    float sum = 0;
    for (const Rect& each : places) sum += Area(each);
    return places.size() <= kMostPlaces && sum <= kMostArea * screen.x * screen.y;
}
