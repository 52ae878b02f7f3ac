/*
 * Stores a JSON tree in PostgreSQL as one row for each leaf, and reads parts of it back. Writes
 * inside a transaction gather in `waiting` and go out together through SendWrites; a read whose
 * path overlaps a waiting one sends them first, so it sees what was just written. Transaction and
 * RunTransaction share `depth`, which tells whether to begin a real transaction or a savepoint.
 */
#include "platform/shared/world_tables.h"

#include <fmt/format.h>

// A season's end among many players is a long transaction of short steps.
static constexpr std::chrono::seconds kKeepersPatience{60};

WorldTables::WorldTables(const std::string& address, const std::atomic<Postgres::Clock::time_point>& end)
    : connection(address, kKeepersPatience, end) {
    connection.Ask("SET search_path = world");
}

// Each row's path has to begin with `path`: that many characters are cut off, and AddLeaf places
// the value under what remains.
Json WorldTables::TreeOf(const Postgres::Rows& leaves, const std::string& path) {
    Json tree;
    for (int row = 0; row < leaves.Count(); ++row)
        AddLeaf(tree, leaves.Text(row, 0).substr(path.size()), leaves.Text(row, 1));
    return tree;
}

// The order is that of the parameters $1 to $4 of tree(). Without `equalTo` the last one is
// nullopt, which is not the same as an empty text.
std::vector<Postgres::Value> WorldTables::PartsOf(const CloudDatabase::Query& query) {
    return {StoredPath(query.path), query.orderBy, std::to_string(query.last),
            query.equalTo ? Postgres::Value(fmt::format("{}", *query.equalTo)) : std::nullopt};
}

// For the path P with one leaf P, tab, "gold" of value 5 this gives ["P",{"\tgold":5}]. A value
// without leaves gives ["P",{}].
std::string WorldTables::ChangeOf(const std::string& path, const Json& value) {
    std::string leaves;
    ForEachLeaf(path, value, [&](const std::string& place, const Json& leaf) {
        leaves += leaves.empty() ? "" : ",";
        leaves += JsonTree::Print(place.substr(path.size())) + ":" + JsonTree::Print(leaf);
    });
    return "[" + JsonTree::Print(path) + ",{" + leaves + "}]";
}

Json WorldTables::Read(const CloudDatabase::Query& query) {
    const std::string path = StoredPath(query.path);
    if (IsWaiting(path)) SendWrites();
    return TreeOf(connection.Ask("SELECT leaf, value FROM tree($1, $2, $3, $4)", PartsOf(query)), path);
}

// The highest number comes first, and equal numbers follow their entry's name, so that the order
// is the same each time.
std::vector<std::string> WorldTables::KeysByNumber(std::string_view list, std::string_view field,
                                                   double least) {
    if (IsWaiting(StoredPath(list))) SendWrites();
    const Postgres::Rows rows = connection.Ask(
        "SELECT entry FROM leaves WHERE list = $1 AND field = $2 AND number >= $3 ORDER BY number DESC, "
        "entry",
        {StoredPath(list), std::string(field), fmt::format("{}", least)});
    std::vector<std::string> keys;
    for (int row = 0; row < rows.Count(); ++row) keys.emplace_back(rows.Text(row, 0));
    return keys;
}

// The newline is the character right after the tab, so the range ends behind the last leaf below
// the path. For the path "ab", substr starts at character 4, behind the tab: "ab\tcd\tx" gives
// "cd". Empty when nothing follows.
std::string WorldTables::FirstKey(std::string_view given, std::string_view from) {
    const std::string path = StoredPath(given);
    if (IsWaiting(path)) SendWrites();
    const Postgres::Rows row = connection.Ask(
        "SELECT split_part(substr(path, length($1) + 2), E'\\t', 1) FROM leaves"
        " WHERE path >= $1 || E'\\t' || $2 AND path < $1 || E'\\n' ORDER BY path LIMIT 1",
        {path, std::string(from)});
    return row.Count() > 0 ? std::string(row.Text(0, 0)) : "";
}

void WorldTables::Write(std::string_view given, const Json& value) {
    constexpr size_t kMostAtOnce = 1000;
    const std::string path = StoredPath(given);
    const std::string change = ChangeOf(path, value);
    // Overlapping changes must not share a batch: the map sorts them by path and forgets which was
    // written first, so a parent written after its child would be put before it.
    if (IsWaiting(path)) SendWrites();
    waiting[path] = change;
    if (depth == 0 || waiting.size() == kMostAtOnce) SendWrites();
}

// Waiting writes go first, or they would bring back later what is deleted here. One call deletes
// 250000 leaves at most: the inner query finds the path of the next one as the bound, and with
// fewer leaves the end of the range serves. 600000 leaves take three calls.
void WorldTables::Forget(std::string_view path) {
    SendWrites();
    connection.Ask(
        "DELETE FROM leaves WHERE path >= $1 AND path < coalesce((SELECT path FROM leaves WHERE path >= $1"
        " AND path < $1 || E'\\n' ORDER BY path LIMIT 1 OFFSET 250000), $1 || E'\\n')",
        {StoredPath(path)});
}

bool WorldTables::IsWaiting(const std::string& path) const {
    const auto next = waiting.lower_bound(path);  // what lies below a path follows it at once
    if (next != waiting.end() && (next->first == path || next->first.starts_with(path + kBetween)))
        return true;
    // A waiting write to a parent also decides what lies below it.
    for (std::string_view above = path; PopLastKey(above), !above.empty();)
        if (waiting.contains(std::string(above))) return true;
    return false;
}

void WorldTables::SendWrites() {
    if (waiting.empty()) return;
    std::string changes;
    // The list is emptied before the call, so changes that fail are not sent a second time.
    for (const auto& [path, change] : std::exchange(waiting, {}))
        changes += (changes.empty() ? "" : ",") + change;
    connection.Ask("SELECT put($1)", {"[" + changes + "]"});
}

// Only the outermost transaction is tried again when it is overtaken, up to ten times, and then
// from the beginning. So `work` must bear being run more than once, and must not swallow
// Overtaken.
void WorldTables::Transaction(const std::function<void()>& work) {
    if (depth > 0) return RunTransaction("SAVEPOINT part", work, "RELEASE part", "ROLLBACK TO part");
    constexpr int kMostTries = 10;
    for (int tries = 1;; ++tries) try {
            return RunTransaction("BEGIN", work, "COMMIT", "ROLLBACK");
        } catch (const Postgres::Overtaken&) {
            if (tries == kMostTries) throw;
        }
}

void WorldTables::RunTransaction(const char* begin, const std::function<void()>& work, const char* end,
                                 const char* undo) {
    // Writes of the enclosing transaction have to reach the server before the savepoint; otherwise
    // undoing the inner part would lose them too.
    SendWrites();
    connection.Ask(begin);
    ++depth;
    try {
        work();
        SendWrites();
        connection.Ask(end);
        // Comes after the last step that can throw, so that `depth` goes down just once on either
        // way out.
        --depth;
    } catch (const std::exception& e) {
        --depth;
        // Only the failed part's own writes can be left here, since earlier ones were sent before
        // it began.
        waiting.clear();
        // After NoAnswer there is nobody to ask for the undoing.
        if (!dynamic_cast<const Postgres::NoAnswer*>(&e)) connection.Ask(undo);
        throw;
    }
}

// The update changes nothing but takes the row's lock, which PostgreSQL holds until the
// transaction ends. Outside of a transaction it is released at once.
void WorldTables::Lock(std::string_view subject) {
    connection.Ask(
        "INSERT INTO locks VALUES ($1) ON CONFLICT (subject) DO UPDATE SET subject = excluded.subject",
        {std::string(subject)});
}

DateTime WorldTables::TimeOf(std::string_view clock) {
    int64_t milliseconds = 0;
    ParseNumber(clock, milliseconds);
    return DateTime(std::chrono::milliseconds(milliseconds));
}
