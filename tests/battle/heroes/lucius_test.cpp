/*
 * Plays out one hero's four skills on a test field. The single test hands CheckHeroSkills a table
 * whose rows pair a skill's index with a scenario function and with phrases that name the skill's
 * parameters in braces. A scenario takes the field, the hero, the skill and its parameters from
 * the Learned it is given, so what it expects is worked out from the skill's own numbers. It
 * places foes just inside and just outside a reach, lets the field run, and then reads the
 * recorded blows and the units' stats.
 */
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"

namespace {

void FallingSpear(const Learned& lucius) {
    HeroField& field = lucius.field;
    BaseHero& hero = lucius.hero;
    // The aim lies half a unit beyond the skill's range, so the order cannot be carried out from
    // where he stands. The half unit he must walk is what the distance check further down
    // measures.
    const Vec2 aim{lucius.Number("range") + 0.5f, 0};
    BaseEnemy &strong = field.Foe(aim), &weak = field.Foe(aim + Vec2{lucius.Number("region") - 0.1f, 0});
    BaseEnemy& apart = field.Foe(aim + Vec2{lucius.Number("region") + 0.6f, 0});
    // One foe stands exactly at the threshold and the other one point under it. The first must
    // take single damage and the second double, which tells "below" from "at or below".
    strong.health = strong.maxHealth * lucius.Share("hp_double_damage_percent");
    weak.health = strong.health - 1;
    // At this speed it practically stays where it was put, so it is still at the aim when the
    // spear comes down.
    strong.moveSpeed = strong.maxMoveSpeed = 0.001f;
    hero.OrderSkill(field.spot + aim, nullptr);
    EXPECT_TRUE(lucius.skill.IsReady);  // he walks into reach first
    ASSERT_TRUE(field.RunUntil([&] { return !lucius.skill.IsReady; }, 2));
    EXPECT_NEAR(Distance(hero.Position(), field.spot), 0.5f, 0.05f);
    // Read as soon as the skill stops being ready, so a nearly full value shows that the wait
    // starts with the cast and not with the order given earlier.
    EXPECT_NEAR(lucius.skill.CooldownRemain(), lucius.Number("cooldown"), 0.02f);
    ASSERT_TRUE(field.RunUntil([&] { return !field.blows.empty(); }, 1));
    const float damage =
        lucius.Number("attack_damage") + hero.maxDamage * lucius.Share("bonus_attack_percent");
    EXPECT_FLOAT_EQ(field.BlowsOn(strong, AttackType::RANGED).at(0).damage, damage);
    EXPECT_FLOAT_EQ(field.BlowsOn(weak, AttackType::RANGED).at(0).damage, 2 * damage);
    ExpectSlowed(field, strong, lucius.Share("slow_percent"), lucius.Number("slow_time"));
    EXPECT_EQ(apart.health, apart.maxHealth);
}

void Shockwave(const Learned& lucius) {
    HeroField& field = lucius.field;
    BaseHero& hero = lucius.hero;
    BaseEnemy& foe = field.Foe({0.5f, 0});
    ASSERT_TRUE(field.RunUntil([&] { return !field.BlowsOn(foe, AttackType::MELEE).empty(); }));
    BaseEnemy &beside = field.Foe({0.5f, lucius.Number("region") - 0.1f}),
              &apart = field.Foe({0.5f, -lucius.Number("region") - 0.8f});
    // The wave comes by chance on a blow, so the limit is long enough for many blows.
    ASSERT_TRUE(field.RunUntil([&] { return beside.health < beside.maxHealth; }, 200));
    // The wave repeats the blow that set it off and adds its own part. With a blow of 50, 20
    // damage and 50% of a maximum of 60 that is 50 + 20 + 30 = 100. The last melee blow is the
    // right one because the run stops once the wave has hurt the neighbour.
    EXPECT_NEAR(field.BlowsOn(beside, AttackType::AOE).at(0).damage,
                field.BlowsOn(foe, AttackType::MELEE).back().damage + lucius.Number("damage") +
                    hero.maxDamage * lucius.Share("bonus_attack_percent"),
                0.02f);
    EXPECT_EQ(apart.health, apart.maxHealth);
    EXPECT_NEAR(ChanceOf([&] { return lucius.skill.DecidesToCast(); }), lucius.Share("ratio"), 0.015f);
}

void HealthyOrWounded(const Learned& lucius) {
    HeroField& field = lucius.field;
    BaseHero& hero = lucius.hero;
    // His attack adds to the speed without rounding to whole percents: 105 attack at 10 per
    // percent gives 105 / 10 / 100 = 0.105, which joins the fixed share in the divisor.
    const float quick =
        hero.maxAttackTime / (1 + lucius.Share("attack_speed_percent") +
                              hero.maxDamage / lucius.Number("attack_per_attack_speed") / 100);
    field.Run(0.6f);
    EXPECT_FLOAT_EQ(hero.attackTime, quick);
    EXPECT_EQ(hero.lifeSteal, 0);
    // Forty points under the threshold leave room for what he may heal in the fight that follows,
    // so that he does not cross back before the check.
    hero.SetHealth(hero.maxHealth * lucius.Share("hp_percent") - 40, 0);
    field.Foe({0.6f, 0});
    field.Run(1.5f);
    EXPECT_FLOAT_EQ(hero.attackTime, hero.maxAttackTime);
    EXPECT_FLOAT_EQ(hero.lifeSteal, lucius.Share("lifesteal_percent") +
                                        hero.maxHealth / lucius.Number("hp_per_lifesteal") / 100);
    // Once he has revived, the bonuses of the healthy state must be back and those of the wounded
    // state gone.
    Battlefield::Kill(hero);
    field.Run(hero.timeRevive + 1);
    EXPECT_EQ(hero.lifeSteal, 0);
    EXPECT_FLOAT_EQ(hero.attackTime, quick);
}

void Courage(const Learned& lucius) {
    HeroField& field = lucius.field;
    BaseHero& other = field.Call(HeroType::Gale, {}, {-4, 0});
    auto expect = [&](float times) {
        EXPECT_FLOAT_EQ(other.maxDamage, other.maxDamageInit + times * lucius.Number("attack_increase"));
        EXPECT_FLOAT_EQ(other.armor, other.maxArmor + times * lucius.Number("armor_increase"));
        EXPECT_FLOAT_EQ(other.resistance, other.maxResistance + times * lucius.Number("resistance_increase"));
    };
    // The field runs briefly with the foe alive and again after its death, so that both are
    // processed before the next step.
    auto fall = [&](float distance) {
        BaseEnemy& enemy = field.Foe({distance, 0});
        field.Run(0.1f);
        Battlefield::Kill(enemy);
        field.Run(0.1f);
    };
    // With a stack of 5, four foes die in reach and one outside it, and nothing is gained yet. The
    // next death in reach is the fifth that counts and gives exactly one gain.
    for (int i = 1; i < lucius.Number("stack"); ++i) fall(lucius.Number("range") - 0.1f);
    fall(lucius.Number("range") + 0.6f);
    expect(0);
    fall(lucius.Number("range") - 0.1f);
    expect(1);
    // The gain belongs to his presence: his death takes it from the other hero at once, before the
    // field runs again.
    Battlefield::Kill(lucius.hero);
    expect(0);
}

}  // namespace

TEST(Lucius, HisSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(
        HeroType::Lucius,
        {{0,
          FallingSpear,
          {"{attack_damage} damage and {bonus_attack_percent}% of his attack", "slows by {slow_percent}%",
           "below {hp_double_damage_percent}%"}},
         {1,
          Shockwave,
          {"{ratio}% of his blows", "{damage} damage and {bonus_attack_percent}% of his attack"}},
         {2,
          HealthyOrWounded,
          {"{attack_speed_percent}% faster, and 1% more for every {attack_per_attack_speed} attack",
           "{lifesteal_percent}% life, and 1% more for every {hp_per_lifesteal} health"}},
         {3,
          Courage,
          {"{stack} enemies", "{attack_increase} attack", "{armor_increase} armour",
           "{resistance_increase} armour and resistance"}}});
}
