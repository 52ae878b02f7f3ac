// An empty field on which shots are tried against units that only stand there and note what hits them.
#pragma once
#include <gtest/gtest.h>

#include "battle/bullets/base_bullet.h"
#include "battle/bullets/timed_area.h"
#include "battle/effects/dynamic_effect.h"
#include "data/data_storage.h"
#include "data/formulas/random_utils.h"
#include "data/names/tags_layers.h"
#include "engine/physics/overlap.h"
#include "engine/scene/world.h"

// Its Step replaces that of BaseUnit without calling it, so from step to step the unit does
// nothing but move by pace.
struct StrawMan : BaseUnit {
    Vec2 pace;  // units a second
    std::vector<Hit> hits;
    // Stays -1 until the first blow.
    double firstHit = -1;  // the time of the game
    static void Describe(Type<StrawMan>& t) { t.Base<BaseUnit>(); }
    float Lost() const { return maxHealth - health; }
    // A straight line from where it stands now; Step uses the same sum for one step, so forecast
    // and movement agree as long as pace is unchanged.
    Vec2 GetFuturePosition(float time) const override { return Position() + pace * time; }
    void Step() override { SetPosition(GetFuturePosition(World::kStep)); }
    void TakeDamage(const Hit& hit) override {
        if (hits.empty()) firstHit = static_cast<double>(World::Instance().StepCount()) * World::kStep;
        // The blow is noted before the base class takes it, so hits also holds the one that kills.
        hits.push_back(hit);
        BaseUnit::TakeDamage(hit);
    }
};

// Out of its pool, and put there.
template <class T>
T* TakeShot(int id, Vec2 position = {}) {
    // The shot is only taken and placed; the caller must still start it with its own Init or
    // SetData.
    T* bullet = BulletSpawner::Instance()->TakeBullet<T>(id);
    bullet->Object().SetWorldPosition(position);
    return bullet;
}

class ShootingRange : public testing::Test {
  protected:
    // Runs once for the suite, before the first test, because shots and effects are taken by ids.
    static void SetUpTestSuite() { ASSERT_TRUE(DataStorage::Instance().LoadData()); }
    void SetUp() override {
        using namespace LayerConstants;
        // A shot that looks for a layer finds units only if the pair is declared here;
        // ALLY_AND_ENEMY needs two pairs.
        Overlap::Meet(ENEMY_ONLY, ENEMY), Overlap::Meet(ALLY_ONLY, ALLY), Overlap::Meet(TOWER_ONLY, TOWER);
        Overlap::Meet(ALLY_AND_ENEMY, ENEMY), Overlap::Meet(ALLY_AND_ENEMY, ALLY);
        // The spawners must be in the world before a test calls TakeShot, which reaches them
        // through Instance().
        world.Create("rounds").Add<Rounds>();
        world.Create("effects").Add<EffectSpawner>();
        world.Create("bullets").Add<BulletSpawner>();
        // A fixed seed makes the dice fall alike in each run of a test.
        battleDice.Seed(7);
    }
    // The manager is a single instance that outlives this world, so it is cleared after each test.
    void TearDown() override { UpdateManager::Instance().OnDestroy(); }

    StrawMan* Foe(Vec2 position, float health = 1000) {
        return Stand(TagConstants::ENEMY, LayerConstants::ENEMY, position, health);
    }
    StrawMan* Friend(Vec2 position, float health = 1000) {
        return Stand(TagConstants::SOLDIER, LayerConstants::ALLY, position, health);
    }
    // Of a kind whose template comes with its shooter.
    template <class T>
    T* Make(Vec2 position, bool hasArea = false) {
        SceneObject& object = world.Create("shot");
        object.SetWorldPosition(position);
        // The areas are added before T, so T finds them on its object from the start.
        if (hasArea) object.Add<CircleArea>(), object.Add<TimedArea>();
        return &object.Add<T>();
    }
    // It goes back to its pool and comes out as somebody else.
    static void Recycle(BaseUnit* unit) {
        unit->Object().SetActive(false);
        unit->Object().EndLives();
        unit->Object().SetActive(true);
        unit->Init();
    }
    void Run(double seconds) {
        // Time passes in whole steps; Run(World::kStep) is how tests watch for a moment step by
        // step.
        for (uint64_t i = World::StepsIn(seconds); i > 0; --i) world.RunFrame(World::kStep, 1);
    }
    template <class T>
    int CountOut() {
        int count = 0;
        world.Root().ForEach<T>([&](T&) { ++count; });
        return count;
    }
    template <class... Args, class F>
    static Callback<Args...> Tell(F function) {
        // Lambdas that capture a test's locals by reference must not be called after those locals
        // are gone.
        return {nullptr, "test", function};
    }
    static std::vector<float> Lost(const std::vector<StrawMan*>& units) {
        std::vector<float> lost;
        for (const StrawMan* unit : units) lost.push_back(unit->Lost());
        return lost;
    }

    World world;

  private:
    struct Rounds : Component {
        static void Describe(Type<Rounds>& t) { t.Base<Component>(); }
        // Ties the manager to the steps of the world, so its updates advance only while a test
        // runs the world.
        void Step() override { UpdateManager::Instance().Update(); }
    };
    StrawMan* Stand(std::string_view tag, int layer, Vec2 position, float health) {
        SceneObject& object = world.Create("unit");
        object.tag = tag;
        object.layer = layer;
        object.Add<CircleArea>().radius = 0.3f;
        auto& unit = object.Add<StrawMan>();
        unit.effectOffset = {0, 0.4f};
        unit.maxHealth = health;
        // With both at 1, a changed speed reads as a factor: a slow of 0.4 leaves a moveSpeed of
        // 0.6.
        unit.maxMoveSpeed = unit.maxAttackTime = 1;
        unit.SetPosition(position);
        // Comes last, after the maxima are set; health is not set here and is left to it.
        unit.Init();
        return &unit;
    }
};
