/*
 * Splits the work between a tower, which picks the target and the moment, and its mage, who plays
 * the motion and launches the bullet when the animation event arrives. The tower can also answer a
 * hit on a weakened enemy with extra magic damage, which grows with a count kept in magicPoints.
 */
#include "battle/towers/mage_tower.h"

#include "battle/bullets/base_bullet.h"
#include "data/formulas/random_utils.h"
#include "data/records/upgrades.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(MageTower);
REGISTER_COMPONENT(Mage);

void MageTower::Describe(Type<MageTower>& t) {
    t.Base<ShootingTower>();
    t.Field("myMage", &MageTower::myMage);
}

void MageTower::LoadStats(const BaseUnitData* data) {
    ShootingTower::LoadStats(data);
    if (const auto* row = dynamic_cast<const BaseTowerData*>(data)) cost = sellValue = row->cost;
}

void MageTower::InitData() {
    ShootingTower::InitData();
    const BaseTowerData* row = Row();
    if (!row) return;
    maxRallyRange = row->rallyRange;
    maxRallyRange2 = row->rallyRange2;
}

void MageTower::InitTower(TowerPointController* point) {
    magicPoints = 0;
    ratePercent = 0;
    ShootingTower::InitTower(point);
    // Comes last, because the mage copies attack time, range and damage figures from the tower,
    // which must be set up by then.
    myMage->Init();
}

Vec2 MageTower::ShootPoint() const { return myMage->ShootPoint(); }

const ShooterMotions& MageTower::Motions() const { return myMage->motions; }

void MageTower::BeginAttack() {
    SoundManager::Instance().PlayMageCast();
    // The mage keeps this enemy as his own target, so the shot does not change over if the tower
    // picks another meanwhile.
    myMage->AimAtEnemy(&*target);
    myMage->motions.Attack(attackTime);
}

void MageTower::ApplyLastPurpleUpgrade(const UpgradeStarPurpleData& data, int upgraded, int itemLevel) {
    healthPercent = data.GetHealthPercent(upgraded, itemLevel);
    magicDamage = data.GetMagicDamage(upgraded, itemLevel);
    magicDamagePerPoint = data.GetMagicDamagePoint(upgraded, itemLevel);
    ratePercent = data.GetRatePercent(upgraded, itemLevel);
}

void MageTower::HandleOnDealDamage(const Hit& hit) {
    BaseUnit* enemy = hit.target;
    // The extra hit below is itself DAMAGE_BONUS, so it cannot set off another one.
    if (ratePercent <= 0 || !enemy || enemy->HealthPercent() >= healthPercent ||
        !RandomUtils::RollChance(ratePercent, battleDice) || enemy->IsDead() ||
        hit.attackType == AttackType::DAMAGE_OVER_TIME || hit.attackType == AttackType::DAMAGE_BONUS)
        return;
    ++magicPoints;
    // The count includes this hit and is not kept per enemy: with 20 and 5 per point, the first
    // deals 25 and the third 35.
    const float damage = magicDamage + magicDamagePerPoint * static_cast<float>(magicPoints);
    EventAttack({damage, DamageType::MAGIC, AttackType::DAMAGE_BONUS, this, enemy});
}

void Mage::Describe(Type<Mage>& t) {
    t.Base<TowerCrew>();
    t.Field("myMagicBall", &Mage::myMagicBall).Required();
    t.Field("firePointAside", &Mage::firePointAside);
    t.Field("firePointUpwards", &Mage::firePointUpwards);
}

void Mage::Attack() {
    BaseUnit* enemy = target.Get();
    if (!enemy) return;
    const float damage = std::max(RollRangedDamage(), 0.0f);
    LaunchBullet(myMagicBall->id, {.damage = damage, .shooter = this, .from = ShootPoint(), .target = enemy});
}
