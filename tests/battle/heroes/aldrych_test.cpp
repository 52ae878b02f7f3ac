/*
 * Plays out one hero's four skills on a simulated battlefield and compares damage, timers and
 * stats with the numbers in each skill's table. CheckHeroSkills is handed one function per skill;
 * each works on a Learned bundle, places foes, runs the clock and reads back health, recorded
 * blows or cooldowns. Many waits end just before or just after a deadline, so steps cannot be
 * moved or retimed alone. Two further tests cover how he travels and what interrupts it.
 */
#include "battle/heroes/roster/aldrych.h"

#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"
#include "engine/animation/puppet.h"

namespace {

std::vector<AldrychMinion*> NightShift() {
    std::vector<AldrychMinion*> raised;
    SkillHeroSpawner::Instance()->Object().ForEach<AldrychMinion>([&](auto& one) { raised.push_back(&one); });
    return raised;
}

void AldrychRings(const Learned& aldrych) {
    HeroField& field = aldrych.field;
    BaseHero& hero = aldrych.hero;
    hero.SetDetectingEnemies(false);
    const float damage = aldrych.Number("damage") + hero.maxRangedDamage * aldrych.Share("max_atk_percent");
    BaseEnemy &runner = field.Foe({3, 0}), &weak = field.Foe({3.9f, 0});
    // With one point of health, any blow of the size computed above finishes him. The four foes
    // placed next stand 1.1 further along, and three bones in total must reach them.
    weak.health = 1;
    std::vector<BaseEnemy*> around;
    for (float y : {-0.3f, -0.1f, 0.1f, 0.3f}) around.push_back(&field.Foe({5, y}));
    hero.OrderSkill(field.spot + Vec2{3, 0}, nullptr);
    EXPECT_NEAR(aldrych.skill.CooldownRemain(), aldrych.Number("cooldown"), 0.01f);
    field.Run(0.5f);
    // The order was aimed at (3, 0), yet the runner, now at (0, 3), must still take exactly one
    // blow, between 1.9 s and 2.9 s after it.
    runner.SetPosition(field.spot + Vec2{0, 3});
    field.Run(1.4f);
    EXPECT_EQ(runner.health, runner.maxHealth);
    field.Run(1);
    ASSERT_EQ(field.BlowsOn(runner, AttackType::AOE).size(), 1u);
    EXPECT_FLOAT_EQ(field.BlowsOn(runner, AttackType::AOE)[0].damage, damage);
    int bones = 0;
    for (const BaseEnemy* enemy : around)
        for (const Hit& bone : field.BlowsOn(*enemy, AttackType::RANGED)) {
            EXPECT_FLOAT_EQ(bone.damage, damage * aldrych.Share("damage_second_per"));
            ++bones;
        }
    EXPECT_EQ(bones, 3);
}

void AldrychBorrows(const Learned& aldrych) {
    HeroField& field = aldrych.field;
    BaseHero& hero = aldrych.hero;
    BaseEnemy &victim = field.Foe({2.5f, 0}), &apart = field.Foe({5, 0});
    // At exactly 100 attack a percentage equals points: at 30% the victim drops to 70 and the hero
    // gains 30, so atk_per can be used below as a plain number.
    victim.minDamage = victim.maxDamage = 100;
    const float own = hero.maxRangedDamage;
    ASSERT_TRUE(field.RunUntil([&] { return victim.health < victim.maxHealth; }, 2));
    EXPECT_FLOAT_EQ(field.BlowsOn(victim, AttackType::AOE).at(0).damage,
                    aldrych.Number("damage") + hero.maxHealth * aldrych.Share("hp_per"));
    EXPECT_EQ(apart.health, apart.maxHealth);
    // RunUntil stopped on the blow, so the loan is timed from there: still held 0.1 s before its
    // end, paid back 0.1 s after.
    field.Run(aldrych.Number("time") - 0.1f);
    EXPECT_NEAR(victim.maxDamage, 100 - aldrych.Number("atk_per"), 0.01f);
    EXPECT_NEAR(hero.maxRangedDamage, own + aldrych.Number("atk_per"), 0.01f);
    field.Run(0.2f);
    EXPECT_NEAR(hero.maxRangedDamage, own, 0.01f);
}

void AldrychRaises(const Learned& aldrych) {
    HeroField& field = aldrych.field;
    BaseHero& hero = aldrych.hero;
    hero.SetDetectingEnemies(false);
    auto fell = [&](float distance, bool isMarked) {
        BaseEnemy& enemy = field.Foe({distance, 0});
        field.Run(0.05f);
        if (isMarked) Lay(EffectIdConstants::AldrychMarkEffect, &enemy, 5);
        Battlefield::Kill(enemy);
    };
    BaseEnemy& passer = field.Foe({3, 0});  // the next one is made of him
    field.Run(0.05f);
    passer.ReturnEnemy();
    // Marked but 5 away, this death must raise nobody; at 3 each of the marked deaths raises one,
    // with no chance involved.
    fell(5, true);
    EXPECT_TRUE(NightShift().empty());
    for (int i = 0; i < 3; ++i) fell(3, true);
    ASSERT_EQ(NightShift().size(), 3u);
    AldrychMinion& minion = *NightShift()[0];
    EXPECT_NEAR(minion.health, hero.maxHealth * aldrych.Share("convert_per"), 0.01f);
    EXPECT_NEAR(minion.maxDamage, hero.maxDamage * aldrych.Share("convert_per"), 0.01f);
    BaseEnemy& next = field.Foe({3.6f, 0});
    EXPECT_TRUE(field.RunUntil([&] { return next.health < next.maxHealth; }, 4));
    // Sent back rather than killed, because a death here could raise another minion and spoil the
    // count of two.
    next.ReturnEnemy();
    minion.Object().GetInParents<AldrychRaisedSkeleton>()->Stop();
    field.Run(1.1f);
    EXPECT_EQ(NightShift().size(), 2u);
    for (AldrychMinion* raised : NightShift()) Battlefield::Kill(*raised);
    field.Run(3.2f);
    EXPECT_TRUE(NightShift().empty());

    constexpr int kFallen = 200;
    // Unmarked deaths are left to chance: at a share of 0.3, about 48 to 72 minions would pass.
    // The loop takes 200 × 0.05 = 10 s, so the earliest must last that long, and any minion left
    // from before would distort the share.
    for (int i = 0; i < kFallen; ++i) fell(3, false);
    EXPECT_NEAR(static_cast<float>(NightShift().size()) / kFallen, aldrych.Share("summon_per"), 0.06f);
    for (const AldrychMinion* raised : NightShift()) EXPECT_FALSE(raised->IsDead());
}

void AldrychStaysOn(const Learned& aldrych) {
    HeroField& field = aldrych.field;
    BaseHero& hero = aldrych.hero;
    BaseSkillHero& bell = *hero.skillModule->GetSkill(0);
    bell.Learn(0);
    for (int life = 0; life < 2; ++life) {
        // Started before the blow, so that the death has a running cooldown to replace with
        // skill_active_time. The second life shows that reviving arms the skill again.
        bell.StartCooldown();
        HeroField::Hurt(hero, 1e6f);
        ASSERT_EQ(hero.health, 1);
        EXPECT_EQ(hero.myAnimSkeleton->Skin(), "skin_ghost");
        EXPECT_NEAR(bell.CooldownRemain(), aldrych.Number("skill_active_time"), 0.01f);
        hero.OrderSkill(field.spot, nullptr);
        EXPECT_NEAR(bell.CooldownRemain(), aldrych.Number("skill_active_time"), 0.01f);
        SkillKit::Protect(&hero, 1, 20);  // it does not save him
        field.Run(aldrych.Number("soul_time"));
        EXPECT_FALSE(hero.isDead);
        field.Run(0.2f);
        ASSERT_TRUE(hero.isDead);
        hero.Revive();
        EXPECT_EQ(hero.myAnimSkeleton->Skin(), "aldrych");
    }
}

}  // namespace

TEST(Aldrych, HisSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(
        HeroType::Aldrych,
        {{0,
          AldrychRings,
          {"{damage} magic damage and {max_atk_percent}%", "passes {damage_second_per}% on"}},
         {1,
          AldrychBorrows,
          {"{damage} damage and {hp_per}% of his health", "{time} s he borrows {atk_per}%"}},
         {2, AldrychRaises, {"{summon_per}% of those", "{convert_per}% of his strength"}},
         {3, AldrychStaysOn, {"stays {soul_time} s", "bell is ready every {skill_active_time} s"}}});
}

TEST(Aldrych, HeWalksAShortWayAndCastsAfterALongOne) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Aldrych, {1});
    const Vec2 far = field.spot + Vec2{4, 0};
    hero.Move(field.spot + Vec2{3, 0}, HeroMoveType::STRAIGHT);
    field.Run(0.1f);
    EXPECT_NEAR(hero.Position().x - field.spot.x, 0.1f * hero.moveSpeed, 0.03f);
    hero.SetPosition(field.spot);
    hero.SendTo(far);
    field.Run(0.8f);
    EXPECT_EQ(hero.Position(), field.spot);
    // Ordered 0.8 s into the journey, the skill has to wait: at 1.7 s he has arrived and it is
    // still ready, by 1.9 s it is spent.
    hero.OrderSkill(field.spot + Vec2{2, 0}, nullptr);
    field.Run(0.9f);
    EXPECT_EQ(hero.Position(), far);
    EXPECT_TRUE(hero.skillModule->GetSkill(0)->IsReady);
    field.Run(0.2f);
    EXPECT_FALSE(hero.skillModule->GetSkill(0)->IsReady);
}

TEST(Aldrych, StunnedOrKilledInHisDoorHeStaysWhereHeIs) {
    for (bool isKilled : {false, true}) {
        HeroField field;
        BaseHero& hero = field.Call(HeroType::Aldrych);
        // Equal to the 2 s stun, so the same waits serve both cases: after 1.9 s he is still held,
        // after 2.1 s he can leave again.
        hero.timeRevive = 2;
        const Vec2 far = field.spot + Vec2{4, 0};
        hero.SendTo(far);
        field.Run(0.5f);
        isKilled ? Battlefield::Kill(hero) : void(SkillKit::Stun(&hero, 2));
        field.Run(1.9f);
        EXPECT_EQ(hero.Position(), field.spot);
        field.Run(0.2f);
        hero.SendTo(field.Road(-1));
        field.Run(0.1f);
        EXPECT_NE(hero.Position(), field.spot);
    }
}
