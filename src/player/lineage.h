// What a copy of the game tells of itself: which game it is, how it came to be, and how far it has got. Two
// copies are compared by it, wherever they lie.
#pragma once
#include "player/record.h"

// How one copy stands to another.
enum class Kin {
    Same,
    Newer,  // it has gone on where the other one stands
    Older,
    Both,      // of one game, and each has gone on by itself
    Stranger,  // another game
};

class Lineage final : public SavedRecord<Lineage> {
  public:
    Lineage();
    static void Describe(Type<Lineage>& t);
    void InitData() override;

    // As the player knows his game. Fresh after Update().
    std::string name, country;
    int map = 0, heroes = 0;
    double rubies = 0, topaz = 0;
    int64_t playedAt = 0;

    static Lineage OfNewGame();
    // Nothing would be lost with it.
    bool IsNew() const;

    std::string firstAccount;  // that signed in with it; the device may still hold it for somebody else
    // Notes what was done since the last call. What comes by itself, with time, is no step.
    void Update();
    // It has come from elsewhere: what is done from now on begins a line of its own.
    void BeginAnew() { isTaken = true; }
    // It is no longer what it was, and may take no other copy's place unasked.
    void Disown();

    Kin To(const Lineage& other) const;
    bool IsSameGame(const Lineage& other) const { return !game.empty() && game == other.game; }
    const std::string& Game() const { return game; }

  private:
    bool Includes(const Lineage& other) const;

    std::string game;
    // The days on which it was played, each under a name that is drawn by lot, with the steps of that day. A
    // copy knows the one that it comes from by its last day.
    OrderedMap<std::string, int> days;
    int64_t lastDay = 0;
    bool isTaken = false;
    std::string state;  // of what was done, at the last step
};
