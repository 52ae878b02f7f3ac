/*
 * Checks a ranged hero's four skills against their own table numbers by staging small fights and
 * reading the recorded blows, cooldowns and stats. Each function brings about the trigger its
 * skill needs: an order, a fatal blow, a cleared cooldown or hits fed in by hand. Values that a
 * skill changes are read before its trigger, because the later checks compare against them.
 */
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"

namespace {

void ArrelyThrowsFans(const Learned& arrely) {
    HeroField& field = arrely.field;
    BaseHero& hero = arrely.hero;
    hero.minRangedDamage = hero.maxRangedDamage = 10;
    // The first two stand in one line, the third a full unit aside. The bonus grows with each foe
    // along the line: if it is 5, the first takes 15 and the second 20.
    BaseEnemy &first = field.Foe({2, 0}), &second = field.Foe({2.8f, 0}), &aside = field.Foe({2.4f, 1});
    hero.OrderSkill(hero.Position(), nullptr);
    const float begin = field.Now();
    ASSERT_TRUE(field.RunUntil([&] { return second.health < second.maxHealth; }, 3));
    const float bonus = Battlefield::kHealth * arrely.Share("hp_percent");
    EXPECT_FLOAT_EQ(field.BlowsOn(first, AttackType::RANGED).at(0).damage, 10 + bonus);
    EXPECT_FLOAT_EQ(field.BlowsOn(second, AttackType::RANGED).at(0).damage, 10 + 2 * bonus);
    field.Run(0.2f);
    EXPECT_LT(aside.health, aside.maxHealth);

    // No time runs between the two cooldown readings, so the difference is the kill's doing alone.
    auto savedByKill = [&] {
        const float before = arrely.skill.CooldownRemain();
        BaseEnemy& victim = field.Foe({0, 6});
        hero.EventAttack({1e9f, DamageType::DIRECT, AttackType::RANGED, &hero, &victim});
        return before - arrely.skill.CooldownRemain();
    };
    EXPECT_NEAR(savedByKill(), arrely.Number("reduce_time"), 0.001f);
    auto throwsFans = [&] { return hero.ChooseClip(AnimationType::RANGE_ATTACK) == "skill_active"; };
    field.RunUntil([&] { return !throwsFans(); });
    const float added = field.Now() - begin + 0.1f - arrely.Number("duration");
    // Estimates the throws from the time passed and allows an error of one. Say 6 s at one throw
    // per second, adding 0.2 s each: 1.2 s is expected, 1.0 to 1.4 accepted.
    const float throws = (field.Now() - begin) / hero.attackTime;
    EXPECT_NEAR(added, throws * arrely.Number("time_increase"), arrely.Number("time_increase"));
    field.Run(0.2f + arrely.Number("time_increase"));  // the last throw may have added to it
    EXPECT_EQ(savedByKill(), 0);

    // However fast she throws, it adds no more than she is told.
    hero.attackTime = 0.4f;
    arrely.skill.StopCooldown();
    hero.OrderSkill(hero.Position(), nullptr);
    field.RunUntil(throwsFans);
    const float again = field.Now();
    field.RunUntil([&] { return !throwsFans(); });
    const float most = field.Now() - again + 0.1f - arrely.Number("duration");
    const std::string told =
        arrely.skill.skillData->GetDetails("maximum+time_increase", arrely.skill.Level + 1);
    // Rounds to the nearest 0.05 before searching the text: 1.98 gives 39.6, then 40, then 2.
    EXPECT_NE(told.find(FormatFloat(std::round(most * 20) / 20)), told.npos) << most << ", told: " << told;
}

void ArrelyIsMissed(const Learned& arrely) {
    BaseHero& hero = arrely.hero;
    const float damage = hero.maxRangedDamage, wait = hero.attackTime;
    Battlefield::Kill(hero);
    EXPECT_NEAR(arrely.skill.CooldownRemain(), arrely.Number("cooldown"), 0.01f);
    arrely.field.Run(arrely.Number("duration") - 0.1f);
    // Inside the window a second fatal blow still leaves her at 1 health; after it, with the skill
    // spent, the third one kills.
    Battlefield::Kill(hero);
    EXPECT_EQ(hero.health, 1);
    EXPECT_NEAR(hero.maxRangedDamage, damage * (1 + arrely.Share("attack_percent")), 0.01f);
    EXPECT_NEAR(hero.attackTime, wait / (1 + arrely.Share("aspd_bonus")), 0.001f);
    arrely.field.Run(0.2f);
    EXPECT_NEAR(hero.maxRangedDamage, damage, 0.01f);
    Battlefield::Kill(hero);
    ASSERT_TRUE(hero.isDead);

    hero.Revive();
    arrely.skill.StopCooldown();
    // The cooldown has just been cleared, so silence is what must keep the skill from saving her.
    SkillKit::Silence(&hero, 1);
    Battlefield::Kill(hero);
    EXPECT_TRUE(hero.isDead);
}

void ArrelyThrowsAVolley(const Learned& arrely) {
    HeroField& field = arrely.field;
    EXPECT_NEAR(arrely.skill.CooldownRemain(), arrely.Number("cooldown"), 0.1f);
    arrely.skill.StopCooldown();
    BaseEnemy& victim = field.Foe({2.5f, 0});
    // Nearly still, so he stays where he was placed, but above zero, so a percentage slow has
    // something to cut.
    victim.moveSpeed = victim.maxMoveSpeed = 0.001f;
    // The two differ to show which one counts: at a 50% share, 60 adds 30, where 40 would add only
    // 20.
    victim.maxDamage = 40, victim.maxRangedDamage = 60;
    ASSERT_TRUE(field.RunUntil([&] { return victim.health < victim.maxHealth; }, 3));
    const Hit dagger = field.BlowsOn(victim, AttackType::RANGED).at(0);
    EXPECT_FLOAT_EQ(dagger.damage, arrely.Number("damage") + 60 * arrely.Share("attack_percent"));
    EXPECT_EQ(dagger.damageType, DamageType::PHYSICAL);
    EXPECT_FALSE(arrely.skill.IsReady);
    ExpectSlowed(field, victim, arrely.Share("reduce_movespeed_percent"), arrely.Number("slow_time"));
}

void ArrelysHitsTick(const Learned& arrely) {
    HeroField& field = arrely.field;
    BaseHero& hero = arrely.hero;
    BaseEnemy& victim = field.Foe({5, 0});
    auto hitAndWait = [&](int hits, float seconds) {
        for (int i = 0; i < hits; ++i)
            hero.EventAttack({1, DamageType::DIRECT, AttackType::RANGED, &hero, &victim});
        field.Run(seconds);
    };
    // The three hits burst together once the mark runs out. This wait and the next add up to time
    // + 0.1 s, so the last single hit can open a new mark. The 3 to 1 ratio below would fail if
    // the five hits between were counted.
    hitAndWait(3, arrely.Number("duration") + 0.1f);
    hitAndWait(5, arrely.Number("time") - arrely.Number("duration"));  // the spent mark counts none
    hitAndWait(1, arrely.Number("duration") + 0.1f);
    const auto bursts = field.BlowsOn(victim, AttackType::DAMAGE_BONUS);
    ASSERT_EQ(bursts.size(), 2u);
    EXPECT_FLOAT_EQ(bursts[0].damage, 3 * bursts[1].damage);
    EXPECT_FLOAT_EQ(bursts[1].damage, hero.maxRangedDamage * arrely.Share("attack_percent"));
}

}  // namespace

TEST(Arrely, HerSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(
        HeroType::Arrely,
        {{0,
          ArrelyThrowsFans,
          {"for {duration} s", "{hp_percent}% of its victim's", "adds {time_increase} s",
           "saves {reduce_time} s"}},
         {1, ArrelyIsMissed, {"For {duration} s", "{attack_percent}% more attack, {aspd_bonus}% faster"}},
         {2,
          ArrelyThrowsAVolley,
          {"{damage} damage and {attack_percent}% of their",
           "slows by {reduce_movespeed_percent}% for {slow_time} s"}},
         {3,
          ArrelysHitsTick,
          {"Every {time} s her hits stick for {duration} s", "each for {attack_percent}%"}}});
}
