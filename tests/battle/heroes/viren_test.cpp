/*
 * Checks one hero's four skills against the numbers in their tables and, in a test of its own, his
 * death in mid-leap. CheckHeroSkills is given an index, a check and some phrases for each skill;
 * the check receives the field, the hero and the skill as a Learned. Amounts are computed from
 * Number and Share, while many of the waits are written out in seconds and depend on the timing of
 * the skills.
 */
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"

namespace {

void VirenLeaps(const Learned& viren) {
    HeroField& field = viren.field;
    BaseHero& hero = viren.hero;
    const float damage = viren.Number("damage") + hero.maxHealth * viren.Share("hp_percent");
    BaseEnemy &sound = field.Foe({3.4f, 0}), &weak = field.Foe({3, 0.3f}), &spared = field.Foe({3, -0.3f});
    BaseEnemy &boss = field.Foe({2.6f, 0}), &weakBoss = field.Foe({2.6f, 0.3f}),
              &apart = field.Foe({5.5f, 0});
    for (BaseEnemy* enemy : {&boss, &weakBoss}) enemy->myType.push_back(UnitType::BOSS);
    // The whole leap leaves them just below and just above their limits.
    weak.health = Battlefield::kHealth * viren.Share("hp_enemy_ko") + damage - 1;
    // With a limit of 300 and damage of 100, say, weak starts at 399 and ends at 299, which kills
    // it; spared starts at 401, ends at 301 and lives.
    spared.health = weak.health + 2;
    weakBoss.health = Battlefield::kHealth * viren.Share("hp_boss_ko") + damage - 1;
    boss.health = weakBoss.health + 2;
    hero.health = 1;
    const Vec2 aim = field.spot + Vec2{3, 0};
    hero.OrderSkill(aim, nullptr);
    EXPECT_NEAR(viren.skill.CooldownRemain(), viren.Number("cooldown"), 0.01f);
    field.Run(1);
    // During the leap only the figure travels: flipGo is at the aim after 1 s, while the hero's
    // own position stays behind until he lands.
    EXPECT_EQ(hero.Position(), field.spot);
    EXPECT_LT(Distance(hero.flipGo->WorldPosition(), aim), 0.01f);
    field.Run(0.5f);
    EXPECT_EQ(hero.Position(), aim);
    EXPECT_FALSE(weak.IsDead());
    EXPECT_FALSE(weakBoss.IsDead());
    field.Run(0.3f);
    EXPECT_TRUE(weak.IsDead());
    EXPECT_TRUE(weakBoss.IsDead());
    EXPECT_FALSE(spared.IsDead());
    EXPECT_FALSE(boss.IsDead());
    const auto cuts = field.BlowsOn(sound, AttackType::AOE);
    ASSERT_EQ(cuts.size(), 3u);
    // 0.2 + 0.2 + 0.6 make up the whole damage, so the cuts divide it and do not multiply it.
    for (size_t i = 0; i < 3; ++i) EXPECT_FLOAT_EQ(cuts[i].damage, damage * (i < 2 ? 0.2f : 0.6f));
    EXPECT_EQ(cuts[2].damageType, DamageType::MAGIC);
    EXPECT_EQ(apart.health, apart.maxHealth);
    field.Run(0.4f);
    // Five foes were in reach, apart was not. Each counts with the plain damage, so the finished
    // ones heal no more than the others.
    EXPECT_NEAR(hero.health, std::min(1 + 5 * damage * viren.Share("convert_per"), hero.maxHealth), 0.01f);

    // Into nobody: it neither heals nor hurts him.
    hero.health = 100;
    hero.OrderSkill(field.spot - Vec2{0.5f, 0}, nullptr);
    field.Run(2.3f);
    EXPECT_EQ(hero.health, 100);
}

void VirenMarksHisGround(const Learned& viren) {
    HeroField& field = viren.field;
    BaseHero& hero = viren.hero;
    EXPECT_NEAR(viren.skill.CooldownRemain(), viren.Number("cooldown"), 0.1f);
    BaseSkillHero& leap = *hero.skillModule->GetSkill(0);
    leap.Learn(0), leap.StartCooldown();
    const float plain = hero.maxDamage;
    const float bonus =
        viren.Number("damage") + hero.maxHealth / viren.Number("hp_convert") * viren.Number("damage_bonus");
    // isOn is 1 or 0 and multiplies each expected gain, so one check serves for standing on the
    // ground and for being off it.
    auto expectOnIt = [&](float isOn) {
        EXPECT_NEAR(hero.maxDamage, plain + isOn * bonus, 0.001f);
        EXPECT_NEAR(hero.critChance, isOn * viren.Share("crit_rate"), 0.001f);
        const float own = viren.skill.CooldownRemain(), players = leap.CooldownRemain();
        // No time runs between the readings, so the whole drop in both cooldowns comes from this
        // kill.
        BaseEnemy& victim = field.Foe({0, 6});
        victim.EventGetAttacked({1e9f, DamageType::DIRECT, AttackType::OTHER, &hero, &victim});
        EXPECT_NEAR(own - viren.skill.CooldownRemain(), isOn * viren.Number("reduce_time"), 0.001f);
        EXPECT_NEAR(players - leap.CooldownRemain(), isOn * viren.Number("reduce_time"), 0.001f);
    };
    for (int cast = 0; cast < 2; ++cast) viren.skill.CastByItself(), field.Run(1), expectOnIt(1);
    hero.SetPosition(field.spot + Vec2{3, 0});
    field.Run(0.1f);
    expectOnIt(0);
    hero.SetPosition(field.spot);
    // This is duration + 0.3 s after the second cast (1 + 0.1 + duration - 0.8), and 0.3 s later
    // the bonus is gone. So the ground begins to work 0.3 to 0.6 s after the cast, and a new cast
    // renews the time without doubling the bonus.
    field.Run(viren.Number("duration") - 0.8f);
    expectOnIt(1);
    field.Run(0.3f);
    expectOnIt(0);
}

void VirenHurtsTheWounded(const Learned& viren) {
    HeroField& field = viren.field;
    BaseHero& hero = viren.hero;
    const float bonus = viren.Number("damage_bonus") + hero.maxDamage * viren.Share("atk_per");
    const struct {
        AttackType type;
        float aboveLimit, bonuses;
    } hits[] = {{AttackType::MELEE, -1, 1},
                {AttackType::AOE, -1, 1},
                {AttackType::MELEE, 0, 0},
                {AttackType::RANGED, -1, 0},
                {AttackType::DAMAGE_OVER_TIME, -1, 0}};
    BaseEnemy& enemy = field.Foe({5, 0});
    for (const auto& hit : hits) {
        const float left = enemy.maxHealth * viren.Share("hp_per") + hit.aboveLimit;
        // The limit is judged after the blow's own 10 damage. With a limit of 30 the first foe has
        // 39, is left with 29 and so takes the bonus; left with exactly 30 it would not.
        enemy.health = left + 10;
        hero.EventAttack({10, DamageType::DIRECT, hit.type, &hero, &enemy});
        EXPECT_NEAR(left - enemy.health, hit.bonuses * bonus, 0.01f);
    }
}

void VirenSpins(const Learned& viren) {
    HeroField& field = viren.field;
    BaseHero& hero = viren.hero;
    EXPECT_FALSE(viren.skill.IsReady);
    BaseEnemy& apart = field.Foe({4, 0});
    auto chanceAfter = [&](AttackType type) {
        return ChanceOf([&] {
            apart.health = apart.maxHealth;
            hero.EventAttack({1, DamageType::DIRECT, type, &hero, &apart});
            // Reading and clearing in one step makes every trial start unready; without it one
            // success would count for all later ones.
            return std::exchange(viren.skill.IsReady, false);
        });
    };
    EXPECT_NEAR(chanceAfter(AttackType::MELEE), viren.Share("trigger_rate"), 0.01f);
    EXPECT_EQ(chanceAfter(AttackType::AOE), 0);

    field.Foe({0.5f, 0});
    field.Run(1);
    BaseEnemy& behind = field.Foe(hero.Position() - field.spot + Vec2{0, 0.7f});
    behind.moveSpeed = behind.maxMoveSpeed = 0.001f;
    field.Run(0.1f);
    // The trial blows on apart were melee too and would spoil the check that the spin misses it.
    field.blows.clear();
    viren.skill.SetReady(true);
    ASSERT_TRUE(field.RunUntil([&] { return behind.HasEffect(EffectIdConstants::SLOW); }, 3));
    const Hit spin = field.BlowsOn(behind, AttackType::MELEE).back();
    EXPECT_FLOAT_EQ(spin.damage, viren.Number("damage") + behind.maxHealth * viren.Share("health_percent"));
    EXPECT_EQ(spin.damageType, DamageType::MAGIC);
    EXPECT_FALSE(viren.skill.IsReady);
    EXPECT_TRUE(field.BlowsOn(apart, AttackType::MELEE).empty());
    SkillKit::Silence(&hero, 5);  // no second spin
    ExpectSlowed(field, behind, viren.Share("slow_percent"), viren.Number("slow_time"));
}

}  // namespace

TEST(Viren, HisSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(HeroType::Viren,
                    {{0,
                      VirenLeaps,
                      {"{damage} damage and {hp_percent}% of his health", "enemies below {hp_enemy_ko}%",
                       "bosses below {hp_boss_ko}%", "heals {convert_per}%"}},
                     {1,
                      VirenMarksHisGround,
                      {"for {duration} s: {crit_rate}% more", "{damage} damage",
                       "{damage_bonus} for every {hp_convert} health", "saves {reduce_time} s"}},
                     {2, VirenHurtsTheWounded, {"{damage_bonus} damage and {atk_per}%", "below {hp_per}%"}},
                     {3,
                      VirenSpins,
                      {"{trigger_rate}% of his blows", "{damage} damage and {health_percent}%",
                       "slowing by {slow_percent}% for {slow_time} s"}}});
}

TEST(Viren, KilledInHisLeapHeLiesWhereHeStoodAndIsNotHealed) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Viren, {1});
    field.Foe({3, 0});
    hero.OrderSkill(field.spot + Vec2{3, 0}, nullptr);
    field.Run(0.9f);
    // At 0.9 s his figure is away from his position, which has not moved yet. Death must bring the
    // figure back, and the 2 s after it cover the moment when the healing would have come.
    Battlefield::Kill(hero);
    field.Run(2);
    EXPECT_EQ(hero.myState, StateUnit::DIE);
    EXPECT_EQ(hero.health, 0);
    EXPECT_LT(Distance(hero.flipGo->WorldPosition(), field.spot), 0.01f);
}
