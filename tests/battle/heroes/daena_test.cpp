/*
 * Checks Daena's four skills against the numbers in her table. Each function gets a field with a
 * hero who has learned the skill, places enemies so that a single rule decides who is hit, lets
 * time run and then reads health, effects or the log of blows. Frost and Volley have her shoot
 * with her bow, Marks feeds blows straight into EventAttack, and Haste watches her attack time.
 * CheckHeroSkills calls them with the skill's index and the phrases expected in its description.
 */
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"

namespace {

void Frost(const Learned& daena) {
    HeroField& field = daena.field;
    BaseHero& hero = daena.hero;
    const Vec2 aim{5, 0};
    // One stands 0.1 inside the edge of the blast and the other 0.6 beyond it, so the region is
    // tested from both sides.
    BaseEnemy &strong = field.Foe(aim + Vec2{daena.Number("region") - 0.1f, 0}),
              &apart = field.Foe(aim + Vec2{daena.Number("region") + 0.6f, 0});
    // Practically standing still, it stays inside the blast, yet it has a speed above zero that a
    // slow can reduce.
    strong.moveSpeed = strong.maxMoveSpeed = 0.001f;
    // Two enemies too weak to survive the blast. Each kill takes a second off the cooldown, which
    // is the 2 subtracted at the end.
    field.Foe(aim).health = 10, field.Foe(aim).health = 10;
    const float start = field.Now();
    hero.OrderSkill(field.spot + aim, nullptr);
    field.Run(1.05f);
    EXPECT_EQ(hero.myState, StateUnit::SKILL);  // the arrow has left a bow that was still drawn
    ASSERT_TRUE(field.RunUntil([&] { return !field.blows.empty(); }, 1));
    EXPECT_FLOAT_EQ(field.BlowsOn(strong, AttackType::AOE).at(0).damage,
                    daena.Number("damage") + hero.maxRangedDamage * daena.Share("bonus_attack_percent"));
    ExpectSlowed(field, strong, daena.Share("slow_percent"), daena.Number("slow_time"));
    EXPECT_EQ(apart.health, apart.maxHealth);
    // The cooldown runs from the order, not from the hit: with 20 s and 4 s gone since the start,
    // 20 - 4 - 2 = 14 s remain.
    EXPECT_NEAR(daena.skill.CooldownRemain(), daena.Number("cooldown") - (field.Now() - start) - 2, 0.05f);
}

void Volley(const Learned& daena) {
    HeroField& field = daena.field;
    BaseHero& hero = daena.hero;
    BaseEnemy &first = field.Foe({2.2f, 0}), &second = field.Foe({2.6f, 0});
    // Her plain shots go to the first enemy, so harm to the second means that a volley has been
    // loosed.
    ASSERT_TRUE(field.RunUntil([&] { return second.health < second.maxHealth; }));
    field.Run(0.3f);
    // Her plain shots, the first of the volley, and its third for want of a third enemy.
    const auto arrows = field.BlowsOn(first, AttackType::RANGED);
    // With a stack of 5 the first enemy takes four plain shots and two arrows of the volley, 6 in
    // all, or stack + 1.
    ASSERT_EQ(arrows.size(), daena.Number("stack") + 1);
    // This arrow does ordinary damage, which varies, so it gets a lower bound. The other two of
    // the volley do a fixed share of her highest damage.
    EXPECT_GE(arrows[arrows.size() - 2].damage, hero.minRangedDamage);
    for (const Hit& hit : {arrows.back(), field.BlowsOn(second, AttackType::RANGED).at(0)})
        EXPECT_FLOAT_EQ(hit.damage, hero.maxRangedDamage * daena.Share("attack_percent"));
}

void Marks(const Learned& daena) {
    HeroField& field = daena.field;
    BaseHero& hero = daena.hero;
    BaseEnemy& foe = field.Foe({5, 0});
    foe.armor = foe.resistance = 50;
    foe.moveSpeed = foe.maxMoveSpeed = 0.001f;
    // Blows are dealt without a bow or a flight, so their number and type are exactly what the
    // test decides.
    auto hit = [&](AttackType type) { hero.EventAttack({1, DamageType::DIRECT, type, &hero, &foe}); };
    // One ranged hit fewer than needed, then a melee hit that must not count: with a stack of 4
    // that is three arrows and a blow, and the armour is still 50. The next arrow completes the
    // marks.
    for (int i = 1; i < daena.Number("stack"); ++i) hit(AttackType::RANGED);
    hit(AttackType::MELEE);
    EXPECT_EQ(foe.armor, 50);
    hit(AttackType::RANGED);
    // Noted before ExpectSlowed, which lets the field's time pass; read afterwards, the end would
    // come out too late.
    const float end = field.Now() + daena.Number("reduce_time");
    ExpectSlowed(field, foe, daena.Share("slow_percent"), daena.Number("slow_time"));
    EXPECT_FLOAT_EQ(foe.armor, 50 * (1 - daena.Share("reduce_armor_percent")));
    EXPECT_FLOAT_EQ(foe.resistance, 50 * (1 - daena.Share("reduce_resistance_percent")));
    // The list is empty once the last effect has run out, so the reduction of armour has to
    // outlast the slow.
    EXPECT_TRUE(field.RunUntil([&] { return foe.myEffects.empty(); }, 5));
    EXPECT_NEAR(field.Now(), end, 0.05f);
}

void Haste(const Learned& daena) {
    HeroField& field = daena.field;
    BaseHero& hero = daena.hero;
    // Stacks add to the speed, not to the time: five stacks of 10% give a time of 1 / 1.5, two
    // thirds of the full one.
    auto expect = [&](float attacks) {
        EXPECT_NEAR(hero.attackTime,
                    hero.maxAttackTime / (1 + attacks * daena.Share("increase_attack_speed_percent")), 1e-5f);
    };
    field.Foe({2.2f, 0});
    field.Run(0.3f);
    expect(1);
    // Ten seconds of shooting are meant to be more than enough to reach the limit, so exceeding it
    // would show as well.
    field.Run(10);
    expect(daena.Number("stack"));
    Battlefield::Kill(hero);
    // Just 0.3 s after reviving she has shot once. Any stacks kept through her death would make it
    // more than one.
    field.Run(hero.timeRevive + 0.3f);
    expect(1);
}

}  // namespace

TEST(Daena, HerSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(
        HeroType::Daena,
        {{0, Frost, {"{damage} damage and {bonus_attack_percent}% of her attack", "slows for {slow_time} s"}},
         {1, Volley, {"Every {stack} shots", "{attack_percent}% of her attack"}},
         {2,
          Marks,
          {"{slow_percent}% slower for {slow_time} s", "{reduce_armor_percent}% armour",
           "{reduce_resistance_percent}% armour and resistance for {reduce_time} s"}},
         {3, Haste, {"{increase_attack_speed_percent}% faster, up to {stack} times"}}});
}
