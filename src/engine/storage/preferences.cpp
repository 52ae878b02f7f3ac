#include "engine/storage/preferences.h"

#include <fmt/format.h>
#include <sqlite3.h>
#include <zlib.h>

#include <chrono>
#include <filesystem>
#include <random>
#include <utility>

#include "engine/core/app.h"
#include "engine/core/log.h"
#include "engine/core/unknown_fields.h"
#include "engine/storage/disk_state.h"
#include "engine/storage/storage_medium.h"

namespace {

namespace fs = std::filesystem;
using Found = DiskState::Found;
using Fault = DiskState::Fault;
using Value = std::variant<int, float, std::string>;
using Values = std::map<std::string, Value, std::less<>>;

constexpr std::chrono::seconds kTryAgain(5);
constexpr std::chrono::minutes kFirstCopy(1), kCopyAge(10);  // by the first, the game has read its records

// A statement that ends with its scope.
struct Statement {
    sqlite3_stmt* it = nullptr;
    Statement(sqlite3* database, const char* sql) { sqlite3_prepare_v2(database, sql, -1, &it, nullptr); }
    ~Statement() { sqlite3_finalize(it); }
};

void Bind(sqlite3_stmt* statement, int place, std::string_view text) {
    sqlite3_bind_text(statement, place, text.data(), static_cast<int>(text.size()), SQLITE_STATIC);
}

int Run(sqlite3* database, const char* sql) { return sqlite3_exec(database, sql, nullptr, nullptr, nullptr); }

// SQLite knows a broken page by its structure. The middle of a long text has none, so every text is stored
// behind a sum of its own.
std::string WithSum(std::string_view key, std::string_view text) {
    auto add = [](uLong sum, std::string_view part) {
        return crc32_z(sum, reinterpret_cast<const Bytef*>(part.data()), part.size());
    };
    return fmt::format("{:08x}", add(add(0, key), text)).append(text);
}
constexpr size_t kSumLength = 8;

// SQLITE_ERROR: it is a database of another kind.
bool IsBroken(int result) {
    return result == SQLITE_NOTADB || result == SQLITE_CORRUPT || result == SQLITE_ERROR;
}

// True also where nobody may look.
bool MayHoldSomething(const std::string& name) {
    std::error_code error;
    return fs::exists(name, error) ? fs::file_size(name, error) > 0 : static_cast<bool>(error);
}

// The lowest time when it is not there.
fs::file_time_type WrittenAt(const std::string& name) {
    std::error_code error;
    return fs::last_write_time(name, error);
}

// A file's time may be finer than the clock's.
std::chrono::system_clock::time_point TimeOf(fs::file_time_type written) {
    return std::chrono::time_point_cast<std::chrono::system_clock::duration>(
        std::chrono::file_clock::to_sys(written));
}

int Read(sqlite3* from, Values& stored) {
    Values all;
    Statement rows(from, "SELECT key, value FROM preferences");
    int step = 0;
    while ((step = sqlite3_step(rows.it)) == SQLITE_ROW) {
        auto text = [&](int column) {
            const void* bytes = sqlite3_column_blob(rows.it, column);
            const auto size = static_cast<size_t>(sqlite3_column_bytes(rows.it, column));
            return size ? std::string(static_cast<const char*>(bytes), size) : std::string();
        };
        const std::string key = text(0);
        Value& value = all[key];
        switch (sqlite3_column_type(rows.it, 1)) {
            case SQLITE_INTEGER:
                value = sqlite3_column_int(rows.it, 1);
                break;
            case SQLITE_FLOAT:
                value = static_cast<float>(sqlite3_column_double(rows.it, 1));
                break;
            case SQLITE_BLOB: {
                const std::string summed = text(1);
                const std::string plain = summed.substr(std::min(summed.size(), kSumLength));
                if (summed != WithSum(key, plain)) return SQLITE_CORRUPT;
                value = plain;
                break;
            }
            default:
                value = text(1);  // from before there were sums
        }
    }
    if (step == SQLITE_MISUSE) return SQLITE_ERROR;  // a table of another kind
    if (step != SQLITE_DONE) return step;
    stored = std::move(all);
    return SQLITE_OK;
}

int WriteRow(sqlite3* database, const std::string& key, const std::optional<Value>& value) {
    Statement row(database, value ? "INSERT OR REPLACE INTO preferences VALUES (?, ?)"
                                  : "DELETE FROM preferences WHERE key = ?");
    Bind(row.it, 1, key);
    std::string summed;
    if (value) {
        if (const int* number = std::get_if<int>(&*value)) sqlite3_bind_int(row.it, 2, *number);
        if (const float* number = std::get_if<float>(&*value))
            sqlite3_bind_double(row.it, 2, static_cast<double>(*number));
        if (const std::string* text = std::get_if<std::string>(&*value)) {
            summed = WithSum(key, *text);
            sqlite3_bind_blob(row.it, 2, summed.data(), static_cast<int>(summed.size()), SQLITE_STATIC);
        }
    }
    const int step = sqlite3_step(row.it);
    return step == SQLITE_DONE ? SQLITE_OK : step;
}

int ReadFile(const std::string& name, Values& stored) {
    sqlite3* from = nullptr;
    int read = sqlite3_open_v2(name.c_str(), &from, SQLITE_OPEN_READWRITE, nullptr);
    if (read == SQLITE_OK) read = Read(from, stored);
    sqlite3_close(from);
    return read;
}

constexpr std::string_view kId = Preferences::kRecordId;
std::string NewId() {
    std::random_device random;
    return fmt::format("{:08x}{:08x}", random(), random());
}
bool IsSameRecord(const Values& a, const Values& b) {
    const auto idOfA = a.find(kId), idOfB = b.find(kId);
    return idOfA != a.end() && idOfB != b.end() && idOfA->second == idOfB->second;
}

void Disconnect(sqlite3*& database) { sqlite3_close(std::exchange(database, nullptr)); }

// This is the file's first form. SQLITE_MISMATCH: it has a later one, which has a number.
int CheckForm(sqlite3* database) {
    int form = 0;
    auto read = [](void* to, int, char** values, char**) {
        *static_cast<int*>(to) = std::atoi(values[0]);
        return 0;
    };
    const int done = sqlite3_exec(database, "PRAGMA user_version", read, &form, nullptr);
    return form > 0 ? SQLITE_MISMATCH : done;
}

int Connect(const std::string& file, sqlite3*& database, Values& stored) {
    const bool isNew = !MayHoldSomething(file);
    std::error_code error;
    fs::create_directories(fs::path(file).parent_path(), error);  // SQLite will tell when it is not there
    int opened = sqlite3_open(file.c_str(), &database);
    sqlite3_busy_timeout(database, 1000);  // the game that was just closed may still be writing
    // Two games in one folder would mix their records, so the first keeps the file to itself. Whatever is
    // reported as written also survives an empty battery.
    constexpr const char* kSetUp =
        "PRAGMA locking_mode=EXCLUSIVE; PRAGMA journal_mode=WAL;"
        "CREATE TABLE IF NOT EXISTS preferences (key TEXT PRIMARY KEY, value) WITHOUT ROWID;"
        "PRAGMA synchronous=FULL;";
    if (opened == SQLITE_OK) opened = CheckForm(database);
    // Nobody waits for the disk to hold an empty file, but for the first that is written into it.
    if (opened == SQLITE_OK && isNew) opened = Run(database, "PRAGMA synchronous=OFF");
    if (opened == SQLITE_OK) opened = Run(database, kSetUp);
    if (opened == SQLITE_OK) opened = Read(database, stored);
    if (opened != SQLITE_OK) Disconnect(database);
    return opened;
}

void BringToDisk(sqlite3* database) { Run(database, "PRAGMA wal_checkpoint(TRUNCATE)"); }

std::string CopyOf(const std::string& file) { return file + ".copy"; }

// The copy is whole at every moment, and a page that has broken meanwhile does not get into it.
void MakeCopy(const std::string& file, sqlite3* database) {
    const std::string next = CopyOf(file) + ".new";
    std::error_code error;
    fs::remove(next, error);  // of a game that was killed here
    BringToDisk(database);    // else closing would write: the copy is to be the newer
    Statement copy(database, "VACUUM INTO ?");
    Bind(copy.it, 1, next);
    Values copied;
    if (sqlite3_step(copy.it) == SQLITE_DONE && ReadFile(next, copied) == SQLITE_OK)
        fs::rename(next, CopyOf(file), error);
    else
        fs::remove(next, error);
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

bool DiskState::MoveAside(const std::string& name) {
    std::string aside;
    for (int i = 1; aside.empty() || fs::exists(aside); ++i) aside = name + ".broken" + std::to_string(i);
    std::error_code error;
    fs::rename(name, aside, error);
    if (error) return false;
    for (const char* journal : {"-wal", "-journal"}) fs::rename(name + journal, aside + journal, error);
    Log::Error(name + " is broken: it is kept as " + aside);
    return true;
}

std::string DiskState::TextInCopy(std::string_view key) {
    Values copied;
    if (file.empty() || ReadFile(CopyOf(file), copied) != SQLITE_OK) return "";
    copiedAt = TimeOf(WrittenAt(CopyOf(file)));
    const auto found = copied.find(key);
    const std::string* text = found == copied.end() ? nullptr : std::get_if<std::string>(&found->second);
    return text ? *text : "";
}

Preferences::Preferences(const std::string& folder) {
    DiskState::found = Found::Whole;
    if (folder.empty()) return;
    DiskState::file = file = (fs::path(folder) / "player.db").string();
    ReportProblem(problem = Open());
    isWritten = DiskState::IsRead();
    nextCopy = std::chrono::steady_clock::now() + kFirstCopy;
}

Preferences::~Preferences() {
    if (!isWritten) return;
    WriteNow();
    writer.Do([this] {
        if (!isCopied && database) MakeCopy(file, database);
        Disconnect(database);
    });
}

// Answers what went wrong, or nothing.
std::string Preferences::Open() {
    if (!StorageMedium::IsReadable())
        return DiskState::found = Found::Locked, sqlite3_errstr(SQLITE_CANTOPEN);
    const std::string copy = CopyOf(file);
    const auto written = std::max(WrittenAt(file), WrittenAt(file + "-wal")), copied = WrittenAt(copy);
    bool isThere = MayHoldSomething(file) || MayHoldSomething(copy);
    int opened = Connect(file, database, stored);
    if (opened == SQLITE_MISMATCH) return DiskState::found = Found::Later, "";
    const bool isBroken = IsBroken(opened);
    if (isBroken && DiskState::MoveAside(file)) {
        isThere = false;
        opened = Connect(file, database, stored);
    }
    values = stored;
    if (opened == SQLITE_BUSY) {
        DiskState::found = Found::InUse;
    } else if (isThere && opened != SQLITE_OK && opened != SQLITE_FULL) {
        DiskState::found = Found::Locked;
    } else if (values.empty() && ReadFile(copy, values) == SQLITE_OK && !values.empty()) {
        // Also when somebody has taken it away: a player who signs out leaves no copy.
        Log::Error(file + ": its copy has taken its place");
        changed.values.insert(values.begin(), values.end());
        DiskState::copiedAt = TimeOf(copied);
        if (written > copied || written == fs::file_time_type::min()) DiskState::found = Found::Copy;
    } else if (isBroken) {
        DiskState::found = Found::Broken;
        if (MayHoldSomething(copy)) DiskState::MoveAside(copy);
    }
    auto needsUpdate = [](const auto& value) {
        const std::string* text = std::get_if<std::string>(&value.second);
        return text && UnknownFields::NeedsUpdate(*text);
    };
    if (std::ranges::any_of(values, needsUpdate)) {
        DiskState::found = Found::Later;
        // His language is a number, and he is to be asked in it.
        std::erase_if(values, [](const auto& value) { return !std::holds_alternative<int>(value.second); });
        Disconnect(database);
        return "";
    }
    if (!Has(kId)) SetText(kId, NewId());
    return opened == SQLITE_OK ? "" : sqlite3_errstr(opened);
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
std::vector<std::string> Preferences::Keys(std::string_view start) const {
    std::vector<std::string> keys;
    for (auto it = values.lower_bound(start); it != values.end() && it->first.starts_with(start); ++it)
        keys.push_back(it->first);
    return keys;
}
void Preferences::Copy(std::string_view from, std::string_view to) {
    if (const auto it = values.find(from); it != values.end()) Set(to, Value(it->second));
}
void Preferences::DeleteAll() {
    values.clear();
    changed = {.isCleared = true};
    SetText(kId, NewId());
}

void Preferences::Changes::Add(Changes later) {
    if (later.isCleared) return void(*this = std::move(later));
    for (auto& [key, value] : later.values) values.insert_or_assign(key, std::move(value));
}

// Each frame asks for it. Browsers make that fast in one go, and take memory by its length: so what is rare
// stands in WakeWriter.
void Preferences::Write() {
    std::unique_lock lock(mutex);
    const bool isWell = problem.empty() && told.empty();
    lock.unlock();
    if (!isWell || !changed.IsEmpty()) return WakeWriter();
    if (isWritten) DiskState::fault = StorageMedium::Fault();
}

void Preferences::WakeWriter() {
    if (!isWritten) return changed = {}, void();
    const bool hasChanged = !changed.IsEmpty();
    if (hasChanged) {
        std::lock_guard lock(mutex);
        queued.Add(std::exchange(changed, {}));
    }
    const std::string now = ProblemNow();
    if (hasChanged || (!now.empty() && std::chrono::steady_clock::now() >= lastTry + kTryAgain)) {
        lastTry = std::chrono::steady_clock::now();
        written = writer.Do([this] { WriteQueued(); });
        writer.Do([this] { CopyFile(); });
    }
    ReportProblem(now);
}

bool Preferences::WriteNow() {
    lastTry = std::chrono::steady_clock::time_point::min();  // what failed before is due, too
    Write();
    if (!isWritten) return file.empty();
    WaitForDisk();
    ReportProblem(ProblemNow());
    return DiskState::fault == Fault::None;
}

void Preferences::WaitForDisk() {
    if (written.valid()) written.wait();
}

std::string Preferences::ProblemNow() {
    std::lock_guard lock(mutex);
    return problem;
}

void Preferences::ReportProblem(const std::string& now) {
    if (now != told && !now.empty())
        Log::Error(file + ": " + now + "; nothing is saved until that is mended");
    told = now;
    DiskState::fault = now.empty()                          ? StorageMedium::Fault()
                       : now == sqlite3_errstr(SQLITE_FULL) ? Fault::DiskFull
                                                            : Fault::NoAccess;
}

void Preferences::WriteQueued() {
    Changes changes;
    {
        std::lock_guard lock(mutex);
        if (queued.IsEmpty() && problem.empty()) return;  // written with those before
        changes = std::exchange(queued, {});
    }
    int result = ConnectAgain(changes);
    if (result == SQLITE_OK) result = Store(changes);
    if (result == SQLITE_OK) isCopied = false, StorageMedium::Flush();
    std::lock_guard lock(mutex);
    problem = result == SQLITE_OK ? "" : sqlite3_errstr(result);
    if (result == SQLITE_OK) return;
    changes.Add(std::move(queued));  // to be written with the next ones
    queued = std::move(changes);
}

void Preferences::CopyFile() {
    const auto now = std::chrono::steady_clock::now();
    if (isCopied || !database || now < nextCopy) return;
    isCopied = true;
    nextCopy = now + kCopyAge;
    MakeCopy(file, database);
}

// The folder may have been taken away, and SQLite by itself would go on writing to a file without a name. All
// of it is then written anew: where nothing is, or over what this game has left there itself.
int Preferences::ConnectAgain(Changes& changes) {
    int hasMoved = 0;
    if (database) sqlite3_file_control(database, "main", SQLITE_FCNTL_HAS_MOVED, &hasMoved);
    if (hasMoved) {
        Disconnect(database);
        Changes all{.isCleared = true};
        all.values.insert(stored.begin(), stored.end());
        all.Add(std::move(changes));
        changes = std::move(all);
        left.push_back(std::exchange(stored, {}));
    }
    if (database) return SQLITE_OK;
    Values there;
    const int opened = Connect(file, database, there);
    const auto isLeft = [&there](const Values& own) { return IsSameRecord(own, there); };
    if (there.empty() || std::any_of(left.begin(), left.end(), isLeft)) return opened;
    Disconnect(database);
    return SQLITE_PERM;  // it is another player's by now
}

int Preferences::Store(const Changes& changes) {
    std::error_code error;
    if (changes.isCleared) fs::remove(CopyOf(file), error);  // nobody is to come back by it
    if (stored.empty()) BringToDisk(database);
    int done = Run(database, "BEGIN IMMEDIATE");
    if (done == SQLITE_OK && changes.isCleared) done = Run(database, "DELETE FROM preferences");
    for (auto change = changes.values.begin(); done == SQLITE_OK && change != changes.values.end(); ++change)
        done = WriteRow(database, change->first, change->second);
    if (done == SQLITE_OK) done = Run(database, "COMMIT");
    if (done != SQLITE_OK) return Run(database, "ROLLBACK"), done;
    if (changes.isCleared) stored.clear();
    for (const auto& [key, value] : changes.values)
        if (value)
            stored.insert_or_assign(key, *value);
        else
            stored.erase(key);
    return SQLITE_OK;
}
