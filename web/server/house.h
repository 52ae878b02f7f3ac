// The world of all phones that this server sends the page to. It lies in a file, or in PostgreSQL where an
// address is given.
#pragma once
#include <boost/asio/thread_pool.hpp>
#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class House {
  public:
    explicit House(const std::string& home);
    ~House();

    // What a call is answered, and how long nobody else with the same number could be answered.
    struct Reply {
        std::string text;
        std::chrono::steady_clock::duration work;
    };
    // A phone's call, as its game has written it (src/platform/page/shared_world.cpp). `tell` hears the
    // answer on another thread. Those who ask by the same number are answered in their turn.
    void Ask(size_t number, std::string call, std::function<void(Reply)> tell);

  private:
    // Knows one way to the world, and answers one call at a time.
    struct Clerk;
    std::vector<std::unique_ptr<Clerk>> clerks;
};
