/*
 * Sets up the special shots of towers: an Init turns its arguments into one Launch, and what must
 * wait for the landing is kept in fields. From there a shot goes one of three ways. It strikes
 * units itself, it puts down an effect that takes over the damage, or it only reports who is
 * there. Launch comes before the warning signs, because they are placed at the destination of the
 * flight that it sets up.
 */
#include "battle/bullets/tower_shots.h"

#include "battle/bullets/guardian_impacts.h"
#include "battle/effects/signature/tower_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/towers/mage_tower.h"
#include "data/formulas/random_utils.h"
#include "data/names/pool_ids.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(RockGolem);
REGISTER_COMPONENT(Meteor);
REGISTER_COMPONENT(CelestialGuardianStar);
REGISTER_COMPONENT(MysticSkill0Ball);
REGISTER_COMPONENT(ArcaneDruidSkill0Bullet);
REGISTER_COMPONENT(BlackwoodWardensBulletSkill0);

// ---- golems ----

void RockGolem::Init(float amount, float region, BaseUnit* from, BaseUnit* to) {
    Launch({.damage = amount, .shooter = from, .target = to, .radius = region});
}

void RockGolem::MakeImpact(Vec2) { SoundManager::Instance().PlayGolemImpact(); }

Meteor::Meteor() {
    SetHit(ShotHits::AllOnTouch, HitWay::GetAttacked, DamageType::MAGIC, AttackType::DAMAGE_OVER_TIME);
    areaTime = AreaTime::Landed;
    restTime = 0.5f;
}

void Meteor::Init(Vec2 des, Vec2 direction, float amount, float bonusPercent, float radius, int layer) {
    damageBonusResistancePercent = bonusPercent;
    // `direction` is an offset and its length counts: a point of (3, 1) and a direction of (0, 8)
    // start the fall at (3, 9).
    Launch({.damage = amount, .from = des + direction, .point = des, .radius = radius, .layer = layer});
}

void Meteor::Wound(BaseUnit* unit) {
    // Resistance adds to the damage here: 100 with a bonus of 2 against a resistance of 30 makes
    // 160. A negative bonus counts as 0, so it never lowers the hit.
    Strike(unit, damage + std::max(damageBonusResistancePercent, 0.0f) * unit->resistance);
}

void Meteor::MakeImpact(Vec2 place) {
    ShowEffect(impactEffect, place);
    SoundManager::Instance().PlayItemMeteor();
}

void CelestialGuardianStar::Init(float amount, float percentConvert, float seconds, ShootingTower* tower,
                                 BaseUnit* to, Action onKill) {
    ratioConvert = percentConvert;
    onFirstKill = std::move(onKill);
    Launch({.damage = amount, .shooter = tower, .from = tower->ShootPoint(), .target = to, .time = seconds});
    SkillKit::Show(EffectIdConstants::CELESTIAL_GUARDIAN_STAR_SIGN, flight.Destination());
}

void CelestialGuardianStar::MakeImpact(Vec2 place) {
    if (auto* explosion =
            PutEffect<CelestialGuardianSkill1Impact>(EffectIdConstants::GOLEM_BRANCH_1_Skill1_IMPACT, place))
        explosion->InitImpact(damage, ratioConvert, shooter.Get(), std::exchange(onFirstKill, {}));
}

// ---- mages ----

MysticSkill0Ball::MysticSkill0Ball() {
    SetHit(ShotHits::AllAtEnd, HitWay::Attack, DamageType::MAGIC, AttackType::AOE);
    aimsAtBody = false;
    opensAt = 1, opensEarly = 0.25f, landsEarly = 0.05f;
}

void MysticSkill0Ball::Init(float amount, float seconds, Mage* owner, BaseUnit* to) {
    Launch({.damage = amount, .shooter = owner, .from = owner->ShootPoint(), .target = to, .time = seconds});
    SkillKit::Show(EffectIdConstants::MYSTIC_WEIGHT_SIGN, flight.Destination());
}

void ArcaneDruidSkill0Bullet::Init(Vec2 destination, Report report) {
    _onExplodingCallback = std::move(report);
    Launch({.point = destination, .time = 1.0f});
    // The area has this short time to meet units; whoever has entered by then is reported. The
    // bullet's own time of 1 second runs on after it.
    TimerService::Instance().Invoke(this, &ArcaneDruidSkill0Bullet::Explode, 0.05f);
}

void ArcaneDruidSkill0Bullet::Explode() {
    area->Close();
    // The field is emptied before the callback runs, so a report that is set during the call is
    // not wiped out. The list is the area's own and changes with it: a listener who needs it later
    // must copy it.
    std::exchange(_onExplodingCallback, {})(area->Inside());
}

// ---- archers ----

void BlackwoodWardensBulletSkill0::InitBulletSkill(float durationImpact, float amount, float hpConvertPer,
                                                   float rootingDuration, float seconds, BaseUnit* from,
                                                   BaseUnit* to) {
    // These four wait in fields because Split() and HandleImpact() run later, when the arguments
    // are gone.
    _timeFly = seconds;
    _hpConvert = hpConvertPer;
    _rootingDuration = rootingDuration;
    _durationImpact = durationImpact;
    // The bolt flies to a point, not to the unit: the place where the target is expected after
    // `seconds`. One who changes his way meanwhile is not followed.
    Launch({.damage = amount,
            .shooter = from,
            .point = to->GetEffectPointFuturePosition(seconds),
            .time = seconds,
            .stay = 0.0f,
            .onLand = {this, &BlackwoodWardensBulletSkill0::HandleImpact}});
    SkillKit::Show(EffectIdConstants::BLACKWOOD_WARDEN_VOLLEY_SIGN, flight.Destination());
    // Half of the flight is left at the split, and the new bolts get just that time. With 0.8
    // seconds they part at 0.4, fly for 0.4 and come down together with the first.
    TimerService::Instance().Invoke(this, &BlackwoodWardensBulletSkill0::Split, seconds / 2);
}

void BlackwoodWardensBulletSkill0::Split() {
    for (int i = 0; i < 5; ++i) {
        const Vec2 aside{RandomUtils::RangeFloat(-1, 1, otherDice),
                         RandomUtils::RangeFloat(-1, 1, otherDice)};
        // Each bolt lands up to 1 away from the destination on either axis. The shot names no
        // damage, shooter or landing call, so the thorns grow once, from the first bolt.
        LaunchBullet(id, {.from = Position(), .point = flight.Destination() + aside, .time = _timeFly / 2});
    }
}

// The damage given to InitBulletSkill is dealt by the thorns. The shooter is looked up only now
// and may have gone during the flight.
void BlackwoodWardensBulletSkill0::HandleImpact(Vec2 place) {
    if (auto* thorns =
            PutEffect<ImpactSkill0BlackwoodWardens>(EffectIdConstants::BLACKWOOD_WARDEN_IMPACT_SKILL0, place))
        thorns->SetDataImpact(_durationImpact, shooter.Get(), damage, _rootingDuration, _hpConvert);
}
