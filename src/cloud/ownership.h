// Whose game this is, and which copy of it is newer. Nobody else decides that, and no game is replaced
// elsewhere: whoever signs in or out, saves or restores asks here.
//
// Nobody loses anything by what somebody else answers: what lies on a device belongs to the device, and
// whoever takes it along gets a copy.
//
// Who signs in, and finds on the device ...      in his account nothing        another game
//     nothing                                    begins                        goes on with that one
//     his game (he has played it signed in)      goes on, it is saved          the one that is further; where
//                                                                              both went on, he chooses
//     a game that somebody would miss:
//     "Yes, mine"                                goes on with a copy           chooses
//     "No, not mine"                             begins                        goes on with that one
//
//     He is not asked for an account's game whose player has only just signed out, when he has one of his
//     own. The copy has all its money, for three accounts. Any other gets no more than a new game has. What
//     was paid in a game that he does not choose comes along if it is his, and else stays there.
//
// Who signs out ...
//     has played the device's game here          it goes on as it is now, and his account keeps a copy
//     has not                                    it is as it was; if he had said that it was his, he is asked
//                                                again, and "No" gives him back what he had before
//
// Who deletes his game deletes it here and in the cloud, but not a game of the device that he has never
// played.
//
// In his own account nothing is lost either: what he does not choose lies beside his backup, and the
// account's page brings it back. Until he has chosen, the game in hand is saved beside the other, and each of
// his devices asks him. What he has paid for, won and redeemed follows him: all copies of a game share it,
// and when he goes on with another one, what he has not spent comes to that and leaves the first (Loans).
#pragma once
#include "engine/scene/routine.h"
#include "platform/service.h"
#include "player/purse.h"

// A game as the cloud keeps it.
struct CloudGame {
    bool isKnown = false;     // the cloud has answered
    std::string packed;       // as it lies there; empty: there is none
    std::string copy;         // unpacked; empty also when it cannot be read
    bool isForLater = false;  // only a later version can read it
    Lineage lineage;
    Kin ours = Kin::Newer;    // how the game in hand stands to it, by what he has chosen
    bool livesOn = false;     // in the game in hand
    bool isNext = false;      // he has gone on with it elsewhere: this device follows without a question
    bool isEarlier = false;   // it is not his backup, but waits beside it or on this device
    bool isOnDevice = false;  // since before he signed in
    bool isAnothers = false;  // he has never said that it is his
    bool isDeleted = false;   // the game in hand is, with another device

    static CloudGame Unpack(const std::string& packed);
    static CloudGame InHand();
    static CloudGame New();  // of whoever begins
    // With that much less money, which it lends.
    CloudGame Lending(const Purse& money) const;
    // With that much more, and it lends nothing any more.
    CloudGame With(const Purse& money) const;
    // As an earlier game, though it lives on in the one in hand.
    CloudGame Apart() const;
    // Anew, when the game in hand has gone on.
    void Compare();
    bool IsReadable() const { return !copy.empty(); }
    bool HasNothing() const { return packed.empty() || (IsReadable() && lineage.IsNew()); }
    // The game in hand has all that is in it, or was chosen in its place.
    bool MayBeReplaced() const {
        return !isDeleted && (packed.empty() || (!isForLater && (ours == Kin::Same || ours == Kin::Newer)));
    }
};

// Both games side by side. Until he answers nothing is saved and nothing is lost.
struct GameChoiceData {
    Lineage device, cloud;
    std::string deviceTitle, cloudTitle, exit, hint = "social/which_game_hint";  // keys of texts
    bool isAnothers = false;        // the other one is: he has to sign out for it
    Callback<bool> callbackBackup;  // true: the game in hand is backed up; false: the other one goes on
    Action neither;                 // also for the back key
    Action next;                    // in its place, for the third button
};

class Ownership final : public Referable {
  public:
    static Ownership& Instance() { return Scene().Service<Ownership>(); }
    Ownership();

    // ---- coming and going ----
    // An account is known on this device, since now or for long. Done: the game in hand is his.
    enum class Entry { Done, Refused, NotReached };
    void Enter(Callback<Entry> answer);
    // For the next one who signs in to get his game back: an account without one is left again, and
    // `lacksGame` gets its name.
    void Seek(Callback<const std::string&> lacksGame) { seeker = std::move(lacksGame); }
    // He has signed out: the game of the device comes back.
    void Leave();
    bool isDeleted = false;       // his game is, so the next Leave() keeps no copy
    std::string_view farewell{};  // key of a text for the title, after the next one
    // It goes on as the game in hand is now, because that was played here.
    static bool StaysOnDevice();
    // He has signed out and played on: none of that reaches the cloud.
    static bool IsNoLongerSaved();
    // The game from before, as its owner knows it; none when there is nothing in it.
    static std::optional<Lineage> GameFromBefore();
    // With the game in hand, in which it lives on. What he has only taken along stays.
    static bool IsDeletedWithIt();
    static void DeleteGameFromBefore();

    // ---- the game in hand, and that in the cloud ----
    void Look(Callback<const CloudGame&> answer);
    // Takes the place of the game in hand, which is kept. The title opens when it is done.
    void GoOnWith(const CloudGame& game, Callback<bool> done, std::string_view told = {});
    // It is left alone until he has the version for it.
    static void AskForUpdate();
    static GameChoiceData Beside(const CloudGame& other);
    // Which of both he wants; the answer is followed. `exit` is the key of the third button's text.
    void Ask(const CloudGame& found, const std::string& exit);
    // Earlier games of his, the latest first, but for those that live on in this one; and another's that
    // waits here. False: nobody knows.
    void FindEarlier(Callback<bool, const std::vector<CloudGame>&> answer);
    // A backup has met this one in the cloud.
    void Note(const CloudGame& found);
    // He has to choose between the game in hand and this one.
    CloudGame other;
    bool HasToChoose() const { return other.IsReadable() || other.isForLater || other.isDeleted; }
    Signal<> choiceChanged;
    // For whoever leaves, or comes home: writes what has changed since it was written last.
    void SaveChanges(const std::string& reason);
    // There is something new to save, and nobody has saved anything else since the last look.
    bool MaySaveUnseen() const;
    void NoteSaved(const CloudGame& game);
    // What remains of that one when the game in hand takes its place: what this one has lent comes back to
    // it.
    static CloudGame Remains(const CloudGame& replaced);
    // As soon as they are kept.
    static void TakeOver(const CloudGame& replaced);

  private:
    void Receive(CloudGame theirs, Callback<Entry> answer);
    void Choose(const CloudGame& theirs, Callback<Entry> answer);
    void AskWhetherHis(Callback<bool> answer, Action neither);
    void AskWhich(const CloudGame& theirs, Callback<Entry> answer);
    void Prefer(CloudGame game, CloudGame left, bool wasLatest,
                Callback<const CloudGame&, Callback<Entry>> then, Callback<Entry> answer);
    void PutRight(const CloudGame& tried, Callback<Entry> answer);
    void SignInWith(const CloudGame& theirs, Callback<Entry> answer);
    void Adopt(const CloudGame& replaced, Callback<Entry> answer);
    bool Replace(const CloudGame& game, const std::optional<CloudGame>& left);
    Routine IEFollow();
    void Follow(const CloudGame& found);
    // The game in hand is the one that his account goes on with, by the last look.
    bool IsLatest() const { return lastSeen.isKnown && lastSeen.MayBeReplaced(); }
    void FindUndecided();
    void OnChosen(bool isSaved);
    void TakeAlong(const std::vector<CloudGame>& leftBehind);
    static void LeaveOnDevice();
    void SetOther(CloudGame game);
    void AskWhetherToDelete();
    void OnPaused(bool isAway);
    void LookAgain();

    Callback<const std::string&> seeker;
    bool isBehind = false;
    std::optional<Lineage> inCloud;  // by the last look in this stay, when it was ours
    std::string written;             // the last copy that was sent
    CloudGame lastSeen;              // his backup, at the last look or since it was written
};

// By which each of his devices knows that this game was deleted (CloudPrize).
std::string DeletionOf(const Lineage& game);

// The title reads the player anew, and tells him that text. No screen may be used until then, but a notice
// may be read to its end.
void GoBackToTitle(std::string_view told = {});
