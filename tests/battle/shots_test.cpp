/*
 * Fires bullets, enemy shots and god powers at straw units and checks what reached them. A test
 * places friends and foes, takes a shot from its template or makes one bare, launches it and lets
 * time pass with Run before it reads losses, hits or speeds. Several tests also count the bullets
 * still out, so a shot that fails to return to its pool is noticed too. The last test needs real
 * towers and therefore runs on a Battlefield instead of the fixture.
 */
#include "battle/bullets/arrows.h"
#include "battle/bullets/enemy_shots.h"
#include "battle/bullets/range_bullets.h"
#include "battle/enemies/enemy_kinds.h"
#include "battle/powers/god_powers.h"
#include "battle/powers/god_zones.h"
#include "battlefield.h"
#include "data/records/skills.h"
#include "engine/scene/scene_file.h"
#include "shooting_range.h"

namespace {

using Shots = ShootingRange;
using Losses = std::vector<float>;

TEST_F(Shots, AShooterOnlyNamesATemplate) {
    const std::pair<int, DamageType> cases[] = {
        {1, DamageType::DIRECT}, {2, DamageType::MAGIC}, {10, DamageType::MAGIC}, {114, DamageType::MAGIC}};
    StrawMan* shooter = Friend({-3, 0});
    // Three of the four templates deal MAGIC, so a shot that took its type from this DIRECT
    // shooter would fail.
    shooter->shotDamageType = DamageType::DIRECT;
    for (const auto& [id, type] : cases) {
        StrawMan* foe = Foe({0, 0});
        // The foe walks across the line of fire, and still exactly one hit has to arrive.
        foe->pace = {0, 1};
        LaunchBullet(id, {.damage = 10, .shooter = shooter, .from = Vec2{-3, 0}, .target = foe});
        Run(3);
        ASSERT_EQ(foe->hits.size(), 1u) << id;
        EXPECT_EQ(foe->hits[0].damageType, type) << id;
        EXPECT_EQ(CountOut<BaseBullet>(), 0) << id;
    }
}

TEST_F(Shots, AStraightShotPiercesForItsRange) {
    const std::vector<StrawMan*> foes{Foe({1, 0}), Foe({3, 0}), Foe({6, 0}), Foe({2, 2})};
    auto* dagger = Make<StraightBullet>({}, true);
    dagger->hits = ShotHits::AllOnTouch;
    // At speed 120 the range of 4 is flown in a thirtieth of a second. The circle has to sweep the
    // way between two steps, or it could jump over a foe.
    dagger->Get<CircleArea>()->isSwept = true;
    dagger->Launch({.damage = 10, .point = {1, 0}, .speed = 120.0f, .range = 4.0f});
    Run(1);
    // The foes at 1 and 3 stand on the way, the one at 6 is beyond the range of 4, and the one at
    // (2, 2) stands beside the line.
    EXPECT_EQ(Lost(foes), (Losses{10, 10, 0, 0}));
    EXPECT_TRUE(dagger->isInPool);
}

TEST_F(Shots, AnAreaOpensPulsesAndCloses) {
    StrawMan* stays = Foe({});
    StrawMan* passes = Foe({});
    passes->pace = {1, 0};
    TimedArea& area = *Make<ZoneBullet>({}, true)->area;
    std::string story;
    auto note = [&](char what) {
        // The letter is captured by value because the listener outlives this call; a reference to
        // the parameter would dangle by the time the area speaks.
        return Tell<BaseUnit*>([&, what](BaseUnit* unit) {
            story += {what, unit == stays ? 's' : 'p', ' '};
        });
    };
    area.entered += note('+'), area.left += note('-'), area.pulsed += note('*');
    area.pulse = 0.4f;
    area.Begin(0.2f, 1);
    Run(0.15);
    // The area opens after 0.2 s, so at 0.15 s nobody has been told anything yet.
    EXPECT_EQ(story, "");
    Run(3);
    // The walker is met by the first pulse and has left before the second. The one who stays gets
    // both, and his leaving is told when the area closes.
    EXPECT_EQ(story, "+s +p *s *p -p *s -s ");
}

TEST_F(Shots, OnlyTheBoltOfEnemy19IsGoneWhenItMisses) {
    StrawMan* foe = Foe({3, 0});
    Arrow* arrow = TakeShot<Arrow>(1);
    Arrow* bolt = Make<LongbowArrow>({});
    for (Arrow* shot : {arrow, bolt}) shot->Init(10, 0.4f, nullptr, foe, {}, 2);
    // The foe steps away right after the launch. Both shots fly for 0.4 s, so 0.45 s looks at them
    // just after they came down on nothing.
    foe->SetPosition({3, 3});
    Run(0.45);
    EXPECT_FALSE(arrow->isInPool);
    EXPECT_TRUE(bolt->isInPool);
}

TEST_F(Shots, AMessengerTellsWhomItReached) {
    StrawMan* foe = Foe({3, 0});
    BaseUnit* reached = nullptr;
    Make<FlyToTargetBullet>({})->Init(8, {}, foe, Tell<BaseUnit*>([&](BaseUnit* unit) { reached = unit; }));
    Run(1);
    EXPECT_EQ(reached, foe);
    // The bullet reports its arrival through the callback alone and deals no blow.
    EXPECT_TRUE(foe->hits.empty());
}

TEST_F(Shots, TheSentinelsShotLeapsToTheNearestOfTheFirstFew) {
    for (bool isTargetGone : {false, true}) {
        // The second round is played 10 units higher, out of reach of the soldiers left over from
        // the first.
        const float y = isTargetGone ? 10 : 0;
        const std::vector<StrawMan*> soldiers{Friend({0, y}), Friend({2, y}), Friend({1.5f, y}),
                                              Friend({0.5f, y})};
        Make<SentinelShot>({-1, y})->Init(100, nullptr, soldiers[0], {1, 0.5f, 2, 3});
        Run(0.05);
        // The target goes to the pool while the shot is in the air. He loses nothing himself, but
        // the leaps to the others must still follow.
        if (isTargetGone) soldiers[0]->Object().SetActive(false), soldiers[0]->Object().EndLives();
        Run(2);
        // The soldier at 0.5 stands nearest and yet loses nothing, because he is last in the list
        // and the choice is made among the first few. Of these the one at 1.5 is hit before the
        // one at 2, both for half of 100.
        EXPECT_EQ(Lost(soldiers), (Losses{isTargetGone ? 0.0f : 100, 50, 50, 0}));
        EXPECT_LT(soldiers[2]->firstHit, soldiers[1]->firstHit);
        EXPECT_EQ(CountOut<BaseBullet>(), 0);
    }
}

TEST_F(Shots, OnlyTheWizardsBeamLinksOnAndGrowsStronger) {
    std::vector<StrawMan*> soldiers;
    for (float x : {0.0f, 0.5f, 1.0f, 1.4f, 4.0f}) soldiers.push_back(Friend({x, 0}));
    const LeapingHits links{1, 0.3f, 2, 1.5f};
    TakeShot<BulletSkillWizard>(114)->SetData(100, Foe({-2, 0}), soldiers[0], links);
    Run(2);
    // The shooter here is a plain foe, so the same link data leads to no link at all.
    EXPECT_EQ(Lost(soldiers), (Losses{100, 0, 0, 0, 0}));

    auto* wizard = FindTemplate("Enemies/enemy_7")->Instantiate(world.Root()).Get<EnemyWizard>();
    wizard->SetPosition({-20, 0});
    TakeShot<BulletSkillWizard>(114)->SetData(100, wizard, soldiers[0], links);
    Run(0.3);
    // The first soldier has now had 100 twice. The links deal 30 and then 60, the share of 0.3
    // growing with every link. The soldier at 1.4 is spared because the two links are used up.
    EXPECT_EQ(Lost(soldiers), (Losses{200, 30, 60, 0, 0}));
    EXPECT_EQ(CountOut<BulletSkillWizard>(), 3);
    world.Root().ForEach<BulletSkillWizard>(
        [&](BulletSkillWizard& beam) { EXPECT_EQ(beam.Position(), wizard->GetFirePoint()); });
    Run(1);
    EXPECT_EQ(CountOut<BaseBullet>(), 0);
}

TEST_F(Shots, AWebHidesEverybodyAroundItsTargetForAWhile) {
    const std::vector<StrawMan*> soldiers{Friend({0, 0}), Friend({0.5f, 0}), Friend({0, 0.5f}),
                                          Friend({0.5f, 0.5f}), Friend({3, 0})};
    // Writes one letter per soldier: h for hidden, s for visible but stunned, a dot for neither.
    // Hiding is asked first, so an h says nothing about a stun.
    auto state = [&] {
        std::string text;
        for (StrawMan* soldier : soldiers)
            text += !soldier->IsVisible() ? 'h' : soldier->isStunned ? 's' : '.';
        return text;
    };
    Make<WeaverWeb>({-3, 0}, true)->Init(10, 2, nullptr, soldiers[0]);
    Run(1);
    EXPECT_EQ(state(), "hhhh.");
    soldiers[1]->isDead = true;
    Recycle(soldiers[2]);
    EXPECT_EQ(state(), "hh.h.");
    Run(2);
    // The web's end shows the fallen soldier again but leaves his stun on him, while the living
    // are free of both.
    EXPECT_EQ(state(), ".s...");

    // It is lost when its target falls on the way.
    Make<WeaverWeb>({-3, 0}, true)->Init(10, 2, nullptr, soldiers[0]);
    soldiers[0]->isDead = true;
    Run(1);
    EXPECT_EQ(state(), ".s...");
    EXPECT_EQ(CountOut<BaseBullet>(), 0);
}

TEST_F(Shots, ZivadosShotIsNeverCriticalAndShowsHerOwnImpactEachTime) {
    StrawMan* zivado = Friend({-1, 0});
    // Any shot that heeded these chances would be critical, so a loss of exactly 10 per shot
    // proves that this one does not.
    zivado->critChance = zivado->critDamage = 1;
    StrawMan* foe = Foe({});
    for (int shot = 1; shot <= 2; ++shot) {
        auto* ball = Make<BulletAttackRangeZivado>({-1, 0});
        ball->_pathParticleEffectImpact = "VFX/Hero/Hero_13_{0}_impact";
        ball->Init(10, 10, DamageType::MAGIC, zivado, foe, shot == 1 ? 2 : 0);
        Run(0.2);
        EXPECT_EQ(foe->Lost(), 10 * shot);
        const SceneObject* look = world.Root().FindByName("Hero_13_1_impact");
        ASSERT_TRUE(look);
        EXPECT_TRUE(look->IsActive());
        Run(1);
    }
}

TEST_F(Shots, TheFlowersNovaOpensAtOnceAndLearnsNothingFromGlacia) {
    PowerUpItemData record;
    record.slowTime = 2, record.slowPercent = 90, record.areaOfEffect = 1, record.damagePerSec = 20;
    auto& glacia = world.Create("power").Add<GlaciaItem>();
    glacia.id = record.id;
    glacia.SetData(&record);
    StrawMan* foe = Foe({});
    glacia.CallAt({});
    Run(0.45);
    EXPECT_EQ(foe->moveSpeed, 1);
    Run(0.15);
    // A slow of 90 percent leaves a tenth of the speed of 1. It comes between 0.45 s and 0.6 s
    // after the call.
    EXPECT_NEAR(foe->moveSpeed, 0.1f, 1e-4f);
    Run(5);
    const float lost = foe->Lost();
    EXPECT_GT(lost, 0);
    EXPECT_EQ(CountOut<BaseBullet>(), 0);

    // All bullets are back, so the pool may hand out the very nova that Glacia used. A speed of
    // 0.5 instead of 0.1, and no further loss, show that her record did not stay in it.
    TakeShot<FrostNova>(BulletIdConstants::FROST_NOVA)->Init();
    Run(0.05);
    EXPECT_EQ(foe->moveSpeed, 0.5f);
    Run(5);
    EXPECT_EQ(foe->Lost(), lost);
}

TEST_F(Shots, JupiterKillsAllButBossesAndNyxStrikesTheHealthiest) {
    StrawMan* small = Foe({});
    StrawMan* boss = Foe({}, 5000);
    boss->myType = {UnitType::BOSS};
    for (StrawMan* foe : {small, boss}) foe->Get<CircleArea>()->radius = 3;  // no strike can miss them
    TakeShot<Jupiter>(BulletIdConstants::JUPITER_STORM)->Init({}, 3, 10, 0, DamageType::DIRECT, 1);
    Run(2);
    EXPECT_TRUE(small->IsDead());
    // Three strikes of 10 wound the boss, where the small foe dies.
    EXPECT_EQ(boss->Lost(), 30);

    const std::vector<StrawMan*> foes{boss, Foe({1, 0}, 500), Foe({-1, 0}, 900), Foe({9, 0}, 2000)};
    TakeShot<NyxStrikes>(BulletIdConstants::NYX_POWER)->Init(2, 7, 0, 100, 1.5f, 1, 0, 0);
    Run(3.1);
    EXPECT_EQ(Lost(foes), (Losses{30, 0, 0, 0}));
    Run(5);
    // The boss still has 4970 health and is the healthiest. After him comes the foe with 900, not
    // the one with 2000, who stands 9 units away and out of reach.
    EXPECT_EQ(Lost(foes), (Losses{130, 0, 200, 0}));
    EXPECT_EQ(CountOut<BaseBullet>(), 0);
}

TEST(Powers, SolStrengthensOnlyTheTowersThatStoodThereAndNeverTwice) {
    Battlefield field;
    BaseTower& early = field.Build(TowerType::Golem, 0);
    const float range = early.attackRange;
    // The second ward is laid 0.3 s after the first, while that one still works, and the range
    // must grow by 1 and not by 2.
    for (int ward = 0; ward < 2; ++ward) {
        TakeShot<SolWard>(BulletIdConstants::SOL_WARD, field.spot)->Init(30, 2, 0.5f, 0.5f, 1);
        field.Run(0.3f);
    }
    // Same type and level as the first tower, so the range read before the wards serves as the
    // measure for both.
    BaseTower& late = field.Build(TowerType::Golem, 0);
    field.Run(0.3f);
    EXPECT_FLOAT_EQ(early.attackRange, range + 1);
    EXPECT_FLOAT_EQ(late.attackRange, range);
    field.Run(2);
    EXPECT_FLOAT_EQ(early.attackRange, range);
}

}  // namespace
