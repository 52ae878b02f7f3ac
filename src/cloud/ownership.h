// Whose game this is, and which copy of it is newer: conflicts of saved games are settled here. Nobody else
// decides that, and no game is replaced elsewhere: whoever signs in or out, saves or restores asks here.
//
// 1. What lies on a device stays there. Who signs in and says that it is his plays on with a copy, and
//    when he signs out the game is there as it was, money and all. So nobody loses anything by what
//    somebody else answers or spends.
// 2. Each game of his stays in his account, whatever he answers. He goes on with one of them, and the
//    account's page brings the others back. One in which he has won nothing gives way by itself to one in
//    which he has. Only of many copies of one game the oldest may go. Who was left with a device on which
//    somebody was still signed in, and has played on, finds that on its page, too, when nobody is signed in.
// 3. What he has paid for, won and redeemed is in the game that he goes on with, once, and what is left of
//    its money has come from the others (Loans): what was spent in one of them or in another copy is
//    spent. What was bought belongs to the account that was signed in, or else to that of the phone on which
//    it was paid, however late that comes. Two others who take this game along before that one have it, too,
//    but in no other game of theirs (ReceiptNote).
//    Nobody can tell what came of a purchase from what was won. So a game in which others have paid for
//    something stays where it is, and only its maps go along, and what he has paid for in it himself. Whoever
//    has won maps of his own chooses whether he wants these.
// 4. "Yes, it is his" can be taken back until he plays that game, or chooses between it and another one:
//    unless all in it is paid by him he is asked again, and "No" gives him back what he had before. Who goes
//    on with another game of his has left that of the device to whoever plays there.
//
// He is asked only where the answer matters: whose the device's game is, when somebody would miss it and he
// has not played it in his account, and which one he wants, when both are his and each has gone on, or when
// something was spent or lost in the device's while he was signed out. Who comes and goes with a game of his
// own is not asked each time for that of the player who has just signed out.
// Until he has chosen, the game in hand is saved beside the other, and each of his devices asks him.
//
// Who deletes his game deletes it here and in the cloud, with all others of his account. His other devices
// ask him whether it goes there, too, also where he has signed out and comes back. Where he has begun another
// one since, the deleted one stays as it is, and comes into his account again only when he says so. The game
// from before he signed in has a question of its own, and stays when somebody else may miss it.
#pragma once
#include "engine/scene/routine.h"
#include "platform/service.h"
#include "player/purse.h"

// A copy that stands so to another one lacks nothing that is in it.
constexpr bool HasAll(CopyRelation kin) { return kin == CopyRelation::Same || kin == CopyRelation::Newer; }

// A game as the cloud keeps it.
struct SavedGame {
    bool isKnown = false;            // the cloud has answered
    std::string packed;              // as it lies there; empty: there is none
    std::string copy;                // unpacked; empty also when it cannot be read
    bool needsLaterVersion = false;  // only a later version can read it
    Lineage lineage;
    Loans loans;
    CopyRelation ours = CopyRelation::Newer;  // how the game in hand stands to it, by what he has chosen
    bool isContained = false;                 // in the game in hand
    // He has gone on with it elsewhere: this device follows without a question.
    bool isPlayedOnElsewhere = false;
    // This device has gone on, and nothing was done in it but to buy something.
    bool hasOnlyPurchases = false;
    bool isEarlier = false;   // it is not his backup, but waits beside it or on this device
    bool isOnDevice = false;  // for whoever is not signed in
    bool isDeleted = false;   // the game in hand is, with another device

    static SavedGame Unpack(const std::string& packed);
    static SavedGame Current();
    static SavedGame OfNewPlayer();  // of whoever begins
    // With that much less money, which it lends.
    SavedGame WithMoneyLent(const Purse& money) const;
    // With that much more, and it lends nothing any more.
    SavedGame WithMoneyAdded(const Purse& money) const;
    // As an earlier game, though it lives on in the one in hand.
    SavedGame AsEarlierGame() const;
    // It goes on with the stars that were won there.
    SavedGame WithMapsOf(const SavedGame& other) const;
    // He will be asked whether he goes on with it.
    SavedGame AsUndecided() const;
    // Anew, when the game in hand has gone on.
    void CompareWithCurrent();
    void FindOnlyPurchases();
    bool IsReadable() const { return !copy.empty(); }
    bool IsEmptyOrNew() const { return packed.empty() || (IsReadable() && lineage.IsNew()); }
    // The game in hand has all that is in it, or was chosen in its place.
    bool MayBeReplaced() const {
        return !isDeleted && (packed.empty() || (!needsLaterVersion && HasAll(ours)));
    }
};

// Both games side by side. Until he answers nothing is saved and nothing is lost.
struct GameChoiceData {
    Lineage device, cloud;
    std::string deviceTitle, cloudTitle, exit, hint = "social/which_game_hint";  // keys of texts
    Callback<bool> callbackBackup;  // true: the game in hand is backed up; false: the other one goes on
    Action neither;                 // also for the back key
    Action next;                    // in its place, for the third button
};

class Ownership final : public Referable {
  public:
    static Ownership& Instance() { return World::Instance().Service<Ownership>(); }
    Ownership();

    // ---- coming and going ----
    // An account is known on this device, since now or for long. Done: the game in hand is his. AtTitle: so
    // is another one, with which the title opens. It has doors of its own, so nothing opens that he was on
    // his way to.
    enum class SignInResult { Done, AtTitle, Refused, NotReached };
    void EnterAccount(Callback<SignInResult> answer);
    // For the next one who signs in to get his game back: an account without one is left again, and
    // `lacksGame` gets its name.
    void LeaveAccountWithoutGame(Callback<const std::string&> lacksGame) {
        onAccountWithoutGame = std::move(lacksGame);
    }
    // He has signed out: the game of the device comes back.
    void LeaveAccount();
    bool isDeleted = false;  // his game is, so the next LeaveAccount() keeps no copy
    // Nobody is signed in: the game of the device, and how it was played on in an account, change places.
    // What that account has paid for stays with it.
    void SwapWithGameInAccount();
    // The game was in an account that has signed out here, and he has played on: none of that reaches the
    // cloud.
    static bool IsNoLongerSaved();
    // It is in one that was signed out here.
    static bool IsInAnAccount(const Lineage& game);
    // No account has all that was bought in the game in hand.
    static bool IsPaidOnlyHere();
    // The key of a text: what he gains by it.
    static std::string WhySignIn();
    // Nobody is signed in: what an account has that was signed out here, and this game has not.
    static std::optional<Lineage> GameInAccount();
    // The game from before, as its owner knows it; none when there is nothing in it.
    static std::optional<Lineage> GameFromBefore();
    // It may be his as well: he has gone on with it.
    static bool MayOwnGameFromBefore(const Lineage& before);
    // Somebody else's game waits here: whoever is signed in buys for himself.
    static bool IsVisitor();
    // That account has signed out here, and goes on with another game.
    static bool WasVisitor(const std::string& account);
    // Whether it goes, too, when he deletes his. Nothing is deleted before he has answered.
    void AskToDeleteGameFromBefore(Callback<bool> answer, Action neither);
    static void DeleteGameFromBefore();
    // He goes on with it when he has signed out, and is asked whose it is when he signs in again.
    static void ChooseGameFromBefore();
    // Where something waits for that game while it lies on this device behind an account; empty: it does not.
    static std::string KeyPrefixOnDevice(const std::string& game);

    // ---- the game in hand, and that in the cloud ----
    void ReadGameInCloud(Callback<const SavedGame&> answer);
    // Takes the place of the game in hand, which is kept in his account when it is in it, or his, too. The
    // title opens when it is done.
    void SwitchToGame(const SavedGame& game, Callback<bool> done, std::string_view told = {},
                      bool isOtherHis = false);
    // The game in hand takes the place of one without anything in it, which he had chosen before: the later
    // choice counts.
    static void NoteReplaced(const SavedGame& found);
    // It is left alone until he has the version for it.
    static void AskForUpdate();
    static GameChoiceData MakeGameChoice(const SavedGame& other);
    // Which of both he wants; the answer is followed. `next` shows him more of his games, and gets what
    // follows when he wants none of them now.
    void AskToChooseGame(const SavedGame& found, Callback<const Action&> next = {});
    // In place of that one, and of whatever is in the cloud.
    void ChooseCurrentGame(const SavedGame& over);
    // Earlier games of his, the latest first, but for those that live on in this one; and another's that
    // waits here. When nobody is signed in: how the device's game was played on. False: nobody knows.
    void FindEarlierGames(Callback<bool, const std::vector<SavedGame>&> answer);
    // Without copies that look like the game in hand, or like each other, and have nothing more.
    static std::vector<SavedGame> LeaveOutEqualGames(const std::vector<SavedGame>& games);
    // A backup has met this one in the cloud.
    void NoteGameInCloud(const SavedGame& found);
    // He has to choose between the game in hand and this one.
    SavedGame otherGame;
    bool HasToChoose() const {
        return otherGame.IsReadable() || otherGame.needsLaterVersion || otherGame.isDeleted;
    }
    Signal<> choiceChanged;
    // What he has bought has gone along with the other one since he was asked.
    bool HasLentSinceAsked() const;
    // Nothing that he does is saved before he has said whether his game is to go, too. So he is asked at each
    // start, and when he has paid for something since.
    bool HasToAskWhetherToDelete() const;
    // For whoever leaves, or comes home: writes what has changed since it was written last.
    void SaveChanges(const std::string& reason);
    // The game in hand is the one that his account goes on with, by the last look.
    bool IsGameOfAccount() const { return lastInCloud.isKnown && lastInCloud.MayBeReplaced(); }
    // The cloud has all that is in the game in hand.
    bool IsSaved() const;
    // There is something new to save, and nobody has saved anything else since the last look.
    bool CanSaveWithoutOverwriting() const;
    const std::string& LastInCloud() const { return lastInCloud.packed; }
    void NoteSaved(const SavedGame& game);
    // What remains of that one when the game in hand takes its place: what this one has lent comes back to
    // it.
    static SavedGame WithLoansReturned(const SavedGame& replaced);
    // As soon as they are kept.
    static void TakeMoneyOfReplaced(const SavedGame& replaced);

  private:
    void ReceiveGameOfAccount(const SavedGame& theirs, Callback<SignInResult> answer);
    void FindLatestGame(const SavedGame& theirs, Callback<SignInResult> answer);
    void ChooseGameAtSignIn(SavedGame theirs, Callback<SignInResult> answer);
    void AskWhoseItIs(const SavedGame& theirs, bool isTried, Callback<bool> answer, Action neither);
    void ChooseBetweenBoth(const SavedGame& theirs, Callback<SignInResult> answer);
    void AskToChooseAtSignIn(const SavedGame& theirs, Callback<SignInResult> answer);
    void AskWhichGameAtSignIn(GameChoiceData question, Callback<SignInResult> answer);
    void TakeMapsAlong(const SavedGame& own, Callback<SignInResult> answer);
    void SignInPreferring(const SavedGame& game, const SavedGame& left, Callback<SignInResult> answer,
                          std::string_view told);
    void UndoWrongOwner(const SavedGame& tried, Callback<SignInResult> answer);
    void SignInWith(const SavedGame& theirs, Callback<SignInResult> answer, bool isOtherHis = false,
                    std::string_view told = {});
    void GiveCurrentGameToAccount(const SavedGame& replaced, Callback<SignInResult> answer);
    bool ReplaceCurrentGame(const SavedGame& game, const std::optional<SavedGame>& left);
    void FollowSoon();
    void LookAgain();
    Routine SwitchWhenOnMapOrTitle();
    void SwitchToGameInCloud(const SavedGame& found);
    void FollowGame(const SavedGame& found);
    void FindUndecidedGame();
    void ReadEarlierGames(Callback<bool> answer);
    void FindLaterCopy(Callback<const SavedGame&> answer);
    void OnChosen(bool isSaved);
    void SaveChoiceAgain();
    void MovePurchasesHere(std::vector<SavedGame> games);
    static void SavePlayedOnCopy();
    static void LoadGameOfDevice();
    void SetOtherGame(SavedGame game);
    void AskWhetherToDelete();
    void OnBackgroundChanged(bool isAway);
    void ReadGameInCloudAgain();

    Callback<const std::string&> onAccountWithoutGame;
    bool isBehind = false;
    std::optional<int> purchasesWhenAsked;  // whether his game is to go, too
    std::string written;                    // the last copy that was sent
    SavedGame lastInCloud;                  // his backup, at the last look or since it was written
    std::vector<SavedGame> earlierGames;    // beside it in the cloud, at the last look
    bool hasReadCloud = false;              // since he has come here
};

// By which each of his devices knows that this game was deleted (CloudClaim).
std::string DeletionOf(const Lineage& game);

// The title reads the player anew, and tells him that text. No screen may be used until then, but a notice
// may be read to its end.
void GoBackToTitle(std::string_view told = {});
