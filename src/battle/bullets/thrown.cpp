/*
 * Throws balls and rocks in arcs and adds what follows when they come down. Constructors choose
 * how a shot hits, Init packs the numbers of one throw into a shot for Launch, and Wound or
 * MakeImpact then adds the slowing, the poison, the burst or a second blast. The carriers bring
 * data instead: Throw stores them with a callback, and Deliver joins the two on landing. Values
 * that these later stages read are stored before Launch.
 */
#include "battle/bullets/thrown.h"

#include "battle/bullets/zones.h"
#include "battle/effects/skill_kit.h"
#include "battle/visuals/text_effect.h"
#include "data/base_data.h"
#include "data/names/animation_names.h"
#include "engine/animation/sprite_animator.h"
#include "engine/scene/world.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(FireBall);
REGISTER_COMPONENT(BigFireBall);
REGISTER_COMPONENT(RockThrow);
REGISTER_COMPONENT(PoisonRockThrow);
REGISTER_COMPONENT(BigMagicBall);
REGISTER_COMPONENT(ParabolaBallBullet);
REGISTER_COMPONENT(GrandoDruidBallBullet);

// ---- fire ----

FireBall::FireBall() {
    SetHit(ShotHits::Target, HitWay::Attack, DamageType::MAGIC, AttackType::RANGED);
    restTime = 0.5f;
}

void FireBall::Init(float amount, float seconds, BaseUnit* from, BaseUnit* to, bool showTrailMarkMagic) {
    ShowMarkTrail(showTrailMarkMagic);
    Launch({.damage = amount, .shooter = from, .target = to, .time = seconds});
}

void HeavyBall::MakeImpact(Vec2 place) {
    // The common impact comes first; the text, the sound and the fade are added to it.
    ArcBullet::MakeImpact(place);
    TextEffect::Show(TEXT_TYPE::EXPLODE, place + Vec2{0, 1});
    SoundManager::Instance().PlayGolemImpact();
    if (myAnim) myAnim->SetTrigger(Anim::EFFECT_FADE);
}

void BigFireBall::Describe(Type<BigFireBall>& t) {
    t.Base<HeavyBall>();
    t.Field("mySlowEffect", &BigFireBall::mySlowEffect);
    t.Field("myBurnEffect", &BigFireBall::myBurnEffect);
}

BigFireBall::BigFireBall() {
    SetHit(ShotHits::AllOnTouch, HitWay::Attack, DamageType::MAGIC, AttackType::AOE);
    opensEarly = 0.15f;
    restTime = 0.5f;
}

void BigFireBall::Init(float amount, float damageRange, float time, float slow, float burn, float seconds,
                       BaseUnit* from, Vec2 destination) {
    duration = time;
    slowAmount = slow;
    // The burn comes in percent and is kept as a part, 5 as 0.05. The slowing stays in percent, as
    // SkillKit::Slow takes it.
    burnDamage = burn / 100;
    Launch({.damage = amount, .shooter = from, .point = destination, .time = seconds, .radius = damageRange});
}

void BigFireBall::Wound(BaseUnit* unit) {
    Strike(unit, damage);
    SkillKit::Slow(unit, slowAmount, duration, mySlowEffect);
    // The burn depends on the victim's greatest health: 400 with a part of 0.05 gives 20. The
    // strike above uses the plain damage for everybody.
    SkillKit::Poison(unit, unit->maxHealth * burnDamage, duration, nullptr, {.effectId = myBurnEffect});
}

// ---- rocks ----

RockThrow::RockThrow() {
    SetHit(ShotHits::AllOnTouch, HitWay::Attack, DamageType::PHYSICAL, AttackType::AOE);
    opensEarly = 0.25f, landsEarly = 0.05f;
}

void RockThrow::Init(float amount, float damageRange, float seconds, BaseUnit* from, BaseUnit* to) {
    Launch({.damage = amount, .shooter = from, .target = to, .time = seconds, .radius = damageRange});
}

void RockThrow::Wound(BaseUnit* unit) {
    // Only the unit aimed at is struck by the rock's own way, Attack, which may be critical
    // through its shooter. Others in the area are struck straight, without that roll.
    shooter.Strike(target == unit ? hitWay : HitWay::GetAttacked, unit, DamageFor(unit), damageType,
                   attackType);
    if (unit->IsDead() && unit->mySize == UnitSize::TINY) Burst(unit);
}

// It takes a LifeRef because the unit may be gone after the wait; then there is nobody to show.
static Routine ShowAgainLater(LifeRef<BaseUnit> unit) {
    co_await Seconds(3.2f);
    if (unit) unit->SetVisible(true);
}

void RockThrow::Burst(BaseUnit* unit) {
    unit->SetVisible(false);
    // The World runs the wait and not the rock, which can be back in the pool long before the 3.2
    // seconds are over. If the wait ended with the rock, the unit would stay hidden.
    World::Instance().Start(ShowAgainLater(unit));
    ShowEffect(EffectIdConstants::ENEMY_DEAD_EXPLODE, unit->Position());
}

void PoisonRockThrow::Describe(Type<PoisonRockThrow>& t) {
    t.Base<RockThrow>();
    t.Field("myPoisonEffect", &PoisonRockThrow::myPoisonEffect);
    t.Field("poisonTime", &PoisonRockThrow::poisonTime);
    t.Field("poisonDamage", &PoisonRockThrow::poisonDamage);
}

void PoisonRockThrow::Wound(BaseUnit* unit) {
    // Unlike the plain rock, this one strikes everybody in the same way, whether aimed at or not.
    Strike(unit, DamageFor(unit));
    if (unit->IsDead()) {
        // The dead burst at any size unless they are bosses, and they get no poison.
        if (!unit->IsBoss()) Burst(unit);
        return;
    }
    // The table gives only the slowing of steps and attacks; damage and time are the rock's own.
    // Without the row there is no poison at all, though the strike has been dealt.
    const auto* poison = BaseData::Instance().GetTableRow<TableKind::POISON_AFFECT_STAT_DATA>(0);
    if (!poison) return;
    SkillKit::Poison(unit, poisonDamage, poisonTime, nullptr,
                     {.effectId = myPoisonEffect,
                      .slower = poison->reduceMoveSpeedPercent,
                      .slowerAttacks = poison->reduceAttackSpeedPercent});
}

// ---- magic ----

void BigMagicBall::Describe(Type<BigMagicBall>& t) {
    t.Base<ArcBullet>();
    t.Field("damageCircleBullet", &BigMagicBall::damageCircleBullet);
}

void BigMagicBall::Init(float seconds, Vec2 startPos, Vec2 endPos, float amount, float radius,
                        DamageType type) {
    survivorCount = 0;
    region = radius;
    // Init is given no shooter, so the one that the ball already holds is passed on; it has to be
    // set before the throw.
    Launch({.damage = amount,
            .damageType = type,
            .shooter = shooter.Get(),
            .from = startPos,
            .point = endPos,
            .time = seconds});
}

void BigMagicBall::MakeImpact(Vec2) {
    // The place handed in is ignored. Both the impact and the damage circle use the end of the
    // flight, so they fall on the same spot.
    ArcBullet::MakeImpact(flight.Destination());
    LaunchBullet(damageCircleBullet, {.damage = damage,
                                      .damageType = damageType,
                                      .shooter = shooter.Get(),
                                      .point = flight.Destination(),
                                      .radius = region,
                                      .onWound = {this, &BigMagicBall::Count}});
}

void BigMagicBall::ReturnBullet() {
    // The count is told while the ball is still out, and the callback is emptied first, so that it
    // hears of one throw once. A ball that returns before its impact reports the 0 from Init.
    std::exchange(onReturn, {})(survivorCount);
    BaseBullet::ReturnBullet();
}

// ---- carriers ----

void CarrierBall::PoolReset() {
    ArcBullet::PoolReset();
    // Data and callback are dropped here, so a waiting ball does not hold on to what they refer
    // to.
    dataCallback = {};
    onFlyFinish = {};
}

void CarrierBall::Throw(Shot shot, Data data, Callback<const Data&> finish) {
    dataCallback = std::move(data);
    onFlyFinish = std::move(finish);
    // The shot is a copy, so its landing can be set here without touching the caller's; whatever
    // onLand it came with is replaced.
    shot.onLand = {this, &CarrierBall::Deliver};
    Launch(shot);
}

// The callback is emptied as it is called, so one throw delivers once.
void CarrierBall::Deliver(Vec2) { std::exchange(onFlyFinish, {})(dataCallback); }

void ParabolaBallBullet::Init(float seconds, float liveTime, Vec2 startPos, Vec2 endPos, Data data,
                              Callback<const Data&> finish, int layerChange) {
    // The flight is part of liveTime: 3 with a flight of 1 leaves a rest of 2. When the flight
    // takes longer than liveTime, the least delay is used instead of a negative rest.
    const float rest = std::max(MIN_DELAY_PUSH_BULLET, liveTime - seconds);
    const bool isFlipY = myRender && myRender->pose.scale.y < 0;  // as it was set before the throw
    Throw({.from = startPos,
           .point = endPos,
           .time = seconds,
           .layer = layerChange,
           .stay = rest,
           .isFacingRight = isFlipY},
          std::move(data), std::move(finish));
}

void ParabolaBallBullet::SetSprite(const Sprite* sprite) {
    if (myRender) myRender->sprite = sprite;
}

// To be called before Init, which reads the upright flip from the sprite and passes it on with the
// shot. The sideways flip is set on the sprite alone.
void ParabolaBallBullet::Mirror(bool isFlipX, bool isFlipY) {
    if (myRender) myRender->flipX = isFlipX;
    MovingBullet::SetFacingRight(isFlipY);
}

void GrandoDruidBallBullet::Init(float seconds, Vec2 startPos, Vec2 endPos, Data data,
                                 Callback<const Data&> finish) {
    Throw({.from = startPos, .point = endPos, .time = seconds, .delay = 1}, std::move(data),
          std::move(finish));
}
