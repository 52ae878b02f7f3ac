#include "platform/shared/world_keeper.h"

#include <fmt/format.h>
#include <unistd.h>

#include <thread>

#include "engine/core/log.h"
#include "platform/local/server/cloud_server.h"
#include "platform/local/server/season_clock.h"

using namespace std::chrono_literals;

WorldKeeper::WorldKeeper(const std::string& address, const std::atomic<Postgres::Clock::time_point>& end,
                         int number)
    : number(number), tables(address, end) {
    char host[256] = "";
    gethostname(host, sizeof host - 1);
    name = fmt::format("{} {} {}", host, number, getpid());
    tables.connection.Ask("SET lock_timeout = '1 s'");
    if (number == 0)
        tables.connection.Listen(std::string(tables.connection.Ask("SELECT channel FROM news").Text(0, 0)));
}

// From then on nobody waits for it in vain.
WorldKeeper::~WorldKeeper() {
    try {
        tables.connection.Ask("DELETE FROM keepers WHERE name = $1", {name});
    } catch (const std::exception&) {
        // The line is dead; its entry becomes old.
    }
}

void WorldKeeper::WritePresence() {
    const auto now = Postgres::Clock::now();
    if (now < nextPresence) return;
    nextPresence = now + 2s;
    tables.connection.Ask(
        "INSERT INTO keepers VALUES ($1, clock_timestamp())"
        " ON CONFLICT (name) DO UPDATE SET seen = excluded.seen",
        {name});
    tables.connection.Ask("DELETE FROM keepers WHERE seen < clock_timestamp() - interval '1 h'");
    // A flood's calls would be passed over again for each answer. Another keeper may still be at work on one.
    tables.connection.Ask(
        "DELETE FROM calls WHERE number IN (SELECT number FROM calls WHERE asked < clock_timestamp()"
        " - CASE WHEN answer IS NULL THEN interval '6 s' ELSE interval '1 min' END FOR UPDATE SKIP LOCKED)");
    tables.connection.Ask("SELECT end_open_transactions()");
}

// However many calls come, the seasons end in time.
bool WorldKeeper::DoDueWork() {
    EndSeasons();
    const auto next = Postgres::Clock::now() + 1s;
    bool isCalled = true;
    while (isCalled && Postgres::Clock::now() < next) {
        WritePresence();
        isCalled = AnswerNext();
    }
    return isCalled;
}

void WorldKeeper::EndSeasons() {
    const auto begun = Postgres::Clock::now();
    if (begun < nextSeasons) return;
    SeasonClock::RunAllDueJobs(tables, tables.Now(), [this, begun](const std::exception& fault) {
        if (dynamic_cast<const Postgres::NoAnswer*>(&fault)) throw;
        // Another keeper ends that season, or has frozen over it. Players are answered meanwhile.
        if (dynamic_cast<const Postgres::Held*>(&fault)) return EndLongTransactions();
        if (std::exchange(lastFault, fault.what()) != fault.what()) Log::Exception(fault);
        // What fails late must not take all of the time.
        nextSeasons = Postgres::Clock::now() + 10 * (Postgres::Clock::now() - begun);
    });
}

// What has waited for too long is left alone: whoever asked has given up, and will ask again.
bool WorldKeeper::AnswerNext() {
    std::string number;
    try {
        return AnswerNext(number);
    } catch (const Postgres::NoAnswer&) {
        throw;
    } catch (const std::exception& fault) {
        if (number.empty()) throw;
        Log::Exception(fault);
        tables.connection.Ask(
            "UPDATE calls SET answer = '{\"refused\":\"this cannot be answered\"}' WHERE number = $1",
            {number});
    }
    return true;
}

bool WorldKeeper::AnswerNext(std::string& number) {
    bool isFound = false, isHeld = false;
    tables.Transaction([&] {
        const Postgres::Rows call = tables.connection.Ask(
            "SELECT number, account, request, clock(), set_config('lock_timeout', '100 ms', true) FROM calls"
            " WHERE answer IS NULL AND asked > clock_timestamp() - interval '5 s'"
            " ORDER BY turn, number LIMIT 1 FOR UPDATE SKIP LOCKED");
        isFound = call.Count() > 0;
        if (!isFound) return;
        found.notify_one();
        number = call.Text(0, 0);
        const std::string account(call.Text(0, 1));
        // Nobody vouches for the name that a player gives himself.
        const CloudServer::Caller me = account.empty() ? std::nullopt : CloudServer::Caller({account, ""});
        Json answer;
        try {
            tables.Transaction([&] {
                // As "write" does: a player's devices take turns, or two of them would get the same prize.
                tables.connection.Ask(
                    "INSERT INTO accounts SELECT $1 WHERE $1 <> '' ON CONFLICT (id) DO UPDATE SET id = "
                    "excluded.id",
                    {account});
                answer["result"] = CloudServer::Answer(tables, JsonTree::Parse(call.Text(0, 2)), me,
                                                       WorldTables::TimeOf(call.Text(0, 3)));
            });
        } catch (const Postgres::NoAnswer&) {
            throw;
        } catch (const Postgres::Overtaken&) {
            throw;
        } catch (const Postgres::Held&) {
            // Somebody else is at work on the same. Other players' calls come before the next try.
            isHeld = true;
            tables.connection.Ask("UPDATE calls SET turn = turn + 1 WHERE number = $1", {number});
            return;
        } catch (const std::exception& e) {
            answer["refused"] = e.what();
            if (!dynamic_cast<const CloudTree::Refused*>(&e)) Log::Exception(e);
        }
        tables.connection.Ask("UPDATE calls SET answer = $2 WHERE number = $1",
                              {number, JsonTree::Print(answer)});
    });
    if (isHeld) EndLongTransactions();
    return isFound;
}

// A player who has held what a keeper needs for a second does it on purpose.
void WorldKeeper::EndLongTransactions() { tables.connection.Ask("SELECT end_transactions('1 s')"); }

void WorldKeeper::WaitForWork() {
    if (number == 0) return tables.connection.WaitForNews(1s);
    std::unique_lock lock(waitingForWork);
    found.wait_for(lock, 1s);
}

void WorldKeeper::RunUntil(const std::string& address, const std::atomic<Postgres::Clock::time_point>& end) {
    constexpr int kMost = 8;
    std::vector<std::thread> others;
    for (int number = std::min<int>(std::thread::hardware_concurrency(), kMost); --number > 0;)
        others.emplace_back([&, number] { RunUntil(address, end, number); });
    RunUntil(address, end, 0);
    for (std::thread& other : others) other.join();
}

// The first speaks for all.
void WorldKeeper::RunUntil(const std::string& address, const std::atomic<Postgres::Clock::time_point>& end,
                           int number) {
    std::string trouble;
    while (Postgres::Clock::now() < end.load()) {
        try {
            WorldKeeper keeper(address, end, number);
            keeper.DoDueWork();
            if (number == 0) std::printf("Keeping the world at %s\n", Postgres::Name(address).c_str());
            std::fflush(stdout);
            trouble.clear();
            while (Postgres::Clock::now() < end.load())
                if (!keeper.DoDueWork()) keeper.WaitForWork();
        } catch (const std::exception& e) {
            // The server may be away for hours.
            if (number == 0 && Postgres::Clock::now() < end.load() &&
                std::exchange(trouble, e.what()) != e.what())
                Log::Warning(std::string("[Keeper] ") + e.what() + "; it is tried again each second");
            std::this_thread::sleep_for(1s);
        }
    }
}
