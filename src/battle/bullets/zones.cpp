/*
 * Puts areas on the ground and turns meetings with them into hits, stuns or calls to whoever
 * asked. Most kinds store their own settings, then go through ZoneBullet::Launch, which places
 * them, begins the area and plans the Fade that sends them back. Units then arrive through OnMeet
 * or Wound. What the area must know, such as its size or its delay, has to be set before it
 * begins. BoxCollision stands apart: it is no bullet, and keeps its list from the area's own
 * signals.
 */
#include "battle/bullets/zones.h"

#include "battle/effects/skill_kit.h"
#include "battle/effects/small_effects.h"
#include "battle/enemies/ranged_enemy.h"
#include "battle/units/range_detectors.h"
#include "battle/visuals/object_motions.h"
#include "data/names/animation_names.h"
#include "engine/scene/world.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(ZoneBullet);
REGISTER_COMPONENT(CircleColliderBullet);
REGISTER_COMPONENT(VisibleCircleBullet);
REGISTER_COMPONENT(BoomerangBullet);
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
    t.Field("liveTime", &ZoneBullet::liveTime);
    t.Field("fadeTime", &ZoneBullet::fadeTime);
    t.Field("rangeLook", &ZoneBullet::rangeLook);
}

// A target wins over the point. A time named in the shot wins over liveTime, even if it is 0; with
// neither, no end is planned here. The area begins only after PutDown, so it opens where the zone
// now lies.
void ZoneBullet::Launch(const Shot& shot) {
    BaseBullet::Launch(shot);
    PutDown(shot.target ? shot.target->Position() : shot.point);
    if (rangeLook && shot.radius) rangeLook->SetScale({*shot.radius, *shot.radius});
    MakeImpact(Position());
    if (area) area->Begin();
    if (shot.time || liveTime > 0) FadeAfter(shot.time.value_or(liveTime));
}

void ZoneBullet::FadeAfter(float seconds) {
    TimerService::Instance().Invoke(this, &ZoneBullet::Fade, seconds);
}

// With a fadeTime of 0.5 the area closes at once and the object stays half a second for its
// animation. With 0 both steps are skipped and it goes back without a wait.
void ZoneBullet::Fade() {
    if (fadeTime > 0 && area) area->Close();
    if (fadeTime > 0 && myAnim) myAnim->SetTrigger(Anim::EFFECT_FADE);
    ReturnBullet(fadeTime);
}

void CircleColliderBullet::Init(float region, float time, Vec2 position, Callback<BaseUnit*> in,
                                Callback<BaseUnit*> out, int layerTarget, int most) {
    inRange = std::move(in);
    outRange = std::move(out);
    maxNumber = most;
    numberCurrent = 0;
    Launch({.point = position, .time = time, .radius = region, .layer = layerTarget});
}

// The count goes up with each admitted arrival and does not go down when somebody leaves. With a
// maxNumber of 3 the fourth arrival is not told of, even if the first has gone.
void CircleColliderBullet::OnMeet(BaseUnit* unit) {
    if (!who.Admits(*unit)) return;
    ++numberCurrent;
    if (maxNumber < 1 || numberCurrent <= maxNumber) inRange(unit);
}
void CircleColliderBullet::OnLeave(BaseUnit* unit) {
    if (who.Admits(*unit)) outRange(unit);
}

// The callbacks and the filter belong to one use. They are dropped here so that the next user of
// this object does not inherit them.
void CircleColliderBullet::ReturnBullet() {
    inRange = outRange = {};
    who = {};
    BaseBullet::ReturnBullet();
}

// The region goes into the object's scale, so the circle's own radius is passed on unchanged;
// passing the region as well would count it twice.
void VisibleCircleBullet::Init(float region, float time, Vec2 position, Callback<BaseUnit*> in,
                               Callback<BaseUnit*> out, int layerTarget, int) {
    Object().SetScale({region, region});
    CircleColliderBullet::Init(Get<CircleArea>()->radius, time, position, std::move(in), std::move(out),
                               layerTarget);
}

void BoomerangBullet::InitAnimation(Vec2 targetPosition, const SceneObject* returnPoint, float flyTime,
                                    float rotateSpeed) {
    Get<BoomerangAnimation>()->Init(targetPosition, returnPoint, flyTime);
    Object().GetInChildren<AutoRotate>()->Rotation(rotateSpeed);
}

void DamageCircle::Describe(Type<DamageCircle>& t) {
    t.Base<ZoneBullet>();
    t.Field("effectNumber", &DamageCircle::effectNumber);
}

// Takes back what an Init may have changed on the bullet and its area. The liveTime set here ends
// a plain Launch that names no time.
void DamageCircle::PoolReset() {
    ZoneBullet::PoolReset();
    hitWay = HitWay::GetAttacked;
    attackType = AttackType::AOE;
    liveTime = kOpenTime;
    area->meets = LayerConstants::ENEMY_ONLY;
    area->ignoreFly = false;
}

// The delay lengthens the stay: 0.5 gives 0.6 seconds in all. Everything set before Launch must
// stay before it, since the area begins there.
void DamageCircle::Init(float amount, float region, DamageType type, AttackType attack, Vec2 position,
                        BaseUnit* from, const Options& options) {
    attackType = attack;
    hitWay = options.canCrit ? HitWay::Attack : HitWay::GetAttacked;
    onComplete = options.onComplete;
    area->ignoreFly = options.ignoreFly;
    Launch({.damage = amount,
            .damageType = type,
            .shooter = from,
            .point = position,
            .time = options.timeDelay + kOpenTime,
            .radius = region,
            .layer = options.layer,
            .onWound = options.callback});
    // Set only now, and not in the shot, because Launch would put the circle under the target
    // instead of at `position`.
    target = options.target;
}

void DamageCircle::ReturnBullet() {
    // The callback is emptied before it is called, so a second return, even one made from inside
    // it, does not call it again.
    std::exchange(onComplete, {})();
    BaseBullet::ReturnBullet();
}

// For a flier with a body the blast is given both the place on the ground and the place of the
// body; for others both are the same. SetData comes before Init.
void DamageCircle::InitExplodeEffect(float effectTime, float region, BaseUnit* on) {
    if (effectNumber <= 0 || !on) return;
    BaseEffect* effect = EffectSpawner::Instance()->TakeEffect(effectNumber);
    if (!effect) return;
    effect->SetData(effectTime, on->Position(), false, region);
    if (auto* blast = dynamic_cast<MagicExplodeEffect*>(effect)) {
        const auto* flier = dynamic_cast<const BaseFlyEnemy*>(on);
        const bool isUp = flier && flier->bodyTf;
        blast->SetData(on->Position(), isUp ? flier->bodyTf->WorldPosition() : on->Position());
    }
    effect->Init();
}

void DamageCircle::InitEffect() {
    if (effectNumber <= 0) return;
    if (const auto effect = SkillKit::Show(effectNumber, Position())) effect->SetSize(Object().Scale().x);
}

void DamageBox::Init(float amount, float width, float height, DamageType type, AttackType attack,
                     Vec2 position, BaseUnit* from, const Options& options) {
    Get<BoxArea>()->size = {width, height};
    DamageCircle::Init(amount, 0, type, attack, position, from, options);
}

// A delay of 0.5 ends it after 0.8 seconds. A negative delay adds nothing to the stay. The victims
// of the last use are cleared before the area can report new ones.
void DamageFanShape::SetData(float amount, float region, DamageType type, AttackType attack, Vec2 position,
                             float timeDelay, BaseUnit* from) {
    attackType = attack;
    victims.clear();
    area->opensAfter = timeDelay;
    Launch({.damage = amount,
            .damageType = type,
            .shooter = from,
            .point = position,
            .time = std::max(timeDelay, 0.0f) + 0.3f,
            .radius = region});
}

void DamageFanShape::OnMeet(BaseUnit* unit) {
    if (!IsEnemy(unit)) return;
    victims.push_back(unit);
    HitUnit(unit);
}

void StunCircle::Describe(Type<StunCircle>& t) {
    t.Base<ZoneBullet>();
    t.Field("effectNumber", &StunCircle::effectNumber);
}

// It opens for one step of the world but stays a second past the delay: with a delay of 2 it goes
// after 3. As in DamageCircle, the target is set after Launch so that it does not move the circle.
void StunCircle::Init(float region, float stunTime, Vec2 position, BaseUnit* from, BaseUnit* on,
                      float timeDelay) {
    time = stunTime;
    area->opensAfter = timeDelay;
    area->openFor = static_cast<float>(World::kStep);  // for those who are there, not for those who come
    Launch({.shooter = from, .point = position, .time = timeDelay + 1, .radius = region});
    target = on;
}

void StunCircle::Wound(BaseUnit* unit) { SkillKit::Stun(unit, time, effectNumber); }

void HpTakenCircleBullet::SetData(float amount, BaseUnit* from, BaseUnit* on, DamageType type,
                                  AttackType attack) {
    damage = amount;
    shooter = from;
    target = on;
    damageType = type;
    attackType = attack;
}

// This does not go through Launch, so the shooter and the kind of damage are those given to
// SetData.
void HpTakenCircleBullet::Init(Vec2 position, float percent, Callback<BaseUnit*> told, float timeDelay) {
    hpPercent = percent;
    onTakeDamage = std::move(told);
    PutDown(position);
    area->Begin();
    FadeAfter(timeDelay + kOpenTime);
}

// The callback runs before the hit and may itself kill the unit, hence the check after it. With a
// percent of 0 units are only reported. Otherwise the damage is worked out anew for each: 0.1 of
// 800 is 80.
void HpTakenCircleBullet::OnMeet(BaseUnit* unit) {
    onTakeDamage(unit);
    if (unit->IsDead() || hpPercent <= 0) return;
    damage = hpPercent * unit->maxHealth;
    HitUnit(unit);
}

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
// References whose unit is gone are swept out along with the one who leaves. The list is already
// up to date when OutRange is called, as it is for InRange.
void BoxCollision::OnExit(const Contact& contact) {
    BaseUnit* unit = UnitOf(contact);
    if (!unit) return;
    std::erase_if(list, [&](const LifeRef<BaseUnit>& known) { return !known || known == unit; });
    OutRange(unit);
}
