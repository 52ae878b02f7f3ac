/*
 * Tests the ground of the maps and the things that stand on it. The first test searches paths on
 * the ground shapes of the map templates alone; most of the others put a prop or a door on a
 * Battlefield, let time run and look at what became of the enemies there. Time moves only through
 * the Run calls, so the seconds add up from one to the next.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "battle/battlefield.h"
#include "battle/effects/base_effect.h"
#include "battle/enemies/ranged_enemy.h"
#include "battle/map/map_controller.h"
#include "battle/map/map_props.h"
#include "battle/map/scenery.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/units/range_detectors.h"
#include "content/content_check.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "engine/animation/puppet.h"
#include "engine/physics/ground.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_manager.h"

static SceneObject& PutProp(Battlefield& field, const std::string& name) {
    SceneObject& prop = FindTemplate("Props/" + name)->Instantiate(MapController::Instance()->Object());
    prop.SetPosition(field.spot);
    field.Run(0.1f);
    return prop;
}

TEST(MapsTest, HeroesCanWalkToEachOtherAndToEveryTroopOnAllMaps) {
    int maps = 0;
    for (const std::string& file : ContentFiles("templates/Maps", ".xml")) {
        const std::string name = std::filesystem::path(file).stem();
        if (name.find("map_") == name.npos) continue;
        ++maps;
        World world;
        SceneObject& model = *FindTemplate("Maps/" + name);
        // Only the ground shapes are copied, each map's into a world of its own, so neither other
        // objects nor another map can block or open a path.
        model.ForEach<GroundShape>([&](GroundShape& shape) { shape.Object().Instantiate(world.Root()); },
                                   true);
        std::vector<Vec2> spots, way;
        for (int i = 0; i < model.ChildCount(); ++i)
            if (model.Child(i).tag == TagConstants::HERO_POINT) spots.push_back(model.Child(i).Position());
        ASSERT_GE(spots.size(), 4u) << name;
        model.ForEach<TowerPointController>([&](auto& plot) { spots.push_back(plot.defaultRallyPoint); },
                                            true);
        // Paths are sought from the first spot only: if ways can be walked in both directions,
        // that joins all the spots with one another.
        for (Vec2 spot : spots)
            EXPECT_TRUE(Ground::FindPath(spots[0], spot, way)) << name << ": " << spot.x << " " << spot.y;
    }
    // Without this the test would pass with no map found at all.
    EXPECT_GT(maps, 40);
}

TEST(MapsTest, HarmfulGroundHurtsWalkersWhileTheyStayAndSparesFliers) {
    struct Case {
        const char* prop;
        int effect;
        float perSecond;
    };
    for (const Case& c : {Case{"Burning", 30, Battlefield::kHealth / 100}, Case{"Toxic", 21, 8}}) {
        SCOPED_TRACE(c.prop);
        Battlefield field;
        BaseEnemy &walker = field.Stand(), &flier = field.Stand(0, 33);
        PutProp(field, c.prop);
        field.Run(10);
        // About one second's harm may be missing or extra: Toxic takes 80 in 10 s, give or take
        // 8.8.
        EXPECT_NEAR(Battlefield::kHealth - walker.health, 10 * c.perSecond, 1.1f * c.perSecond);
        EXPECT_EQ(walker.GetEffects(c.effect).size(), 1u);
        EXPECT_EQ(flier.health, Battlefield::kHealth);
        walker.SetPosition(field.spot + Vec2{0, 3});
        field.Run(0.1f);
        EXPECT_FALSE(walker.HasEffect(c.effect));
    }
}

TEST(MapsTest, APlantBurstsOnceUntilItHasGrownAgain) {
    Battlefield field;
    BaseEnemy &near = field.Stand(1), &flier = field.Stand(0, 33), &far = field.Stand(3);
    auto& plant = *PutProp(field, "Plant").Get<BurstingPlant>();
    EventManager::NewWaveStarted(0);
    auto tap = [&] { plant.OnClickBtn(), field.Run(0.5f); };
    tap();
    EXPECT_EQ(near.health, Battlefield::kHealth - 150);
    EXPECT_EQ(flier.health, Battlefield::kHealth - 150);
    EXPECT_TRUE(near.isStunned);
    EXPECT_EQ(far.health, Battlefield::kHealth);
    field.Run(38);
    EffectSpawner::Instance()->Object().ForEach<BaseEffect>([](BaseEffect& effect) {
        EXPECT_NE(effect.id, EffectIdConstants::YELLOW_REGION) << "its ring lies there for good";
    });
    // The first tap was 38.5 s ago and the plant is not ready yet; the third comes at 40.5 s and
    // bursts. So it grows back between the two, and a tap in vain does not start the wait again.
    tap();
    EXPECT_EQ(near.health, Battlefield::kHealth - 150);
    field.Run(1.5f);
    tap();
    EXPECT_EQ(near.health, Battlefield::kHealth - 300);
}

TEST(MapsTest, AFlowerInBloomFreezesWhoeverStaysBesideIt) {
    Battlefield field;
    BaseEnemy &near = field.Stand(1.2f), &far = field.Stand(3.5f);
    auto& flower = *PutProp(field, "Flower").Get<FrozenFlower>();
    EventManager::NewWaveStarted(0);
    field.Run(1);
    flower.OnTap();
    field.Run(1.5f);
    EXPECT_TRUE(near.HasEffect(EffectIdConstants::FROZEN));
    EXPECT_FALSE(far.HasEffect(EffectIdConstants::FROZEN));
}

TEST(MapsTest, UnderARoofNobodyIsShotAtOrShoots) {
    Battlefield field;
    SceneObject& roof = PutProp(field, "Indoor");
    // The cast throws if this enemy is not a ranged one, so the test cannot pass for want of an
    // archer.
    auto& archer = dynamic_cast<BaseRangedEnemy&>(field.Stand(0, 0));
    field.Run(0.1f);
    field.Build(TowerType::Archer, 0);
    field.Run(5);
    EXPECT_TRUE(field.blows.empty());
    EXPECT_FALSE(archer.myRange->IsActive());
    // Moving the roof away must bring the shots back; otherwise the silence above could just as
    // well come from a tower out of reach.
    roof.SetPosition(field.spot + Vec2{0, 4});
    field.Run(5);
    EXPECT_FALSE(field.blows.empty());
    EXPECT_TRUE(archer.myRange->IsActive());
}

TEST(MapsTest, WhoComesOutOfADoorIsNeverSeenWholeInIt) {
    Battlefield field;
    SceneObject& door = field.world.Create("door");
    door.SetPosition(field.spot);
    door.Add<Doorway>();
    field.Run(0.05f);
    const Puppet& figure = *field.Stand().Object().GetInChildren<Puppet>();
    // A single step is run, because the figure must be invisible from its first one and not fade
    // only after being seen.
    field.Run(World::kStep);
    EXPECT_EQ(figure.pose.alpha, 0);
}

TEST(MapsTest, WhoVanishedInADoorComesBackWhole) {
    Battlefield field;
    BaseEnemy& enemy = field.Send(1, 8);
    const Puppet& figure = *enemy.Object().GetInChildren<Puppet>();
    EXPECT_TRUE(field.RunUntil([&] { return figure.pose.alpha < 0.1f; }));
    EXPECT_TRUE(field.RunUntil([&] { return !enemy.Object().IsActive(); }, 1));
    // The figure is made whole after its object was switched off, so it is not left invisible if
    // the object is used again.
    field.Run(0.1f);
    EXPECT_EQ(figure.pose.alpha, 1);
}
