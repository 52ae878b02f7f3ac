// Rubies and topaz that go with the player when he goes on with another game of his. The copy that he leaves
// lends them, and has them again when he comes back to it.
//
// Money is in one place. So the game that he plays knows what each of the others lends: where a copy of one
// lies on another device and still has it, it gives it up.
#pragma once
#include "player/lineage.h"

// Where the game in hand remembers those that it has come in place of: what was ordered in them arrives in
// it.
inline constexpr std::string_view kReplacedGames = "games_left";

struct Purse {
    double rubies = 0, topaz = 0;
    static void Describe(Type<Purse>& t);
    static Purse Current();
    static Purse Of(const Lineage& game) { return {game.rubies, game.topaz}; }

    Purse operator+(const Purse& o) const { return {rubies + o.rubies, topaz + o.topaz}; }
    Purse operator-(const Purse& o) const { return {rubies - o.rubies, topaz - o.topaz}; }
    bool operator==(const Purse&) const = default;
    // But never less than nothing.
    Purse LimitedTo(const Purse& o) const {
        return {std::max(std::min(rubies, o.rubies), 0.0), std::max(std::min(topaz, o.topaz), 0.0)};
    }

    void AddToCurrentGame() const;
};

// They stand in the text of a game's lineage, beside its fields.
struct Loans {
    double rubies = 0, topaz = 0;            // what this game lends
    OrderedMap<std::string, Purse> lenders;  // what the others do
    static void Describe(Type<Loans>& t);
    static Loans Current();
    static Loans Of(const Lineage& game);

    Purse Lent() const { return {rubies, topaz}; }
    void SetLent(const Purse& lent) { rubies = lent.rubies, topaz = lent.topaz; }
    void SaveToCurrentGame() const;
    // That copy with these loans, and so much more money.
    std::string CopyWithLoans(const std::string& copy, const Purse& money) const;
    // What that game still has, though by the loans of the latest one it has gone along.
    Purse MoneyMovedAway(const Lineage& game, const Loans& latest) const;
};
