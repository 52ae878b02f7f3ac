/*
 * Lets towers, bullets and curses act on units that just stand there, and checks the damage,
 * targets and leftovers after a stretch of simulated time. The fixture builds a small world with
 * the spawners for every test; a test takes towers or shots from them, places enemies, lets Run
 * pass the time in fixed steps and reads what Dummy has counted. Player, update manager, dice and
 * curse data are shared by the whole process, so they are set before a test or put back after it.
 */
#include <gtest/gtest.h>

#include "battle/bullets/arrows.h"
#include "battle/bullets/magic_balls.h"
#include "battle/bullets/range_bullets.h"
#include "battle/bullets/tower_shots.h"
#include "battle/bullets/zones.h"
#include "battle/effects/signature/curse_effect.h"
#include "battle/effects/skill_kit.h"
#include "battle/towers/archer_tower.h"
#include "battle/towers/golem_tower.h"
#include "data/data_storage.h"
#include "data/names/tags_layers.h"
#include "engine/physics/overlap.h"

namespace {

// An enemy that only stands there.
struct Dummy : BaseUnit {
    // Sums the health that really went, after whatever BaseUnit makes of a hit, and not the damage
    // the hit announced.
    float lost = 0;
    int hits = 0;
    static void Describe(Type<Dummy>& t) { t.Base<BaseUnit>(); }
    void TakeDamage(const Hit& hit) override {
        const float before = health;
        BaseUnit::TakeDamage(hit);
        lost += before - health;
        // Counts a hit even if it took no health, so a test can tell a harmless hit from none.
        ++hits;
    }
};

// UpdateManager is no part of the world, so this component passes each step of the world on to it.
// Without it, whatever relies on that manager would stand still in these tests.
struct Ticker : Component {
    static void Describe(Type<Ticker>& t) { t.Base<Component>(); }
    void Step() override { UpdateManager::Instance().Update(); }
};

struct TowersTest : testing::Test {
    World world;
    TowerSpawner* towers = nullptr;

    // The data is loaded once for all tests here; without it none of them could find their rows.
    static void SetUpTestSuite() { ASSERT_TRUE(DataStorage::Instance().LoadData()); }
    void SetUp() override {
        PlayerView::SetCurrent(nullptr);  // one without upgrades
        Overlap::Meet(LayerConstants::ENEMY_ONLY, LayerConstants::ENEMY);
        world.Create("ticker").Add<Ticker>();
        world.Create("effects").Add<EffectSpawner>();
        world.Create("bullets").Add<BulletSpawner>();
        towers = &world.Create("towers").Add<TowerSpawner>();
        // A fixed seed gives the same rolls for damage and critical hits in every run.
        battleDice.Seed(7);
    }
    // Runs while the world still exists. The manager outlives it and must not carry anything over
    // into the next test.
    void TearDown() override { UpdateManager::Instance().OnDestroy(); }

    // Builds at the origin and without a building place, so distances to enemies can be read
    // straight from their positions.
    BaseTower* Build(int type, int level) {
        BaseTower* tower = towers->TakeTower(type, level, 0);
        tower->SetPosition({});
        tower->InitTower(nullptr);
        return tower;
    }
    // The default of a million health lets a dummy outlive minutes of fire. Init comes last, when
    // its health limit and position are set; a test that wants a wounded unit lowers health
    // afterwards.
    Dummy* Enemy(Vec2 position, float health = 1e6f) {
        SceneObject& object = world.Create("enemy");
        object.tag = TagConstants::ENEMY;
        object.layer = LayerConstants::ENEMY;
        object.Add<CircleArea>().radius = 0.3f;
        auto& enemy = object.Add<Dummy>();
        enemy.effectOffset = {0, 0.4f};
        enemy.maxHealth = health;
        enemy.SetPosition(position);
        enemy.Init();
        return &enemy;
    }
    void Run(double seconds) {
        // The time is rounded up to a whole step, so a run may last slightly longer than asked
        // for.
        for (double t = 0; t < seconds; t += World::kStep) world.RunFrame(World::kStep, 1);
    }
    // Relies on the walk skipping inactive objects, so that what rests in a pool does not count.
    template <class T>
    int CountActive() {
        int count = 0;
        world.Root().ForEach<T>([&](T&) { ++count; });
        return count;
    }
};

TEST_F(TowersTest, EachTowerDealsWhatItsRowSays) {
    for (auto type : {TowerType::Archer, TowerType::Mage, TowerType::Golem}) {
        for (int level = 0; level < 3; ++level) {
            SCOPED_TRACE(ToText(type) + " " + std::to_string(level));
            const auto* row = BaseData::Instance().GetTableRow<BaseTowerData>(GetTowerDataType(type), level);
            BaseTower* tower = Build(static_cast<int>(type), level);
            Dummy* enemy = Enemy({1.5f, 0.5f});
            Run(240);
            // An attack time of 1.2 seconds would give 200 attacks in the 240 seconds.
            const float attacks = 240 / row->attackTime;
            // The mean of the range, raised by the average gain from critical hits: 8 to 12 damage
            // with a chance of 0.1 for half as much again gives 10 * 1.05 = 10.5.
            const float damage =
                (row->minRangedDamage + row->maxRangedDamage) / 2 * (1 + row->critChance * row->critDamage);
            // Two attacks of leeway cover the start and a shot still on its way; the damage gets 5
            // percent because it is rolled.
            EXPECT_NEAR(static_cast<float>(enemy->hits), attacks, 2);
            EXPECT_NEAR(enemy->lost / (attacks * damage), 1, 0.05);
            // All cases share one world, so tower and enemy must go before the next pair comes.
            tower->SellTower();
            enemy->Object().Destroy();
        }
    }
}

TEST_F(TowersTest, UpgradedAndSoldTowersLeaveNothingBehind) {
    for (int type : {0, 2, 3}) {
        SCOPED_TRACE(type);
        auto& point = world.Create("point").Add<TowerPointController>();
        BaseTower* first = towers->TakeTower(type, 0, 0);
        first->InitTower(&point);
        point.myTower = first;
        Dummy* enemy = Enemy({1, 0});
        Run(3);
        EXPECT_GT(enemy->hits, 0);

        // Read before the upgrade puts the old tower away. The new one has to carry exactly this
        // sum on as the gold put into it.
        const int worth = first->SellValue();
        first->UpgradeTo(0);
        EXPECT_FALSE(first->Object().IsActive());
        // An upgrade swaps the tower for another object, so from here on it must be reached
        // through the place; first is out of play.
        ASSERT_TRUE(point.myTower);
        ASSERT_NE(point.myTower, first);
        EXPECT_EQ(point.myTower->level, 1);
        EXPECT_EQ(point.myTower->goldPutIn, worth);
        Run(3);

        // In the middle of an attack.
        point.myTower->SellTower();
        // Leaves a second for shots already in the air. After that the number of hits has to stand
        // still.
        Run(1);
        const int hits = enemy->hits;
        Run(5);
        EXPECT_EQ(enemy->hits, hits);
        EXPECT_EQ(CountActive<BaseTower>(), 0);
        EXPECT_EQ(CountActive<BaseBullet>(), 0);
        EXPECT_EQ(towers->CountStanding(type), 0);
        // Getting the same object back proves that the upgrade returned it to its pool.
        EXPECT_EQ(towers->TakeTower(type, 0, 0), first);  // rested in its pool
        towers->ReturnTower(first);
        enemy->Object().Destroy();
    }
}

TEST_F(TowersTest, ATargetIsKeptUntilItLeavesAndGolemsDoNotLookUp) {
    auto* tower = static_cast<ShootingTower*>(Build(3, 0));
    Dummy* flier = Enemy({0.5f, 0});
    flier->myType = {UnitType::FLY};
    Run(0.1);
    // The flier was there first and is closer, yet this one must become the target.
    Dummy* first = Enemy({2, 0});
    Run(0.1);
    // Closer than the present target, which must be kept all the same.
    Dummy* near = Enemy({0.5f, 0});
    Run(0.1);
    EXPECT_EQ(tower->target, first);

    // The shorter lock must not cut the longer one: after 1.5 seconds the tower is still locked,
    // although the second lock alone would be over, and after 2.5 it is free.
    tower->LockFor(2);
    tower->LockFor(1);
    Run(1.5);
    EXPECT_FALSE(tower->target);
    Run(1);
    EXPECT_TRUE(tower->target);
    // Far out of range, so the tower has to let go and turn to the one that was passed over
    // before.
    first->SetPosition({50, 0});
    Run(0.1);
    EXPECT_EQ(tower->target, near);
}

TEST_F(TowersTest, ARaisedRangeReachesFurtherWhileItLasts) {
    BaseTower* tower = Build(0, 0);
    // The dummy has a radius of 0.3, so at 0.6 past the range even its near edge is out of reach.
    Dummy* beyond = Enemy({tower->attackRange + 0.6f, 0});
    Run(0.1);
    EXPECT_FALSE(tower->target);
    SkillKit::Raise(tower, StatType::ATTACK_RANGE, 0.5f, 1);
    Run(0.5);
    EXPECT_EQ(tower->target, beyond);
    // Now 1.5 seconds have passed since the raise, which was given for 1.
    Run(1);
    EXPECT_FALSE(tower->target);
}

TEST_F(TowersTest, TowersOfOneKindMakeEachOtherStronger) {
    struct Owner : BeginnerPlayer {
        // The levels 5 and 1 are the ones passed to GetIncreaseDamagePerActive below, so the
        // expected share and the one in play come from the same entry.
        int GetTowerUpgradeStarPurpleLevel(UpgradeType) const override { return 5; }
        int GetTowerUpgradePurpleItemLevel(UpgradeType, int) const override { return 1; }
    } owner;
    PlayerView::SetCurrent(&owner);
    const float each = GetTowerUpgradePurpleData(UpgradeType::Archer).GetIncreaseDamagePerActive(5, 1);
    // With a share of zero the comparisons below would hold without proving anything.
    ASSERT_GT(each, 0);
    BaseTower* tower = Build(0, 0);
    const float alone = tower->minRangedDamage;
    BaseTower* mage = Build(2, 0);
    EXPECT_EQ(tower->minRangedDamage, alone);
    mage->SellTower();
    BaseTower* second = Build(0, 0);
    BaseTower* third = Build(0, 1);
    // Each tower gains one share for every other of its kind, whatever its level: two with three
    // standing, and one after a sale. The mage before them changed nothing.
    EXPECT_FLOAT_EQ(tower->minRangedDamage, alone + 2 * each);
    EXPECT_FLOAT_EQ(second->minRangedDamage, tower->minRangedDamage);
    second->SellTower();
    EXPECT_FLOAT_EQ(tower->minRangedDamage, alone + each);

    // A kill makes the archers faster for a time.
    const float delay = third->attackTime;
    // With this tower switched off and the second sold, the kill can only come from the third.
    tower->Object().SetActive(false);
    Enemy({1, 0}, 1);
    Run(1);
    EXPECT_LT(third->attackTime, delay);
    Run(30);
    EXPECT_FLOAT_EQ(third->attackTime, delay);
    // owner ends with this test, so its address must not stay behind as the current player.
    PlayerView::SetCurrent(nullptr);
}

TEST_F(TowersTest, ShotsNeverHitALaterLife) {
    Dummy* shooter = Enemy({-3, 0});
    Dummy* enemy = Enemy({3, 0});
    auto* bullets = BulletSpawner::Instance();
    auto* ball = bullets->TakeBullet<MagicBall>(2);
    ball->Init(10, shooter, enemy, {}, 0);
    auto* arrow = bullets->TakeBullet<Arrow>(1);
    arrow->Init(10, 0.4f, shooter, enemy, {}, 0);
    Run(0.1);
    // Ends the unit's life and starts another in the same object while both shots are in the air,
    // so a shot that looked at the address alone would still hit.
    enemy->Object().SetActive(false);
    enemy->Object().EndLives();
    enemy->Object().SetActive(true);
    enemy->Init();
    Run(1);
    EXPECT_EQ(enemy->hits, 0);
    EXPECT_TRUE(ball->isInPool);
    EXPECT_TRUE(arrow->isInPool);
}

TEST_F(TowersTest, AShotHitsFullyWhenItsShooterIsGone) {
    Dummy* shooter = Enemy({-3, 0});
    // A certain critical hit that doubles the damage: 10 * (1 + 1) = 20.
    shooter->critChance = 1;
    shooter->critDamage = 1;
    Dummy* enemy = Enemy({0, 0});
    auto* arrow = BulletSpawner::Instance()->TakeBullet<Arrow>(1);
    arrow->Object().SetWorldPosition({-3, 0});
    arrow->Init(10, 0.4f, shooter, enemy, {}, 0);
    // Gone before the arrow lands, so the arrow must have what it needs from the shooter since
    // Init.
    shooter->Object().Destroy();
    Run(1);
    EXPECT_EQ(enemy->lost, 20);
}

TEST_F(TowersTest, ABlastHitsEachOnce) {
    Dummy* in = Enemy({0.5f, 0});
    Dummy* flier = Enemy({0, 0.5f});
    flier->myType = {UnitType::FLY};
    Dummy* out = Enemy({3, 0});
    auto* blast = BulletSpawner::Instance()->TakeBullet<DamageCircle>(37);
    DamageCircle::Options options;
    // The flier lies as close to the middle as the first dummy, so this option alone spares it;
    // the third is simply too far away.
    options.ignoreFly = true;
    blast->Init(10, 1, DamageType::DIRECT, AttackType::AOE, {}, nullptr, options);
    Run(1);
    EXPECT_EQ(in->hits, 1);
    EXPECT_EQ(flier->hits + out->hits, 0);
    EXPECT_TRUE(blast->isInPool);
}

TEST_F(TowersTest, TheWardensVolleySplitsAndGrowsThorns) {
    Dummy* warden = Enemy({-3, 0});
    Dummy* enemy = Enemy({3, 0}, 1000);
    enemy->health = 600;
    auto* volley = BulletSpawner::Instance()->TakeBullet<BlackwoodWardensBulletSkill0>(164);
    volley->InitBulletSkill(1, 50, 0.1f, 1, 0.5f, warden, enemy);
    Run(0.3);
    // Checked in mid-flight: the volley has already split, but nothing has landed yet.
    EXPECT_EQ(CountActive<Arrow>(), 6);
    EXPECT_EQ(enemy->hits, 0);
    Run(0.5);
    // 50 is the damage passed in, and 40 equals a tenth of the 400 health the enemy lacked at the
    // start.
    EXPECT_EQ(enemy->lost, 50 + 40);
    EXPECT_EQ(CountActive<Arrow>(), 0);
}
TEST_F(TowersTest, CursesAddUpUntilTheyKill) {
    Dummy* totem = Enemy({-1, 0});
    Dummy* soldier = Enemy({1, 0}, 1000);
    NyxCurses::Instance().SetData(1, 2, 0.5f, 3, 2);
    auto& bolt = world.Create("bolt").Add<BulletTotemNyxGod>();
    // Uses one bolt over and over, taken out of its pooled state by hand and put back at its start
    // before each shot.
    auto shoot = [&](double wait) {
        bolt.isInPool = false;
        bolt.Object().SetActive(true);
        bolt.Object().SetWorldPosition({-1, 0});
        bolt.Init(1, totem, soldier, {}, 0);
        Run(wait);
    };
    shoot(3);  // this curse has run out
    // Had the first curse still counted, this would be the second and would silence. Counted from
    // here, one does nothing yet, two silence and three kill.
    shoot(1);
    EXPECT_FALSE(soldier->isSilent);
    shoot(0.5);
    EXPECT_TRUE(soldier->isSilent);
    // Two curses share a single effect on the unit.
    EXPECT_EQ(CountActive<CurseEffect>(), 1);
    EXPECT_FALSE(soldier->IsDead());
    shoot(0.5);
    EXPECT_TRUE(soldier->IsDead());
    EXPECT_EQ(CountActive<CurseEffect>(), 0);
    // The curse data is shared by the process and would otherwise reach later tests.
    NyxCurses::Reset();
}
TEST_F(TowersTest, SkillsCostLessWithoutAddingUp) {
    for (TowerSkillTable& skill : TowerSkillTable::All()) {
        // Three levels each, so the indexes 0 to 2 used for prices are valid for every skill.
        ASSERT_EQ(skill.price.size(), 3u) << skill.name;
        ASSERT_EQ(skill.cooldown.size(), 3u) << skill.name;
    }
    TowerSkillTable* skill = TowerSkillTable::Find("abyssal_guardian_skill0_data");
    const int full = skill->GetPrice(0);
    skill->ReducePrice(0.1f);
    skill->ReducePrice(0.1f);
    // Two cuts of a tenth count as one: a price of 200 becomes 180, not 162 or 160.
    EXPECT_EQ(skill->GetPrice(0), full - full / 10);
    // Past the last level there is nothing to buy, and the price is 0 instead of a read beyond the
    // list.
    EXPECT_EQ(skill->GetPrice(3), 0);
    EXPECT_EQ(TowerSkillTable::GetUnlockDetails(std::vector{0.1f, 0.15f, 0.2f}, true), "10/15/20");
    // Equal values for all levels are shown once; an empty list gives an empty text.
    EXPECT_EQ(TowerSkillTable::GetUnlockDetails(std::vector{1.5f, 1.5f, 1.5f}, false), "1.5");
    EXPECT_EQ(TowerSkillTable::GetUnlockDetails({}, false), "");
}

}  // namespace
