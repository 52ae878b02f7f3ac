// A game in a process of its own that is killed at any moment and started again with what it has left, as
// phones do it. Each start tells what it has found before it goes on.
#pragma once
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <random>

#include "cloud/auth.h"
#include "engine/child_process.h"
#include "engine/core/app.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"
#include "framework/scene/scene_manager.h"
#include "platform/local/cloud_world.h"
#include "player/base_user.h"

struct KilledGame {
    World world;
    Play play{[this](int steps) { world.RunFrame(World::kStep, steps); }};

    // Up to the map of the world.
    explicit KilledGame(const std::string& settings,
                        const std::string& cloud = App::dataFolder + "/cloud.db") {
        CloudWorld::Instance().Open(cloud, false);
        Preferences::Instance().SetInt("show_community", 1);
        Play::Set("calendar seen");
        for (std::string_view setting : Split(settings, '\n')) Play::Set(setting);
        LoadScene("Boot", world.Root());
        Do("until touch_to_play\nwait 0.5");
        // Killed as he signed in: he is asked again whose game it is, and which he wants. Or he has played on
        // elsewhere, and the title opens again with that game.
        SayWhoseItIs();
        if (SSSceneManager::Instance().IsSceneActive("RequirePopupBackupScene"))
            Do("tap cloud/go_on\nwait 0.5");
        SayWhoseItIs();
        if (SSSceneManager::Instance().IsShowLoading()) Do("wait 3\nuntil touch_to_play");
        Do("tap touch_to_play\nuntil WorldMap\nwait 1");
    }
    // Who says that the game on the device is not his.
    static inline std::string guest = "Friend";
    void SayWhoseItIs() {
        while (SSSceneManager::Instance().IsSceneActive("RequirePopupScene"))
            Do(std::string(Auth::AccountName() == guest ? "tap no" : "tap yes") + "\nwait 0.5");
    }
    void Do(const std::string& steps) {
        const std::string fault = play.RunText("killed game", steps);
        if (!fault.empty()) _exit(std::fputs((fault + "\n").c_str(), stderr));
    }

    // `live` begins a game, writes what it finds into the pipe, and plays until it is killed: at most so many
    // microseconds later. `check` sees what each start has found.
    template <class Found>
    static void Kill(int times, int within, void (*live)(int told),
                     std::function<void(const std::type_identity_t<Found>&)> check) {
        const std::string folder =
            std::filesystem::temp_directory_path() / ("killed" + std::to_string(getpid()));
        std::filesystem::remove_all(folder);
        static unsigned seed = 7;
        std::minstd_rand random(seed++);
        for (int round = 0; round <= times && !testing::Test::HasFatalFailure(); ++round) {
            SCOPED_TRACE("after kill " + std::to_string(round));
            std::filesystem::create_directories(folder);
            int told[2];
            ASSERT_EQ(pipe(told), 0);
            const pid_t child = ForkWhenOthersRest();
            if (child == 0) {
                App::dataFolder = folder;
                Preferences::Close();
                BaseUser::Forget();
                live(told[1]);
                _exit(1);
            }
            close(told[1]);
            Found found;
            const bool hasStarted = read(told[0], &found, sizeof found) == sizeof found;
            usleep(static_cast<useconds_t>(random() % static_cast<unsigned>(within)));
            kill(child, SIGKILL);
            int status = 0;
            waitpid(child, &status, 0);
            close(told[0]);
            ASSERT_TRUE(hasStarted) << "a step has failed";
            ASSERT_FALSE(WIFEXITED(status)) << "a step has failed";
            check(found);
        }
        std::filesystem::remove_all(folder);
    }
    template <class Found>
    static void Tell(int told, const Found& found) {
        if (write(told, &found, sizeof found) != sizeof found) _exit(1);
    }
};
