// The cloud's tree of values in one SQLite file. Several games that open the same file share one world.
#pragma once
#include <map>

#include "platform/local/cloud_tree.h"

struct sqlite3;
struct sqlite3_stmt;

class CloudFile final : public CloudTree {
  public:
    // It is no database, or parts of it are gone.
    struct Broken : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    // An empty name: a world of its own, in memory.
    explicit CloudFile(const std::string& file,
                       std::chrono::milliseconds patience = std::chrono::seconds(10));
    ~CloudFile() override;
    CloudFile(const CloudFile&) = delete;

    Json Read(const CloudDatabase::Query& query) override;
    std::vector<std::string> KeysByNumber(std::string_view list, std::string_view field,
                                          double least) override;
    std::string FirstKey(std::string_view path, std::string_view from) override;
    void Write(std::string_view path, const Json& value) override;
    void Transaction(const std::function<void()>& work) override;
    void Lock(std::string_view) override {}  // a transaction has the whole file for itself
    // Whether another game has written since the last question.
    bool NoticeOtherWriter();

  private:
    class Statement;
    void Run(const char* sql);
    Json ReadTree(const std::string& path);
    Json ReadOrdered(const std::string& path, const CloudDatabase::Query& query);
    void Insert(const std::string& path, const Json& leaf);

    sqlite3* database = nullptr;
    std::map<const char*, sqlite3_stmt*> prepared;
    int64_t version = 0;
};
