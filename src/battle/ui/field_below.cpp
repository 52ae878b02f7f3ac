/*
 * Tells what of the field lies beneath the controls on the screen. A FieldBelow turns its button
 * into a circle of the world once, when it is made, and measures heroes and build points against
 * that; HidesHero goes the other way and compares rectangles in the window. HeroAt converts the
 * finger with the camera of the moment, so the circle has to be made anew after the camera moves.
 * Heroes who are gone, inactive or dead are skipped throughout.
 */
#include "battle/ui/field_below.h"

#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/units/range_detectors.h"
#include "engine/canvas/canvas.h"

static constexpr float kHalfWidth = 0.36f;  // of a hero and his pin

// To a hero as one sees him: he, his bar and his pin stand on each other.
static float DistanceTo(const BaseHero& hero, Vec2 point) {
    constexpr float kKnee = 0.3f, kPin = 0.36f;  // the latter above his bar
    // The shift is added to feet and bar alike, so the distance is to the drawn figure and not to
    // his bare position.
    const Vec2 feet = hero.Position() + hero.DrawnShift();
    const float bar = hero.healthBar->Object().WorldPosition().y + hero.DrawnShift().y;
    // The nearest point of an upright line. With feet at 0 and the bar at 1 it runs from 0.3 to
    // 1.36, so a point at 2 straight above is 0.64 away. The clamp needs its lower end below the
    // upper: the bar may not be more than 0.06 under the feet.
    return Distance(point, {feet.x, std::clamp(point.y, feet.y + kKnee, bar + kPin)});
}

static bool IsSeen(const Ref<BaseHero>& hero) { return hero && hero->IsActive() && !hero->isDead; }

Rect PlaceInWindow(const BaseHero& hero) {
    constexpr float kPin = 0.6f;  // from his bar to its upper edge
    const CameraController& camera = *CameraController::Instance();
    const Vec2 feet = hero.Position() + hero.DrawnShift();
    const float bar = hero.healthBar->Object().WorldPosition().y + hero.DrawnShift().y;
    // The upper left corner comes first, which gives a positive height in a window whose y grows
    // downwards.
    const Vec2 from = camera.WorldToScreen({feet.x - kHalfWidth, bar + kPin}),
               to = camera.WorldToScreen({feet.x + kHalfWidth, feet.y});
    return {from.x, from.y, to.x - from.x, to.y - from.y};
}

bool HidesHero(const SceneObject& control) {
    if (!CameraController::Instance()) return false;  // there is no field
    const Rect place = control.GetInParents<Canvas>()->ToScreen(control).BoundsOf(control.LocalRect());
    return std::ranges::any_of(HeroSpawner::Instance()->HeroesOnField(), [&](const Ref<BaseHero>& hero) {
        if (!IsSeen(hero)) return false;
        constexpr float kLeast = 0.05f;  // of his place, whose corners are empty
        const Rect whole = PlaceInWindow(*hero), common = whole.Intersect(place);
        // A place of 40 by 100 pixels counts as hidden once more than 200 square pixels are
        // shared.
        return common.w * common.h > kLeast * whole.w * whole.h;
    });
}

FieldBelow::FieldBelow(Vec2 middle, float size) {
    const CameraController& camera = *CameraController::Instance();
    center = camera.ScreenToWorld(middle);
    // Converting a second point, so far to the right of the middle, gives the radius at the
    // camera's present zoom.
    radius = Distance(center, camera.ScreenToWorld(middle + Vec2{size * Canvas::PixelsPerUnit(), 0}));
}

bool FieldBelow::HidesBuildPoint(float size) const {
    bool isCovered = false;
    // The result is gathered with |=, so a free place visited later does not undo a covered one.
    MapController::Instance()->Object().ForEach<TowerPointController>(
        [&](TowerPointController& place) { isCovered |= Reaches(place.Object().WorldPosition(), size); });
    return isCovered;
}

float FieldBelow::DistanceToHero() const {
    // Also the answer when no hero is seen.
    float least = 100;
    for (const Ref<BaseHero>& hero : HeroSpawner::Instance()->HeroesOnField())
        if (IsSeen(hero)) least = std::min(least, DistanceTo(*hero, center) - kHalfWidth - radius);
    return least;
}

BaseHero* FieldBelow::HeroAt(Vec2 finger) const {
    const Vec2 point = CameraController::Instance()->ScreenToWorld(finger);
    const float away = Distance(point, center);
    // Only the outer half of the radius passes a touch on to a hero.
    if (away < radius / 2 || away > radius) return nullptr;
    BaseHero* found = nullptr;
    // A hero has to be nearer to the finger than the button's middle is, and within his own half
    // width. With the finger 0.3 from the middle, one at 0.32 is not taken.
    float least = std::min(away, kHalfWidth);
    for (const Ref<BaseHero>& hero : HeroSpawner::Instance()->HeroesOnField()) {
        if (!IsSeen(hero)) continue;
        const float distance = DistanceTo(*hero, point);
        if (distance < least) found = hero.Get(), least = distance;
    }
    return found;
}
