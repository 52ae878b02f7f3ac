/*
 * Sends questions to a PostgreSQL server through libpq and waits for the answers in short steps,
 * so that the patience or `end` can cut a wait short. The constructor only begins to connect; Ask
 * first drives FinishConnecting to its end, then sends, collects the results and turns a failure
 * into an exception that tells the caller what may be tried. A lost line is not mended:
 * DropConnection lets go of it, and from then on each question throws NoAnswer. Libpq is loaded at
 * run time, and its functions are reached through PQ.
 */
#include "platform/shared/postgres.h"

#include <dlfcn.h>
#include <fmt/format.h>
#include <poll.h>
#include <postgresql/libpq-fe.h>

#include <algorithm>
#include <map>

#include "engine/core/strings.h"

namespace {

// The client library comes with the first world that needs it: with the twenty others that it brings along it
// would take 4 MB of every player's memory.
void* Find(const char* function) {
    // The library is never closed again, so the pointers that PQ keeps stay good.
    void* const library = dlopen("libpq.so.5", RTLD_NOW);
    void* const found = library ? dlsym(library, function) : nullptr;
    if (!found)
        throw std::runtime_error(std::string("a shared world needs the library libpq5: ") + dlerror());
    return found;
}
// Looks a function up once for each place that uses it. When Find throws, the static stays unset,
// and the next call tries again.
#define PQ(name)                                                                              \
    ([] {                                                                                     \
        static const auto function = reinterpret_cast<decltype(&PQ##name)>(Find("PQ" #name)); \
        return function;                                                                      \
    }())

// What the address says itself; none when it cannot be read. The library's own reason would repeat it, and
// with it perhaps a password.
std::optional<std::map<std::string, std::string>> PartsOf(const std::string& address) {
    const std::shared_ptr<PQconninfoOption> read(PQ(conninfoParse)(address.c_str(), nullptr),
                                                 PQ(conninfoFree));
    if (!read) return std::nullopt;
    std::map<std::string, std::string> parts;
    // The list ends with an entry without a keyword. An option that the address leaves out has no
    // value here, so Fault finds a password only if the address itself holds one.
    for (const PQconninfoOption* part = read.get(); part->keyword; ++part)
        if (part->val) parts[part->keyword] = part->val;
    return parts;
}

// The same, with what the environment adds.
std::map<std::string, std::string> AllPartsOf(const std::string& address) {
    std::map<std::string, std::string> parts =
        PartsOf(address).value_or(std::map<std::string, std::string>());
    const std::shared_ptr<PQconninfoOption> usual(PQ(conndefaults)(), PQ(conninfoFree));
    // emplace leaves an entry that is there already, so the address wins over the environment.
    for (const PQconninfoOption* part = usual.get(); part && part->keyword; ++part)
        if (part->val) parts.emplace(part->keyword, part->val);
    return parts;
}

bool IsThisMachine(std::string_view host) {
    const bool isNumber = host.find_first_not_of("0123456789.") == host.npos;
    return host.empty() || host[0] == '/' || host[0] == '@' || host == "localhost" || host == "::1" ||
           (isNumber && host.starts_with("127."));
}

}  // namespace

bool Postgres::IsAddress(std::string_view text) {
    return text.starts_with("postgresql://") || text.starts_with("postgres://");
}

// Parsing needs libpq too; when that is missing, the complaint of Find becomes the answer here
// instead of an exception.
std::string Postgres::Fault(const std::string& address) try {
    const auto parts = PartsOf(address);
    if (!parts)
        return "the address of the world cannot be read; it looks like postgresql://friends@HOST/NAME";
    if (parts->contains("password"))
        return "the password belongs into PGPASSWORD or ~/.pgpass, not into the address, which others can "
               "see";
    return "";
} catch (const std::runtime_error& e) {
    return e.what();
}

std::string Postgres::Name(const std::string& address) {
    auto parts = AllPartsOf(address);
    return (parts["host"].empty() ? "localhost" : parts["host"]) + ":" + parts["port"] + "/" +
           parts["dbname"];
}

std::string Postgres::Security(const std::string& address) {
    auto parts = AllPartsOf(address);
    // Where both are given, libpq connects to hostaddr, so that one decides.
    const std::string hosts = parts["hostaddr"].empty() ? parts["host"] : parts["hostaddr"];
    const std::vector<std::string_view> all = Split(hosts, ',');
    // A service's file may name any host.
    const bool isHere = parts["service"].empty() && std::all_of(all.begin(), all.end(), IsThisMachine);
    const std::string& chosen = parts["sslmode"];
    // One distant host is enough: localhost,db.example.org gets "require" even if the player chose
    // "disable". The verify modes stay, because they are stricter than "require".
    return isHere || chosen.starts_with("verify-") ? chosen : "require";
}

// After the start libpq wants the socket to be ready for writing before its first step, hence
// POLLOUT. `end` is kept as a reference and has to outlive the connection.
Postgres::Postgres(const std::string& address, std::chrono::milliseconds patience,
                   const std::atomic<Clock::time_point>& end)
    : awaited(POLLOUT), patience(patience), end(end) {
    auto parts = PartsOf(address).value_or(std::map<std::string, std::string>());
    parts["sslmode"] = Security(address);
    parts["client_encoding"] = "UTF8";
    parts["application_name"] = "game";
    // The server ends what nobody would hear any more, a little earlier: so the line stays.
    parts["options"] += fmt::format(" -c statement_timeout={}", patience.count() * 5 / 6);
    // Both lists point into the strings of `parts`, which must not change before the call below.
    std::vector<const char*> keys, values;
    for (const auto& [key, value] : parts) {
        keys.push_back(key.c_str());
        values.push_back(value.c_str());
    }
    keys.push_back(nullptr);
    values.push_back(nullptr);
    connection.reset(PQ(connectStartParams)(keys.data(), values.data(), 0), PQ(finish));
    // Null means that memory ran out. A server that cannot be reached shows only as CONNECTION_BAD
    // in FinishConnecting.
    if (!connection) throw std::bad_alloc();
    const auto ignore = [](void*, const char*) {};
    PQ(setNoticeProcessor)(connection.get(), ignore, nullptr);
}

// False means that the time is up but the connection may still come. NoAnswer means that it
// failed, or that the patience, counted from `begun`, has run out.
bool Postgres::FinishConnecting(std::chrono::milliseconds time) {
    if (!connection) throw NoAnswer("there is no connection");
    const Clock::time_point last = Clock::now() + time;
    while (awaited) {
        if (PQ(status)(connection.get()) == CONNECTION_BAD)
            DropConnection(PQ(errorMessage)(connection.get()));
        // Asked anew in each round, because libpq may go over to another socket while it connects.
        pollfd line{PQ(socket)(connection.get()), awaited, 0};
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(last - Clock::now());
        if (poll(&line, 1, static_cast<int>(std::max(left, decltype(left)::zero()).count())) <= 0) {
            DropConnectionIfLate(begun);
            return false;
        }
        const PostgresPollingStatusType next = PQ(connectPoll)(connection.get());
        // A failed step gives POLLOUT as well; the next round then finds CONNECTION_BAD and
        // throws.
        awaited = next == PGRES_POLLING_OK ? 0 : next == PGRES_POLLING_READING ? POLLIN : POLLOUT;
        // From here on sending does not block either, which is why Ask has to flush.
        if (!awaited) PQ(setnonblocking)(connection.get(), 1);
    }
    return true;
}

// `reason` has to be a string of its own: libpq's message goes with the connection.
void Postgres::DropConnection(const std::string& reason) {
    connection.reset();
    throw NoAnswer(std::string(Trim(reason)));
}

// Wakes every 50 ms, because another thread may bring `end` forward during the wait.
void Postgres::WaitForSocket(short events, Clock::time_point asked) {
    pollfd line{PQ(socket)(connection.get()), events, 0};
    while (poll(&line, 1, 50) <= 0) DropConnectionIfLate(asked);
}

void Postgres::DropConnectionIfLate(Clock::time_point asked) {
    if (Clock::now() > std::min(asked + patience, end.load())) DropConnection("the server does not answer");
}

Postgres::Rows Postgres::Ask(const char* sql, const std::vector<Value>& values) {
    while (!FinishConnecting(std::chrono::milliseconds(50))) continue;
    std::vector<const char*> texts;
    // A value of none goes to the server as NULL. The pointers lead into `values`.
    for (const Value& value : values) texts.push_back(value ? value->c_str() : nullptr);
    const Clock::time_point asked = Clock::now();
    PGconn* const line = connection.get();
    if (!PQ(sendQueryParams)(line, sql, static_cast<int>(texts.size()), nullptr, texts.data(), nullptr,
                             nullptr, 0))
        DropConnection(PQ(errorMessage)(line));
    // Flush gives 1 while something is left to send. Input is taken in meanwhile, or both sides
    // could wait for each other, the server being unable to get rid of its own output.
    for (int left; (left = PQ(flush)(line)) != 0;) {
        if (left < 0) DropConnection(PQ(errorMessage)(line));
        WaitForSocket(POLLIN | POLLOUT, asked);
        if (!PQ(consumeInput)(line)) DropConnection(PQ(errorMessage)(line));
    }
    std::optional<Rows> rows, failure;
    // Results are fetched until there is none left, even after a failure, because the line takes
    // no new question before that.
    while (true) {
        while (PQ(isBusy)(line)) {
            WaitForSocket(POLLIN, asked);
            if (!PQ(consumeInput)(line)) DropConnection(PQ(errorMessage)(line));
        }
        PGresult* const result = PQ(getResult)(line);
        if (!result) break;
        const ExecStatusType status = PQ(resultStatus)(result);
        (status == PGRES_TUPLES_OK || status == PGRES_COMMAND_OK ? rows : failure) = Rows(result);
    }
    if (failure) failure->Throw();
    return rows.value();
}

void Postgres::Rows::Throw() const {
    auto field = [this](int which) {
        const char* const text = PQ(resultErrorField)(result.get(), which);
        return std::string(text ? text : "");
    };
    const std::string code = field(PG_DIAG_SQLSTATE), reason = field(PG_DIAG_MESSAGE_PRIMARY);
    // Without a code it is the line that failed; the others are its last words.
    if (code.empty() || code.starts_with("57P") || code.starts_with("08"))
        throw NoAnswer(code.empty() ? PQ(resultErrorMessage)(result.get()) : reason);
    // The first is a serialization failure, the second a deadlock that the server broke up.
    if (code == "40001" || code == "40P01") throw Overtaken(reason);
    if (code == "55P03") throw Held(reason);
    // 57014 is a cancelled statement, as statement_timeout brings it about. It does not begin with
    // 57P, so it is not taken for a lost line above.
    if (code == "42501" || code == "22023" || code == "57014") throw Denied(reason);
    throw std::runtime_error("the world's database: " + reason);
}

void Postgres::Listen(const std::string& channel) {
    try {
        // The quotes keep capital letters in the name, which PostgreSQL would otherwise make
        // small.
        Ask(("LISTEN \"" + channel + "\"").c_str());
    } catch (const NoAnswer&) {
        throw;
    } catch (const std::runtime_error&) {
        // This server has no notifications: then whoever waits waits to the end.
    }
}

// News may have come in already with the answer to an earlier question. Then the socket can stay
// silent, so libpq is asked before poll. The caller is not told whether there was news or the time
// ran out, and has to look for himself.
void Postgres::WaitForNews(std::chrono::milliseconds time) {
    pollfd line{PQ(socket)(connection.get()), POLLIN, 0};
    PGnotify* news = PQ(notifies)(connection.get());
    if (!news && poll(&line, 1, static_cast<int>(time.count())) > 0 && !PQ(consumeInput)(connection.get()))
        DropConnection(PQ(errorMessage)(connection.get()));
    // Takes all that has come, so that old news does not end the next wait at once.
    for (; news || (news = PQ(notifies)(connection.get())); news = nullptr) PQ(freemem)(news);
}

// Copies share one result, which is cleared with the last of them.
Postgres::Rows::Rows(pg_result* result) : result(result, PQ(clear)) {}
int Postgres::Rows::Count() const { return PQ(ntuples)(result.get()); }
bool Postgres::Rows::IsNull(int row, int column) const { return PQ(getisnull)(result.get(), row, column); }
// The view is good while a copy of these rows lives. NULL gives an empty text too; IsNull tells
// the two apart.
std::string_view Postgres::Rows::Text(int row, int column) const {
    return {PQ(getvalue)(result.get(), row, column),
            static_cast<size_t>(PQ(getlength)(result.get(), row, column))};
}
