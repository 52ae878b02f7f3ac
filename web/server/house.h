// The world of all phones that this server sends the page to. It lies in a file, or in PostgreSQL where an
// address is given.
#pragma once
#include <boost/asio/thread_pool.hpp>
#include <functional>
#include <memory>
#include <string>
#include <vector>

class House {
  public:
    explicit House(const std::string& home);
    ~House();

    // A phone's call, as its game has written it (src/platform/page/shared_world.cpp). `tell` hears the
    // answer on another thread. Those who ask by the same number are answered in their turn.
    void Ask(size_t number, std::string call, std::function<void(std::string)> tell);

  private:
    // Knows one way to the world, and answers one call at a time.
    struct Clerk;
    std::vector<std::unique_ptr<Clerk>> clerks;
};
