// By what a shared world knows its players again: a secret for each, made at his first sign-in and kept in
// accounts.json beside his record. Whoever takes that file along to another device is the same player there.
#pragma once
#include <nlohmann/json.hpp>
#include <optional>

#include "engine/core/json.h"
#include "engine/scene/world.h"

struct PlayerKey {
    std::string id;  // follows from the secret, so that no two players ever meet in one
    std::string secret;
    static PlayerKey Of(const std::string& secret);
};

class PlayerKeys final : public Referable {
  public:
    static PlayerKeys& Instance() { return World::Instance().Service<PlayerKeys>(); }
    PlayerKeys();

    // None: he has never been in that world.
    std::optional<PlayerKey> Find(const std::string& world, const std::string& player) const;
    // Makes one for whoever has none. None: it cannot be kept, and without it he would never come back.
    std::optional<PlayerKey> FindOrMake(const std::string& world, const std::string& player);
    // The player to whom this device belongs in that world; empty when nobody has played there.
    std::string FirstPlayer(const std::string& world) const;

  private:
    Json PlayersOf(const std::string& world) const;

    Json all;  // {world: {player: secret}}
};
