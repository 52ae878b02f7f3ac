/*
 * Shares the attacks of a tower out among its archers. The tower picks the current one, hands him
 * its target and passes the turn on; he aims and starts his motion, and his Attack launches the
 * arrow. The shoot point, the motions and the delay that the tower reports are those of the archer
 * whose turn it is. A kill can raise the attack speed for a time, if the last purple upgrade has
 * set a percentage.
 */
#include "battle/towers/archer_tower.h"

#include "battle/bullets/base_bullet.h"
#include "battle/effects/skill_kit.h"
#include "data/formulas/stats_utils.h"
#include "data/records/upgrades.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(ArcherTower);
REGISTER_COMPONENT(Archer);

void ArcherTower::Describe(Type<ArcherTower>& t) {
    t.Base<ShootingTower>();
    t.Field("myArchers", &ArcherTower::myArchers);
}

void ArcherTower::InitTower(TowerPointController* point) {
    // Cleared before the base set-up, in which ApplyLastPurpleUpgrade may fill it in; cleared
    // afterwards, the upgrade would be lost. A tower from the pool also forgets its earlier value
    // here.
    attackSpeedIncreasePercent = 0;
    ShootingTower::InitTower(point);
    currentArcher = 0;
    for (const Ref<Archer>& archer : myArchers) archer->Init();
}

void ArcherTower::LoadStats(const BaseUnitData* data) {
    ShootingTower::LoadStats(data);
    const auto* row = dynamic_cast<const BaseTowerData*>(data);
    // A row of another class leaves the cost and the sale value as they were.
    if (!row) return;
    cost = row->GetTotalCost(row->id, UpgradeLevel(), PurpleLevel());
    sellValue = row->GetTotalSellCost(row->id, UpgradeLevel(), PurpleLevel());
}

// The index is checked by at(), which throws when the tower has no archers.
Archer* ArcherTower::CurrentArcher() const { return &*myArchers.at(static_cast<size_t>(currentArcher)); }
Vec2 ArcherTower::ShootPoint() const { return CurrentArcher()->ShootPoint(); }
const ShooterMotions& ArcherTower::Motions() const { return CurrentArcher()->motions; }
// With a motion of 0.6 and an attackTime of 0.5 the delay is 0.6.
float ArcherTower::AttackDelay() const { return AttackInterval(CurrentArcher()->GetAttackDuration()); }

Archer& ArcherTower::NextArcher() {
    Archer& archer = *CurrentArcher();
    // The archer is taken before the turn moves on. With two of them the order is 0, 1, 0, 1; a
    // single one stays at 0.
    currentArcher = currentArcher == 0 && myArchers.size() > 1 ? 1 : 0;
    return archer;
}
void ArcherTower::BeginAttack() { NextArcher().BeginAttack(&*target); }
// Unlike a plain attack, a skill may start without a target: null is passed on, and the archer
// then does not aim.
void ArcherTower::BeginAttackSkill(int index) { NextArcher().BeginAttackSkill(target.Get(), index); }

void ArcherTower::ApplyLastPurpleUpgrade(const UpgradeStarPurpleData& data, int upgraded, int itemLevel) {
    attackSpeedIncreaseTime = data.GetKillIncreaseAttackSpeedTime(upgraded, itemLevel);
    attackSpeedIncreasePercent = data.GetKillIncreaseAttackSpeedPercent(upgraded, itemLevel);
}

void ArcherTower::HandleOnKill(const Hit& hit) {
    ShootingTower::HandleOnKill(hit);
    if (attackSpeedIncreasePercent <= 0) return;
    const float faster = StatsUtils::GetAttackSpeedIncrease(attackSpeedIncreasePercent, attackTime);
    SkillKit::Raise(this, StatType::ATTACK_SPEED, faster, attackSpeedIncreaseTime);
}

void Archer::Describe(Type<Archer>& t) {
    t.Base<TowerCrew>();
    t.Field("myArrow", &Archer::myArrow).Required();
    t.Field("firePoint", &Archer::firePoint);
}

void Archer::PlayCastSound() const { SoundManager::Instance().PlayArcherCast(); }

void Archer::BeginAttack(BaseUnit* enemy) {
    PlayCastSound();
    AimAtEnemy(enemy);
    StartAttackRange();
}

void Archer::BeginAttackSkill(BaseUnit* enemy, int index) {
    PlayCastSound();
    if (enemy) AimAtEnemy(enemy);
    StartAttackSkill(index);
}

void Archer::Attack() {
    BaseUnit* enemy = target.Get();
    // The target can be lost between the start of the motion and the shot; then no arrow leaves.
    if (!enemy) return;
    // A waiting replacement takes the place of the arrow, so the two never leave in the same
    // attack.
    if (myTower->IsNextAttackReplaced()) return myTower->DoInsteadOfAttack();
    // No callback is given, and the 2 reaches the bullet as its stay.
    Shoot(myArrow->id, enemy, RollDamage(), FLY_TIME, {}, 2);
}

void Archer::Shoot(int arrowId, BaseUnit* enemy, float damage, float flyTime, Callback<BaseUnit*> onFlyFinish,
                   float delayPushTime) {
    LaunchBullet(arrowId, {.damage = damage,
                           .shooter = this,
                           .from = ShootPoint(),
                           .target = enemy,
                           .time = flyTime,
                           .stay = delayPushTime,
                           .onFinish = onFlyFinish});
}
