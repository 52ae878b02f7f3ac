#include "battle/ui/field_below.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/ui/tower_point_controller.h"
#include "engine/canvas/canvas.h"

static constexpr Vec2 kBody{0, 0.5f}, kPin{0, 1.6f};  // above a hero's feet

FieldBelow::FieldBelow(Vec2 middle) {
    constexpr float kButtonRadius = 40;
    const CameraController& camera = *CameraController::Instance();
    center = camera.ScreenToWorld(middle);
    radius =
        Distance(center, camera.ScreenToWorld(middle + Vec2{kButtonRadius * Canvas::PixelsPerUnit(), 0}));
}

bool FieldBelow::HasPlace(float size) const {
    bool isCovered = false;
    MapController::Instance()->Object().ForEach<TowerPointController>(
        [&](TowerPointController& place) { isCovered |= Reaches(place.Object().WorldPosition(), size); });
    return isCovered;
}

bool FieldBelow::HasRoad() const {
    for (const Path& path : MapController::Instance()->GetPaths())
        for (Vec2 point : path.wayPoint[static_cast<size_t>(LANE::MID)].points)
            if (Reaches(point + Vec2{0, 0.2f}, 0.9f)) return true;  // walkers rise above it
    return false;
}

bool FieldBelow::HasFight() const {
    const auto isBelow = [this](const auto& unit) {
        return unit && unit->IsActive() && Reaches(unit->Position() + kBody, 0.4f);
    };
    const auto isHeroBelow = [&](const Ref<BaseHero>& hero) {
        return isBelow(hero) || (hero && hero->IsActive() && Reaches(hero->Position() + kPin, 0.25f));
    };
    return std::ranges::any_of(HeroSpawner::Instance()->ListHero(), isHeroBelow) ||
           std::ranges::any_of(EnemySpawner::Instance()->poolEnemyActive, [&](const Ref<BaseEnemy>& enemy) {
               return isBelow(enemy) && enemy->IsMeleeAttack();
           });
}

BaseHero* FieldBelow::HeroAt(Vec2 finger) const {
    const Vec2 point = CameraController::Instance()->ScreenToWorld(finger);
    const float away = Distance(point, center);
    if (away < radius / 2 || away > radius) return nullptr;
    BaseHero* found = nullptr;
    float least = std::min(away, 0.4f);
    for (const Ref<BaseHero>& hero : HeroSpawner::Instance()->ListHero()) {
        if (!hero || !hero->IsActive() || hero->isDead) continue;
        const Vec2 feet = hero->Position() + hero->DrawnShift();
        const float distance = std::min(Distance(point, feet + kBody), Distance(point, feet + kPin));
        if (distance < least) found = hero.Get(), least = distance;
    }
    return found;
}
