/*
 * Answers the phones' calls to the world through clerks, each with a thread of its own and its own
 * way to the file or database. Ask hands a call to the clerk that its number points to; there
 * Answer reads the JSON, Do carries it out, and the result or a refusal goes back as JSON through
 * `tell`. Since a clerk does one call after another, what it holds needs no locks.
 */
#include "house.h"

#include <boost/asio/post.hpp>
#include <nlohmann/json.hpp>

#include "engine/core/log.h"
#include "platform/local/cloud_file.h"
#include "platform/local/server/cloud_server.h"
#include "platform/local/world_time.h"
#include "platform/network_date.h"
#include "platform/shared/shared_world.h"

struct House::Clerk {
    // Sets exactly one of `file` and `shared`. All later choices between the two ask only whether
    // `shared` is there.
    explicit Clerk(const std::string& home) {
        if (Postgres::IsAddress(home))
            shared.emplace(home);
        else
            file.emplace(home);
    }

    std::string Answer(const std::string& text) {
        Json answer;
        try {
            const Json call = Read(text);
            // Taken over before anything else is done, so that a refusal carries the call's number
            // too. Only text that cannot be parsed is answered without one.
            answer["number"] = call.value("number", 0);
            const std::string secret = call.value("secret", "");
            answer["value"] =
                Do(call, secret.empty() ? std::nullopt : SharedWorld::Key(PlayerKey::Of(secret)));
            isLossTold = false;
        } catch (const CloudTree::Refused& no) {
            answer["refused"] = no.what();
            // The exchange lets one thread through: however many clerks fail at once, one warning
            // is written until some call succeeds again.
            if (shared && !shared->IsReached() && !isLossTold.exchange(true))
                Log::Warning(std::string("The world's database cannot be reached: ") + no.what());
        } catch (const Json::exception& fault) {
            answer["refused"] = fault.what();  // no game has written this
        } catch (const std::exception& fault) {
            // The details go to the log; the caller gets only a fixed sentence.
            Log::Exception(fault);
            answer["refused"] = "this cannot be answered";
        }
        return JsonTree::Print(answer);
    }

    boost::asio::thread_pool thread{1};

  private:
    // No game's tree is so deep, and whoever follows one may not come back. None is so wide: the others would
    // wait for seconds until all of it is written.
    static Json Read(const std::string& text) {
        constexpr int kDeepest = 30, kMostParts = 4000;
        // Called by the parser for each step, so a text that is too much is given up midway.
        // Starts, ends, keys and values all count: {"a":1} makes four parts. The count lives in
        // the lambda, made anew for each text.
        const auto check = [parts = 0](int depth, Json::parse_event_t, Json&) mutable {
            if (depth > kDeepest || ++parts > kMostParts)
                throw CloudTree::Refused("this is too much at once");
            return true;
        };
        return Json::parse(text, check);
    }

    Json Do(const Json& call, const SharedWorld::Key& key) {
        // Left empty with a database, since SharedWorld is asked for its own time and is never
        // handed this one.
        const DateTime now = shared ? DateTime() : Now();
        if (call.contains("clock")) return (shared ? shared->Now() : now).time_since_epoch().count();
        // Nobody vouches for the name that a player gives himself.
        const CloudServer::Caller me = key ? CloudServer::Caller({key->id, ""}) : std::nullopt;
        if (call.contains("read")) {
            const Json& read = call["read"];
            CloudDatabase::Query query{read.at("path"), read.value("order", ""), read.value("last", 0)};
            if (read.contains("equal")) query.equalTo = read["equal"].get<double>();
            return shared ? shared->Read(query, key) : CloudServer::Read(*file, query, me, now);
        }
        const Json& request = call.at("ask");
        if (shared) return shared->Ask(request, key);
        Json result;
        file->Transaction([&] { result = CloudServer::Answer(*file, request, me, now); });
        return result;
    }

    // A game that shares the file may have moved its clock.
    DateTime Now() {
        // Looks up the date once a minute at most, and counts on from there by the device's
        // elapsed time. After a look at 120 seconds, a call at 150.25 gets the found time plus
        // 30250 milliseconds, and the first call from 180 on looks again.
        constexpr double kLookEvery = 60;
        const double elapsed = DeviceClock::Elapsed();
        if (elapsed >= nextLook) {
            const std::optional<DateTime> told = NetworkDate::Now();
            const DateTime date = told.value_or(DeviceClock::Unturned()) + WorldTime::Ahead(*file);
            lookedAt = elapsed;
            found = WorldTime::At(*file, date, DeviceClock::Steady(), told.has_value());
            nextLook = elapsed + kLookEvery;
        }
        return found + std::chrono::milliseconds(std::llround((elapsed - lookedAt) * 1000));
    }

    static inline std::atomic<bool> isLossTold = false;  // once for each time without the database
    std::optional<CloudFile> file;                       // or:
    std::optional<SharedWorld> shared;
    DateTime found;
    double lookedAt = 0, nextLook = 0;
};

House::House(const std::string& home) {
    const std::string fault = Postgres::IsAddress(home) ? Postgres::Fault(home) : "";
    if (!fault.empty()) throw std::runtime_error(fault);
    // A file has one writer at a time; a database has many, and answers are under way for a while.
    const int count = Postgres::IsAddress(home) ? 16 : 1;
    for (int i = 0; i < count; ++i) clerks.push_back(std::make_unique<Clerk>(home));
}

House::~House() {
    // Waits until all calls already handed over are done. They refer to their clerk, so it must
    // not go before them.
    for (const auto& clerk : clerks) clerk->thread.join();
}

void House::Ask(size_t number, std::string call, std::function<void(Reply)> tell) {
    // The same number leads to the same clerk, which keeps its calls in order. Among 16 clerks, 5
    // and 21 share one; with a file everybody does.
    Clerk& clerk = *clerks[number % clerks.size()];
    boost::asio::post(clerk.thread, [&clerk, call = std::move(call), tell = std::move(tell)] {
        // Begins when the clerk turns to the call, so the time spent waiting in line is not
        // counted as work.
        const auto begun = std::chrono::steady_clock::now();
        std::string text = clerk.Answer(call);
        // Runs on the clerk's thread: the next call waits until `tell` returns.
        tell({std::move(text), std::chrono::steady_clock::now() - begun});
    });
}
