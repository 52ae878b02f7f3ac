/*
 * Plays out the four skills of a hero who draws foes to herself and lives on her health and
 * armour, and then one case of overlapping casts. The scenarios run through CheckHeroSkills and
 * take their expectations from the skills' parameters. They step the field to just before and just
 * after a duration, so that a stun, a mark or a taunt is seen both holding and gone. The last test
 * calls twice in a row and checks that the second hold outlasts the first and ends with her death.
 */
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"

namespace {

void FrozenSmile(const Learned& melaena) {
    HeroField& field = melaena.field;
    BaseHero& hero = melaena.hero;
    BaseEnemy &fed = field.Foe({2.8f, 0}), &left = field.Foe({3.6f, 0.4f}), &apart = field.Foe({5.2f, 0});
    const float start = field.Now();
    hero.OrderSkill(fed.Position(), &fed);
    ASSERT_TRUE(field.RunUntil([&] { return fed.isStunned; }, 2));
    const auto burst = field.BlowsOn(left, AttackType::AOE).at(0);
    EXPECT_NEAR(burst.time - start, 0.36f + 0.638f, 0.04f);
    EXPECT_FLOAT_EQ(burst.damage,
                    melaena.Number("damage_magic") + hero.maxHealth * melaena.Share("health_percent"));
    EXPECT_EQ(burst.damageType, DamageType::MAGIC);
    EXPECT_EQ(apart.health, apart.maxHealth);
    // The burst itself leaves the first mark, so the count starts at 1: with a stack of 4, three
    // more hits set off the extra blow. Before each of them it must not have come yet. The hits
    // have no attacker, so anybody's hit counts.
    for (int marks = 1; marks < static_cast<int>(melaena.Number("stack")); ++marks) {
        EXPECT_TRUE(field.BlowsOn(fed, AttackType::OTHER).empty());
        fed.EventGetAttacked({1, DamageType::DIRECT, AttackType::RANGED, nullptr, &fed});
    }
    EXPECT_FLOAT_EQ(field.BlowsOn(fed, AttackType::OTHER).at(0).damage,
                    melaena.Number("damage_physic") + fed.maxHealth * melaena.Share("max_hp_percent"));
    // The clock stands just before the end of the stun here. The next run leads to 0.1 s before
    // the mark ends, where the stun is over and the mark still there, and the last one passes that
    // end too. The second foe is used because its mark has not been spent.
    field.Run(melaena.Number("stun_time") - 0.1f);
    EXPECT_TRUE(left.isStunned);
    field.Run(melaena.Number("duration") - melaena.Number("stun_time"));
    EXPECT_FALSE(left.isStunned);
    EXPECT_TRUE(left.HasEffect(EffectIdConstants::MelaenaMark));
    field.Run(0.2f);
    EXPECT_FALSE(left.HasEffect(EffectIdConstants::MelaenaMark));
}

void LookAtMe(const Learned& melaena) {
    HeroField& field = melaena.field;
    BaseHero& hero = melaena.hero;
    // The wait is already running in full before the first cast.
    EXPECT_NEAR(melaena.skill.CooldownRemain(), melaena.Number("cooldown"), 0.01f);
    // Gives the share of a blow that she feels: 1 without protection, 0 when nothing comes
    // through. Her health is filled first, so each call stands for itself.
    auto feels = [&] {
        hero.health = hero.maxHealth;
        HeroField::Hurt(hero, 100);
        return (hero.maxHealth - hero.health) / 100;
    };
    BaseEnemy &called = field.Foe({1.8f, 0}), &dead = field.Foe({1.7f, 0}), &apart = field.Foe({3, 0});
    field.Foe({-1.8f, 0});
    melaena.skill.CastByItself();
    field.Run(0.5f);
    // She gathers protection for each foe held. Of the four foes one dies half a second after the
    // cast begins and one stands too far off, so two are left to count: at 10% each, a blow of 100
    // takes 80.
    Battlefield::Kill(dead);
    ASSERT_TRUE(field.RunUntil([&] { return called.isTaunted; }, 1));
    // The hold lasts a little beyond the duration in the table. It is still there after 0.2 s more
    // and gone after 0.4 s.
    field.Run(melaena.Number("duration") + 0.2f);
    EXPECT_TRUE(called.Fights(&hero));
    EXPECT_FALSE(apart.isTaunted);
    EXPECT_LT(Distance(called.Position(), hero.Position()), 1.2f);
    EXPECT_NEAR(feels(), 1 - 2 * melaena.Share("reduce_take_damage_percent"), 0.001f);
    field.Run(0.2f);
    EXPECT_FALSE(called.isTaunted);
    EXPECT_NEAR(feels(), 1, 0.001f);

    // So many foes are meant to bring the sum of their shares past the whole blow. What she feels
    // must stop at 0 and not turn into healing. The offset is reckoned from her present position
    // because foes are placed relative to the field's spot.
    for (int i = 0; i < 40; ++i) field.Foe(hero.Position() - field.spot + Vec2{1.6f, 0});
    field.Run(0.1f);
    melaena.skill.CastByItself();
    field.Run(0.7f);
    EXPECT_EQ(feels(), 0);  // and no less
}

void ColdShoulder(const Learned& melaena) {
    HeroField& field = melaena.field;
    BaseHero& hero = melaena.hero;
    hero.armor = 0;  // what she has at her best counts
    BaseEnemy &near = field.Foe({0.7f, 0}), &apart = field.Foe({4, 0});
    near.moveSpeed = near.maxMoveSpeed = 1;
    ASSERT_TRUE(field.RunUntil([&] { return !field.BlowsOn(near, AttackType::AOE).empty(); }));
    const auto wave = field.BlowsOn(near, AttackType::AOE).at(0);
    // The first wave must not come before one full wait has passed.
    EXPECT_GT(wave.time, melaena.Number("cooldown"));
    EXPECT_FLOAT_EQ(wave.damage,
                    melaena.Number("damage_magic") + hero.maxArmor * melaena.Share("percent_convert_armor"));
    EXPECT_EQ(wave.damageType, DamageType::MAGIC);
    EXPECT_EQ(apart.health, apart.maxHealth);
    ExpectSlowed(field, near, melaena.Share("slow_percent"), melaena.Number("slow_time"));
}

void ThickIce(const Learned& melaena) {
    BaseHero& hero = melaena.hero;
    const int stack = static_cast<int>(melaena.Number("stack"));
    // The heal takes the greater of her present and her maximum armour. With 0 the maximum must be
    // used, and 80 tries a present value that may lie above it.
    for (float armor : {0.0f, 80.0f}) {
        hero.armor = armor, hero.health = 100;
        SkillKit::Stun(&hero, 30);
        // Each real hit is followed by one of no damage, which must not count. If it did, the stun
        // would end well before the last hit of the stack.
        for (int i = 1; i < stack; ++i) HeroField::Hurt(hero, 1), HeroField::Hurt(hero, 0);
        EXPECT_TRUE(hero.isStunned);
        // The stun was set for 30 s, so only the completed stack can have ended it here. The
        // second round of the loop also shows that the count starts over.
        HeroField::Hurt(hero, 1);
        EXPECT_FALSE(hero.isStunned);
        melaena.field.Run(1.1f);
        // She began at 100 and lost one point for each hit of the stack. Adding those back and
        // taking off 100 leaves just the heal: with 5 hits and a heal of 60 she stands at 155, and
        // 155 + 5 - 100 = 60.
        EXPECT_NEAR(
            hero.health + static_cast<float>(stack) - 100,
            melaena.Number("health_regen") + std::max(armor, hero.maxArmor) * melaena.Share("armor_percent"),
            0.02f);
    }
}

}  // namespace

TEST(Melaena, HerSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(HeroType::Melaena,
                    {{0,
                      FrozenSmile,
                      {"{damage_magic} magic damage and {health_percent}%", "stuns {stun_time} s",
                       "for {duration} s: at {stack} hits", "{damage_physic} damage and {max_hp_percent}%"}},
                     {1, LookAtMe, {"for {duration} s and takes {reduce_take_damage_percent}% less"}},
                     {2,
                      ColdShoulder,
                      {"{damage_magic} magic damage and {percent_convert_armor}%",
                       "slows by {slow_percent}% for {slow_time} s"}},
                     {3, ThickIce, {"Every {stack} hits", "heals {health_regen} and {armor_percent}%"}}});
}

// A friend who shortens her wait lets her call again before the first call is over.
TEST(Melaena, HerSecondCallHoldsTheWholeCrowdOfTheFirstUntilSheFalls) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Melaena, {0, 5, 0, 0});
    std::vector<BaseEnemy*> crowd;
    for (float x : {1.8f, 1.6f, -1.6f, -1.8f}) crowd.push_back(&field.Foe({x, 0}));
    BaseSkillHero& call = *hero.skillModule->GetSkill(1);
    const float duration = call.skillData->GetParam(Column::DURATION, call.Level);
    // Being taunted is not enough: each foe must also be fighting her.
    auto areHeld = [&] {
        return std::ranges::all_of(crowd, [&](auto* foe) { return foe->isTaunted && foe->Fights(&hero); });
    };
    call.CastByItself();
    ASSERT_TRUE(field.RunUntil(areHeld, 2));
    call.CastByItself();
    field.Run(duration + 0.4f);  // the first one would be over
    EXPECT_TRUE(areHeld());
    // Checked without running the field, so her death must free the whole crowd at once.
    Battlefield::Kill(hero);
    EXPECT_TRUE(std::ranges::none_of(crowd, &BaseEnemy::isTaunted));
}
