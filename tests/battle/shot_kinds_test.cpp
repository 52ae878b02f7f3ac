// Every kind of shot, trap and impact, out of its template.
#include "battle/bullets/dragon_shots.h"
#include "battle/bullets/falling.h"
#include "battle/bullets/guardian_impacts.h"
#include "battle/bullets/stat_bullets.h"
#include "battle/bullets/strikes.h"
#include "battle/bullets/thrown.h"
#include "battle/bullets/tower_shots.h"
#include "battle/bullets/traps.h"
#include "battle/effects/signature/zivado_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/heroes/base_hero.h"
#include "battle/soldiers/soldier.h"
#include "battle/towers/golem_tower.h"
#include "battle/towers/mage_tower.h"
#include "battlefield.h"
#include "shooting_range.h"

namespace {

// Counterpart of TakeShot for effects: it is placed first, and the caller then starts it at that
// place.
template <class T>
T* Put(int effectId, Vec2 place) {
    T* effect = EffectSpawner::Instance()->TakeEffect<T>(effectId);
    effect->SetPosition(place);
    return effect;
}

using Kinds = ShootingRange;

// The shooter's own attacks are all critical and count twice; so the damage also tells the way of a hit.
TEST_F(Kinds, EachHitsWhomAndWhenItShould) {
    using enum DamageType;
    using enum AttackType;
    // Declared ahead of the table because the launches capture them by reference; each case sets
    // them anew before its launch runs.
    StrawMan *by = nullptr, *aim = nullptr;
    // Three units left of the target and at the height of a unit's effectOffset, so a straight
    // shot flies level.
    const Vec2 hand{-3, 0.4f};
    struct Case {
        const char* name;
        std::function<void()> launch;
        // Sums of the hits that have the attack type of the case. A launch with 10 shows 20 where
        // the shooter's critical applies and 10 where it does not.
        std::vector<float> blows;  // the first on the target, on a walker beside him, on a flier there
        DamageType type;
        AttackType attack;
        // Both count from before the launch, not from each other: the rune hits at 0.2 and is gone
        // at 2.
        float hitsAt, goneAt;  // seconds after the launch
        // At 0 the check for an effect is skipped.
        int effect = 0;        // which then lies on the target
    };
    // clang-format off
    const Case cases[] = {
        {"gad", [&] { LaunchBullet(306, {.damage = 10, .shooter = by, .from = hand, .target = aim}); }, {20, 0, 0}, PHYSICAL, RANGED, 0.45f, 0.45f},
        {"dead arrow", [&] { LaunchBullet(307, {.damage = 10, .shooter = by, .from = hand, .target = aim}); }, {2e13f, 0, 0}, KO, DAMAGE_OVER_TIME, 0.45f, 0.45f},
        {"piercing arrow", [&] { LaunchBullet(308, {.damage = 10, .shooter = by, .from = hand, .target = aim}); }, {20, 0, 0}, DIRECT, AOE, 0.45f, 0.45f},
        {"sleep arrow", [&] { LaunchBullet(309, {.damage = 10, .shooter = by, .from = hand, .target = aim}); }, {20, 0, 0}, PHYSICAL, RANGED, 0.45f, 0.45f, 38},
        {"fire ball", [&] { TakeShot<FireBall>(310, hand)->Init(10, 0.5f, by, aim, true), aim->SetPosition({0, 5}); }, {20, 0, 0}, MAGIC, RANGED, 0.5f, 1},
        {"big fire ball", [&] { TakeShot<BigFireBall>(311, hand)->Init(10, 1, 2, 30, 5, 1, by, {}); }, {20, 20, 20}, MAGIC, AOE, 0.87f, 1.5f, 441},
        {"big magic ball", [&] { TakeShot<BigMagicBall>(312)->Init(1, hand, {}, 10, 1, DIRECT); }, {10, 10, 10}, DIRECT, AOE, 0.97f, 1.35f},
        {"rock", [&] { TakeShot<RockThrow>(313, hand)->Init(10, 1.5f, 1, by, aim); }, {20, 6, 6}, PHYSICAL, AOE, 0.77f, 0.97f},
        {"poison rock", [&] { TakeShot<RockThrow>(314, hand)->Init(10, 1.5f, 1, by, aim); }, {10, 6, 6}, PHYSICAL, AOE, 0.77f, 1.27f, 21},
        {"rune", [&] { TakeShot<BulletRuneOfNyx>(186)->InitBulletRuneOfNyx(10, by); }, {20, 20, 20}, DIRECT, AOE, 0.2f, 2},
        {"exploding arrow", [&] { TakeShot<ExplodeArrow>(320, hand)->Init(10, 1, 0.5f, by, aim, {}); }, {10, 10, 10}, MAGIC, RANGED, 0.47f, 0.82f},
        {"late blast", [&] { TakeShot<FederycSkill0Bullet>(321)->Init(10, 1, DIRECT, 0.3f, 2, {-1.6f, 0}, by, {}); }, {10, 0, 10}, DIRECT, AOE, 0.52f, 2, 19},
        {"spear", [&] { TakeShot<FederycSpearSkillBullet>(322, {-3, 0})->Init(10, MAGIC, {}, 0, 6, by, aim, {}); }, {20, 0, 0}, MAGIC, RANGED, 0.53f, 0.53f},
        {"mine", [&] { TakeShot<LandMineBullet>(324)->SetData({}, 1, 0.1f, 10, MAGIC, 1, 0, 0, 0); }, {10, 10, 10}, MAGIC, AOE, 2.23f, 3.32f},
        {"ice age", [&] { TakeShot<IceAge>(326)->Init(10, 2, 2); }, {10, 10, 10}, MAGIC, RANGED, 0.03f, 0.5f, 4},
        {"shock wave", [&] { TakeShot<ShockWave>(328)->Init(10, by); }, {20, 20, 0}, PHYSICAL, DAMAGE_OVER_TIME, 0.02f, 0.5f},
        {"dragon", [&] { TakeShot<BulletNormalDragonTower>(199, hand)->Init(5, 10, 0.5f, by, aim); }, {10, 10, 10}, MAGIC, RANGED, 0.4f, 0.75f},
        {"fire dragon", [&] { TakeShot<MarkingFireball>(200, hand)->Init(10, 0, by, {}, 5, 2, 0.1f, 1, 3); }, {20, 20, 20}, MAGIC, OTHER, 0.45f, 0.8f, 394},
        {"golem's rock", [&] { LaunchBullet(10, {.damage = 10, .shooter = by, .target = aim}); }, {20, 20, 20}, MAGIC, AOE, 0.02f, 1.5f},
        {"meteor", [&] { TakeShot<Meteor>(132)->Init({}, {0, 8}, 10, 0.5f, 1, LayerConstants::ENEMY_ONLY); }, {30, 10, 10}, MAGIC, DAMAGE_OVER_TIME, 0.52f, 1},
        {"homing meteor", [&] { TakeShot<AncientOfFireMeteor>(333, hand)->Init(10, {}, by, aim, {}, false); }, {20, 0, 0}, MAGIC, RANGED, 0.3f, 0.3f},
        {"abyssal", [&] { Put<GuardianImpact>(226, {})->InitImpactNormal(10, by); }, {20, 20, 20}, MAGIC, AOE, 0.62f, 2.3f},
        {"celestial", [&] { Put<GuardianImpact>(227, {})->InitImpactNormal(10, by); }, {20, 20, 20}, MAGIC, AOE, 0.82f, 2.5f},
        {"terrestrial", [&] { Put<GuardianImpact>(317, {})->InitImpactNormal(10, by); }, {20, 20, 20}, MAGIC, AOE, 0.02f, 1.2f},
        {"quake", [&] { auto* quake = Put<AbyssalGuardianSkill1Impact>(229, {}); quake->InitImpact(10, 0.5f, 1, by), Run(0.5), quake->OpenArea(); }, {40, 20, 20}, MAGIC, AOE, 0.52f, 2.5f, 211},
        {"star", [&] { Put<CelestialGuardianSkill1Impact>(231, {})->InitImpact(10, 0.5f, by, {}); }, {30, 10, 10}, MAGIC, AOE, 0.02f, 1.6f},
        {"zivado's burst", [&] { by->SetPosition({-0.5f, 0}), Put<ZivadoEffectSkill3>(452, {})->InitEffect(10, 1, by); }, {10, 10, 10}, MAGIC, AOE, 0.02f, 0.5f, 12},
    };
    // clang-format on
    for (const Case& one : cases) {
        SCOPED_TRACE(one.name);
        by = Friend(hand);
        by->critChance = by->critDamage = 1;
        aim = Foe({});
        // Only the target is given these, and some shots draw on them: the 30 of the meteor
        // against 10 for the others fits 10 + 0.5 * 40.
        aim->armor = 20, aim->resistance = 40;
        // The order must match that of blows: target, walker, flier.
        const std::vector<StrawMan*> foes{aim, Foe({0.5f, 0}), Foe({0, 0.3f})};
        foes[2]->myType = {UnitType::FLY};
        // Out of reach of the shots tried here; a single hit on him fails the case.
        StrawMan* far = Foe({4, 0});
        // The clock of the world runs on from case to case, so times are measured from here. It is
        // read before the launch because a launch may run the world itself: the quake spends 0.5 s
        // there, which its 0.52 includes.
        const double start = static_cast<double>(world.StepCount()) * World::kStep;
        auto now = [&] { return static_cast<double>(world.StepCount()) * World::kStep - start; };
        // A launch may leave a bullet, an area or this effect of Zivado's, so the wait for the end
        // has to look for the three.
        auto isOut = [&] {
            return CountOut<BaseBullet>() + CountOut<AreaEffect>() + CountOut<ZivadoEffectSkill3>() > 0;
        };

        one.launch();
        while (aim->hits.empty() && now() < 5) Run(World::kStep);
        // A fatal check, since the lines below read hits[0], which does not exist if the wait gave
        // up after 5 s.
        ASSERT_FALSE(aim->hits.empty());
        EXPECT_NEAR(now(), one.hitsAt, 0.035);
        EXPECT_EQ(aim->hits[0].damageType, one.type);
        EXPECT_EQ(aim->hits[0].attackType, one.attack);
        // Asked right after the first hit, before the effect can run out.
        EXPECT_TRUE(one.effect == 0 || aim->HasEffect(one.effect));
        while (isOut() && now() < 5) Run(World::kStep);
        EXPECT_NEAR(now(), one.goneAt, 0.035);

        std::vector<float> blows;
        for (const StrawMan* foe : foes) {
            // A foe who was not hit still gets his 0, which keeps the places in line with the
            // expected list.
            blows.push_back(0);
            // Hits of another attack type are left out, so damage that an effect adds later in a
            // different way does not blur the sum.
            for (const Hit& hit : foe->hits)
                if (hit.attackType == one.attack) blows.back() += hit.damage;
        }
        EXPECT_EQ(blows, one.blows);
        EXPECT_TRUE(far->hits.empty());
        EXPECT_EQ(by->Lost(), 0);
        // The next case needs an empty field; units left behind would catch its shots.
        for (StrawMan* unit : {by, far, foes[0], foes[1], foes[2]}) unit->Object().Destroy();
    }
}

TEST_F(Kinds, ThoseThatHurtNobodyTellTheirShooterOnce) {
    std::vector<double> told;
    // Takes arguments of whatever kind and ignores them, so one lambda serves callbacks that pass
    // a place, a bullet, a unit or nothing.
    auto tell = [&](auto&&...) { told.push_back(static_cast<double>(world.StepCount()) * World::kStep); };
    const auto data = Tell<const Data&>([&](const Data& value) {
        // The 7 given at the launch must come back unchanged.
        EXPECT_EQ(value.Get<int>(), 7);
        tell();
    });
    const auto list = Tell<const std::vector<LifeRef<BaseUnit>>&>([&](const auto& units) {
        // The blast at {1, 0} must list the one foe, who stands at the origin.
        EXPECT_EQ(units.size(), 1u);
        tell();
    });
    constexpr int kEnemies = LayerConstants::ENEMY_ONLY;
    struct Case {
        const char* name;
        std::function<void()> launch;
        // Seconds after the launch; a shot may tell long before it goes, as the first fallen one
        // does at 0.52 and 2.02.
        float toldAt, goneAt;
    };
    // clang-format off
    const Case cases[] = {
        {"thrown past him", [&] { TakeShot<ParabolaBallBullet>(315)->Init(1, 0, {}, {5, 0}, 7, data, kEnemies); }, 1.02f, 1.05f},
        {"thrown at him", [&] { TakeShot<ParabolaBallBullet>(315)->Init(1, 2, {-5, 0}, {}, 7, data, kEnemies); }, 0.95f, 1.95f},
        {"lobbed", [&] { TakeShot<GrandoDruidBallBullet>(334)->Init(0.5f, {}, {3, 0}, 7, data); }, 1.47f, 1.5f},
        {"lobbed at once", [&] { auto* ball = TakeShot<GrandoDruidBallBullet>(334); ball->Init(0.5f, {}, {3, 0}, 7, data), ball->Fly(); }, 0.48f, 0.52f},
        {"to a place", [&] { TakeShot<FlyToPositionBullet>(316)->Init({-4, 0}, {}, Tell<Vec2>(tell), true, 0.5f); }, 1, 1},
        {"fallen", [&] { TakeShot<FallFreeBullet>(317)->Init({3, 5}, {3, 0}, nullptr, 10, Tell<BaseBullet*>(tell), {}, 1, true); }, 0.52f, 2.02f},
        {"fallen on him", [&] { TakeShot<FallFreeBullet>(318)->Init({0, 5}, {}, nullptr, 10, {}, Tell<BaseUnit*>(tell), 0, true); }, 0.47f, 1.02f},
        {"sign", [&] { TakeShot<InvokeMethodBullet>(319)->Init(0, 1, Tell<>(tell), {}, false); }, 0, 1},
        {"druid's blast", [&] { TakeShot<ArcaneDruidSkill0Bullet>(104)->Init({1, 0}, list); }, 0.05f, 1},
        {"meteor after the dead", [&] { StrawMan* dead = Foe({3, 3}); TakeShot<AncientOfFireMeteor>(333, {3, 6.4f})->Init(10, {}, nullptr, dead, Tell<Vec2>(tell), false), dead->isDead = true; }, 0.3f, 0.3f},
    };
    // clang-format on
    const StrawMan* foe = Foe({});
    for (const Case& one : cases) {
        SCOPED_TRACE(one.name);
        // Cases share this list, and the check below wants exactly one entry.
        told.clear();
        const double start = static_cast<double>(world.StepCount()) * World::kStep;
        one.launch();
        int steps = 0;
        // Waits until no bullet is out instead of stopping at the first call, so a second call
        // would be noticed. The cap of 300 steps ends the loop if a shot stays out.
        for (; CountOut<BaseBullet>() > 0 && steps < 300; ++steps) Run(World::kStep);
        ASSERT_EQ(told.size(), 1u);
        EXPECT_NEAR(told[0] - start, one.toldAt, 0.035);
        EXPECT_NEAR(steps * World::kStep, one.goneAt, 0.035);
        // One foe stands at the origin through the whole table, right where several of the shots
        // come down.
        EXPECT_TRUE(foe->hits.empty());
    }
}

TEST_F(Kinds, ATrapCatchesOneWalkerWhoIsNotCaughtAlready) {
    int sprung = 0;
    const Action count = Tell<>([&] { ++sprung; });
    StrawMan* flier = Foe({});
    flier->myType = {UnitType::FLY};
    TakeShot<Trap>(97)->Init({}, 2, 0.5f, count);
    // A flier stands on the trap for 5 s and must not spring it.
    Run(5);
    EXPECT_EQ(sprung, 0);

    // Both walkers stand 0.4 from the trap, so either could be caught, but only one may be.
    StrawMan* first = Foe({-0.4f, 0});
    StrawMan* second = Foe({0.4f, 0});
    Run(0.1);
    EXPECT_TRUE(first->isStunned);
    EXPECT_FALSE(second->isStunned);
    first->EventGetAttacked({100, DamageType::MAGIC, AttackType::RANGED, nullptr, first});
    // The caught walker takes half as much again, from the 0.5 given to the trap: 100 * 1.5 = 150.
    EXPECT_EQ(first->Lost(), 150);

    // This trap is 0.4 from the caught walker, as near as the first one was, and 1.2 from the
    // other. What keeps it from springing is that he is caught already.
    TakeShot<Trap>(97)->Init({-0.8f, 0}, 2, 0.5f, count);
    Run(1.2);
    // The count is still that of the first trap, and the one trap left out is the second, still
    // waiting.
    EXPECT_EQ(sprung, 1);
    EXPECT_EQ(CountOut<Trap>(), 1);
}

TEST_F(Kinds, AWardHealsWhileOneIsInsideAndSavesThoseWhoAreThereAtFirst) {
    StrawMan* early = Friend({});
    StrawMan* late = Friend({5, 0});
    // Far below the maximum of 1000, so no heal is cut off.
    early->health = late->health = 100;
    // Stuns of 10 s outlast the 8.6 s of the test, so one that is gone was taken away by the ward.
    SkillKit::Stun(early, 10), SkillKit::Stun(late, 10);
    TakeShot<HealingWard>(323)->Init(1, 3, 1);
    Run(0.5);
    // He comes in half a second late: that is soon enough for healing, but too late for rescue
    // from the stun.
    late->SetPosition({});
    Run(0.1);
    EXPECT_TRUE(early->IsImmortal());
    EXPECT_FALSE(early->isStunned);
    EXPECT_FALSE(late->IsImmortal());
    EXPECT_TRUE(late->isStunned);
    late->SetPosition({5, 0});
    Run(8);
    // Three heals of 20 give 160; the late one was inside for a single heal and has 120.
    EXPECT_EQ(early->health, 100 + 3 * 20);
    EXPECT_EQ(late->health, 100 + 20);
}

TEST_F(Kinds, AMineWaitsForAWalkerAndFinishesOffTheWeakButNoBoss) {
    StrawMan* flier = Foe({});
    flier->myType = {UnitType::FLY};
    TakeShot<LandMineBullet>(324)->SetData({}, 1, 0.5f, 10, DamageType::DIRECT, 2, 0, 0.1f, 0.3f);
    // The flier alone does not set it off, however long he stays on it.
    Run(4);
    EXPECT_EQ(flier->Lost(), 0);
    StrawMan* weak = Foe({});
    StrawMan* boss = Foe({});
    boss->myType = {UnitType::BOSS};
    // 200 of 1000 is a fifth, below the 0.3 given to the mine, so the weak walker dies of a blow
    // that would not kill by itself.
    weak->health = boss->health = 200;
    Run(0.5);
    EXPECT_TRUE(weak->IsDead());
    // The boss is spared that end and loses 10 plus a tenth of his maximum of 1000, which leaves
    // 90.
    EXPECT_EQ(boss->health, 200 - 10 - 100);
    // He could not set it off, yet the blast reaches him once the walkers have.
    EXPECT_TRUE(flier->isStunned);
}

TEST_F(Kinds, AStreamBurnsWalkersFourTimesASecondUntilItStops) {
    // Both stand on the same spot, so only flying can explain a difference between them.
    const std::vector<StrawMan*> foes{Foe({}), Foe({})};
    foes[1]->myType = {UnitType::FLY};
    auto* stream = TakeShot<DragonFire>(332);
    stream->Init(100, {-2, 1}, {});
    // Long enough for four burns and too short for a fifth: 4 * 25 = 100.
    Run(1.1);
    stream->Stop();
    // Two more seconds show that nothing burns after Stop and that the stream goes back to its
    // pool.
    Run(2);
    EXPECT_EQ(Lost(foes), (std::vector<float>{100, 0}));
    EXPECT_TRUE(stream->isInPool);
}

TEST_F(Kinds, TheFireDragonsMarksAddUpOnOneMarkAndIgnite) {
    StrawMan* dragon = Friend({-1, 0});
    StrawMan* foe = Foe({});
    // The same shot twice: the first pass leaves a mark and no fire, the second lights the fire
    // and still finds a single mark.
    for (bool burns : {false, true}) {
        TakeShot<MarkingFireball>(200, {-1, 0})->Init(1, 0, dragon, {}, 5, 2, 0.1f, 1, 3);
        Run(0.5);
        EXPECT_EQ(foe->GetEffects(EffectIdConstants::FIRE_DRAGON_MARK_EFFECT).size(), 1u);
        EXPECT_EQ(foe->HasEffect(EffectIdConstants::FIRE_DRAGON_BURN_EFFECT), burns);
    }
}

TEST_F(Kinds, KillsAreToldAndSmallVictimsOfARockBurst) {
    StrawMan* by = Friend({-3, 0});
    int starKills = 0, blastKills = 0, survivors = -1;
    // Three foes on one spot, of whom a blow of 10 kills the two with 5 health. The commas make
    // the calls run in order.
    auto victims = [&](float y) { return Foe({0, y}), Foe({0, y}, 5), Foe({0, y}, 5); };
    // Ten units lie between the groups, so each shot meets only its own.
    victims(0), victims(10), victims(20);
    Put<CelestialGuardianSkill1Impact>(231, {})->InitImpact(10, 0, by, Tell<>([&] { ++starKills; }));
    TakeShot<FederycSkill0Bullet>(321)->Init(10, 1, DamageType::DIRECT, 0, 1, {0, 10}, by,
                                             Tell<>([&] { ++blastKills; }));
    auto* ball = TakeShot<BigMagicBall>(312);
    // Set before Init, so it is in place when the ball starts.
    ball->onReturn = Tell<int>([&](int count) { survivors = count; });
    ball->Init(0.5f, {}, {0, 20}, 10, 1, DamageType::DIRECT);
    // Both have the same health and place; only the size set below differs.
    StrawMan* small = Foe({0, 30}, 5);
    StrawMan* large = Foe({0, 30}, 5);
    large->mySize = UnitSize::MINIBOSS;
    TakeShot<RockThrow>(313, {-2, 30})->Init(10, 1, 0.5f, by, small);
    Run(2);
    // The star tells once although two died, the blast tells for each of its two, and the ball
    // counts the one who lived.
    EXPECT_EQ((std::vector{starKills, blastKills, survivors}), (std::vector{1, 2, 1}));
    // The small victim vanishes, while the larger one dies of the same rock and stays in sight.
    EXPECT_FALSE(small->IsVisible());
    EXPECT_TRUE(large->IsDead());
    EXPECT_TRUE(large->IsVisible());
    Run(2);
    // Hiding is temporary: the unit has to be visible again for its next use.
    EXPECT_TRUE(small->IsVisible());
}

TEST_F(Kinds, ADragonsShotSkipsNobodyWhileItKills) {
    const std::vector<StrawMan*> foes{Foe({}, 5), Foe({0.1f, 0}, 5), Foe({0.2f, 0}, 5)};
    // The dead leave the field in the middle of the blow, so the shot must not lose its place
    // among the foes it has still to hit.
    for (StrawMan* foe : foes)
        foe->OnGetKilled += Tell<const Hit&>([](const Hit& hit) { hit.target->Object().SetActive(false); });
    TakeShot<BulletNormalDragonTower>(199, {-2, 0})->Init(0, 10, 0.5f, Friend({-3, 0}), foes[0]);
    Run(1);
    for (const StrawMan* foe : foes) EXPECT_TRUE(foe->IsDead());
}

TEST_F(Kinds, ADragonsShotHurtsAGiant) {
    StrawMan* giant = Foe({}, 5);
    // His effectOffset is far above the usual 0.4; a shot that flies to that height must still
    // count him among those it hits.
    giant->effectOffset = {0, 1.5f};
    TakeShot<BulletNormalDragonTower>(199, {-2, 0})->Init(0, 10, 0.5f, Friend({-3, 0}), giant);
    Run(1);
    EXPECT_TRUE(giant->IsDead());
}

TEST_F(Kinds, SpearAndOrbHealTheirShooterAndRageStrengthens) {
    StrawMan* hero = Friend({-3, 0});
    // A spear of 100 gives back 100 * 0.2 = 20, hence 520.
    hero->health = 500, hero->lifeSteal = 0.2f;
    TakeShot<FederycSpearSkillBullet>(322, {-3, 0})
        ->Init(100, DamageType::DIRECT, {}, 0, 10, hero, Foe({}), {});
    Run(1);
    EXPECT_EQ(hero->health, 520);

    auto* orb = TakeShot<RangedLifeSteal>(331);
    orb->Init(30, 1, hero, {-3, 0});
    Run(0.25);
    // Halfway through its flight the orb is well below the height at which it ends, so its path is
    // a curve.
    EXPECT_LT(orb->Position().y, -0.5f);
    Run(0.25);
    // Nothing is healed after 0.5 s; the 30 arrive with the very next step, when the orb has
    // landed.
    EXPECT_EQ(hero->health, 520);
    Run(World::kStep);
    EXPECT_EQ(hero->health, 550);
    EXPECT_EQ(orb->Position(), (Vec2{-3, 0}));

    // The range gives its units no damage, and a raise by half needs some to show: 10 becomes 15.
    hero->minDamage = hero->maxDamage = 10;
    TakeShot<BuffDamage>(329, {-3, 0})->Init(1, 0.5f, 1, 2);
    Run(1);
    EXPECT_EQ(hero->maxDamage, 15);
    // Twice the speed halves the wait of 1.
    EXPECT_EQ(hero->attackTime, 0.5f);
}

TEST_F(Kinds, ZivadosBlessingAddsToBlowsOnlyAndNeverRenewsItsSlow) {
    StrawMan* knight = Friend({});
    StrawMan* foe = Foe({});
    Lay<EffectBuffActiveZivado>(359, knight, [&](EffectBuffActiveZivado& blessing) {
        // The 3 is the life of the blessing in seconds, as the last strike shows.
        blessing.SetData(3, {}, knight, 1, false);
        blessing.InitEffect(5, 0.4f, 1, 1);
    });
    // Measures one blow by the foe's loss before and after, so earlier blows do not count.
    auto strike = [&](AttackType attack) {
        const float before = foe->Lost();
        knight->EventAttack({10, DamageType::DIRECT, attack, knight, foe});
        return foe->Lost() - before;
    };
    // Comes first, while the blessing is fresh: a blow over an area stays at 10, so it is the
    // attack type and not the time that denies the extra 5.
    EXPECT_EQ(strike(AttackType::AOE), 10);
    EXPECT_EQ(strike(AttackType::MELEE), 15);
    // The slow of 0.4 takes a speed of 1 to 0.6.
    EXPECT_FLOAT_EQ(foe->moveSpeed, 0.6f);
    Run(0.7);
    EXPECT_EQ(strike(AttackType::RANGED), 15);
    Run(0.5);
    // This is 1.2 s after the first slowing blow and 0.5 s after the second. A slow of 1 s that
    // the second had renewed would still hold.
    EXPECT_FLOAT_EQ(foe->moveSpeed, 1);
    // Brings the total to 3.2 s, past the end of the blessing.
    Run(2);
    EXPECT_EQ(strike(AttackType::MELEE), 10);
}

// ---- those that need real towers, troops, heroes or a road ----

template <class T>
T* FirstOf(Battlefield& field) {
    // Tests dereference the result at once, so one such object must already be in the world.
    return field.world.Root().GetInChildren<T>();
}

TEST(KindsInBattle, TheBallsOfMysticAndCelestialLeaveTheirTowerAndHitAround) {
    Battlefield field;
    auto& mystic = dynamic_cast<MageTower&>(field.Build(TowerType::Mage, 3, 1));
    auto& golem = dynamic_cast<GolemTower&>(field.Build(TowerType::Golem, 3, 1));
    BaseEnemy& enemy = field.Stand();
    field.Stand(0.3f);
    // Criticals are ruled out because the damages 1 and 2 tell the two balls apart.
    mystic.critChance = mystic.myMage->critChance = enemy.critChance = 0;
    const float start = field.Now();
    auto* ball = TakeShot<MysticSkill0Ball>(109);
    ball->Init(1, 0.6f, mystic.myMage.Get(), &enemy);
    // Checked before time runs: the ball must start at the mage's hand.
    EXPECT_EQ(ball->Position(), mystic.myMage->ShootPoint());
    TakeShot<CelestialGuardianStar>(110)->Init(2, 0, 0.4f, &golem, &enemy, {});
    field.Run(1);
    std::vector<float> hits;
    for (const auto& blow : field.blows) {
        if (blow.damage > 2) continue;  // the towers' own
        hits.push_back(blow.damage);
        EXPECT_NEAR(blow.time - start, blow.damage == 1 ? 0.56f : 0.42f, 0.03f);
    }
    // Each ball hits both enemies, and the one with 2 lands first, at 0.42 against 0.56.
    EXPECT_EQ(hits, (std::vector<float>{2, 2, 1, 1}));
}

TEST(KindsInBattle, TheAbyssalFieldHindersEnemiesAndHurriesTroops) {
    Battlefield field;
    BaseTower& barracks = field.Build(TowerType::Barrack, 0);
    // Gives the barracks time to send out the soldier fetched on the next line.
    field.Run(5);
    Soldier& soldier = *FirstOf<Soldier>(field);
    BaseEnemy& enemy = field.Send(1, -2);
    const float speed = enemy.moveSpeed, wait = soldier.attackTime;
    auto* zone = Put<AbyssalGuardianSkill0Impact>(228, field.spot);
    zone->InitImpactSkill0(&barracks, 0.4f, 3, 1, 2, 3);
    field.Run(0.2f);
    // The zone lies there but does nothing until OpenArea is called.
    EXPECT_EQ(enemy.moveSpeed, speed);
    zone->OpenArea();
    field.Run(0.2f);
    // The slow of 0.4 leaves 0.6 of the speed.
    EXPECT_FLOAT_EQ(enemy.moveSpeed, speed * 0.6f);
    EXPECT_EQ(enemy.maxHealth - enemy.health, 3);
    EXPECT_FLOAT_EQ(soldier.attackTime, wait / 2);
    // The haste goes to the soldiers, and no effect may stay on the building that sent them.
    EXPECT_TRUE(barracks.myEffects.empty());
    EXPECT_EQ(soldier.moveSpeed, soldier.maxMoveSpeed);
}

TEST(KindsInBattle, AnIceAgeFreezesATowerAndItsMageWithoutHurtingThem) {
    Battlefield field;
    auto& tower = dynamic_cast<MageTower&>(field.Build(TowerType::Mage, 0));
    // Set down 1.5 beside the tower, so the tower is caught from the side and not from its centre.
    TakeShot<IceAge>(326, tower.Position() + Vec2{1.5f, 0})->Init(10, 2, 2);
    field.Run(0.6f);
    EXPECT_TRUE(tower.HasEffect(EffectIdConstants::FROZEN));
    // The mage is a unit of his own, so freezing the tower would not by itself prove that he is
    // frozen.
    EXPECT_TRUE(tower.myMage->HasEffect(EffectIdConstants::FROZEN));
    EXPECT_EQ(tower.health, tower.maxHealth);
}

TEST(KindsInBattle, HolesAndFrightsSendEnemiesBackAndArmourReturns) {
    Battlefield field;
    BaseEnemy& walker = field.Send(1);
    BaseEnemy& boss = field.Stand();
    // Added to the types he has, so he keeps them and is a boss as well.
    boss.myType.push_back(UnitType::BOSS);
    TakeShot<SpaceHole>(325, field.spot)->Init(0);
    field.Run(0.5f);
    // While the hole has him the walker is off the enemies' layer; 0.4 s later he is back on it,
    // near the second point of his lane.
    EXPECT_EQ(walker.Object().layer, LayerConstants::DEFAULT);
    field.Run(0.4f);
    EXPECT_EQ(walker.Object().layer, LayerConstants::ENEMY);
    EXPECT_LT(Distance(walker.Position(), walker.ownLane->points[1]), 0.2f);
    // The boss stood right at the hole and was not moved.
    EXPECT_LT(Distance(boss.Position(), field.spot), 0.5f);

    field.Run(2);
    const Vec2 place = walker.Position();
    const float armor = walker.armor;
    TakeShot<Frighten>(327)->SetData({&walker}, nullptr, 0.5f, 1);
    auto* rust = TakeShot<ArmorBreakSpell>(330);
    // The target loses resistance, while the listed walker loses armour.
    rust->SetTarget(&boss);
    rust->SetData(5, 7, {&walker}, 1, 0.5f);
    field.Run(1);
    // Both checks of the place fit a fright that starts after 0.5 s and lasts 1 s: half a second
    // forward, one back, half a second forward, which puts him at the same place after 1 s and
    // after 2 s.
    EXPECT_LT(Distance(walker.Position(), place), 0.1f);
    EXPECT_EQ(walker.armor, armor - 5);
    // Resistance may fall below zero.
    EXPECT_EQ(boss.resistance, -7);
    field.Run(1);
    EXPECT_LT(Distance(walker.Position(), place), 0.1f);
    EXPECT_EQ(walker.armor, armor);
    EXPECT_EQ(boss.resistance, 0);
}

TEST(KindsInBattle, ZivadoBringsAHeroBackStronger) {
    Battlefield field({0});
    field.Run(1);
    BaseHero& hero = *FirstOf<BaseHero>(field);
    // Copied while he is alive and without the blessing, to compare with later.
    const float damage = hero.maxDamage, luck = hero.critChance;
    Battlefield::Kill(hero);
    field.Run(3);
    Put<EffectReviveHero>(451, {})->InitEffect(0, &hero, {0.5f, 0.25f, 4});
    // The two short runs bracket the return: still dead at 0.9 s, alive by 1.1 s.
    field.Run(0.9f);
    EXPECT_TRUE(hero.isDead);
    field.Run(0.2f);
    EXPECT_FALSE(hero.isDead);
    EXPECT_FLOAT_EQ(hero.maxDamage, damage * 1.5f);
    // Luck is raised by adding 0.25, damage by multiplying with 1.5.
    EXPECT_FLOAT_EQ(hero.critChance, luck + 0.25f);
    // Outlasts the 4 s given above, after which the damage must be exactly what it was.
    field.Run(4);
    EXPECT_FLOAT_EQ(hero.maxDamage, damage);
}

}  // namespace
