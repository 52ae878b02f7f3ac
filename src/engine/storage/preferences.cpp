#include "engine/storage/preferences.h"

#include <sqlite3.h>
#include <utility>

#include <filesystem>

#include "engine/core/app.h"
#include "engine/core/log.h"

namespace {

// A statement that ends with its scope.
struct Statement {
    sqlite3_stmt* it = nullptr;
    Statement(sqlite3* database, const char* sql) { sqlite3_prepare_v2(database, sql, -1, &it, nullptr); }
    ~Statement() { sqlite3_finalize(it); }
};

void Bind(sqlite3_stmt* statement, int place, std::string_view text) {
    sqlite3_bind_text(statement, place, text.data(), static_cast<int>(text.size()), SQLITE_STATIC);
}

std::unique_ptr<Preferences>& Shared() {
    static std::unique_ptr<Preferences> shared;
    return shared;
}

}  // namespace

Preferences& Preferences::Instance() {
    if (!Shared()) Shared() = std::make_unique<Preferences>(App::dataFolder);
    return *Shared();
}
void Preferences::Close() { Shared().reset(); }

Preferences::Preferences(const std::string& folder) {
    if (folder.empty()) return;
    file = (std::filesystem::path(folder) / "player.db").string();
    std::string fault = Open();
    const bool isBroken =
        openResult == SQLITE_NOTADB || openResult == SQLITE_CORRUPT || openResult == SQLITE_ERROR;
    if (!fault.empty() && isBroken && KeepAside()) fault = Open();
    if (!fault.empty()) {
        Log::Error(file + ": " + fault + "; nothing of this run will be saved");
        sqlite3_close(database);
        database = nullptr;
        values.clear();
        return;
    }
    writer = std::thread(&Preferences::RunWriter, this);
}

Preferences::~Preferences() {
    if (!database) return;
    WriteNow();
    {
        std::lock_guard lock(mutex);
        isEnding = true;
    }
    asked.notify_one();
    writer.join();
    sqlite3_close(database);
}

std::string Preferences::Open() {
    values.clear();
    openResult = sqlite3_open(file.c_str(), &database);
    sqlite3_busy_timeout(database, 300);  // the game that was just closed may still be writing
    // Two games in one folder would mix their records, so the first keeps the file to itself. Whatever is
    // reported as written also survives an empty battery.
    constexpr const char* kSetUp =
        "PRAGMA locking_mode=EXCLUSIVE; PRAGMA journal_mode=WAL; PRAGMA synchronous=FULL;"
        "CREATE TABLE IF NOT EXISTS preferences (key TEXT PRIMARY KEY, value) WITHOUT ROWID;";
    if (openResult == SQLITE_OK) openResult = sqlite3_exec(database, kSetUp, nullptr, nullptr, nullptr);
    if (openResult == SQLITE_OK) {
        Statement rows(database, "SELECT key, value FROM preferences");
        while ((openResult = sqlite3_step(rows.it)) == SQLITE_ROW) {
            auto text = [&](int column) {
                const void* bytes = sqlite3_column_blob(rows.it, column);
                const auto size = static_cast<size_t>(sqlite3_column_bytes(rows.it, column));
                return size ? std::string(static_cast<const char*>(bytes), size) : std::string();
            };
            Value value;
            switch (sqlite3_column_type(rows.it, 1)) {
                case SQLITE_INTEGER:
                    value = sqlite3_column_int(rows.it, 1);
                    break;
                case SQLITE_FLOAT:
                    value = static_cast<float>(sqlite3_column_double(rows.it, 1));
                    break;
                default:
                    value = text(1);
            }
            values.insert_or_assign(text(0), std::move(value));
        }
        if (openResult == SQLITE_MISUSE) openResult = SQLITE_ERROR;  // a table of another kind
    }
    return openResult == SQLITE_DONE ? "" : sqlite3_errmsg(database);
}

// Moves the database out of the way, with the journal that belongs to it.
bool Preferences::KeepAside() {
    const std::string fault = sqlite3_errmsg(database);
    sqlite3_close(database);
    database = nullptr;
    std::string aside;
    for (int i = 1; aside.empty() || std::filesystem::exists(aside); ++i)
        aside = file + ".broken" + std::to_string(i);
    std::error_code error;
    std::filesystem::rename(file, aside, error);
    if (error) return false;
    std::filesystem::rename(file + "-wal", aside + "-wal", error);  // there may be none
    Log::Error(file + " cannot be read (" + fault + "): it is kept as " + aside +
               ", and the game starts anew");
    return true;
}

void Preferences::Set(std::string_view key, Value value) {
    auto it = values.find(key);
    if (it != values.end() && it->second == value) return;
    changed.values.insert_or_assign(std::string(key), value);
    if (it != values.end())
        it->second = std::move(value);
    else
        values.emplace(key, std::move(value));
}
void Preferences::Delete(std::string_view key) {
    auto it = values.find(key);
    if (it == values.end()) return;
    changed.values.insert_or_assign(it->first, std::nullopt);
    values.erase(it);
}
void Preferences::DeleteAll() {
    values.clear();
    changed = {.isCleared = true};
}

void Preferences::Changes::Add(Changes later) {
    if (later.isCleared) return void(*this = std::move(later));
    for (auto& [key, value] : later.values) values.insert_or_assign(key, std::move(value));
}

void Preferences::Write() {
    if (!database) return changed = {}, void();
    std::string now;
    {
        std::lock_guard lock(mutex);
        now = problem;
        if (!changed.IsEmpty()) {
            queued.Add(std::exchange(changed, {}));
            isAsked = true;
        }
    }
    asked.notify_one();
    TellProblem(now);
}

bool Preferences::WriteNow() {
    Write();
    if (!database) return file.empty();
    std::string now;
    {
        std::unique_lock lock(mutex);
        if (!queued.IsEmpty()) isAsked = true;  // also what failed before
        asked.notify_one();
        done.wait(lock, [this] { return !isAsked && !isWriting; });
        now = problem;
    }
    TellProblem(now);
    return now.empty();
}

void Preferences::WaitForDisk() {
    std::unique_lock lock(mutex);
    done.wait(lock, [this] { return !isAsked && !isWriting; });
}

void Preferences::TellProblem(const std::string& now) {
    if (now != told && !now.empty()) Log::Error(file + " cannot be written: " + now);
    told = now;
}

void Preferences::RunWriter() {
    std::unique_lock lock(mutex);
    while (true) {
        asked.wait(lock, [this] { return isAsked || isEnding; });
        if (!isAsked) return;
        isAsked = false;
        isWriting = true;
        Changes changes = std::exchange(queued, {});
        lock.unlock();
        std::string fault = Store(changes);
        lock.lock();
        isWriting = false;
        problem = fault;
        if (!fault.empty()) {  // to be written with the next ones
            changes.Add(std::move(queued));
            queued = std::move(changes);
        }
        done.notify_all();
    }
}

std::string Preferences::Store(const Changes& changes) {
    auto run = [this](const char* sql) {
        return sqlite3_exec(database, sql, nullptr, nullptr, nullptr) == SQLITE_OK;
    };
    auto store = [&] {
        if (!run("BEGIN IMMEDIATE")) return false;
        if (changes.isCleared && !run("DELETE FROM preferences")) return false;
        for (const auto& [key, value] : changes.values) {
            Statement change(database, value ? "INSERT OR REPLACE INTO preferences VALUES (?, ?)"
                                             : "DELETE FROM preferences WHERE key = ?");
            Bind(change.it, 1, key);
            if (value) {
                if (const int* number = std::get_if<int>(&*value)) sqlite3_bind_int(change.it, 2, *number);
                if (const float* number = std::get_if<float>(&*value))
                    sqlite3_bind_double(change.it, 2, static_cast<double>(*number));
                if (const std::string* text = std::get_if<std::string>(&*value)) Bind(change.it, 2, *text);
            }
            if (sqlite3_step(change.it) != SQLITE_DONE) return false;
        }
        return run("COMMIT");
    };
    if (store()) return "";
    std::string fault = sqlite3_errmsg(database);
    run("ROLLBACK");
    return fault;
}
