// Whose game this is, and which copy of it is newer. Nobody else decides that, and no game is replaced
// elsewhere: whoever signs in or out, saves or restores asks here.
//
// Who has just signed in, and finds in the cloud ...
//     nothing                                 goes on, and his game is saved there
//     the same game                           goes on with the copy that has got further
//     a game, and has none here yet           goes on with that one
//     another game of his, or both went on    chooses, with both side by side, or signs out again
//
// Where a game lies that somebody would miss, he first says whether it is his. If not, he has one of his own,
// and finds this one again when he signs out. He is not asked when it is known to be his, nor when he has a
// game and this one's player has only just signed out.
//
// What loses is kept. The game that was here before he signed in waits in a drawer of this device until he
// signs out; an earlier game of his own lies beside his backup. The account's page brings back both, and for
// a game that is not his it signs him out. Until he has chosen, the game in hand is saved beside the other,
// and each of his devices asks him.
//
// What he has paid for, won and redeemed follows his account: all copies of a game share it, and when the
// account goes on with another game, what he has not spent comes to that one and leaves the other, on
// whatever devices that lies (Loans). Who signs out leaves it behind.
//
// What was bought while nobody was signed in belongs to the game in which it was bought, and that to whoever
// said last, on the device where it lies, that it is his. The account of whoever had said so before gives up
// what was bought until then (Loans).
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
    std::string deviceTitle, cloudTitle, exit;  // keys of texts
    std::string account;            // whose the game in hand is, when he has to sign out for the other one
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
    // He has signed out: the game from before comes back. If he has played that one, it goes on as it is now,
    // unless he has bought something in it, which stays with his account.
    void Leave();
    bool isDeleted = false;  // his game is, so the next Leave() keeps no copy
    static bool GoesOnWithoutAccount();
    // He has signed out and played on: none of that reaches the cloud.
    static bool IsNoLongerSaved();
    // The game from before, as its owner knows it; none when there is nothing in it.
    static std::optional<Lineage> GameFromBefore();
    // It lives on in the game in hand.
    static bool IsFromBefore();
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
    void Claim(const Callback<Entry>& answer, Action then);
    void ClaimAndLeave(const CloudGame& theirs, Callback<Entry> answer);
    void SignInWith(const CloudGame& theirs, Callback<Entry> answer);
    void Adopt(const CloudGame& replaced, Callback<Entry> answer);
    void BeginNew(Callback<Entry> answer);
    bool Replace(const CloudGame& game, const std::optional<CloudGame>& left);
    Routine IEFollow();
    void Follow(const CloudGame& found);
    // The game in hand is the one that his account goes on with, by the last look.
    bool IsLatest() const { return lastSeen.isKnown && lastSeen.MayBeReplaced(); }
    void FindUndecided();
    void OnChosen(bool isSaved);
    void TakeAlong(const std::vector<CloudGame>& leftBehind);
    void GiveUpClaims();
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
