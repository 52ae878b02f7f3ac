#include "battle/bullets/tower_shots.h"

#include "battle/effects/tower_effects.h"
#include "data/formulas/random_utils.h"
#include "data/names/pool_ids.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/game_clock.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(RockGolem);
REGISTER_COMPONENT(Meteor);
REGISTER_COMPONENT(BlackwoodWardensBulletSkill0);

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

void BlackwoodWardensBulletSkill0::InitBulletSkill(float durationImpact, float amount, float hpConvertPer,
                                                   float rootingDuration, float timeFly, BaseUnit* from,
                                                   BaseUnit* to) {
    des = to->GetFuturePosition(timeFly) + to->effectPoint;
    Init(timeFly, des);
    damage = amount;
    SetShooter(from);
    _timeFly = timeFly;
    _hpConvert = hpConvertPer;
    _rootingDuration = rootingDuration;
    _durationImpact = durationImpact;
    onFlyFinish = {this, &BlackwoodWardensBulletSkill0::HandleImpact};
    timeDelayPush = 0;
    InvokeProxy::Iinvoke().Invoke(this, &BlackwoodWardensBulletSkill0::Split, timeFly / 2);
}

void BlackwoodWardensBulletSkill0::Split() {
    for (int i = 0; i < 5; ++i) {
        auto* part = BulletSpawner::Instance()->GetBullet<BlackwoodWardensBulletSkill0>(id);
        if (!part) return;
        part->Object().SetWorldPosition(Object().WorldPosition());
        const Vec2 aside{RandomUtils::RangeFloat(-1, 1, looks), RandomUtils::RangeFloat(-1, 1, looks)};
        part->Init(_timeFly / 2, des + aside);
    }
}

void BlackwoodWardensBulletSkill0::HandleImpact(BaseUnit*) {
    auto* thorns = EffectSpawner::Instance()->GetEffect<ImpactSkill0BlackwoodWardens>(
        EffectIdConstants::BLACKWOOD_WARDEN_IMPACT_SKILL0);
    if (!thorns) return;
    thorns->SetPosition(des);
    thorns->SetDataImpact(_durationImpact, shooter.Get(), damage, _rootingDuration, _hpConvert);
}
