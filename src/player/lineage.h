// What a copy of the game tells of itself: which game it is, how it came to be, and how far it has got. Two
// copies are compared by it, wherever they lie.
#pragma once
#include "player/saved_record.h"

// How one copy stands to another.
enum class CopyRelation {
    Same,
    Newer,  // it has gone on where the other one stands
    Older,
    Diverged,  // of one game, and each has gone on by itself
    Stranger,  // another game
};

class Lineage final : public SavedRecord<Lineage> {
  public:
    Lineage();
    static void Describe(Type<Lineage>& t);
    void InitData() override;
    void InsertData(const Lineage& loaded) override;

    // As the player knows his game. Fresh after Update().
    std::string name, country;
    int map = 0, heroes = 0;
    double rubies = 0, topaz = 0;
    int64_t playedAt = 0;
    // "Ann: map 3, 120 rubies", or "Map 3 (120 rubies)" when he has no name.
    std::string Summary() const;
    std::string DateOfPlay(const char* format = "{:%Y-%m-%d}") const;

    static Lineage OfNewGame();
    // Nothing would be lost with it.
    bool IsNew() const;

    std::string firstAccount;  // that signed in with it; the device may still hold it for somebody else
    bool isTried = false;      // he has said there that it is his, and has not played it since
    int purchases = 0;
    bool isUndecided = false;  // he has not said yet whether he goes on with it or with the one beside it
    // He has got or done something, of whatever kind: a number that tells it from others.
    void CountGain(int64_t worth) { gains += worth; }
    bool HasSameGains(const Lineage& other) const { return gains == other.gains; }
    // Notes what was done since the last call. What comes by itself, with time, is no step.
    void Update();
    // What is done from now on counts, also where money has gone along to another game.
    void Begin();
    // Whether all that was done has been noted.
    bool IsCounted() const;
    // What has changed since the last call was no step.
    void IgnoreLastChanges();
    // While it lives, all that comes to him comes by itself.
    struct UncountedChanges {
        UncountedChanges();
        ~UncountedChanges();
        UncountedChanges(const UncountedChanges&) = delete;
        UncountedChanges& operator=(const UncountedChanges&) = delete;
    };
    // What comes to him while it lives has a receipt, by which it comes along to each copy.
    class ChangesWithReceipt {
      public:
        ChangesWithReceipt();
        ~ChangesWithReceipt();
        ChangesWithReceipt(const ChangesWithReceipt&) = delete;
        ChangesWithReceipt& operator=(const ChangesWithReceipt&) = delete;
    };
    // And he has not played: it has come from elsewhere.
    class ChangesWithoutPlaying : ChangesWithReceipt {
      public:
        ChangesWithoutPlaying();
        ~ChangesWithoutPlaying();

      private:
        int64_t playedAt;
        bool isUnplayedCopy, isTried;
    };
    // It has come from elsewhere: what is done from now on begins a line of its own.
    void BeginOwnLine() { isUnplayedCopy = true, isUndecided = false; }
    bool IsPlayedSince() const { return !isUnplayedCopy; }
    // As if it had gone on by itself. Of several such copies the last one has all of them.
    void GoOnApart();
    // It is no longer what it was, and may take no other copy's place unasked.
    void BecomeNewGame();

    // By what was done in them.
    CopyRelation CompareTo(const Lineage& other) const;
    // The same, but of two games the one that he has chosen counts as newer, until the other has gone on.
    CopyRelation CompareByChoice(const Lineage& other) const;
    // That counts as played when money has moved with it: no other copy has that.
    void PreferTo(const Lineage& other, bool hasMoneyMoved = false);
    // And to all that he has left for that one.
    void LeaveBehindWhatWasBy(const Lineage& other);
    // But for what has a receipt.
    bool HasAllPlayedIn(const Lineage& other) const;
    // Since that copy was like this one he has only chosen it in place of others.
    void TakeChoicesOf(const Lineage& other);
    bool IsSameGame(const Lineage& other) const { return !game.empty() && game == other.game; }
    const std::string& Game() const { return game; }
    // By what was won in them; what was bought is no part of that.
    bool HasMoreThan(const Lineage& other) const {
        return map > other.map || heroes > other.heroes || rubies > other.rubies || topaz > other.topaz;
    }

  private:
    using Days = OrderedMap<std::string, int>;
    bool Includes(const Lineage& other) const;
    // Without anything that other copies could not have by themselves.
    void AddUnplayedDay();
    bool IsPreferredTo(const Lineage& other) const;

    std::string game;
    // The days on which it was played, each under a name that is drawn by lot, with the steps of that day. A
    // copy knows the one that it comes from by its last day.
    Days days;
    Days leftBehind;  // the last days of games that he has not gone on with
    int64_t lastDay = 0;
    bool isUnplayedCopy = false;
    int64_t gains = 0;  // all that he ever got
    std::string state;  // of what was done, at the last step
};
