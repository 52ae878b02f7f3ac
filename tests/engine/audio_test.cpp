/*
 * Drives Audio with real sound files on SDL's dummy driver. The fixture opens Audio for a test and
 * closes it afterwards. In between, a test asks for sounds, lets BackgroundLoading::WaitForAll
 * bring them in, and then looks at the playing counts, the mixed samples or the chunk on a mixer
 * channel.
 */
#include "engine/audio/audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include "engine/core/app.h"
#include "engine/core/background_loading.h"
#include "engine/core/content.h"
#include "engine/scene/world.h"

namespace {

struct AudioTest : testing::Test {
    World world;
    // Members are initialised before the constructor body, so the flag is already false when
    // Audio::Open runs. The old value is kept for the destructor to put back.
    const bool wasHeadless = std::exchange(App::isHeadless, false);
    AudioTest() {
        SDL_setenv("SDL_AUDIODRIVER", "dummy", 1);
        Audio::Open();
    }
    ~AudioTest() override {
        BackgroundLoading::Close();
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
    BackgroundLoading::WaitForAll();
    EXPECT_EQ(Audio::Playing(victory), 1);
    EXPECT_EQ(Audio::Playing(horn), 1);
    Audio::StopLoop(kept);
    EXPECT_EQ(Audio::Playing(horn), 0);
}

// One that is alike on both sides, one that is not, and one that ends meanwhile.
TEST_F(AudioTest, WhatIsHeardIsWhatTheFileHolds) {
    // Static, because the lambda must capture nothing to convert to the plain function pointer
    // that Mix_SetPostMix takes.
    static std::vector<int16_t> heard;
    const auto listen = [](void*, Uint8* stream, int size) {
        const auto* samples = reinterpret_cast<const int16_t*>(stream);
        heard.insert(heard.end(), samples, samples + size / 2);
    };
    for (const AudioLine line : {AudioLine::Music, AudioLine::Ambience, AudioLine::Voice, AudioLine::Effects})
        Audio::SetVolume(line, line == AudioLine::Effects);
    for (const char* name : {"wave_call", "victory", "click"}) {
        heard.clear();
        Mix_SetPostMix(listen, nullptr);
        Audio::Play(Sound(name));
        BackgroundLoading::WaitForAll();
        SDL_Delay(300);
        Mix_SetPostMix(nullptr, nullptr);
        Mix_HaltChannel(-1);
        Mix_Chunk* file = Mix_LoadWAV((Content::folder + "/sounds/" + name + ".ogg").c_str());
        const auto* samples = reinterpret_cast<const int16_t*>(file->abuf);
        const auto isLoud = [](int16_t sample) { return sample != 0; };
        // What was heard begins with silence while the file is still being read, so both sides are
        // compared from their first sample that is not zero.
        const auto from = std::find_if(heard.begin(), heard.end(), isLoud);
        const auto* first = std::find_if(samples, samples + file->alen / 2, isLoud);
        const auto left = samples + file->alen / 2 - first;
        ASSERT_GT(heard.end() - from, 10000) << name;
        EXPECT_TRUE(std::equal(from, from + std::min<ptrdiff_t>(left, 10000), first)) << name;
        // A sound with 4000 samples left is compared over those 4000, and whatever was mixed after
        // them has to be silence.
        if (left < 10000) {
            EXPECT_TRUE(std::none_of(from + left, heard.end(), isLoud)) << name;
        }
        Mix_FreeChunk(file);
    }
}

// The first of two is heard to his end, though both have to be read from the disk; who is sent away is not
// heard at all.
TEST_F(AudioTest, NobodyCutsInOnAVoiceThatComesLate) {
    const Sound greeting("hero_greet"), answer("hero_ready");
    const auto heard = [] {
        BackgroundLoading::WaitForAll();
        // The length tells which voice lies on channel 1. It has to be taken before Audio::Close.
        const Uint32 length = Mix_GetChunk(1)->alen;
        Audio::Close();  // and what was read is forgotten
        Audio::Open();
        return length;
    };
    Audio::Speak(greeting);
    const Uint32 ofGreeting = heard();
    Audio::Speak(answer);
    const Uint32 ofAnswer = heard();
    // With equal lengths the comparisons below could not tell the two voices apart.
    ASSERT_NE(ofGreeting, ofAnswer);

    Audio::Speak(greeting);
    Audio::Speak(answer);
    EXPECT_EQ(heard(), ofGreeting);

    Audio::Speak(greeting);
    Audio::StopSpeaking();
    Audio::Speak(answer);
    EXPECT_EQ(heard(), ofAnswer);
}

TEST_F(AudioTest, LoopsAndMusicGoOnAfterAPause) {
    const Sound horn("wave_call");
    Audio::PlayTrack(AudioLine::Music, Sound("map"));
    const int loop = Audio::PlayLoop(horn);
    BackgroundLoading::WaitForAll();
    App::backgroundChanged(true);
    EXPECT_EQ(SDL_WasInit(SDL_INIT_AUDIO), 0u);
    App::backgroundChanged(false);
    // The pause shut SDL's audio down, so the sounds may have to be read again before they count
    // as playing. The loop's number from before the pause still stops it.
    BackgroundLoading::WaitForAll();
    EXPECT_EQ(Audio::Track(AudioLine::Music), Sound("map"));
    EXPECT_EQ(Audio::Playing(horn), 1);
    Audio::StopLoop(loop);
    EXPECT_EQ(Audio::Playing(horn), 0);
}

}  // namespace
