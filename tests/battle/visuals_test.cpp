// What a battle shows beside its rules.
#include "battle/effects/skill_kit.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/wave_controller.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/soldiers/soldier.h"
#include "battle/ui/field_below.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/new_enemy.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/ui_manager.h"
#include "battlefield.h"
#include "data/map_table.h"
#include "engine/animation/puppet.h"
#include "engine/physics/ground.h"

namespace {

// Notes how and when it is drawn.
struct DrawnProbe final : Visual {
    // Counts on through all probes and pictures and is not reset, so only two turns from the same
    // picture can be compared: the higher one was drawn later and lies on top.
    static inline int drawn = 0;
    float alpha = -1;
    int turn = 0;
    void Draw(Painter& painter, const Matrix&) override { alpha = painter.alpha, turn = ++drawn; }
};

// How solid it is in the next picture; below 0 when it is not drawn.
float AlphaOf(DrawnProbe& probe) {
    // Reset first, because Draw is not called on something hidden and the value of the last
    // picture would remain. Other probes are drawn along in the same picture and keep their own
    // values and turns.
    probe.alpha = -1;
    Painter painter;
    painter.Clear();
    DrawScene(painter);
    return probe.alpha;
}

}  // namespace

// Follows one enemy through a whole round of the pool. The probe hangs on it as a child, so it
// comes back together with the enemy.
TEST(Feel, AnEnemyFadesInAndOutAndComesBackWholeFromItsPool) {
    Battlefield field;
    BaseEnemy& enemy = field.Stand();
    auto& probe = enemy.Object().AddChild("probe").Add<DrawnProbe>();
    EXPECT_LT(AlphaOf(probe), 0.1f);
    field.Run(0.5f);
    EXPECT_EQ(AlphaOf(probe), 1);

    Battlefield::Kill(enemy);
    float last = 1;
    ASSERT_TRUE(field.RunUntil([&] {
        // A hidden probe reports -1, which is counted as 0 here, so that the end of the fading is
        // not taken for a leap.
        const float alpha = std::max(AlphaOf(probe), 0.0f);
        // Checked at every step: no two neighbouring pictures may differ by more than 0.1, so the
        // enemy cannot simply vanish.
        EXPECT_NEAR(alpha, last, 0.1f);
        last = alpha;
        return !enemy.IsActive();
    }));
    EXPECT_LT(last, 0.01f);

    // Calls up enemies until the pool hands out the same one again; only then does the check show
    // that the fading left nothing behind.
    while (&field.Stand() != &enemy) {
    }
    field.Run(0.5f);
    EXPECT_EQ(AlphaOf(probe), 1);
}

// An enemy who reaches the gate leaves without a fading picture, unlike one who is killed.
TEST(Feel, WhoHasGoneThroughTheGateIsNotSeenAgain) {
    Battlefield field;
    BaseEnemy& enemy = field.Send(1);
    auto& probe = enemy.Object().AddChild("probe").Add<DrawnProbe>();
    ASSERT_TRUE(field.RunUntil([&] { return !enemy.IsActive(); }, 120));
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
    EXPECT_NEAR(AlphaOf(probe), 0.6f, 0.2f);
    field.Run(0.3f);
    EXPECT_LT(AlphaOf(probe), 0);
}

// Crowding moves only the drawing. Six enemies keep exactly the same position, while their
// pictures lie more than 0.5 apart, pair by pair, and still near the road.
TEST(Feel, ThoseWhoShareAPlaceAreDrawnApartAndStayWhereTheyAre) {
    Battlefield field;
    std::vector<BaseEnemy*> crowd;
    for (int i = 0; i < 6; ++i) crowd.push_back(&field.Stand());
    const Vec2 place = crowd[0]->Position();
    field.Run(1);
    for (size_t i = 0; i < crowd.size(); ++i) {
        EXPECT_EQ(crowd[i]->Position(), place);
        EXPECT_TRUE(Ground::FindNear(place + crowd[i]->DrawnShift(), 0.3f)) << "it stands beside the road";
        for (size_t k = 0; k < i; ++k)
            EXPECT_GT(Distance(crowd[i]->DrawnShift(), crowd[k]->DrawnShift()), 0.5f);
    }

    for (size_t i = 1; i < crowd.size(); ++i) Battlefield::Kill(*crowd[i]);
    // With nobody left to make room for, the shift has to shrink back to almost nothing.
    field.Run(9);
    EXPECT_LT(crowd[0]->DrawnShift().Length(), 0.2f);
}

// Ten enemies on one spot are pushed far apart in the drawing, so each soldier has to be drawn
// along with the one he fights.
TEST(Feel, WhoFightsInACrowdIsSeenBesideHisOpponent) {
    Battlefield field;
    field.Build(TowerType::Barrack, 2);
    field.Run(4);
    for (int i = 0; i < 10; ++i) field.Stand();
    field.Run(8);
    int duels = 0;
    field.world.Root().ForEach<Soldier>([&](const Soldier& soldier) {
        const BaseUnit* enemy = soldier.target.Get();
        if (!enemy) return;
        ++duels;
        EXPECT_LT(
            Distance(soldier.Position() + soldier.DrawnShift(), enemy->Position() + enemy->DrawnShift()),
            1.3f);
    });
    // Without this count the test would also pass when nobody fights and no distance is measured.
    EXPECT_EQ(duels, 3);
}

// The hero stands a little above the second enemy, so by place alone he would lie behind him. He
// has to be drawn later all the same, and to keep more than 0.4 from every picture in the crowd.
TEST(Feel, AHeroIsFoundInACrowdOfWhichOnlyTheFrontIsBright) {
    Battlefield field({0});
    BaseHero& hero = *HeroSpawner::Instance()->LivingHeroes().front();
    std::vector<BaseEnemy*> crowd;
    // Each stands 0.15 behind the one before, so the crowd is 1.65 long.
    for (int i = 0; i < 12; ++i) crowd.push_back(&field.Stand(-0.15f * static_cast<float>(i)));
    hero.SetPosition(crowd[1]->Position() + Vec2{0, 0.1f});
    const Vec2 place = crowd[1]->Position();
    auto probe = [](SceneObject& object) -> DrawnProbe& {
        return object.AddChild("probe").Add<DrawnProbe>();
    };
    DrawnProbe& heroProbe = probe(hero.Object());
    DrawnProbe& pinProbe = probe(*hero.Object().FindByName("pin"));
    DrawnProbe& enemyProbe = probe(crowd[1]->Object());
    field.Run(2);
    EXPECT_EQ(crowd[1]->Position(), place);
    EXPECT_GT(AlphaOf(heroProbe), 0);
    // Both turns come from the one picture that the check above has drawn.
    EXPECT_GT(heroProbe.turn, enemyProbe.turn);
    for (const BaseEnemy* enemy : crowd)
        EXPECT_GT(Distance(enemy->Position() + enemy->DrawnShift(), hero.Position() + hero.DrawnShift()),
                  0.4f);

    for (BaseEnemy* enemy : crowd) Battlefield::Kill(*enemy);
    field.Run(4);
    EXPECT_GT(AlphaOf(pinProbe), 0) << "he has to be found among his own, too";
    Battlefield::Kill(hero);
    EXPECT_LT(AlphaOf(pinProbe), 0);
    // The enemies just killed may be handed out again, and whatever dimmed them in the crowd must
    // not come along.
    EXPECT_EQ(field.Stand().myAnimSkeleton->color, Color{})
        << "it comes out of its pool as it was drawn last";
}

TEST(Feel, HeroesWhoShareAPlaceStandSideBySide) {
    Battlefield field({0, 2, 3});
    const auto heroes = HeroSpawner::Instance()->LivingHeroes();
    for (BaseHero* hero : heroes) hero->SetPosition(field.spot);
    field.Run(3);
    // Each pair is looked at once. More than 0.6 between any two means that the outer ones are
    // over 1.2 apart.
    for (size_t i = 0; i < heroes.size(); ++i)
        for (size_t k = 0; k < i; ++k)
            EXPECT_GT(std::abs(heroes[i]->DrawnShift().x - heroes[k]->DrawnShift().x), 0.6f);
}

// The guard stands half a unit lower and so nearer to the viewer, yet the boss has to be drawn
// after him.
TEST(Feel, ABossIsSeenInHisCrowd) {
    Battlefield field;
    BaseEnemy& boss = field.Stand(0, 26);
    BaseEnemy& guard = field.Stand();
    guard.SetPosition(boss.Position() + Vec2{0.1f, -0.5f});
    auto& bossProbe = boss.Object().AddChild("probe").Add<DrawnProbe>();
    auto& guardProbe = guard.Object().AddChild("probe").Add<DrawnProbe>();
    field.Run(1);
    EXPECT_GT(AlphaOf(bossProbe), 0);
    EXPECT_GT(bossProbe.turn, guardProbe.turn);
}

// The order of the two passes matters. The first leaves its battle while the field still shakes,
// and the second begins by waiting 2 seconds to see that none of it reaches the new one.
TEST(Feel, ABossFallsAndHisFieldFeelsItForAWhile) {
    for (bool isLeftAtOnce : {true, false}) {
        Battlefield field({0});
        BaseUnit& witness = field.Stand(1);
        BaseEnemy& boss = field.Stand(0, 26);
        auto jumps = [&] { return witness.myAnimSkeleton->pose.offset.y > 0.1f; };
        EXPECT_FALSE(field.RunUntil(jumps, 2)) << "for the boss of another battle";
        Battlefield::Kill(boss);
        EXPECT_TRUE(field.RunUntil(jumps, 1));
        if (isLeftAtOnce) continue;
        EXPECT_TRUE(field.RunUntil([&] { return !boss.IsActive(); }, 2.2f));
        field.Run(1.5f);
        // Compared with an untouched pose, so no rest of the jump may remain.
        EXPECT_EQ(witness.myAnimSkeleton->pose, DrawnPose{});
    }
}

// Waves are counted from 1 in the state but from 0 when they are started, so the last one is
// TotalWave here and TotalWave - 1 in the call.
TEST(Feel, TheLastWaveIsServedUnderALidThatFliesOff) {
    Battlefield field;
    GamePlay::BattleState& state = GamePlay::BattleState::Instance();
    state.SetCurrentWave(state.TotalWave);
    GameController::Instance()->waveController->StartWave(state.TotalWave - 1);
    EXPECT_TRUE(
        field.RunUntil([&] { return field.world.Root().FindByName("Banner/lid_off") != nullptr; }, 2));
}

// Each round pairs a map with a screen shape and a number of heroes, since all three decide how
// much room is left beside the hero buttons. The size is set before the battle is built.
TEST(Feel, NewEnemiesShowBesideTheHeroesAndNoButtonHidesAPlace) {
    const Vec2 sizeBefore = Screen::Size();
    for (auto [map, size, heroes] : {std::tuple(5, Vec2{1280, 720}, std::vector{0}),
                                     {7, {1280, 960}, {0, 2}},
                                     {8, {2400, 1080}, {0, 2, 3}},
                                     {1, {1280, 720}, {0, 2, 3, 4, 5}}}) {
        SCOPED_TRACE(map);
        Screen::SetSize(size);
        Battlefield field(heroes, map);
        // Three kinds of enemies give the three signs that are counted below.
        for (int id : {6, 7, 8}) WaveController::Spawn({.id = id});
        field.Run(0.1f);
        auto boxOf = [](const SceneObject& button) {
            return button.GetInParents<Canvas>()->ToScreen(button).BoundsOf(button.LocalRect());
        };
        // The row of heroes is measured as at least three buttons wide: with one or two heroes the
        // third button still marks its end, with five it is the fifth.
        const HeroButton& last = *UIManager::Instance()->listBtnHero[std::max(heroes.size(), size_t{3}) - 1];
        const float heroesEnd = boxOf(last.Object()).Right();
        std::vector<Rect> shown;
        World::Instance().Root().ForEach<NewEnemyItemUI>([&](NewEnemyItemUI& icon) {
            const Rect box = boxOf(icon.Object());
            EXPECT_GT(box.x, heroesEnd);
            // The limit is given in units of the canvas, so it is turned into pixels before it is
            // compared.
            EXPECT_LT(box.x, heroesEnd + 100 * Canvas::PixelsPerUnit());
            // The first signs are already checked when the next one comes, so the number printed
            // on failure tells which sign it was.
            EXPECT_FALSE(FieldBelow(box.Center()).HidesBuildPoint(0.5f)) << shown.size();
            for (const Rect& other : shown) {
                const Rect both = box.Intersect(other);
                EXPECT_FALSE(both.w > 0 && both.h > 0) << "one takes the other's touches";
            }
            shown.push_back(box);
        });
        EXPECT_EQ(shown.size(), 3);
        // Gates that are switched off are asked as well, because they may show up later in the
        // battle.
        World::Instance().Root().ForEach<StartWaveButton>(
            [&](StartWaveButton& gate) {
                EXPECT_FALSE(FieldBelow(boxOf(gate.Object()).Center()).HidesBuildPoint());
            },
            true);
    }
    Screen::SetSize(sizeBefore);
}

// A guest outside the picture is announced by a sign at the edge, and the button that calls the
// next wave may want the same place. The test forces this by putting the button exactly on the
// sign, on three screen shapes and for six directions.
TEST(Feel, TheSignForGuestsAtTheGateStandsBesideTheCallOfTheNextWave) {
    const Vec2 sizeBefore = Screen::Size();
    for (const Vec2 size : {Vec2{960, 720}, {1280, 720}, {1600, 720}}) {
        SCOPED_TRACE(size.x);
        Screen::SetSize(size);
        Battlefield field({}, 4);
        CameraController& camera = *CameraController::Instance();
        const Lane& road = MapController::Instance()->GetPaths().front().gateLanes[1];
        BaseEnemy& guest = field.Stand();
        guest.cost = 1;
        guest.ownLane = &road;
        // The last but one point of the lane, so he is counted as being close to the gate.
        guest.currentPoint = static_cast<int>(road.points.size()) - 2;
        SceneObject& sign = *World::Instance().Root().FindByName("AlarmButton");
        StartWaveButton& call = *StartButtonManager::Instance()->startWaveButtons[0];
        for (const Vec2 way : {Vec2{0, -9}, {0, 9}, {14, 0}, {-14, 0}, {14, -9}, {-14, 9}}) {
            SCOPED_TRACE(way.x);
            // The button is hidden first, so that the sign finds its place without regard to it.
            call.Object().SetActive(false);
            guest.SetPosition(camera.Position() + way);
            ASSERT_TRUE(field.RunUntil([&] { return sign.IsActive(); }, 2));
            field.Run(0.6f);
            call.Object().SetActive(true);
            // The two now share one place, and within 0.05 seconds they have to be more than 100
            // apart.
            call.Object().SetPosition(sign.Position());
            field.Run(0.05f);
            EXPECT_GT(Distance(call.Object().Position(), sign.Position()), 100);
        }
    }
    Screen::SetSize(sizeBefore);
}

// The newest state gives the colour, but the older one is not forgotten: when the ice ends after 1
// second, the poison of 10 seconds shows again, and death clears both.
TEST(Feel, AFigureHasTheColourOfItsNewestStateUntilThatEnds) {
    Battlefield field;
    BaseEnemy& enemy = field.Stand();
    const Color& glaze = enemy.myAnimSkeleton->glaze;
    SkillKit::Poison(&enemy, 1, 10, nullptr);
    // A copy, while the name above it is a reference that goes on showing the present colour.
    const Color poisoned = glaze;
    EXPECT_GT(poisoned.a, 0);
    SkillKit::Freeze(&enemy, 1);
    EXPECT_NE(glaze, poisoned);
    field.Run(2);
    EXPECT_EQ(glaze, poisoned);
    Battlefield::Kill(enemy);
    EXPECT_EQ(glaze.a, 0);
}
