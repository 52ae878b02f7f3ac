// Whose game this is, and which copy of it is newer. Nobody else decides that, and no game is replaced
// elsewhere: whoever signs in or out, saves or restores asks here.
//
// Who has just signed in, and finds in the cloud ...
//     nothing                                 goes on, and his game is saved there
//     the same game                           goes on with the copy that has got further
//     a game, and has none here yet           goes on with that one
//     another game, or both were played on    chooses, with both side by side, or signs out again
//
// What loses is kept. The game that was here before he signed in waits in a drawer of this device until he
// signs out; an earlier game of his own lies beside his backup, and the account's page brings it back. What
// he has paid for, won and redeemed goes with him, whichever game he chooses (BaseUser::TakeReceipts).
#pragma once
#include "engine/scene/routine.h"
#include "platform/service.h"
#include "player/lineage.h"

// A game as the cloud keeps it.
struct CloudGame {
    bool isKnown = false;     // the cloud has answered
    std::string packed;       // as it lies there; empty: there is none
    std::string copy;         // unpacked; empty also when it cannot be read
    bool isForLater = false;  // only a later version can read it
    Lineage lineage;
    Kin ours = Kin::Newer;  // how the game in hand stands to it

    static CloudGame Unpack(const std::string& packed);
    static CloudGame InHand();
    // Anew, when the game in hand has gone on.
    void Compare();
    bool IsReadable() const { return !copy.empty(); }
    // The game in hand has all that is in it.
    bool MayBeReplaced() const {
        return packed.empty() || (!isForLater && (ours == Kin::Same || ours == Kin::Newer));
    }
};

// Both games side by side. Until he answers nothing is saved and nothing is lost.
struct RequirePopBackupData {
    Lineage device;
    std::optional<Lineage> cloud;   // none: a new game
    std::string cloudTitle, exit;   // keys of texts
    Callback<bool> callbackBackup;  // true: the game in hand is backed up; false: the other one goes on
    Action neither;
};

class Ownership final : public Target {
  public:
    static Ownership& Instance() { return Scene().Service<Ownership>(); }
    Ownership();

    // ---- coming and going ----
    // An account is known on this device, since now or for long. Done: the game in hand is his.
    enum class Entry { Done, Refused, NotReached };
    void Enter(Callback<Entry> answer);
    // He has signed out: the game from before comes back.
    void Leave();
    bool isDeleted = false;  // his game is, so the next Leave() keeps no copy
    // What Leave() brings back, as its owner knows it; none when there is nothing in it.
    static std::optional<Lineage> GameFromBefore();
    static void DeleteGameFromBefore();

    // ---- the game in hand, and that in the cloud ----
    void Look(Callback<const CloudGame&> answer);
    // Takes the place of the game in hand, which is kept. The title opens when it is done.
    void GoOnWith(const CloudGame& game, Callback<bool> done);
    // It is left alone until he has the version for it.
    static void AskForUpdate();
    // Which of both he wants; the answer is followed. `exit` is the key of the third button's text.
    void Ask(const CloudGame& found, const std::string& exit);
    // Earlier games of his, the latest first, but for those that live on in this one. False: nobody knows.
    void FindEarlier(Callback<bool, const std::vector<CloudGame>&> answer);
    // A backup has met this one in the cloud.
    void Note(const CloudGame& found);
    // The last of these.
    CloudGame other;
    // For whoever leaves, or comes home: writes what the cloud does not have yet.
    void SaveChanges(const std::string& reason);
    // There is something new to save, and nobody has saved anything else since the last look.
    bool MaySaveUnseen() const;
    void NoteSaved(const CloudGame& game);

  private:
    void Receive(CloudGame theirs, Callback<Entry> answer);
    void Choose(const CloudGame& theirs, Callback<Entry> answer);
    void Adopt(const CloudGame& replaced, Callback<Entry> answer);
    void BeginNew(Callback<Entry> answer);
    bool Replace(const CloudGame& game);
    Routine IEFollow();
    void Follow(const CloudGame& found);
    void OnPaused(bool isAway);

    bool isBehind = false;
    std::optional<Lineage> inCloud;  // by the last look in this stay, when it was ours
    CloudGame lastSeen;              // as it lay there at the last look or backup
};

// The title reads the player anew. No screen may be used until then, but a notice may be read to its end.
void GoBackToTitle();
