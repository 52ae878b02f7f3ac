/*
 * Drives the sound layer from a request by name down to the mixer's channels, on SDL's dummy
 * driver, so no speaker is needed. The fixture listens at two points: the names that Audio reports
 * as asked for gather in one string, the log lines in another, and the tests compare both with
 * what they expect. Tests that look at channels, volumes, loops or files open the device first;
 * those about occasions, animations and stars need only the names and run without one. The sound
 * state outlives a test, so each begins with a reset and ends by closing the device.
 */
#include <SDL.h>
#include <SDL_mixer.h>
#include <gtest/gtest.h>

#include "battle/visuals/victory_stars.h"
#include "engine/animation/keyed_clip.h"
#include "engine/core/background_loading.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_cues.h"
#include "framework/sound/sound_manager.h"

namespace {

struct SoundTest : Referable, testing::Test {
    World world;
    std::string heard, logged;

    // The order matters. The listeners come first, then what an earlier test left is dropped, and
    // heard is emptied last, so that whatever the reset and the switches ask for does not count.
    // The log is not emptied: a line written during set-up makes the check in OpenDevice fail.
    void SetUp() override {
        Audio::asked += {this, &SoundTest::Hear};
        Log::listener = [this](Log::Level, std::string_view line) { logged += std::string(line) + "\n"; };
        Audio::PlayTrack(AudioLine::Ambience, {});  // of an earlier test's battle
        SoundManager::Reset();
        SoundManager::Instance().ApplySwitches(true, true);
        heard.clear();
    }
    void TearDown() override {
        // The listener holds a pointer to this fixture, so it has to go before the fixture does.
        Log::listener = nullptr;
        Audio::Close();
    }
    // A blank follows each name, so expected strings end in one too, as in "map ".
    void Hear(std::string_view name) { (heard += name) += " "; }
    // Empties the string as it hands it over, so each check sees only what was asked for since the
    // last one.
    std::string Heard() { return std::exchange(heard, ""); }
    // Moves the world on by one frame of the given length. Where the device itself has to play on,
    // the tests use SDL_Delay instead.
    void Wait(double seconds) { world.RunFrame(seconds, 0); }
    // A device that plays into nowhere.
    void OpenDevice() {
        // Has to be set before the device opens, as SDL reads it when it picks its driver. The 1
        // replaces a value that is already there.
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        Audio::Open();
        ASSERT_EQ(logged, "");
    }
    // These have been read.
    static void Ready(std::initializer_list<const char*> names) {
        // Starting a loop gets the file loaded and stopping it at once frees the player again. The
        // wait below then lets the reads finish, so a later Play finds its data.
        for (const char* name : names) Audio::StopLoop(Audio::PlayLoop(Sound(name)));
        BackgroundLoading::WaitForAll();
    }
    // No sound comes to its end by itself, however slow the machine.
    static void HoldDevice() {
        // Which id the mixer got is not known here, so 1 to 15 are all tried; SDL ignores a pause
        // for an id that is not open.
        for (SDL_AudioDeviceID device = 1; device < 16; ++device) SDL_PauseAudioDevice(device, 1);
    }
    std::string_view Music() { return Audio::Track(AudioLine::Music).Name(); }
};

TEST_F(SoundTest, ManyEffectsStayFewAndNeverCostAnAlarm) {
    OpenDevice();
    HoldDevice();
    const Sound shot("arrow_shot"), thunder("thunder"), alarm("wave_call");
    Ready({"arrow_shot", "wave_call", "build", "upgrade", "rock", "big_rock", "explosion", "freeze", "meteor",
           "burn", "poison", "sword", "axe", "thunder", "dragon_death", "dragon_breath", "big_magic_shot",
           "hero_death"});
    Audio::Play(shot);
    Audio::Play(shot);
    EXPECT_EQ(Audio::Playing(shot), 1) << "two of the same at once are one";
    Audio::Play(alarm);
    // With the pair that became one, a shot is asked for at six moments, yet three remain.
    for (int i = 0; i < 5; ++i) {
        Wait(0.07);
        Audio::Play(shot);
    }
    EXPECT_EQ(Audio::Playing(shot), 3);
    const char* many[] = {"build",  "upgrade", "rock",         "big_rock",     "explosion",
                          "freeze", "meteor",  "burn",         "poison",       "sword",
                          "axe",    "thunder", "dragon_death", "dragon_breath"};
    for (const char* name : many) Audio::Play(Sound(name));
    // Three shots, the alarm and 14 others would make 18. The limit is 16, so two shots go and one
    // stays, while the alarm keeps its place.
    EXPECT_EQ(Audio::Playing(), 16);
    EXPECT_EQ(Audio::Playing(shot), 1) << "the oldest shots give way";
    EXPECT_EQ(Audio::Playing(alarm), 1);
    EXPECT_EQ(Audio::Playing(thunder), 1);

    // Who comes into a crowd is quieter, but for alarms.
    auto loudnessOfNext = [&](const char* name) {
        // The channel is found by comparison: the one that is busy after the call but was idle
        // before it. This relies on the new sound getting an idle channel. Mix_Volume with -1
        // changes nothing and only tells the volume.
        std::vector<bool> wasPlaying;
        for (int channel = 0; channel < 34; ++channel) wasPlaying.push_back(Mix_Playing(channel));
        Audio::Play(Sound(name));
        for (int channel = 0; channel < 34; ++channel)
            if (!wasPlaying[static_cast<size_t>(channel)] && Mix_Playing(channel))
                return Mix_Volume(channel, -1);
        return -1;
    };
    // MIX_MAX_VOLUME is 128, so the newcomer must stay below 85, while the alarm gets the full 128
    // in the same crowd.
    EXPECT_LT(loudnessOfNext("big_magic_shot"), MIX_MAX_VOLUME * 2 / 3);
    EXPECT_EQ(loudnessOfNext("hero_death"), MIX_MAX_VOLUME);
}

TEST_F(SoundTest, MusicFollowsThePlaceAndTheSwitch) {
    OpenDevice();
    auto& sounds = SoundManager::Instance();
    // The first switch is the music's. It leaves the track in place and takes only the volume to
    // 0.
    sounds.ApplySwitches(false, true);
    EXPECT_EQ(Music(), "home");
    EXPECT_EQ(Audio::Volume(AudioLine::Music), 0) << "it plays unheard";
    sounds.SetCanPlayMusic(true);
    EXPECT_EQ(Audio::Volume(AudioLine::Music), 1);
    sounds.PlayMusicMenu(1);
    sounds.PlayMusicMenu(1);
    // Nothing but the map is heard since set-up, so turning the music off and on asked for no
    // track either.
    EXPECT_EQ(Heard(), "map ") << "a tune that plays goes on";

    sounds.PlayMusic(Sound("battle"));
    sounds.PlayEnvironmentSound(Sound("air_snow"));
    EventManager::OnBattleFinished(true);
    // The fade takes about two seconds: after ten frames of 0.1 s the volume is near a half, and
    // the 21 frames further down see it through to 0.
    for (int i = 0; i < 10; ++i) Wait(0.1);
    EXPECT_NEAR(Audio::Volume(AudioLine::Music), 0.5f, 0.06f) << "it makes room for the end";
    EXPECT_EQ(Audio::Volume(AudioLine::Ambience), 1) << "the air stays";
    sounds.StopBGMMusic();  // the result opens
    EXPECT_EQ(Audio::Volume(AudioLine::Music), 0);
    // One more frame shows that the fade which was cut short does not bring the music back.
    Wait(0.1);
    EXPECT_EQ(Audio::Volume(AudioLine::Music), 0);
    sounds.SetCanPlaySound(false);
    sounds.SetCanPlaySound(true);
    EXPECT_EQ(Audio::Track(AudioLine::Ambience).Name(), "air_snow") << "switched in the pause of any battle";
    // Unlike the music's switch, this leaves the line without a track.
    sounds.MuteAmbience(true);
    EXPECT_FALSE(Audio::Track(AudioLine::Ambience)) << "only a battle has one";
    // The stop left the volume at 0, and a new track has to bring it back to 1.
    sounds.PlayMusicMenu(1);
    EXPECT_EQ(Audio::Volume(AudioLine::Music), 1);

    EventManager::OnBattleFinished(false);
    for (int i = 0; i < 21; ++i) Wait(0.1);
    EXPECT_EQ(Audio::Volume(AudioLine::Music), 0);

    // The device goes and another comes: the music plays on.
    SDL_Event event{};
    // For a removal SDL puts the id of the open device here, and the ids from SDL_OpenAudioDevice
    // start at 2. The event is handed over directly, so nothing is really unplugged.
    event.adevice = {.type = SDL_AUDIODEVICEREMOVED, .which = 2};
    Audio::HandleEvent(event);
    EXPECT_NE(logged.find("goes on silent"), std::string::npos);
    event.adevice = {.type = SDL_AUDIODEVICEADDED};
    Audio::HandleEvent(event);
    EXPECT_EQ(Music(), "map");
    Ready({"click"});
    Audio::Play(Sound("click"));
    // The one is the click: music that plays is not counted among the effects.
    EXPECT_EQ(Audio::Playing(), 1);
}

TEST_F(SoundTest, ALoopEndsWhenItIsStoppedOrItsPlayerIsNeeded) {
    OpenDevice();
    auto& sounds = SoundManager::Instance();
    const Sound walk("sword");
    Ready({"sword"});
    int index = sounds.PlayLoopSound(walk);
    sounds.StopLoopSound(Sound("axe"), index);
    EXPECT_EQ(Audio::Playing(walk), 1) << "another sound's loop";
    sounds.StopLoopSound(walk, index);
    EXPECT_EQ(Audio::Playing(walk), 0);
    SDL_Delay(60);

    sounds.PlayLoopSound(walk);
    // Real time, because the device plays by its own clock and not by the world's.
    SDL_Delay(700);
    EXPECT_EQ(Audio::Playing(walk), 1) << "it is shorter than that";
    // Any paused channel will do, since the loop is the only sound left playing.
    auto isHeld = [] {
        for (int channel = 0; channel < 34; ++channel)
            if (Mix_Paused(channel)) return true;
        return false;
    };
    world.SetTimeScale(0);
    Wait(0.1);
    EXPECT_TRUE(isHeld()) << "it stands still with the time";
    world.SetTimeScale(1);
    Wait(0.1);
    EXPECT_FALSE(isHeld());
    // An empty sound has nothing to play but still takes its turn among the players, so after 16
    // of them the loop's player has been claimed.
    for (int i = 0; i < 16; ++i) sounds.PlaySound({});
    // The loop ends on the device's side, so this asks again every 50 ms and gives up after about
    // five seconds.
    for (int i = 0; i < 100 && Audio::Playing(walk); ++i) SDL_Delay(50);
    EXPECT_EQ(Audio::Playing(walk), 0);
}

TEST_F(SoundTest, ALostFileIsOneLineAndTheGameGoesOn) {
    // The folder is shared by the whole process, so the old one is kept and put back at the end.
    const std::string folder = std::exchange(Content::folder, "nowhere");
    // With no track on the line, opening the device has no music file to miss, and its check for
    // an empty log can hold.
    Audio::PlayTrack(AudioLine::Music, {});
    OpenDevice();
    // Three requests but one line: a file that failed is not reported again.
    for (int i = 0; i < 3; ++i) {
        Audio::Play(Sound("click"));
        BackgroundLoading::WaitForAll();
        Wait(0.1);
    }
    EXPECT_EQ(logged, "content/sounds/click.ogg is missing or damaged: it stays silent\n");
    SoundManager::Instance().PlayMusicMenu(1);
    BackgroundLoading::WaitForAll();
    EXPECT_NE(logged.find("content/sounds/map.ogg"), std::string::npos);
    Content::folder = folder;
}

TEST_F(SoundTest, OccasionsHaveTheirSoundsAlsoWithoutADevice) {
    auto& sounds = SoundManager::Instance();
    // Five ids but four names: one of them has no sound and adds nothing.
    for (int id : {0, 2, 3, 5, 6}) sounds.PlayDragonCast(id);
    EXPECT_EQ(Heard(), "dragon_spit dragon_spit dragon_fire ice_dragon_spit ");
    sounds.PlayDragonTowerBuild(0, 0);
    sounds.PlayDragonTowerBuild(3, 2);
    EXPECT_EQ(Heard(), "dragon_peep ice_dragon_roar ");
    // Pairs without a sound ask for nothing, and the check of the log below shows that they are
    // not reported either.
    sounds.PlayDragonTowerBuild(3, 3);
    sounds.PlayDragonTowerBuild(4, 0);
    EXPECT_EQ(Heard(), "");
    // The loop runs over the enum's own names, so a new value that asks for a sound fails here
    // until the expected list has it.
    for (const auto& entry : NamesOf(UI_SOUND{}).Entries())
        sounds.PlayUISound(static_cast<UI_SOUND>(entry.value));
    EXPECT_EQ(
        Heard(),
        "back buy click confirm defeat popup_close popup_open skill_select star_1 victory gem_count gem_pick "
        "purchase ");
    EXPECT_EQ(logged, "");
    sounds.PlaySound(Sound("trumpet"));
    EXPECT_EQ(logged, "content/sounds/sounds.txt has no \"trumpet\"\n");
}

TEST_F(SoundTest, AnAnimationsSoundsComeAtTheirFrames) {
    std::vector<std::string> faults;
    // In the list of "fly" frame 45 stands before frame 0, yet the sword must sound first. The
    // rock belongs to "walk" and must stay unheard.
    auto& dragon = world.Root().Adopt(ReadSceneText("test", R"(
        <Object name="dragon"><PlaySoundEffectByFrame soundEffects='
          {"animName": "fly", "listSoundFrameData": [{"frame": 45, "fixedFileName": "axe"},
                                                      {"frame": 0, "fixedFileName": "sword"}]};
          {"animName": "walk", "listSoundFrameData": [{"frame": 0, "fixedFileName": "rock"}]}'/></Object>)",
                                                    faults));
    // gtest builds the message only when the check fails, so faults[0] is not touched while the
    // list is empty.
    EXPECT_TRUE(faults.empty()) << faults[0];
    dragon.Get<DV::PlaySoundEffectByFrame>()->PlayAnimationEffectByName("fly");
    // The call only starts the count: even the sound of frame 0 waits for a world step.
    EXPECT_EQ(Heard(), "");
    // An animation frame lasts about two world steps, so frame 45 falls just behind step 90: not
    // heard after 90, heard by 93.
    for (int i = 0; i < 90; ++i) world.RunFrame(World::kStep);
    EXPECT_EQ(Heard(), "sword ");
    for (int i = 0; i < 3; ++i) world.RunFrame(World::kStep);
    EXPECT_EQ(Heard(), "axe ");
}

TEST_F(SoundTest, OnlyStarsThatWereWonSoundAndSparkle) {
    std::vector<std::string> faults;
    auto& popup = world.Root().Adopt(ReadSceneText("test", R"(
        <Object name="popup">
          <VictoryStars effects="#effects" victoryStars="#star1;#star2" listEfxVictory="#star1;#star2"/>
          <Object name="star1"/><Object name="star2" active="false"/>
          <Object name="effects"><EffectCopies/><Object name="spark"/><Object name="burst"/></Object>
        </Object>)",
                                                   faults));
    EXPECT_TRUE(faults.empty()) << faults[0];
    SceneObject& effects = *world.Find("effects");
    EXPECT_FALSE(world.Find("spark")->IsActive());
    // Three actions but one active star, so there is one sound and one copy. The other two are
    // still found and return true.
    for (const char* action : {"PlaySoundStar0", "PlaySoundStar1", "PlaySoundStar2"})
        EXPECT_TRUE(CallAction(popup, action));
    EXPECT_EQ(Heard(), "star_1 ");
    // The two patterns, spark and burst, and one copy behind them.
    EXPECT_EQ(effects.ChildCount(), 3);
    EXPECT_TRUE(effects.Child(2).IsActive());
    CallAction(popup, "IEShowEffectVictory");
    EXPECT_EQ(effects.ChildCount(), 4);
    world.RunFrame(World::kStep);
    EXPECT_EQ(effects.ChildCount(), 5) << "one a frame";
    // Of the five children three are copies. They go, and the two patterns stay for the next time.
    effects.Get<EffectCopies>()->destroyParticles();
    EXPECT_EQ(effects.ChildCount(), 2);
}

}  // namespace
