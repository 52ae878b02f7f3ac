// The game's place on the net: a database that all players share, and functions that run there.
#pragma once
#include <nlohmann/json.hpp>
#include <optional>

#include "platform/service.h"

// A tree of values below paths such as "/users/abc/rank". Missing means that nothing is there; only Failed
// says that nobody knows.
struct CloudDatabase : Service<CloudDatabase> {
    enum class State { Found, Missing, Failed };
    using Answer = Callback<State, const Json&>;
    struct Query {
        std::string path;
        std::string orderBy =
            {};        // the key of a number in each entry; empty: by key. Ascending, equal ones by key
        int last = 0;  // only so many of the highest
        std::optional<double> equalTo = {};
    };
    static std::unique_ptr<CloudDatabase> Local();

    std::string address;  // of a hosted one

    // What comes from a player has to be a key before it goes into a path: not empty, and without . # $ [ ] /
    static bool IsKey(std::string_view text);
    static bool IsPath(std::string_view text);
    static std::vector<std::string_view> KeysOf(std::string_view path);

    virtual void Read(const Query& query, Answer answer) = 0;
    // Answers with the present value, then with each other one, whoever wrote it. The answer's number ends
    // it, also within the answer itself.
    virtual int Listen(const Query& query, Answer answer) = 0;
    virtual void StopListening(int listener) = 0;
    // Writes values by their paths, all or none; null removes. Tells whether the server took them.
    virtual void Update(const Json& changes, Callback<bool> answer) = 0;
    // A key that nobody else has; later ones come later in order.
    virtual std::string NewKey() = 0;
};

struct CloudFunctions : Service<CloudFunctions> {
    struct Result {
        bool isReached = false;  // a function may answer with the number of kUnavailable too
        bool isDone = false;
        Json value = {};
        int error = 0;  // of the function; kUnavailable when it was not reached
    };
    static constexpr int kUnavailable = 14;
    static std::unique_ptr<CloudFunctions> Local();
    virtual void Call(const std::string& name, const Json& argument, Callback<const Result&> answer) = 0;
};

// Files from an address.
struct Downloads : Service<Downloads> {
    struct Result {
        bool isDone = false;
        std::string bytes = {};
        std::string error = {};
    };
    static std::unique_ptr<Downloads> Local();
    virtual void Get(const std::string& address, Callback<const Result&> answer) = 0;
    // Holds the game until it is there.
    virtual Result GetNow(const std::string& address) = 0;
};
