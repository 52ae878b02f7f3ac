// The cloud's tree of values as the server sees it, with a row for each leaf, wherever those rows are kept.
// One thread at a time may use it; whatever fails throws.
#pragma once
#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/cloud.h"

class CloudTree {
  public:
    // The server says no: nothing is wrong with it.
    struct Refused : std::runtime_error {
        using std::runtime_error::runtime_error;
    };

    virtual ~CloudTree() = default;
    // Null when nothing is there.
    virtual Json Read(const CloudDatabase::Query& query) = 0;
    // The entries of a list whose number in `field` is at least that: the highest first, equal ones by key.
    virtual std::vector<std::string> KeysByNumber(std::string_view list, std::string_view field,
                                                  double least) = 0;
    // The first key below the path from that one on; empty when there is none.
    virtual std::string FirstKey(std::string_view path, std::string_view from) = 0;
    // In place of all that stands at and below the path; null removes.
    virtual void Write(std::string_view path, const Json& value) = 0;
    // Removes what nobody reads any more; where that is very much, only so much that nobody waits for long.
    virtual void Forget(std::string_view path) { Write(path, {}); }
    // What `work` reads and writes happens as one, or not at all when it throws. It may be tried again.
    virtual void Transaction(const std::function<void()>& work) = 0;
    // Nobody else gets the same lock before this transaction ends; what he did before is seen from now on.
    virtual void Lock(std::string_view subject) = 0;

    // As long as this stands, only so many bytes can be read: more are refused.
    class ReadLimit {
      public:
        ReadLimit(CloudTree& tree, size_t most) : tree(tree) { tree.unread = most; }
        ~ReadLimit() { tree.unread = SIZE_MAX; }

      private:
        CloudTree& tree;
    };

    // ---- how its rows are written ----

    // Within a stored path the keys stand between tabs. Those sort before all that a key may hold, so the
    // rows of a branch lie together and in the order of their keys.
    static constexpr char kBetween = '\t', kBehind = '\n';
    // PostgreSQL's indexes take no more than 2,700. What the server repeats elsewhere is never longer there.
    static constexpr size_t kLongestPath = 1000;
    static std::string StoredPath(std::string_view path);
    // Takes the last key off a stored path.
    static std::string_view PopLastKey(std::string_view& path);
    // The member of that key, which is the last one or a new one: looking it up would go through all of them.
    static Json& LastMember(Json& object, std::string_view key);
    // Adds a leaf to a tree; `below` is the end of its stored path, and no earlier one than those before. A
    // value that cannot be read, because somebody has written past the game, stands as its text: a list must
    // not fail for one of its entries.
    static void AddLeaf(Json& tree, std::string_view below, std::string_view value);
    static void ForEachLeaf(const std::string& path, const Json& value,
                            const std::function<void(const std::string& path, const Json& leaf)>& visit);

  protected:
    size_t unread = SIZE_MAX;
};
