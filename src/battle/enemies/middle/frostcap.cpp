/*
 * Gives four enemies their skills, three of them with damage taken as a part of the enemy's own
 * through PartOf. Three act at once or through what they launch when the cast hits. The hunter's
 * is held back by SetReady until enough of his ranged attacks have been counted.
 */
#include "battle/enemies/middle/frostcap.h"

#include "battle/bullets/enemy_shells.h"
#include "battle/effects/skill_kit.h"

REGISTER_COMPONENT(FrostReaverSkill0);
REGISTER_COMPONENT(LongbowHunterSkill0);
REGISTER_COMPONENT(IceShieldBearerSkill0);
REGISTER_COMPONENT(AuroraMageSkill0);

void FrostReaverSkill0::OnHit() {
    BaseUnit* victim = enemy->target.Get();
    if (!victim || victim->IsDead()) return;
    Strike(victim, PartOf(enemy->maxDamage), DamageType::PHYSICAL, AttackType::MELEE);
    SkillKit::Silence(victim, silenceTime);
}

void LongbowHunterSkill0::ReadRow(const SkillData& dataSkill) {
    ScaledSkill::ReadRow(dataSkill);
    // Taken off before it is added, so that reading a row again does not make each hit count
    // twice.
    enemy->OnAttack -= {this, &LongbowHunterSkill0::HandleStackSkill};
    enemy->OnAttack += {this, &LongbowHunterSkill0::HandleStackSkill};
    _currentStack = 1;
    SetReady(false);
}

void LongbowHunterSkill0::HandleStackSkill(const Hit& hit) {
    // With hitsToShot at 4, the first shot is ready after three ranged hits, as the count starts
    // at 1, and later ones take four.
    if (hit.attackType != AttackType::RANGED || ++_currentStack < hitsToShot) return;
    _currentStack = 0;
    SetReady(true);
}

void LongbowHunterSkill0::PlaySkill() {
    ScaledSkill::PlaySkill();
    SetReady(false);
}

void LongbowHunterSkill0::OnHit() {
    if (!enemy->target) return;
    LaunchBullet(BulletIdConstants::BULLET_SKILL_ENEMY_19,
                 {.damage = enemy->RollRangedDamage(),
                  .damageType = DamageType::PHYSICAL,
                  .shooter = enemy.Get(),
                  .from = FirePoint(),
                  .target = enemy->target.Get(),
                  .time = 0.5f,
                  .onFinish = {this, &LongbowHunterSkill0::HandleFlyFinish}});
}

void LongbowHunterSkill0::HandleFlyFinish(BaseUnit* unit) {
    if (!unit || unit->IsDead()) return;
    // DAMAGE_BONUS and not RANGED, so HandleStackSkill would not count this wound towards the next
    // shot.
    enemy->EventAttack(
        {PartOf(enemy->maxRangedDamage), DamageType::MAGIC, AttackType::DAMAGE_BONUS, enemy.Get(), unit});
}

void IceShieldBearerSkill0::OnHit() {
    Lay(EffectIdConstants::ENEMY_20_SHIELD, enemy.Get(), shieldTime);
    SkillKit::Protect(enemy.Get(), protection, shieldTime, DamageType::PHYSICAL);
}

void AuroraMageSkill0::OnHit() {
    BaseUnit* victim = enemy->target.Get();
    if (!victim) return;
    if (auto* ball = PutBullet<AuroraBall>(BulletIdConstants::BULLET_SKILL_ENEMY_21, victim->Position()))
        ball->Init(PartOf(enemy->maxRangedDamage), 0.5f, enemy.Get(), victim);
}
