/*
 * Plays out another hero's four skills on a test field, and then her way of moving. The scenarios
 * are handed to CheckHeroSkills together with phrases that name the parameters, and they compute
 * their expectations from those parameters. Some wait for her own shots to bring a skill about,
 * others feed blows straight into a unit, where exact counts or amounts matter. The last test
 * sends her over a shorter and a longer way and follows the animation clips and the unit state
 * until she is idle.
 */
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"

namespace {

void Blast(const Learned& lydia) {
    HeroField& field = lydia.field;
    BaseHero& hero = lydia.hero;
    const float damage =
        lydia.Number("damage_magic") + hero.maxRangedDamage * lydia.Share("bonus_attack_percent");
    // The last way is a vector of length 1 too (0.64 + 0.36), so the distances below hold for it
    // as well. It leans more sideways than down and expects the same clip as the level cast.
    const std::pair<Vec2, const char*> casts[] = {{{1, 0}, "skill_active"},
                                                  {{0, 1}, "skill_active_90"},
                                                  {{0, -1}, "skill_active_270"},
                                                  {{-0.8f, -0.6f}, "skill_active"}};
    for (const auto& [way, clip] : casts) {
        // Both foes in front stand well past the point she is ordered to aim at, which is 2 away,
        // so the point serves as a direction and not as the end of the blast.
        BaseEnemy &plain = field.Foe(way * 3.9f), &resistant = field.Foe(way * 3.5f);
        // Turning the way by a quarter gives {way.y, -way.x}, so this foe stands one unit to the
        // side of the resistant one whatever the direction.
        BaseEnemy &behind = field.Foe(way * -3.5f), &beside = field.Foe(way * 3.5f + Vec2{way.y, -way.x});
        resistant.resistance = 100;
        hero.OrderSkill(field.spot + way * 2, nullptr);
        EXPECT_EQ(hero.animationModule->GetAnimationNameCurrent(), clip);
        EXPECT_NEAR(lydia.skill.CooldownRemain(), lydia.Number("cooldown"), 0.01f);
        field.Run(1.4f);
        // The expected part for resistance 100 is half the damage, raised by half the ignored
        // share: ignoring 20% gives (1 + 0.1) / 2 = 0.55 of it.
        EXPECT_NEAR(plain.maxHealth - plain.health, damage, 0.02f);
        EXPECT_NEAR(resistant.maxHealth - resistant.health,
                    damage * (1 + lydia.Share("resistance_ignore_percent") / 2) / 2, 0.02f);
        // Both must be untouched for the sum to be two full healths.
        EXPECT_EQ(behind.health + beside.health, 2 * Battlefield::kHealth);
        // The foes have to leave before the next cast. Those in front of the upward cast would
        // otherwise stand behind the downward one and spoil its check.
        for (BaseEnemy* enemy : {&plain, &resistant, &behind, &beside}) enemy->ReturnEnemy();
    }
}

void HeavyStar(const Learned& lydia) {
    HeroField& field = lydia.field;
    BaseHero& hero = lydia.hero;
    // The foe nearest to her draws the shots. The second stands about 0.76 from it and is caught
    // by the burst, the third 1.9 away and is spared.
    field.Foe({2.6f, 0});
    BaseEnemy &beside = field.Foe({3.3f, 0.3f}), &apart = field.Foe({4.5f, 0});
    ASSERT_TRUE(field.RunUntil([&] { return beside.health < beside.maxHealth; }));
    const Hit burst = field.BlowsOn(beside, AttackType::AOE).at(0);
    EXPECT_FLOAT_EQ(burst.damage,
                    lydia.Number("damage_magic") + hero.resistance * lydia.Share("bonus_resistance_percent"));
    EXPECT_EQ(burst.damageType, DamageType::MAGIC);
    EXPECT_TRUE(beside.HasEffect(EffectIdConstants::SLOW));
    EXPECT_EQ(apart.health, apart.maxHealth);
}

void Shield(const Learned& lydia) {
    HeroField& field = lydia.field;
    BaseHero& hero = lydia.hero;
    // What the shield can take in before it breaks. The other number is one point under the health
    // at which it may come up.
    const float budget = lydia.Number("damage") + hero.resistance * lydia.Share("resistance_percent");
    const float low = hero.maxHealth * lydia.Share("hp_percent") - 1;
    HeroField::Hurt(hero, hero.health - low);
    EXPECT_FALSE(hero.IsImmortal());  // she was well when that came
    // This blow leaves one point of the shield, so her health must not move at all.
    HeroField::Hurt(hero, budget - 1);
    field.Run(0.5f);
    EXPECT_NEAR(hero.health, low, 0.01f);
    EXPECT_TRUE(hero.IsImmortal());
    EXPECT_FLOAT_EQ(hero.attackTime, hero.maxAttackTime / (1 + lydia.Share("attack_speed_percent")));
    // The shield has one point left and the blow is 2. It breaks, but the excess point does not
    // reach her: after the next blow of 1 she is at low - 1 and not at low - 2.
    HeroField::Hurt(hero, 2);
    field.Run(0.05f);
    EXPECT_FALSE(hero.IsImmortal());
    HeroField::Hurt(hero, 1);  // not again before its cooldown is over
    EXPECT_NEAR(hero.health, low - 1, 0.01f);

    // With the wait cancelled, a blow of 1 is enough to raise the shield again, as her health is
    // still low. It hardly wears the shield down, so this time it must end by its duration, and
    // the attack speed with it.
    lydia.skill.StopCooldown();
    HeroField::Hurt(hero, 1);
    field.Run(lydia.Number("time") - 0.1f);
    EXPECT_TRUE(hero.IsImmortal());
    field.Run(0.2f);
    EXPECT_FALSE(hero.IsImmortal());
    EXPECT_FLOAT_EQ(hero.attackTime, hero.maxAttackTime);
}

void StarFire(const Learned& lydia) {
    HeroField& field = lydia.field;
    BaseHero& hero = lydia.hero;
    // Feeds the hits in directly, so that their number is exact and does not depend on her own
    // shots.
    auto hit = [&](BaseUnit& unit, int times, AttackType type = AttackType::RANGED) {
        for (int i = 0; i < times; ++i) hero.EventAttack({1, DamageType::MAGIC, type, &hero, &unit});
    };
    const int stack = static_cast<int>(lydia.Number("stack"));
    BaseEnemy &first = field.Foe({5, 0}), &gone = field.Foe({5, 1});
    // Both foes are now one hit short of the stun. The three hits of damage over time must not
    // count, or the first foe would be stunned already.
    hit(first, stack - 1), hit(gone, stack - 1), hit(first, 3, AttackType::DAMAGE_OVER_TIME);
    // A foe who comes after another has left must not inherit its count, even if the same object
    // is used again. With the old count this single hit would be the one that stuns.
    gone.ReturnEnemy();
    BaseEnemy& fresh = field.Foe({5, 1});
    hit(fresh, 1);
    EXPECT_FALSE(first.isStunned);
    EXPECT_FALSE(fresh.isStunned);
    // The three hits of damage over time made above were recorded too. Without clearing them, the
    // first such blow read below would be one of those and not a tick of the fire.
    field.blows.clear();
    hit(first, 1);
    field.Run(lydia.Number("time") - 0.1f);
    EXPECT_TRUE(first.isStunned);
    field.Run(0.3f);
    EXPECT_FLOAT_EQ(field.BlowsOn(first, AttackType::DAMAGE_OVER_TIME).at(0).damage,
                    first.maxHealth * lydia.Share("ignite_percent"));
    // The count begins anew after a stun, so one hit less than the stack does nothing.
    hit(first, stack - 1);
    EXPECT_FALSE(first.isStunned);
}

}  // namespace

TEST(Lydia, HerSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(
        HeroType::Lydia,
        {{0,
          Blast,
          {"{damage_magic} magic damage and {bonus_attack_percent}% of her attack",
           "{resistance_ignore_percent}% of resistance"}},
         {1,
          HeavyStar,
          {"{enhance_percent}% of her shots", "{damage_magic} magic damage and {bonus_resistance_percent}%",
           "slowing by {slow_percent}%"}},
         {2,
          Shield,
          {"{damage} damage and {resistance_percent}%", "up to {time} s", "{attack_speed_percent}% faster"}},
         {3, StarFire, {"{stack} hits", "stun it for {time} s", "on fire for {time} s"}}});
}

TEST(Lydia, FliesLongWaysAndLandsBeforeSheHasArrived) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Lydia);
    auto clip = [&] { return hero.animationModule->GetAnimationNameCurrent(); };
    // The two ways lie on either side of the length from which she flies. No time passes between
    // the orders, so both are measured from the same place.
    hero.SendTo(field.spot + Vec2{2.4f, 0});
    EXPECT_EQ(clip(), "run");
    hero.SendTo(field.spot + Vec2{2.6f, 0});
    EXPECT_EQ(clip(), "fly");
    // She has stopped moving here but still counts as moving while the landing clip plays. Code
    // that waits for IDLE therefore waits a little longer than the way itself takes.
    ASSERT_TRUE(field.RunUntil([&] { return !hero.movementModule->IsMoving; }));
    EXPECT_EQ(clip(), "fly_to_idle");
    EXPECT_EQ(hero.myState, StateUnit::MOVE);
    field.Run(0.4f);
    EXPECT_EQ(hero.myState, StateUnit::IDLE);
}
