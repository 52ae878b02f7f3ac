#include "battle/map/scenery.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "engine/animation/puppet.h"
#include "framework/events/battle_events.h"

REGISTER_COMPONENT(Doorway);
REGISTER_COMPONENT(Roofs);
REGISTER_COMPONENT(PictureArea);

static void SetDrawnAlpha(SceneObject& tree, float alpha) {
    tree.ForEach<Visual>([alpha](Visual& visual) { visual.pose.alpha = alpha; }, true);
}

// A routine has its turn after the frame's steps, so that a newcomer is never drawn whole for a moment.
Routine Doorway::IEFade() {
    for (;;) {
        Fade();
        co_await NextFrame();
    }
}

void Doorway::Fade() {
    constexpr float kDark = 0.15f, kLight = 0.7f;  // distances from the door
    for (const Ref<SceneObject>& enemy : faded)
        if (enemy) SetDrawnAlpha(*enemy, 1);
    faded.clear();
    const Vec2 door = Object().WorldPosition();
    for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->poolEnemyActive) {
        const float distance = enemy ? Distance(enemy->Position(), door) : kLight;
        if (distance >= kLight) continue;
        SetDrawnAlpha(enemy->Object(), Clamp01((distance - kDark) / (kLight - kDark)));
        faded.emplace_back(&enemy->Object());
    }
}

void Roofs::OnStart() { EventManager::NewEnemySpawned += {this, &Roofs::HandleNewEnemySpawned}; }
void Roofs::OnDestroy() { EventManager::NewEnemySpawned -= {this, &Roofs::HandleNewEnemySpawned}; }

void Roofs::HandleNewEnemySpawned(BaseEnemy* enemy) {
    if (!enemy->IsType(UnitType::FLY)) return;
    const int above = Get<Visual>()->order + 1;
    enemy->Object().ForEach<Puppet>([above](Puppet& figure) { figure.order = above; }, true);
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
