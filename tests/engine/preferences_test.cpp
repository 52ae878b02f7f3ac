/*
 * Tests that saved values outlive restarts, damage, kills, a full disk and folders that vanish or
 * belong to others. A test opens Preferences on its own folder, changes them, lets them go and
 * opens them again to see what the disk has kept. DiskState::found tells what the latest opening
 * met, and DiskState::fault whether writing is in trouble. Log lines are gathered in logged, so
 * that a test can ask for a warning or for silence. Work that changes the rights or limits of a
 * process, or must end without cleaning up, is done in a forked child, from which the files and
 * the exit status come back.
 */
#include "engine/storage/preferences.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <random>

#include "engine/child_process.h"
#include "engine/core/log.h"
#include "engine/storage/disk_state.h"

namespace {

struct PreferencesTest : testing::Test {
    // The process id keeps test processes that run side by side out of each other's folders.
    std::string folder =
        (std::filesystem::temp_directory_path() / ("preferences" + std::to_string(getpid()))).string();
    std::string logged;

    void SetUp() override {
        // Process ids come again, and what an earlier run left behind would be read as a saved
        // game.
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        Log::listener = [this](Log::Level, std::string_view line) { logged += std::string(line) + "\n"; };
    }
    void TearDown() override {
        // The listener holds a pointer to this fixture and must be gone before the fixture is.
        Log::listener = nullptr;
        std::filesystem::remove_all(folder);
    }

    std::string File() const { return folder + "/player.db"; }

    // In a process of its own, since it changes what that may do.
    template <class F>
    void InChild(F run) {
        const pid_t child = ForkWhenOthersRest();
        if (child == 0) {
            run();
            // _exit flushes no streams, so without this the messages of failed checks could be
            // lost.
            std::fflush(nullptr);
            // 0 when no check has failed and 1 otherwise. The parent compares the whole status
            // with 0, so a death by signal counts as a failure too.
            _exit(testing::Test::HasFailure());
        }
        // Starts as a failure, so that a waitpid that fails is not taken for a good end.
        int status = -1;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);
    }
    // Overwrites a stretch with zeros. Opening for reading and writing together keeps the rest of
    // the file, where writing alone would empty it.
    static void Damage(const std::string& name, std::streamoff place, size_t length) {
        std::fstream(name, std::ios::in | std::ios::out | std::ios::binary)
            .seekp(place)
            .write(std::string(length, '\0').data(), static_cast<std::streamsize>(length));
    }

    // Lets another process change its record without a pause and kills it, again and again: what it leaves is
    // the last state that it had written whole.
    void KillWhileWriting(int times) {
        // A fixed seed gives the same row of pauses in each run.
        std::minstd_rand random(7);
        for (int i = 0; i < times; ++i) {
            // Through this pipe the child tells each number whose WriteNow has succeeded. The
            // parent takes the last of them as the least that must be found on the disk.
            int told[2];
            ASSERT_EQ(pipe(told), 0);
            const pid_t child = ForkWhenOthersRest();
            if (child == 0) {
                Preferences kept(folder);
                // Goes on from the number that the round before has left, so the numbers grow over
                // all rounds.
                for (int n = kept.GetInt("gems") + 1;; ++n) {
                    kept.SetInt("gems", n);
                    // The number is followed by up to 8999 blanks, so the records differ in size
                    // and the kill meets short and long writes. Reading it back with atoi stops at
                    // the first blank.
                    kept.SetText("bought",
                                 std::to_string(n) + std::string(static_cast<size_t>(n % 9000), ' '));
                    kept.SetFloat("day", static_cast<float>(n));
                    kept.Write();
                    // Told after WriteNow has returned true, and for each third number. A state in
                    // between may reach the disk as well, which is why more than the told number
                    // is allowed below, but not less.
                    if (n % 3 == 0 && kept.WriteNow() && write(told[1], &n, sizeof n) != sizeof n) _exit(1);
                }
            }
            // With this end still open here, the reading after the kill would wait for ever, since
            // a pipe ends when its last writer is closed.
            close(told[1]);
            int safe = 0, n = 0;
            // Waits for the first number, so the kill falls into the work and not into the start.
            // If the child dies before, safe stays 0 and the check below fails.
            if (read(told[0], &n, sizeof n) == sizeof n) safe = n;  // it is at work
            usleep(static_cast<useconds_t>(random() % 20000));
            kill(child, SIGKILL);
            // The child must be gone entirely before its folder is opened here, or it could still
            // count as in use.
            waitpid(child, nullptr, 0);
            while (read(told[0], &n, sizeof n) == sizeof n) safe = n;
            close(told[0]);

            Preferences left(folder);
            const int gems = left.GetInt("gems");
            // If 300 was told and 301 still got written, gems may be 301. Then the text must begin
            // with 301 and the day be 301 too: values of different rounds would mean that a record
            // was torn.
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
    // Seven bytes with a zero in the middle and one character of three bytes. The length is given
    // because the constructor would otherwise stop at the zero.
    const std::string text("a\0b \xE9\xBE\x8D", 7);
    {
        Preferences kept(folder);
        kept.SetInt("count", -5);
        kept.SetFloat("share", 0.1f);
        kept.SetText("info", text);
        kept.SetText("gone", "x");
        kept.SetText("changed", "x");
        // What follows changes values that are already on the disk; it is saved when kept goes out
        // of scope.
        EXPECT_TRUE(kept.WriteNow());
        kept.Delete("gone");
        kept.SetInt("changed", 2);
        EXPECT_FALSE(kept.Has("gone"));
        // The number has replaced the text, and asking for another kind gives the default.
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
        // Nothing is written by hand here: closing has to save both the emptying and the value set
        // after it.
        kept.DeleteAll();
        kept.SetInt("new", 1);
        EXPECT_FALSE(kept.Has("count"));
    }
    Preferences kept(folder);
    EXPECT_FALSE(kept.Has("info"));
    EXPECT_EQ(kept.GetInt("new"), 1);
    EXPECT_EQ(logged, "");
}

TEST_F(PreferencesTest, ACopyTakesThePlaceOfABrokenDatabase) {
    // The unit of damage. The long text takes more than four of these, so there are pages that
    // hold nothing but a part of it, and harm to them has to be noticed as well.
    constexpr size_t kPage = 4096;
    std::string text;
    while (text.size() < 4 * kPage) text += std::to_string(text.size());
    {
        Preferences kept(folder);
        for (size_t i = 0; i < 30; ++i) kept.SetText("text" + std::to_string(i), text.substr(0, i * 20));
        kept.SetText("long", text);
        kept.SetInt("gems", 7);
    }
    // A good state to start each case from. It is taken after closing, when all is written, and
    // lies beside the folder so that clearing the folder spares it.
    const std::string sound = folder + ".sound";
    std::filesystem::remove_all(sound);
    std::filesystem::copy(folder, sound);
    const size_t size = std::filesystem::file_size(File());
    ASSERT_GT(size, 6 * kPage);
    const auto now = std::filesystem::file_time_type::clock::now();
    // Puts the good state back, damages it, and opens it twice: the first opening must bring all
    // values back and say so in the log, the second must find nothing to complain about.
    auto check = [&](const std::string& what, DiskState::Found found, auto damage) {
        SCOPED_TRACE(what);
        std::filesystem::remove_all(folder);
        std::filesystem::copy(sound, folder);
        damage();
        // Takes the failure when the case has removed the file; the length then counts as 0, and
        // nothing is expected to be set aside.
        std::error_code error;
        std::filesystem::last_write_time(File(), now, error);
        // The times decide what was lost. With a copy an hour older than the database, later
        // changes may be missing and the answer is Copy. With a copy an hour newer it holds
        // everything, so the answer is Whole although the database was broken.
        const auto copied = now + std::chrono::hours(found == DiskState::Found::Copy ? -1 : 1);
        std::filesystem::last_write_time(File() + ".copy", copied);
        const size_t length = error ? 0 : std::filesystem::file_size(File());
        logged.clear();
        {
            Preferences kept(folder);
            EXPECT_EQ(DiskState::found, found);
            EXPECT_EQ(kept.GetInt("gems"), 7);
            EXPECT_EQ(kept.GetText("long"), text);
            EXPECT_EQ(kept.GetText("text29"), text.substr(0, 29 * 20));
            EXPECT_NE(logged, "");
        }
        EXPECT_EQ(std::filesystem::exists(File() + ".broken1"), length > 0) << "what is broken is kept";
        logged.clear();
        Preferences again(folder);
        EXPECT_EQ(again.GetText("long"), text);
        EXPECT_EQ(logged, "");
    };
    // Zeroes one page after the other, so the damage is not just in the head of the file, where it
    // would be easy to see.
    for (size_t place = 0; place < size; place += kPage)
        check("at " + std::to_string(place), DiskState::Found::Copy,
              [&] { Damage(File(), static_cast<std::streamoff>(place), kPage); });
    check("nothing was done since the copy", DiskState::Found::Whole, [&] { Damage(File(), 0, kPage); });
    check("cut", DiskState::Found::Copy, [&] { std::filesystem::resize_file(File(), size - kPage); });
    check("empty", DiskState::Found::Copy, [&] { std::filesystem::resize_file(File(), 0); });
    check("gone", DiskState::Found::Copy, [&] { std::filesystem::remove(File()); });
    std::filesystem::remove_all(sound);

    // Now there is nothing left to restore from. The case before removed its database instead of
    // breaking it, so the number 1 is still free for the names below.
    Damage(File(), 0, kPage);
    Damage(File() + ".copy", 0, kPage);
    Preferences kept(folder);
    EXPECT_EQ(DiskState::found, DiskState::Found::Broken);
    EXPECT_FALSE(kept.Has("gems"));
    EXPECT_TRUE(std::filesystem::exists(File() + ".broken1"));
    EXPECT_TRUE(std::filesystem::exists(File() + ".copy.broken1"));
    // After the loss the store has to work again from an empty beginning.
    kept.SetInt("new", 1);
    EXPECT_TRUE(kept.WriteNow());
}

TEST_F(PreferencesTest, WhoSignsOutDoesNotComeBackByTheCopy) {
    // The child leaves by _exit while kept is alive, so no destructor can put things right. The
    // two calls of WriteNow alone must see to it that neither the database nor the copy gives the
    // name back.
    InChild([&] {
        Preferences kept(folder);
        kept.SetText("name", "Ada");
        EXPECT_TRUE(kept.WriteNow());
        kept.DeleteAll();
        EXPECT_TRUE(kept.WriteNow());
        _exit(testing::Test::HasFailure());
    });
    Preferences kept(folder);
    EXPECT_FALSE(kept.Has("name"));
    EXPECT_EQ(logged, "");
}

TEST_F(PreferencesTest, ASecondGameIsToldAndChangesNothing) {
    Preferences first(folder);
    first.SetInt("gems", 5);
    EXPECT_TRUE(first.WriteNow());
    {
        // Opened while the first is still alive. It may change values in its memory, but writing
        // is refused.
        Preferences second(folder);
        EXPECT_EQ(DiskState::found, DiskState::Found::InUse);
        EXPECT_NE(logged, "");
        second.SetInt("gems", 100);
        EXPECT_FALSE(second.WriteNow());
    }
    first.SetInt("keys", 1);
    EXPECT_TRUE(first.WriteNow());
}

TEST_F(PreferencesTest, AFileOfALaterFormIsLeftAlone) {
    {
        Preferences now(folder);
        now.SetInt("gems", 5);
        EXPECT_TRUE(now.WriteNow());
    }
    // Compares the whole file later on, so that even a changed byte in its head would be found.
    auto bytes = [this] {
        std::ifstream file(File(), std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    // As "PRAGMA user_version = 1" does it.
    std::fstream(File(), std::ios::in | std::ios::out | std::ios::binary).seekp(63).write("\1", 1);
    // SQLite keeps this version in bytes 60 to 63 of the file, the highest first, so the byte
    // written at 63 makes it 1.
    const std::string later = bytes();
    {
        Preferences again(folder);
        EXPECT_EQ(DiskState::found, DiskState::Found::Later);
        again.SetInt("gems", 100);
        EXPECT_FALSE(again.WriteNow());
    }
    EXPECT_EQ(bytes(), later);
    EXPECT_EQ(logged, "") << "it is not broken";
}

// A limit to the length of a file stands for a disk that is full: both refuse in the middle of a write.
TEST_F(PreferencesTest, WhatADiskRefusesIsWrittenWhenThereIsRoomAgain) {
    InChild([&] {
        // Writing past the limit would otherwise end the process by this signal; ignored, it lets
        // the write fail with an error.
        signal(SIGXFSZ, SIG_IGN);
        rlimit room{};
        getrlimit(RLIMIT_FSIZE, &room);
        // Lowers the soft limit and leaves the hard one, as a process without special rights could
        // not raise that again.
        const rlimit little{100000, room.rlim_max};
        Preferences kept(folder);
        kept.SetInt("gems", 5);
        EXPECT_TRUE(kept.WriteNow());
        setrlimit(RLIMIT_FSIZE, &little);
        // Each write to /dev/full fails for want of room, so the warning about the full disk
        // cannot be written either, and that must do no harm.
        EXPECT_GE(dup2(open("/dev/full", O_WRONLY), STDERR_FILENO), 0);  // the log lies on that disk too
        kept.SetInt("gems", 6);
        // Twice as long as the limit of 100000 bytes allows.
        kept.SetText("bought", std::string(200000, 'x'));
        EXPECT_FALSE(kept.WriteNow());
        EXPECT_NE(DiskState::fault, DiskState::Fault::None);
        EXPECT_NE(logged.find("nothing is saved"), std::string::npos) << logged;
        setrlimit(RLIMIT_FSIZE, &room);
        // Sets one more key, but the write must also carry the two changes that were refused
        // before.
        kept.SetInt("keys", 1);
        EXPECT_TRUE(kept.WriteNow());
        EXPECT_EQ(DiskState::fault, DiskState::Fault::None);
    });
    Preferences kept(folder);
    EXPECT_EQ(kept.GetInt("gems"), 6);
    EXPECT_EQ(kept.GetInt("keys"), 1);
    EXPECT_EQ(kept.GetText("bought").size(), 200000u);
}

TEST_F(PreferencesTest, AFolderThatIsTakenAwayGetsEverythingAgain) {
    namespace fs = std::filesystem;
    // They stand beside the folder: away is the folder itself under another name, older an earlier
    // copy of it, and others a different game.
    const std::string away = folder + ".away", older = folder + ".older", others = folder + ".others";
    {
        Preferences other(others);
        other.SetInt("gems", 7);
    }
    {
        Preferences kept(folder);
        kept.SetInt("gems", 5);
        kept.SetText("sold", "sword");
        EXPECT_TRUE(kept.WriteNow());
        fs::copy(folder, older);
        kept.SetInt("pots", 1);
        EXPECT_TRUE(kept.WriteNow());
        // The open files move along with the renamed folder, so a write through them would succeed
        // and still leave nothing under the old path. The store has to notice this and write all
        // its values there anew.
        fs::rename(folder, away);
        kept.Delete("sold");
        EXPECT_TRUE(kept.WriteNow());

        // What somebody else has put there is not written over.
        fs::remove_all(folder);
        fs::copy(others, folder);
        // The change stays in memory while the foreign database is there, and is written once that
        // is gone.
        kept.SetInt("keys", 1);
        EXPECT_FALSE(kept.WriteNow());
        fs::remove_all(folder);
        EXPECT_TRUE(kept.WriteNow());

        // His own old folder is back, or an older copy of it.
        for (const std::string& own : {away, older}) {
            fs::remove_all(folder);
            fs::rename(own, folder);
            // Keys go from 1 to 2 to 3. Both folders still hold "sold" from before it was deleted,
            // so what is in memory must win over what they bring back.
            kept.SetInt("keys", kept.GetInt("keys") + 1);
            EXPECT_TRUE(kept.WriteNow()) << own;
        }
    }
    fs::remove_all(others);
    Preferences kept(folder);
    EXPECT_EQ(kept.GetInt("gems"), 5);
    EXPECT_EQ(kept.GetInt("keys"), 3);
    EXPECT_FALSE(kept.Has("sold"));
}

TEST_F(PreferencesTest, AFolderOfSomebodyElseIsNoNewGame) {
    {
        Preferences kept(folder);
        kept.SetInt("gems", 5);
    }
    using std::filesystem::perms;
    // All rights but those to write: the files can be read and the folders entered, yet nothing
    // can be changed or created in them.
    const perms readOnly = perms::all & ~(perms::owner_write | perms::group_write | perms::others_write);
    const std::string empty = folder + "/empty";
    std::filesystem::create_directory(empty);
    for (const std::string& each : {empty, folder}) std::filesystem::permissions(each, readOnly);
    InChild([&] {
        if (getuid() == 0 && setuid(65534) != 0) _exit(1);  // nothing is forbidden to root
        Preferences kept(folder);
        // There is a saved game that cannot be written, which is different from the path below,
        // where no game exists and so none is lost.
        EXPECT_EQ(DiskState::found, DiskState::Found::Locked);
        Preferences nowhere("/proc/nowhere");
        EXPECT_EQ(DiskState::found, DiskState::Found::Whole);
        EXPECT_EQ(DiskState::fault, DiskState::Fault::NoAccess);
    });
    InChild([&] {
        if (getuid() == 0 && setuid(65534) != 0) _exit(1);
        Preferences fresh(empty);
        // An empty folder passes for a new game even though it is read-only. That nothing can be
        // kept shows when it is written.
        EXPECT_EQ(DiskState::found, DiskState::Found::Whole);
        fresh.SetInt("gems", 6);
        EXPECT_FALSE(fresh.WriteNow());
    });
    // Gives the rights back, or TearDown could not remove the files.
    for (const std::string& each : {empty, folder}) std::filesystem::permissions(each, perms::all);
    EXPECT_EQ(Preferences(folder).GetInt("gems"), 5);
}

TEST_F(PreferencesTest, AKilledGameLeavesItsLastWholeState) { KillWhileWriting(4); }
// The other name for the same fixture makes a suite of its own, so a filter can choose or leave
// out the long run.
TEST_F(LongPreferencesTest, AHundredKilledGamesLeaveTheirLastWholeState) { KillWhileWriting(100); }

}  // namespace
