// What a frame of the rune page costs while the bag scrolls, with few runes and with many.
#include <benchmark/benchmark.h>

#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"
#include "frame.h"
#include "player/base_user.h"
#include "progression/runes/rune_bag.h"

static void ScrollRuneBag(benchmark::State& state) {
    // Both arguments run in one process, so saved state is wiped before the user is forgotten;
    // otherwise the second run could begin with the runes of the first.
    Preferences::Instance().DeleteAll();
    Preferences::Instance().SetInt("show_community", 1);  // else it opens by itself over the map
    BaseUser::Forget();
    TutorialData::isSwitchedOff = true;
    World world;
    Screen::Open({1280, 720}, true);
    Painter painter;
    auto frame = [&](int steps) {
        world.RunFrame(World::kStep, steps);
        DrawFrame(painter);
    };
    Play play(frame);
    Play::Set("tutorial off");
    Play::Set("calendar seen");
    LoadScene("Boot", world.Root());
    std::string failure = play.RunText("bench",
                                       "until touch_to_play\ntap touch_to_play\nuntil WorldMap\n"
                                       "tap BtnMenuHero\nuntil HeroScene\nwait 0.5");
    // The runes go in before the tab is tapped, so the page opens on a full record. Number 25
    // becomes {11, 1, 1, 5}.
    for (int i = 0; i < state.range(0); ++i) OwnedRunes::Record().AddRune({i % 14, 1, i % 6, i % 20});
    failure += play.RunText("bench", "tap runes_tab");
    // Texts from both scripts are joined; any of them skips the run before the bag is looked up.
    if (!failure.empty()) return state.SkipWithError(failure.c_str());

    ScrollView& bag = *world.FindComponent<RuneBag>()->scroller->scroll;
    float way = 25;
    auto scroll = [&] {
        const Vec2 before = bag.Offset();
        bag.SetOffset(before + Vec2{0, way});
        // An offset that did not move means the end is reached, so the next frame scrolls the
        // other way.
        if (bag.Offset() == before) way = -way;
        frame(1);
    };
    for (int i = 0; i < 250; ++i) scroll();
    for (auto _ : state) scroll();
}
BENCHMARK(ScrollRuneBag)->Arg(60)->Arg(300)->Iterations(500);
