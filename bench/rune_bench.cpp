// What a frame of the rune page costs while the bag scrolls, with few runes and with many. Only one pixel may
// be painted, so that the painting itself does not count.
#include <SDL.h>
#include <benchmark/benchmark.h>

#include "engine/draw/pages.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"
#include "player/base_user.h"
#include "progression/runes/rune_bag.h"

static void ScrollRuneBag(benchmark::State& state) {
    Preferences::Instance().DeleteAll();
    Preferences::Instance().SetInt("show_community", 1);  // else it opens by itself over the map
    BaseUser::Forget();
    TutorialData::isSwitchedOff = true;
    World world;
    Screen::Open({1280, 720}, true);
    Play play([&](int steps) { world.RunFrame(World::kStep, steps); });
    Play::Set("tutorial off");
    Play::Set("calendar seen");
    LoadScene("Boot", world.Root());
    std::string failure = play.RunText("bench",
                                       "until touch_to_play\ntap touch_to_play\nuntil WorldMap\n"
                                       "tap BtnMenuHero\nuntil HeroScene\nwait 0.5");
    for (int i = 0; i < state.range(0); ++i) OwnedRunes::Record().AddRune({i % 14, 1, i % 6, i % 20});
    failure += play.RunText("bench", "tap runes_tab");
    if (!failure.empty()) return state.SkipWithError(failure.c_str());

    ScrollView& bag = *world.FindComponent<RuneBag>()->scroller->scroll;
    Painter painter;
    float way = 25;
    auto frame = [&] {
        constexpr SDL_Rect kOnePixel{0, 0, 1, 1};
        const Vec2 before = bag.Offset();
        bag.SetOffset(before + Vec2{0, way});
        if (bag.Offset() == before) way = -way;
        world.RunFrame(World::kStep, 1);
        painter.Clear();
        DrawScene(painter);
        SDL_RenderSetClipRect(Pages::renderer, &kOnePixel);
        painter.Submit(*Pages::renderer);
        SDL_RenderFlush(Pages::renderer);
    };
    for (int i = 0; i < 250; ++i) frame();
    for (auto _ : state) frame();
}
BENCHMARK(ScrollRuneBag)->Arg(60)->Arg(300)->Iterations(500);
