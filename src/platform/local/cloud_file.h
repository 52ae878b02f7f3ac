// The local cloud's tree of values in one SQLite file, a row for each leaf. Several games that open the same
// file share one world. One thread at a time may use it; whatever fails throws.
#pragma once
#include <functional>
#include <map>
#include <string>

#include "platform/cloud.h"

struct sqlite3;
struct sqlite3_stmt;

class CloudFile {
  public:
    // An empty name: a world of its own, in memory.
    explicit CloudFile(const std::string& file);
    ~CloudFile();
    CloudFile(const CloudFile&) = delete;

    // Null when nothing is there.
    Json Read(const CloudDatabase::Query& query);
    // The entries of a list whose number in `field` is at least that: the highest first, equal ones by key.
    std::vector<std::string> KeysByNumber(std::string_view list, std::string_view field, double least);
    // In place of all that stands at and below the path; null removes.
    void Write(std::string_view path, const Json& value);
    // What `work` reads and writes happens as one, or not at all when it throws; no other game comes between.
    void Transaction(const std::function<void()>& work);
    // Whether another game has written since the last question.
    bool HasOtherWritten();

  private:
    class Statement;
    void Run(const char* sql);
    Json ReadTree(const std::string& path);
    Json ReadOrdered(const std::string& path, const CloudDatabase::Query& query);
    void Insert(const std::string& path, const Json& value);

    sqlite3* database = nullptr;
    std::map<const char*, sqlite3_stmt*> prepared;
    int64_t version = 0;
};
