#include "battle/map/scenery.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/map_controller.h"
#include "battle/map/painted_ground.h"
#include "battle/visuals/crowd_layout.h"
#include "engine/animation/puppet.h"
#include "engine/animation/tween.h"
#include "framework/events/event_manager.h"

REGISTER_COMPONENT(Doorway);
REGISTER_COMPONENT(Roofs);
REGISTER_COMPONENT(PictureArea);

// For a crowd in every frame, so without a dynamic_cast for each component.
void SetDrawnAlpha(SceneObject& tree, float alpha) {
    for (const auto& component : tree.Components())
        if (component->GetType().drawn == Drawn::Visual) static_cast<Visual&>(*component).pose.alpha = alpha;
    for (int i = 0; i < tree.ChildCount(); ++i) SetDrawnAlpha(tree.Child(i), alpha);
}

// The map keeps the time: a unit that stops its own motions would stay half there.
void FadeDrawn(SceneObject& tree, bool isSeen) {
    constexpr float kSeconds = 0.15f;
    const float seen = isSeen ? 1 : 0;
    Tween::Value(MapController::Instance()->Object(), 1 - seen, seen, kSeconds,
                 [tree = Ref<SceneObject>(&tree)](float alpha) {
                     if (tree) SetDrawnAlpha(*tree, alpha);
                 });
}

void Doorway::OnStart() {
    EventManager::NewEnemySpawned += {this, &Doorway::HandleNewEnemySpawned};
    Start(FadeEachFrame());
}
void Doorway::OnDestroy() { EventManager::NewEnemySpawned -= {this, &Doorway::HandleNewEnemySpawned}; }
void Doorway::HandleNewEnemySpawned(BaseEnemy* enemy) { around.emplace_back(enemy); }

// A routine has its turn after the frame's steps, so that a newcomer is never drawn whole for a moment.
Routine Doorway::FadeEachFrame() {
    for (;;) {
        Fade();
        co_await NextFrame();
    }
}

void Doorway::Fade() {
    constexpr float kDark = 0.15f, kLight = 0.7f;  // distances from the door
    const Vec2 door = Object().WorldPosition();
    auto distanceOf = [door](const Ref<BaseEnemy>& ref) {
        const BaseEnemy* enemy = ref.Get();
        return enemy && enemy->Object().IsActive() ? Distance(enemy->Position(), door) : 1e9f;
    };
    // All enemies are looked at only now and then: nobody walks as far as `kLead` in the meantime.
    constexpr uint64_t kStepsBetween = 10;
    constexpr float kLead = 1;
    if (World::Instance().StepCount() >= nextCheck) {
        nextCheck = World::Instance().StepCount() + kStepsBetween;
        around.clear();
        for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->enemiesOnField)
            if (distanceOf(enemy) < kLight + kLead) around.push_back(enemy);
    }
    for (const Ref<BaseEnemy>& enemy : faded)
        if (enemy && distanceOf(enemy) >= kLight) SetDrawnAlpha(enemy->Object(), 1);
    faded.clear();
    for (const Ref<BaseEnemy>& enemy : around) {
        const float distance = distanceOf(enemy);
        if (distance >= kLight) continue;
        SetDrawnAlpha(enemy->Object(), Clamp01((distance - kDark) / (kLight - kDark)));
        faded.push_back(enemy);
    }
}

void Roofs::Frame() {
    constexpr float kAroundHero = 1.4f, kAroundFlier = 0.6f, kOfWalker = 0.85f;
    auto& picture = *Get<PaintedGround>();
    const Rect roofs = picture.sprite->ShownIn(picture.Bounds());
    const auto isAt = [&roofs](Vec2 middle, float around) {
        return middle.x > roofs.x - around && middle.x < roofs.Right() + around &&
               middle.y > roofs.y - around && middle.y < roofs.Top() + around;
    };
    picture.openings.clear();
    // Also over a grave, where he will get up again.
    for (const Ref<BaseHero>& hero : HeroSpawner::Instance()->HeroesOnField()) {
        if (!hero || !hero->IsActive()) continue;
        const Vec2 middle = hero->EffectPoint() + hero->DrawnShift();
        if (isAt(middle, kAroundHero)) picture.openings.push_back({middle});
    }
    CrowdLayout::ForEachWalker([&](Vec2 middle, float height) {
        if (isAt(middle, height)) picture.openings.push_back({middle, kOfWalker * height});
    });
    // Elsewhere they would hide the heroes.
    for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->enemiesOnField) {
        if (!enemy || !enemy->IsType(UnitType::FLY) || !enemy->myAnimSkeleton) continue;
        const int order =
            isAt(enemy->EffectPoint() + enemy->DrawnShift(), kAroundFlier) ? picture.order + 1 : 0;
        if (enemy->myAnimSkeleton->order != order)
            enemy->Object().ForEach<Puppet>([order](Puppet& figure) { figure.order = order; }, true);
    }
}

void PictureArea::Describe(Type<PictureArea>& t) {
    t.Base<BoxArea>();
    t.Field("picture", &PictureArea::picture);
}

void PictureArea::OnWake() {
    const Sprite& sprite = *picture->sprite;
    offset = (sprite.shown.Center() - sprite.pivot) / kPixelsPerUnit;
    size = Vec2{sprite.shown.w, sprite.shown.h} / kPixelsPerUnit;
}
