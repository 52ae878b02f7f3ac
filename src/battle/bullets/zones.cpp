#include "battle/bullets/zones.h"

#include "battle/effects/base_effect.h"
#include "battle/effects/small_effects.h"
#include "battle/enemies/ranged_enemy.h"
#include "battle/units/range_detectors.h"
#include "framework/time/game_clock.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(CircleColliderBullet);
REGISTER_COMPONENT(BumerangBullet);
REGISTER_COMPONENT(DamageCircle);
REGISTER_COMPONENT(DamageBox);
REGISTER_COMPONENT(DamageFanShape);
REGISTER_COMPONENT(StunCircle);
REGISTER_COMPONENT(HpTakenCircleBullet);
REGISTER_COMPONENT(BoxCollision);

namespace {
constexpr float kOpenTime = 0.1f;
}

void ZoneBullet::Describe(Type<ZoneBullet>& t) {
    t.Base<BaseBullet>();
    t.Field("myCircle", &ZoneBullet::myCircle);
}

void ZoneBullet::OnWake() {
    if (!myCircle) myCircle = Get<CircleArea>();
    Area* area = myCircle ? static_cast<Area*>(myCircle.Get()) : Get<Area>();
    if (!area) return Log::Error("[Bullet] " + PlaceOf(this) + " has no area");
    area->entered += {this, &ZoneBullet::OnEnter};
    area->exited += {this, &ZoneBullet::OnExit};
}

void ZoneBullet::Place(Vec2 position, float radius, int layer) {
    Object().SetWorldPosition(position);
    if (myCircle) myCircle->radius = radius;
    Object().layer = layer;
}

void ZoneBullet::OnEnter(const Contact& contact) {
    if (BaseUnit* unit = UnitOf(contact)) OnMeet(unit);
}
void ZoneBullet::OnExit(const Contact& contact) {
    if (BaseUnit* unit = UnitOf(contact)) OnLeave(unit);
}

void CircleColliderBullet::Init(float region, float time, Vec2 position, Callback<BaseUnit*> in,
                                Callback<BaseUnit*> out, int layerTarget, int most) {
    inRange = std::move(in);
    outRange = std::move(out);
    maxNumber = most;
    numberCurrent = 0;
    Place(position, region, layerTarget);
    PushBulletToPool(time);
}

void CircleColliderBullet::OnMeet(BaseUnit* unit) {
    if (!who.Admits(*unit)) return;
    ++numberCurrent;
    if (maxNumber < 1 || numberCurrent <= maxNumber) inRange(unit);
}
void CircleColliderBullet::OnLeave(BaseUnit* unit) {
    if (who.Admits(*unit)) outRange(unit);
}

void CircleColliderBullet::PushBulletToPool() {
    inRange = outRange = {};
    who = {};
    BaseBullet::PushBulletToPool();
}

void BumerangBullet::InitAnimation(Vec2 targetPosition, Vec2 returnPoint, float time, float degrees) {
    start = Object().WorldPosition();
    out = targetPosition;
    home = returnPoint;
    flyTime = time;
    passed = 0;
    rotateSpeed = degrees;
}

void BumerangBullet::UpdateManually() {
    if (flyTime <= 0) return;
    const float seconds = TimeManager::GetDeltaTime();
    passed += seconds;
    const float part = std::min(passed / flyTime, 2.0f);
    Object().SetWorldPosition(part < 1 ? Lerp(start, out, part) : Lerp(out, home, part - 1));
    Object().SetRotation(Object().Rotation() + rotateSpeed * seconds);
}

void BumerangBullet::OnDisable() {
    flyTime = 0;
    UpdateManager::Instance().Unregister(this);
}

void DamageCircle::Describe(Type<DamageCircle>& t) {
    t.Base<ZoneBullet>();
    t.Field("effectPrefab", &DamageCircle::effectPrefab);
}

void DamageCircle::Init(float amount, float region, DamageType type, AttackType attack, Vec2 position,
                        BaseUnit* from, const Options& options) {
    damage = amount;
    damageType = type;
    attackType = attack;
    SetShooter(from);
    target = options.target;
    callback = options.callback;
    onComplete = options.onComplete;
    canCrit = options.canCrit;
    ignoreFly = options.ignoreFly;
    Place(position, region, options.layer);
    PushBulletToPool(options.timeDelay + kOpenTime);
}

void DamageCircle::OnMeet(BaseUnit* unit) {
    if (unit->IsDead() || (ignoreFly && unit->IsType(UnitType::FLY))) return;
    const LifeRef<BaseUnit> victim = unit;
    if (canCrit)
        Strike(unit, damage, damageType, attackType);
    else
        unit->EventGetAttacked(HitOn(unit));
    if (victim) callback(unit);
}

void DamageCircle::PushBulletToPool() {
    callback = {};
    auto complete = std::exchange(onComplete, {});
    complete();
    BaseBullet::PushBulletToPool();
}

void DamageCircle::InitExplodeEffect(float effectTime, float region, BaseUnit* on) {
    if (effectPrefab <= 0 || !on) return;
    BaseEffect* effect = EffectSpawner::Instance()->GetEffect(effectPrefab);
    if (!effect) return;
    effect->SetData(effectTime, on->Position(), false, region);
    if (auto* blast = dynamic_cast<MagicExplodeEffect*>(effect)) {
        const auto* flier = dynamic_cast<const BaseFlyEnemy*>(on);
        const bool isUp = flier && flier->bofyTf;
        blast->SetData(on->Position(), isUp ? flier->bofyTf->WorldPosition() : on->Position());
    }
    effect->Init();
}

void DamageCircle::InitEffect() { ShowEffect(effectPrefab, Object().WorldPosition()); }

void DamageBox::Init(float amount, float width, float height, DamageType type, AttackType attack,
                     Vec2 position, BaseUnit* from, const Options& options) {
    Get<BoxArea>()->size = {width, height};
    DamageCircle::Init(amount, 0, type, attack, position, from, options);
}

void DamageFanShape::SetData(float amount, float region, DamageType type, AttackType attack, Vec2 position,
                             float timeDelay, BaseUnit* from) {
    damage = amount;
    damageType = type;
    attackType = attack;
    SetShooter(from);
    victims.clear();
    Place(position, region, LayerConstants::DEFAULT);
    InvokeProxy::Iinvoke().Invoke(this, &DamageFanShape::Open, timeDelay);
    PushBulletToPool(std::max(timeDelay, 0.0f) + 0.3f);
}

void DamageFanShape::OnMeet(BaseUnit* unit) {
    victims.push_back(unit);
    unit->EventGetAttacked(HitOn(unit));
}

void StunCircle::Describe(Type<StunCircle>& t) {
    t.Base<ZoneBullet>();
    t.Field("effectPrefab", &StunCircle::effectPrefab);
}

void StunCircle::Init(float region, float stunTime, Vec2 position, BaseUnit* from, BaseUnit* on,
                      float timeDelay) {
    time = stunTime;
    SetShooter(from);
    target = on;
    Place(position, region, LayerConstants::DEFAULT);
    InvokeProxy::Iinvoke().Invoke(this, &StunCircle::Open, timeDelay);
    // Long enough to meet everybody who is there, too short for those who come.
    InvokeProxy::Iinvoke().Invoke(this, &StunCircle::Close,
                                  std::max(timeDelay, 0.0f) + 2 * static_cast<float>(World::kStep));
    PushBulletToPool(timeDelay + 1);
}

void StunCircle::OnMeet(BaseUnit* unit) {
    if (unit->IsDead()) return;
    auto* stun = EffectSpawner::Instance()->GetEffect<DynamicEffect>(effectPrefab);
    if (!stun) return;
    stun->SetData(time, unit->Position(), unit, 1, false);
    stun->Init();
}

void HpTakenCircleBullet::SetData(float amount, BaseUnit* from, BaseUnit* on, DamageType type,
                                  AttackType attack) {
    damage = amount;
    SetShooter(from);
    target = on;
    damageType = type;
    attackType = attack;
}

void HpTakenCircleBullet::Init(Vec2 position, float percent, Callback<BaseUnit*> told, float timeDelay) {
    hpPercent = percent;
    onTakeDamage = std::move(told);
    Place(position, myCircle->radius, Object().layer);
    PushBulletToPool(timeDelay + kOpenTime);
}

void HpTakenCircleBullet::OnMeet(BaseUnit* unit) {
    onTakeDamage(unit);
    if (unit->IsDead() || hpPercent <= 0) return;
    damage = hpPercent * unit->maxHealth;
    unit->EventGetAttacked(HitOn(unit));
}

void BoxCollision::Describe(Type<BoxCollision>& t) { t.Base<Component>(); }

void BoxCollision::OnWake() {
    Area* box = Get<Area>();
    box->entered += {this, &BoxCollision::OnEnter};
    box->exited += {this, &BoxCollision::OnExit};
}

void BoxCollision::OnEnter(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!unit) return;
    list.push_back(unit);
    InRange(unit);
}
void BoxCollision::OnExit(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!unit) return;
    std::erase_if(list, [&](const LifeRef<BaseUnit>& known) { return !known || known == unit; });
    OutRange(unit);
}
