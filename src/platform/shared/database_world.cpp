/*
 * Serves a shared world by calling SQL functions over one Postgres connection. Reads, writes and
 * questions go through Call(), which puts the player's login in front, and RunConnected(), which
 * connects first and turns the connection's faults into CloudTree::Refused. What a player may not
 * simply write himself is left with the database as a request, and its answer is polled for. The
 * connection, isReached and nextTry belong together: a lost connection clears the first two and
 * puts off the third.
 */
#include "platform/shared/database_world.h"

#include <thread>

#include "platform/local/server/cloud_server.h"
#include "platform/shared/world_tables.h"

using namespace std::chrono_literals;

// A read that takes longer has failed for the game too.
static constexpr auto kPlayersPatience = 6s;

// The game has to wait only for the first connection. Who has lost it lives without, until there is another.
void DatabaseWorld::Connect() {
    const Time now = Postgres::Clock::now();
    // At most one new connection is begun in a second; in between, calls are refused at once.
    if (!connection && now >= nextTry) {
        nextTry = now + 1s;
        connection = std::make_unique<Postgres>(address, kPlayersPatience, end);
    }
    // While the connection is still being made, each call gives it 5 ms more and is refused if
    // that does not suffice. Once reached, this is skipped until NoAnswer clears the flag.
    if (!isReached && (!connection || !connection->FinishConnecting(5ms)))
        throw CloudTree::Refused("there is no connection");
    isReached = true;
}

template <class Work>
auto DatabaseWorld::RunConnected(Work work) {
    const Time asked = Postgres::Clock::now();
    try {
        Connect();
        return work();
    } catch (const Postgres::NoAnswer& e) {
        // Without a connection, Connect() makes a new one when nextTry has passed. If the failed
        // call took 6 s, that is 6 s from now. The faults caught below keep the connection.
        connection.reset();
        isReached = false;
        // A server that keeps the game waiting is left alone for as long.
        nextTry = std::max(nextTry, Postgres::Clock::now() + (Postgres::Clock::now() - asked));
        throw CloudTree::Refused(e.what());
    } catch (const Postgres::Denied& e) {
        throw CloudTree::Refused(e.what());
    } catch (const Postgres::Overtaken& e) {
        throw CloudTree::Refused(e.what());  // the game tries again what it needs
    } catch (const Postgres::Held& e) {
        throw CloudTree::Refused(e.what());
    }
}

Postgres::Rows DatabaseWorld::Call(const char* sql, const Key& me, std::vector<Postgres::Value> values) {
    const Postgres::Value nobody;
    // The id and the secret are always $1 and $2, so the caller's own values begin at $3. Without
    // a login both places are still filled, or the numbers would shift.
    values.insert(values.begin(), {me ? me->id : nobody, me ? me->secret : nobody});
    return RunConnected([&] { return connection->Ask(sql, values); });
}

Json DatabaseWorld::Read(const CloudDatabase::Query& query, const Key& me) {
    // Checked before anything is sent, so a bad path costs no call.
    if (!CloudDatabase::IsPath(query.path)) throw CloudTree::Refused("\"" + query.path + "\" is no path");
    return WorldTables::TreeOf(
        Call("SELECT leaf, value FROM world.read($1, $2, $3, $4, $5, $6)", me, WorldTables::PartsOf(query)),
        CloudTree::StoredPath(query.path));
}

void DatabaseWorld::Write(const Json& changes, const Key& me) {
    // The changes are joined to one JSON array for a single call: two of them become "[a,b]", and
    // none gives "[]".
    std::string list;
    for (const auto& [given, value] : changes.get_ref<const Json::object_t&>()) {
        const std::string path = CloudTree::StoredPath(given);
        list += list.empty() ? "" : ",";
        list += WorldTables::ChangeOf(path, value);
    }
    Call("SELECT world.write($1, $2, $3)", me, {"[" + list + "]"});
}

Json DatabaseWorld::Ask(const Json& request, const Key& me) {
    const CloudServer::Caller caller = me ? CloudServer::Caller({me->id, ""}) : std::nullopt;
    const bool isOwn = request.contains("update") && CloudServer::IsOwnRecord(request["update"], caller);
    // A change to the player's own record is written directly and answers with a null Json;
    // everything else waits for the keeper.
    return isOwn ? (Write(request["update"], me), Json()) : AskWorldKeeper(request, me);
}

Json DatabaseWorld::AskWorldKeeper(const Json& request, const Key& me) {
    const Postgres::Rows call = Call("SELECT world.ask($1, $2, $3)", me, {JsonTree::Print(request)});
    // Null in place of a number means that no keeper is there, so there is nothing to wait for.
    if (call.IsNull(0, 0)) throw CloudTree::Refused("nobody keeps this world at present");
    const std::string number(call.Text(0, 0));
    const Time last = Postgres::Clock::now() + kPlayersPatience;
    // The pauses double from 5 ms to 10, 20, 40, 80 and 160 and then stay at 200, so a quick
    // answer is heard soon and a slow one costs few calls. The wait ends after 6 s, or earlier at
    // `end`.
    for (auto pause = 5ms; Postgres::Clock::now() < std::min(last, end.load());
         pause = std::min(pause * 2, 200ms)) {
        std::this_thread::sleep_for(pause);
        const Postgres::Rows rows = Call("SELECT world.answer($1, $2, $3)", me, {number});
        // Not answered yet, so it is asked again after the next pause.
        if (rows.IsNull(0, 0)) continue;
        const Json answer = JsonTree::Parse(rows.Text(0, 0));
        if (answer.contains("refused")) throw CloudTree::Refused(answer["refused"].get<std::string>());
        return answer.at("result");
    }
    throw CloudTree::Refused("the world's keeper does not answer");
}

DateTime DatabaseWorld::Now() {
    // Goes past Call(), since this function takes no login.
    return RunConnected(
        [&] { return WorldTables::TimeOf(connection->Ask("SELECT world.clock()").Text(0, 0)); });
}

bool DatabaseWorld::SkipTime(std::chrono::milliseconds time) {
    try {
        RunConnected(
            [&] { return connection->Ask("SELECT world.pass($1)", {std::to_string(time.count())}); });
    } catch (const CloudTree::Refused&) {
        return false;  // all players live by that clock
    }
    // A season may have ended in that time. Its keeper answers when he is done with that.
    AskWorldKeeper({{"update", Json::object()}}, {});
    // Reached only once the keeper has answered; if he refuses or stays silent, the exception goes
    // on to the caller, as that call stands outside the try.
    return true;
}

bool DatabaseWorld::TakeTurnToCheckChanges() {
    const Time now = Postgres::Clock::now();
    // True at most once a second, and a true answer uses up the turn, so ask only when the check
    // will follow.
    if (now < nextCheck) return false;
    nextCheck = now + 1s;
    return true;
}
