// What a battle shows beside its rules.
#include "battle/effects/skill_steps.h"
#include "battlefield.h"
#include "engine/animation/puppet.h"

namespace {

// Notes how it is drawn.
struct DrawnProbe final : Visual {
    float alpha = -1;
    void Draw(Painter& painter, const Matrix&) override { alpha = painter.alpha; }
};

// How solid it is in the next picture; below 0 when it is not drawn.
float AlphaOf(DrawnProbe& probe) {
    // Draw is not called for something hidden, so the value set here stays and tells hidden apart
    // from fully transparent, which would give 0.
    probe.alpha = -1;
    Painter painter;
    painter.Clear();
    DrawScene(painter);
    return probe.alpha;
}

}  // namespace

TEST(Feel, AnEnemyFadesInAndOutAndComesBackWholeFromItsPool) {
    Battlefield field;
    BaseEnemy& enemy = field.Stand();
    auto& probe = enemy.Object().AddChild("probe").Add<DrawnProbe>();
    EXPECT_LT(AlphaOf(probe), 0.1f);
    field.Run(0.5f);
    EXPECT_EQ(AlphaOf(probe), 1);

    Battlefield::Kill(enemy);
    float last = 1;
    // The fade is followed picture by picture, and no step may exceed 0.1. A hidden probe counts
    // as 0, so vanishing at once from full strength fails too.
    ASSERT_TRUE(field.RunUntil([&] {
        const float alpha = std::max(AlphaOf(probe), 0.0f);
        EXPECT_NEAR(alpha, last, 0.1f);
        last = alpha;
        return !enemy.IsActive();
    }));
    EXPECT_LT(last, 0.01f);

    // Enemies are taken until the pool hands out the one that has just faded, since only that one
    // could have kept its low alpha.
    while (&field.Stand() != &enemy) {
    }
    field.Run(0.5f);
    EXPECT_EQ(AlphaOf(probe), 1);
}

TEST(Feel, WhoHasGoneThroughTheGateIsNotSeenAgain) {
    Battlefield field;
    BaseEnemy& enemy = field.Send(1);
    auto& probe = enemy.Object().AddChild("probe").Add<DrawnProbe>();
    ASSERT_TRUE(field.RunUntil([&] { return !enemy.IsActive(); }, 120));
    // Below 0 means not drawn at all, so there is no fade at the gate's far side.
    EXPECT_LT(AlphaOf(probe), 0);
}

TEST(Feel, ASoldTowerIsDrawnOnForAMoment) {
    Battlefield field;
    BaseTower& tower = field.Build(TowerType::Archer, 0);
    auto& probe = tower.Object().AddChild("probe").Add<DrawnProbe>();
    field.Run(1);
    Battlefield::Sell(tower);
    field.Run(0.1f);
    EXPECT_FALSE(tower.IsActive());
    // It is inactive already but still drawn, partly faded, and gone 0.3 seconds later.
    EXPECT_NEAR(AlphaOf(probe), 0.6f, 0.2f);
    field.Run(0.3f);
    EXPECT_LT(AlphaOf(probe), 0);
}

TEST(Feel, ThoseWhoShareAPlaceAreDrawnApart) {
    Battlefield field;
    BaseEnemy &first = field.Stand(), &second = field.Stand();
    EXPECT_EQ(first.Position(), second.Position());
    // Only the drawing is shifted. The positions that the rules use stay equal.
    EXPECT_GT(Distance(first.DrawnShift(), second.DrawnShift()), 0.2f);
}

TEST(Feel, AFigureHasTheColourOfItsNewestStateUntilThatEnds) {
    Battlefield field;
    BaseEnemy& enemy = field.Stand();
    // A reference, so each later check reads the present colour, while poisoned below is a copy.
    const Color& glaze = enemy.myAnimSkeleton->glaze;
    Steps::Poison(&enemy, 1, 10, nullptr);
    const Color poisoned = glaze;
    EXPECT_GT(poisoned.a, 0);
    Steps::Freeze(&enemy, 1);
    EXPECT_NE(glaze, poisoned);
    // The freeze of one second has ended, but the poison of ten has not, so its colour must
    // return.
    field.Run(2);
    EXPECT_EQ(glaze, poisoned);
    Battlefield::Kill(enemy);
    EXPECT_EQ(glaze.a, 0);
}
