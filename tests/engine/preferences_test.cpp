#include "engine/storage/preferences.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <random>

#include "engine/core/log.h"

namespace {

struct PreferencesTest : testing::Test {
    std::string folder =
        (std::filesystem::temp_directory_path() / ("preferences" + std::to_string(getpid()))).string();
    std::string logged;

    void SetUp() override {
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        Log::listener = [this](Log::Level, std::string_view line) { logged += std::string(line) + "\n"; };
    }
    void TearDown() override {
        Log::listener = nullptr;
        std::filesystem::remove_all(folder);
    }

    // Lets another process change its record without a pause and kills it, again and again: what it leaves is
    // the last state that it had written whole.
    void KillWhileWriting(int times) {
        std::minstd_rand random(7);
        for (int i = 0; i < times; ++i) {
            int told[2];
            ASSERT_EQ(pipe(told), 0);
            const pid_t child = fork();
            if (child == 0) {
                Preferences kept(folder);
                for (int n = kept.GetInt("gems") + 1;; ++n) {
                    kept.SetInt("gems", n);
                    kept.SetText("bought",
                                 std::to_string(n) + std::string(static_cast<size_t>(n % 9000), ' '));
                    kept.SetFloat("day", static_cast<float>(n));
                    kept.Write();
                    if (n % 3 == 0 && kept.WriteNow() && write(told[1], &n, sizeof n) != sizeof n) _exit(1);
                }
            }
            close(told[1]);
            int safe = 0, n = 0;
            if (read(told[0], &n, sizeof n) == sizeof n) safe = n;  // it is at work
            usleep(static_cast<useconds_t>(random() % 20000));
            kill(child, SIGKILL);
            waitpid(child, nullptr, 0);
            while (read(told[0], &n, sizeof n) == sizeof n) safe = n;
            close(told[0]);

            Preferences left(folder);
            const int gems = left.GetInt("gems");
            EXPECT_GE(gems, safe);
            EXPECT_GT(safe, 0);
            EXPECT_EQ(std::atoi(left.GetText("bought").c_str()), gems);
            EXPECT_EQ(left.GetFloat("day"), static_cast<float>(gems));
        }
        EXPECT_EQ(logged, "");
    }
};
using LongPreferencesTest = PreferencesTest;

TEST_F(PreferencesTest, RemembersValuesOfAllKinds) {
    const std::string text("a\0b \xE9\xBE\x8D", 7);
    {
        Preferences kept(folder);
        kept.SetInt("count", -5);
        kept.SetFloat("share", 0.1f);
        kept.SetText("info", text);
        kept.SetText("gone", "x");
        kept.SetText("changed", "x");
        EXPECT_TRUE(kept.WriteNow());
        kept.Delete("gone");
        kept.SetInt("changed", 2);
        EXPECT_FALSE(kept.Has("gone"));
        EXPECT_EQ(kept.GetText("changed", "none"), "none") << "one key holds one value";
    }
    {
        Preferences kept(folder);
        EXPECT_EQ(kept.GetInt("count"), -5);
        EXPECT_EQ(kept.GetFloat("share"), 0.1f);
        EXPECT_EQ(kept.GetText("info"), text);
        EXPECT_FALSE(kept.Has("gone"));
        EXPECT_EQ(kept.GetInt("changed"), 2);
        EXPECT_EQ(kept.GetInt("missing", 9), 9);
        kept.DeleteAll();
        kept.SetInt("new", 1);
        EXPECT_FALSE(kept.Has("count"));
    }
    Preferences kept(folder);
    EXPECT_FALSE(kept.Has("info"));
    EXPECT_EQ(kept.GetInt("new"), 1);
    EXPECT_EQ(logged, "");
}

TEST_F(PreferencesTest, ABrokenDatabaseIsKeptAndTheGameStartsAnew) {
    const std::string file = folder + "/player.db";
    // Once a file of another kind, once a damaged page behind a sound first one.
    for (const auto& [place, length] : {std::pair{0, 100}, {4096, 8192}}) {
        {
            Preferences kept(folder);
            kept.SetText("info", std::string(50000, 'x'));
        }
        logged.clear();
        std::fstream(file, std::ios::in | std::ios::out | std::ios::binary)
            .seekp(place)
            .write(std::string(static_cast<size_t>(length), '?').data(), length);
        Preferences kept(folder);
        EXPECT_FALSE(kept.Has("info"));
        EXPECT_NE(logged.find("kept as " + file + ".broken"), std::string::npos) << logged;
        kept.SetInt("new", 1);
        EXPECT_TRUE(kept.WriteNow());
    }
    EXPECT_TRUE(std::filesystem::exists(file + ".broken1"));
    EXPECT_TRUE(std::filesystem::exists(file + ".broken2"));
}

TEST_F(PreferencesTest, WhatCannotBeWrittenIsReportedOnceAndNeverMixed) {
    Preferences first(folder);
    first.SetInt("gems", 5);
    EXPECT_TRUE(first.WriteNow());
    Preferences second(folder);
    EXPECT_NE(logged.find("nothing of this run will be saved"), std::string::npos) << logged;
    second.SetInt("gems", 100);
    EXPECT_FALSE(second.WriteNow());
    EXPECT_EQ(second.GetInt("gems"), 100);

    logged.clear();
    Preferences nowhere(folder + "/missing/folder");
    EXPECT_NE(logged.find("nothing of this run will be saved"), std::string::npos) << logged;
}

TEST_F(PreferencesTest, AKilledGameLeavesItsLastWholeState) { KillWhileWriting(4); }
TEST_F(LongPreferencesTest, AHundredKilledGamesLeaveTheirLastWholeState) { KillWhileWriting(100); }

}  // namespace
