/*
 * Casts single spells at enemies on a HeroField and checks when the blows land, how much they take
 * and when the spell is back in its pool. MakeSpell builds a bare spell object instead of using a
 * template, so the figures come from the test's own Init or SetData call. Times are chosen just
 * before and just after the moment in question, which makes the order of the Run calls part of
 * each check.
 */
#include "battle/bullets/spells.h"

#include "battle/bullets/timed_area.h"
#include "battle/heroes/hero_field.h"

namespace {
template <class T>
T& MakeSpell(HeroField& field, bool hasArea = false) {
    SceneObject& object = field.world.Create("spell");
    object.SetWorldPosition(field.spot);
    // The circle and the area go on before the spell, so they are already there when it is added.
    if (hasArea) object.Add<CircleArea>().radius = 0.1f, object.Add<TimedArea>();
    T& spell = object.Add<T>();
    spell.id = BulletSpawner::MAX_NUMBER_BULLET - 1;
    return spell;
}
}  // namespace

TEST(Spells, AZonePulsesEightTimesAndCountsEverybodyOnce) {
    HeroField field;
    BaseEnemy &inside = field.Foe({0.8f, 0}), &apart = field.Foe({1.8f, 0});
    auto& zone = MakeSpell<AarendelSkill0Bullet>(field);
    int counted = 0;
    zone.Init(80, 1, DamageType::DIRECT, 0.3f, 9, 1, field.spot, nullptr,
              {&zone, "count", [&](int count) { counted += count; }});
    zone.BeginPulses();
    field.Run(5.9f);
    EXPECT_EQ(field.BlowsOn(inside, AttackType::AOE).size(), 8u);
    // The 80 is the sum for the whole zone, 10 for each of the 8 pulses.
    EXPECT_NEAR(inside.maxHealth - inside.health, 80, 0.1f);
    EXPECT_EQ(apart.health, apart.maxHealth);
    // The reports are added up, so an enemy struck eight times still counts as one.
    EXPECT_EQ(counted, 1);
    EXPECT_FALSE(zone.isInPool);
    field.Run(0.2f);
    EXPECT_TRUE(zone.isInPool);
}

TEST(Spells, ASlashFliesBeyondItsAim) {
    for (const auto& [aim, way] : {std::pair{Vec2{0, 3}, 4.08f}, {Vec2{1, 0}, 3.4f}}) {
        HeroField field;
        BaseEnemy& enemy = field.Foe(aim);
        auto& slash = MakeSpell<BurningSlashBullet>(field, true);
        int met = 0;
        slash.SetData(10, DamageType::DIRECT, DirectionType::OTHER, 1, 2, false, field.spot + aim, field.spot,
                      0, nullptr, {&slash, "met", [&](BaseEnemy*) { ++met; }});
        field.Run(0.4f);
        // Both ways lead past the aim, 4.08 for an aim 3 away and 3.4 for one only 1 away. The
        // enemy on the aim is met in passing, and once.
        EXPECT_NEAR(Distance(slash.Position(), field.spot), way, 0.01f);
        EXPECT_EQ(enemy.maxHealth - enemy.health, 10);
        EXPECT_EQ(met, 1);
    }
}

TEST(Spells, ABoltHitsAtOnceAndABallWithinASecond) {
    HeroField field;
    BaseEnemy& enemy = field.Foe({20, 0});
    auto& bolt = MakeSpell<LightningBoltBullet>(field);
    bolt.Init(10, DamageType::DIRECT, nullptr, &enemy, field.spot, 0.5f);
    // No time has passed yet: the damage is dealt within Init.
    EXPECT_EQ(enemy.maxHealth - enemy.health, 10);
    MakeSpell<LightBall>(field).Init(5, 1, nullptr, &enemy, false);
    field.Run(0.95f);
    EXPECT_TRUE(bolt.isInPool);
    // This one blow is the bolt's; the ball is still on its way.
    EXPECT_EQ(field.BlowsOn(enemy, AttackType::RANGED).size(), 1u);
    field.Run(0.15f);
    // The bolt was DIRECT, so a last blow that is MAGIC must be the ball's.
    EXPECT_EQ(field.BlowsOn(enemy, AttackType::RANGED).back().damageType, DamageType::MAGIC);
}
