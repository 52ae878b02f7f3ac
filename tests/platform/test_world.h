// A shared world of its own for a test or a measurement, on the server that tests/with_server has started.
#pragma once
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "../engine/child_process.h"
#include "engine/core/content.h"
#include "platform/shared/world_keeper.h"

// Creates a Postgres database for one test, lets the make_world tool fill it, and drops it when
// the object is destroyed. Keepers are processes forked from the test that work on this database.
// They are killed before the drop. Ask and Number query it as the owner, while players is an
// address under the role friends for whoever is to have fewer names than that.
struct TestWorld {
    using Time = Postgres::Clock::time_point;
    static inline const std::atomic<Time> kNoEnd = Time::max();
    static bool HasServer() { return std::getenv("TEST_SERVER") != nullptr; }

    static inline int count = 0;
    // The process id keeps programs that run side by side apart, the count the worlds of one
    // program: the first in process 412 is test_412_1.
    const std::string name = "test_" + std::to_string(getpid()) + "_" + std::to_string(++count);
    const std::string owners = "postgresql:///" + name, players = "postgresql://friends@/" + name;
    std::vector<pid_t> keepers;

    TestWorld() {
        Postgres("postgresql:///postgres", std::chrono::seconds(60), kNoEnd)
            .Ask(("CREATE DATABASE " + name).c_str());
        Make();
    }
    void Make() const {
        if (std::system((Content::folder + "/../tools/make_world " + owners).c_str()) != 0)
            throw std::runtime_error("there is no world");
    }
    ~TestWorld() {
        while (!keepers.empty()) KillKeeper();
        Postgres("postgresql:///postgres", std::chrono::seconds(60), kNoEnd)
            .Ask(("DROP DATABASE " + name + " WITH (FORCE)").c_str());
    }

    void StartKeeper() {
        const pid_t keeper = ForkWhenOthersRest();
        if (keeper == 0) {
            // The kernel kills the keeper when its parent dies, so a test that crashes leaves none
            // running.
            prctl(PR_SET_PDEATHSIG, SIGKILL);
            WorldKeeper::RunUntil(owners, kNoEnd);
            // Skips the exit handlers that the child has inherited from the test.
            _exit(0);
        }
        keepers.push_back(keeper);
    }
    // Comes back when it is at work and all three contests have a season.
    void AddKeeper() {
        StartKeeper();
        const std::string end = "'% " + std::to_string(keepers.back()) + "'";
        while (Number("SELECT count(*) FROM world.keepers WHERE name LIKE " + end) == 0 ||
               Number("SELECT count(*) FROM world.leaves WHERE path LIKE E'server\\t%\\tseason'") < 3)
            usleep(10'000);
    }
    void KillKeeper() {
        kill(keepers.back(), SIGKILL);
        // Collects the dead child, which would otherwise stay as a zombie.
        waitpid(keepers.back(), nullptr, 0);
        keepers.pop_back();
    }

    // As the owner.
    Postgres::Rows Ask(const std::string& sql) {
        return WorldTables(owners, kNoEnd).connection.Ask(sql.c_str());
    }
    int64_t Number(const std::string& sql) { return std::stoll(std::string(Ask(sql).Text(0, 0))); }
};
