/*
 * Four skills, cast by their enemy at its current target or, for the shield, on itself. OnHit does
 * the work of the cast. The skill of Enemy19 becomes ready by counting ranged hits, and its bonus
 * damage lands when the bullet has finished its flight.
 */
#include "battle/enemies/kinds/frost.h"

#include "battle/bullets/enemy_shells.h"
#include "battle/effects/skill_kit.h"

REGISTER_COMPONENT(Enemy18Skill0);
REGISTER_COMPONENT(Enemy19Skill0);
REGISTER_COMPONENT(Enemy20Skill0);
REGISTER_COMPONENT(Enemy21Skill0);

void Enemy18Skill0::OnHit() {
    BaseUnit* victim = enemy->target.Get();
    if (!victim || victim->IsDead()) return;
    Strike(victim, PartOf(enemy->maxDamage), DamageType::PHYSICS, AttackType::MELEE);
    SkillKit::Silence(victim, silenceTime);
}

void Enemy19Skill0::ReadRow(const SkillData& dataSkill) {
    ScaledSkill::ReadRow(dataSkill);
    // Taken off first, so a second ReadRow does not make hits count twice.
    enemy->OnAttack -= {this, &Enemy19Skill0::HandleStackSkill};
    enemy->OnAttack += {this, &Enemy19Skill0::HandleStackSkill};
    _currentStack = 1;
    SetReady(false);
}

// The count begins at 1 after ReadRow but at 0 after a full round, so the first shot is earned
// sooner: with hitsToShot 4 it takes three ranged hits, later four.
void Enemy19Skill0::HandleStackSkill(const Hit& hit) {
    if (hit.attackType != AttackType::RANGED || ++_currentStack < hitsToShot) return;
    _currentStack = 0;
    SetReady(true);
}

void Enemy19Skill0::PlaySkill() {
    ScaledSkill::PlaySkill();
    SetReady(false);
}

void Enemy19Skill0::OnHit() {
    if (!enemy->target) return;
    LaunchBullet(BulletIdConstants::BULLET_SKILL_ENEMY_19,
                 {.damage = enemy->GetRandomRangedDamage(),
                  .damageType = DamageType::PHYSICS,
                  .shooter = enemy.Get(),
                  .from = FirePoint(),
                  .target = enemy->target.Get(),
                  .time = 0.5f,
                  .onFinish = {this, &Enemy19Skill0::HandleFlyFinish}});
}

void Enemy19Skill0::HandleFlyFinish(BaseUnit* unit) {
    if (!unit || unit->IsDead()) return;
    // DAMAGE_BONUS is not RANGED, so this hit does not add to the count in HandleStackSkill.
    enemy->EventAttack(
        {PartOf(enemy->maxRangedDamage), DamageType::MAGIC, AttackType::DAMAGE_BONUS, enemy.Get(), unit});
}

void Enemy20Skill0::OnHit() {
    Lay(EffectIdConstants::ENEMY_20_SHIELD, enemy.Get(), shieldTime);
    SkillKit::Protect(enemy.Get(), softening, shieldTime, DamageType::PHYSICS);
}

void Enemy21Skill0::OnHit() {
    BaseUnit* victim = enemy->target.Get();
    if (!victim) return;
    if (auto* ball = PutBullet<AuroraBall>(BulletIdConstants::BULLET_SKILL_ENEMY_21, victim->Position()))
        ball->Init(PartOf(enemy->maxRangedDamage), 0.5f, enemy.Get(), victim);
}
