// What bosses and gods leave on the ground or call down on it.
#include "battle/bullets/enemy_hazards.h"
#include "battle/bullets/thunder.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_field.h"

namespace {

// The members are built in the order they are declared, so field has to come first: place reads
// field.spot, and the three units are put on the field through it.
struct HazardsTest : testing::Test {
    template <class T>
    T& Put(int id) {
        return *PutEffect<T>(id, place);
    }
    size_t Hits(const BaseUnit& unit, AttackType type = AttackType::AOE) {
        return field.BlowsOn(unit, type).size();
    }
    // Positions count from place and not from where the unit stands, so Move(one, 0, ...) brings
    // it back to its start. The run afterwards gives the hazard time to notice the change.
    void Move(BaseUnit& unit, float aside, float seconds) {
        unit.SetPosition(place + Vec2{aside, 0});
        field.Run(seconds);
    }
    EnemyField field;
    const Vec2 kAside{0, 5};  // where the blocker does not come
    const Vec2 place = field.spot + kAside;
    BaseEnemy& caster = field.Foe(kAside + Vec2{0, 0.2f});
    BaseUnit& one = field.Friend(kAside);
    BaseUnit& other = field.Friend(kAside + Vec2{0.3f, 0});
};

TEST_F(HazardsTest, TheWeakeningTakesOneShareOfThreeStatsForItsTime) {
    one.armor = one.maxArmor = 40, one.resistance = one.maxResistance = 20;
    one.minDamage = one.maxDamage = 10;
    Put<OathGuardSlam>(EffectIdConstants::EFFECT_ENEMY36_SKILL1)
        .InitEffect(place, 30, 2, 0.25f, DamageType::MAGIC, &caster, 0.5f);
    // The weakening still holds at 1.8 s and is gone at 2.2 s, on either side of the 2 given
    // above. A share of 0.25 turns 40, 20 and 10 into 30, 15 and 7.5.
    field.Run(1.8f);
    EXPECT_EQ(Hits(one, AttackType::MELEE), 1u);
    EXPECT_EQ(std::tuple(one.armor, one.resistance, one.maxDamage), std::tuple(30, 15, 7.5f));
    field.Run(0.4f);
    EXPECT_EQ(std::tuple(one.armor, one.resistance, one.maxDamage), std::tuple(40, 20, 10));
}

TEST_F(HazardsTest, LavaWaitsAndThenHitsAtEachEntry) {
    auto& lava = Put<FeastHostLava>(EffectIdConstants::LAVA_POOL);
    lava.SetEffect(&caster, 1, 3, 25, DamageType::MAGIC);
    lava.Init();
    field.Run(0.9f);
    EXPECT_EQ(Hits(one), 0u);
    field.Run(0.3f);
    // Leaving and coming back earns a second hit, while the other, who never left, stays at one.
    // At about 3.4 s the lava is spent, so the last return costs nothing.
    Move(one, 3, 0.1f), Move(one, 0, 0.1f);
    EXPECT_EQ(std::pair(Hits(one), Hits(other)), std::pair(size_t{2}, size_t{1}));
    Move(one, 3, 2), Move(one, 0, 0.1f);
    EXPECT_EQ(Hits(one), 2u);
}

TEST_F(HazardsTest, TheUnboundSpiderHasOnePoolWhichGoesWithHer) {
    auto& pool = Put<WeaverPoisonCloud>(EffectIdConstants::UNBOUND_SPIDER_POISON_POOL);
    pool.InitEffect(place + Vec2{4, 0}, &caster);
    field.Run(1);
    EXPECT_FALSE(one.HasEffect<PoisonEffect>());
    // Asking for the same id again must hand back the pool already lying there; the next
    // InitEffect then moves it under the unit.
    ASSERT_EQ(&Put<WeaverPoisonCloud>(pool.id), &pool);
    pool.InitEffect(place, &caster);
    field.Run(1.5f);
    EXPECT_EQ(one.maxHealth - one.health, 20);
    caster.ReturnEnemy();
    field.Run(0.1f);
    EXPECT_TRUE(pool.isInPool);
}

TEST_F(HazardsTest, TheSpidersPoolPoisonsWhoeverStaysInIt) {
    const float speed = one.moveSpeed, wait = one.attackTime;
    Put<WeaverPool>(EffectIdConstants::SPIDER_POISON_POOL)
        .InitEffect(&caster, {.damage = 5, .interval = 0.5f, .slowness = 0.25f, .time = 3});
    field.Run(0.3f);
    EXPECT_EQ(Hits(one, AttackType::MELEE), 0u);
    field.Run(0.8f);
    EXPECT_NEAR(one.moveSpeed, speed - 0.25f, 1e-4);
    // A slowness of 0.25 lengthens the wait by 2 - 1 / 1.25 = 1.2 but is taken from the speed as
    // it stands.
    EXPECT_NEAR(one.attackTime, wait * 1.2f, 1e-4);
    Move(one, 3, 5);
    // He left after 1.1 s and so felt the ticks at 0.5 and 1.0; the other stayed for all 3 / 0.5 =
    // 6.
    EXPECT_EQ(Hits(one, AttackType::MELEE), 2u);
    EXPECT_EQ(Hits(other, AttackType::MELEE), 6u);
}

TEST_F(HazardsTest, TheWolfsLightningLeapsOnceToSoManyButNotToHisTarget) {
    BaseUnit& third = field.Friend(kAside + Vec2{-1, 0});
    BaseUnit& fourth = field.Friend(kAside + Vec2{1.5f, 0});
    for (int most : {0, 2, 5}) {
        field.blows.clear();
        auto& chain = Put<WolfLightning>(EffectIdConstants::WOLF_CHAIN_THUNDER);
        chain.SetEffect(&caster, &one, {most, 12, 2, DamageType::MAGIC});
        chain.Init();
        field.Run(0.1f);
        // The other steps out and back in, which must not earn him a second blow.
        Move(other, 4, 0.1f), Move(other, 0.3f, 1);
        EXPECT_EQ(Hits(one), 0u);
        // Only three units besides the target can be struck, so 5 leaps still give 3 blows.
        EXPECT_EQ(Hits(other) + Hits(third) + Hits(fourth), static_cast<size_t>(std::min(most, 3)));
    }
}

TEST_F(HazardsTest, ThePriestsThunderStunsByItsChance) {
    // Chances of 0 and 1 leave nothing to luck.
    Put<PriestThunder>(EffectIdConstants::PRIEST_THUNDER).InitEffect(0, 1, &one);
    Put<PriestThunder>(EffectIdConstants::PRIEST_THUNDER).InitEffect(1, 1, &other);
    EXPECT_FALSE(one.isStunned);
    EXPECT_TRUE(other.isStunned);
}

TEST_F(HazardsTest, TheSunStrikesWhoIsThereAtTheEndAndItsSlowsAddUp) {
    const float speed = one.moveSpeed;
    Move(one, 4, 0);
    for (int i = 0; i < 2; ++i)
        Put<Sunbeam>(EffectIdConstants::SOL_GOD_STRIKE).InitEffect(&caster, {50, 1, 0.1f, 2});
    field.Run(0.5f);
    // They change places before the beams strike, and the other returns only afterwards. Two beams
    // at 0.1 each take 0.2 from the speed.
    Move(other, 4, 0), Move(one, 0, 0.7f);
    Move(other, 0, 0.3f);
    EXPECT_EQ(std::pair(Hits(one), Hits(other)), std::pair(size_t{2}, size_t{0}));
    EXPECT_NEAR(one.moveSpeed, speed - 0.2f, 1e-4);
    field.Run(2);
    EXPECT_NEAR(one.moveSpeed, speed, 1e-4);
}

}  // namespace
