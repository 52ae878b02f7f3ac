/*
 * Tests Elduin's skills by comparing what happens on a HeroField with the numbers in his table.
 * The first three skills have functions that CheckHeroSkills runs: one counts the cuts of thrown
 * knives, one deals blows directly to watch his attack speed grow and expire, and one strikes him
 * until he parries. The fourth only changes a statistic, so it is compared between levels in a
 * separate test. The last test calls off a throw while he is still on his way and expects him to
 * go on fighting.
 */
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"
#include "data/records/heroes.h"

namespace {

void ThrownKnives(const Learned& elduin) {
    HeroField& field = elduin.field;
    BaseHero& hero = elduin.hero;
    const float total = elduin.Number("damage") + hero.maxDamage * elduin.Share("max_atk_percent");
    // The knives fly at the height of his chest, so the enemies they are to meet are lined up
    // there and not at his feet.
    const Vec2 chest = hero.effectOffset;
    BaseEnemy &far = field.Foe(chest + Vec2{5.5f, 0}), &beyond = field.Foe(chest + Vec2{7.5f, 0});
    BaseEnemy& beside = field.Foe({3, -1.2f});
    // These two die of the first cut. They show that the knives fly on through the fallen to the
    // one at 5.5, and each kill shortens the cooldown by reduce_time.
    for (float x : {2.0f, 3.0f}) field.Foe(chest + Vec2{x, 0}).health = 1;
    hero.OrderSkill(field.spot + chest + Vec2{2, 0}, nullptr);
    field.Run(3);
    const auto cuts = field.BlowsOn(far, AttackType::MELEE);
    ASSERT_EQ(cuts.size(), 4u);
    for (size_t i = 0; i < 4; ++i) {
        // Three cuts of a fifth and a last one of two fifths add up to the whole damage: 3 * 0.2 +
        // 0.4 = 1.
        EXPECT_FLOAT_EQ(cuts[i].damage, total * (i < 3 ? 0.2f : 0.4f));
        EXPECT_EQ(cuts[i].damageType, DamageType::PHYSICAL);
    }
    EXPECT_NEAR(cuts[3].time - cuts[2].time, 0.53f, 0.05f);
    // The sum equals two full healths only if neither the enemy beyond the range nor the one
    // beside the line was touched.
    EXPECT_EQ(beyond.health + beside.health, 2 * Battlefield::kHealth);
    // With a cooldown of 20 s and a reduction of 1 s, 3 s of running and two kills leave 20 - 3 -
    // 2 = 15 s.
    EXPECT_NEAR(elduin.skill.CooldownRemain(),
                elduin.Number("cooldown") - 3 - 2 * elduin.Number("reduce_time"), 0.06f);
}

void GettingStarted(const Learned& elduin) {
    HeroField& field = elduin.field;
    BaseHero& hero = elduin.hero;
    BaseEnemy& foe = field.Foe({5, 0});
    auto attack = [&](int times) {
        while (times-- > 0) hero.EventAttack({1, DamageType::PHYSICAL, AttackType::MELEE, &hero, &foe});
    };
    // Turns the attack time back into the bonus that caused it: 1 s shortened to 0.8 s gives 1 /
    // 0.8 - 1 = 0.25.
    auto bonus = [&] { return hero.maxAttackTime / hero.attackTime - 1; };
    const float step = elduin.Share("increase_attack_speed_percent");
    attack(3);
    EXPECT_NEAR(bonus(), 3 * step, 1e-4f);
    field.Run(1);
    attack(200);
    field.Run(elduin.Number("time_expire") - 0.1f);
    // The limit is the first whole number of steps to reach 100%: steps of 0.3 stop at four, which
    // is 1.2. All of them are still there although the first three hits are older than
    // time_expire, so a new hit must renew the whole bonus.
    EXPECT_NEAR(bonus(), std::ceil(1 / step) * step, 1e-3f);
    field.Run(0.2f);
    EXPECT_NEAR(bonus(), 0, 1e-4f);

    attack(20);  // a quick revival must not leave him slower
    Battlefield::Kill(hero), hero.Revive();
    field.Run(4);
    // A bonus below zero would mean that it had been taken off twice, once by the death and again
    // when its time ran out.
    EXPECT_NEAR(bonus(), 0, 1e-4f);
}

void Answer(const Learned& elduin) {
    HeroField& field = elduin.field;
    BaseHero& hero = elduin.hero;
    EXPECT_NEAR(ChanceOf([&] { return elduin.skill.DecidesToCast(); }), elduin.Share("ratio"), 0.01f);
    // Strikes him up to 400 times and reports whether any blow left his health whole. At a chance
    // of 10%, 400 failures in a row are practically impossible, so false means that he can't
    // answer now.
    auto isMissed = [&](BaseUnit* by) {
        for (int i = 0; i < 400; ++i) {
            hero.health = hero.maxHealth;
            hero.EventGetAttacked({1, DamageType::DIRECT, AttackType::MELEE, by, &hero});
            if (hero.health == hero.maxHealth) return true;
        }
        return false;
    };
    EXPECT_FALSE(isMissed(&field.Foe({6, 0})));  // he fights nobody
    BaseEnemy& foe = field.Foe({-0.7f, 0});
    ASSERT_TRUE(field.RunUntil([&] { return foe.health < foe.maxHealth; }));
    EXPECT_FALSE(isMissed(nullptr));
    const Vec2 way = (foe.Position() - hero.Position()).Normalized();
    // Placed behind his opponent on the line from him through it, since the answer reaches further
    // than the one he is fighting. The armour of 100 makes its share of the damage easy to see.
    BaseEnemy& armoured = field.Foe(hero.Position() - field.spot + way * 2.2f);
    armoured.armor = 100;
    ASSERT_TRUE(isMissed(&foe));
    field.Run(0.6f);
    // During the answer nothing hurts him, not even twice his full health. Once it is over, the
    // blow of 1 further down has to count again.
    HeroField::Hurt(hero, 2 * hero.maxHealth);
    EXPECT_EQ(hero.health, hero.maxHealth);
    field.Run(0.4f);
    EXPECT_NEAR(armoured.maxHealth - armoured.health,
                elduin.Number("damage") + 100 * elduin.Share("armor_percent"), 0.02f);
    HeroField::Hurt(hero, 1);
    EXPECT_LT(hero.health, hero.maxHealth);

    hero.skillModule->GetSkill(0)->Learn(0);
    // While a throw is under way he gives no answer. No time passes between the order and the
    // check, so this already holds from the moment of the order.
    hero.OrderSkill(foe.Position(), &foe);
    EXPECT_FALSE(isMissed(&foe));
    field.Run(3);
    EXPECT_TRUE(isMissed(&foe));
}

}  // namespace

TEST(Elduin, HisSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(HeroType::Elduin,
                    {{0, ThrownKnives, {"{damage} damage and {max_atk_percent}% of his attack"}},
                     {1, GettingStarted, {"{increase_attack_speed_percent}% faster", "for {time_expire} s"}},
                     {2, Answer, {"{ratio}% of blows", "{damage} damage and {armor_percent}% of the"}}});
}

TEST(Elduin, HisSharpEyeRaisesHisChanceOfCriticalBlows) {
    // Takes the bonus in the table off his chance, so each level should come out at the plain
    // value of level 0. Table levels count from zero, hence level - 1.
    auto chanceAt = [](int level) {
        HeroField field;
        BaseHero& hero = field.Call(HeroType::Elduin, {0, 0, 0, level});
        hero.InitHero(true);
        if (level > 0) ExpectTold(hero, 3, level, {"{increase_crit_rate}% more"});
        const BaseHeroData& record = *hero.dataModule->baseHeroData;
        return hero.critChance -
               (level > 0 ? record.GetSkill(3)->GetParam("increase_crit_rate", level - 1, true) : 0);
    };
    const float plain = chanceAt(0);
    for (int level : {1, 5}) EXPECT_NEAR(chanceAt(level), plain, 1e-4f);
}

TEST(Elduin, FightsOnWhenHisThrowIsCalledOffOnTheWay) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Elduin, {1, 0, 1, 0});
    hero.OrderSkill(field.Road(6), nullptr);
    // Far from the aim, he is still walking after 0.2 s, so the cancellation comes before any
    // knife is thrown.
    field.Run(0.2f);
    hero.CancelSkill();
    BaseEnemy& foe = field.Foe(hero.Position() - field.spot + Vec2{0.7f, 0});
    EXPECT_TRUE(field.RunUntil([&] { return foe.health < foe.maxHealth; }, 3));
}
