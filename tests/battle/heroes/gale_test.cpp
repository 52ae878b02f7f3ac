/*
 * Puts Gale's four skills on a HeroField and measures them against his table. Leap follows one
 * ordered jump, DeadlyBlow deals blows by hand and raises his health to steer a skill of chance,
 * Companions switches the bond between him and a barrack on and off, and Stomp lets him fight
 * until his counted blow falls. CheckHeroSkills runs each function with the skill learned and also
 * looks for the given phrases in its description.
 */
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"
#include "battle/soldiers/troop_tower.h"

namespace {

void Leap(const Learned& gale) {
    HeroField& field = gale.field;
    BaseHero& hero = gale.hero;
    const Vec2 place = field.Road(4), aim = place - field.spot;
    // One stands 0.3 inside the edge of the blow and the other 0.9 outside it on the opposite
    // side, so they mark the limits of the region.
    BaseEnemy &near = field.Foe(aim + Vec2{0, gale.Number("region") - 0.3f}),
              &apart = field.Foe(aim + Vec2{0, -gale.Number("region") - 0.9f});
    hero.OrderSkill(place, nullptr);
    // The cooldown begins when the skill is used and not with the order, so it is read as soon as
    // the skill stops being ready.
    ASSERT_TRUE(field.RunUntil([&] { return !gale.skill.IsReady; }, 4));
    EXPECT_NEAR(gale.skill.CooldownRemain(), gale.Number("cooldown"), 0.02f);
    ASSERT_TRUE(field.RunUntil([&] { return near.isStunned; }, 2));
    EXPECT_LT(Distance(hero.Position(), place), 0.11f);
    EXPECT_FLOAT_EQ(field.BlowsOn(near, AttackType::RANGED).at(0).damage,
                    gale.Number("damage") + hero.maxHealth * gale.Share("health_percent"));
    EXPECT_EQ(apart.health, apart.maxHealth);
    // The stun is checked 0.1 s before its end and 0.1 s after it, which pins down its length.
    field.Run(gale.Number("stun_time") - 0.1f);
    EXPECT_TRUE(near.isStunned);
    field.Run(0.2f);
    EXPECT_FALSE(near.isStunned);
}

void DeadlyBlow(const Learned& gale) {
    HeroField& field = gale.field;
    BaseHero& hero = gale.hero;
    BaseEnemy &boss = field.Foe({5, 0}), &other = field.Foe({5, 1});
    auto hit = [&](BaseUnit& unit, AttackType type) {
        hero.EventAttack({100, DamageType::DIRECT, type, &hero, &unit});
    };
    boss.myType = {UnitType::BOSS};
    hero.maxHealth = 10000;  // so much that its share can be told from chance
    hit(other, AttackType::RANGED);
    // The chance grows with his health: at 1% for every 1000, 10000 health adds 10 * 1% = 10
    // points to the basic rate.
    EXPECT_NEAR(ChanceOf([&] { return gale.skill.DecidesToCast(); }),
                gale.Share("trigger_rate") + 10000 / gale.Number("hp_convert") * gale.Share("convert_per"),
                0.008f);
    hero.maxHealth = 100000;  // each time
    hit(boss, AttackType::MELEE);
    // The share is taken from what the blow itself has left: of 1000 health, 100 go first, and a
    // share of 20% then leaves 900 * 0.8 = 720.
    EXPECT_NEAR(boss.health, (boss.maxHealth - 100) * (1 - gale.Share("hp_per")), 0.1f);
    // Even with the chance at its highest a ranged blow must not kill. The melee blow after it
    // does, as this enemy is no boss.
    hit(other, AttackType::RANGED);
    EXPECT_FALSE(other.isDead);
    hit(other, AttackType::MELEE);
    EXPECT_TRUE(other.isDead);
}

void Companions(const Learned& gale) {
    HeroField& field = gale.field;
    BaseHero& hero = gale.hero;
    const float health = hero.maxHealth;
    auto& barrack = dynamic_cast<BarrackTower&>(field.Build(TowerType::Barrack, 0));
    // Health and training time are noted before any time passes, so they are the values without
    // the bond.
    const float training = barrack.timeTrainNewSoldier;
    field.Run(3);
    const Soldier& troop = *field.world.Root().GetInChildren<Soldier>();
    // With 1 all four bonuses must be present and with 0 none of them. Checking them together
    // shows that soldier, barrack and hero gain and lose the bond at the same moment.
    auto expect = [&](float times) {
        EXPECT_FLOAT_EQ(troop.maxDamage, troop.maxDamageInit + times * gale.Number("damage_bonus"));
        EXPECT_FLOAT_EQ(troop.attackTime,
                        troop.maxAttackTime / (1 + times * gale.Share("attack_speed_percent")));
        EXPECT_FLOAT_EQ(barrack.timeTrainNewSoldier, training - times * gale.Number("respawn_time"));
        EXPECT_NEAR(hero.maxHealth, health * (1 + times * gale.Share("health_bonus")), 0.01f);
    };
    expect(1);
    // No time runs between silencing him and the check, so the bonuses have to go and return at
    // once.
    hero.SetSilenced(true);
    expect(0);
    hero.SetSilenced(false);
    expect(1);
    Battlefield::Kill(hero);
    expect(0);
    field.Run(hero.timeRevive + 0.2f);
    expect(1);
    hero.SendTo(field.Road(7));
    field.Run(6);
    expect(0);
    hero.SendTo(field.spot);
    field.Run(6);
    expect(1);
    // The barrack and its soldier must not be read once it is sold, so only his own health is
    // checked, which has to fall back as well.
    Battlefield::Sell(barrack);  // beside him
    field.Run(0.1f);
    EXPECT_NEAR(hero.maxHealth, health, 0.01f);
}

void Stomp(const Learned& gale) {
    HeroField& field = gale.field;
    BaseHero& hero = gale.hero;
    BaseEnemy& foe = field.Foe({0.6f, 0});
    field.Run(1);
    // Placed relative to where he stands after a second of fighting, so the distance of 1.3 is
    // right even if he has moved towards the foe.
    BaseEnemy& beside = field.Foe(hero.Position() - field.spot + Vec2{0, 1.3f});
    beside.moveSpeed = beside.maxMoveSpeed = 0.001f;
    ASSERT_TRUE(field.RunUntil([&] { return beside.isSilent; }));
    // The stomp takes the place of one blow in the count: with a stack of 5, the foe has felt four
    // ordinary blows by then.
    EXPECT_EQ(field.BlowsOn(foe, AttackType::MELEE).size(), gale.Number("stack") - 1);
    EXPECT_FLOAT_EQ(field.BlowsOn(beside, AttackType::AOE).at(0).damage,
                    hero.maxHealth * gale.Share("health_percent"));
    ExpectSlowed(field, beside, gale.Share("slow_percent"), gale.Number("time_expire"));
    // ExpectSlowed has let time_expire pass, so the silence must have ended together with the
    // slow.
    EXPECT_FALSE(beside.isSilent);
}

}  // namespace

TEST(Gale, HisSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(
        HeroType::Gale,
        {{0, Leap, {"{damage} damage and {health_percent}% of his health", "Stuns for {stun_time} s"}},
         {1,
          DeadlyBlow,
          {"{trigger_rate}% of his blows", "{convert_per}% more for every {hp_convert} health",
           "lose {hp_per}%"}},
         {2,
          Companions,
          {"{health_bonus}% health", "{damage_bonus} attack", "{attack_speed_percent}% faster",
           "{respawn_time} s sooner"}},
         {3,
          Stomp,
          {"One blow in {stack}", "{health_percent}% of his health",
           "slows by {slow_percent}% and silences for {time_expire} s"}}});
}
