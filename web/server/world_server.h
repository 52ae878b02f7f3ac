// The world of all phones that this server sends the page to. It lies in a file, or in PostgreSQL where an
// address is given.
#pragma once
#include <boost/asio/thread_pool.hpp>
#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

class WorldServer {
  public:
    explicit WorldServer(const std::string& home);
    ~WorldServer();
    int Clerks() const { return static_cast<int>(free.size()); }  // before anything is asked

    // What a call is answered, how much work it was, and how much of the disk it has taken: nothing when it
    // was refused.
    struct Reply {
        std::string begin;
        std::shared_ptr<const std::string> rest;  // thousands may be told the same
        std::chrono::steady_clock::duration work;
        size_t taken = 0;
    };
    using Hearer = std::function<void(Reply)>;
    // A phone's call, as its game has written it (src/platform/shared/served_world.cpp). `tell` hears the
    // answer on another thread.
    void Ask(std::string call, Hearer tell);

  private:
    // Knows one way to the world, and answers one call at a time.
    struct Clerk;
    // The next one who is free does it.
    void Post(std::function<void(Clerk&)> work);
    void ReadList(Clerk& clerk, const std::string& call);
    // A player changes one thing at a time: his second call would wait for the first in the database, and
    // keep a clerk from all others.
    struct Call;
    void TakeTurn(Clerk& clerk, std::shared_ptr<Call> call);
    void Answer(Clerk& clerk, const Call& call);

    std::mutex mutex;
    std::vector<std::unique_ptr<Clerk>> free;
    // Who waits for the best of a list that nobody has begun to read: it is the same for all.
    std::map<std::string, std::vector<std::pair<std::string, Hearer>>> lists;
    std::map<std::string, std::deque<std::shared_ptr<Call>>> changing;  // by the player's id
    boost::asio::thread_pool threads;                                   // one for each clerk
};
