// What the game remembers on this device from one start to the next: numbers and texts by name, in a small
// database below the folder of the player's data. All of it is held in memory, so reading is free and sees
// every change at once; a worker brings it to the disk.
//
// What changed within a frame is written whole or not at all, however the program ends: the gems that were
// paid and the thing that was bought are both there, or neither is.
#pragma once
#include <chrono>
#include <future>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "engine/core/worker.h"

struct sqlite3;

class Preferences {
  public:
    // Those of this run: they lie in App::dataFolder.
    static Preferences& Instance();
    // Writes what has changed and forgets the rest; the next Instance() reads its file anew.
    static void Close();
    // Under this key a record has an id of its own, by which it knows itself again however old a copy is.
    static constexpr std::string_view kRecordId = "record_id";

    // Without a folder nothing outlives the run. A database that cannot be read is kept beside the new one.
    explicit Preferences(const std::string& folder);
    ~Preferences();
    Preferences(const Preferences&) = delete;

    bool Has(std::string_view key) const { return values.find(key) != values.end(); }
    // These answer `otherwise` when nothing, or something of another kind, is kept under the key.
    int GetInt(std::string_view key, int otherwise = 0) const { return Get(key, otherwise); }
    float GetFloat(std::string_view key, float otherwise = 0) const { return Get(key, otherwise); }
    std::string GetText(std::string_view key, std::string otherwise = "") const {
        return Get(key, otherwise);
    }

    // One key holds one value: a text takes the place of a number.
    void SetInt(std::string_view key, int value) { Set(key, value); }
    void SetFloat(std::string_view key, float value) { Set(key, value); }
    void SetText(std::string_view key, std::string value) { Set(key, std::move(value)); }
    void Delete(std::string_view key);
    void DeleteAll();
    // Those that begin like this.
    std::vector<std::string> Keys(std::string_view start) const;
    // The value of the one, whatever it is, under the other key as well.
    void Copy(std::string_view from, std::string_view to);

    // Hands what has changed since the last call to the disk, as one piece, and goes on. Each frame ends with
    // it.
    void Write();
    // The same, and waits until it is there; false when it could not be written. That is tried again every
    // few seconds.
    bool WriteNow();
    // Waits for what Write has been asked for, and writes nothing more.
    void WaitForDisk();

  private:
    using Value = std::variant<int, float, std::string>;
    using Values = std::map<std::string, Value, std::less<>>;
    struct Changes {
        bool isCleared = false;  // before these values came
        std::map<std::string, std::optional<Value>, std::less<>> values;
        bool IsEmpty() const { return !isCleared && values.empty(); }
        void Add(Changes later);
    };

    template <class T>
    T Get(std::string_view key, T otherwise) const {
        auto it = values.find(key);
        const T* value = it == values.end() ? nullptr : std::get_if<T>(&it->second);
        return value ? *value : otherwise;
    }
    void Set(std::string_view key, Value value);

    std::string Open();
    void WakeWriter();
    std::string ProblemNow();
    void WriteQueued();
    void CopyFile();
    int ConnectAgain(Changes& changes);
    int Store(const Changes& changes);
    void ReportProblem(const std::string& now);

    Values values;
    Changes changed;  // since the last Write()

    std::string file;
    bool isWritten = false;  // what changes
    std::string told;        // the problem that was reported last
    std::future<void> written;
    std::chrono::steady_clock::time_point lastTry;

    // The writer's own, once he has been asked.
    sqlite3* database = nullptr;
    Values stored;             // in the file
    std::vector<Values> left;  // in files that were taken away
    bool isCopied = true;
    std::chrono::steady_clock::time_point nextCopy;

    // Shared with the writer.
    std::mutex mutex;
    Changes queued;
    std::string problem;  // of the last writing

    Worker writer;  // the last one: he ends before what he uses
};
