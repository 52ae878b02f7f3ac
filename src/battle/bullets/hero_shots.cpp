/*
 * Gives the hero shots their look and their own way of wounding, while the flight itself stays in
 * the base classes. The Init methods store the ratios first and launch last, so that the values
 * are ready for the first unit met. The charged shot also remembers whether it has met its target,
 * because that meeting takes the place of the landing.
 */
#include "battle/bullets/hero_shots.h"

#include "battle/effects/signature/hero_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/heroes/base_hero.h"

REGISTER_COMPONENT(ArrelyDagger);
REGISTER_COMPONENT(ArrelyBullet);
REGISTER_COMPONENT(ArrelyActiveBullet);
REGISTER_COMPONENT(ArrelyPassiveBullet);
REGISTER_COMPONENT(AzarishChargedShot);

void ArrelyDagger::Describe(Type<ArrelyDagger>& t) {
    t.Base<Component>();
    t.Field("effects", &ArrelyDagger::effects);
    t.Field("myEffect", &ArrelyDagger::myEffect);
}

void ArrelyDagger::Dress(const BaseUnit* shooter, Vec2 way) {
    if (const auto* hero = dynamic_cast<const BaseHero*>(shooter)) _skinId = hero->SkinId();
    ShowSkin(effects, _skinId);
    for (const Ref<SceneObject>& look : effects) look->SetRotation(DegreesOf(way));
}

void ArrelyDagger::ShowImpact(Vec2 place) const {
    if (auto* impact = EffectSpawner::Instance()->TakeEffect<ArrelyImpact>(myEffect))
        impact->WearSkin(_skinId), impact->Init(place);
}

void ArrelyActiveBullet::Init(const Shot& shot, float ratioBonus) {
    _ratioBonus = ratioBonus;
    Launch(shot);
}

void ArrelyPassiveBullet::Init(const Shot& shot, float ratioAtkConvert, float ratioSlow, float timeSlow) {
    _ratioAtk = ratioAtkConvert;
    _ratioSlow = ratioSlow;
    _timeSlow = timeSlow;
    Launch(shot);
}

void ArrelyPassiveBullet::Wound(BaseUnit* unit) {
    SkillKit::Slow(unit, _ratioSlow * 100, _timeSlow);
    // With damage 40, a ratio of 0.1, and a unit whose strongest attacks are 80 and 120, the stab
    // is 40 + 12 = 52.
    Stab(unit, damage + _ratioAtk * std::max(unit->maxDamage, unit->maxRangedDamage));
}

AzarishChargedShot::AzarishChargedShot() {
    SetHit(ShotHits::AllOnTouch, HitWay::Attack, DamageType::DIRECT, AttackType::AOE);
    // In a flight of 0.8 seconds it can touch from 0.4 seconds on.
    opensAt = 0.5f;
    meetsTargetsSide = true;
}

void AzarishChargedShot::Launch(const Shot& shot) {
    // The object is used again from its pool, so the mark of the last flight has to go before the
    // new one starts.
    hasMetTarget = false;
    ArcBullet::Launch(shot);
}

void AzarishChargedShot::OnMeet(BaseUnit* unit) {
    // The mark is set only when the unit is the target, since the right side is not evaluated for
    // others; a second meeting with the target gives false.
    const bool isTarget = target == unit && !std::exchange(hasMetTarget, true);
    if (isTarget) MakeImpact(unit->EffectPoint()), Finish(unit);
    ArcBullet::OnMeet(unit);
    if (isTarget) ReturnBullet(stay);
}

void AzarishChargedShot::ArriveAndHit() {
    // After the target was met, impact and report are done and the return is under way, so the end
    // of the arc adds nothing.
    if (!hasMetTarget) ArcBullet::ArriveAndHit();
}
