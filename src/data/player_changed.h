// What follows from the player in the game's tables: the stats of his heroes, what his upgrades do to god
// powers. All of it is worked out anew, in one order, when tables or a player have been read and whenever he
// has become stronger or weaker. Not for every coin: changed records are kept until the tables are read anew.
//
// A feature adds its step with one line in its own source:
//
//     ON_PLAYER_CHANGED(Towers, ApplyEnhancements);
#pragma once

class PlayerChanged {
  public:
    // A step may rely on those of earlier turns, not on others of its own.
    enum class Turn { PowerItems, Towers, Heroes, Offers, Quests };

    static void Run();
    // A step starts from what the tables say, so that running it twice does no more than once. It also runs
    // for the beginner, while no player is loaded.
    static bool Add(Turn turn, void (*step)());
};

#define ON_PLAYER_CHANGED(turn, step)                           \
    [[maybe_unused]] static const bool kOnPlayerChanged##step = \
        PlayerChanged::Add(PlayerChanged::Turn::turn, step)
