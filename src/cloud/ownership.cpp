#include "cloud/ownership.h"

#include <nlohmann/json.hpp>
#include <set>

#include "cloud/auth.h"
#include "cloud/cloud_claim.h"
#include "cloud/cloud_steps.h"
#include "cloud/cloud_wait.h"
#include "cloud/player_cloud.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/storage/preferences.h"
#include "framework/device/connectivity.h"
#include "framework/device/device.h"
#include "framework/device/social_links.h"
#include "framework/events/event_manager.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/outcome_sound.h"
#include "framework/text/security_helper.h"
#include "framework/text/text_codec.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "player/saved_copy.h"
#include "player/taken_receipts.h"

using SignInResult = Ownership::SignInResult;

// In the game in hand.
static bool IsContainedInCurrentGame(const Lineage& game) {
    return HasAll(BaseUser::Instance().Lineage.CompareTo(game));
}

// Where the game waits that was here before anybody signed in.
static constexpr const char* kDeviceDrawer = "";
// And how it was played on in an account, by whoever was signed in last.
static constexpr const char* kPlayedOnDrawer = "played on";

// The screen is covered so long while one game takes the place of the other. A slow cloud answers four times.
static constexpr float kMostSeconds = 30;

// The account in which the game in hand has been saved.
static constexpr std::string_view kSavedFor = "saved_for";

// The game of the device, when he has said that it is his and goes on with another one. At his next sign-in
// that no longer counts: whoever has played it since may be somebody else.
static constexpr std::string_view kClaimedGame = "claimed_game";

// He has signed out with something that the cloud lacks.
static constexpr std::string_view kUnsaved = "unsaved";

std::string DeletionOf(const Lineage& game) { return "deleted " + game.Game(); }

static std::string& CurrentOwner() { return BaseUser::Instance().UserInfoData.token_id; }

static bool IsOnMapOrTitle() {
    const SSSceneManager& scenes = SSSceneManager::Instance();
    const std::string shown = scenes.GetCurrentScreen();
    return (shown == SceneNameConstants::WORLD_MAP || shown == SceneNameConstants::MAIN_MENU) &&
           !scenes.IsShowLoading() && !scenes.IsBusy();
}

// With whatever lies in the drawers.
static void SaveAtOnce() {
    if (!AutoSaveData::Instance().SaveToDisk()) Log::Warning("[Cloud] the game is not on the disk yet");
}

static Routine GoBackToTitle(std::string told) {
    SSSceneManager& scenes = SSSceneManager::Instance();
    scenes.ShowLoading(0, 0, false);
    co_await RealSeconds(0.5f);
    while (scenes.IsSceneInAnyStack(SceneNameConstants::NOTIFY_POPUP)) co_await NextFrame();
    scenes.HideLoading();
    if (scenes.GetCurrentScreen() == SceneNameConstants::MAIN_MENU)
        scenes.Reset();
    else
        scenes.Screen(SceneNameConstants::MAIN_MENU);
    if (told.empty()) co_return;
    co_await NextFrame();
    co_await Until([] { return !LoadingBar::Instance().IsShowLoading() && IsOnMapOrTitle(); });
    if (scenes.GetCurrentScreen() == SceneNameConstants::MAIN_MENU)
        OutcomeSound::Done(LocalizeUtils::GetText(told));
}
void GoBackToTitle(std::string_view told) {
    // Whoever begins would pass it on the way to his first battle, and read nothing.
    if (!told.empty()) Preferences::Instance().SetInt(PlayerPrefsConstants::PLAY_FIRST_TUT, 1);
    World::Instance().Start(GoBackToTitle(std::string(told)));
}

// They knew their backups by digests.
static bool IsOfFirstGames(const std::string& packed) {
    constexpr std::string_view kSeen = "backup_seen", kSent = "backup_sent";
    const std::string digest = SecurityHelper::HashHelper::HashSHA256(packed);
    const Preferences& kept = Preferences::Instance();
    return digest == kept.GetText(kSeen) || digest == kept.GetText(kSent);
}

SavedGame SavedGame::Unpack(const std::string& packed) {
    SavedGame game{.isKnown = true, .packed = packed};
    if (packed.empty()) return game;
    try {
        const std::string copy = StringCompressor::DecompressString(packed);
        game.needsLaterVersion = UnknownFields::NeedsUpdate(copy);
        const Lineage lineage = BaseUser::LineageOf(copy);
        game.lineage = lineage;
        game.loans = Loans::Of(lineage);
        if (!game.needsLaterVersion) game.copy = copy;
    } catch (const std::exception& e) {
        Log::Info(std::string("[CLOUD] a backup cannot be read: ") + e.what());
    }
    game.CompareWithCurrent();
    return game;
}

static bool LooksSame(const Lineage& game, const Lineage& other) {
    return game.map == other.map && game.heroes == other.heroes && game.purchases == other.purchases &&
           Purse::Of(game) == Purse::Of(other);
}

// Nobody has won anything in it, though he may have bought something.
static bool IsAtBeginning(const Lineage& game) {
    return game.map == 0 && game.heroes <= Lineage::OfNewGame().heroes;
}

void SavedGame::CompareWithCurrent() {
    hasOnlyPurchases = false;
    if (packed.empty()) return;
    const Lineage& here = BaseUser::Instance().Lineage;
    const bool isKnown = lineage.Game().empty() && IsOfFirstGames(packed);
    CopyRelation kin = isKnown ? CopyRelation::Newer : here.CompareTo(lineage);
    const bool isInAccount = !CurrentOwner().empty() && CurrentOwner() == Auth::GetUserId();
    // He has taken the one in hand for his, and has said elsewhere that it is not.
    const bool isTakenBack = isInAccount && here.isTried && kin == CopyRelation::Stranger &&
                             here.CompareByChoice(lineage) == CopyRelation::Older;
    if (IsEmptyOrNew() && !isTakenBack && kin != CopyRelation::Same && kin != CopyRelation::Older)
        kin = CopyRelation::Newer;
    isContained = HasAll(kin);
    ours = isContained ? kin : here.CompareByChoice(lineage);
    // Nobody is led back, or into another game, without being asked: a friend may have chosen it. But of two
    // copies that look the same he could not choose one.
    isPlayedOnElsewhere =
        kin == CopyRelation::Older ||
        (kin == CopyRelation::Diverged &&
         (LooksSame(lineage, here) || (ours == CopyRelation::Older && lineage.map >= here.map)));
    // And nobody misses a game in which he has won nothing, unless he has begun it on purpose.
    if (kin == CopyRelation::Stranger && ours != CopyRelation::Newer && isInAccount && IsAtBeginning(here) &&
        !IsAtBeginning(lineage))
        isPlayedOnElsewhere = true;
    if (isTakenBack) isPlayedOnElsewhere = true;
}

static SavedGame FromCopy(const std::string& copy) {
    return SavedGame::Unpack(StringCompressor::CompressString(copy));
}

static SavedGame ChangeMoney(const SavedGame& game, const Purse& money, const Purse& lent) {
    Loans loans = game.loans;
    if (money == Purse() && lent == loans.Lent()) return game;
    loans.SetLent(lent);
    return FromCopy(loans.CopyWithLoans(game.copy, money));
}
SavedGame SavedGame::WithMoneyLent(const Purse& money) const {
    return ChangeMoney(*this, Purse() - money, loans.Lent() + money);
}
SavedGame SavedGame::WithMoneyAdded(const Purse& money) const { return ChangeMoney(*this, money, {}); }

static SavedGame ChangeLineage(const SavedGame& game, void (*change)(Lineage& lineage)) {
    Lineage lineage = BaseUser::LineageOf(game.copy);
    if (lineage.Game().empty()) return game;  // one of the first
    change(lineage);
    return FromCopy(BaseUser::CopyWithLineage(game.copy, lineage));
}
SavedGame SavedGame::AsEarlierGame() const {
    return ChangeLineage(*this, [](Lineage& lineage) { lineage.GoOnApart(); });
}
SavedGame SavedGame::AsUndecided() const {
    return ChangeLineage(*this, [](Lineage& lineage) { lineage.isUndecided = true; });
}
SavedGame SavedGame::WithMapsOf(const SavedGame& other) const {
    const std::string all = BaseUser::CopyWithStarsOf(copy, other.copy);
    return all == copy ? *this : FromCopy(all).AsEarlierGame();
}

SavedGame SavedGame::OfNewPlayer() {
    Lineage game = Lineage::OfNewGame();
    game.BecomeNewGame();
    return FromCopy(BaseUser::CopyWithLineage("{}", game));
}

SavedGame SavedGame::Current() {
    BaseUser::Instance().Lineage.Update();
    return FromCopy(BaseUser::Instance().CopyForCloud());
}

// The loans that the latest game knows of, for a copy of one that has received this: of a purchase that it
// has never seen it has lent nothing.
static Loans LoansFor(const Lineage& game, const ShopData& received, const SavedGame& latest) {
    Loans loans = latest.loans;
    Purse* lent = loans.lenders.Find(game.Game());
    if (!lent) return loans;
    const ShopData known = BaseUser::ShopOf(latest.copy);
    ShopData::Receipts shared;
    for (const auto& [id, what] : known.LastReceipts())
        if (received.HasReceived(id)) shared[id] = what;
    *lent = lent->LimitedTo(received.MoneyOf(shared).value_or(*lent));
    return loans;
}

// What that game still has, though it has gone along to the one that he has gone on with on another device.
static Purse MoneyMovedAway(const Lineage& game, const ShopData& received, const Loans& loans,
                            const SavedGame& latest) {
    return HasAll(game.CompareByChoice(latest.lineage))
               ? Purse()
               : loans.MoneyMovedAway(game, LoansFor(game, received, latest));
}

static SavedGame WithoutMovedMoney(const SavedGame& game, const SavedGame& latest) {
    return game.WithMoneyLent(MoneyMovedAway(game.lineage, BaseUser::ShopOf(game.copy), game.loans, latest));
}
static void RemoveMovedMoney(const SavedGame& latest) {
    Loans loans = Loans::Current();
    const BaseUser& user = BaseUser::Instance();
    const Purse gone = MoneyMovedAway(user.Lineage, user.ShopData, loans, latest);
    if (gone == Purse()) return;
    const Lineage::UncountedChanges isNoStep;
    (Purse() - gone).AddToCurrentGame();
    loans.SetLent(loans.Lent() + gone);
    loans.SaveToCurrentGame();
}

// Both copies of one game have gone on, but in one of them he has only bought something, which comes along,
// or chosen it in place of another game. Of such two he need not choose.
void SavedGame::FindOnlyPurchases() {
    BaseUser& user = BaseUser::Instance();
    if (!IsReadable() || !user.Lineage.IsSameGame(lineage) || isContained) return;
    const bool hasAll = user.Lineage.HasAllPlayedIn(lineage);
    if (hasAll && user.ShopData.ReceiptsOnlyIn(BaseUser::ShopOf(copy), Auth::GetUserId(), true).IsEmpty()) {
        user.Lineage.TakeChoicesOf(lineage);
        return CompareWithCurrent();
    }
    if (isPlayedOnElsewhere || MayBeReplaced()) return;
    hasOnlyPurchases = hasAll;
    isPlayedOnElsewhere = !hasOnlyPurchases && lineage.HasAllPlayedIn(user.Lineage);
}

Ownership::Ownership() { App::backgroundChanged += {this, &Ownership::OnBackgroundChanged}; }

// Whether that game was deleted with another device. One that is his backup or lies among his earlier games
// was not, or he has kept it then, as he has one that is still on the device with which he has deleted it.
static void FindDeletion(const Lineage& game, const Lineage& backup, Callback<bool, bool> answer) {
    if (game.IsSameGame(backup)) return answer(true, false);
    auto hear = [answer, game](ClaimHolder holder) {
        if (holder != ClaimHolder::AnotherDevice) return answer(holder != ClaimHolder::Unknown, false);
        auto look = [answer, game](bool isRead, const std::vector<std::string>& kept) {
            answer(isRead, std::ranges::none_of(kept, [&game](const std::string& packed) {
                       return game.IsSameGame(SavedGame::Unpack(packed).lineage);
                   }));
        };
        PlayerCloud::Instance().ReadEarlierGames({&Ownership::Instance(), "kept", look});
    };
    CloudClaim::FindHolder(DeletionOf(game), {&Ownership::Instance(), "deletion", hear});
}

void Ownership::ReadGameInCloud(Callback<const SavedGame&> answer) {
    auto hear = [this, answer, id = Auth::GetUserId()](bool isRead, const std::string& packed) {
        if (!isRead || id != Auth::GetUserId() || !BaseUser::Instance().CanSave()) return answer(SavedGame());
        const Lineage& here = BaseUser::Instance().Lineage;
        BaseUser::Instance().Lineage.Update();
        if (lastInCloud.isKnown && lastInCloud.packed == packed)
            lastInCloud.CompareWithCurrent();
        else
            lastInCloud = SavedGame::Unpack(packed);
        if (CurrentOwner() == id) {
            RemoveMovedMoney(lastInCloud);
            lastInCloud.FindOnlyPurchases();
        }
        auto see = [this, answer](bool isKnown, bool isDeleted) {
            if (!isKnown) return answer(SavedGame());
            lastInCloud.isDeleted = isDeleted;
            hasReadCloud = true;
            answer(SavedGame(lastInCloud));
        };
        // It was there, or may have been before he signed in.
        const bool mayBeGone =
            CurrentOwner() == id ? Preferences::Instance().GetText(kSavedFor) == id : !here.IsNew();
        mayBeGone ? FindDeletion(here, lastInCloud.lineage, {this, "deleted", see}) : see(true, false);
    };
    PlayerCloud::Instance().ReadBackup({this, "look", hear});
}

// What `from` loses when a game with these loans takes its place again, and what comes to that one: it may
// have spent before it knew of them.
struct ReturnedLoan {
    Purse leaves, comes;
    ReturnedLoan(const SavedGame& game, const SavedGame& from, bool isLatest = true)
        : ReturnedLoan(game.lineage, BaseUser::ShopOf(game.copy), game.loans, from, isLatest) {}
    ReturnedLoan(const Lineage& game, const ShopData& received, const Loans& loans, const SavedGame& from,
                 bool isLatest) {
        if (!isLatest) return;  // it has gone along to another one
        const Loans known = LoansFor(game, received, from);
        const Purse* noted = known.lenders.Find(game.Game());
        const Purse lent = noted ? *noted : loans.Lent();
        leaves = lent.LimitedTo(Purse::Of(from.lineage));
        comes = (leaves - (lent - loans.Lent())).LimitedTo(leaves);
    }
};

// The money of what was paid for in one game and comes along to another one, when so much is `left` there:
// what was spent is spent.
static Purse MoneyOf(const ShopData& paid, const ShopData::Receipts& come, const Purse& left) {
    return paid.MoneyOf(come).value_or(Purse()).LimitedTo(left);  // nobody has noted it of what came long ago
}
// To a copy of the same game it goes along at once, and to another one later (MovePurchasesHere).
static SavedGame WithoutPaid(const SavedGame& from, const Lineage& to, const ShopData& has) {
    if (!from.lineage.IsSameGame(to)) return from;
    const ShopData paid = BaseUser::ShopOf(from.copy);
    const ShopData::Receipts come = has.ReceiptsOnlyIn(paid, Auth::GetUserId(), true);
    return from.WithMoneyLent(MoneyOf(paid, come, Purse::Of(from.lineage)));
}

// A copy that comes from a device does not know what has gone along from another one.
static Purse& NoteLent(Loans& loans, const SavedGame& game) {
    Purse& lent = loans.lenders[game.lineage.Game()];
    const Purse known = game.loans.Lent();
    lent = {std::max(lent.rubies, known.rubies), std::max(lent.topaz, known.topaz)};
    return lent;
}

// `left` is as it is kept. When it was the one that his account went on with, it knows best what the others
// lend.
static void PreferCurrentGameTo(const SavedGame& left, bool wasLatest, bool mayHavePaid = true) {
    BaseUser& user = BaseUser::Instance();
    Loans loans = Loans::Current();
    const Loans known = left.loans;
    if (wasLatest) loans.lenders = known.lenders;
    const Purse* returned = known.lenders.Find(user.Lineage.Game());
    const bool hasMoneyMoved = NoteLent(loans, left) != Purse() || (returned && *returned != Purse());
    loans.lenders.Remove(user.Lineage.Game());
    loans.SaveToCurrentGame();
    user.Lineage.PreferTo(left.lineage, hasMoneyMoved);
    Preferences& kept = Preferences::Instance();
    const std::string& game = left.lineage.Game();
    if (mayHavePaid && !user.IsOwnedBy(game))
        kept.SetText(kReplacedGames, kept.GetText(kReplacedGames) + " " + game);
}

// ---- signing in ----

void Ownership::EnterAccount(Callback<SignInResult> answer) {
    if (CurrentOwner() == Auth::GetUserId()) {
        answer(SignInResult::Done);
        return ReadGameInCloudAgain();
    }
    auto entered = [this, answer](SignInResult entry) {
        onAccountWithoutGame = {};
        answer(entry);
        if (entry == SignInResult::Done || entry == SignInResult::AtTitle) FindUndecidedGame();
    };
    auto hear = [this, done = Callback<SignInResult>(this, "entered", entered)](const SavedGame& found) {
        found.isKnown ? ReceiveGameOfAccount(found, done) : done(SignInResult::NotReached);
    };
    ReadGameInCloud({this, "enter", hear});
}

// He may have signed out here before his game had reached the cloud: now it does. Where he has played on
// elsewhere, too, it waits in his account, and he is asked as soon as he is in it. One that he has deleted
// since does not come into the account again before he has said so, and gives way to the one that he has
// begun then, unless he had been told that it waits here.
void Ownership::ReceiveGameOfAccount(const SavedGame& theirs, Callback<SignInResult> answer) {
    if (theirs.needsLaterVersion) return AskForUpdate(), answer(SignInResult::Refused);
    const std::string left = BaseUser::CopyInDrawer(Auth::GetUserId());
    if (left.empty()) {
        const BaseUser& here = BaseUser::Instance();
        const bool hasNothing =
            theirs.IsEmptyOrNew() && here.Lineage.IsNew() && here.ShopData.CountReceived() == 0;
        return hasNothing ? FindLatestGame(theirs, answer) : ChooseGameAtSignIn(theirs, answer);
    }
    SavedGame here = FromCopy(left);
    here = WithoutMovedMoney(here, theirs);
    const CopyRelation kin =
        theirs.IsEmptyOrNew() ? CopyRelation::Newer : here.lineage.CompareByChoice(theirs.lineage);
    if (kin == CopyRelation::Same || kin == CopyRelation::Older) return ChooseGameAtSignIn(theirs, answer);
    SavedGame latest = here;
    if (kin != CopyRelation::Newer) {
        if (kin == CopyRelation::Stranger || !LooksSame(here.lineage, theirs.lineage))
            here = here.AsUndecided();
        latest = theirs;
        latest.lineage.isUndecided = here.lineage.isUndecided;
    }
    auto kept = [=, this](bool isKept) {
        isKept ? ChooseGameAtSignIn(latest, answer) : answer(SignInResult::NotReached);
    };
    auto see = [=, this](bool isKnown, bool isDeleted) {
        if (!isKnown) return answer(SignInResult::NotReached);
        const std::string unsaved = BaseUser::KeyPrefixOf(Auth::GetUserId()).append(kUnsaved);
        const bool hasAnother = !theirs.IsEmptyOrNew(),
                   isUnsaved = Preferences::Instance().GetInt(unsaved) != 0;
        if (isDeleted && hasAnother && !isUnsaved) return ChooseGameAtSignIn(theirs, answer);
        if (!isDeleted || hasAnother)
            return PlayerCloud::Instance().SaveEarlierGame(here.packed, {this, "left", kept});
        SignInWith(here, answer, false, "social/backup_deleted");
    };
    FindDeletion(here.lineage, theirs.lineage, {this, "gone", see});
}

// Neither the device nor his backup has a game worth the name. Whoever has an earlier one goes on with that,
// unless he has left it for this one.
void Ownership::FindLatestGame(const SavedGame& theirs, Callback<SignInResult> answer) {
    auto hear = [=, this](bool isRead) {
        if (!isRead) return answer(SignInResult::NotReached);
        SavedGame latest;
        bool hasLeftOne = false;
        for (const SavedGame& game : earlierGames) {
            const bool isLeft = theirs.lineage.CompareByChoice(game.lineage) == CopyRelation::Newer;
            hasLeftOne |= isLeft;
            if (!isLeft && game.lineage.playedAt > latest.lineage.playedAt) latest = game;
        }
        if (!latest.IsReadable() && hasLeftOne) return SignInWith(theirs, answer, false, "social/other_kept");
        ChooseGameAtSignIn(latest.IsReadable() ? latest : theirs, answer);
    };
    ReadEarlierGames({this, "latest", hear});
}

// He has played it in his account.
static bool IsPlayedInAccount(const Lineage& game) {
    return game.firstAccount == Auth::GetUserId() && !game.isTried;
}
// Somebody has got somewhere with it.
static bool WouldBeMissed(const Lineage& game) {
    constexpr int kFirstMap = 3;
    return game.map >= kFirstMap || game.purchases > 0;
}

// Something was spent or lost in it since that copy.
static bool HasLostSomethingSince(const Lineage& game, const Lineage& than) {
    return game.rubies < than.rubies || game.topaz < than.topaz || game.heroes < than.heroes;
}

// None when that drawer is empty. The first games did not write one, and are looked through.
static std::optional<Lineage> LineageInDrawer(const std::string& drawer) {
    const std::string own =
        Preferences::Instance().GetText(BaseUser::KeyPrefixOf(drawer).append(PlayerPrefsConstants::LINEAGE));
    if (!own.empty()) {
        Lineage lineage;
        lineage.InsertJson(JsonTree::Parse(own));
        return lineage;
    }
    const std::string copy = BaseUser::CopyInDrawer(drawer);
    return copy.empty() ? std::nullopt : std::optional(BaseUser::LineageOf(copy));
}

static std::set<std::string> AccountsLeftHere() {
    const std::string place = BaseUser::KeyPrefixOf(kDeviceDrawer),
                      drawers = place.substr(0, place.size() - 1);
    std::set<std::string> names;
    for (const std::string& key : Preferences::Instance().Keys(drawers))
        names.insert(key.substr(drawers.size(), key.find('/', drawers.size()) - drawers.size()));
    names.erase(kDeviceDrawer), names.erase(kPlayedOnDrawer);
    return names;
}

// An account that was signed out here has all that is in it.
static bool IsWholeInAnAccount(const Lineage& game) {
    return std::ranges::any_of(AccountsLeftHere(), [&game](const std::string& account) {
        const std::optional<Lineage> left = LineageInDrawer(account);
        return account != CurrentOwner() && left && HasAll(left->CompareTo(game));
    });
}

// He has played on with that game here, or was rid of it, and nobody else has played since he signed out.
static bool IsOwnGameLeftHere(const Lineage& game, bool isDeleted) {
    const auto left = LineageInDrawer(Auth::GetUserId());
    return left && (!left->isTried || isDeleted) && HasAll(left->CompareTo(game));
}

// Others have paid for something in the game in hand.
static bool IsPaidByOthers() { return BaseUser::Instance().ShopData.HasPurchasesOfOthers(Auth::GetUserId()); }

// Under the bar of a title that still loads no button answers.
static Routine AskAfterLoading(std::string_view scene, Data question) {
    co_await Until([] { return !LoadingBar::Instance().IsShowLoading(); });
    SSSceneManager::Instance().HideLoading();  // now it is he who is waited for
    SSSceneManager::Instance().PopUp(scene, question);
}

// He has deleted the game in hand from his account. Else it stays on this device.
static void AskToBringBack(Callback<bool> answer, Action neither) {
    const Lineage& game = BaseUser::Instance().Lineage;
    const QuestionData asked{
        .details = LocalizeUtils::GetFormattedText("social/bring_back", {game.map, game.rubies}),
        .callback = answer,
        .neither = neither};
    World::Instance().Start(AskAfterLoading(SceneNameConstants::REQUIRE_POPUP, asked));
}

void Ownership::ChooseGameAtSignIn(SavedGame theirs, Callback<SignInResult> answer) {
    Lineage& here = BaseUser::Instance().Lineage;
    const std::optional<Lineage> left = LineageInDrawer(Auth::GetUserId());
    // He has gone on with another game elsewhere, and left this one to whoever plays here.
    if (left && left->IsSameGame(here) && theirs.IsReadable() && !theirs.lineage.IsSameGame(here) &&
        here.firstAccount == Auth::GetUserId())
        here.firstAccount.clear();
    if (onAccountWithoutGame && here.IsNew() && theirs.IsEmptyOrNew()) {
        const std::string name = Auth::AccountName();
        const auto tell = std::exchange(onAccountWithoutGame, {});
        answer(SignInResult::Refused);
        return tell(name);
    }
    const bool hasReceived = BaseUser::Instance().ShopData.CountReceived() > 0;
    if (theirs.IsReadable() && here.IsNew() && !hasReceived) return SignInWith(theirs, answer);
    const bool hasNone = theirs.IsEmptyOrNew() || !theirs.IsReadable(),
               isGivenUp = lastInCloud.isDeleted && theirs.ours == CopyRelation::Older;
    if (!hasNone && (isGivenUp || IsOwnGameLeftHere(here, lastInCloud.isDeleted)))
        return SignInWith(theirs, answer);
    if (hasNone) theirs = SavedGame();
    // He may have taken only its maps along.
    const bool isSame = here.IsSameGame(theirs.lineage),
               isFromHere = isSame || theirs.lineage.CompareByChoice(here) == CopyRelation::Newer,
               isTried = isFromHere && theirs.lineage.isTried,
               hasLess = isSame && HasLostSomethingSince(here, theirs.lineage);
    const Action neither{this, "neither", [answer] { answer(SignInResult::Refused); }};
    auto goOn = [=, this](bool isHis) {
        if (!isHis)
            return isTried ? UndoWrongOwner(theirs, answer)
                           : SignInWith(hasNone ? SavedGame::OfNewPlayer() : theirs, answer);
        if (IsPaidByOthers()) return TakeMapsAlong(hasNone ? SavedGame::OfNewPlayer() : theirs, answer);
        if (theirs.ours == CopyRelation::Older || theirs.ours == CopyRelation::Same)
            return SignInWith(theirs, answer);
        const bool isNewer = theirs.ours == CopyRelation::Newer;
        if (hasLess || (!isNewer && !isTried)) return ChooseBetweenBoth(theirs, answer);
        GiveCurrentGameToAccount(!isNewer || theirs.isContained ? theirs : SavedGame(), answer);
    };
    // What he has deleted comes back only when he says so.
    auto claim = [=, this](bool isHis) {
        if (!isHis || !lastInCloud.isDeleted) return goOn(isHis);
        auto hear = [=, this](bool isBack) {
            lastInCloud.isDeleted = !isBack;
            goOn(isBack);
        };
        AskToBringBack({this, "bring back", hear}, neither);
    };
    const bool wasHis = IsPlayedInAccount(here),
               isOfOtherAccount = !here.IsNew() && !here.firstAccount.empty() && !wasHis,
               isKnown = !hasNone && !isTried && theirs.ours != CopyRelation::Stranger,
               isMissed = WouldBeMissed(here) || (!hasNone && hasReceived),
               hasAnswered = left && !hasNone && !isSame && !isTried;
    // Whoever comes and goes is not asked each time.
    if (isOfOtherAccount && hasAnswered && !IsNoLongerSaved()) return goOn(false);
    if (!isOfOtherAccount && (wasHis || isKnown)) return claim(true);
    if (!isOfOtherAccount && !isMissed) return claim(hasNone || isTried);
    // Nor while nobody has played it since he was here.
    if (hasAnswered && left->playedAt > here.playedAt) return goOn(false);
    // His has all that is in it.
    if (isSame && !isTried && HasAll(theirs.lineage.CompareTo(here))) return SignInWith(theirs, answer);
    AskWhoseItIs(theirs, isTried, {this, "his", claim}, neither);
}

// What he had taken for his is somebody else's: he goes on with the one that he had before, or begins anew.
// Since he may be wrong this time, that one stays among his earlier games.
void Ownership::UndoWrongOwner(const SavedGame& tried, Callback<SignInResult> answer) {
    auto hear = [=, this](bool isRead) {
        if (!isRead) return answer(SignInResult::NotReached);
        SavedGame own = SavedGame::OfNewPlayer();
        for (const SavedGame& game : earlierGames) {
            const bool isHis = !game.lineage.isTried || !game.lineage.IsSameGame(tried.lineage);
            if (isHis && game.lineage.playedAt > own.lineage.playedAt) own = game;
        }
        const ReturnedLoan back(own, tried);
        SignInPreferring(own.WithMoneyAdded(back.comes), tried.WithMoneyLent(back.leaves), answer,
                         "social/other_kept");
    };
    ReadEarlierGames({this, "put right", hear});
}

// The other one is kept in his account.
void Ownership::SignInPreferring(const SavedGame& game, const SavedGame& left, Callback<SignInResult> answer,
                                 std::string_view told) {
    auto entered = [answer, left](SignInResult entry) {
        if (entry == SignInResult::AtTitle) PreferCurrentGameTo(left, true, false);
        answer(entry);
    };
    auto enter = [=, this](bool isKept) {
        isKept ? SignInWith(game, {this, "entered", entered}, false, told) : answer(SignInResult::NotReached);
    };
    PlayerCloud::Instance().SaveEarlierGame(left.packed, {this, "left", enter});
}

// That game, with what was paid for in another one and comes along.
static Lineage WithPaid(const SavedGame& game, const ShopData& paid, const ShopData::Receipts& come,
                        const Purse& left) {
    Purse money;
    std::set<int> heroes;
    for (const auto& [id, what] : come) {
        ShopData::Receipts one;
        one[id] = what;
        Purse its = MoneyOf(paid, one, left);
        ProductContents contents = contentsOfProduct(what);
        contents.heroes.merge(paid.HeroesChosenFor(id));
        // Rubies that have come in place of a hero are none where he is missing.
        if (const auto count = static_cast<int>(contents.heroes.size()))
            its.rubies =
                std::min(its.rubies, static_cast<double>(contents.rubies) +
                                         contents.rubiesForHero *
                                             (count - CountMissingHeroes(game.copy, contents.heroes)));
        money = money + its;
        heroes.merge(contents.heroes);
    }
    money = Purse::Of(game.lineage) + money.LimitedTo(left);
    Lineage played = game.lineage;
    played.rubies = money.rubies, played.topaz = money.topaz;
    played.heroes += CountMissingHeroes(game.copy, heroes);
    return played;
}

// Something was bought there that does not come along: as far as anybody knows it is not his.
static bool LeavesPurchases(const SavedGame& from, const SavedGame& to) {
    const ShopData paid = BaseUser::ShopOf(from.copy), has = BaseUser::ShopOf(to.copy);
    const ShopData::Receipts come =
        has.ReceiptsOnlyIn(paid, Auth::GetUserId(), from.lineage.IsSameGame(to.lineage));
    return std::ranges::any_of(paid.LastReceipts(), [&](const auto& receipt) {
        const auto& [id, what] = receipt;
        return paid.CheckItemPurchased(what) && !come.Contains(id) && !has.HasReceived(id);
    });
}

// Others have paid in the game in hand, and nobody can tell what came of their money from what was won. So it
// stays here, and its maps go along. Whoever has got somewhere by himself may want his own map back.
void Ownership::TakeMapsAlong(const SavedGame& own, Callback<SignInResult> answer) {
    const SavedGame here = SavedGame::Current(), both = own.WithMapsOf(here);
    if (both.lineage.map == own.lineage.map) return SignInWith(both, answer, false, "social/other_waits");
    if (IsAtBeginning(own.lineage)) {
        auto entered = [answer, from = here.lineage](SignInResult entry) {
            Lineage& game = BaseUser::Instance().Lineage;
            if (entry == SignInResult::AtTitle) game.PreferTo(from), game.isTried = true;
            answer(entry);
        };
        return SignInWith(both, {this, "entered", entered}, false, "social/other_waits");
    }
    auto hear = [=, this](bool isWithMaps) {
        // Else the one with the maps would have all that is in it.
        const SavedGame apart = own.AsEarlierGame().AsEarlierGame();
        isWithMaps ? SignInPreferring(both, apart, answer, "social/other_waits")
                   : SignInPreferring(own, both, answer, "social/other_waits");
    };
    const ShopData paid = BaseUser::ShopOf(here.copy);
    const ShopData::Receipts come = BaseUser::ShopOf(own.copy).PurchasesOnlyIn(paid, Auth::GetUserId());
    auto withPaid = [&](const SavedGame& game) {
        return WithPaid(game, paid, come, Purse::Of(here.lineage));
    };
    AskWhichGameAtSignIn({.device = withPaid(both),
                          .cloud = withPaid(own),
                          .hint = "social/bought_stays",
                          .callbackBackup = {this, "maps", hear}},
                         answer);
}

// What his account has, and what comes of the answer.
static std::string HintWhoseItIs(const SavedGame& theirs, bool isTried, const std::string& his) {
    if (IsPaidByOthers()) return LocalizeUtils::GetText("social/only_maps_come");
    std::string beside = LocalizeUtils::GetText("social/data_empty");
    if (isTried) {
        beside = LocalizeUtils::GetFormattedText("social/answered_before", {his});
    } else if (!theirs.IsEmptyOrNew()) {
        Lineage found = theirs.lineage;
        found.name.clear();
        beside = LocalizeUtils::GetFormattedText("social/found_in_cloud", {found.Summary()});
    }
    const Lineage& game = BaseUser::Instance().Lineage;
    return beside + "\n" +
           LocalizeUtils::GetText(HasAll(theirs.lineage.CompareTo(game)) ? "social/nothing_is_lost"
                                  : IsWholeInAnAccount(game)             ? "social/not_in_yours"
                                                                         : "social/stays_only_here");
}

// He may have played before he signed in, or it is a friend's device.
void Ownership::AskWhoseItIs(const SavedGame& theirs, bool isTried, Callback<bool> answer, Action neither) {
    const std::string name = Auth::AccountName(),
                      his = name == UserInfo::ShownName("")
                                ? LocalizeUtils::GetText("social/mine")
                                : LocalizeUtils::GetFormattedText("social/of_player", {name});
    Lineage device = BaseUser::Instance().Lineage;
    if (device.map == 0) device.name = UserInfo::ShownName(device.name);  // not "your game"
    const QuestionData asked{
        .details = LocalizeUtils::GetFormattedText("social/whose_game",
                                                   {device.Summary(), HintWhoseItIs(theirs, isTried, his)}),
        .btnOkName = his,
        .btnExitName = LocalizeUtils::GetText("social/of_another"),
        .callback = answer,
        .neither = neither};
    World::Instance().Start(AskAfterLoading(SceneNameConstants::REQUIRE_POPUP, asked));
}

// Both are his.
void Ownership::ChooseBetweenBoth(const SavedGame& theirs, Callback<SignInResult> answer) {
    auto ask = [=, this](bool isRead) {
        isRead ? AskToChooseAtSignIn(theirs, answer) : answer(SignInResult::NotReached);
    };
    ReadEarlierGames({this, "all", ask});
}
void Ownership::AskToChooseAtSignIn(const SavedGame& theirs, Callback<SignInResult> answer) {
    GameChoiceData question = MakeGameChoice(theirs);
    const Lineage& here = BaseUser::Instance().Lineage;
    const bool isPlayedOnBoth = !here.HasAllPlayedIn(theirs.lineage) || !theirs.lineage.HasAllPlayedIn(here);
    if (LooksSame(question.device, question.cloud))
        return SignInWith(theirs, answer, true, isPlayedOnBoth ? "social/played_on_both" : "");
    auto hear = [=, this](bool isThisOne) {
        isThisOne ? GiveCurrentGameToAccount(theirs, answer) : SignInWith(theirs, answer, true);
    };
    question.callbackBackup = {this, "signed in", hear};
    AskWhichGameAtSignIn(std::move(question), answer);
}

void Ownership::AskWhichGameAtSignIn(GameChoiceData question, Callback<SignInResult> answer) {
    question.exit = "social/neither_game";
    question.neither = {this, "neither", [answer] { answer(SignInResult::Refused); }};
    World::Instance().Start(AskAfterLoading(SceneNameConstants::WHICH_GAME, question));
}

void Ownership::SignInWith(const SavedGame& theirs, Callback<SignInResult> answer, bool isOtherHis,
                           std::string_view told) {
    auto done = [answer](bool isDone) { answer(isDone ? SignInResult::AtTitle : SignInResult::NotReached); };
    const bool isLeft =
        (lastInCloud.isDeleted || theirs.IsEmptyOrNew()) && !BaseUser::Instance().Lineage.IsNew();
    if (isLeft && told.empty()) told = "social/other_waits";
    if (theirs.lineage.isUndecided) told = "social/other_game_hint";
    SwitchToGame(theirs, {this, "signed in", done}, told, isOtherHis);
}

// What the game in hand gets back from that one, but for what was paid for there.
static std::pair<SavedGame, ReturnedLoan> LoanReturnedBy(const SavedGame& replaced) {
    const BaseUser& user = BaseUser::Instance();
    const SavedGame rest = WithoutPaid(replaced, user.Lineage, user.ShopData);
    return {rest, {user.Lineage, user.ShopData, Loans::Current(), rest, !replaced.isEarlier}};
}
SavedGame Ownership::WithLoansReturned(const SavedGame& replaced) {
    const auto [rest, back] = LoanReturnedBy(replaced);
    return rest.WithMoneyLent(back.leaves);
}
void Ownership::TakeMoneyOfReplaced(const SavedGame& replaced) {
    const Lineage::ChangesWithoutPlaying comesByItself;
    const auto [rest, back] = LoanReturnedBy(replaced);
    const SavedGame left = rest.WithMoneyLent(back.leaves);
    const Purse returned = Loans::Current().Lent();
    BaseUser::AddMissingReceipts(replaced.copy);
    back.comes.AddToCurrentGame();
    Loans loans = Loans::Current();
    loans.SetLent(loans.Lent() - returned);
    loans.SaveToCurrentGame();
    PreferCurrentGameTo(left, !replaced.isEarlier);
    Instance().MovePurchasesHere({SavedGame::Unpack(left.packed)});
}

// As far as anybody knows, all that has come to the game in hand is his.
static bool HasPaidForAll(const std::string& account) {
    const ShopData& shop = BaseUser::Instance().ShopData;
    const ShopData none;
    return !none.PurchasesOnlyIn(shop, account).IsEmpty() &&
           none.ReceiptsOnlyIn(shop, account, false).Count() == shop.LastReceipts().Count();
}

// The game in hand becomes his.
void Ownership::GiveCurrentGameToAccount(const SavedGame& replaced, Callback<SignInResult> answer) {
    auto adopt = [=, this](bool isKept) {
        if (!isKept) return answer(SignInResult::NotReached);
        BaseUser& user = BaseUser::Instance();
        Lineage& game = user.Lineage;
        const std::string account = Auth::GetUserId();
        const bool wasHis = IsPlayedInAccount(game) || HasPaidForAll(account);
        game.BeginOwnLine();  // both may be played on
        user.ShopData.ClaimReceipts(account);
        user.StoreInDrawer(kDeviceDrawer);
        // Whoever begins one here has a game of his own, and so has he whom nobody asked.
        if (!WouldBeMissed(game)) game.BecomeNewGame();
        game.firstAccount = account;
        game.isTried = !wasHis;
        BaseUser::EmptyDrawer(account);
        CurrentOwner() = account;
        RemoveMovedMoney(replaced);
        if (replaced.packed.empty() || replaced.isContained)
            BaseUser::AddMissingReceipts(replaced.copy);  // one may have come while it was written
        else
            TakeMoneyOfReplaced(replaced);
        NoteReplaced(lastInCloud);
        SaveAtOnce();
        answer(SignInResult::Done);
        PlayerCloud::Instance().SaveToCloud(replaced.packed.empty() ? BackUpType::AUTO : BackUpType::MANUAL,
                                            "Sign in", {this, &Ownership::OnChosen});
    };
    if (replaced.packed.empty()) return adopt(true);
    const SavedGame left = replaced.isContained ? replaced.AsEarlierGame() : WithLoansReturned(replaced);
    PlayerCloud::Instance().SaveEarlierGame(left.packed, {this, "adopt", adopt});
}

// ---- signing out ----

static void ChangeShop(const std::string& drawer, const std::function<void(ShopData& shop)>& change) {
    const std::string key = BaseUser::KeyPrefixOf(drawer).append(PlayerPrefsConstants::SHOP_DATA),
                      text = Preferences::Instance().GetText(key);
    if (text.empty()) return;
    ShopData shop;
    shop.InsertJson(JsonTree::Parse(text));
    change(shop);
    Preferences::Instance().SetText(key, shop.Text());
}

void Ownership::LoadGameOfDevice() {
    BaseUser::LoadFromDrawer(kDeviceDrawer);
    if (!Preferences::Instance().WriteNow()) Log::Warning("[Cloud] the game is not on the disk yet");
    FeatureRow<CloudStep>::Run(CloudMoment::PlayerForgotten);
    GoBackToTitle();
}

void Ownership::LeaveAccount() {
    const std::string account = CurrentOwner();
    if (account.empty()) return;
    if (std::exchange(isDeleted, false)) {
        BaseUser::EmptyDrawer(account);
        // Nor is there anything left of how he has played on here.
        const auto before = LineageInDrawer(kDeviceDrawer), played = LineageInDrawer(kPlayedOnDrawer);
        const bool isHis = played && played->firstAccount == account &&
                           (!before || played->CompareTo(*before) == CopyRelation::Newer);
        if (isHis || (played && IsContainedInCurrentGame(*played))) BaseUser::EmptyDrawer(kPlayedOnDrawer);
        // No account has any more what that one had taken along.
        ChangeShop(kDeviceDrawer, [&account](ShopData& shop) { shop.ReleaseReceipts(account); });
    } else {
        SavePlayedOnCopy();
        Preferences::Instance().SetInt(kUnsaved, !IsSaved());
        BaseUser::Instance().StoreInDrawer(account);
    }
    isBehind = hasReadCloud = false;
    SetOtherGame({});
    LoadGameOfDevice();
}

static void StoreLineageFromBefore(const Lineage& before) {
    Preferences::Instance().SetText(
        BaseUser::KeyPrefixOf(kDeviceDrawer).append(PlayerPrefsConstants::LINEAGE), before.Text());
}

void Ownership::SavePlayedOnCopy() {
    std::optional<Lineage> before = GameFromBefore();
    Lineage& game = BaseUser::Instance().Lineage;
    game.Update();
    if (!before || !IsContainedInCurrentGame(*before) || game.isTried) return;
    if (!game.IsPlayedSince()) return Preferences::Instance().SetText(kClaimedGame, before->Game());
    game.BeginOwnLine();  // both may be played on
    if (before->firstAccount.empty()) {
        before->firstAccount = CurrentOwner();
        StoreLineageFromBefore(*before);
    }
    BaseUser::CopyDrawer(kDeviceDrawer, kPlayedOnDrawer);
    BaseUser::Instance().ReplaceInDrawer(kPlayedOnDrawer);
}

// He goes on with a game that is not the device's: perhaps that one was never his.
static void GiveBackGameFromBefore(const Lineage& next) {
    std::optional<Lineage> before = Ownership::GameFromBefore();
    if (!before || before->firstAccount != CurrentOwner() || before->IsSameGame(next)) return;
    before->firstAccount.clear();
    StoreLineageFromBefore(*before);
}

// In that drawer.
static SavedGame GameInDrawer(const std::string& drawer) {
    SavedGame game = FromCopy(BaseUser::CopyInDrawer(drawer));
    game.isOnDevice = true;
    return game;
}

// Where an account has paid for something, only the maps that were won there come to the game in hand, and
// what was spent there is spent.
static SavedGame PlayedOn() {
    const SavedGame played = GameInDrawer(kPlayedOnDrawer);
    if (!played.IsReadable() || !BaseUser::ShopOf(played.copy).HasPurchasesOfOthers("")) return played;
    const SavedGame here = SavedGame::Current(), both = here.WithMapsOf(played);
    if (both.packed == here.packed) return here;
    const Purse money = Purse::Of(here.lineage), left = money.LimitedTo(Purse::Of(played.lineage));
    return ChangeMoney(both, left - money, here.loans.Lent());
}

void Ownership::SwapWithGameInAccount() {
    constexpr const char* kMeanwhileDrawer = "meanwhile";
    const BaseUser& user = BaseUser::Instance();
    ChangeShop(kPlayedOnDrawer, [&user](ShopData& shop) { shop.ClaimReceiptsAs(user.ShopData); });
    const std::string played = PlayedOn().copy;
    BaseUser::Instance().StoreInDrawer(kMeanwhileDrawer);
    BaseUser::CopyDrawer(kPlayedOnDrawer, kDeviceDrawer);
    const bool isRead = BaseUser::LoadFromDrawer(kDeviceDrawer, played);
    if (isRead) BaseUser::CopyDrawer(kMeanwhileDrawer, kPlayedOnDrawer);
    BaseUser::EmptyDrawer(kMeanwhileDrawer);
    if (!isRead) {
        BaseUser::EmptyDrawer(kDeviceDrawer);
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText("social/backup_damaged"));
    }
    BaseUser::Instance().StoreInDrawer(kDeviceDrawer);
    LoadGameOfDevice();
}

bool Ownership::IsNoLongerSaved() {
    if (!CurrentOwner().empty()) return false;
    Lineage& now = BaseUser::Instance().Lineage;
    now.Update();
    std::optional<int64_t> savedAt;
    for (const std::string& account : AccountsLeftHere()) {
        const std::optional<Lineage> left = LineageInDrawer(account);
        if (left && (account == now.firstAccount || now.IsSameGame(*left)))
            savedAt = std::max(savedAt.value_or(0), left->playedAt);
    }
    return savedAt && *savedAt < now.playedAt;
}

bool Ownership::IsInAnAccount(const Lineage& game) {
    return std::ranges::any_of(AccountsLeftHere(), [&game](const std::string& account) {
        const std::optional<Lineage> left = LineageInDrawer(account);
        return left && game.IsSameGame(*left);
    });
}
bool Ownership::IsPaidOnlyHere() {
    const BaseUser& user = BaseUser::Instance();
    if (!CurrentOwner().empty() || user.ShopData.NumberBuyIAP == 0) return false;
    auto lacksOne = [&shop = user.ShopData](const std::string& account) {
        const ShopData left = BaseUser::ShopOf(BaseUser::CopyInDrawer(account));
        const ShopData::Receipts missing = left.ReceiptsOnlyIn(shop, "", true);
        return std::ranges::any_of(missing,
                                   [&](const auto& paid) { return shop.CheckItemPurchased(paid.second); });
    };
    return !IsInAnAccount(user.Lineage) || std::ranges::all_of(AccountsLeftHere(), lacksOne);
}
std::string Ownership::WhySignIn() {
    return IsPaidOnlyHere()    ? "social/paid_only_here"
           : IsNoLongerSaved() ? "social/no_longer_saved"
                               : "social/sign_in_hint";
}

std::optional<Lineage> Ownership::GameInAccount() {
    std::optional<Lineage> latest;
    if (!CurrentOwner().empty()) return latest;
    Lineage& here = BaseUser::Instance().Lineage;
    here.Update();
    const bool isKnown = IsInAnAccount(here);
    for (const std::string& account : AccountsLeftHere()) {
        const std::optional<Lineage> left = LineageInDrawer(account);
        // Once somebody has played on here, only the account that has this very game is meant; and whose
        // phone it is does not look for the game of a guest.
        const bool isMeant = left && (left->playedAt > here.playedAt || account == here.firstAccount) &&
                             (!isKnown || here.IsSameGame(*left));
        if (isMeant && !HasAll(here.CompareTo(*left)) && (!latest || left->playedAt > latest->playedAt))
            latest = left;
    }
    return latest;
}
std::optional<Lineage> Ownership::GameFromBefore() {
    const std::optional<Lineage> game = LineageInDrawer(kDeviceDrawer);
    return game && (game->map > 0 || game->purchases > 0) ? game : std::nullopt;
}
bool Ownership::MayOwnGameFromBefore(const Lineage& before) {
    const bool isGoingOn = IsContainedInCurrentGame(before);
    if (before.firstAccount == Auth::GetUserId() || (isGoingOn && !BaseUser::Instance().Lineage.isTried))
        return true;
    // He has only said so, and somebody else may miss it.
    return (isGoingOn || Preferences::Instance().GetText(kClaimedGame) == before.Game()) &&
           before.purchases == 0 && before.firstAccount.empty();
}

bool Ownership::WasVisitor(const std::string& account) {
    const Lineage& here = BaseUser::Instance().Lineage;
    const std::optional<Lineage> left = LineageInDrawer(account);
    return left && !left->isTried && !left->IsSameGame(here) && here.firstAccount != account;
}

bool Ownership::IsVisitor() {
    const std::optional<Lineage> before = GameFromBefore();
    return !CurrentOwner().empty() && before && !MayOwnGameFromBefore(*before);
}

void Ownership::AskToDeleteGameFromBefore(Callback<bool> answer, Action neither) {
    const std::optional<Lineage> before = GameFromBefore();
    if (!before || !MayOwnGameFromBefore(*before)) return answer(false);
    std::string question = LocalizeUtils::GetFormattedText(
        "popup/delete_earlier",
        {UserInfo::ShownName(before->name), before->map, before->rubies, before->DateOfPlay()});
    if (!IsWholeInAnAccount(*before)) question += " " + LocalizeUtils::GetText("popup/nowhere_else");
    SSSceneManager::Instance().PopUp(SceneNameConstants::REQUIRE_POPUP,
                                     QuestionData{.details = question,
                                                  .btnOkName = LocalizeUtils::GetText("popup/delete_too"),
                                                  .btnExitName = LocalizeUtils::GetText("popup/keep_it"),
                                                  .callback = answer,
                                                  .kind = QuestionKind::Loses,
                                                  .neither = neither});
}
void Ownership::ChooseGameFromBefore() {
    std::optional<Lineage> before = GameFromBefore();
    if (!before) return;
    before->playedAt = TimeManager::Instance().NowInSeconds();
    StoreLineageFromBefore(*before);
}
void Ownership::DeleteGameFromBefore() { BaseUser::EmptyDrawer(kDeviceDrawer); }
std::string Ownership::KeyPrefixOnDevice(const std::string& game) {
    const std::optional<Lineage> waiting = LineageInDrawer(kDeviceDrawer);
    return !game.empty() && waiting && waiting->Game() == game ? BaseUser::KeyPrefixOf(kDeviceDrawer) : "";
}

// ---- one game for the other ----

bool Ownership::ReplaceCurrentGame(const SavedGame& game, const std::optional<SavedGame>& left) {
    BaseUser& before = BaseUser::Instance();
    const std::string account = Auth::GetUserId();
    const bool isHis = CurrentOwner() == account, wasLatest = isHis && IsGameOfAccount();
    // What arrives late is his who has paid for it.
    const std::string payer = Preferences::Instance().GetText(PlayerPrefsConstants::PAYER);
    const bool mayHavePaid = isHis || payer.empty() || payer == account;
    PlayerCloud::playerLeaving();
    const Lineage from = before.Lineage;
    if (isHis)
        SavePlayedOnCopy(), GiveBackGameFromBefore(game.lineage);
    else
        before.StoreInDrawer(kDeviceDrawer);
    if (!(isHis ? BaseUser::ReplaceWithCopy(game.copy) : BaseUser::LoadFromDrawer(account, game.copy)))
        return false;
    BaseUser::Instance().Lineage.firstAccount = account;
    if (left)
        PreferCurrentGameTo(*left, wasLatest, mayHavePaid);
    else if (isHis)
        BaseUser::Instance().Lineage.LeaveBehindWhatWasBy(from);
    isBehind = false;
    SetOtherGame({});
    return true;
}

static bool HasChangedSince(const Lineage& copy) {
    Lineage& here = BaseUser::Instance().Lineage;
    here.Update();
    return here.CompareTo(copy) == CopyRelation::Newer;
}

// A game stays on the device, but what he is known to have paid for in it comes along.
static void TakeOwnPurchases(const SavedGame& from) {
    const ShopData paid = BaseUser::ShopOf(from.copy);
    TakeReceipts(paid, BaseUser::Instance().ShopData.PurchasesOnlyIn(paid, Auth::GetUserId()),
                 Purse::Of(from.lineage));
}

// Until he followed, the account had to know what he had bought.
static void ForgetCopiesIn(const Lineage& left) {
    auto forget = [left](std::vector<std::string>& games) {
        std::erase_if(games, [&left](const std::string& packed) {
            return HasAll(left.CompareTo(SavedGame::Unpack(packed).lineage));
        });
    };
    PlayerCloud::Instance().ChangeEarlierGames(forget, {});
}

void Ownership::SwitchToGame(const SavedGame& game, Callback<bool> done, std::string_view told,
                             bool isOtherHis) {
    if (game.needsLaterVersion) return AskForUpdate(), done(false);
    if (!game.IsReadable()) {
        Log::Error("[CLOUD] the copy cannot be restored: it is no game");
        Popups::ShowNotifyPopup(LocalizeUtils::GetText("social/backup_damaged"));
        return done(false);
    }
    const bool isInAccount = CurrentOwner() == Auth::GetUserId();
    Lineage& here = BaseUser::Instance().Lineage;
    if (isInAccount && !here.IsSameGame(game.lineage)) here.isTried = false;  // one of his, like the other
    const SavedGame now = isInAccount ? SavedGame::Current() : WithoutMovedMoney(SavedGame::Current(), game);
    // One that lives on in the other needs no keeping.
    const CopyRelation kin = now.lineage.CompareTo(game.lineage);
    const bool isOwn =
                   isOtherHis || (IsPlayedInAccount(now.lineage) && !IsOwnGameLeftHere(now.lineage, false)),
               isHis = isInAccount || (isOwn && !IsPaidByOthers() && !lastInCloud.isDeleted),
               isLeft = isHis && kin != CopyRelation::Same && kin != CopyRelation::Older;
    const SavedGame rest = isInAccount ? WithoutPaid(now, game.lineage, BaseUser::ShopOf(game.copy)) : now;
    const bool wasLatest = IsGameOfAccount();
    const ReturnedLoan back(game, isLeft ? rest : SavedGame(), wasLatest);
    const SavedGame left = rest.WithMoneyLent(back.leaves);
    const bool isPaidLeft = isLeft && LeavesPurchases(now, game);
    const SavedGame unanswered = game.isEarlier ? otherGame : SavedGame();
    // One in which he has only bought something, which comes along, is no second game of his.
    const bool hasOnlyBought = isLeft && !game.isEarlier && game.lineage.HasAllPlayedIn(now.lineage);
    auto replace = [=, this](bool isKept) {
        // What has been paid for, won or played meanwhile is not in the copy that is kept.
        if (isKept && HasChangedSince(now.lineage)) return SwitchToGame(game, done, told, isOtherHis);
        if (!isKept) Popups::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
        if (isKept && isLeft && !isInAccount) BaseUser::Instance().ShopData.ClaimReceipts(Auth::GetUserId());
        const bool isDone =
            isKept && ReplaceCurrentGame(
                          wasLatest ? game.WithMoneyAdded(back.comes) : game,
                          isLeft && game.ours != CopyRelation::Older ? std::optional(left) : std::nullopt);
        if (isKept && !isDone) Popups::ShowNotifyPopup(LocalizeUtils::GetText("social/backup_damaged"));
        if (isDone && !isInAccount) {
            Preferences::Instance().SetText(kClaimedGame, isLeft ? now.lineage.Game() : "");
            isLeft ? MovePurchasesHere({SavedGame::Unpack(left.packed)}) : TakeOwnPurchases(now);
            // Until somebody plays the deleted one, he is not asked again.
            if (lastInCloud.isDeleted && game.ours == CopyRelation::Stranger)
                BaseUser::Instance().Lineage.PreferTo(now.lineage);
        }
        if (isDone) {
            Lineage& chosen = BaseUser::Instance().Lineage;
            if (isInAccount && game.isEarlier) chosen.isTried = false;  // he wants it
            // And not the one that he was asked about. His backup is left when this one takes its place.
            if (unanswered.isEarlier && !chosen.IsSameGame(unanswered.lineage))
                chosen.PreferTo(unanswered.lineage);
            // The cloud may have an older copy of the one that he leaves, with what he has spent since.
            if (isInAccount && wasLatest && lastInCloud.IsReadable() &&
                !chosen.IsSameGame(lastInCloud.lineage))
                chosen.PreferTo(lastInCloud.lineage);
            // Whoever ends the game now has what he has paid for. It comes first from the one that he had
            // last: what was spent there is spent.
            if (isInAccount && isLeft && wasLatest) MovePurchasesHere({SavedGame::Unpack(left.packed)});
            SaveAtOnce();
            PlayerCloud::Instance().ReadUser({});  // he may have changed his name since that backup
            EventManager::OnPlayerRestored();
            FeatureRow<CloudStep>::Run(CloudMoment::PlayerReplaced);
        }
        done(isDone);
        if (!isDone) return;
        // Who only follows has chosen nothing, and may have gone on there since.
        const bool isFollowing = isInAccount && game.isPlayedOnElsewhere && !game.isEarlier;
        auto saved = [=, this](bool isSaved) {
            if (isSaved && hasOnlyBought) ForgetCopiesIn(now.lineage);
            OnChosen(isSaved);
        };
        PlayerCloud::Instance().SaveToCloud(isFollowing ? BackUpType::AUTO : BackUpType::MANUAL,
                                            "Went on with another copy", {this, "followed", saved});
        GoBackToTitle(!told.empty() ? told
                      : isPaidLeft  ? "social/other_kept"
                                    : LocalizeKey::SOCIAL_RESTORE_FINISH);
    };
    if (!isLeft || hasOnlyBought) return replace(true);
    auto hear = [replace, done, wait = CloudWait(0, kMostSeconds)](bool isKept) {
        wait.End() ? replace(isKept) : done(false);  // he has stopped waiting, and plays on
    };
    PlayerCloud::Instance().SaveEarlierGame(left.packed, {this, "replace", hear});
}

void Ownership::NoteReplaced(const SavedGame& found) {
    Lineage& here = BaseUser::Instance().Lineage;
    if (found.lineage.CompareByChoice(here) == CopyRelation::Newer) here.PreferTo(found.lineage);
}

void Ownership::AskForUpdate() {
    auto open = [](bool isSure) {
        if (isSure) SocialUtils::OpenUpdate();
    };
    Popups::ShowQuestion(LocalizeUtils::GetText("social/game_needs_update"), {nullptr, "store", open});
}

// He has deleted it with another device. Only he can bring it back into the cloud.
void Ownership::AskWhetherToDelete() {
    purchasesWhenAsked = BaseUser::Instance().ShopData.NumberBuyIAP;
    const Lineage& game = BaseUser::Instance().Lineage;
    auto leave = [this](bool isBoth) {
        if (isBoth) DeleteGameFromBefore();
        isDeleted = true;
        Auth::Instance().LogOutUser();
    };
    auto hear = [this, leave](bool isDeletedHere) {
        if (isDeletedHere)
            return AskToDeleteGameFromBefore({this, "both", leave}, {this, &Ownership::AskWhetherToDelete});
        Preferences::Instance().Delete(kSavedFor);
        SetOtherGame({});
        PlayerCloud::Instance().SaveToCloud(BackUpType::MANUAL, "Kept, though it was deleted elsewhere");
    };
    std::string question =
        LocalizeUtils::GetFormattedText("social/deleted_elsewhere", {game.map, game.rubies});
    if (const auto before = GameFromBefore(); before && !MayOwnGameFromBefore(*before))
        question += "\n\n" + LocalizeUtils::GetFormattedText("popup/logout_goes_back", {before->Summary()});
    SSSceneManager::Instance().PopUp(SceneNameConstants::REQUIRE_POPUP,
                                     QuestionData{.details = question,
                                                  .btnOkName = LocalizeUtils::GetText("popup/delete_too"),
                                                  .btnExitName = LocalizeUtils::GetText("popup/keep_it"),
                                                  .callback = {this, "deleted", hear},
                                                  .kind = QuestionKind::Loses,
                                                  .neither = {this, "later", [] {}}});
}

bool Ownership::HasToAskWhetherToDelete() const {
    return otherGame.isDeleted && purchasesWhenAsked != BaseUser::Instance().ShopData.NumberBuyIAP;
}

// Each of these copies in the cloud as it is now.
static void ChangeEarlierGames(const std::map<std::string, std::string>& changed) {
    auto change = [changed](std::vector<std::string>& games) {
        for (std::string& game : games)
            if (const auto now = changed.find(game); now != changed.end()) game = now->second;
    };
    PlayerCloud::Instance().ChangeEarlierGames(change, {});
}

// What was paid for in one of them may be noted in another one, too: those first that have not lent its
// money.
static void SortByMoney(std::vector<SavedGame>& games) {
    std::ranges::sort(
        games, {}, [](const SavedGame& game) { return std::pair(game.loans.rubies, -game.lineage.rubies); });
}

// As it will be when he goes on with it: what it had lent comes back from the one that he had last, and what
// he has paid for in any of his games comes along. `paid` lies beside each of them.
static Lineage WhenChosen(SavedGame game, const SavedGame& latest, const std::vector<SavedGame>& all,
                          const std::vector<ShopData>& paid) {
    const ShopData has = BaseUser::ShopOf(game.copy);
    ShopData::Receipts hasCome;
    auto take = [&](size_t i) {
        const SavedGame& from = all[i];
        const ReturnedLoan back(game, from, from.packed == latest.packed);
        ShopData::Receipts come =
            has.ReceiptsOnlyIn(paid[i], Auth::GetUserId(), from.lineage.IsSameGame(game.lineage));
        for (const auto& [id, what] : hasCome) come.Remove(id);
        for (const auto& [id, what] : come) hasCome[id] = what;
        game.lineage = WithPaid(game, paid[i], come, Purse::Of(from.lineage) - back.leaves);
        game.lineage.rubies += back.comes.rubies, game.lineage.topaz += back.comes.topaz;
        game.lineage.purchases = std::max(game.lineage.purchases, from.lineage.purchases);
    };
    for (const bool isLatest : {true, false})
        for (size_t i = 0; i < all.size(); ++i)
            if (all[i].packed != game.packed && (all[i].packed == latest.packed) == isLatest) take(i);
    return game.lineage;
}

// Another device of his has left it in his account before he was asked.
static bool WaitsForChoice(const SavedGame& game) {
    return game.lineage.isUndecided && !game.MayBeReplaced();
}

GameChoiceData Ownership::MakeGameChoice(const SavedGame& other) {
    const bool isInAccount = CurrentOwner() == Auth::GetUserId();
    const SavedGame now = isInAccount ? SavedGame::Current() : WithoutMovedMoney(SavedGame::Current(), other);
    if (other.isOnDevice) return {.device = now.lineage, .cloud = other.lineage};  // no money goes along
    const bool isLatestHere = Instance().IsGameOfAccount();
    const SavedGame& latest = !other.isEarlier ? other : isLatestHere ? now : Instance().lastInCloud;
    std::vector<SavedGame> all{now};
    auto add = [&all](const SavedGame& game) {
        const auto hasIt = [&game](const SavedGame& known) {
            return HasAll(known.lineage.CompareTo(game.lineage));
        };
        if (game.IsReadable() && std::ranges::none_of(all, hasIt)) all.push_back(game);
    };
    for (const SavedGame& game : {other, latest, Instance().otherGame}) add(game);
    for (const SavedGame& game : Instance().earlierGames)
        if (!WaitsForChoice(game)) add(game);  // else he will be asked what comes of it
    SortByMoney(all);
    std::vector<ShopData> paid;
    for (const SavedGame& game : all) paid.push_back(BaseUser::ShopOf(game.copy));
    GameChoiceData both{.device = WhenChosen(now, latest, all, paid),
                        .cloud = WhenChosen(other, isLatestHere ? now : latest, all, paid)};
    if (LeavesPurchases(now, other) || LeavesPurchases(other, now)) both.hint = "social/bought_in_game";
    return both;
}

// What the game in hand had lent when he wanted to choose later.
static constexpr std::string_view kLentWhenAsked = "lent_when_asked";
static int LentByCurrentGame() {
    const Purse lent = Loans::Current().Lent();
    return static_cast<int>(lent.rubies + lent.topaz);
}
bool Ownership::HasLentSinceAsked() const {
    return otherGame.IsReadable() && !otherGame.isDeleted &&
           LentByCurrentGame() != Preferences::Instance().GetInt(kLentWhenAsked);
}

// Whoever ends the game at the question has not read where his money is, and is asked again.
static Routine ChooseLater(bool isMoneyElsewhere) {
    co_await NextFrame();
    Preferences::Instance().SetInt(kLentWhenAsked, LentByCurrentGame());
    if (isMoneyElsewhere) Popups::ShowNotifyPopup(LocalizeUtils::GetText("social/bought_waits"));
}

void Ownership::AskToChooseGame(const SavedGame& found, Callback<const Action&> next) {
    if (found.needsLaterVersion) return AskForUpdate();
    if (found.isDeleted) return AskWhetherToDelete();
    GameChoiceData question = MakeGameChoice(found);
    const bool isOlder = found.ours == CopyRelation::Newer;  // he has gone on here
    if (!found.isEarlier && !isOlder && found.ours != CopyRelation::Stranger &&
        LooksSame(question.device, question.cloud))
        return FollowGame(found);
    question.exit = next ? "social/next_game" : "social/not_now";
    if (found.isEarlier) question.cloudTitle = "social/other_game";
    auto wait = [isElsewhere = Purse::Of(question.device) != Purse::Current()] {
        World::Instance().Start(ChooseLater(isElsewhere));
    };
    question.neither = {this, "later", wait};
    if (next) question.next = {this, "next", [next, later = question.neither] { next(later); }};
    auto hear = [found, this](bool isThisOne) {
        if (isThisOne)
            ChooseCurrentGame(found);
        else if (found.isEarlier)
            SwitchToGame(found, {});
        else
            ReadGameInCloud(
                {this, "chosen", [found, this, wait = CloudWait(0, kMostSeconds)](const SavedGame& latest) {
                     if (wait.End()) SwitchToGame(latest.IsReadable() ? latest : found, {});
                 }});
    };
    question.callbackBackup = {this, "choose", hear};
    SSSceneManager::Instance().PopUp(SceneNameConstants::WHICH_GAME, question);
}

void Ownership::ChooseCurrentGame(const SavedGame& over) {
    auto tell = [this, wait = CloudWait(0, kMostSeconds)](bool isDone) {
        wait.End();
        OnChosen(isDone);
        isDone ? OutcomeSound::Done(LocalizeUtils::GetText("social/backup_finish"))
               : Popups::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
    };
    isBehind = false;
    if (over.isEarlier) {
        ChangeEarlierGames({{over.packed, WithLoansReturned(over).packed}});
        TakeMoneyOfReplaced(over);
    }
    PlayerCloud::Instance().SaveToCloud(BackUpType::MANUAL, "Chosen by the player", {this, "chosen", tell});
}

void Ownership::FindEarlierGames(Callback<bool, const std::vector<SavedGame>&> answer) {
    if (CurrentOwner().empty()) {
        Lineage& here = BaseUser::Instance().Lineage;
        here.Update();
        SavedGame played = PlayedOn();
        played.isOnDevice = true;
        const bool isOther = played.IsReadable() && here.CompareTo(played.lineage) != CopyRelation::Same;
        return answer(true, isOther ? std::vector{played} : std::vector<SavedGame>());
    }
    auto hear = [this, answer](bool isRead) {
        std::vector<SavedGame> games;
        auto add = [&games](SavedGame game) {
            game.isEarlier = true;
            if (game.IsReadable() && !game.isContained) games.push_back(std::move(game));
        };
        std::ranges::for_each(earlierGames, add);
        std::ranges::stable_sort(games, std::greater(),
                                 [](const SavedGame& game) { return game.lineage.playedAt; });
        const std::optional<Lineage> before = GameFromBefore();
        auto hasIt = [&before](const SavedGame& game) { return HasAll(game.lineage.CompareTo(*before)); };
        if (before && WouldBeMissed(*before) && !IsContainedInCurrentGame(*before) &&
            std::ranges::none_of(games, hasIt)) {
            SavedGame waiting = GameInDrawer(kDeviceDrawer);
            waiting.lineage = *before;  // with all its money
            add(std::move(waiting));
        }
        answer(isRead, games);
    };
    ReadEarlierGames({this, "earlier", hear});
}

void Ownership::ReadEarlierGames(Callback<bool> answer) {
    auto hear = [this, answer](bool isRead, const std::vector<std::string>& kept) {
        BaseUser::Instance().Lineage.Update();
        earlierGames.clear();
        for (const std::string& packed : kept) {
            const SavedGame game = SavedGame::Unpack(packed);
            if (game.IsReadable()) earlierGames.push_back(game);
        }
        answer(isRead);
    };
    PlayerCloud::Instance().ReadEarlierGames({this, "earlier", hear});
}

std::vector<SavedGame> Ownership::LeaveOutEqualGames(const std::vector<SavedGame>& games) {
    auto hasNothingMore = [](const Lineage& game, const std::string& copy, const Lineage& than,
                             const std::string& thanCopy) {
        return game.IsSameGame(than) && LooksSame(game, than) && game.HasSameGains(than) &&
               HasAllMapsAndNoLess(thanCopy, copy);
    };
    const SavedGame here = SavedGame::Current();
    std::vector<SavedGame> different;
    for (const SavedGame& game : games) {
        auto isLike = [&](const SavedGame& other) {
            return hasNothingMore(game.lineage, game.copy, other.lineage, other.copy);
        };
        auto isLikeThisOne = [&] {
            if (!game.lineage.IsSameGame(here.lineage)) return false;
            const GameChoiceData both = MakeGameChoice(game);
            return hasNothingMore(both.cloud, game.copy, both.device, here.copy);
        };
        if (std::ranges::none_of(different, isLike) && !isLikeThisOne()) different.push_back(game);
    }
    return different;
}

// ---- following what he does elsewhere ----

void Ownership::NoteGameInCloud(const SavedGame& found) {
    if (!found.isKnown || CurrentOwner() != Auth::GetUserId()) return;
    if (found.isDeleted) return SetOtherGame(found);
    if (found.hasOnlyPurchases)
        return PlayerCloud::Instance().SaveToCloud(BackUpType::AUTO, "Something was bought elsewhere",
                                                   {this, &Ownership::OnChosen});
    if (found.IsReadable() && found.isPlayedOnElsewhere) return SetOtherGame({}), FollowSoon();
    isBehind = false;
    // He has chosen the game in hand, and the cloud does not know it yet.
    if (found.MayBeReplaced() && !found.IsEmptyOrNew() && !found.isContained) return SaveChoiceAgain();
    if (found.MayBeReplaced()) return FindUndecidedGame();
    auto hear = [this, found](const SavedGame& later) {
        if (!later.IsReadable()) return SetOtherGame(found);
        FollowSoon();
    };
    FindLaterCopy({this, "later", hear});
}

// He has gone on with another game since, but before that with this one, on another device: then he chooses
// between that copy and the other game.
void Ownership::FindLaterCopy(Callback<const SavedGame&> answer) {
    auto hear = [this, answer, id = Auth::GetUserId()](bool isRead, const std::vector<SavedGame>& games) {
        if (id != Auth::GetUserId() || id != CurrentOwner()) return;
        if (!isRead) return LookAgain();
        const BaseUser& user = BaseUser::Instance();
        const auto later = std::ranges::find_if(games, [&user](const SavedGame& game) {
            if (game.isOnDevice || user.Lineage.CompareTo(game.lineage) != CopyRelation::Older) return false;
            if (!user.Lineage.HasAllPlayedIn(game.lineage)) return true;
            // He has paid for something there, and its money has gone along to the other game.
            const ShopData shop = BaseUser::ShopOf(game.copy);
            return !game.lineage.isUndecided && game.loans.Lent() != Purse() &&
                   !user.ShopData.ReceiptsOnlyIn(shop, Auth::GetUserId(), true).IsEmpty();
        });
        answer(later == games.end() ? SavedGame() : *later);
    };
    FindEarlierGames({this, "copies", hear});
}

void Ownership::FindUndecidedGame() {
    auto hear = [this, id = Auth::GetUserId()](bool isRead, const std::vector<SavedGame>& games) {
        if (!isRead || id != Auth::GetUserId() || id != CurrentOwner()) return;
        const auto open = std::ranges::find_if(games, WaitsForChoice);
        // First: with the money, which may have gone along from that one to another.
        if (IsContainedInCurrentGame(lastInCloud.lineage)) MovePurchasesHere(games);
        SetOtherGame(open == games.end() ? SavedGame() : *open);
    };
    FindEarlierGames({this, "undecided", hear});
}

// His backup is one of the game in hand now, or will be as soon as there is a network: his other devices
// follow it.
void Ownership::OnChosen(bool isSaved) {
    if (isSaved && !IsGameOfAccount()) return;  // beside another one, and he is asked
    if (isSaved) return FindUndecidedGame();
    if (!HasToChoose()) Connectivity::askAgain += {this, &Ownership::SaveChoiceAgain};
}

void Ownership::SaveChoiceAgain() {
    Connectivity::askAgain -= {this, &Ownership::SaveChoiceAgain};
    PlayerCloud::Instance().SaveToCloud(BackUpType::AUTO, "Chosen without a network",
                                        {this, &Ownership::OnChosen});
}

// What was paid for comes to the game in hand, and its money leaves the one that had it. Heroes and the like
// stay there, too.
void Ownership::MovePurchasesHere(std::vector<SavedGame> games) {
    std::erase_if(games, std::mem_fn(&SavedGame::isOnDevice));
    SortByMoney(games);
    std::map<std::string, std::string> changed;
    const BaseUser& user = BaseUser::Instance();
    for (const SavedGame& game : games) {
        if (!game.MayBeReplaced()) {
            BaseUser::AddMissingReceipts(game.copy);  // whichever he will choose
            continue;
        }
        const ShopData paid = BaseUser::ShopOf(game.copy);
        const ShopData::Receipts missing =
            user.ShopData.ReceiptsOnlyIn(paid, Auth::GetUserId(), user.Lineage.IsSameGame(game.lineage));
        if (missing.IsEmpty()) continue;
        const Purse come = TakeReceipts(paid, missing, Purse::Of(game.lineage));
        Loans loans = Loans::Current();
        Purse& lent = NoteLent(loans, game);
        lent = lent + come;
        loans.lenders.Remove(user.Lineage.Game());
        loans.SaveToCurrentGame();
        changed[game.packed] = game.WithMoneyLent(come).packed;
    }
    if (changed.empty()) return;
    SaveAtOnce();
    SaveChanges("What was paid has come along");
    ChangeEarlierGames(changed);  // behind it: a device that is lost now takes nothing with it
}

void Ownership::SetOtherGame(SavedGame game) {
    if (otherGame.packed == game.packed && otherGame.isDeleted == game.isDeleted) return;
    if (game.IsReadable()) BaseUser::AddMissingReceipts(game.copy);  // whichever he will choose
    otherGame = std::move(game);
    purchasesWhenAsked.reset();
    choiceChanged();
}

// He has played on elsewhere, and not here: as soon as he is on the map or the title, his game is that one.
void Ownership::FollowSoon() {
    if (!std::exchange(isBehind, true)) World::Instance().Start(SwitchWhenOnMapOrTitle());
}
Routine Ownership::SwitchWhenOnMapOrTitle() {
    co_await Until([] { return IsOnMapOrTitle() || !Instance().isBehind; });
    if (!isBehind) co_return;
    isBehind = false;  // until the next look
    ReadGameInCloud({this, &Ownership::SwitchToGameInCloud});
}

void Ownership::SwitchToGameInCloud(const SavedGame& found) {
    if (!found.isKnown) return LookAgain();
    if (!found.IsReadable()) return;
    auto follow = [this](SavedGame game) {
        if (!game.IsReadable()) return;
        if (!IsOnMapOrTitle()) return FollowSoon();  // he has begun a battle while the cloud was slow
        game.isEarlier = false;
        FollowGame(game);
    };
    if (found.isPlayedOnElsewhere) return follow(found);
    if (!found.MayBeReplaced()) FindLaterCopy({this, "follow", follow});
}
void Ownership::FollowGame(const SavedGame& found) {
    const Lineage& here = BaseUser::Instance().Lineage;
    const bool hasAll = here.IsNew() || found.lineage.HasAllPlayedIn(here);
    SwitchToGame(found, {}, hasAll ? "social/played_elsewhere" : "social/played_on_both");
}

void Ownership::OnBackgroundChanged(bool isAway) {
    if (isAway) return SaveChanges("The game was left");
    hasReadCloud = false;
    ReadGameInCloudAgain();
}

// As soon as there is a network.
void Ownership::LookAgain() { Connectivity::askAgain += {this, &Ownership::ReadGameInCloudAgain}; }

// Another device may have been used meanwhile.
void Ownership::ReadGameInCloudAgain() {
    Connectivity::askAgain -= {this, &Ownership::ReadGameInCloudAgain};
    if (!Auth::IsUserLoggedIn) return;
    auto hear = [this](const SavedGame& found) {
        if (!found.isKnown) LookAgain();
        NoteGameInCloud(found);
    };
    ReadGameInCloud({this, "again", hear});
}

bool Ownership::IsSaved() const {
    return HasAll(lastInCloud.lineage.CompareTo(BaseUser::Instance().Lineage));
}
bool Ownership::CanSaveWithoutOverwriting() const {
    Lineage& ours = BaseUser::Instance().Lineage;
    ours.Update();
    return hasReadCloud && IsGameOfAccount() && ours.CompareTo(lastInCloud.lineage) == CopyRelation::Newer;
}
void Ownership::NoteSaved(const SavedGame& game) {
    Preferences::Instance().SetText(kSavedFor, Auth::GetUserId());
    lastInCloud = game;
    hasReadCloud = true;
    if (!otherGame.isEarlier ||
        BaseUser::Instance().Lineage.CompareByChoice(otherGame.lineage) == CopyRelation::Newer)
        SetOtherGame({});
}

void Ownership::SaveChanges(const std::string& reason) {
    if (!Auth::IsUserLoggedIn || !BaseUser::Instance().CanSave()) return;
    BaseUser::Instance().Lineage.Update();  // else the backup itself would be the next change
    AutoSaveData::Instance().SaveIfWaiting();
    const std::string now = SavedCopy();
    if (now == written) return;
    auto note = [this, now](bool isDone) {
        if (isDone) written = now;
    };
    PlayerCloud::Instance().SaveToCloud(BackUpType::AUTO, reason, {this, "changes", note});
}
