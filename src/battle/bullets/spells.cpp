/*
 * Runs four kinds of spell, each of which takes its numbers in Init or SetData and then goes on by
 * itself until it returns. The zone lives on routines: one times its stay, another sends out
 * damage circles that report back whom they hit. The slash and the ball of light hand a shot to
 * Launch and change single stages of the flight, such as the aim, the step or the meeting. The
 * lightning has no flight, and does all its work within Init.
 */
#include "battle/bullets/spells.h"

#include "battle/bullets/zones.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "data/names/animation_names.h"
#include "engine/animation/sprite_animator.h"
#include "engine/scene/world.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(AarendelSkill0Bullet);
REGISTER_COMPONENT(BurningSlashBullet);
REGISTER_COMPONENT(LightBall);
REGISTER_COMPONENT(LightningBoltBullet);

// ---- the zone that pulses ----

void AarendelSkill0Bullet::Describe(Type<AarendelSkill0Bullet>& t) {
    t.Base<BaseBullet>();
    t.Action("BeginPulses", &AarendelSkill0Bullet::BeginPulses);
    t.Action("NotifyNewVictims", &AarendelSkill0Bullet::NotifyNewVictims);
}

void AarendelSkill0Bullet::Init(float whole, float radius, DamageType type, float slow, float timeSlow,
                                float timeDelay, Vec2 position, BaseUnit* caster, Callback<int> onCount) {
    damage = whole, damageType = type, shooter = caster;
    region = radius, slowShare = slow, slowTime = timeSlow;
    onEnemyDealDamage = std::move(onCount);
    count = 0;
    // The object is used again, so the list must be emptied: anyone left in it from an earlier
    // cast would be neither slowed nor counted.
    listEnemy.clear();
    PutDown(position);
    Object().SetActive(true);
    Object().SetScale({2, 2});
    Start(IdleThenReturn(timeDelay));
}

// This only times the stay: with a delay of 1 the zone idles after 1 second and returns after 6.
// The pulses run beside it, in a routine of their own.
Routine AarendelSkill0Bullet::IdleThenReturn(float delayTime) {
    co_await Seconds(delayTime);
    if (myAnim) myAnim->SetTrigger(Anim::IDLE);
    co_await Seconds(TIME_PUSH_SKILL);
    ReturnBullet();
}

Routine AarendelSkill0Bullet::DealPulses() {
    for (int i = 0; i < NUMBER_DEAL_DAMAGE; ++i) {
        // A whole damage of 80 gives 10 to each pulse. If no circle can be had, that share is lost
        // and the loop goes on.
        if (auto* pulse =
                BulletSpawner::Instance()->TakeBullet<DamageCircle>(BulletIdConstants::DAMAGE_CIRCLE))
            pulse->Init(damage / NUMBER_DEAL_DAMAGE, region, damageType, AttackType::AOE, Position(),
                        shooter.Get(), {.callback = {this, &AarendelSkill0Bullet::HandleOnDealDamage}});
        // The circle reports its hits through HandleOnDealDamage, so it gets a step to do so
        // before the count is passed on. A later report stays in the count until the next call.
        co_await NextStep();
        NotifyNewVictims();
        co_await Seconds(TIME_DEAL_DAMAGE);
    }
}

// The same unit is reported again by later pulses; the list lets only the first report count. Slow
// takes percents, so a share of 0.3 becomes 30.
void AarendelSkill0Bullet::HandleOnDealDamage(BaseUnit* unit) {
    if (std::find(listEnemy.begin(), listEnemy.end(), unit) != listEnemy.end()) return;
    ++count;
    listEnemy.push_back(unit);
    SkillKit::Slow(unit, slowShare * 100, slowTime);
}

void AarendelSkill0Bullet::NotifyNewVictims() {
    // The count is back at 0 before the callback runs, so nobody is told twice although both the
    // pulses and the animator call this.
    if (count > 0) onEnemyDealDamage(std::exchange(count, 0));
}

// ---- the slash ----

void BurningSlashBullet::Describe(Type<BurningSlashBullet>& t) {
    t.Base<StraightBullet>();
    t.Field("OtherSprites", &BurningSlashBullet::OtherSprites);
    t.Field("UpSprites", &BurningSlashBullet::UpSprites);
    t.Field("LeftSprites", &BurningSlashBullet::LeftSprites);
    t.Field("OtherBuffSprites", &BurningSlashBullet::OtherBuffSprites);
    t.Field("UpBuffSprites", &BurningSlashBullet::UpBuffSprites);
    t.Field("LeftBuffSprites", &BurningSlashBullet::LeftBuffSprites);
    t.Field("mySprite", &BurningSlashBullet::mySprite);
}

BurningSlashBullet::BurningSlashBullet() {
    speed = 15;
    hits = ShotHits::AllOnTouch, hitWay = HitWay::GetAttacked, attackType = AttackType::DAMAGE_OVER_TIME;
}

void BurningSlashBullet::SetData(float amount, DamageType type, DirectionType directionType, float size,
                                 float minRegion, bool isBuff, Vec2 aim, Vec2 position, int spriteIndex,
                                 BaseUnit* caster, Callback<BaseEnemy*> onEnemy) {
    OnDetectEnemy = std::move(onEnemy);
    // Cleared for each cast, or a slash that is used again would not start its fade.
    isFade = false;
    Object().SetActive(true);
    Object().SetScale({size, size});
    if (mySprite) {
        // The rows stand in the order of DirectionType, and so do the turns below; the second
        // column is for the buffed slash. A change to the enum must be made here too.
        const std::vector<const Sprite*>* const lists[][2] = {{&UpSprites, &UpBuffSprites},
                                                              {&LeftSprites, &LeftBuffSprites},
                                                              {&OtherSprites, &OtherBuffSprites}};
        constexpr float kTurns[] = {90, 180, 140};
        const auto kind = static_cast<size_t>(directionType);
        // The remainder brings any index from 0 upwards into a list of three: 4 takes the sprite
        // at 1. A shorter list makes at() throw.
        mySprite->sprite = lists[kind][isBuff]->at(static_cast<size_t>(spriteIndex % 3));
        mySprite->Object().SetRotation(kTurns[kind]);
    }
    // The ground is seen from a slant, so a slash up or down the screen is shorter.
    const float degrees = std::abs(DegreesOf(aim - position));
    const float slant = degrees > 60 && degrees < 120 ? 0.8f : 1;
    // At a distance of 4 with minRegion 5, a slash up the screen gets a range of 5 * 1.7 * 0.8 =
    // 6.8.
    Launch({.damage = amount,
            .damageType = type,
            .shooter = caster,
            .from = position,
            .point = aim,
            .range = std::max(Distance(position, aim), minRegion) * 1.7f * slant});
}

bool BurningSlashBullet::Advance(float seconds) {
    // The fade is triggered by the first step of the flight, and once for each cast.
    if (!std::exchange(isFade, true) && myAnim) myAnim->SetTrigger(Anim::EFFECT_FADE);
    return StraightBullet::Advance(seconds);
}

void BurningSlashBullet::OnMeet(BaseUnit* unit) {
    auto* enemy = dynamic_cast<BaseEnemy*>(unit);
    if (!enemy) return;
    // The base deals with the meeting first, so the callback finds the enemy as the hit has left
    // it.
    StraightBullet::OnMeet(enemy);
    OnDetectEnemy(enemy);
}

// ---- the ball of light ----

void LightBall::Describe(Type<LightBall>& t) {
    t.Base<StraightBullet>();
    t.Field("curveMagnitude", &LightBall::curveMagnitude);
}

void LightBall::Init(float amount, float toSide, BaseUnit* caster, BaseUnit* enemy, bool showTrailMarkMagic) {
    // Aim reads the side, so it must be set before Launch.
    side = toSide;
    SetVisible(true);
    ShowMarkTrail(showTrailMarkMagic);
    Launch({.damage = amount, .shooter = caster, .target = enemy});
}

void LightBall::SetVisible(bool isVisible) {
    if (myRender) myRender->SetEnabled(isVisible);
}

void LightBall::Aim(const Shot& shot) {
    const Vec2 originPosition = Position();
    // Beyond a second's flight the time stays at 1, and a farther target is reached by a faster
    // ball.
    const float timeFly = std::min(Distance(originPosition, shot.target->Position()) / speed, 1.0f);
    destination = AimPoint(shot, timeFly);
    const Vec2 chord = shot.target->EffectPoint() - originPosition;
    // For a way of 4 and a curveMagnitude of 0.3 the swing is 1.2: to one side at a quarter of the
    // way, to the other at three quarters.
    const Vec2 swing = Turned(chord, side * 90) * curveMagnitude;
    tempPoint = originPosition + chord * 0.25f + swing;
    tempPoint1 = originPosition + chord * 0.75f - swing;
    // The added step keeps the number above zero, so Advance can divide by it even when the ball
    // starts on its target.
    numOfStep = static_cast<int>(timeFly / World::kStep) + 1;
    count = 0;
}

bool LightBall::Advance(float) {
    const float part = static_cast<float>(count) / static_cast<float>(numOfStep);
    // The curve starts from where the ball is now, not from where it set out. At a part of 1 it
    // gives the destination exactly, whatever the start.
    Object().SetWorldPosition(Bezier::GetPoint(Position(), tempPoint, tempPoint1, destination, part));
    // The count runs from 0 to numOfStep inclusive, so 10 steps take 11 calls, the first of which
    // leaves the ball in place.
    return count++ == numOfStep;
}

void LightBall::MakeImpact(Vec2 place) {
    SoundManager::Instance().PlayMageImpact();
    StraightBullet::MakeImpact(place);
}

// ---- the lightning ----

void LightningBoltBullet::Describe(Type<LightningBoltBullet>& t) {
    t.Base<BaseBullet>();
    t.Field("lightning", &LightningBoltBullet::lightning);
}

// The victim must exist, for it is used without a test. The beams get their ends before the hit,
// and the late return keeps them in sight for `time` seconds.
void LightningBoltBullet::Init(float amount, DamageType type, BaseUnit* caster, BaseUnit* victim, Vec2 start,
                               float time) {
    Launch({.damage = amount, .damageType = type, .shooter = caster, .from = start, .target = victim});
    for (const Ref<Beam>& bolt : lightning) bolt->end = victim->EffectPoint();
    HitUnit(victim);
    ReturnBullet(time);
}
