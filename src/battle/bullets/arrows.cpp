#include "battle/bullets/arrows.h"

#include "battle/effects/control_effects.h"
#include "battle/effects/text_effect.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "engine/animation/tween.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/game_clock.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Arrow);
REGISTER_COMPONENT(Gad);
REGISTER_COMPONENT(DeadArrow);
REGISTER_COMPONENT(IgnoreAmorArrow);
REGISTER_COMPONENT(SleepArrow);

void Flight::Begin(Vec2 from, Vec2 to, float flyTime, float gravityScale) {
    arc.Init(gravityScale, from, to, flyTime);
    time = flyTime;
    passed = 0;
}

Vec2 Flight::Position() const { return IsOver() ? arc.end : arc.GetPosition(passed); }

float Flight::Angle() const {
    Vec2 way = arc.GetDirection(std::min(passed, time));
    return std::atan2(way.y, way.x) * 57.29578f;
}

void Arrow::Describe(Type<Arrow>& t) {
    t.Base<BaseBullet>();
    t.Field("myRender", &Arrow::myRender);
    t.Field("myTrail", &Arrow::myTrail);
    t.Field("flyingPicture", &Arrow::flyingPicture);
    t.Field("stuckPicture", &Arrow::stuckPicture);
    t.Field("impactEffect", &Arrow::impactEffect);
    t.Field("myEffectType", &Arrow::myEffectType);
    t.Field("gravityScale", &Arrow::gravityScale);
    t.Field("reach", &Arrow::reach);
    t.Field("audios", &Arrow::audios);
}

void Arrow::Init(float amount, float timeFly, BaseUnit* from, BaseUnit* to, Callback<BaseUnit*> finish,
                 float delayPush) {
    damage = amount;
    damageType = from ? from->damageRangeType : DamageType::PHYSICS;
    SetShooter(from);
    target = to;
    onFlyFinish = std::move(finish);
    timeDelayPush = delayPush;
    Launch(to->GetFuturePosition(timeFly) + to->effectPoint, timeFly);
}

void Arrow::Init(float amount, DamageType type, float timeFly, BaseUnit* from, BaseUnit* to,
                 Callback<BaseUnit*> finish, float delayPush) {
    Init(amount, timeFly, from, to, std::move(finish), delayPush);
    damageType = type;
}

void Arrow::Init(float timeFly, Vec2 position) {
    target = nullptr;
    onFlyFinish = {};
    Launch(position, timeFly);
}

void Arrow::Launch(Vec2 to, float timeFly) {
    flight.Begin(Object().WorldPosition(), to, timeFly, gravityScale);
    flying = true;
    Object().SetRotation(flight.Angle());
    if (myTrail) myTrail->Clear();
    if (myRender) {
        myRender->sprite = flyingPicture;
        myRender->layer = SortingLayerConstants::BULLET;
    }
}

void Arrow::SetFlip(bool isFlip) {
    if (myRender) myRender->pose.scale.y = isFlip ? -1.0f : 1.0f;
}

void Arrow::PoolReset() {
    BaseBullet::PoolReset();
    onFlyFinish = {};
    flying = false;
}

void Arrow::UpdateManually() {
    if (!flying) return;
    if (flight.IsOver()) return StopMotion();
    const Vec2 from = Object().WorldPosition();
    flight.Advance(TimeManager::GetDeltaTime());
    Object().SetWorldPosition(flight.Position());
    Object().SetRotation(flight.Angle());

    // On the first half of its way it still passes over everybody.
    if (flight.Passed() < flight.Time() / 2) return;
    BaseUnit* unit = target.Get();
    if (unit && !unit->IsDead() && HasMet(*unit, from)) HitTarget(unit);
}

bool Arrow::HasMet(const BaseUnit& unit, Vec2 from) const {
    // Who cannot be seen cannot be hit.
    const int layer = unit.Object().layer;
    if (layer == LayerConstants::DEFAULT || layer == LayerConstants::IGNORE_RAYCAST) return false;
    const Vec2 body = unit.EffectPoint();
    const Vec2 way = Object().WorldPosition() - from;
    const float length = way.SqrLength();
    const float part = length > 0 ? std::clamp(Dot(body - from, way) / length, 0.0f, 1.0f) : 0;
    return (from + way * part - body).SqrLength() <= reach * reach;
}

void Arrow::HitTarget(BaseUnit* unit) {
    const LifeRef<BaseUnit> victim = unit;
    const Vec2 place = unit->EffectPoint();
    flying = false;
    Wound(unit);
    if (myEffectType == EFFECT_TYPE::ON_IMPACT || myEffectType == EFFECT_TYPE::BOTH)
        ShowEffect(impactEffect, place);
    Impact();
    Finish(victim.Get());
    BulletSpawner::Instance()->PushBullet(this);
}

void Arrow::Impact() { SoundManager::Instance().PlayRandomSound(audios); }

void Arrow::StopMotion() {
    flying = false;
    Object().SetDepth(Object().WorldPosition().y / 10);
    if (myRender) {
        myRender->sprite = stuckPicture ? stuckPicture : flyingPicture;
        myRender->layer = SortingLayerConstants::UNIT;
    }
    if (myEffectType == EFFECT_TYPE::ON_STOP || myEffectType == EFFECT_TYPE::BOTH)
        ShowEffect(impactEffect, Object().WorldPosition());
    Finish(nullptr);
    PushBulletToPool(timeDelayPush);
}

void Arrow::Finish(BaseUnit* unit) {
    auto finish = std::exchange(onFlyFinish, {});
    finish(unit);
}

void Gad::PushBulletToPool() {
    if (!myRender) return EndFade();
    const Color color = myRender->color;
    Tween::Tint(Object(), color, {color.r, color.g, color.b, 0}, FADE_OUT_TIME,
                [render = myRender](Color now) { render->color = now; });
    InvokeProxy::Iinvoke().Invoke(this, &Gad::EndFade, FADE_OUT_TIME);
}

void Gad::PoolReset() {
    Arrow::PoolReset();
    if (myRender) myRender->color.a = 1;
}

void DeadArrow::Wound(BaseUnit* unit) {
    if (unit->IsBoss()) return Strike(unit, damage, DamageType::PHYSICS, AttackType::RANGED);
    const Vec2 head = unit->EffectHeadPoint();
    Strike(unit, kKnockOutDamage, DamageType::KO, AttackType::DAMAGE_OVER_TIME);
    TextEffect::Show(TEXT_TYPE::HEADSHOT, head);
}

void SleepArrow::Describe(Type<SleepArrow>& t) {
    t.Base<Gad>();
    t.Field("sleepTime", &SleepArrow::sleepTime);
}

void SleepArrow::Wound(BaseUnit* unit) {
    const LifeRef<BaseUnit> victim = unit;
    Strike(unit, damage, DamageType::PHYSICS, AttackType::RANGED);
    if (!victim || victim->IsDead()) return;
    if (auto* sleep = EffectSpawner::Instance()->GetEffect<StunEffect>(EffectIdConstants::SLEEP)) {
        sleep->SetStunData(sleepTime, unit->Position(), false, unit, 1);
        sleep->Init();
    }
}
