/*
 * Tries out four skills of a hero who helps others: she shields and strengthens allies, shares
 * power with towers, raises the fallen and heals the wounded. Three of the checks put allies
 * inside and outside a skill's range, so that its reach is tested along with its amounts. The last
 * test counts her casts through CastSignal, the same signal that TowersShare raises by hand in
 * place of real casts.
 */
#include "battle/heroes/roster/zivado.h"
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"

namespace {

void Blessing(const Learned& zivado) {
    HeroField& field = zivado.field;
    BaseHero& hero = zivado.hero;
    BaseHero& near = field.Call(HeroType::Lucius, {}, {zivado.Number("range") - 0.1f, 0});
    BaseHero& far = field.Call(HeroType::Gale, {}, {-zivado.Number("range") - 0.4f, 0});
    BaseEnemy& foe = field.Foe({6, 0});
    hero.OrderSkill(hero.Position(), nullptr);
    ASSERT_TRUE(field.RunUntil([&] { return near.IsImmortal(); }, 1));
    EXPECT_TRUE(hero.IsImmortal());
    EXPECT_FALSE(far.IsImmortal());
    near.EventAttack({1, DamageType::DIRECT, AttackType::MELEE, &near, &foe});
    // The extra damage is measured by the attack of the one who blessed, not by that of the hero
    // who strikes.
    EXPECT_FLOAT_EQ(field.BlowsOn(foe, AttackType::DAMAGE_BONUS).at(0).damage,
                    hero.maxRangedDamageInit * zivado.Share("bonus_attack_percent"));
    EXPECT_TRUE(foe.HasEffect(EffectIdConstants::SLOW));
    field.Run(zivado.Number("time_expire") - 0.1f);
    EXPECT_TRUE(near.IsImmortal());
    field.Run(0.2f);
    EXPECT_FALSE(near.IsImmortal());
    EXPECT_TRUE(near.myEffects.empty());
}

void TowersShare(const Learned& zivado) {
    HeroField& field = zivado.field;
    BaseHero& hero = zivado.hero;
    const float bonus = zivado.Number("attack_damage") +
                        hero.maxHealth / zivado.Number("hp_per_lifesteal") * zivado.Number("damage_bonus");
    BaseTower& early = field.Build(TowerType::Archer, 0);
    const float plain = early.maxRangedDamage;
    BaseEnemy& foe = field.Foe({2.2f, 0});
    // With 100 at both ends, the reduced attack can be read as a percentage: taking 20% leaves 80.
    foe.minDamage = foe.maxDamage = 100;
    for (int cast = 0; cast < zivado.Number("count"); ++cast) {
        // Checked before each cast, the last one too: with a count of 5, four casts change nothing
        // and the fifth brings the bonus.
        EXPECT_EQ(early.maxRangedDamage, plain);
        hero.Get<CastSignal>()->NotifyCast();
    }
    EXPECT_FLOAT_EQ(early.maxRangedDamage, plain + bonus);
    field.Run(4);  // several of her shots
    EXPECT_FLOAT_EQ(foe.maxDamage, 100 - zivado.Number("reduce_atk_percent"));
    BaseTower& late = field.Build(TowerType::Archer, 0);
    // With the 4 s already run, this ends 0.1 s before the bonus does; a tower built in the
    // meantime must have it too.
    field.Run(zivado.Number("time_expire") - 4.1f);
    EXPECT_FLOAT_EQ(late.maxRangedDamage, plain + bonus);
    EXPECT_FLOAT_EQ(foe.maxDamage, 100);  // from the first shot on, and not again afterwards
    field.Run(0.2f);
    for (const BaseTower* tower : {&early, &late, &field.Build(TowerType::Archer, 0)})
        EXPECT_FLOAT_EQ(tower->maxRangedDamage, plain);
}

void Waking(const Learned& zivado) {
    HeroField& field = zivado.field;
    BaseHero& hero = zivado.hero;
    const float range = zivado.Number("range");
    // Lydia is just out of reach and stays dead. Lucius is to rise, Gale as well only when count
    // is 2, and Daena in neither case.
    BaseHero* fallen[] = {&field.Call(HeroType::Lydia, {}, {range + 0.1f, 0}),
                          &field.Call(HeroType::Lucius, {}, {range - 0.1f, 0}),
                          &field.Call(HeroType::Gale, {}, {0, 2}), &field.Call(HeroType::Daena, {}, {0, -2})};
    // A revival time of 1000 s keeps them from rising by themselves during the test.
    for (BaseHero* other : fallen) other->timeRevive = 1000, Battlefield::Kill(*other);
    field.Foe({2.2f, 0});
    hero.attackTime = 0.6f;  // her next shot cuts the cast off
    EXPECT_NEAR(zivado.skill.CooldownRemain(), zivado.Number("cooldown"), 0.01f);
    // The full wait has been checked, so it is cut to 1 s here. Lucius must still be dead at 1.9 s
    // and up by 4.1 s, which means that a broken cast is followed by another.
    zivado.skill.StartCooldown(1);
    field.Run(1.9f);
    EXPECT_TRUE(fallen[1]->isDead);
    ASSERT_TRUE(field.RunUntil([&] { return !fallen[1]->isDead; }, 2.2f));
    EXPECT_TRUE(fallen[0]->isDead);
    EXPECT_TRUE(fallen[3]->isDead);
    EXPECT_EQ(!fallen[2]->isDead, zivado.Number("count") == 2);
    EXPECT_FLOAT_EQ(fallen[1]->maxDamage, fallen[1]->maxDamageInit * (1 + zivado.Share("attack_percent")));
    EXPECT_FLOAT_EQ(fallen[1]->critChance, zivado.Share("increase_crit_rate"));
    EXPECT_FALSE(zivado.skill.IsReady);
    field.Run(zivado.Number("time_expire") + 0.1f);
    EXPECT_FLOAT_EQ(fallen[1]->maxDamage, fallen[1]->maxDamageInit);
}

void Soup(const Learned& zivado) {
    HeroField& field = zivado.field;
    BaseHero& hero = zivado.hero;
    BaseHero &weakest = field.Call(HeroType::Lucius, {}, {3, 0}),
             &weak = field.Call(HeroType::Gale, {}, {-2, 0});
    BaseHero& far = field.Call(HeroType::Daena, {}, {-zivado.Number("range") - 0.5f, 0});
    EXPECT_FALSE(zivado.skill.IsReady);
    zivado.skill.StopCooldown();
    field.Run(0.1f);
    HeroField::Hurt(far, far.health - 1);
    // Leaves him 1% of his health above the limit: at a limit of 40% he loses 59% and keeps 41%,
    // which must not set off the skill.
    HeroField::Hurt(weak, weak.maxHealth * (0.99f - zivado.Share("lifesteal_percent")));
    EXPECT_TRUE(zivado.skill.IsReady);
    const float before = weak.health;
    HeroField::Hurt(weakest, weakest.health - 10);
    EXPECT_FALSE(zivado.skill.IsReady);
    BaseEnemy& foe = field.Foe({3.8f, 0});
    ASSERT_TRUE(field.RunUntil([&] { return foe.isStunned; }, 1));
    const float healed = zivado.Number("health_bonus") + hero.maxRangedDamage * zivado.Share("health_regen");
    EXPECT_FLOAT_EQ(weakest.health, 10 + healed);
    // The limit only decides when she starts. With a quantity above 1 weak is healed too, though
    // he is above it.
    EXPECT_FLOAT_EQ(weak.health,
                    zivado.Number("quantity") > 1 ? std::min(before + healed, weak.maxHealth) : before);
    EXPECT_EQ(hero.health, hero.maxHealth);
    EXPECT_EQ(far.health, 1);
    EXPECT_FLOAT_EQ(field.BlowsOn(foe, AttackType::AOE).at(0).damage,
                    weakest.health * zivado.Share("hp_percent"));
}

}  // namespace

TEST(Zivado, HerSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(
        HeroType::Zivado,
        {{0,
          Blessing,
          {"For {time_expire} s", "{bonus_attack_percent}% of her attack", "slow by {slow_percent}%",
           "Reach {range}"}},
         {1,
          TowersShare,
          {"Every {count} skills", "{attack_damage} attack, and {damage_bonus} for every {hp_per_lifesteal}",
           "health, for {time_expire} s", "{reduce_atk_percent}% attack for {reduce_time} s"}},
         {2,
          Waking,
          {"{attack_percent}% more attack and {increase_crit_rate}% more critical hits for {time_expire} s"}},
         {3,
          Soup,
          {"Heals {quantity} wounded allies by {health_bonus} and {health_regen}%",
           "{hp_percent}% of that health", "stunned for {time_expire} s"}}});
}

TEST(Zivado, EachOfHerThreeCastsCountsAndSheSearchesOnAfterHerOwnFall) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Zivado, {1, 1, 1, 1});
    BaseHero& other = field.Call(HeroType::Lucius, {}, {2, 0});
    int casts = 0;
    hero.Get<CastSignal>()->skillCast += {nullptr, "count", [&] { ++casts; }};
    hero.timeRevive = 3, other.timeRevive = 1000;
    Battlefield::Kill(hero), Battlefield::Kill(other);
    // The cooldown ends while she lies dead. She rises at 3 s, so there is no cast by 2.9 s, and
    // raising the other is the first.
    hero.skillModule->GetSkill(2)->StartCooldown(0.5f);
    field.Run(2.9f);
    EXPECT_EQ(casts, 0);
    EXPECT_TRUE(field.RunUntil([&] { return !other.isDead; }, 4));
    hero.skillModule->GetSkill(3)->StopCooldown();
    hero.SetHealth(10, 0);
    // Her own wound brings the second cast; the ordered skill below is the third and counts at
    // once, before any time runs.
    HeroField::Hurt(hero, 1);
    field.Run(1);
    hero.OrderSkill(hero.Position(), nullptr);
    EXPECT_EQ(casts, 3);
}
