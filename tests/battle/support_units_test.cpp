// The knight and the archers who live on some maps.
#include "battle/map/support_units.h"

#include "battle/battlefield.h"
#include "battle/map/map_controller.h"
#include "engine/animation/puppet.h"
#include "engine/scene/scene_file.h"

namespace {

// Puts a support unit on a battlefield the way a map does: a home object below the map, and the
// unit's template instantiated under it. That home is the post to which the knight returns.
struct SupportUnits : testing::Test {
    Battlefield field;
    template <class T>
    T& Place(const char* name, Vec2 offset) {
        SceneObject& home = MapController::Instance()->Object().AddChild("home");
        home.SetPosition(field.spot + offset);
        return *FindTemplate(name)->Instantiate(home).template Get<T>();
    }
};

TEST_F(SupportUnits, TheArcherKeepsHisFirstTargetAndShootsAtHisRowsPace) {
    auto& archer = Place<SupportArcher>("Support/Archer", {0, -1.5f});
    // Without critical hits every blow has to stay between 18 and 27.
    archer.critChance = 0;
    BaseEnemy& first = field.Stand(1.5f);
    field.Run(0.1f);
    EXPECT_EQ(archer.myAnimSkeleton->Current(),
              first.Position().y > archer.Position().y ? "attack_range_90" : "attack_range");
    // Comes when the archer has already chosen, and stands closer. All blows of the next 4 s must
    // still go to the first.
    BaseEnemy& nearer = field.Stand(0);
    field.Run(4);
    ASSERT_GE(field.blows.size(), 4u);
    for (const auto& blow : field.blows) {
        EXPECT_EQ(blow.target, &first);
        EXPECT_GE(blow.damage, 18);
        EXPECT_LE(blow.damage, 27);
    }
    // The pace may be off by 0.06 s, since blows fall on whole steps of the simulation.
    EXPECT_NEAR(field.blows[1].time - field.blows[0].time, 0.85f, 0.06f);
    Battlefield::Kill(first);
    field.Run(2);
    EXPECT_EQ(field.blows.back().target, &nearer);
}

TEST_F(SupportUnits, TheKnightBlocksHealsFallsAndReturnsToHisPost) {
    auto& knight = Place<SilverKnightSupport>("Support/Knight", {});
    field.Run(0.5f);
    knight.EventGetAttacked({100, DamageType::DIRECT, AttackType::MELEE, nullptr, &knight});
    EXPECT_EQ(knight.health, knight.maxHealth - 100) << "a hit lands once";
    // With no enemy about, he heals the lost 100 within 13 s.
    EXPECT_TRUE(field.RunUntil([&] { return knight.health == knight.maxHealth; }, 13));

    BaseEnemy& enemy = field.Stand(1);
    ASSERT_TRUE(field.RunUntil([&] { return !field.blows.empty(); }, 4));
    EXPECT_TRUE(enemy.Fights(&knight));
    EXPECT_GE(field.blows[0].damage, 21);
    const Vec2 place = knight.Position();
    knight.OnCancelCombat();
    EXPECT_EQ(knight.myState(), Blocker::AI_STATE::NONE);
    field.Run(1);
    // Calling off the fight leaves him where he stands, even though the enemy is still there.
    EXPECT_LT(Distance(knight.Position(), place), 0.3f);

    Battlefield::Kill(knight);
    // The enemy must let go of him at his death, and not keep a target that is about to vanish.
    EXPECT_FALSE(enemy.target);
    Battlefield::Kill(enemy);
    field.Run(2.6f);
    EXPECT_TRUE(knight.graveGo->IsActive());
    EXPECT_FALSE(knight.IsVisible());
    // This is timeReborn + 2.3 s after his death, and he is still dead, so the wait does not begin
    // with the death itself. Three more seconds are enough.
    field.Run(knight.timeReborn - 0.3f);
    EXPECT_TRUE(knight.IsDead());
    field.Run(3);
    EXPECT_FALSE(knight.IsDead());
    EXPECT_TRUE(knight.IsVisible());
    EXPECT_FALSE(knight.graveGo->IsActive());
    EXPECT_LT(Distance(knight.Position(), field.spot), 0.01f);
}

}  // namespace
