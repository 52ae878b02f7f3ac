/*
 * Draws each picture as an ordinary sprite while nothing happens to it, and otherwise as 25 by 25
 * knots that are shifted, tinted and faded one by one and joined into triangles. Shudder only
 * leaves a place and a time in a map's pictures, and whoever fills `openings` only leaves data
 * too; the next Draw turns both into strength and opacity. The buffers for knots and corners are
 * static and shared by all pictures, so nothing in them outlasts a call.
 */
#include "battle/map/painted_ground.h"

#include "engine/scene/world.h"

REGISTER_COMPONENT(PaintedGround);

namespace {

constexpr float kShudderTime = 0.6f;
constexpr Vec2 kAboveBanners{0, 1.5f};
constexpr float kBuildingRadius = 1.7f, kCalmRadius = 2.7f;  // between the two the shudder dies away
constexpr Vec2 kMapRim{10.2f, 7.6f};              // it stays, or a gap would open at the edge of the screen
constexpr int kMeshes = 24, kSide = kMeshes + 1;  // along each side of a picture, and their knots

}  // namespace

// The middle is 1.5 above the average of the goal's children: with children at (1, 0) and (3, 0)
// it is (2, 1.5). A child of the map tagged "defended" overrides that, the last one if there are
// several. The goal must have a parent. A second call during a shudder starts it anew.
void PaintedGround::Shudder(const SceneObject& goal) {
    const SceneObject& map = *goal.Parent();
    Vec2 middle = kAboveBanners;
    for (int i = 0; i < goal.ChildCount(); ++i)
        middle += goal.Child(i).WorldPosition() / static_cast<float>(goal.ChildCount());
    for (int i = 0; i < map.ChildCount(); ++i)
        if (map.Child(i).tag == "defended") middle = map.Child(i).WorldPosition();
    map.ForEach<PaintedGround>([middle](PaintedGround& picture) {
        picture.building = middle;
        picture.struckAt = World::Instance().RealTime();
    });
}

// It opens and closes slowly enough not to blink when somebody comes, falls or leaves.
void PaintedGround::LookThrough(Rect inWorld) {
    constexpr float kClear = 0.75f, kWhole = 1.35f, kLeast = 0.2f;
    constexpr float kPace = 3;  // a second
    const double now = World::Instance().RealTime();
    // The clock is read before the early return, so a picture that was whole for long does not
    // jump open at its first opening: from 1 to 0.2 takes about 0.27 seconds.
    const float most = kPace * static_cast<float>(now - std::exchange(lookedAt, now));
    if (openings.empty() && opacity.empty()) return;

    static std::array<float, kSide * kSide> aims;
    aims.fill(1);
    const Vec2 mesh = Vec2{inWorld.w, inWorld.h} / kMeshes;
    const auto knot = [](float at) { return static_cast<int>(std::clamp<float>(at, 0, kSide)); };
    for (const Opening& opening : openings) {
        const Vec2 middle = opening.middle - Vec2{inWorld.x, inWorld.y};
        const float reach = kWhole * opening.size;
        // One past the last knot, hence the + 1 and a clamp to 25 instead of 24.
        const int right = knot((middle.x + reach) / mesh.x + 1), top = knot((middle.y + reach) / mesh.y + 1);
        for (int row = knot((middle.y - reach) / mesh.y); row < top; ++row)
            for (int column = knot((middle.x - reach) / mesh.x); column < right; ++column) {
                const Vec2 place = mesh * Vec2{static_cast<float>(column), static_cast<float>(row)};
                const float distance = Distance(place, middle) / opening.size;
                float& aim = aims[static_cast<size_t>(row * kSide + column)];
                // Gives 0.2 up to 0.75 sizes from the middle, 0.7 at 1.05 and 1 from 1.23 on.
                // Where openings overlap, the clearer one counts.
                aim = std::min(aim, kLeast + std::max(0.0f, (distance - kClear) / (kWhole - kClear)));
            }
    }
    opacity.resize(aims.size(), 1);
    bool isWhole = openings.empty();
    for (size_t i = 0; i < aims.size(); ++i) {
        // The last step is cut to what is left, so that a knot comes to rest on exactly 1, which
        // the comparisons here and in Draw need.
        opacity[i] += std::clamp(aims[i] - opacity[i], -most, most);
        isWhole &= opacity[i] == 1;
    }
    if (isWhole) opacity.clear();
}

// A screen that is higher than the map, as on an unfolded phone, sees it reflected in its upper and lower
// edges.
void PaintedGround::DrawBeyond(Painter& painter, const Matrix& toScreen) {
    for (const float edge : {Bounds().y, Bounds().Top()}) {
        const float seen = toScreen.Apply({0, edge}).y;
        // Only an edge that is in sight and is the map's own rim gets a reflection. There y
        // becomes 2 * edge - y: with the edge at 8, what lies at 7 shows again at 9.
        if (seen > 0 && seen < Screen::Size().y && std::abs(ToWorld().Apply({0, edge}).y) > kMapRim.y)
            SpriteRenderer::Draw(painter, toScreen * Matrix{{1, 0}, {0, -1}, {0, 2 * edge}});
    }
}

void PaintedGround::Draw(Painter& painter, const Matrix& toScreen) {
    DrawBeyond(painter, toScreen);
    // In real time: the last life stops the battle.
    const auto age = static_cast<float>(World::Instance().RealTime() - struckAt);
    const float strength = struckAt < 0 ? 0 : std::max(1 - age / kShudderTime, 0.0f);
    if (!sprite) return;
    const Vec2 sway = Vec2{0.2f * std::cos(age * 48), -0.08f * std::cos(age * 31)} * strength;
    const Rect place = sprite->ShownIn(Bounds()), &uv = sprite->uv;
    const Matrix toWorld = ToWorld();
    const Vec2 from = toWorld.Apply({place.x, place.y});
    const Vec2 extent = toWorld.Apply({place.Right(), place.Top()}) - from;
    // Has to run before the test below, as it fills `opacity` and empties it once every knot is
    // whole again.
    LookThrough({from.x, from.y, extent.x, extent.y});
    if (strength == 0 && opacity.empty()) return SpriteRenderer::Draw(painter, toScreen);

    static std::array<Painter::Vertex, kSide * kSide> knots;
    static std::array<int, kMeshes * kMeshes * 6> corners;
    for (int i = 0; i < kSide * kSide; ++i) {
        const int column = i % kSide, row = i / kSide;
        const Vec2 part = Vec2{static_cast<float>(column), static_cast<float>(row)} / kMeshes;
        const Vec2 point{place.x + part.x * place.w, place.y + part.y * place.h};
        const Vec2 inWorld = toWorld.Apply(point);
        const float distance = Distance(inWorld, building);
        const bool isRim = std::abs(inWorld.x) > kMapRim.x || std::abs(inWorld.y) > kMapRim.y;
        // Full up to 1.7 from the building's middle, 0.5 at 2.2, nothing from 2.7 on.
        const float share = Clamp01((kCalmRadius - distance) / (kCalmRadius - kBuildingRadius));
        const float pale = 1 - 0.35f * share * strength;
        knots[static_cast<size_t>(i)] = {toScreen.Apply(isRim ? point : point + sway * share),
                                         {uv.x + part.x * uv.w, uv.Top() - part.y * uv.h},
                                         {color.r, color.g * pale, color.b * pale,
                                          color.a * (opacity.empty() ? 1 : opacity[static_cast<size_t>(i)])}};
    }
    // Beside the openings a row's meshes are one piece.
    const auto isWhole = [&](int knot) {
        // In a shudder `opacity` may be empty and must not be read; without one, the early return
        // above guarantees that it is filled.
        if (strength > 0) return false;
        const auto at = opacity.begin() + knot;
        return at[0] == 1 && at[1] == 1 && at[kSide] == 1 && at[kSide + 1] == 1;
    };
    auto corner = corners.begin();
    // If only the meshes 10 to 12 are see-through, a row needs 5 pieces instead of 24: 0 to 9,
    // those three, and 13 to 23. `corners` has room for a net without any such joining.
    for (int row = 0; row < kMeshes; ++row)
        for (int column = 0, wide = 1; column < kMeshes; column += wide, wide = 1) {
            const int i = row * kSide + column;
            if (isWhole(i))
                while (column + wide < kMeshes && isWhole(i + wide)) ++wide;
            for (int step : {0, wide, kSide, kSide, wide, kSide + wide}) *corner++ = i + step;
        }
    painter.Triangles(sprite->page, knots.data(), kSide * kSide, corners.data(),
                      static_cast<int>(corner - corners.begin()));
}
