/*
 * Alters units for a while or heals them. The burst keeps its bonuses until its zone touches
 * somebody, and then lays an effect that carries them. The armour spell is a routine that takes,
 * waits and gives back the same amounts. The orb counts its way in steps along a curve and heals
 * its shooter on arrival.
 */
#include "battle/bullets/stat_bullets.h"

#include "battle/effects/signature/stat_buffs.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(BuffDamage);
REGISTER_COMPONENT(ArmorBreakSpell);
REGISTER_COMPONENT(RangedLifeSteal);

void BuffDamage::Init(float radius, float damagePart, float speedPart, float time) {
    damagePercent = damagePart;
    speedPercent = speedPart;
    buffTime = time;
    Launch({.point = Position(), .radius = radius});
}

void BuffDamage::Wound(BaseUnit* unit) {
    Lay<BerserkEffect>(EffectIdConstants::BUFF_DAMAGE, unit, [&](BerserkEffect& rage) {
        rage.Init(unit, damagePercent, speedPercent, 0, buffTime);
    });
}

// ---- armour and resistance ----

void ArmorBreakSpell::SetData(float armor, float resistance, const std::vector<LifeRef<BaseEnemy>>& enemies,
                              float time, float timeDelay) {
    armorReduce = armor;
    resistanceReduce = resistance;
    // The list is copied, so the caller may change his own while the spell runs.
    victims = enemies;
    Start(IEInit(timeDelay, time));
}

// With a delay of 1 and a time of 5, the values fall at 1 second and rise again at 6. The amounts
// must stay the same in between, or the units would not get back what they lost.
Routine ArmorBreakSpell::IEInit(float timeDelay, float time) {
    co_await Seconds(timeDelay);
    ApplyToAll(true);
    co_await Seconds(time);
    ApplyToAll(false);
    ReturnBullet();
}

void ArmorBreakSpell::ApplyToAll(bool isReduce) {
    Apply(armorReduce, resistanceReduce, target.Get(), isReduce);
    // A unit that is both the target and in the list loses twice and gets back twice.
    for (const auto& enemy : victims) Apply(armorReduce, resistanceReduce, enemy.Get(), isReduce);
}

void ArmorBreakSpell::Apply(float armor, float resistance, BaseUnit* unit, bool isReduce) {
    if (!unit || unit->IsDead()) return;
    // There is no floor at zero: armour of 2 less 5 is -3, and adding 5 gives the 2 back. A floor
    // would leave the unit with 5.
    unit->armor += isReduce ? -armor : armor;
    unit->resistance += isReduce ? -resistance : resistance;
}

// ---- the orb ----

void RangedLifeSteal::Describe(Type<RangedLifeSteal>& t) {
    t.Base<MovingBullet>();
    t.Field("curveMagnitude", &RangedLifeSteal::curveMagnitude);
}

void RangedLifeSteal::Init(float amount, int bow, BaseUnit* from, Vec2 end) {
    side = bow;
    SetVisible(true);
    Launch({.damage = amount, .shooter = from, .point = end});
}

void RangedLifeSteal::SetVisible(bool isVisible) {
    if (myRender) myRender->SetEnabled(isVisible);
}

void RangedLifeSteal::Aim(const Shot& shot) {
    constexpr float timeFly = 0.5f;
    des = AimPoint(shot, 0);
    const Vec2 way = des - Position();
    // The control point lies beside the middle: for a way of (4, 0), a side of 1 and a
    // curveMagnitude of 0.5 it is (2, 2) from the start.
    tempPoint = Position() + way * 0.5f + Vec2{-way.y, way.x} * (static_cast<float>(side) * curveMagnitude);
    numOfStep = static_cast<int>(timeFly / static_cast<float>(World::kStep)) + 1;
    count = 0;
}

// The curve begins anew at each step, from where the orb is.
bool RangedLifeSteal::Advance(float) {
    const float part = static_cast<float>(count) / static_cast<float>(numOfStep);
    Object().SetWorldPosition(Bezier::GetPoint(Position(), tempPoint, des, part));
    return count++ == numOfStep;
}

void RangedLifeSteal::OnFinishMoving() {
    BaseUnit* thief = shooter.Get();
    if (!thief) return;
    // Negative damage heals: an orb of 20 sends -20. When the shooter is gone nothing happens.
    thief->EventGetAttacked({-damage, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, nullptr, thief});
    if (side <= 0) return;
    if (const auto burst = SkillKit::Show(impactEffect, Position())) burst->Mirror(thief->IsFacingRight());
}
