/*
 * Throws area damage at one enemy, as a flying rock or as an impact set down on the spot, and
 * sometimes adds a meteor. BeginAttack keeps the victim in shotTarget and starts the motion;
 * Attack follows when the animation event comes, or straight away if strikesAtOnce is set. The
 * meteor falls later still, from a timer, so it works from a stored position and not from the
 * victim.
 */
#include "battle/towers/golem_tower.h"

#include "battle/bullets/guardian_impacts.h"
#include "battle/bullets/tower_shots.h"
#include "data/formulas/random_utils.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "data/records/upgrades.h"
#include "engine/animation/puppet.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(GolemTower);

void GolemTower::Describe(Type<GolemTower>& t) {
    t.Base<ShootingTower>();
    t.Field("damageRange", &GolemTower::damageRange).Runtime();
    t.Field("firePoint", &GolemTower::firePoint);
    t.Field("castSound", &GolemTower::castSound);
    t.Field("impactEffect", &GolemTower::impactEffect);
    t.Field("strikesAtOnce", &GolemTower::strikesAtOnce);
}

void GolemTower::RegisterAnimationEvents() {
    motions.Connect(*this, *this, {this, &GolemTower::HandleAnimation});
}

void GolemTower::LoadStats(const BaseUnitData* data) {
    ShootingTower::LoadStats(data);
    const BaseTowerData* row = Row();
    if (!row) return;
    cost = row->cost;
    // The greater of the two counts: cost 100 with sellCost 60 gives a sellValue of 100.
    sellValue = std::max(row->sellCost, row->cost);
}

void GolemTower::InitData() {
    ShootingTower::InitData();
    if (const auto* row = BaseData::Instance().GetTableRow<TableKind::Golem>(RowOfType()))
        damageRange = row->explodeRange;
}

void GolemTower::InitTower(TowerPointController* point) {
    // Cleared before the base class runs, so that whatever it applies during its own InitTower is
    // not wiped again. With the rate at 0 RollMeteor does nothing, whatever the other meteor
    // numbers still hold.
    shotTarget = nullptr;
    facesUp = false;
    meteorRatePercent = 0;
    ShootingTower::InitTower(point);
}

void GolemTower::BeginAttack() {
    // target may change while the motion runs; the throw still goes to the enemy it was aimed at.
    shotTarget = target;
    motions.Aim(*target);
    motions.Attack(attackTime);
    SoundManager& sounds = SoundManager::Instance();
    if (castSound == GolemVoice::ABYSSAL)
        sounds.PlayGolemAbyssalCast();
    else if (castSound == GolemVoice::CELESTIAL)
        sounds.PlayGolemCelestialCast();
    else
        sounds.PlayGolemCast();
    if (strikesAtOnce) Attack();
}

void GolemTower::HandleAnimation() {
    // With strikesAtOnce the hit was already made in BeginAttack, so the event must not deal it a
    // second time.
    if (canAttack && !strikesAtOnce) Attack();
}

void GolemTower::Attack() {
    if (!shotTarget) return;
    SpawnBullet(std::max(RollRangedDamage(), 0.0f));
    RollMeteor();
}

void GolemTower::SpawnBullet(float damage) {
    if (impactEffect > 0) {
        auto* impact = EffectSpawner::Instance()->TakeEffect<GuardianImpact>(impactEffect);
        if (!impact) return;
        impact->SetPosition(shotTarget->Position());
        impact->area->SetRadius(damageRange);
        return impact->InitImpactNormal(damage, this);
    }
    auto* rock = BulletSpawner::Instance()->TakeBullet<RockGolem>(
        level < 2 ? BulletIdConstants::GOLEM_BULLET : BulletIdConstants::GOLEM_BULLET_LV_3);
    if (rock) rock->Init(damage, damageRange, this, &*shotTarget);
}

void GolemTower::RollMeteor() {
    if (!shotTarget || meteorRatePercent <= 0 || !RandomUtils::RollChance(meteorRatePercent, battleDice))
        return;
    // The victim may have moved or be gone 0.2 seconds from now, so the place is taken here.
    posMeteor = shotTarget->Position();
    TimerService::Instance().Invoke(this, &GolemTower::SpawnMeteor, 0.2f);
}

void GolemTower::SpawnMeteor() {
    auto* meteor =
        BulletSpawner::Instance()->TakeBullet<Meteor>(BulletIdConstants::GOLEM_UPGRADE_PURPLE_METEOR);
    if (meteor)
        meteor->Init(posMeteor, {0, 10}, meteorDamage, meteorResistancePercent, meteorRange,
                     LayerConstants::ENEMY_ONLY);
}

void GolemTower::ApplyLastPurpleUpgrade(const UpgradeStarPurpleData& data, int upgraded, int itemLevel) {
    meteorRatePercent = data.GetMeteorRatePercent(upgraded, itemLevel);
    meteorDamage = data.GetMeteorDamage(upgraded, itemLevel);
    meteorResistancePercent = data.GetMeteorResistancePercent(upgraded, itemLevel);
    meteorRange = data.GetMeteorRange(upgraded, itemLevel);
}

void GolemTower::TurnTowards(float positionX) {
    SceneObject& golem = myAnimSkeleton->Object();
    // The scale may already be negative from an earlier turn. Taking its size first means -1.5
    // becomes 1.5 again before the new sign is chosen.
    const float width = std::abs(golem.Scale().x);
    golem.SetScale({positionX < Position().x ? -width : width, golem.Scale().y});
}
