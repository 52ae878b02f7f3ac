/*
 * Answers players' JSON calls on a pool of threads, where each task borrows a clerk with its own
 * way to the file or database. Ask merges equal reads of a list that are still waiting, so that
 * one reading serves them all. Other calls are parsed on a clerk's thread, and a change by a
 * player with a key goes through TakeTurn, which does one per player at a time. Each path ends in
 * Clerk::Answer, which turns exceptions into refusals. One mutex guards the free clerks, the lists
 * and the players' queues, and is not held while a clerk works.
 */
#include "world_server.h"

#include <boost/asio/post.hpp>
#include <nlohmann/json.hpp>

#include "engine/core/content.h"
#include "engine/core/log.h"
#include "platform/local/cloud_file.h"
#include "platform/local/server/cloud_server.h"
#include "platform/local/world_time.h"
#include "platform/network_date.h"
#include "platform/shared/database_world.h"

namespace {

// ReadList cuts this off the printed answer, so `number` must be printed first and without spaces.
constexpr std::string_view kNobodysNumber = "{\"number\":0";

// A call for the best of a list, as somebody without a name would ask it, and how the answer to this one
// begins. Empty when it asks for something else.
std::pair<std::string, std::string> ListOf(const std::string& text) {
    constexpr size_t kLongest = 1000;
    const Json call = text.size() <= kLongest ? JsonTree::TryParse(text) : Json();
    if (!call.is_object() || !call.contains("read") || !call.contains("number")) return {};
    const Json &read = call["read"], &number = call["number"];
    // A `last` that is missing or zero, a nested value, or a number that is negative or no integer
    // sends the call the ordinary way.
    if (!read.is_object() || !read.contains("last") || read["last"] == 0 || !number.is_number_unsigned() ||
        std::any_of(read.begin(), read.end(), std::mem_fn(&Json::is_structured)))
        return {};
    // Calls that differ only in number or secret get the same text here. One with number 7 is read
    // as number 0, and its own answer begins with {"number":7.
    return {JsonTree::Print({{"number", 0}, {"read", read}}), "{\"number\":" + JsonTree::Print(number)};
}

// No game's tree is so deep, and whoever follows one may not come back. None is so wide: the others would
// wait for seconds until all of it is written. Of such a call only its number is read on, for the answer.
Json Parse(const std::string& text, size_t& keys, std::string& fault) {
    constexpr int kDeepest = 30, kMostParts = 4000;
    // Starts, ends, keys and values all count as parts: {"number":7} has four. After a fault the
    // parser drops what lies at depth 2 or deeper but goes on, so a number at the top is found
    // even behind the excess.
    const auto check = [&, parts = 0](int depth, Json::parse_event_t part, Json&) mutable {
        keys += part == Json::parse_event_t::key;
        if (depth > kDeepest || ++parts > kMostParts) fault = "this is too much at once";
        return fault.empty() || depth < 2;
    };
    return Json::parse(text, check);
}

}  // namespace

struct WorldServer::Call {
    Call(const std::string& text, Hearer tell) : tell(std::move(tell)), length(text.size()) {
        const auto begun = std::chrono::steady_clock::now();
        try {
            asked = Parse(text, keys, fault);
            // Read before the secret, so that a secret of the wrong type is still refused under
            // the call's number. A missing number becomes 0; text that is no JSON leaves it null,
            // and the answer then carries none.
            number = asked.value("number", 0);
            const std::string secret = asked.value("secret", "");
            if (!secret.empty()) me = PlayerKey::Of(secret);
        } catch (const std::exception& e) {
            fault = e.what();  // no game has written this
        }
        reading = std::chrono::steady_clock::now() - begun;
    }
    // TakeTurn needs the key's id for its queue, so a change without a key goes straight to
    // Answer, as does a call with a fault.
    bool Changes() const { return me && fault.empty() && asked.contains("ask"); }
    // As tools/world.sql counts: a value has a row, with its path in four places.
    size_t Taken() const { return asked.contains("ask") ? length + 1000 * keys : 0; }

    const Hearer tell;
    // Part of what Taken counts: a change of 300 bytes with 4 keys makes 4300.
    const size_t length;
    std::chrono::steady_clock::duration reading;
    Json asked, number;
    SharedWorld::Key me;
    std::string fault;
    size_t keys = 0;
};

// Either `file` or `shared` is set, never both. Nothing in here is locked except by the rule that
// a clerk serves one call at a time.
struct WorldServer::Clerk {
    explicit Clerk(const std::string& home) : home(home) {
        if (Postgres::IsAddress(home))
            shared.emplace(home);
        else
            file.emplace(home);
    }

    Json Answer(const Call& call) {
        Json answer;
        if (!call.number.is_null()) answer["number"] = call.number;
        try {
            if (!call.fault.empty()) throw CloudTree::Refused(call.fault);
            answer["value"] = Do(call.asked, call.me);
            isLossTold = false;
        } catch (const CloudTree::Refused& no) {
            answer["refused"] = no.what();
            if (shared && !shared->IsReached()) {
                // Clerks on several threads may lose the database together; the exchange lets just
                // the first of them log it, until some call succeeds again.
                if (!isLossTold.exchange(true))
                    Log::Warning(std::string("The world's database cannot be reached: ") + no.what());
                shared.emplace(home);  // a game would rest for a while, but the next call is another player's
            }
        } catch (const Json::exception& fault) {
            answer["refused"] = fault.what();  // no game has written this
        } catch (const std::exception& fault) {
            Log::Exception(fault);
            answer["refused"] = "this cannot be answered";
        }
        return answer;
    }

  private:
    Json Do(const Json& call, const SharedWorld::Key& key) {
        const DateTime now = shared ? DateTime() : Now();
        // Of a call with several requests only one is done: clock before read, read before ask.
        // With none of them, at("ask") throws and the call is refused.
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
        constexpr double kLookEvery = 60;
        const double elapsed = DeviceClock::Elapsed();
        // Between looks the time is reckoned on from the last one: looked up at 100 seconds, a
        // call at 130.5 gets `found` plus 30500 milliseconds, and one at 160 looks again.
        if (elapsed >= nextLook) {
            const std::optional<DateTime> told = NetworkDate::Now();
            const DateTime date =
                told.value_or(DeviceClock::MachineTime()) + WorldTime::SkippedByPlays(*file);
            lookedAt = elapsed;
            found = WorldTime::TimeAtStart(*file, date, DeviceClock::SteadyNow(), told.has_value());
            // Set last, so that a look that throws is repeated by the next call.
            nextLook = elapsed + kLookEvery;
        }
        return found + std::chrono::milliseconds(std::llround((elapsed - lookedAt) * 1000));
    }

    static inline std::atomic<bool> isLossTold = false;  // once for each time without the database
    const std::string home;
    std::optional<CloudFile> file;  // or:
    std::optional<DatabaseWorld> shared;
    DateTime found;
    double lookedAt = 0, nextLook = 0;
};

// A file has one writer at a time; a database has many, and answers are under way for a while.
static int ClerksFor(const std::string& home) { return Postgres::IsAddress(home) ? 16 : 1; }

WorldServer::WorldServer(const std::string& home) : threads(ClerksFor(home)) {
    const std::string fault = Postgres::IsAddress(home) ? Postgres::Fault(home) : "";
    if (!fault.empty()) throw std::runtime_error(fault);
    if (!Content::Read("settings/local_services.json"))
        throw std::runtime_error("the game is no longer in " + Content::folder +
                                 ", build it anew with web/make");
    // As many clerks as threads: Post takes from `free` without asking whether one is left.
    for (int i = 0; i < ClerksFor(home); ++i) free.push_back(std::make_unique<Clerk>(home));
}

// Waits for all posted work, also what that work posts in turn, while the members it uses still
// exist.
WorldServer::~WorldServer() { threads.join(); }

void WorldServer::Post(std::function<void(Clerk&)> work) {
    boost::asio::post(threads, [this, work = std::move(work)] {
        std::unique_lock lock(mutex);
        std::unique_ptr<Clerk> clerk = std::move(free.back());
        free.pop_back();
        lock.unlock();
        // Must not throw, and that includes the hearer called in it: the clerk is put back only
        // after a normal return.
        work(*clerk);
        lock.lock();
        free.push_back(std::move(clerk));
    });
}

void WorldServer::Ask(std::string text, Hearer tell) {
    if (auto [list, beginning] = ListOf(text); !list.empty()) {
        const std::lock_guard lock(mutex);
        auto& hearers = lists[list];
        hearers.emplace_back(std::move(beginning), std::move(tell));
        // Posting under the lock cannot block on itself, as asio's post never runs the work inside
        // the call. The text is copied because the task outlives Ask.
        if (hearers.size() == 1) Post([this, list = list](Clerk& clerk) { ReadList(clerk, list); });
        return;
    }
    Post([this, text = std::move(text), tell = std::move(tell)](Clerk& clerk) {
        const auto call = std::make_shared<Call>(text, tell);
        call->Changes() ? TakeTurn(clerk, call) : Answer(clerk, *call);
    });
}

void WorldServer::Answer(Clerk& clerk, const Call& call) {
    const auto begun = std::chrono::steady_clock::now();
    const Json answer = clerk.Answer(call);
    const auto text = std::make_shared<std::string>(JsonTree::Print(answer));
    call.tell({"", text, std::chrono::steady_clock::now() - begun + call.reading,
               answer.contains("value") ? call.Taken() : 0});
}

void WorldServer::TakeTurn(Clerk& clerk, std::shared_ptr<Call> call) {
    constexpr size_t kMostDevices = 5;
    std::unique_lock lock(mutex);
    // An entry means that a change of this player is being done; its queue holds those that wait.
    // With one under way five more may wait, and the next is refused.
    const auto [player, isFirst] = changing.try_emplace(call->me->id);
    if (!isFirst && player->second.size() < kMostDevices) return player->second.push_back(std::move(call));
    lock.unlock();
    if (!isFirst) {
        call->fault = "this player asks for too much at once";
        return Answer(clerk, *call);
    }
    Answer(clerk, *call);
    // The iterator is still good: other players' entries do not move this one, and only the call
    // that made it removes it.
    lock.lock();
    const auto waiting = std::move(changing.extract(player).mapped());
    lock.unlock();
    // The first of these to get a clerk makes a new entry, and the others queue up behind it
    // again. Posting them lets other players' calls in between.
    for (const auto& next : waiting) Post([this, next](Clerk& other) { TakeTurn(other, next); });
}

void WorldServer::ReadList(Clerk& clerk, const std::string& call) {
    const auto begun = std::chrono::steady_clock::now();
    std::unique_lock lock(mutex);
    // Taken out before reading, so whoever asks from now on starts a new reading and is not told
    // something older than his question.
    const auto hearers = std::move(lists.extract(call).mapped());
    lock.unlock();
    // From {"number":0,"value":5} this leaves ,"value":5} which completes each hearer's own
    // beginning. A refusal is cut the same way. The call has no hearer, since Clerk::Answer does
    // not use it.
    const auto text = std::make_shared<std::string>(
        JsonTree::Print(clerk.Answer({call, {}})).substr(kNobodysNumber.size()));
    for (const auto& [beginning, tell] : hearers)
        tell({beginning, text, std::chrono::steady_clock::now() - begun});
}
