// Every skill of the enemies up to the shore, and how those shoot who shoot.
#include "battle/bullets/enemy_hazards.h"
#include "battle/bullets/enemy_shells.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/bosses/idol.h"
#include "battle/enemies/bosses/shelf_dragon_skills.h"
#include "battle/enemies/enemy_field.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/wave_controller.h"
#include "engine/animation/puppet.h"
#include "engine/scene/scene_file.h"

namespace {

using Case = const EnemyCase&;
using enum AttackType;
using enum DamageType;

// Gathers pointers to the things of one type that are in the scene now. It is a snapshot: call it
// again after time has run.
template <class T>
std::vector<T*> AllOut(EnemyField& field) {
    std::vector<T*> found;
    field.world.Root().ForEach<T>([&](T& thing) { found.push_back(&thing); });
    return found;
}

// A friend so far from that one, on the side where nobody fights.
BaseUnit& FriendBeside(Case x, const BaseUnit& unit, float distance) {
    // Friend takes a place relative to the fighting spot, so the spot is subtracted first. A
    // negative distance puts him below: for a unit at the spot plus (1, 0), a distance of -3 gives
    // (1, -3).
    return x.field.Friend(unit.Position() - x.field.spot + Vec2{0, distance});
}

// It holds from now on for about so long, of which `passed` seconds may be over.
void ExpectLasts(Case x, const std::function<bool()>& holds, float time, float passed = 0.8f) {
    // The effect usually began before this call, while the cast was still ending, so the lower
    // bound is looser than the upper. For a time of 2 seconds and the default allowance, anything
    // from 1.2 to 2.05 passes.
    const float from = x.field.Now();
    ASSERT_TRUE(holds());
    x.field.RunUntil([&] { return !holds(); });
    EXPECT_LE(x.field.Now() - from, time + 0.05f);
    EXPECT_GE(x.field.Now() - from, time - passed);
}

// The next tick of fire or poison on him.
void ExpectTick(Case x, const BaseUnit& unit, float damage) {
    // A tick that came before this call is found as well, since the list of blows is searched from
    // its start. Clear the list first if an older one could mislead.
    ASSERT_TRUE(x.field.RunUntil([&] { return !x.HitsOn(unit, DAMAGE_OVER_TIME).empty(); }, 2));
    EXPECT_NEAR(x.HitsOn(unit, DAMAGE_OVER_TIME)[0].damage, damage, damage / 100);
}

// One cast hits who stands within the radius, and nobody beyond. The answer is one who was hit.
BaseUnit& ExpectSweep(Case x, float radius, float damage, DamageType type, AttackType attack = AOE) {
    // The two stand close to the edge on either side: for a radius of 2, one at 1.8 and the other
    // at 2.7. A wrong radius soon catches the one or misses the other.
    BaseUnit& near = FriendBeside(x, x.enemy, -(radius - 0.2f));
    BaseUnit& far = FriendBeside(x, x.enemy, -(radius + 0.7f));
    x.field.BeginCast(x.skill);
    // Must follow the start of the cast, so that blows dealt before it are not taken for the
    // skill's own.
    x.field.blows.clear();
    x.field.RunUntil([&] { return !x.HitsOn(near, attack).empty(); }, 3);
    // A little more time lets a second hit or a late one on the far friend show before the checks.
    x.field.Run(0.1f);
    x.ExpectHit(near, damage, type, attack);
    // Asks for full health and not for blows of one kind, so damage of any sort on the far friend
    // fails.
    EXPECT_EQ(far.health, far.maxHealth);
    return near;
}

// Few tries, because each leaves effects behind.
float ShareOf(const std::function<bool()>& holds) {
    // With 400 independent tries at even odds, the share strays by about 0.025 as a rule, so the
    // margin of 0.07 used with it is nearly three times that.
    constexpr int kTries = 400;
    int times = 0;
    for (int i = 0; i < kTries; ++i) times += holds();
    return static_cast<float>(times) / kTries;
}

// Of many such hits by the enemy, about so many have that consequence.
void ExpectChance(Case x, AttackType attack, float chance, const std::function<bool()>& follows) {
    // Each try starts with a blocker free of effects and at full health. Otherwise one success
    // would be counted again in every later try.
    auto strikes = [&] {
        x.blocker.RemoveAllEffect();
        x.blocker.health = x.blocker.maxHealth;
        x.enemy.EventAttack({1, PHYSICAL, attack, &x.enemy, &x.blocker});
        return follows();
    };
    // For a chance of 0.3, from 92 to 148 successes in 400 pass.
    EXPECT_NEAR(ShareOf(strikes), chance, 0.07);
}

// Tells what is left of a hit of 1000 after all the unit's defences: 1000 means none, 0 means
// immunity. It really wounds, so each call changes the unit. The hit has no attacker, so nothing
// can answer it.
float Loses(BaseUnit& unit, DamageType type) {
    const float before = unit.health;
    unit.EventGetAttacked({1000, type, OTHER, nullptr, &unit});
    return before - unit.health;
}

TEST(EnemySkills, OfTheFirstLands) {
    CheckEnemySkills({
        {0, 0,
         [](Case x) {
             auto isPoisoned = [&] { return x.blocker.HasEffect<PoisonEffect>(); };
             ExpectChance(x, RANGED, x.data.Ratio(), isPoisoned);
             // The same enemy also strikes at close range, and those blows must never poison.
             ExpectChance(x, MELEE, 0, isPoisoned);
         }},
        {1, 0,
         [](Case x) {
             x.Cast();
             // A fixed part and a share of the victim's full health: 20 and a tenth of 1000 would
             // make 120.
             x.ExpectHit(x.blocker, x.data.value + x.data.Ratio() * x.blocker.maxHealth, PHYSICAL, MELEE);
             ExpectLasts(
                 x, [&] { return x.blocker.isStunned; }, x.data.time);
         }},
        {2, 0,
         [](Case x) {
             const Vec2 place = x.enemy.Position();
             // An odd value set by hand, so that the one who follows can be seen to inherit it and
             // not to have it from his own row.
             x.enemy.HealthIncrease = 0.5f;
             Battlefield::Kill(x.enemy);
             // At 0.9 seconds the fallen one is still the only enemy in the scene, and by 1.05 the
             // archer must be there, so he comes one second after the death.
             x.field.Run(0.9f);
             EXPECT_EQ(AllOut<BaseEnemy>(x.field).size(), 1u);
             x.field.Run(0.15f);
             // The newest enemy is at the end of the list.
             const BaseEnemy& archer = *EnemySpawner::Instance()->enemiesOnField.back();
             EXPECT_EQ(archer.id, 0);
             EXPECT_LT(Distance(archer.Position(), place), 0.3f);
             EXPECT_EQ(archer.HealthIncrease, 0.5f);
         }},
        {3, 0,
         [](Case x) {
             BaseEnemy &hurt = x.field.Foe({0, 1}), &well = x.field.Foe({0, -1}), &far = x.field.Foe({0, 4});
             hurt.health = far.health = 500;
             x.Cast();
             // Healing travels as a hit with negative damage, of the direct kind so that no armor
             // lessens it. The unhurt neighbour gets none although he is just as near, and the far
             // one is out of reach.
             x.ExpectHit(hurt, -x.data.value, DIRECT, DAMAGE_OVER_TIME);
             EXPECT_TRUE(x.HitsOn(well, DAMAGE_OVER_TIME).empty());
             EXPECT_EQ(far.health, 500);
         },
         true},
        {4, 0,
         [](Case x) {
             x.Cast();
             x.ExpectHit(x.blocker, x.data.value, PHYSICAL, MELEE);
             ExpectTick(x, x.blocker, x.data.valuePerTime);
         }},
        {5, 0,
         [](Case x) {
             // First just above the threshold and then just below. With a ratio of 0.5 that is 52
             // and then 48 percent of full health, and only the second may quicken him.
             for (float part : {x.data.Ratio() + 0.02f, x.data.Ratio() - 0.02f}) {
                 x.enemy.health = x.enemy.maxHealth * part;
                 // Setting the health alone tells the enemy nothing; it takes a real hit to make
                 // him look at it.
                 HeroField::Hurt(x.enemy, 1);
                 x.field.Run(0.1f);
                 const float faster = part < x.data.Ratio() ? x.data.Ratio1() : 0;
                 // Speed is turned into time by division: half as fast again makes 3 seconds into
                 // 2, not into 1.5.
                 EXPECT_NEAR(x.enemy.attackTime, x.enemy.maxAttackTime / (1 + faster), 1e-3);
             }
         }},
        {6, 0,
         [](Case x) {
             x.Cast();
             x.ExpectHit(x.blocker, x.data.value, PHYSICAL, RANGED);
         }},
        {7, 0,
         [](Case x) {
             // He stands one unit from the target, not from the enemy, because the spell spreads
             // from the one it strikes.
             BaseUnit& next = FriendBeside(x, x.blocker, -1);
             x.Cast();
             x.ExpectHit(x.blocker, x.data.value, MAGIC, RANGED);
             x.ExpectHit(next, x.data.value * x.data.Ratio(), MAGIC, RANGED);
         }},
        {8, 0,
         [](Case x) { EXPECT_TRUE(ExpectSweep(x, x.data.region, x.data.value, DIRECT, RANGED).isStunned); },
         true},
        {9, 0,
         [](Case x) {
             EXPECT_TRUE(ExpectSweep(x, x.data.range, x.data.value, DIRECT).isStunned);
             // The sweep falls twice on the one who blocks, and both blows have to be in by the
             // time the helper returns.
             EXPECT_EQ(x.HitsOn(x.blocker, AOE).size(), 2u);
         },
         true},
        {9, 1, [](Case x) { EXPECT_TRUE(ExpectSweep(x, x.data.range, kKnockOutDamage, KO).IsDead()); }, true},
        {33, 0,
         [](Case x) {
             // The hit itself sets the skill off. The change of gait starts with it and must be
             // undone once the slowing has ended.
             HeroField::Hurt(x.enemy, 1);
             EXPECT_TRUE(x.enemy.usesSkillGait);
             ExpectSlowed(x.field, x.enemy, x.data.Ratio(), x.data.time);
             EXPECT_FALSE(x.enemy.usesSkillGait);
         }},
    });
}

TEST(EnemySkills, OfTheSands) {
    CheckEnemySkills({
        {11, 0,
         [](Case x) {
             // He waits outside and is brought in only after the ground has stopped burning, so
             // any tick on him would come from a patch that outlived its time.
             BaseUnit& late = FriendBeside(x, x.enemy, -3);
             x.Cast();
             ExpectTick(x, x.blocker, x.data.valuePerTime);
             // The first tick has already come, so the patch is older than this wait and must be
             // over at the end of it.
             x.field.Run(x.data.time1);
             late.SetPosition(x.enemy.Position());
             x.field.Run(1);
             EXPECT_TRUE(x.HitsOn(late, DAMAGE_OVER_TIME).empty());
         }},
        {12, 0,
         [](Case x) {
             BaseEnemy &near = x.field.Foe({0, 1}), &far = x.field.Foe({0, 4});
             // The silence is far longer than the test, so only the cast can have lifted it.
             SkillKit::Silence(&near, 60);
             x.Cast();
             EXPECT_FALSE(near.isSilent);
             EXPECT_NEAR(near.attackTime, near.maxAttackTime / (1 + x.data.Ratio()), 1e-3);
             EXPECT_EQ(far.attackTime, far.maxAttackTime);
             ExpectLasts(
                 x, [&] { return near.attackTime < near.maxAttackTime - 0.01f; }, x.data.time);
         }},
        {14, 0,
         [](Case x) {
             BaseUnit& near = FriendBeside(x, x.blocker, -0.6f);
             // The tick is a share of the victim's full health, and a round number of his own
             // tells him apart from the blocker: a ratio of 0.02 would give 100.
             near.maxHealth = near.health = 5000;
             x.Cast();
             x.ExpectHit(near, x.data.value, MAGIC, AOE);
             ExpectTick(x, near, 5000 * x.data.Ratio());
         }},
        {15, 0,
         [](Case x) {
             BaseUnit& near = FriendBeside(x, x.blocker, -0.6f);
             x.field.BeginCast(x.skill);
             // All five must be in the air together; the pips come only where one of them lands.
             EXPECT_TRUE(x.field.RunUntil([&] { return AllOut<Pomegranate>(x.field).size() == 5; }, 1));
             ASSERT_TRUE(x.field.RunUntil([&] { return near.health < near.maxHealth; }, 1));
             // The moment of the first wound is caught, when one has burst and the others have not
             // yet left anything.
             EXPECT_EQ(AllOut<PomegranatePips>(x.field).size(), 1u);
             x.ExpectHit(near, x.data.value, PHYSICAL, AOE);
             ExpectSlowed(x.field, near, x.data.Ratio(), x.data.time);
         }},
        {16, 0,
         [](Case x) {
             BaseEnemy &near = x.field.Foe({0, 1.5f}), &far = x.field.Foe({0, 4});
             x.Cast();
             // Magic still hurts the protected one in full, and the far friend stays open to
             // blows, so the protection is against one kind of damage and has a limit of reach.
             EXPECT_EQ(Loses(near, MAGIC), 1000);
             EXPECT_EQ(Loses(far, PHYSICAL), 1000);
             ExpectLasts(
                 x, [&] { return Loses(near, PHYSICAL) == 0; }, x.data.time);
         }},
        {16, 1,
         [](Case x) {
             // The blocker, five friends and the hero make seven possible targets for five dishes,
             // so somebody has to be left out.
             std::vector<BaseUnit*> all{&x.blocker};
             for (float aside : {-2.0f, -1.0f, 0.0f, 1.0f, 2.0f}) all.push_back(&x.field.Friend({aside, 2}));
             BaseHero& hero = x.field.Call(HeroType::Gale, {}, {0, -3});
             x.field.Watch(hero);
             auto dishes = [&] { return AllOut<IdolDish>(x.field); };
             // The blocker is also hit by ordinary attacks, so only hits with the skill's own
             // damage and kind count as served.
             auto served = [&](BaseUnit* unit) {
                 return std::ranges::count_if(x.field.blows, [&](const Hit& hit) {
                     return hit.target == unit && hit.damage == x.data.value && hit.damageType == MAGIC;
                 });
             };
             // Five of the seven, and the hero first; but he steps aside.
             x.field.BeginCast(x.skill);
             x.field.Run(1);
             // One second into the cast the marks are laid. This place is kept because the dish
             // must come down on it and not on the hero.
             const Vec2 mark = hero.Position();
             hero.SetPosition(mark + Vec2{0, -1.5f});
             // Stunned, he cannot walk back to his old place or strike on his own while the dish
             // falls.
             SkillKit::Stun(&hero, 3);
             ASSERT_TRUE(x.field.RunUntil([&] { return !dishes().empty(); }, 0.7f));
             ASSERT_EQ(dishes().size(), 5u);
             EXPECT_EQ(dishes()[0]->target, &hero);
             // The dish still names the hero as its target but starts from above his old place,
             // two to the right and ten up, so the mark does not follow him.
             EXPECT_EQ(dishes()[0]->Position(), (mark + Vec2{2, 10}));
             x.field.Run(1);
             // Five dishes fall and one misses, which leaves four served among the other six.
             EXPECT_EQ(std::ranges::count_if(all, served), 4);
             EXPECT_EQ(served(&hero), 0);

             // Stunned before its warning, it has no marks to drop anything on.
             x.field.BeginCast(x.skill);
             SkillKit::Stun(&x.enemy, 0.5f);
             EXPECT_FALSE(x.field.RunUntil([&] { return !dishes().empty(); }, 2));
         }},
        {16, 2,
         [](Case x) {
             // Exactly on the threshold, the first hit still does its full damage and takes it
             // below. The next is swallowed and starts the change, so a single great blow cannot
             // be cut short but cannot skip the change either.
             x.enemy.health = x.enemy.maxHealth * x.data.Ratio();
             EXPECT_EQ(Loses(x.enemy, DIRECT), 1000) << "the hit that takes it below";
             EXPECT_EQ(Loses(x.enemy, DIRECT), 0) << "the one that begins the change";
             EXPECT_TRUE(dynamic_cast<Idol&>(x.enemy).hasBegunChange);
         }},
    });
}

TEST(EnemySkills, OfTheKeeperAndTheFrost) {
    CheckEnemySkills({
        {17, 0, [](Case x) { ExpectSweep(x, 1.8f, x.data.value, PHYSICAL); }},
        {17, 1,
         [](Case x) {
             x.Cast();
             EXPECT_NEAR(x.enemy.attackTime, x.enemy.maxAttackTime / (1 + x.data.Ratio()), 1e-3);
             ExpectLasts(
                 x, [&] { return x.enemy.attackTime < x.enemy.maxAttackTime - 0.01f; }, x.data.time);
         }},
        {17, 2,
         [](Case x) {
             // The damage is noted before anything happens, because the gain is measured against
             // it.
             const float damage = x.enemy.maxDamage, from = x.field.Now();
             auto isHarder = [&] { return x.enemy.maxDamage > damage + 0.1f; };
             auto burns = [&] { return x.blocker.HasEffect<BurningEffect>(); };
             // Reading the row again starts the wait anew, so the time to the change can be
             // compared with the cooldown from here on.
             x.skill.ReadRow(x.data);
             ASSERT_TRUE(x.field.RunUntil(isHarder));
             EXPECT_NEAR(x.field.Now() - from, x.data.cooldown, 0.05);
             EXPECT_NEAR(x.enemy.maxDamage, damage * (1 + x.data.Ratio()), 0.1);
             ExpectChance(x, MELEE, x.data.Ratio2(), burns);
             // Only his plain strikes set on fire; his sweeps do not.
             ExpectChance(x, AOE, 0, burns);
             // The tick is a share of health. Up to 100 blows of 1 take at most half a percent of
             // 20000, which stays within the one percent that ExpectTick allows.
             x.blocker.health = 20000;
             // The fire comes by chance, so he strikes until it takes; the limit keeps the test
             // from running forever if it never does.
             for (int i = 0; i < 100 && !burns(); ++i)
                 x.enemy.EventAttack({1, PHYSICAL, MELEE, &x.enemy, &x.blocker});
             x.field.blows.clear();
             ExpectTick(x, x.blocker, 20000 * x.data.Ratio1());

             // Nothing of it goes into his next life.
             x.enemy.ReturnEnemy();
             // Enemies are used again. The check that it is the same object matters, since a fresh
             // one could not show what the old life left behind.
             ASSERT_EQ(&x.field.Meet(17), &x.enemy);
             ExpectChance(x, MELEE, 0, burns);
         }},
        {18, 0,
         [](Case x) {
             x.Cast();
             x.ExpectHit(x.blocker, x.enemy.maxDamage * x.data.Ratio(), PHYSICAL, MELEE);
             ExpectLasts(
                 x, [&] { return x.blocker.isSilent; }, x.data.time);

             x.enemy.ReturnEnemy();
             x.field.Run(2);
             ASSERT_EQ(&x.field.Meet(18), &x.enemy);
             // In his second life he has another strength, and the skill must use that and not a
             // number kept from the first.
             x.enemy.maxDamage = 500;
             x.Cast();
             x.ExpectHit(x.blocker, 500 * x.data.Ratio(), PHYSICAL, MELEE);
         }},
        {19, 0,
         [](Case x) {
             x.skill.ReadRow(x.data);
             auto shotsUntilReady = [&] {
                 int shots = 0;
                 x.skill.SetReady(false);
                 // Each round deals one melee blow and one shot but counts as one. If melee blows
                 // counted towards the skill too, it would be ready in about half the rounds. The
                 // limit of 20 ends a count that never comes.
                 for (; !x.skill.isReady && shots < 20; ++shots)
                     for (AttackType attack : {MELEE, RANGED})
                         x.enemy.EventAttack({1, PHYSICAL, attack, &x.enemy, &x.blocker});
                 return static_cast<float>(shots);
             };
             // The first count comes out one short of the row's number and later ones are whole:
             // for a value of 5, four and then five.
             EXPECT_EQ(shotsUntilReady(), x.data.value - 1);
             EXPECT_EQ(shotsUntilReady(), x.data.value);
             x.Cast();
             x.field.Run(0.3f);
             EXPECT_EQ(x.HitsOn(x.blocker, RANGED).size(), 1u);
             // The shot hits once with its usual damage, and the extra comes beside it as a
             // separate magic hit.
             x.ExpectHit(x.blocker, x.enemy.maxRangedDamage * x.data.Ratio(), MAGIC, DAMAGE_BONUS);
         }},
        {20, 0,
         [](Case x) {
             // Both are measured before the cast, so his own armor and resistance are already in
             // the numbers. If a blow took 800 and the ratio is 0.4, it must take 480 afterwards,
             // while a spell takes what it did.
             const float blow = Loses(x.enemy, PHYSICAL), spell = Loses(x.enemy, MAGIC);
             x.Cast();
             EXPECT_NEAR(Loses(x.enemy, PHYSICAL), blow * (1 - x.data.Ratio()), 0.1);
             EXPECT_NEAR(Loses(x.enemy, MAGIC), spell, 0.1);
             ExpectLasts(
                 x, [&] { return x.enemy.HasEffect<ReduceTakeDamageEffect>(); }, x.data.time);
         }},
        {21, 0,
         [](Case x) {
             BaseUnit &stays = FriendBeside(x, x.blocker, -0.4f), &runs = FriendBeside(x, x.blocker, -0.3f);
             x.Cast();
             // He leaves after the cast and before the burst, so the burst must look for victims
             // when it happens and not when it is thrown.
             runs.SetPosition({50, 50});
             x.field.Run(0.3f);
             x.ExpectHit(stays, x.enemy.maxRangedDamage * x.data.Ratio(), MAGIC, AOE);
             EXPECT_EQ(runs.health, runs.maxHealth);
         }},
    });
}

TEST(EnemySkills, OfTheShore) {
    CheckEnemySkills({
        {22, 0,
         [](Case x) {
             auto& sentinel = dynamic_cast<BaseRangedEnemy&>(x.enemy);
             // With both ends at 40 there is no chance in the damage, and each leap can be checked
             // against one exact number.
             sentinel.minRangedDamage = sentinel.maxRangedDamage = 40;
             BaseUnit* others[3];
             // Three stand within reach of the target, so a leap has somewhere to go.
             for (BaseUnit*& other : others) other = &FriendBeside(x, x.blocker, -0.6f);
             constexpr int kShots = 200;
             x.field.blows.clear();
             // The shots are fired directly, all in one moment, and the target is set again each
             // time in case a shot clears it.
             for (int i = 0; i < kShots; ++i) sentinel.shotTarget = &x.blocker, sentinel.AttackRange();
             x.field.Run(2);
             float leaps = 0;
             for (BaseUnit* other : others)
                 for (const Hit& hit : x.HitsOn(*other, RANGED)) {
                     ++leaps;
                     EXPECT_NEAR(hit.damage, 40 * x.data.Ratio1(), 0.01);
                 }
             // Each shot may leap as often as the row's stack says, each time by the same chance.
             // With a stack of 2 and a chance of 0.3, 200 shots give about 120 leaps.
             EXPECT_NEAR(leaps / kShots / x.data.stack, x.data.Ratio(), 0.1);
         }},
        {23, 0,
         [](Case x) {
             BaseUnit &comes = x.field.Friend({9, 9}), &runs = FriendBeside(x, x.blocker, -0.3f);
             x.Cast();
             // The two change places while the fire is on its way: he who comes must burn, and he
             // who has left must not.
             comes.SetPosition(runs.Position());
             runs.SetPosition({50, 50});
             // The cast is over but nothing has landed yet, which leaves time for the change of
             // places to matter.
             EXPECT_FALSE(x.blocker.HasEffect<BurningEffect>());
             ASSERT_TRUE(x.field.RunUntil([&] { return comes.HasEffect<BurningEffect>(); }, 0.6f));
             EXPECT_FALSE(runs.HasEffect<BurningEffect>());
             ExpectSlowed(x.field, comes, x.data.Ratio(), x.data.time1);
             ExpectTick(x, comes, x.data.value);
         }},
        {24, 0,
         [](Case x) {
             // The skill's own blow is of this kind, as the last check here shows. If such blows
             // could make it ready, it could set itself off again.
             ExpectChance(x, OTHER, 0, [&] { return x.skill.isReady; });
             ExpectChance(x, MELEE, x.data.Ratio(), [&] { return x.skill.isReady; });
             x.skill.SetReady(false);
             ASSERT_TRUE(x.field.RunUntil([&] { return x.skill.isReady; }, 120));
             // The skill strikes with a multiple of the blow that made it ready, so that blow is
             // read before the cast adds others.
             const float last = x.HitsOn(x.blocker, MELEE).back().damage;
             x.Cast();
             x.ExpectHit(x.blocker, last * x.data.Ratio1(), PHYSICAL, OTHER);
         }},
        {25, 0,
         [](Case x) {
             BaseUnit& near = ExpectSweep(x, 1.3f, x.data.value, PHYSICAL);
             auto stuns = [&] {
                 // Stuns and wounds are taken away before each try, or one stun would be counted
                 // many times and the friend would die of the blows.
                 near.RemoveAllEffect(), x.blocker.RemoveAllEffect();
                 near.health = x.blocker.health = near.maxHealth;
                 // Sounds the moment of the blow directly, without playing the animation, so 400
                 // tries cost no time.
                 x.enemy.CallbackAnimationEvent("skill_active");
                 // The chance is rolled once for the blow and not for each victim, so either both
                 // are stunned or neither is.
                 EXPECT_EQ(near.isStunned, x.blocker.isStunned);
                 return near.isStunned;
             };
             EXPECT_NEAR(ShareOf(stuns), x.data.Ratio(), 0.07);
         }},
        {26, 0, [](Case x) { EXPECT_FALSE(ExpectSweep(x, 2, x.data.value / 2, DIRECT).isStunned); }},
        {26, 1,
         [](Case x) {
             const BaseUnit& near = ExpectSweep(x, 1.8f, x.data.value, PHYSICAL);
             // The helper returns 0.1 seconds after the hit, so much less of the stun can have
             // passed than after a full cast.
             ExpectLasts(
                 x, [&] { return near.isStunned; }, x.data.time, 0.2f);
         }},
    });
}

TEST(EnemyKinds, ShootersWoundFromAfarInTheirOwnWay) {
    const std::tuple<int, DamageType, AttackType> cases[] = {
        {11, PHYSICAL, RANGED}, {12, MAGIC, RANGED},    {13, PHYSICAL, RANGED}, {14, PHYSICAL, AOE},
        {15, PHYSICAL, RANGED}, {16, MAGIC, RANGED},    {19, PHYSICAL, RANGED}, {21, MAGIC, RANGED},
        {22, PHYSICAL, RANGED}, {23, PHYSICAL, RANGED},
    };
    EnemyField field;
    BaseUnit& mark = field.Friend({});
    for (const auto& [id, type, attack] : cases) {
        SCOPED_TRACE(id);
        BaseEnemy& enemy = field.Send(id, 6);
        // A wrong kind is set beforehand, so the right one in the hit can only come from the
        // shooter's own attack.
        enemy.shotDamageType = DIRECT;
        // The mark follows each shooter to a place 1.8 units away, so that he has to shoot and
        // cannot strike.
        mark.SetPosition(enemy.Position() + Vec2{0, 1.8f});
        field.blows.clear();
        ASSERT_TRUE(field.RunUntil([&, how = attack] { return !field.BlowsOn(mark, how).empty(); }, 3));
        const Hit hit = field.BlowsOn(mark, attack)[0];
        EXPECT_EQ(hit.damageType, type);
        // The damage is rolled between two bounds, so only the range can be checked.
        EXPECT_GE(hit.damage, enemy.minRangedDamage);
        EXPECT_LE(hit.damage, enemy.maxRangedDamage);
        enemy.ReturnEnemy();
        // Lets shots still in the air end before the next shooter comes, as they would be counted
        // as his.
        field.Run(2);
    }
}

// ---- the idol ----

float BeginToFall(EnemyField&, BaseEnemy& idol) {
    // Already below the threshold, so the one hit that follows starts the change at once. The
    // answer is the length of the fall, which tells the caller how long there is to disturb it.
    idol.health = idol.maxHealth * 0.45f;
    HeroField::Hurt(idol, 1);
    return idol.GetAnimationLength("phase_1/pet_die");
}

TEST(Idol, FallsAtTheHitAfterItsThresholdAndRisesOnceInEachLife) {
    EnemyField field;
    // The second round checks that the used idol starts again in its first shape, with its change
    // still before it.
    for (int life = 0; life < 2; ++life) {
        auto& idol = dynamic_cast<Idol&>(field.Meet(16));
        EXPECT_EQ(idol.ChooseClip(AnimationType::SKILL1), "phase_1/pet_skill_1");
        EXPECT_TRUE(field.RunUntil([&] { return !field.BlowsOn(field.Blocker(), MELEE).empty(); }, 6));
        idol.maxHealth = idol.health = 1000;
        // From 1000 these leave 600 and then 450. The second takes it below the threshold but does
        // not start the change yet.
        HeroField::Hurt(idol, 400), HeroField::Hurt(idol, 150);
        EXPECT_FALSE(idol.hasBegunChange);
        // This hit starts the change and costs nothing, which is why the health is still 450
        // below.
        HeroField::Hurt(idol, 100);
        field.Run(0.5f);
        // During the fall even a killing blow is ignored. Otherwise it would die between its two
        // shapes.
        Battlefield::Kill(idol);
        EXPECT_EQ(idol.health, 450);
        EXPECT_EQ(idol.Object().layer, LayerConstants::DEFAULT);
        // The fallen idol still counts, or the wave would be taken for beaten while it is about to
        // rise.
        EXPECT_FALSE(field.world.Root().GetInChildren<WaveController>()->IsFieldClear());

        ASSERT_TRUE(field.RunUntil([&] { return idol.currPhase == IdolPhase::Phase2; }, 1));
        EXPECT_TRUE(idol.myAnimSkeleton->Current().starts_with("phase_2/"));
        field.blows.clear();
        field.Run(8);
        // In its second shape it no longer strikes by hand but shoots at the same blocker.
        EXPECT_TRUE(field.BlowsOn(field.Blocker(), MELEE).empty());
        EXPECT_FALSE(field.BlowsOn(field.Blocker(), RANGED).empty());
        Battlefield::Kill(idol);
        EXPECT_EQ(idol.health, 0);
        field.Run(4);
        // In the next life the wait for a melee blow must not be met by one from this life.
        field.blows.clear();
    }
}

TEST(Idol, LeavesNothingBehindWhenItsFallOrItsSecondLifeIsDisturbed) {
    // First the fall itself is disturbed, then the skills of the second shape, which the idol
    // reaches 0.1 seconds after the fall has ended.
    CheckDisturbed(16, BeginToFall);
    CheckDisturbedEnemy(
        16, [](EnemyField& field, BaseEnemy& idol) { field.Run(BeginToFall(field, idol) + 0.1f); });
}

TEST(Idol, StopsOnItsWayForAsLongAsItCasts) {
    Battlefield field;
    BaseEnemy& idol = field.Send(16);
    // The second finds nobody to mark.
    for (BaseSkillEnemy* skill : {idol.GetSkill(0), idol.GetSkill(1)}) {
        // Nobody blocks the way here, so only the cast can make it stand still.
        skill->SetReady(true);
        const Vec2 place = idol.Position();
        const float from = field.Now();
        field.RunUntil([&] { return idol.Position() != place; });
        // The time until it first moves is the time it stood. A skill that finds no target must
        // hold it just as long and be used up as well.
        EXPECT_NEAR(field.Now() - from, skill->GetDurationSkill(), 0.05);
        EXPECT_FALSE(skill->isReady);
    }
    idol.GetSkill(0)->SetReady(true);
    field.Run(0.1f);
    const Vec2 place = idol.Position();
    Battlefield::Kill(idol);
    field.Run(1.4f);
    // It dies 0.1 seconds into a cast, and the wait goes on past that moment: the end of the cast
    // must not send the dead one walking.
    EXPECT_EQ(idol.Position(), place);
}

// ---- the dragon's skills ----

TEST(DragonSkills, HerBreathBurnsOneRoadAndHerFireballItsMark) {
    EnemyField field;
    const SceneObject* model = FindTemplate("Enemies/enemy_40");
    auto& dragon = *model->Instantiate(field.world.Root()).Get<BaseRangedEnemy>();
    // She is made straight from her model and not by a spawner, so her row has to be loaded by
    // hand before her skills are used.
    dragon.LoadStats(EnemySpawner::Instance()->GetEnemyData(40));
    BaseSkillEnemy &breath = *dragon.GetSkill(0), &fireball = *dragon.GetSkill(1);
    EXPECT_TRUE(breath.isReady);
    EXPECT_TRUE(fireball.isReady);

    // These places belong to the two roads and are given in the coordinates of the map, so the
    // fighting spot is subtracted before Friend adds it again.
    BaseUnit& upper = field.Friend(Vec2{-2.4f, 1.6f} - field.spot);
    BaseUnit& lower = field.Friend(Vec2{-2.2f, -4.2f} - field.spot);
    int onUpper = 0;
    for (int cast = 0; cast < 8; ++cast) {
        breath.PlaySkill();
        field.Run(breath.GetDurationSkill());
        EXPECT_EQ(AllOut<ShelfDragonBreathPatch>(field).size(), 10u);
        // Both burning or neither burning fails: each breath takes exactly one road.
        EXPECT_NE(upper.HasEffect<BurningEffect>(), lower.HasEffect<BurningEffect>());
        onUpper += upper.HasEffect<BurningEffect>();
        // The fire must be out before the next breath, or the last road would seem to burn again.
        field.Run(6);
    }
    // The road is chosen by chance, and eight breaths must show both. If the odds are even, all
    // eight fall on one road in 2 cases of 256.
    EXPECT_GT(onUpper, 0);
    EXPECT_LT(onUpper, 8);
    EXPECT_EQ(field.BlowsOn(upper, DAMAGE_OVER_TIME).at(0).damage, breath.GetData().value);

    // Far from everybody she has no target, and then no fireball may appear at all.
    dragon.SetPosition({40, 0});
    fireball.PlaySkill();
    EXPECT_FALSE(field.RunUntil([&] { return !AllOut<ShelfDragonFireball>(field).empty(); }, 2));
    upper.SetPosition({44, 0});
    field.Run(0.1f);
    fireball.PlaySkill();
    // The one she aimed at steps aside and the other takes his place. The fireball must fall on
    // the spot it was aimed at, whoever stands there.
    upper.SetPosition({44, 3}), lower.SetPosition({44, 0});
    field.Run(2);
    EXPECT_TRUE(field.BlowsOn(upper, AOE).empty());
    EXPECT_EQ(field.BlowsOn(lower, AOE).at(0).damage, fireball.GetData().value);
}

}  // namespace
