/*
 * Puts the puppet of an enemy into the drawing order its screen asks for; animation must be set
 * beforehand.
 */
#include "modes/shared/enemy_anim_item.h"

#include "engine/animation/puppet.h"

REGISTER_COMPONENT(EnemyAnimItem);

void EnemyAnimItem::Describe(Type<EnemyAnimItem>& t) {
    t.Base<Component>();
    t.Field("scale", &EnemyAnimItem::scale);
    t.Field("animation", &EnemyAnimItem::animation);
}

void EnemyAnimItem::SetDataEnemy(int orderLayer) { animation->order = orderLayer; }
