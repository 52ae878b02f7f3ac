/*
 * Launches the shells of two shooters when their cast hits, provided there is a target. One shell
 * carries its damage and burning with it. The other works by callbacks: its landing sends out five
 * more, and the last of these lays the slowing effect.
 */
#include "battle/enemies/middle/copper_sands.h"

#include "battle/bullets/enemy_hazards.h"
#include "battle/bullets/enemy_shells.h"
#include "data/formulas/random_utils.h"
#include "data/names/pool_ids.h"

REGISTER_COMPONENT(BombardierSkill0);
REGISTER_COMPONENT(SlingNomadSkill0);

void BombardierSkill0::Describe(Type<BombardierSkill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("myBulletSkill", &BombardierSkill0::myBulletSkill);
}

void BombardierSkill0::OnHit() {
    if (!enemy->target) return;
    if (auto* shell = PutBullet<BurningShell>(myBulletSkill, FirePoint()))
        shell->Init(damage, burnPart, burnTime, enemy.Get(), enemy->target.Get(), 0.3f);
}

void SlingNomadSkill0::OnHit() {
    if (!enemy->target) return;
    if (auto* shell = PutBullet<Pomegranate>(BulletIdConstants::ENEMY_15_BULLET_SKILL, FirePoint()))
        shell->Init(0.5f, enemy->target->EffectPoint(), {this, &SlingNomadSkill0::OnFlyFinish}, false);
}

void SlingNomadSkill0::OnFlyFinish(Vec2 point) {
    constexpr int kPips = 5;
    constexpr float kStray = 0.5f;
    // Kept apart from the enemy's own target, which may change before the last pip lands. Without
    // one, the pips scatter around the enemy himself.
    aimedAt = enemy->target;
    for (int i = 1; i <= kPips; ++i) {
        Vec2 aim = aimedAt ? aimedAt->Position() : enemy->Position();
        // For a target at x 3, a pip lands between 2.5 and 3.5.
        aim.x += RandomUtils::RangeFloat(-kStray, kStray, battleDice);
        aim.y += RandomUtils::RangeFloat(-kStray, kStray, battleDice);
        if (auto* pip = PutBullet<Pomegranate>(BulletIdConstants::ENEMY_15_BULLET_SKILL, point))
            pip->Init(0.25f, aim,
                      i == kPips ? Callback<Vec2>(this, &SlingNomadSkill0::ApplySlow) : Callback<Vec2>(),
                      true);
    }
}

// The landing point is ignored: the effect goes where the target stands by now.
void SlingNomadSkill0::ApplySlow(Vec2) {
    if (!aimedAt) return;
    auto* impact =
        EffectSpawner::Instance()->TakeEffect<PomegranatePips>(EffectIdConstants::ENEMY_15_SKILL_IMPACT);
    if (!impact) return;
    impact->SetData(slowTime, aimedAt->Position(), false, 0.5f);
    // A slow counts in per cent, as the table does.
    impact->InitImpactSkill0(enemy.Get(), slowPercent, damage, slowTime);
}
