// Enemies and soldiers in a small world: who walks, who stops whom, and that nobody stays stuck.
#include <gtest/gtest.h>

#include "battle/bullets/base_bullet.h"
#include "battle/enemies/ranged_enemy.h"
#include "battle/map/geometry.h"
#include "battle/soldiers/soldier.h"
#include "battle/soldiers/troop_tower.h"
#include "engine/physics/overlap.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_manager.h"

namespace {

constexpr int kSilvanWarrior = 5;

// Equal lowest and highest damage leaves nothing to chance in a blow, and an attack time of 1
// makes it about one blow a second.
BaseUnitData Stats(float health, float damage, float speed) {
    BaseUnitData data;
    data.health = health;
    data.moveSpeed = speed;
    data.attackTime = 1;
    data.minDamage = data.maxDamage = damage;
    return data;
}

// A straight road of length 8 along the x axis, so a walker's x is the way it has gone. Tests that
// need another road replace the points before they send anybody.
class BlockingTest : public testing::Test {
  protected:
    BlockingTest() {
        battleDice.Seed(7);
        Overlap::Meet(8, 11);
        Overlap::Meet(10, 13);
        // The manager is shared by all tests, so it is reset before and after each one.
        UpdateManager::Instance().OnDestroy();
        // Nothing else in this small world drives the manager; with this it updates once in each
        // frame.
        world.On(Turn::Update) += {nullptr, "round", [] { UpdateManager::Instance().Update(); }};
        world.Create("bullets").Add<BulletSpawner>();
        tower = &world.Create("tower").Add<BarrackTower>();
        tower->rallyRange = 3;
        lane.AddPoint({0, 0});
        lane.AddPoint({2, 0});
        lane.AddPoint({8, 0});
    }
    ~BlockingTest() override {
        UpdateManager::Instance().OnDestroy();
        // Listeners may hold references to a test's local variables, as the counter of the gate
        // test does, so none may outlive the test.
        EventManager::DropListeners();
    }

    BaseEnemy& Send(int id, const BaseUnitData& stats) {
        SceneObject* found = FindTemplate("Enemies/enemy_" + std::to_string(id));
        auto* enemy = found->Instantiate(world.Root()).Get<BaseEnemy>();
        enemy->LoadStats(&stats);
        enemy->bodyTime = 1;
        enemy->Init(&lane);
        EventManager::OnNewEnemySpawned(enemy);
        return *enemy;
    }
    // The soldier starts at his flag. The index tells apart soldiers who share a flag, and the
    // kind selects the template.
    Soldier& Place(Vec2 flag, const BaseUnitData& stats, int index = 0, int kind = 0) {
        SceneObject* found = FindTemplate("Soldiers/soldier_" + std::to_string(kind));
        auto* soldier = found->Instantiate(world.Root()).Get<Soldier>();
        soldier->LoadStats(&stats);
        soldier->SetPosition(flag);
        soldier->Init(tower, flag, index);
        return *soldier;
    }
    void Run(float seconds) {
        for (uint64_t i = World::StepsIn(seconds); i > 0; --i) world.RunFrame(World::kStep, 1);
    }

    World world;
    Lane lane;
    BarrackTower* tower = nullptr;
};

TEST_F(BlockingTest, AWalkerReachesTheGateInLengthBySpeed) {
    int through = 0;
    EventManager::EnemyGotThrough += {nullptr, "count", [&](BaseEnemy*) { ++through; }};
    BaseEnemy& walker = Send(1, Stats(50, 5, 1));
    // At speed 1 the gate at 8 is reached after 8 seconds: 7.8 is just short of it, and 0.4 more
    // is just past it.
    Run(7.8f);
    EXPECT_EQ(through, 0);
    EXPECT_NEAR(walker.Position().x, 7.8f, 0.1f);
    Run(0.4f);
    EXPECT_EQ(through, 1);
}

TEST_F(BlockingTest, OneBlocksOthersJoinAndTakeOver) {
    BaseEnemy& enemy = Send(4, Stats(2000, 30, 1));
    Soldier& first = Place({4, 0}, Stats(300, 5, 1.3f));
    Soldier& second = Place({4, 0}, Stats(5000, 5, 1.3f), 1);
    Run(4.5f);
    const float held = enemy.Position().x;
    // Either soldier may get there first, so the roles are read from the enemy's target and not
    // from the order of placing.
    Soldier& blocker = enemy.target == &first ? first : second;
    Soldier& helper = &blocker == &first ? second : first;
    EXPECT_TRUE(enemy.target == &blocker);
    EXPECT_EQ(helper.target, &enemy);
    EXPECT_TRUE(helper.IsHelping());
    Run(2);
    EXPECT_FLOAT_EQ(enemy.Position().x, held);
    EXPECT_LT(enemy.health, 2000);
    EXPECT_LT(blocker.health, blocker.maxHealth);

    // With the blocker knocked out, the helper has half a second to become the one who holds the
    // enemy.
    blocker.EventGetAttacked({kKnockOutDamage, DamageType::KO, AttackType::MELEE, &enemy, &blocker});
    Run(0.5f);
    EXPECT_TRUE(enemy.target == &helper);
    EXPECT_FALSE(helper.IsHelping());
}

TEST_F(BlockingTest, MovingTheFlagLetsTheEnemyGo) {
    BaseEnemy& enemy = Send(4, Stats(2000, 1, 1));
    Soldier& soldier = Place({4, 0}, Stats(500, 1, 1.3f));
    Run(5);
    ASSERT_TRUE(enemy.target == &soldier);
    // The new flag is 5 away from the road, so the soldier has to give up the fight to reach it.
    soldier.SetNewRallyPoint({4, 5}, true);
    const float held = enemy.Position().x;
    Run(2);  // it ends its blow first
    EXPECT_GT(enemy.Position().x, held + 0.5f);
    EXPECT_FALSE(enemy.target);
}

// Roads begin beyond the edge of the picture, and some run along it.
TEST_F(BlockingTest, AShooterComesIntoThePictureFirst) {
    lane.points.clear();
    // The road starts outside the picture. The soldier stands at 7.5 and the range is 3, so reach
    // alone would let the shooter begin at 10.5.
    for (float x : {11.5f, 11.0f, 0.0f}) lane.AddPoint({x, 0});
    BaseUnitData archer = Stats(5000, 1, 1);
    archer.minRangedDamage = archer.maxRangedDamage = 1;
    archer.attackRange = 3;
    Place({7.5f, 0}, Stats(5000, 1, 1.3f));
    BaseEnemy& shooter = Send(0, archer);
    // A stun that ends while it is still outside must not make it start shooting from there.
    shooter.Stun(0.5f);
    shooter.RemoveStun();
    // Looks every tenth of a second and stops at the first attack, so the position below is where
    // the shooting began.
    for (int i = 0; i < 100 && shooter.AIState != AI_STATE::ATTACK; ++i) Run(0.1f);
    EXPECT_EQ(shooter.AIState, AI_STATE::ATTACK);
    EXPECT_LE(shooter.Position().x, VisibleField::kMostAside);
}

TEST_F(BlockingTest, NobodyIsFoughtFromOutsideThePicture) {
    lane.points.clear();
    // This road runs straight down near the edge, half a unit to the side of the soldiers' flag.
    for (float y : {3.0f, 2.0f, -5.0f}) lane.AddPoint({9.3f, y});
    BaseEnemy& enemy = Send(4, Stats(2000, 1, 1));
    const Soldier* soldiers[] = {&Place({8.8f, 0}, Stats(500, 1, 1.3f)),
                                 &Place({8.8f, 0}, Stats(500, 1, 1.3f), 1)};
    Run(6);
    // Shows that a fight took place; otherwise the soldiers' positions would prove nothing.
    ASSERT_LT(enemy.health, 2000);
    for (const Soldier* soldier : soldiers) {
        EXPECT_EQ(soldier->target, &enemy);
        EXPECT_LT(soldier->Position().x, VisibleField::kMostAside);
    }
}

TEST_F(BlockingTest, WhoShootsLetsThemComeInBeforeHeStopsThem) {
    lane.points.clear();
    // On its way down at x 10.6 the enemy passes 1.3 from the soldier, within his range of 2, so
    // he can shoot it before the road turns inwards.
    for (Vec2 point : {Vec2{10.6f, 3}, Vec2{10.6f, 0}, Vec2{0, 0}}) lane.AddPoint(point);
    BaseEnemy& enemy = Send(4, Stats(2000, 1, 1));
    BaseUnitData archer = Stats(500, 1, 1.3f);
    archer.minRangedDamage = archer.maxRangedDamage = 1;
    archer.attackRange = 2;
    Soldier& soldier = Place({9.3f, 0}, archer, 0, kSilvanWarrior);
    // Stops as soon as the enemy is held, to look at the combat point of that moment.
    for (int i = 0; i < 100 && !enemy.target; ++i) Run(0.1f);
    EXPECT_EQ(enemy.target, &soldier);
    EXPECT_LE(enemy.GetCombatPoint(&soldier).x, VisibleField::kMostAside);
}

TEST_F(BlockingTest, FliersPass) {
    BaseEnemy& flier = Send(33, Stats(50, 0, 1));
    Soldier& soldier = Place({4, 0}, Stats(60, 5, 1.3f));
    // Six seconds at speed 1 carry the flier to 6, well past the soldier at 4.
    Run(6);
    EXPECT_NEAR(flier.Position().x, 6, 0.1f);
    EXPECT_FALSE(soldier.target);
}

// Whoever falls, is stunned or called away beside him: an enemy leaves nobody who lives and holds it.
TEST_F(BlockingTest, OnlyItsBlockerLetsAnEnemyGo) {
    const int kinds[] = {0, 1, 2, 4, 7, 8, 9};
    int held = 0;
    for (int fight = 0; fight < 300; ++fight) {
        // The number of the fight is its seed, so the number in a failure message is enough to
        // repeat that fight.
        battleDice.Seed(static_cast<uint64_t>(fight));
        std::vector<Ref<BaseEnemy>> enemies;
        std::vector<Ref<Soldier>> soldiers;
        // Whole leaves out its upper bound: this gives 1 to 3 enemies, and Whole(0, 7) is a valid
        // index into the seven kinds.
        for (int i = battleDice.Whole(1, 4); i > 0; --i) {
            BaseUnitData stats =
                Stats(battleDice.Between(100, 300), battleDice.Between(5, 20), battleDice.Between(0.8f, 2));
            stats.minRangedDamage = stats.maxRangedDamage = 5;
            stats.attackRange = 2;
            enemies.push_back(&Send(kinds[battleDice.Whole(0, 7)], stats));
        }
        for (int i = 0; i < 4; ++i) {
            BaseUnitData stats = Stats(battleDice.Between(20, 200), 5, 1.3f);
            stats.minRangedDamage = stats.maxRangedDamage = 3;
            stats.attackRange = 2;
            soldiers.push_back(&Place({4, 0}, stats, i % 3, i % 2 ? kSilvanWarrior : 0));
        }
        for (int step = 0; step < 900; ++step) {
            // Who holds whom is noted before the step, since afterwards the enemy's target may
            // already be gone.
            std::vector<Ref<Soldier>> blockers;
            for (const Ref<BaseEnemy>& enemy : enemies)
                blockers.emplace_back(enemy ? dynamic_cast<Soldier*>(enemy->target.Get()) : nullptr);
            // Once in 60 steps a random soldier, if he only helps, is stunned and released at
            // once. That must not free the enemy another one holds.
            if (step % 60 == 0)
                if (Soldier* soldier = soldiers[static_cast<size_t>(battleDice.Whole(0, 4))].Get();
                    soldier && !soldier->IsDead() && soldier->IsHelping())
                    soldier->SetStunned(true), soldier->SetStunned(false);
            world.RunFrame(World::kStep, 1);
            for (size_t i = 0; i < enemies.size(); ++i) {
                const BaseEnemy* enemy = enemies[i].Get();
                const Soldier* blocker = blockers[i].Get();
                // Only pairs in which both sides outlived the step are judged.
                if (!enemy || enemy->IsDead() || !blocker || blocker->IsDead()) continue;
                ++held;
                // An enemy without a target is in order only if its former blocker no longer
                // fights it or has become a helper.
                ASSERT_TRUE(enemy->target || !blocker->Fights(enemy) || blocker->IsHelping())
                    << "fight " << fight << ", step " << step << ": enemy " << enemy->id << " walks on";
            }
        }
        // All fights share one world, so the field is cleared before the next one.
        for (const Ref<Soldier>& soldier : soldiers) soldier->Object().Destroy();
        for (const Ref<BaseEnemy>& enemy : enemies)
            if (enemy) enemy->Object().Destroy();
    }
    // Counts how often the rule was really put to the test, so that fights without any blocking
    // cannot pass unnoticed.
    EXPECT_GT(held, 10000);
}

// Whatever happens to them, in the end every enemy is dead or through, and every soldier rests at his flag.
TEST_F(BlockingTest, NobodyStaysStuck) {
    const int kinds[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 33};
    for (int fight = 0; fight < 500; ++fight) {
        SCOPED_TRACE(fight);
        battleDice.Seed(static_cast<uint64_t>(fight));
        std::vector<Ref<BaseEnemy>> enemies;
        std::vector<Ref<Soldier>> soldiers;
        for (int i = battleDice.Whole(1, 5); i > 0; --i) {
            BaseUnitData stats =
                Stats(battleDice.Between(20, 200), battleDice.Between(1, 20), battleDice.Between(0.8f, 2));
            stats.minRangedDamage = stats.maxRangedDamage = 5;
            stats.attackRange = 2;
            enemies.push_back(&Send(kinds[battleDice.Whole(0, 11)], stats));
        }
        // From 0 to 3 soldiers. In a fight without any, every enemy has to get through to the
        // gate.
        for (int i = 0, count = battleDice.Whole(0, 4); i < count; ++i)
            soldiers.push_back(
                &Place({4, 0}, Stats(battleDice.Between(20, 200), battleDice.Between(5, 20), 1.3f), i));
        // Twelve rounds of disturbance. A drawn soldier gets a new flag, is locked or is sold in
        // three cases of five; an enemy is stunned one time in three.
        for (int second = 0; second < 12; ++second) {
            Run(1);
            if (!soldiers.empty()) {
                Soldier* soldier =
                    soldiers[static_cast<size_t>(battleDice.Whole(0, static_cast<int>(soldiers.size())))]
                        .Get();
                if (soldier && !soldier->IsDead()) switch (battleDice.Whole(0, 5)) {
                        case 0:
                            soldier->SetNewRallyPoint({battleDice.Between(2, 6), battleDice.Between(-1, 1)},
                                                      true);
                            break;
                        case 1:
                            soldier->LockFor(1);
                            break;
                        case 2:
                            soldier->Object().SetActive(false);  // sold
                            soldier->Object().EndLives();
                            break;
                        default:
                            break;
                    }
            }
            BaseEnemy* enemy =
                enemies[static_cast<size_t>(battleDice.Whole(0, static_cast<int>(enemies.size())))].Get();
            if (enemy && !enemy->IsDead() && battleDice.Whole(0, 3) == 0) {
                enemy->Stun(1);
                // The stun is lifted after half of its second, so an early release is covered too.
                Run(0.5f);
                enemy->RemoveStun();
            }
        }
        // From now on the soldiers strike hard, and the enemies cannot hold out.
        Run(2);
        for (const Ref<Soldier>& soldier : soldiers) {
            // No enemy was given more than 200 health, so 500 is far above what any of them has.
            soldier->minDamage = soldier->maxDamage = 500;
            if (soldier->Object().IsActive()) soldier->SetNewRallyPoint({4, 0}, true);
        }
        // The slowest walker, at 0.8, needs 10 seconds for the whole road, which leaves 30 for
        // fights on the way.
        Run(40);
        for (const Ref<BaseEnemy>& enemy : enemies) {
            // An enemy that is done with is either destroyed, which empties the reference, or
            // switched off.
            EXPECT_TRUE(!enemy || !enemy->Object().IsActive())
                << enemy->id << " stands at " << enemy->Position().x << " in state "
                << ToText(enemy->AIState);
        }
        for (const Ref<Soldier>& soldier : soldiers) {
            if (soldier->Object().IsActive() && !soldier->IsDead()) {
                // At rest means idle and exactly on the rally point, not just near it.
                EXPECT_TRUE(soldier->myState() == Soldier::AI_STATE::NONE);
                EXPECT_EQ(soldier->Position(), soldier->soldierRallyModule.rallyPoint);
            }
            soldier->Object().Destroy();
        }
        for (const Ref<BaseEnemy>& enemy : enemies)
            if (enemy) enemy->Object().Destroy();
        // One stuck fight is enough to look into; the rest would only repeat the message.
        if (HasFailure()) break;
    }
}

}  // namespace
