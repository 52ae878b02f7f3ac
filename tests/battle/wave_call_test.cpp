// The button that calls a wave lies over the road, where heroes fight.
#include "battle/battlefield.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/start_wave_button.h"
#include "data/game_limits.h"

namespace {

// Runs a battle on each campaign map, with three screen widths in turn, and checks that the wave
// button gives way to a hero near it and returns once he has left. put places the hero at an
// offset from home, hidesNobody measures from where the button is now, and field.Run or RunUntil
// lets the time pass in which it can react.
TEST(WaveCall, HidesNoHeroAndComesBackWhenHeHasGone) {
    const Vec2 screens[]{{960, 720}, {1280, 720}, {1600, 720}};
    for (int map = 0; map <= ConfigStatics::MAX_NUMBER_MAP_CAMPAIGN; ++map) {
        SCOPED_TRACE(map);
        Screen::SetSize(screens[map % 3]);
        Battlefield field({0}, map);
        field.Run(0.1f);  // until the map rests
        StartWaveButton& button = *StartButtonManager::Instance()->startWaveButtons[0];
        BaseHero& hero = *HeroSpawner::Instance()->LivingHeroes()[0];
        button.Object().SetActive(true);
        button.Show(0);  // the first wave: it waits for the player
        const auto middle = [&] {
            return button.Object().GetInParents<Canvas>()->ToScreen(button.Object()).origin;
        };
        const auto size = [&] { return button.Object().Scale().x; };
        // Measured before the hero comes near, so later offsets and distances count from the
        // button's resting place.
        const Vec2 home = middle();
        // From its middle to his feet.
        const auto put = [&](Vec2 way) {
            hero.SetPosition(CameraController::Instance()->ScreenToWorld(home + way));
        };
        // The radius shrinks with the button: at scale 0.5 it is 18. The -0.1 leaves room for
        // rounding.
        const auto hidesNobody = [&] { return FieldBelow(middle(), 36 * size()).DistanceToHero() > -0.1f; };
        put({0, 60});
        EXPECT_TRUE(field.RunUntil(hidesNobody, 1));
        EXPECT_EQ(size(), 1) << "nobody fights yet, and all look for it";

        button.Show(60);
        for (const Vec2 way : {Vec2{0, 20}, {0, 60}, {0, 90}, {0, 130}, {-30, 80}, {30, 80}}) {
            put(way);
            EXPECT_TRUE(field.RunUntil(hidesNobody, 1)) << way.x << ", " << way.y;
            EXPECT_LT(Distance(middle(), home), 81 * Canvas::PixelsPerUnit());
        }
        const Vec2 inwards = (Screen::Size() / 2 - home).Normalized();
        // Even steps put him at 150 and odd ones at 30, and the button has to stay small at both.
        for (int step = 0; step < 8; ++step) {
            put(inwards * (step % 2 ? 30.0f : 150.0f));
            field.Run(0.4f);
            EXPECT_LT(size(), 0.6f) << "it flickers while he moves to and fro";
        }
        put(inwards * 300);
        field.Run(2.5f);
        EXPECT_EQ(size(), 1);
        EXPECT_LT(Distance(middle(), home), 1);
    }
    Screen::SetSize({1280, 720});
}

}  // namespace
