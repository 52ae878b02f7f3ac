#include "battle/bullets/tower_shots.h"

#include "framework/sound_manager.h"
#include "framework/time/game_clock.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(RockGolem);
REGISTER_COMPONENT(Meteor);

void RockGolem::Init(float amount, float region, BaseUnit* from, BaseUnit* to) {
    damage = amount;
    SetShooter(from);
    target = to;
    Place(to->Position(), region, LayerConstants::ENEMY_ONLY);
    Object().SetDepth(to->Position().y / 10);
    SoundManager::Instance().PlayGolemImpact();
    InvokeProxy::Iinvoke().Invoke(this, &RockGolem::Settle, 0.5f);
    PushBulletToPool(1.5f);
}

void RockGolem::OnMeet(BaseUnit* unit) {
    if (!unit->IsDead()) Strike(unit, damage, DamageType::MAGIC, AttackType::AOE);
}

void Meteor::Describe(Type<Meteor>& t) {
    t.Base<ZoneBullet>();
    t.Field("speed", &Meteor::speed);
    t.Field("myEffect", &Meteor::myEffect);
    t.Field("body", &Meteor::body);
}

void Meteor::Init(Vec2 end, Vec2 direction, float amount, float bonusPercent, float radius, int layer) {
    des = end;
    damage = amount;
    damageBonusResistancePercent = bonusPercent;
    landingLayer = layer;
    isFlying = true;
    Place(end + direction, radius, LayerConstants::DEFAULT);
    Object().SetRotation(std::atan2(-direction.y, -direction.x) * 57.29578f + 90);
    if (body) body->SetActive(true);
}

void Meteor::UpdateManually() {
    if (!isFlying) return;
    const float step = speed * TimeManager::GetDeltaTime();
    const Vec2 way = des - Object().WorldPosition();
    if (way.SqrLength() >= step * step)
        return Object().SetWorldPosition(Object().WorldPosition() + way.Normalized() * step);
    isFlying = false;
    Object().SetWorldPosition(des);
    Object().layer = landingLayer;
    if (body) body->SetActive(false);
    ShowEffect(myEffect, des);
    SoundManager::Instance().PlayItemMeteor();
    PushBulletToPool(0.5f);
}

void Meteor::OnMeet(BaseUnit* unit) {
    const float bonus = std::max(damageBonusResistancePercent, 0.0f) * unit->resistance;
    unit->EventGetAttacked({damage + bonus, DamageType::MAGIC, AttackType::DAMAGE_OVER_TIME, nullptr, unit});
}
