/*
 * Checks each of Graldur's four skills against the numbers in his own data table, then how his run
 * and his clips follow the length of a walk. The first test hands one function per skill to
 * CheckHeroSkills, which runs it at the first and at the last level in a fresh battle, so the
 * functions read the table through Learned. Order matters inside them: each Run moves the same
 * battle clock on, and many checks sit just before and just after the moment when an effect ends.
 * The second test drives one hero through several walks and orders in a row.
 */
#include "battle/heroes/roster/graldur.h"
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"
#include "data/records/heroes.h"

namespace {

void Thump(const Learned& graldur) {
    HeroField& field = graldur.field;
    BaseHero& hero = graldur.hero;
    BaseHero& daena = field.Call(HeroType::Daena, {}, {-7, 0});
    const float own = hero.maxDamage, hers = daena.minRangedDamage;
    // Two of the three foes stand close, at 1 and about 0.95 from the spot, and the third is 1.9
    // away. So the bonus expected at the end is twice damage_bonus, and the far one must keep its
    // full health.
    BaseEnemy &first = field.Foe({1, 0}), &apart = field.Foe({1.9f, 0});
    field.Foe({-0.9f, 0.3f});
    hero.armor = 0;  // what he has at his best counts
    hero.OrderSkill(field.spot, nullptr);
    ASSERT_TRUE(field.RunUntil([&] { return first.isStunned; }, 1));
    EXPECT_NEAR(first.maxHealth - first.health,
                graldur.Number("damage") + hero.maxArmor * graldur.Share("armor_percent"), 0.02f);
    EXPECT_EQ(apart.health, apart.maxHealth);
    field.Run(0.7f);
    // The blow has landed 0.7 s ago, yet his attack has not grown: the bonus comes later than the
    // damage and the stun.
    EXPECT_EQ(hero.maxDamage, own);
    // With the 0.7 s above this wait ends at stun_time - 0.1, and the next one at stun_time + 0.1.
    field.Run(graldur.Number("stun_time") - 0.8f);
    EXPECT_TRUE(first.isStunned);
    field.Run(0.2f);
    EXPECT_FALSE(first.isStunned);
    EXPECT_FLOAT_EQ(hero.maxDamage, own + 2 * graldur.Number("damage_bonus"));
    EXPECT_FLOAT_EQ(daena.minRangedDamage, hers + 2 * graldur.Number("damage_bonus"));
}

void Hug(const Learned& graldur) {
    HeroField& field = graldur.field;
    BaseHero& hero = graldur.hero;
    EXPECT_NEAR(graldur.skill.CooldownRemain(), graldur.Number("cooldown"), 0.01f);
    const float points = graldur.Number("shield_point") + hero.armor * graldur.Share("armor_percent");
    // Call takes an offset from the spot while Road gives a place in the world, hence the
    // subtraction.
    BaseHero &near = field.Call(HeroType::Lucius, {}, {1.2f, 0}),
             &far = field.Call(HeroType::Gale, {}, field.Road(4) - field.spot);
    for (int cast = 0; cast < 2; ++cast) {
        // The slow is there before the hug, so its absence below shows that the hug takes it off;
        // the Stun that returns false shows that new ones are refused as long as the shield lasts.
        SkillKit::Slow(&near, 50, 30);
        graldur.skill.CastByItself();
        ASSERT_TRUE(field.RunUntil([&] { return near.ShieldLeft() > 0; }, 1));
        EXPECT_FLOAT_EQ(hero.ShieldLeft(), points);
        EXPECT_EQ(far.ShieldLeft(), 0);
        field.Run(graldur.Number("duration") - 0.1f);
        EXPECT_FLOAT_EQ(near.ShieldLeft(), points);
        EXPECT_FALSE(near.HasEffect(EffectIdConstants::SLOW));
        EXPECT_FALSE(SkillKit::Stun(&near, 1));
        field.Run(0.2f);
        EXPECT_EQ(near.ShieldLeft() + hero.ShieldLeft(), 0);
        EXPECT_TRUE(SkillKit::Stun(&near, 0.1f));
        hero.armor += 50;  // the next one is as strong as the first
    }
}

void SleptWell(const Learned& graldur) {
    BaseHero& hero = graldur.hero;
    const float health = hero.maxHealth;
    // Whole steps count: with 450 health and a health_trigger of 200, floor(2.25) gives two times
    // reduce_time.
    const float sooner =
        std::floor(health / graldur.Number("health_trigger")) * graldur.Number("reduce_time");
    EXPECT_NEAR(hero.timeRevive, hero.dataModule->baseHeroData->Layer(StatsLayer::Base).respawnTime - sooner,
                0.001f);
    for (int i = 0; i < 3; ++i) Battlefield::Kill(hero), hero.Revive();
    EXPECT_FLOAT_EQ(hero.maxHealth, health + 3 * graldur.Number("health_bonus"));
    EXPECT_EQ(hero.health, hero.maxHealth);
}

void EnoughNow(const Learned& graldur) {
    HeroField& field = graldur.field;
    BaseHero& hero = graldur.hero;
    // Takes a float because Number returns one; 3 gives three hits, as the value is compared
    // before it is lowered.
    auto hit = [&](float times) {
        while (times-- > 0) HeroField::Hurt(hero, 1);
    };
    // One hit short of the stack, then a hurt of -1, which must not count as the missing one.
    hit(graldur.Number("stack") - 1), HeroField::Hurt(hero, -1);
    EXPECT_FALSE(graldur.skill.DecidesToCast());
    hit(1);
    // A hundred foes turn the number of stunned ones straight into a percentage. At a chance of 30
    // the usual spread is about 4.6, so a tolerance of 15 leaves room for luck.
    std::vector<BaseEnemy*> crowd(100);
    for (BaseEnemy*& enemy : crowd) enemy = &field.Foe({0.6f, 0});
    ASSERT_TRUE(field.RunUntil([&] { return crowd.back()->health < crowd.back()->maxHealth; }, 3));
    EXPECT_FLOAT_EQ(field.BlowsOn(*crowd.back(), AttackType::MELEE).at(0).damage,
                    graldur.Number("damage") + hero.maxHealth * graldur.Share("health_percent"));
    EXPECT_NEAR(static_cast<float>(std::ranges::count_if(crowd, &BaseUnit::isStunned)),
                graldur.Number("stun_chance"), 15);
    // A full stack of hits during the skill must not count towards the next cast; only the hits
    // after it, at the end, do.
    hit(graldur.Number("stack"));  // while he is at it
    field.Run(0.6f);
    EXPECT_FALSE(graldur.skill.DecidesToCast());
    field.Run(graldur.Number("stun_time") - 0.7f);
    EXPECT_TRUE(std::ranges::any_of(crowd, &BaseUnit::isStunned));
    field.Run(0.2f);
    EXPECT_TRUE(std::ranges::none_of(crowd, &BaseUnit::isStunned));
    hit(graldur.Number("stack"));
    EXPECT_TRUE(graldur.skill.DecidesToCast());
}

}  // namespace

TEST(Graldur, HisSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(
        HeroType::Graldur,
        {{0,
          Thump,
          {"{damage} damage and {armor_percent}%", "for {stun_time} s", "gain {damage_bonus} attack"}},
         {1, Hug, {"Every {cooldown} s", "for {duration} s: {shield_point} and {armor_percent}%"}},
         {2, SleptWell, {"{reduce_time} s sooner for every {health_trigger}", "with {health_bonus} health"}},
         {3,
          EnoughNow,
          {"After {stack} hits", "{damage} damage and {health_percent}%", "{stun_chance}% are"}}});
}

TEST(Graldur, TheSleighDriverRidesLongWays) {
    HeroField field;
    auto& hero = dynamic_cast<Graldur&>(field.Call(HeroType::Graldur, {1, 0, 0, 0}, {}, 2));
    auto clip = [&] { return hero.animationModule->GetAnimationNameCurrent(); };
    // Every walk starts from the origin, so `way` is its whole length, and he is looked at 0.6 s
    // after setting out.
    auto setOut = [&](float way) {
        hero.SetPosition({});
        hero.Move({way, 0}, HeroMoveType::STRAIGHT);
        field.Run(0.6f);
    };
    setOut(3.4f);
    EXPECT_EQ(clip(), "run");
    // From 3.5 on he rides; 3.4 is still a plain run.
    setOut(3.5f);
    EXPECT_EQ(clip(), "run_xmas");
    EXPECT_TRUE(hero._goEffectXmas->IsActive());
    EXPECT_NEAR(hero.Position().x, 0.6f * hero.moveSpeedFast, 0.05f);
    ASSERT_TRUE(field.RunUntil([&] { return hero.myState == StateUnit::IDLE; }, 2));
    EXPECT_EQ(clip(), "transform_end");

    // Two ways to break off a ride. Neither may leave the sleigh clip or its effect behind for the
    // short walk that follows.
    const std::function<void()> disturbances[] = {[&] { SkillKit::Stun(&hero, 0.2f); },
                                                  [&] { Battlefield::Kill(hero), hero.Revive(); }};
    for (const auto& disturb : disturbances) {
        setOut(4);
        disturb();
        field.Run(0.3f);
        setOut(2);
        EXPECT_EQ(clip(), "run");
        EXPECT_FALSE(hero._goEffectXmas->IsActive());
    }

    hero.SetPosition(field.spot);
    hero.OrderSkill(field.Road(5), nullptr);
    field.Run(0.6f);
    hero.CancelSkill();
    EXPECT_EQ(clip(), "transform_end");
    hero.SetPosition(field.spot);
    hero.OrderSkill(field.Road(5), nullptr);
    // Once he stands still, the closing clip plays first: it is still on after 0.4 s, and the
    // skill's own clip has taken over by 0.6 s.
    ASSERT_TRUE(field.RunUntil([&] { return !hero.movementModule->IsMoving; }, 5));
    field.Run(0.4f);
    EXPECT_EQ(clip(), "transform_end");
    field.Run(0.2f);
    EXPECT_EQ(clip(), "skill_active");
}
