// What somebody brings to each map of the campaign who has come there without paying: what the maps are
// balanced for. tools/make_tables writes the list.
#pragma once
#include <vector>

#include "data/game_mode.h"
#include "engine/core/type.h"

struct ExpectedPlayer {
    std::vector<int> heroes;
    int heroLevel = 1;  // what goes beyond the last level are promotions
    int upgrades = 0;   // of the towers' trees, bought in turn; then of the purple ones
    static void Describe(Type<ExpectedPlayer>& t);

    // Makes a new player into him, with his heroes chosen for the next battle.
    void Become() const;
};

struct ExpectedPlayers {
    static constexpr std::string_view Name = "expected_players";
    std::vector<ExpectedPlayer> maps;
    std::vector<ExpectedPlayer> difficulties;  // what he has gained when he comes back for each
    static void Describe(Type<ExpectedPlayers>& t);

    ExpectedPlayer At(int map, DifficultyType difficulty) const;
};
