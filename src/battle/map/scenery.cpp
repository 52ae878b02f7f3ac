#include "battle/map/scenery.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "engine/animation/puppet.h"
#include "framework/events/battle_events.h"

REGISTER_COMPONENT(Doorway);
REGISTER_COMPONENT(Roofs);
REGISTER_COMPONENT(PictureArea);

// For a crowd in every frame, so without a dynamic_cast for each component.
static void SetDrawnAlpha(SceneObject& tree, float alpha) {
    for (const auto& component : tree.Components())
        if (component->GetType().drawn == Drawn::Visual) static_cast<Visual&>(*component).pose.alpha = alpha;
    for (int i = 0; i < tree.ChildCount(); ++i) SetDrawnAlpha(tree.Child(i), alpha);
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
    const Vec2 door = Object().WorldPosition();
    auto isNear = [door](const SceneObject& enemy) {
        return (enemy.WorldPosition() - door).SqrLength() < kLight * kLight;
    };
    for (const Ref<SceneObject>& enemy : faded)
        if (enemy && !(enemy->IsActive() && isNear(*enemy))) SetDrawnAlpha(*enemy, 1);
    faded.clear();
    for (const Ref<BaseEnemy>& ref : EnemySpawner::Instance()->poolEnemyActive) {
        const BaseEnemy* enemy = ref.Get();
        if (!enemy || !isNear(enemy->Object())) continue;
        const float distance = Distance(enemy->Position(), door);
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
