// Rubies and topaz that go with the player when he goes on with another game of his. The copy that he leaves
// lends them, and has them again when he comes back to it.
#pragma once
#include "player/lineage.h"

// Where the game in hand remembers those that it has come in place of: what was ordered in them arrives in
// it.
inline constexpr std::string_view kGamesLeft = "games_left";

struct Purse {
    double rubies = 0, topaz = 0;
    static Purse InHand();
    static Purse Of(const Lineage& game) { return {game.rubies, game.topaz}; }
    static Purse LentBy(const std::string& copy);

    Purse operator+(const Purse& o) const { return {rubies + o.rubies, topaz + o.topaz}; }
    Purse operator-(const Purse& o) const { return {rubies - o.rubies, topaz - o.topaz}; }
    Purse AtMost(const Purse& o) const { return {std::min(rubies, o.rubies), std::min(topaz, o.topaz)}; }

    // To that copy of a game (see BaseUser), which lends `lent` from then on.
    std::string AddTo(const std::string& copy, const Purse& lent) const;
    // Out of the game in that drawer, which lends that much more.
    void BorrowFromDrawer(const std::string& drawer) const;
};
