/*
 * Prepares and launches three dragon attacks: an ordinary shot, a fireball that marks, and a
 * stream that burns until stopped. Each Init first stores or picks what its kind needs and then
 * hands a Shot to Launch. The two balls use those values later, in Wound or MakeImpact, while the
 * stream deals its damage by the pulses of its area.
 */
#include "battle/bullets/dragon_shots.h"

#include "battle/effects/mark_effects.h"
#include "battle/effects/signature/hero_effects.h"
#include "data/names/animation_names.h"
#include "data/names/pool_ids.h"
#include "engine/animation/sprite_animator.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(BulletNormalDragonTower);
REGISTER_COMPONENT(MarkingFireball);
REGISTER_COMPONENT(DragonFire);

void DragonShot::PlayImpactSound(size_t index) {
    SoundManager& sounds = SoundManager::Instance();
    // `at` throws for an index beyond the list; the callers here pass 0 and 1.
    sounds.PlaySound(sounds.dragon_impact.at(index));
}

void BulletNormalDragonTower::Describe(Type<BulletNormalDragonTower>& t) {
    t.Base<DragonShot>();
    t.Field("vfxBullets", &BulletNormalDragonTower::vfxBullets);
    t.Field("impactEffects", &BulletNormalDragonTower::impactEffects);
}

BulletNormalDragonTower::BulletNormalDragonTower() {
    SetHit(ShotHits::AllAtEnd, HitWay::GetAttacked, DamageType::MAGIC, AttackType::RANGED);
    meetsTargetsSide = true;
}

void BulletNormalDragonTower::Init(int dragonId, float amount, float timeFly, BaseUnit* from, BaseUnit* to) {
    // Dragons 0, 1 and 2 share look 0, dragon 3 gets 1 and dragon 5 gets 3. The list of impact
    // effects therefore needs an entry up to the highest id less 2.
    const int look = std::max(dragonId - 2, 0);
    impactEffect = impactEffects.at(static_cast<size_t>(look));
    ShowSkin(vfxBullets, look);
    Launch({.damage = amount, .shooter = from, .target = to, .time = timeFly});
    // It bursts at his chest and hurts on the ground below, where a giant's circle lies too.
    const Vec2 down = to ? -to->effectOffset : Vec2{};
    // The circle's offset turns with the shot, so the shot's rotation is undone to keep it
    // pointing straight down in the world. It follows Launch so that it uses the rotation the shot
    // has by then.
    Get<CircleArea>()->offset = Matrix::Make({}, -Object().Rotation(), {1, 1}).Apply(down);
}

void BulletNormalDragonTower::MakeImpact(Vec2 place) {
    ShowEffect(impactEffect, place);
    PlayImpactSound(0);
}

// ---- the fire dragon's ball ----

void MarkingFireball::Init(float amount, float, BaseUnit* from, Vec2 point, float timeEffect,
                           float durationBurn, float hpConvertAtk, float intervalBurn, int maxStack) {
    // Kept in fields because Wound needs them only when the ball lands.
    _timeEffect = timeEffect;
    _durationBurn = durationBurn;
    _hpConvertAtk = hpConvertAtk;
    _intervalBurn = intervalBurn;
    _maxStack = maxStack;
    Launch({.damage = amount, .shooter = from, .point = point});
}

void MarkingFireball::Wound(BaseUnit* unit) {
    constexpr int kMark = EffectIdConstants::FIRE_DRAGON_MARK_EFFECT;
    // A unit already marked gets a further mark with just the shooter and the mark's time; the
    // burn values and the stack limit are passed only when the effect is first laid.
    if (auto* known = dynamic_cast<FireDragonMarkEffect*>(unit->GetEffect(kMark)))
        known->Mark(shooter.Get(), _timeEffect);
    else
        Lay<FireDragonMarkEffect>(kMark, unit, [&](FireDragonMarkEffect& mark) {
            mark.SetData(unit, shooter.Get(), _hpConvertAtk, _durationBurn, _intervalBurn, _timeEffect,
                         _maxStack);
        });
    Strike(unit, damage);
}

void MarkingFireball::MakeImpact(Vec2 place) {
    ShowEffect(impactEffect, place);
    PlayImpactSound(1);
}

// ---- the stream ----

void DragonFire::Describe(Type<DragonFire>& t) {
    t.Base<ZoneBullet>();
    t.Field("fireStreamTransform", &DragonFire::fireStreamTransform);
}

DragonFire::DragonFire() {
    SetHit(ShotHits::AllOnPulse, HitWay::GetAttacked, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME);
}

void DragonFire::Init(float amount, Vec2 start, Vec2 des) {
    // The shot lies at `des`, so the picture is turned from there back towards the mouth.
    fireStreamTransform->SetRotation(DegreesOf(start - des));
    // The picture is two units long, so a distance of 6 needs a scale of 3.
    fireStreamTransform->SetScale({Distance(start, des) / 2, 1});
    // Damage per second becomes damage per pulse: 40 with a pulse of 0.25 s gives 10 each time.
    // The shooter is passed back in because Launch overwrites the field, so it has to be set
    // before Init.
    Launch({.damage = amount * area->pulse, .shooter = shooter.Get(), .point = des});
}

void DragonFire::Stop() {
    // Closed first, so that nobody is burnt during the second in which the stopping animation
    // plays.
    area->Close();
    myAnim->SetTrigger(Anim::EFFECT_STOP);
    ReturnBullet(1);
}
