#include "battle/ui/field_below.h"

#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/ui/tower_point_controller.h"
#include "engine/canvas/canvas.h"

// Whether the button reaches a round thing of the world.
static bool ButtonReaches(Vec2 middle, Vec2 thing, float radius) {
    constexpr float kButtonRadius = 40;
    const CameraController& camera = *CameraController::Instance();
    const Vec2 point = camera.ScreenToWorld(middle);
    const Vec2 rim = camera.ScreenToWorld(middle + Vec2{kButtonRadius * Canvas::PixelsPerUnit(), 0});
    return Distance(point, thing) < Distance(point, rim) + radius;
}

bool FieldBelow::HasPlace(Vec2 middle) {
    bool isCovered = false;
    MapController::Instance()->Object().ForEach<TowerPointController>([&](TowerPointController& place) {
        isCovered |= ButtonReaches(middle, place.Object().WorldPosition(), 0.7f);
    });
    return isCovered;
}

bool FieldBelow::HasRoad(Vec2 middle) {
    for (const Path& path : MapController::Instance()->GetPaths())
        for (Vec2 point : path.wayPoint[static_cast<size_t>(LANE::MID)].points)
            if (ButtonReaches(middle, point + Vec2{0, 0.2f}, 0.9f)) return true;  // walkers rise above it
    return false;
}

bool FieldBelow::HasHero(Vec2 middle) {
    return std::ranges::any_of(HeroSpawner::Instance()->ListHero(), [middle](const Ref<BaseHero>& hero) {
        return hero && hero->IsActive() && ButtonReaches(middle, hero->Position() + Vec2{0, 0.5f}, 0.4f);
    });
}
