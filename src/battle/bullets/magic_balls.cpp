/*
 * Packs the arguments of each Init into one Shot and hands it to Launch, which the balls share;
 * only the fields named here differ from the defaults of a Shot.
 */
#include "battle/bullets/magic_balls.h"

REGISTER_COMPONENT(MagicBall);
REGISTER_COMPONENT(BallBullet);
REGISTER_COMPONENT(FlyToTargetBullet);

void MagicBall::Init(float amount, BaseUnit* caster, BaseUnit* to, Callback<Vec2> finish, float delay) {
    Launch({.damage = amount, .shooter = caster, .target = to, .delay = delay, .onLand = finish});
}

// The damage type has no name because it is not used.
void BallBullet::Init(float amount, float pace, DamageType, Vec2 position, BaseUnit* caster, BaseUnit* to,
                      Callback<Vec2> finish) {
    Launch({.damage = amount,
            .shooter = caster,
            .from = position,
            .target = to,
            .speed = pace,
            .onLand = finish});
}

void FlyToTargetBullet::Init(float pace, Vec2 position, BaseUnit* to, Callback<BaseUnit*> finish) {
    // This callback is told the unit reached, not a place.
    Launch({.from = position, .target = to, .speed = pace, .onFinish = finish});
}
