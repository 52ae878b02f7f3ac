#include "engine/audio/audio.h"

#include <SDL.h>

#include "engine/core/app.h"
#include "engine/core/arrivals.h"
#include "engine/scene/world.h"

namespace {

struct AudioTest : testing::Test {
    World world;
    const bool wasHeadless = std::exchange(App::isHeadless, false);
    AudioTest() {
        SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
        Audio::Open();
    }
    ~AudioTest() override {
        Arrivals::Close();
        Audio::Close();
        App::isHeadless = wasHeadless;
    }
};

TEST_F(AudioTest, ASoundThatIsNotThereYetComesLate) {
    const Sound victory("victory"), horn("wave_call");
    Audio::Play(victory);
    const int kept = Audio::PlayLoop(horn), stopped = Audio::PlayLoop(horn);
    EXPECT_EQ(Audio::Playing(), 0);
    Audio::StopLoop(stopped);
    Arrivals::WaitForAll();
    EXPECT_EQ(Audio::Playing(victory), 1);
    EXPECT_EQ(Audio::Playing(horn), 1);
    Audio::StopLoop(kept);
    EXPECT_EQ(Audio::Playing(horn), 0);
}

TEST_F(AudioTest, LoopsAndMusicGoOnAfterAPause) {
    const Sound horn("wave_call");
    Audio::PlayTrack(AudioLine::Music, Sound("map"));
    const int loop = Audio::PlayLoop(horn);
    Arrivals::WaitForAll();
    App::paused(true);
    EXPECT_EQ(SDL_WasInit(SDL_INIT_AUDIO), 0u);
    App::paused(false);
    Arrivals::WaitForAll();
    EXPECT_EQ(Audio::Track(AudioLine::Music), Sound("map"));
    EXPECT_EQ(Audio::Playing(horn), 1);
    Audio::StopLoop(loop);
    EXPECT_EQ(Audio::Playing(horn), 0);
}

}  // namespace
