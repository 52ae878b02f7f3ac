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
    magic_point_number = 0;
    rate_percent = 0;
    ShootingTower::InitTower(point);
    myMage->Init();
}

Vec2 MageTower::ShootPoint() const { return myMage->ShootPoint(); }

const ShooterMotions& MageTower::Motions() const { return myMage->motions; }

void MageTower::BeginAttack() {
    SoundManager::Instance().PlayMageCast();
    myMage->AimAtEnemy(&*target);
    myMage->motions.Attack(attackTime);
}

void MageTower::InitPurple5(const UpgradeStarPurpleData& data, int upgraded, int itemLevel) {
    health_percent = data.GetHealthPercent(upgraded, itemLevel);
    magic_damage = data.GetMagicDamage(upgraded, itemLevel);
    magic_damage_point = data.GetMagicDamagePoint(upgraded, itemLevel);
    rate_percent = data.GetRatePercent(upgraded, itemLevel);
}

void MageTower::HandleOnDealDamage(const Hit& hit) {
    BaseUnit* enemy = hit.target;
    if (rate_percent <= 0 || !enemy || enemy->HealthPercent() >= health_percent ||
        !RandomUtils::GetBool(rate_percent, battleDice) || enemy->IsDead() ||
        hit.attackType == AttackType::DAMAGE_OVER_TIME || hit.attackType == AttackType::DAMAGE_BONUS)
        return;
    ++magic_point_number;
    const float damage = magic_damage + magic_damage_point * static_cast<float>(magic_point_number);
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
    const float damage = std::max(GetRandomRangedDamage(), 0.0f);
    LaunchBullet(myMagicBall->id, {.damage = damage, .shooter = this, .from = ShootPoint(), .target = enemy});
}
