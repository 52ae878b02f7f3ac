#include "battle/towers/archer_tower.h"

#include "battle/bullets/base_bullet.h"
#include "battle/effects/affect_stat_effect.h"
#include "data/formulas/stats_utils.h"
#include "data/records/upgrades.h"
#include "engine/animation/puppet.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(ArcherTower);
REGISTER_COMPONENT(Archer);

void ArcherTower::Describe(Type<ArcherTower>& t) {
    t.Base<ShootingTower>();
    t.Field("myArchers", &ArcherTower::myArchers);
}

void ArcherTower::InitTower(TowerPointController* point) {
    increase_attack_speed_percent = 0;
    ShootingTower::InitTower(point);
    currentArcher = 0;
    for (const Ref<Archer>& archer : myArchers) archer->Init();
}

Archer* ArcherTower::CurrentArcher() const {
    return myArchers.empty() ? nullptr : myArchers[static_cast<size_t>(currentArcher)].Get();
}
Vec2 ArcherTower::ShootPoint() const {
    const Archer* archer = CurrentArcher();
    return archer ? archer->ShootPoint() : Position();
}

float ArcherTower::AttackDelay() const {
    const Archer* archer = CurrentArcher();
    return archer ? std::max(archer->GetAttackDuration(), attackSpeed) : attackSpeed;
}

void ArcherTower::BeginAttack(BaseUnit* enemy) {
    if (Archer* archer = CurrentArcher()) archer->BeginAttack(enemy, AttackDelay());
    currentArcher = currentArcher == 0 && myArchers.size() > 1 ? 1 : 0;
}

void ArcherTower::InitPurple5(const UpgradeStarPurpleData& data, int upgraded, int itemLevel) {
    increase_attack_speed_time = data.GetKillIncreaseAttackSpeedTime(upgraded, itemLevel);
    increase_attack_speed_percent = data.GetKillIncreaseAttackSpeedPercent(upgraded, itemLevel);
}

void ArcherTower::HandleOnKill(const Hit& hit) {
    ShootingTower::HandleOnKill(hit);
    if (increase_attack_speed_percent <= 0) return;
    const float faster = StatsUtils::GetAttackSpeedIncrease(increase_attack_speed_percent, attackSpeed);
    AffectStatEffect::Start(faster, false, nullptr, this, EFFECT_TYPE::ATTACK_SPEED, StatType::ATTACK_SPEED,
                            true, increase_attack_speed_time);
}

void Archer::Describe(Type<Archer>& t) {
    t.Base<TowerCrew>();
    t.Field("myArrow", &Archer::myArrow);
}

float Archer::GetAttackDuration() const { return myAnimSkeleton->Duration("attack_range"); }

void Archer::BeginAttack(BaseUnit* enemy, float seconds) {
    SoundManager::Instance().PlayArcherCast();
    TowerCrew::BeginAttack(enemy, seconds);
}

void Archer::Attack() {
    BaseUnit* enemy = target.Get();
    if (!enemy) return;
    if (myTower->CheckCanSkillAttack()) return myTower->HandleOnStartSkillAttack();
    if (myArrow) Shoot(myArrow->id, enemy, GetRandomDamage(), FLY_TIME, {}, 2);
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
