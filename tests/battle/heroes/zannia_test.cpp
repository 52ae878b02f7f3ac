/*
 * Stages fights that bring out the rules of one hero's four skills: whom they reach, how much they
 * change and when it ends. Each check reads its skill's table through Learned and looks shortly
 * before and shortly after an effect should end, so the Run calls belong together: each starts
 * where the last one stopped. The single test hands the checks to CheckHeroSkills together with
 * phrases whose braces name table keys.
 */
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"

namespace {

void ZanniaFlingsHerPot(const Learned& zannia) {
    HeroField& field = zannia.field;
    BaseHero& hero = zannia.hero;
    const float damage = zannia.Number("damage") + hero.maxRangedDamage * zannia.Share("max_atk_percent");
    BaseEnemy &first = field.Foe({3.8f, 0}), &second = field.Foe({4.4f, 0.3f}), &apart = field.Foe({6, 0});
    hero.OrderSkill(first.Position(), nullptr);
    EXPECT_NEAR(zannia.skill.CooldownRemain(), zannia.Number("cooldown"), 0.01f);
    // Burning is expected at burn_time + 0.8 s and gone 0.4 s later, so the pot has to set its
    // foes alight between 0.8 and 1.2 s after the order.
    field.Run(zannia.Number("burn_time") + 0.8f);
    for (BaseEnemy* enemy : {&first, &second}) {
        const auto splashes = field.BlowsOn(*enemy, AttackType::AOE);
        ASSERT_EQ(splashes.size(), 1u);
        EXPECT_FLOAT_EQ(splashes[0].damage, damage);
        EXPECT_EQ(splashes[0].damageType, DamageType::MAGIC);
        EXPECT_FLOAT_EQ(field.BlowsOn(*enemy, AttackType::DAMAGE_OVER_TIME).at(0).damage,
                        enemy->maxHealth * zannia.Share("hp_percent"));
        EXPECT_TRUE(enemy->HasEffect(EffectIdConstants::BURNING));
    }
    field.Run(0.4f);
    EXPECT_FALSE(first.HasEffect(EffectIdConstants::BURNING));
    EXPECT_EQ(apart.health, apart.maxHealth);
}

void ZanniaStrips(const Learned& zannia) {
    HeroField& field = zannia.field;
    BaseHero& hero = zannia.hero;
    const float plain = hero.maxRangedDamage, taken = 50 * zannia.Share("reduce_resistance_percent");
    // What the foe loses the hero gains. With a share of 20%, 50 resistance becomes 40 and her
    // attack rises by 10.
    auto expectAfterHit = [&](BaseEnemy& enemy, float resistance, float gain) {
        hero.EventAttack({1, DamageType::MAGIC, AttackType::RANGED, &hero, &enemy});
        EXPECT_NEAR(enemy.resistance, resistance, 0.001f);
        EXPECT_NEAR(hero.maxRangedDamage, plain + gain, 0.001f);
    };
    expectAfterHit(field.Foe({5, 1}), 0, 0);
    BaseEnemy& enemy = field.Foe({5, 0});
    enemy.resistance = 50;
    expectAfterHit(enemy, 50 - taken, taken);
    field.Run(zannia.Number("duration") - 0.1f);
    expectAfterHit(enemy, 50 - taken, taken);
    field.Run(0.2f);
    // At 0.1 s past the duration another hit changes nothing: the hit before did not renew the
    // theft, and a foe robbed once is not robbed again.
    expectAfterHit(enemy, 50, 0);
    enemy.ReturnEnemy();
    // If the returned foe is handed out again, it must come without any memory of the theft.
    BaseEnemy& fresh = field.Foe({5, 0});
    fresh.resistance = 50;
    expectAfterHit(fresh, 50 - taken, taken);
}

void ZanniaHeatsUp(const Learned& zannia) {
    HeroField& field = zannia.field;
    BaseHero& hero = zannia.hero;
    const float plain = hero.maxRangedDamage, wait = hero.attackTime;
    const float harder = zannia.Number("attack_increase") +
                         hero.resistance / zannia.Number("value_convert1") * zannia.Number("damage_bonus");
    const float faster = zannia.Share("aspd_bonus") + hero.resistance / zannia.Number("value_convert0") *
                                                          zannia.Share("aspd_convert_percent");
    // The second kill only begins the time again.
    for (int kill = 0; kill < 2; ++kill) {
        BaseEnemy& enemy = field.Foe({5, 0});
        hero.EventAttack({1e9f, DamageType::MAGIC, AttackType::RANGED, &hero, &enemy});
        field.Run(zannia.Number("duration") - 0.1f);
        // In the second pass this is 2 * duration - 0.2 s after the first kill, so the gain stands
        // only because the second kill renewed it; the amounts stay those of one kill.
        EXPECT_NEAR(hero.maxRangedDamage, plain + harder, 0.001f);
        // Being faster divides the wait: at 50% faster, 1.2 s becomes 0.8 s.
        EXPECT_NEAR(hero.attackTime, wait / (1 + faster), 0.001f);
    }
    field.Run(0.2f);
    EXPECT_NEAR(hero.maxRangedDamage, plain, 0.001f);
    EXPECT_NEAR(hero.attackTime, wait, 0.001f);
}

void ZanniaMarks(const Learned& zannia) {
    HeroField& field = zannia.field;
    BaseHero& hero = zannia.hero;
    EXPECT_NEAR(zannia.skill.CooldownRemain(), zannia.Number("cooldown"), 0.1f);
    zannia.skill.StopCooldown();
    BaseEnemy& early = field.Foe({2.5f, 0});
    ASSERT_TRUE(field.RunUntil([&] { return !zannia.skill.IsReady; }, 2));
    // The target dies before the skill lands; the skill must then be ready again and not spend its
    // cooldown on nothing.
    Battlefield::Kill(early);
    field.Run(0.6f);
    EXPECT_TRUE(zannia.skill.IsReady);

    BaseEnemy &enemy = field.Foe({2.9f, 0}), &beside = field.Foe({3.3f, 0});
    auto isMarked = [](BaseEnemy& foe) { return foe.HasEffect(EffectIdConstants::ZANNIA_SKILL3_MARK); };
    ASSERT_TRUE(field.RunUntil([&] { return isMarked(enemy) && isMarked(beside); }, 4));
    EXPECT_FLOAT_EQ(field.BlowsOn(enemy, AttackType::AOE).at(0).damage,
                    zannia.Number("damage") + hero.resistance * zannia.Share("percent_convert_resist"));
    BaseSkillHero& pot = *hero.skillModule->GetSkill(0);
    pot.Learn(0);
    auto savedBy = [&](BaseEnemy& foe) {
        // Starting again from the full cooldown makes each difference the saving of this one kill.
        pot.StartCooldown();
        Battlefield::Kill(foe);
        return pot.cooldown() - pot.CooldownRemain();
    };
    field.Run(zannia.Number("duration") - 0.2f);
    EXPECT_NEAR(savedBy(beside), zannia.Number("reduce_time"), 0.001f);
    // Now 0.1 s past the duration, the mark on enemy has run out, so its death saves nothing,
    // though that of beside did 0.3 s before.
    field.Run(0.3f);
    EXPECT_NEAR(savedBy(enemy), 0, 0.001f);
}

}  // namespace

TEST(Zannia, HerSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(HeroType::Zannia,
                    {{0,
                      ZanniaFlingsHerPot,
                      {"{damage} damage and {max_atk_percent}% of her attack",
                       "Burns {hp_percent}% of health a second for {burn_time} s"}},
                     {1, ZanniaStrips, {"{reduce_resistance_percent}% resistance", "for {duration} s"}},
                     {2,
                      ZanniaHeatsUp,
                      {"for {duration} s: {aspd_bonus}% faster",
                       "{aspd_convert_percent}% more for every {value_convert0}",
                       "{attack_increase} attack, and {damage_bonus} more for every {value_convert1}"}},
                     {3,
                      ZanniaMarks,
                      {"{damage} damage and {percent_convert_resist}%", "within {duration} s",
                       "{reduce_time} s sooner"}}});
}
