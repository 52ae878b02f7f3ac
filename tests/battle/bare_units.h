// Units without a kind or a figure on an empty field, for trying hits and effects on them.
#pragma once
#include <gtest/gtest.h>

#include "battle/effects/skill_kit.h"
#include "engine/physics/overlap.h"
#include "engine/scene/world.h"

// Gives a test a world with an effect spawner and units with simple stats, so that single hits and
// effects can be played out. MakeEnemy builds on Make, and Run advances the frames whose update
// turn drives UpdateManager.
struct UnitsTest : testing::Test {
    World world;
    EffectSpawner* effects = &world.Create("effects").Add<EffectSpawner>();

    void SetUp() override {
        // The manager is reached through a shared instance, so it is reset before this world
        // begins to drive it.
        UpdateManager::Reset();
        world.On(Turn::Update) += {nullptr, "battle", [] { UpdateManager::Instance().Update(); }};
    }
    template <class T = BaseUnit>
    T& Make(std::string_view tag = TagConstants::SOLDIER) {
        SceneObject& object = world.Create("unit");
        object.tag = tag;
        auto& unit = object.Add<T>();
        unit.maxHealth = 1000;
        unit.maxMoveSpeed = unit.maxAttackTime = 1;
        unit.minDamageInit = 10, unit.maxDamageInit = 20;
        unit.maxArmor = 10;
        unit.Init();
        return unit;
    }
    // One that circles meet.
    BaseUnit& MakeEnemy(Vec2 place, std::vector<UnitType> types = {}) {
        Overlap::Meet(LayerConstants::ENEMY_ONLY, LayerConstants::ENEMY);
        BaseUnit& unit = Make();
        unit.myType = std::move(types);
        unit.SetPosition(place);
        unit.SetLayer(LayerConstants::ENEMY);
        unit.Object().Add<CircleArea>().radius = 0.1f;
        return unit;
    }
    // The blow is five times the 1000 health that Make gives, and it names no attacker.
    static void Kill(BaseUnit& unit) { unit.EventGetAttacked(Blow(5000, unit)); }
    void Run(float seconds) {
        for (uint64_t i = World::StepsIn(seconds); i > 0; --i) world.RunFrame(World::kStep, 1);
    }
    template <class T>
    T* LayEffect(int id, BaseUnit& unit, float time) {
        T* effect = effects->TakeEffect<T>(id);
        // Called by its full name, since a T with a SetData of its own would hide this one.
        effect->DynamicEffect::SetData(time, unit.Position(), &unit, 1, false);
        effect->Init();
        return effect;
    }
    SlowEffect* Slow(BaseUnit& unit, float time, int priority) {
        auto* slow = effects->TakeEffect<SlowEffect>(EffectIdConstants::SLOW);
        slow->SetSlowData(50, time, &unit);
        // Set before Init, so that the priority is already in place when the effect starts.
        slow->priority = priority;
        slow->Init();
        return slow;
    }
    static Hit Blow(float damage, BaseUnit& victim, BaseUnit* attacker = nullptr,
                    DamageType type = DamageType::PHYSICAL) {
        return {damage, type, AttackType::MELEE, attacker, &victim};
    }
};
