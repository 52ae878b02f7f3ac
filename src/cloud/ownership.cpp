#include "cloud/ownership.h"

#include <nlohmann/json.hpp>

#include "cloud/auth.h"
#include "cloud/backup_paths.h"
#include "cloud/cloud_steps.h"
#include "cloud/player_cloud.h"
#include "cloud/prize_holder.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/core/strings.h"
#include "engine/storage/preferences.h"
#include "framework/device/connectivity.h"
#include "framework/device/social_links.h"
#include "framework/events/battle_events.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popup_utils.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/outcome.h"
#include "framework/text/security_helper.h"
#include "framework/text/text_codec.h"
#include "player/base_user.h"
#include "player/saved_copy.h"

using Entry = Ownership::Entry;

// In the game in hand.
static bool LivesOn(const Lineage& game) {
    const Kin kin = BaseUser::Instance().Lineage.To(game);
    return kin == Kin::Same || kin == Kin::Newer;
}

// Where the game waits that was here before anybody signed in.
static constexpr const char* kOfDevice = "";

// The account in which the game in hand has been saved.
static constexpr std::string_view kSavedFor = "saved_for";

std::string DeletionOf(const Lineage& game) { return "deleted " + game.Game(); }

static std::string& OwnerInHand() { return BaseUser::Instance().AccountData.token_id; }

static bool IsResting() {
    const SSSceneManager& scenes = SSSceneManager::Instance();
    const std::string shown = scenes.GetCurrentScreen();
    return (shown == SceneNameConstants::WORLD_MAP || shown == SceneNameConstants::MAIN_MENU) &&
           !scenes.IsShowLoading() && !scenes.IsBusy();
}

// With whatever lies in the drawers.
static void SaveAtOnce() {
    if (!AutoSaveData::Instance().SaveToDisk()) Log::Warning("[Cloud] the game is not on the disk yet");
}

static Routine IEBackToTitle(std::string told) {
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
    co_await Until([] { return !LoadingBar::Instance().IsShowLoading() && IsResting(); });
    if (scenes.GetCurrentScreen() == SceneNameConstants::MAIN_MENU)
        Outcome::Done(LocalizeUtils::GetText(told));
}
void GoBackToTitle(std::string_view told) { Scene().Start(IEBackToTitle(std::string(told))); }

// They knew their backups by digests.
static bool IsOfFirstGames(const std::string& packed) {
    constexpr std::string_view kSeen = "backup_seen", kSent = "backup_sent";
    const std::string digest = SecurityHelper::HashHelper::HashSHA256(packed);
    const Preferences& kept = Preferences::Instance();
    return digest == kept.GetText(kSeen) || digest == kept.GetText(kSent);
}

CloudGame CloudGame::Unpack(const std::string& packed) {
    CloudGame game{.isKnown = true, .packed = packed};
    if (packed.empty()) return game;
    try {
        const std::string copy = StringCompressor::DecompressString(packed);
        game.isForLater = Unread::NeedsUpdate(copy);
        game.lineage = BaseUser::LineageOf(copy);
        if (!game.isForLater) game.copy = copy;
    } catch (const std::exception& e) {
        Log::Info(std::string("[CLOUD] a backup cannot be read: ") + e.what());
    }
    game.Compare();
    return game;
}

void CloudGame::Compare() {
    if (packed.empty()) return;
    const Lineage& here = BaseUser::Instance().Lineage;
    const bool isKnown = lineage.Game().empty() && IsOfFirstGames(packed);
    Kin kin = isKnown ? Kin::Newer : here.To(lineage);
    if (HasNothing() && kin != Kin::Same && kin != Kin::Older) kin = Kin::Newer;
    livesOn = kin == Kin::Same || kin == Kin::Newer;
    ours = livesOn ? kin : here.ByChoice(lineage);
    // Nobody is led back, or into another game, without being asked: a friend may have chosen it.
    isNext = kin == Kin::Older || (ours == Kin::Older && kin == Kin::Both && lineage.map >= here.map);
}

static CloudGame Change(const CloudGame& game, const Purse& money, const Purse& lent) {
    Loans loans = Loans::Of(game.copy);
    if (money == Purse() && lent == loans.Lent()) return game;
    loans.SetLent(lent);
    return CloudGame::Unpack(StringCompressor::CompressString(loans.WriteTo(game.copy, money)));
}
CloudGame CloudGame::Lending(const Purse& money) const {
    return Change(*this, Purse() - money, Loans::Of(copy).Lent() + money);
}
CloudGame CloudGame::With(const Purse& money) const { return Change(*this, money, {}); }

CloudGame CloudGame::InHand() {
    BaseUser::Instance().Lineage.Update();
    return Unpack(StringCompressor::CompressString(BaseUser::Instance().CopyForCloud()));
}

// What that game still has, though it has gone along to the one that he has gone on with on another device.
static Purse Owed(const Lineage& game, const Loans& loans, const CloudGame& latest) {
    const Kin kin = game.ByChoice(latest.lineage);
    const bool isLatest = kin == Kin::Same || kin == Kin::Newer;
    return isLatest ? Purse() : loans.Owed(game, Loans::Of(latest.copy));
}

static void GiveUpWhatIsGone(const CloudGame& latest) {
    Loans loans = Loans::InHand();
    const Purse gone = Owed(BaseUser::Instance().Lineage, loans, latest);
    if (gone == Purse()) return;
    const Lineage::ByItself isNoStep;
    (Purse() - gone).AddToHand();
    loans.SetLent(loans.Lent() + gone);
    loans.WriteToHand();
}

Ownership::Ownership() { App::paused += {this, &Ownership::OnPaused}; }

void Ownership::Look(Callback<const CloudGame&> answer) {
    auto hear = [this, answer, id = Auth::GetUserId()](bool isRead, const std::string& packed) {
        if (!isRead || id != Auth::GetUserId() || !BaseUser::Instance().CanSave()) return answer(CloudGame());
        const Lineage& here = BaseUser::Instance().Lineage;
        BaseUser::Instance().Lineage.Update();
        if (lastSeen.isKnown && lastSeen.packed == packed)
            lastSeen.Compare();
        else
            lastSeen = CloudGame::Unpack(packed);
        if (OwnerInHand() == id) GiveUpWhatIsGone(lastSeen);
        auto see = [this, answer](PrizeHolder holder) {
            if (holder == PrizeHolder::Unknown) return answer(CloudGame());
            lastSeen.isDeleted = holder != PrizeHolder::Nobody;
            inCloud = lastSeen.MayBeReplaced() ? std::optional(lastSeen.lineage) : std::nullopt;
            answer(CloudGame(lastSeen));
        };
        // It was there, and is gone.
        const bool isGone =
            Preferences::Instance().GetText(kSavedFor) == id && !here.IsSameGame(lastSeen.lineage);
        isGone ? CloudPrize::FindHolder(DeletionOf(here), {this, "deleted", see}) : see(PrizeHolder::Nobody);
    };
    PlayerCloud::Instance().ReadBackup({this, "look", hear});
}

// What `from` loses when a game with these loans takes its place again, and what comes to that one: it may
// have spent before it knew of them.
struct Return {
    Purse leaves, comes;
    Return(const Lineage& game, const Loans& loans, const CloudGame& from, bool isLatest = true) {
        const Loans known = isLatest ? Loans::Of(from.copy) : Loans();
        const Purse* noted = known.lenders.Find(game.Game());
        const Purse lent = noted ? *noted : loans.Lent();
        leaves = lent.AtMost(Purse::Of(from.lineage));
        comes = (leaves - (lent - loans.Lent())).AtMost(leaves);
    }
};

// `left` is as it is kept. When it was the one that his account went on with, it knows best what the others
// lend.
static void ChooseOver(const CloudGame& left, bool wasLatest) {
    BaseUser& user = BaseUser::Instance();
    Loans loans = Loans::InHand();
    const Loans known = Loans::Of(left.copy);
    if (wasLatest) loans.lenders = known.lenders;
    loans.lenders[left.lineage.Game()] = known.Lent();
    loans.lenders.Remove(user.Lineage.Game());
    loans.WriteToHand();
    user.Lineage.ChooseOver(left.lineage);
    Preferences& kept = Preferences::Instance();
    const std::string& game = left.lineage.Game();
    if (!user.IsOwnedBy(game)) kept.SetText(kGamesLeft, kept.GetText(kGamesLeft) + " " + game);
}

// ---- signing in ----

void Ownership::Enter(Callback<Entry> answer) {
    if (OwnerInHand() == Auth::GetUserId()) {
        answer(Entry::Done);
        return LookAgain();
    }
    auto entered = [this, answer](Entry entry) {
        seeker = {};
        answer(entry);
        if (entry == Entry::Done) FindUndecided();
    };
    auto hear = [this, done = Callback<Entry>(this, "entered", entered)](const CloudGame& found) {
        found.isKnown ? Receive(found, done) : done(Entry::NotReached);
    };
    Look({this, "enter", hear});
}

// He may have signed out here before his game had reached the cloud.
void Ownership::Receive(CloudGame theirs, Callback<Entry> answer) {
    if (theirs.isForLater) return AskForUpdate(), answer(Entry::Refused);
    const std::string left = BaseUser::CopyInDrawer(Auth::GetUserId());
    if (left.empty()) return Choose(theirs, answer);
    CloudGame here = CloudGame::Unpack(StringCompressor::CompressString(left));
    here = here.Lending(Owed(here.lineage, Loans::Of(here.copy), theirs));
    const Kin kin = theirs.HasNothing() ? Kin::Newer : here.lineage.To(theirs.lineage);
    if (kin == Kin::Newer) return Choose(here, answer);
    if (kin == Kin::Same || kin == Kin::Older) return Choose(theirs, answer);
    const bool isLater = here.lineage.playedAt > theirs.lineage.playedAt;
    CloudGame later = isLater ? here : theirs, earlier = isLater ? theirs : here;
    const Return back(later.lineage, Loans::Of(later.copy), earlier, isLater);
    later = later.With(back.comes), earlier = earlier.Lending(back.leaves);
    auto entered = [answer, earlier, kin, isLater](Entry entry) {
        if (entry == Entry::Done) {
            if (kin == Kin::Stranger) ChooseOver(earlier, isLater);
            BaseUser::TakeReceipts(earlier.copy);
        }
        answer(entry);
    };
    auto kept = [=, this](bool isKept) {
        isKept ? Choose(later, {this, "entered", entered}) : answer(Entry::NotReached);
    };
    PlayerCloud::Instance().KeepEarlier(earlier.packed, {this, "left here", kept});
}

static bool IsHis(const Lineage& game) { return game.firstAccount == Auth::GetUserId(); }
// Somebody has got somewhere with it.
static bool IsMissed(const Lineage& game) {
    constexpr int kFirstMap = 3;
    return game.map >= kFirstMap || game.purchases > 0;
}

// Whose it is has said so, or has paid for something while he was signed in: then nobody else gets what was
// paid for in it. Where it went to an account without a question, that may have been a friend's.
static constexpr const char* kClaimed = "claimed";
static bool IsClaimed(const Lineage& game) {
    const Preferences& kept = Preferences::Instance();
    return kept.GetInt(kClaimed) > 0 || kept.GetInt(BaseUser::PlaceOf(game.firstAccount) + kClaimed) > 0;
}

// None when that drawer is empty. The first games did not write one, and are looked through.
static std::optional<Lineage> LineageInDrawer(const std::string& drawer) {
    const std::string own =
        Preferences::Instance().GetText(BaseUser::PlaceOf(drawer).append(PlayerPrefsConstants::LINEAGE));
    if (!own.empty()) {
        Lineage lineage;
        lineage.InsertJson(JsonTree::Parse(own));
        return lineage;
    }
    const std::string copy = BaseUser::CopyInDrawer(drawer);
    return copy.empty() ? std::nullopt : std::optional(BaseUser::LineageOf(copy));
}

// A game that its player has signed out of has the device's name, and his lies in his drawer.
static std::string PlayerOf(const Lineage& game) {
    const auto left = game.firstAccount.empty() ? std::nullopt : LineageInDrawer(game.firstAccount);
    return left ? left->name : game.name;
}

// Under the bar of a title that still loads no button answers.
static Routine IEAsk(std::string_view scene, Data question, SSCallBackDelegate closed = {}) {
    co_await Until([] { return !LoadingBar::Instance().IsShowLoading(); });
    SSSceneManager::Instance().HideLoading();  // now it is he who is waited for
    SSSceneManager::Instance().PopUp(scene, question, {}, closed);
}

void Ownership::Choose(const CloudGame& theirs, Callback<Entry> answer) {
    const Lineage& here = BaseUser::Instance().Lineage;
    if (seeker && here.IsNew() && theirs.HasNothing()) {
        const std::string name = Auth::AccountName();
        const auto tell = std::exchange(seeker, {});
        answer(Entry::Refused);
        return tell(name);
    }
    const bool hasReceived = BaseUser::Instance().ShopData.CountReceived() > 0,
               isAnothers = !here.IsNew() && !here.firstAccount.empty() && !IsHis(here),
               isNobodysAndPaid = here.firstAccount.empty() && here.purchases > 0;
    const Action neither(this, "neither", [answer] { answer(Entry::Refused); });
    if (theirs.IsReadable() && here.IsNew() && !hasReceived) return SignInWith(theirs, answer);
    if (theirs.HasNothing() || !theirs.IsReadable()) {
        if (!isAnothers && !isNobodysAndPaid) return Adopt({}, false, answer);
        if (here.purchases == 0 || !IsClaimed(here)) {
            auto hear = [=, this](bool isHis) { isHis ? Adopt({}, true, answer) : BeginNew(answer); };
            return AskWhetherHis({this, "his", hear}, neither);
        }
        auto begin = [=, this](bool isSure) { isSure ? BeginNew(answer) : answer(Entry::Refused); };
        const QuestionData question{.details = LocalizeUtils::GetText("social/game_of_another"),
                                    .callback = {this, "begin", begin}};
        Scene().Start(IEAsk(SceneNameConstants::REQUIRE_POPUP, question));
        return;
    }
    if (isAnothers || theirs.ours == Kin::Older || theirs.ours == Kin::Same)
        return SignInWith(theirs, answer);
    if (theirs.ours == Kin::Newer) return Adopt({}, false, answer);
    if (IsHis(here) || here.IsSameGame(theirs.lineage)) return AskWhich(theirs, answer);
    if (!IsMissed(here) && !hasReceived) return SignInWith(theirs, answer);
    auto hear = [=, this](bool isHis) { isHis ? AskWhich(theirs, answer) : SignInWith(theirs, answer); };
    AskWhetherHis({this, "his", hear}, neither);
}

// For the back key. A popup that closes tells so before it gives its answer.
static Routine IEUnlessAnswered(std::shared_ptr<bool> hasAnswered, Action neither) {
    co_await NextFrame();
    if (!*hasAnswered) neither();
}

// `neither` is for the back key.
static void AskHim(QuestionData question, Callback<bool> answer, Action neither) {
    const auto hasAnswered = std::make_shared<bool>(false);
    auto hear = [=](bool isSure) {
        *hasAnswered = true;
        answer(isSure);
    };
    auto close = [=](SSController&) { Scene().Start(IEUnlessAnswered(hasAnswered, neither)); };
    question.callback = {&Ownership::Instance(), "answered", hear};
    question.isEitherWay = true;
    Scene().Start(
        IEAsk(SceneNameConstants::REQUIRE_POPUP, question, {&Ownership::Instance(), "closed", close}));
}

// He may have played before he signed in, or it is a friend's device.
void Ownership::AskWhetherHis(Callback<bool> answer, Action neither) {
    const Lineage& game = BaseUser::Instance().Lineage;
    const std::string shown =
        LocalizeUtils::GetFormattedText("social/game_in_short", {game.name, game.map, game.rubies});
    AskHim({.details = LocalizeUtils::GetText("social/is_it_yours") + "\n" + shown,
            .btnOkName = LocalizeUtils::GetText("social/is_mine"),
            .btnExitName = LocalizeUtils::GetText("social/is_not_mine")},
           answer, neither);
}

// ---- what was paid for on this device while nobody was signed in ----

static ShopData ShopOf(const std::string& copy) {
    const Json records = JsonTree::TryParse(copy);
    ShopData shop;
    if (records.is_object() && records.contains("sh")) shop.InsertJson(records["sh"]);
    return shop;
}

// In the game in hand, which he leaves for `next`: only he knows who has paid. What another's game had when
// its owner signed out is hers.
static ShopData::Receipts PaidByWhom(const CloudGame& next) {
    const Lineage& here = BaseUser::Instance().Lineage;
    const bool isPlayed = OwnerInHand() == Auth::GetUserId(), isNobodys = here.firstAccount.empty();
    if (isPlayed ? here.IsSameGame(next.lineage) || !Ownership::IsFromBefore() : IsHis(here)) return {};
    const std::string other = BaseUser::CopyInDrawer(isPlayed || isNobodys ? kOfDevice : here.firstAccount);
    if (other.empty() && !isNobodys) return {};
    const ShopData known = ShopOf(next.copy), others = ShopOf(isNobodys ? "" : other);
    ShopData::Receipts paid;
    for (const auto& [id, what] : BaseUser::Instance().ShopData.LastReceipts())
        if (!known.HasReceived(id) && others.HasReceived(id) == isPlayed) paid[id] = what;
    return paid;
}

static void AskWhoPaid(const ShopData::Receipts& paid, Callback<bool> answer, Action neither) {
    if (paid.IsEmpty()) return answer(false);
    AskHim({.details = LocalizeUtils::GetText("social/who_paid")}, answer, neither);
}

// What is left of it comes along: what was spent there is spent.
static Purse TakePaid(const ShopData::Receipts& paid, const Purse& left) {
    const Purse before = Purse::InHand();
    BaseUser::TakeReceipts(paid);
    const Purse worth = Purse::InHand() - before, come = worth.AtMost(left);
    (come - worth).AddToHand();
    return come;
}

static void TakeFromDevice(const ShopData::Receipts& paid) {
    const int& purchases = BaseUser::Instance().ShopData.NumberBuyIAP;
    const int before = purchases;
    const Purse come = TakePaid(paid, Purse::Of(BaseUser::LineageOf(BaseUser::CopyInDrawer(kOfDevice))));
    come.TakeFromDrawer(kOfDevice, paid, purchases - before);
    SaveAtOnce();
}

// The game in hand was never his: it is nobody's again, with all that is in it.
static void GiveBackToDevice() {
    PlayerCloud::playerLeaving();
    if (!Ownership::GoesOnWithoutAccount() || !BaseUser::GoOnInPlaceOf(kOfDevice)) {
        BaseUser::TakeOut(kOfDevice);
        BaseUser::Instance().LoadData();
    }
    BaseUser::Instance().Lineage.firstAccount.clear();
    BaseUser::Instance().Lineage.QueueSave();
    Preferences::Instance().Delete(kClaimed);
}

static void Tell(bool isDone, const Callback<Entry>& answer) {
    answer(isDone ? Entry::Done : Entry::NotReached);
}

// Both are his.
void Ownership::AskWhich(const CloudGame& theirs, Callback<Entry> answer) {
    GameChoiceData question{
        .device = BaseUser::Instance().Lineage, .cloud = theirs.lineage, .exit = "social/neither_game"};
    const Action neither(this, "neither", [answer] { answer(Entry::Refused); });
    auto hear = [=, this](bool isThisOne) {
        if (isThisOne) return Adopt(theirs, true, answer);
        const ShopData::Receipts paid = PaidByWhom(theirs);
        auto goOn = [=, this](bool hasPaid) {
            if (hasPaid || paid.IsEmpty()) {
                BaseUser::Instance().Lineage.firstAccount = Auth::GetUserId();
                Preferences::Instance().SetInt(kClaimed, 1);
            }
            Exchange(theirs, {this, "signed in", [answer](bool isDone) { Tell(isDone, answer); }});
        };
        AskWhoPaid(paid, {this, "who paid", goOn}, neither);
    };
    question.callbackBackup = {this, "signed in", hear};
    question.neither = neither;
    Scene().Start(IEAsk(SceneNameConstants::REQUIRE_POPUP_BACKUP, question));
}

void Ownership::SignInWith(const CloudGame& theirs, Callback<Entry> answer) {
    const ShopData::Receipts paid = PaidByWhom(theirs);
    auto goOn = [=, this](bool hasPaid) {
        auto done = [=](bool isDone) {
            if (isDone && hasPaid) TakeFromDevice(paid);
            Tell(isDone, answer);
        };
        Exchange(theirs, {this, "signed in", done});
    };
    AskWhoPaid(paid, {this, "who paid", goOn}, {this, "neither", [answer] { answer(Entry::Refused); }});
}

static Return ReturnFrom(const CloudGame& replaced) {
    return {BaseUser::Instance().Lineage, Loans::InHand(), replaced, !replaced.isEarlier};
}
CloudGame Ownership::Remains(const CloudGame& replaced) {
    return replaced.Lending(ReturnFrom(replaced).leaves);
}
void Ownership::TakeOver(const CloudGame& replaced) {
    const CloudGame left = Remains(replaced);
    ReturnFrom(replaced).comes.AddToHand();
    Loans loans = Loans::InHand();
    loans.SetLent({});
    loans.WriteToHand();
    ChooseOver(left, !replaced.isEarlier);
}

// The game in hand becomes his.
void Ownership::Adopt(const CloudGame& replaced, bool isClaimed, Callback<Entry> answer) {
    auto adopt = [=, this](bool isKept) {
        if (!isKept) return answer(Entry::NotReached);
        BaseUser& user = BaseUser::Instance();
        const std::string account = Auth::GetUserId();
        // Both may be played on. One that has not begun stays free: whoever begins it here has a game of his
        // own.
        const bool isNew = user.Lineage.IsNew();
        if (!isNew) user.Lineage.firstAccount = account;
        if (isClaimed) Preferences::Instance().SetInt(kClaimed, 1);
        user.Lineage.BeginAnew();
        user.PutAway(kOfDevice);
        if (isNew) user.Lineage.Disown();
        user.Lineage.firstAccount = account;
        BaseUser::EmptyDrawer(account);
        OwnerInHand() = account;
        BaseUser::TakeReceipts(replaced.copy);
        if (!replaced.packed.empty()) TakeOver(replaced);
        SaveAtOnce();
        answer(Entry::Done);
        PlayerCloud::Instance().SaveToCloud(replaced.packed.empty() ? BackUpType::AUTO : BackUpType::MANUAL,
                                            "Sign in", {this, &Ownership::OnChosen});
    };
    if (replaced.packed.empty()) return adopt(true);
    PlayerCloud::Instance().KeepEarlier(Remains(replaced).packed, {this, "adopt", adopt});
}

void Ownership::BeginNew(Callback<Entry> answer) {
    const ShopData::Receipts paid = PaidByWhom({});
    auto begin = [=](bool hasPaid) {
        BaseUser::Instance().PutAway(kOfDevice);
        BaseUser::TakeOut(Auth::GetUserId());
        BaseUser::Instance().LoadData();
        OwnerInHand() = Auth::GetUserId();
        BaseUser::Instance().RefreshData();
        if (hasPaid) TakeFromDevice(paid);
        SaveAtOnce();
        HomeRow<CloudStep>::Run(CloudMoment::PlayerForgotten);
        answer(Entry::Done);
        GoBackToTitle();
    };
    AskWhoPaid(paid, {this, "who paid", begin}, {this, "neither", [answer] { answer(Entry::Refused); }});
}

// ---- signing out ----

void Ownership::Leave() {
    const std::string account = OwnerInHand();
    if (account.empty()) return;
    const bool goesOn = !isDeleted && GoesOnWithoutAccount();
    if (IsFromBefore() && BaseUser::Instance().Lineage.purchases > GameFromBefore()->purchases)
        Preferences::Instance().SetInt(kClaimed, 1);
    if (std::exchange(isDeleted, false))
        BaseUser::EmptyDrawer(account);
    else
        BaseUser::Instance().PutAway(account);
    isBehind = false;
    inCloud.reset();
    SetOther({});
    if (!goesOn || !BaseUser::GoOnInPlaceOf(kOfDevice)) BaseUser::TakeOut(kOfDevice);
    if (!Preferences::Instance().WriteNow()) Log::Warning("[Cloud] the game is not on the disk yet");
    HomeRow<CloudStep>::Run(CloudMoment::PlayerForgotten);
    GoBackToTitle();
}

bool Ownership::IsFromBefore() {
    const std::optional<Lineage> before = GameFromBefore();
    BaseUser::Instance().Lineage.Update();
    return before && LivesOn(*before);
}
bool Ownership::GoesOnWithoutAccount() {
    const Lineage& now = BaseUser::Instance().Lineage;
    return IsFromBefore() && now.purchases <= GameFromBefore()->purchases && !now.isHeir;
}

bool Ownership::IsNoLongerSaved() {
    Lineage& now = BaseUser::Instance().Lineage;
    if (!OwnerInHand().empty() || now.firstAccount.empty()) return false;
    now.Update();
    const std::optional<Lineage> left = LineageInDrawer(now.firstAccount);
    return left && left->playedAt < now.playedAt;
}

std::optional<Lineage> Ownership::GameFromBefore() {
    const std::optional<Lineage> game = LineageInDrawer(kOfDevice);
    return game && (game->map > 0 || game->purchases > 0) ? game : std::nullopt;
}
void Ownership::DeleteGameFromBefore() { BaseUser::EmptyDrawer(kOfDevice); }

// ---- one game for the other ----

bool Ownership::Replace(const CloudGame& game, const std::optional<CloudGame>& left) {
    BaseUser& before = BaseUser::Instance();
    const std::string account = Auth::GetUserId();
    const bool isHis = OwnerInHand() == account, wasLatest = isHis && IsLatest();
    PlayerCloud::playerLeaving();
    if (!isHis) before.PutAway(kOfDevice);
    if (!(isHis ? BaseUser::ReplaceWithCopy(game.copy) : BaseUser::TakeOut(account, game.copy))) return false;
    OwnerInHand() = account;
    BaseUser::Instance().Lineage.firstAccount = account;
    if (left) ChooseOver(*left, wasLatest);
    SaveAtOnce();
    isBehind = false;
    SetOther({});
    return true;
}

void Ownership::GoOnWith(const CloudGame& game, Callback<bool> done) {
    const ShopData::Receipts paid = PaidByWhom(game);
    auto goOn = [=, this](bool hasPaid) {
        if (paid.IsEmpty() || hasPaid) return Exchange(game, done);
        // A friend's, who had taken it for his own. What he has brought into it goes with him.
        const CloudGame now = CloudGame::InHand();
        const bool wasLatest = IsLatest();
        const Return back(game.lineage, Loans::Of(game.copy), now, wasLatest);
        auto bring = [=](bool isDone) {
            if (isDone) {
                ShopData::Receipts his = BaseUser::MissingReceipts(now.copy);
                for (const auto& [id, what] : paid) his.Remove(id);
                TakePaid(his, Purse::Of(now.lineage) - back.leaves);
                ChooseOver(now, wasLatest);  // his account does not keep it
                SaveAtOnce();
            }
            done(isDone);
        };
        GiveBackToDevice();
        Exchange(game.With(back.comes), {this, "given back", bring});
    };
    AskWhoPaid(paid, {this, "who paid", goOn}, {this, "neither", [done] { done(false); }});
}

void Ownership::Exchange(const CloudGame& game, Callback<bool> done, std::string_view told) {
    if (game.isForLater) return AskForUpdate(), done(false);
    if (!game.IsReadable()) {
        Log::Error("[CLOUD] the copy cannot be restored: it is no game");
        PopUpUtils::ShowNotifyPopup(LocalizeUtils::GetText("social/backup_damaged"));
        return done(false);
    }
    const CloudGame now = CloudGame::InHand();
    // That of the device waits in its drawer; one that lives on in the other needs no keeping.
    const std::string account = Auth::GetUserId();
    const Kin kin = now.lineage.To(game.lineage);
    const bool isHis = OwnerInHand() == account || IsHis(now.lineage),
               isLeft = isHis && kin != Kin::Same && kin != Kin::Older,
               isKeptThere = isLeft && OwnerInHand() == account;
    const Return back(game.lineage, Loans::Of(game.copy), isKeptThere ? now : CloudGame(), IsLatest());
    const CloudGame left = now.Lending(back.leaves);
    auto replace = [=, this](bool isKept) {
        if (!isKept) PopUpUtils::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
        const bool isDone =
            isKept && Replace(game.With(back.comes),
                              isLeft && game.ours != Kin::Older ? std::optional(left) : std::nullopt);
        if (isKept && !isDone) PopUpUtils::ShowNotifyPopup(LocalizeUtils::GetText("social/backup_damaged"));
        if (isDone) {
            PlayerCloud::Instance().ReadUser({});  // he may have changed his name since that backup
            EventManager::OnPlayerRestored();
            HomeRow<CloudStep>::Run(CloudMoment::PlayerReplaced);
        }
        done(isDone);
        if (!isDone) return;
        PlayerCloud::Instance().SaveToCloud(BackUpType::MANUAL, "Went on with another copy",
                                            {this, &Ownership::OnChosen});
        GoBackToTitle(told.empty() ? LocalizeKey::SOCIAL_RESTORE_FINISH : told);
    };
    if (!isKeptThere) return replace(true);
    PlayerCloud::Instance().KeepEarlier(left.packed, {this, "replace", replace});
}

void Ownership::AskForUpdate() {
    auto open = [](bool isSure) {
        if (isSure) SocialUtils::OpenUpdate();
    };
    PopUpUtils::ShowQuestion(LocalizeUtils::GetText("social/game_needs_update"), {nullptr, "store", open});
}

// He has deleted it with another device. Only he can bring it back into the cloud.
void Ownership::AskWhetherToDelete() {
    const Lineage& game = BaseUser::Instance().Lineage;
    auto hear = [this](bool isDeletedHere) {
        if (isDeletedHere) {
            if (IsFromBefore()) DeleteGameFromBefore();
            isDeleted = true;
            return Auth::Instance().LogOutUser();
        }
        Preferences::Instance().Delete(kSavedFor);
        SetOther({});
        PlayerCloud::Instance().SaveToCloud(BackUpType::MANUAL, "Kept, though it was deleted elsewhere");
    };
    SSSceneManager::Instance().PopUp(SceneNameConstants::REQUIRE_POPUP,
                                     QuestionData{.details = LocalizeUtils::GetFormattedText(
                                                      "social/deleted_elsewhere", {game.map, game.rubies}),
                                                  .btnOkName = LocalizeUtils::GetText("popup/delete_too"),
                                                  .btnExitName = LocalizeUtils::GetText("popup/keep_it"),
                                                  .callback = {this, "deleted", hear},
                                                  .kind = QuestionKind::Loses,
                                                  .isEitherWay = true});
}

// Each of these copies in the cloud as it is now.
static void ChangeEarlier(const std::map<std::string, std::string>& changed) {
    auto write = [changed](bool isRead, const std::vector<std::string>& kept) {
        std::vector<std::string> games = kept;
        for (std::string& game : games)
            if (const auto now = changed.find(game); now != changed.end()) game = now->second;
        if (isRead)
            CloudDatabase::Instance().Update({{KeptBackupPath(Auth::GetUserId()), Join(games, " ")}}, {});
    };
    if (!changed.empty()) PlayerCloud::Instance().ReadEarlier({nullptr, "change", write});
}

void Ownership::Ask(const CloudGame& found, const std::string& exit) {
    if (found.isForLater) return AskForUpdate();
    if (found.isDeleted) return AskWhetherToDelete();
    GameChoiceData question{.device = BaseUser::Instance().Lineage, .cloud = found.lineage, .exit = exit};
    if (found.isEarlier) question.deviceTitle = "social/in_cloud", question.cloudTitle = "social/elsewhere";
    auto hear = [found, this](bool isThisOne) {
        auto tell = [this](bool isDone) {
            OnChosen(isDone);
            isDone ? Outcome::Done(LocalizeUtils::GetText("social/backup_finish"))
                   : PopUpUtils::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
        };
        if (isThisOne) {
            if (found.isEarlier) {
                ChangeEarlier({{found.packed, Remains(found).packed}});
                TakeOver(found);
            }
            PlayerCloud::Instance().SaveToCloud(BackUpType::MANUAL, "Chosen by the player",
                                                {this, "chosen", tell});
        } else if (found.isEarlier)
            GoOnWith(found, {});
        else
            Look({this, "chosen", [found, this](const CloudGame& latest) {
                      GoOnWith(latest.IsReadable() ? latest : found, {});
                  }});
    };
    question.callbackBackup = {this, "choose", hear};
    SSSceneManager::Instance().PopUp(SceneNameConstants::REQUIRE_POPUP_BACKUP, question);
}

void Ownership::FindEarlier(Callback<bool, const std::vector<CloudGame>&> answer) {
    auto hear = [answer](bool isRead, const std::vector<std::string>& kept) {
        std::vector<CloudGame> games;
        BaseUser::Instance().Lineage.Update();
        auto add = [&games](CloudGame game) {
            game.isEarlier = true;
            if (game.IsReadable() && !game.livesOn) games.push_back(std::move(game));
        };
        for (const std::string& packed : kept) add(CloudGame::Unpack(packed));
        const std::optional<Lineage> before = GameFromBefore();
        const bool isHis = before && IsHis(*before);
        auto hasIt = [&before](const CloudGame& game) {
            const Kin kin = game.lineage.To(*before);
            return kin == Kin::Same || kin == Kin::Newer;
        };
        if (isHis)
            std::erase_if(games,
                          [&](const CloudGame& game) { return game.lineage.To(*before) == Kin::Older; });
        if (before && !LivesOn(*before) && (isHis ? std::ranges::none_of(games, hasIt) : IsMissed(*before))) {
            CloudGame game =
                CloudGame::Unpack(StringCompressor::CompressString(BaseUser::CopyInDrawer(kOfDevice)));
            game.isOnDevice = true;
            game.lineage.name = PlayerOf(game.lineage);
            game.isAnothers = !isHis;
            add(std::move(game));
        }
        answer(isRead, games);
    };
    PlayerCloud::Instance().ReadEarlier({this, "earlier", hear});
}

// ---- following what he does elsewhere ----

void Ownership::Note(const CloudGame& found) {
    if (!found.isKnown || OwnerInHand() != Auth::GetUserId()) return;
    if (found.isDeleted) return SetOther(found);
    const bool wasBehind = std::exchange(isBehind, found.IsReadable() && found.isNext);
    if (isBehind && !wasBehind) Scene().Start(IEFollow());
    if (isBehind) return SetOther({});
    found.MayBeReplaced() ? FindUndecided() : SetOther(found);
}

// Another device of his may have left a game there before he was asked.
void Ownership::FindUndecided() {
    auto hear = [this, id = Auth::GetUserId()](bool isRead, const std::vector<CloudGame>& games) {
        if (!isRead || id != Auth::GetUserId()) return;
        auto isOpen = [](const CloudGame& game) { return game.lineage.isUndecided && !game.MayBeReplaced(); };
        const auto open = std::ranges::find_if(games, isOpen);
        SetOther(open == games.end() ? CloudGame() : *open);
        if (LivesOn(lastSeen.lineage)) TakeAlong(games);
    };
    FindEarlier({this, "undecided", hear});
}

// His backup is one of the game in hand now.
void Ownership::OnChosen(bool isSaved) {
    if (isSaved) FindUndecided();
}

// What was paid for comes to the game in hand, and its money leaves the one that had it. Heroes and the like
// stay there, too: that is meant for who begins anew on a new phone now and then, and not for all his
// friends.
static constexpr std::string_view kAgain = "again ";
static constexpr size_t kMostDevices = 6;
void Ownership::TakeAlong(const std::vector<CloudGame>& leftBehind) {
    std::vector<CloudGame> givers;
    std::vector<std::string> names;
    auto nameOf = [](const std::string& id, const CloudGame& giver) {
        return std::string(kAgain) + ShopData::ShortId(id + giver.lineage.Game());
    };
    for (const CloudGame& game : leftBehind) {
        if (game.isAnothers || !game.MayBeReplaced()) continue;
        BaseUser::TakeReceipts(game.copy);
        givers.push_back(game);
        for (const auto& [id, what] : BaseUser::MissingReceipts(game.copy)) names.push_back(nameOf(id, game));
    }
    if (names.empty()) return;
    std::ranges::sort(givers, std::greater(), [](const CloudGame& game) { return game.lineage.rubies; });
    auto hear = [=, this, account = Auth::GetUserId()](const std::vector<std::string>& ours) {
        if (account != OwnerInHand() || !BaseUser::Instance().CanSave()) return;
        std::map<std::string, std::string> changed;
        for (const CloudGame& giver : givers) {
            ShopData::Receipts his;
            for (const auto& [id, what] : BaseUser::MissingReceipts(giver.copy))
                if (std::ranges::count(ours, nameOf(id, giver)) > 0) his[id] = what;
            if (his.IsEmpty()) continue;
            const Purse come = TakePaid(his, Purse::Of(giver.lineage));
            Loans loans = Loans::InHand();
            loans.lenders[giver.lineage.Game()] = Loans::Of(giver.copy).Lent() + come;
            loans.WriteToHand();
            if (giver.isOnDevice)
                come.BorrowFromDrawer(kOfDevice);
            else
                changed[giver.packed] = giver.Lending(come).packed;
        }
        SaveAtOnce();
        SaveChanges("What was paid has come along");
        ChangeEarlier(changed);  // behind it: a device that is lost now takes nothing with it
    };
    CloudPrize::TakeAll(kAgain, kMostDevices, names, {this, "along", hear});
}

void Ownership::SetOther(CloudGame game) {
    if (other.packed == game.packed && other.isDeleted == game.isDeleted) return;
    if (game.IsReadable()) BaseUser::TakeReceipts(game.copy);  // whichever he will choose
    other = std::move(game);
    choiceChanged();
}

// He has played on elsewhere, and not here: as soon as he is on the map or the title, his game is that one.
Routine Ownership::IEFollow() {
    co_await Until([] { return IsResting() || !Instance().isBehind; });
    if (!isBehind) co_return;
    isBehind = false;  // until the next look
    Look({this, &Ownership::Follow});
}

void Ownership::Follow(const CloudGame& found) {
    if (found.isKnown && found.IsReadable() && found.isNext) Exchange(found, {}, "social/played_elsewhere");
}

void Ownership::OnPaused(bool isAway) {
    if (isAway) return SaveChanges("The game was left");
    inCloud.reset();
    LookAgain();
}

// Another device may have been used meanwhile.
void Ownership::LookAgain() {
    Connectivity::askAgain -= {this, &Ownership::LookAgain};
    if (!Auth::IsUserLoggedIn) return;
    auto hear = [this](const CloudGame& found) {
        if (!found.isKnown) Connectivity::askAgain += {this, &Ownership::LookAgain};
        Note(found);
    };
    Look({this, "again", hear});
}

bool Ownership::MaySaveUnseen() const {
    Lineage& ours = BaseUser::Instance().Lineage;
    ours.Update();
    return inCloud && ours.To(*inCloud) == Kin::Newer;
}
void Ownership::NoteSaved(const CloudGame& game) {
    Preferences::Instance().SetText(kSavedFor, Auth::GetUserId());
    lastSeen = game;
    inCloud = game.lineage;
    if (!other.isEarlier || BaseUser::Instance().Lineage.ByChoice(other.lineage) == Kin::Newer) SetOther({});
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
