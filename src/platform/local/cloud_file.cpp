/*
 * Keeps the tree as one SQLite row for each leaf, found by its stored path. Write clears a branch
 * and inserts its new leaves; reads take a range of paths, or first pick entries by the indexed
 * number and then read each one's branch. All but the set-up and the clean-up after a fault goes
 * through Statement, which keeps what it has prepared for the next use. Write takes several
 * statements and opens no transaction itself, so whoever needs it whole calls it within
 * Transaction.
 */
#include "platform/local/cloud_file.h"

#include <sqlite3.h>

#include <filesystem>
#include <set>
#include <thread>

namespace {

// SQLite maps a file of 32 KB into memory beside this one. Where the disk has no room for a part of it that
// is touched for the first time, the system ends the program.
bool HasRoom(const std::string& file) {
    // If the space cannot be found out, `available` is the largest number, and the file counts as
    // having room.
    std::error_code error;
    return std::filesystem::space(std::filesystem::absolute(file).parent_path(), error).available >= 64 << 10;
}

// Broken is a runtime_error too, so whoever treats it differently has to catch it first.
[[noreturn]] void ThrowFault(int result, const std::string& fault) {
    if (result == SQLITE_NOTADB || result == SQLITE_CORRUPT) throw CloudFile::Broken(fault);
    throw std::runtime_error(fault);
}

}  // namespace

// One use of a prepared statement: the constructor binds, Next steps, the destructor resets. Two
// uses of the same one must not overlap, since they would share its rows and values.
class CloudFile::Statement {
  public:
    template <class... Values>
    Statement(CloudFile& file, const char* sql, const Values&... values) : database(file.database) {
        // The key is the address of the text, not its content, so only literals, or texts that
        // live as long as this object, may be given.
        sqlite3_stmt*& kept = file.prepared[sql];
        if (!kept) Check(sqlite3_prepare_v2(database, sql, -1, &kept, nullptr));
        it = kept;
        [[maybe_unused]] int place = 0;
        (Bind(++place, values), ...);
    }
    ~Statement() { sqlite3_reset(it); }

    bool Next() { return Check(sqlite3_step(it)) == SQLITE_ROW; }
    int64_t Number(int column) const { return sqlite3_column_int64(it, column); }
    // The bytes belong to SQLite and last only until the next step or the reset; callers copy what
    // they keep.
    std::string_view Text(int column) const {
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(it, column));
        return {text, static_cast<size_t>(sqlite3_column_bytes(it, column))};
    }

  private:
    int Check(int result) const {
        if (result == SQLITE_OK || result == SQLITE_ROW || result == SQLITE_DONE) return result;
        ThrowFault(result, std::string("the cloud's file: ") + sqlite3_errmsg(database));
    }
    void Bind(int place, std::string_view text) {
        // An empty view may point to null, which SQLite would store as NULL, and `list`, `entry`
        // and `field` of a leaf that is no number are such views. SQLite has to copy the text,
        // because arguments such as path + kBehind are gone before the first step.
        sqlite3_bind_text(it, place, text.empty() ? "" : text.data(), static_cast<int>(text.size()),
                          SQLITE_TRANSIENT);
    }
    // NULL keeps a leaf out of the index and out of every comparison of numbers.
    void Bind(int place, std::optional<double> number) {
        number ? sqlite3_bind_double(it, place, *number) : sqlite3_bind_null(it, place);
    }

    sqlite3* database;
    sqlite3_stmt* it = nullptr;
};

CloudFile::CloudFile(const std::string& file, std::chrono::milliseconds patience) {
    if (!file.empty() && !HasRoom(file)) throw std::runtime_error(file + ": the disk is full");
    std::error_code error;
    const bool isNew = !std::filesystem::exists(file, error);
    sqlite3_open(file.empty() ? ":memory:" : file.c_str(), &database);
    if (isNew)
        sqlite3_exec(database, "PRAGMA synchronous=OFF", nullptr, nullptr, nullptr);  // it holds nothing yet
    sqlite3_busy_timeout(database, static_cast<int>(patience.count()));
    // A number also names the list whose entry it belongs to, the entry, and itself: one index then serves
    // every ordered query.
    constexpr const char* kSetUp =
        "PRAGMA journal_mode=WAL;"
        "CREATE TABLE IF NOT EXISTS leaves (path TEXT PRIMARY KEY, value TEXT NOT NULL,"
        "  list TEXT, entry TEXT, field TEXT, number REAL) WITHOUT ROWID;"
        "CREATE INDEX IF NOT EXISTS ordered ON leaves (list, field, number, entry) WHERE number IS NOT NULL;"
        "PRAGMA user_version=1;"  // a first write touches all of the mapped file while there is room
        "PRAGMA synchronous=NORMAL;";
    auto setUp = [this] {
        // The first row of this ends it: another program's database is left as it is.
        const int looked = sqlite3_exec(
            database, "SELECT 1 FROM sqlite_master WHERE tbl_name != 'leaves' AND name NOT LIKE 'sqlite%'",
            [](void*, int, char**, char**) { return 1; }, nullptr, nullptr);
        return looked == SQLITE_OK ? sqlite3_exec(database, kSetUp, nullptr, nullptr, nullptr) : looked;
    };
    int result = setUp();
    // Two games that make the file at the same moment do not wait for each other by themselves.
    for (int tries = 0; result == SQLITE_BUSY && tries < 200; ++tries) {
        // At most 200 times, so about two seconds of sleep besides what the tries themselves take.
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
        result = setUp();
    }
    if (result == SQLITE_OK) return;
    // The message belongs to the connection, so it is copied before that closes. The destructor
    // does not run when a constructor throws, hence the closing here.
    const std::string fault =
        file + ": " +
        (result == SQLITE_ABORT ? "it is a database of something else" : sqlite3_errmsg(database));
    sqlite3_close(database);
    ThrowFault(result, fault);
}

CloudFile::~CloudFile() {
    // sqlite3_close refuses while a statement is not finalized.
    for (const auto& entry : prepared) sqlite3_finalize(entry.second);
    sqlite3_close(database);
}

void CloudFile::Run(const char* sql) { Statement(*this, sql).Next(); }

Json CloudFile::Read(const CloudDatabase::Query& query) {
    const std::string path = StoredPath(query.path);
    if (query.orderBy.empty() && query.last <= 0) return ReadTree(path);
    // Several questions, all to the same state of the file.
    Run("SAVEPOINT reading");
    // A savepoint also works inside a Transaction, where a second BEGIN would fail.
    try {
        Json found = ReadOrdered(path, query);
        Run("RELEASE reading");
        return found;
    } catch (...) {
        // Not checked, so that the first fault is the one that gets out.
        sqlite3_exec(database, "RELEASE reading", nullptr, nullptr, nullptr);
        throw;
    }
}

// The range holds the path itself and all that continues it with a tab, since a newline comes
// right after a tab. For "users" that takes in the rows of "users/abc" but not "users2".
Json CloudFile::ReadTree(const std::string& path) {
    Json tree;
    Statement rows(*this, "SELECT path, value FROM leaves WHERE path >= ? AND path < ? ORDER BY path", path,
                   path + kBehind);
    while (rows.Next()) {
        const std::string_view leaf = rows.Text(0), value = rows.Text(1);
        // Compared before the subtraction, or the unsigned rest would wrap round. It runs on
        // through all reads under one ReadLimit, so the entries of an ordered query count
        // together.
        if (leaf.size() + value.size() > unread) throw Refused("that is too much at once");
        unread -= leaf.size() + value.size();
        AddLeaf(tree, leaf.substr(path.size()), value);
    }
    return tree;
}

// Collects keys from the highest down and then builds the list from the lowest up: of the ranks 5,
// 9 and 7, `last` = 2 takes 9, then 7, and the list holds 7 before 9.
Json CloudFile::ReadOrdered(const std::string& path, const CloudDatabase::Query& query) {
    const size_t most = query.last > 0 ? static_cast<size_t>(query.last) : SIZE_MAX;
    std::vector<std::string> keys;  // the highest first
    {
        // Without equalTo the bounds are the two infinities, which let every number through; with
        // it both are the same.
        Statement rows(*this,
                       "SELECT entry FROM leaves WHERE list = ? AND field = ? AND number BETWEEN ? AND ?"
                       " ORDER BY number DESC, entry DESC",
                       path, query.orderBy, query.equalTo.value_or(-HUGE_VAL),
                       query.equalTo.value_or(HUGE_VAL));
        while (keys.size() < most && rows.Next()) keys.emplace_back(rows.Text(0));
    }
    // Entries without that number are the lowest.
    if (keys.size() < most && !query.equalTo) {
        // Entries found by number turn up again among all rows, and this set keeps them from being
        // taken twice. Several leaves of one entry lie together, so comparing with the last key is
        // enough for the rest.
        const std::set<std::string, std::less<>> ordered(keys.begin(), keys.end());
        Statement rows(*this, "SELECT path FROM leaves WHERE path > ? AND path < ? ORDER BY path DESC", path,
                       path + kBehind);
        while (keys.size() < most && rows.Next()) {
            // The path itself is outside the range, so a tab follows it here and the substr cannot
            // go past the end.
            const std::string_view rest = rows.Text(0).substr(path.size() + 1);
            const std::string_view key = rest.substr(0, rest.find(kBetween));
            if (!ordered.contains(key) && (keys.empty() || keys.back() != key)) keys.emplace_back(key);
        }
    }
    Json list;
    for (auto key = keys.rbegin(); key != keys.rend(); ++key)
        LastMember(list, *key) = ReadTree(path + kBetween + *key);
    return list;
}

std::vector<std::string> CloudFile::KeysByNumber(std::string_view list, std::string_view field,
                                                 double least) {
    std::vector<std::string> keys;
    Statement rows(*this,
                   "SELECT entry FROM leaves WHERE list = ? AND field = ? AND number >= ?"
                   " ORDER BY number DESC, entry",
                   StoredPath(list), field, least);
    while (rows.Next()) keys.emplace_back(rows.Text(0));
    return keys;
}

std::string CloudFile::FirstKey(std::string_view given, std::string_view from) {
    const std::string path = StoredPath(given);
    // Starts at `from` or the next key behind it: with the keys a, b and d, "c" gives d. An empty
    // `from` gives the first key.
    Statement row(*this, "SELECT path FROM leaves WHERE path >= ? AND path < ? ORDER BY path LIMIT 1",
                  path + kBetween + std::string(from), path + kBehind);
    if (!row.Next()) return "";
    const std::string_view key = row.Text(0).substr(path.size() + 1);
    return std::string(key.substr(0, key.find(kBetween)));
}

void CloudFile::Write(std::string_view given, const Json& value) {
    const std::string path = StoredPath(given);
    Statement(*this, "DELETE FROM leaves WHERE path >= ? AND path < ?", path, path + kBehind).Next();
    // Removing ends here, so a leaf further up stays as it is.
    if (value.is_null()) return;
    // A leaf above it becomes a branch.
    for (std::string_view above = path; PopLastKey(above), !above.empty();)
        Statement(*this, "DELETE FROM leaves WHERE path = ?", above).Next();
    ForEachLeaf(path, value, std::bind_front(&CloudFile::Insert, this));
}

// A number at "scores/abc/rank" gets the field "rank", the entry "abc" and the list "scores", by
// which the ordered queries find it.
void CloudFile::Insert(const std::string& path, const Json& leaf) {
    std::string_view list, entry, field;
    std::optional<double> number;
    if (leaf.is_number()) {
        // Only the order goes by this double, in which whole numbers beyond 2^53 can become equal;
        // reads take the printed value.
        number = leaf.get<double>();
        list = path;
        field = PopLastKey(list);
        entry = PopLastKey(list);
    }
    Statement(*this, "INSERT INTO leaves VALUES (?, ?, ?, ?, ?, ?)", path, JsonTree::Print(leaf), list, entry,
              field, number)
        .Next();
}

void CloudFile::Transaction(const std::function<void()>& work) {
    // Takes the right to write at once, so no other game can write between what `work` reads and
    // what it writes. It cannot be nested.
    Run("BEGIN IMMEDIATE");
    try {
        work();
        Run("COMMIT");
    } catch (...) {
        // SQLite may have rolled back by itself already; this then fails without hiding the first
        // fault.
        sqlite3_exec(database, "ROLLBACK", nullptr, nullptr, nullptr);
        throw;
    }
}

bool CloudFile::NoticeOtherWriter() {
    // This number changes when another connection commits, not by this one's own writes.
    Statement row(*this, "PRAGMA data_version");
    row.Next();
    const int64_t now = row.Number(0);
    return std::exchange(version, now) != now;
}
