// Barracks and the skills of enemies, with the game's own tables and templates.
#include <gtest/gtest.h>

#include "battle/bullets/base_bullet.h"
#include "battle/effects/base_effect.h"
#include "battle/effects/control_effects.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/skill_enemy.h"
#include "battle/soldiers/troop_tower.h"
#include "data/data_storage.h"
#include "data/names/tags_layers.h"
#include "engine/physics/overlap.h"
#include "framework/events/battle_events.h"

namespace {

class TroopsTest : public testing::Test {
  protected:
    static void SetUpTestSuite() { ASSERT_TRUE(DataStorage::Instance().LoadData()); }
    TroopsTest() {
        rules.Seed(3);
        Overlap::Meet(LayerConstants::ENEMY, LayerConstants::ENEMY_ONLY);
        Overlap::Meet(LayerConstants::ALLY, LayerConstants::ALLY_ONLY);
        UpdateManager::Instance().OnDestroy();
        world.On(Turn::Update) += {nullptr, "round", [] { UpdateManager::Instance().Update(); }};
        world.Create("effects").Add<EffectSpawner>();
        world.Create("bullets").Add<BulletSpawner>();
        world.Create("soldiers").Add<SoldierSpawner>();
        towers = &world.Create("towers").Add<TowerSpawner>();
        enemies = &world.Create("enemies").Add<EnemySpawner>();
        enemies->SetEnemyType();
        TowersAssets::InitAll();
        lane.AddPoint({-1, 0});
        lane.AddPoint({0, 0});
        lane.AddPoint({40, 0});
    }
    ~TroopsTest() override {
        UpdateManager::Instance().OnDestroy();
        EventManager::ResetDelegate();
    }

    BarrackTower& Build(Vec2 flag) {
        auto* tower = dynamic_cast<BarrackTower*>(towers->GetTower(1, 0, 0));
        tower->SetPosition({4, 2});
        tower->rallyModule.Rally(flag);
        tower->InitTower(nullptr);
        return *tower;
    }
    BaseEnemy& Send(int id, float x = 0) {
        BaseEnemy* enemy = enemies->GetEnemy(id);
        enemy->Init(&lane);
        enemy->FindPoint(1, {x, 0});
        enemy->SetUnitDeteckAttackImmediately();
        EventManager::OnNewEnemySpawned(enemy);
        return *enemy;
    }
    void Run(float seconds) {
        for (uint64_t i = World::StepsIn(seconds); i > 0; --i) world.RunFrame(World::kStep, 1);
    }
    static void Kill(BaseUnit& unit) {
        unit.EventGetAttacked({kKnockOutDamage, DamageType::KO, AttackType::MELEE, &unit, &unit});
    }

    World world;
    WayPoint lane;
    TowerSpawner* towers;
    EnemySpawner* enemies;
};

TEST_F(TroopsTest, ABarrackKeepsThreeAroundItsFlag) {
    BarrackTower& tower = Build({4, 0});
    Run(3);
    auto& squad = tower.trainModule();
    ASSERT_EQ(squad.NumberTroopCurrent(), 3);
    for (int i = 0; i < 3; ++i) {
        const Soldier& soldier = *squad.Troops()[static_cast<size_t>(i)];
        EXPECT_EQ(soldier.Position(), (Vec2{4, 0} + SoldierRallyModule{i}.Diff()));
        EXPECT_EQ(soldier.health, tower.maxHealth);
    }
    // Ten seconds lie between two trainings, and three between a death and the next one.
    Kill(*squad.Troops()[1]);
    Run(6.8f);
    EXPECT_EQ(squad.NumberTroopCurrent(), 2);
    Run(0.4f);
    ASSERT_EQ(squad.NumberTroopCurrent(), 3);
    EXPECT_EQ(squad.Troops()[2]->soldierRallyModule.id, 1);
    Run(12);
    Kill(*squad.Troops()[0]);
    Run(2.8f);
    EXPECT_TRUE(squad.Troops()[0]->IsDead());
    Run(0.4f);
    EXPECT_EQ(squad.NumberTroopCurrent(), 3);
    EXPECT_FALSE(squad.Troops()[0]->IsDead());

    tower.SetLockingState(4);
    Run(2);
    tower.HandleOnRallyDone({4, 4}, true);
    EXPECT_LT(squad.Troops()[0]->soldierRallyModule.rallyPoint.y, 1);  // a locked one does not hear
}

TEST_F(TroopsTest, AnUpgradeKeepsTheFightsAndASaleEndsThem) {
    BarrackTower& tower = Build({4, 0});
    Run(3);
    BaseEnemy& enemy = Send(8, 2);
    enemy.GetSkill(0)->SetReady(false);
    Run(2.5f);
    ASSERT_TRUE(enemy.target);
    const Vec2 held = enemy.Position();
    tower.OnUpgrade(0);
    auto* next = dynamic_cast<BarrackTower*>(towers->TowersActive()[0].Get());
    ASSERT_EQ(next->level, 1);
    Run(1);
    EXPECT_EQ(enemy.Position(), held);
    ASSERT_TRUE(enemy.target);
    EXPECT_EQ(enemy.target->id, 1);

    next->OnSell();
    Run(3);
    EXPECT_GT(enemy.Position().x, held.x + 0.2f);
}

TEST_F(TroopsTest, EnemiesDoWhatTheirSkillsSay) {
    Build({4, 0});
    Run(3);

    BaseEnemy& mage = Send(3, 0);
    BaseEnemy& hurt = Send(4, 0.5f);
    hurt.health = 50;
    mage.EventTakeDamage({1, DamageType::DIRECT, AttackType::OTHER, nullptr, &mage});
    mage.GetSkill(0)->PlaySkill();
    Run(1);
    EXPECT_EQ(hurt.health, 50 + mage.GetSkill(0)->GetData().value);
    EXPECT_EQ(mage.health, mage.maxHealth);

    BaseEnemy& flier = Send(33, 1);
    const float speed = flier.moveSpeed;
    flier.EventGetAttacked({1, DamageType::PHYSICS, AttackType::RANGED, nullptr, &flier});
    EXPECT_LT(flier.moveSpeed, speed);
    Run(4);
    EXPECT_FLOAT_EQ(flier.moveSpeed, speed);
}

TEST(EnemySoundsTest, ClipsComeByNumberOrByChance) {
    EnemySounds sounds;
    ASSERT_TRUE(ValueOf<EnemySounds>().Parse(&sounds, "sword;axe;rock 100", {}));
    for (int i = 0; i < 50; ++i) EXPECT_NE(sounds.GetClip(-1).Name(), "rock");  // the last is kept
    EXPECT_EQ(sounds.GetClip(2).Name(), "rock");
    ASSERT_TRUE(ValueOf<EnemySounds>().Parse(&sounds, "sword;axe 30", {}));
    int heard = 0;
    for (int i = 0; i < 1000; ++i) heard += static_cast<bool>(sounds.GetClip(1));
    EXPECT_NEAR(heard, 300, 60);
}

TEST_F(TroopsTest, HaroldsSecondBlowKillsWhoeverIsNear) {
    Build({4, 0});
    Run(3);
    BaseEnemy& harold = Send(9, 2);
    for (const Ref<BaseSkillEnemy>& skill : harold.skills) skill->SetReady(false);
    Run(2);
    LifeRef<BaseUnit> blocker = harold.target;
    ASSERT_TRUE(blocker);
    blocker->health = blocker->maxHealth = 1e6f;
    harold.GetSkill(1)->SetReady(true);
    Run(harold.attackSpeed + 2);
    EXPECT_TRUE(blocker->IsDead());
}

}  // namespace
