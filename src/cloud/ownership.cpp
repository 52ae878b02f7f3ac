#include "cloud/ownership.h"

#include "cloud/auth.h"
#include "cloud/cloud_steps.h"
#include "cloud/player_cloud.h"
#include "cloud/prize_holder.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/storage/preferences.h"
#include "framework/device/connectivity.h"
#include "framework/device/social_links.h"
#include "framework/events/battle_events.h"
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

static std::string& OwnerInHand() { return BaseUser::Instance().AccountData.token_id; }

static Routine IEBackToTitle() {
    SSSceneManager& scenes = SSSceneManager::Instance();
    scenes.ShowLoading(0, 0, false);
    co_await RealSeconds(0.5f);
    while (scenes.IsSceneInAnyStack(SceneNameConstants::NOTIFY_POPUP)) co_await NextFrame();
    scenes.HideLoading();
    if (scenes.GetCurrentScreen() == SceneNameConstants::MAIN_MENU)
        scenes.Reset();
    else
        scenes.Screen(SceneNameConstants::MAIN_MENU);
}
void GoBackToTitle() { Scene().Start(IEBackToTitle()); }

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

CloudGame CloudGame::InHand() {
    BaseUser::Instance().Lineage.Update();
    return Unpack(StringCompressor::CompressString(BaseUser::Instance().CopyForCloud()));
}

Ownership::Ownership() { App::paused += {this, &Ownership::OnPaused}; }

void Ownership::Look(Callback<const CloudGame&> answer) {
    auto hear = [this, answer, id = Auth::GetUserId()](bool isRead, const std::string& packed) {
        if (!isRead || id != Auth::GetUserId() || !BaseUser::Instance().CanSave()) return answer(CloudGame());
        BaseUser::Instance().Lineage.Update();
        if (lastSeen.isKnown && lastSeen.packed == packed)
            lastSeen.Compare();
        else
            lastSeen = CloudGame::Unpack(packed);
        inCloud = lastSeen.MayBeReplaced() ? std::optional(lastSeen.lineage) : std::nullopt;
        answer(CloudGame(lastSeen));
    };
    PlayerCloud::Instance().ReadBackup({this, "look", hear});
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
    const CloudGame here = CloudGame::Unpack(StringCompressor::CompressString(left));
    const Kin kin = theirs.HasNothing() ? Kin::Newer : here.lineage.To(theirs.lineage);
    if (kin == Kin::Newer) return Choose(here, answer);
    if (kin == Kin::Same || kin == Kin::Older) return Choose(theirs, answer);
    const bool isLater = here.lineage.playedAt > theirs.lineage.playedAt;
    const CloudGame &later = isLater ? here : theirs, &earlier = isLater ? theirs : here;
    auto entered = [answer, earlier, kin](Entry entry) {
        if (entry == Entry::Done) {
            if (kin == Kin::Stranger) BaseUser::Instance().Lineage.ChooseOver(earlier.lineage);
            BaseUser::TakeReceipts(earlier.copy);
        }
        answer(entry);
    };
    auto kept = [=, this](bool isKept) {
        isKept ? Choose(later, {this, "entered", entered}) : answer(Entry::NotReached);
    };
    PlayerCloud::Instance().KeepEarlier(earlier.packed, {this, "left here", kept});
}

// What was bought in it is another's. But where somebody has paid without an account, a friend may have
// signed in before him: that goes along into a second account, and no further.
static constexpr const char *kPaidWithoutAccount = "paid_without_account", *kSecondAccount = "second_account";
static bool IsLocked(const Lineage& game, const std::string& place = "") {
    const Preferences& kept = Preferences::Instance();
    const std::string account = Auth::GetUserId(), second = kept.GetText(place + kSecondAccount);
    if (game.purchases == 0 || game.firstAccount.empty() || game.firstAccount == account) return false;
    return game.purchases != kept.GetInt(place + kPaidWithoutAccount) ||
           (!second.empty() && second != account);
}
static void NoteAccount(Lineage& game, const std::string& place = "") {
    Preferences& kept = Preferences::Instance();
    const std::string account = Auth::GetUserId();
    if (game.firstAccount.empty())
        kept.SetInt(place + kPaidWithoutAccount, game.purchases);
    else if (game.firstAccount != account)
        kept.SetText(place + kSecondAccount, account);
    game.firstAccount = account;
}
// He has brought the game from before into his account after all.
static void NoteAccountOfGameFromBefore() {
    const std::string place = BaseUser::PlaceOf(kOfDevice);
    Lineage game;
    const std::string key = place + std::string(game.key);
    game.InsertJson(JsonTree::Parse(Preferences::Instance().GetText(key)));
    NoteAccount(game, place);
    Preferences::Instance().SetText(key, game.Text());
}

void Ownership::Choose(const CloudGame& theirs, Callback<Entry> answer) {
    const Lineage& here = BaseUser::Instance().Lineage;
    if (seeker && here.IsNew() && theirs.HasNothing()) {
        const std::string name = Auth::AccountName();
        const auto tell = std::exchange(seeker, {});
        answer(Entry::Refused);
        return tell(name);
    }
    const bool isAnothers =
        !here.IsNew() && !here.firstAccount.empty() && here.firstAccount != Auth::GetUserId();
    const bool hasNone = theirs.HasNothing() || !theirs.IsReadable();
    auto goOn = [=, this] {
        auto done = [answer](bool isDone) {
            answer(isDone ? Entry::Done : Entry::NotReached);
            if (isDone) Outcome::Done(LocalizeUtils::GetText("social/restore_finish"));
        };
        GoOnWith(theirs, {this, "signed in", done});
    };
    const bool isNew = here.IsNew() && BaseUser::Instance().ShopData.CountReceived() == 0;
    if (theirs.IsReadable() && isNew) return goOn();
    if (hasNone ? !isAnothers : theirs.ours == Kin::Newer) return Adopt({}, answer);
    if (!hasNone && (IsLocked(here) || theirs.ours == Kin::Older || theirs.ours == Kin::Same)) return goOn();
    if (IsLocked(here)) {
        auto begin = [=, this](bool isSure) { isSure ? BeginNew(answer) : answer(Entry::Refused); };
        SSSceneManager::Instance().HideLoading();
        return PopUpUtils::ShowQuestion(LocalizeUtils::GetText("social/game_of_another"),
                                        {this, "begin", begin});
    }
    GameChoiceData question{.device = here, .exit = "social/neither_game"};
    if (!hasNone) question.cloud = theirs.lineage;
    auto hear = [=, this](bool isThisOne) {
        isThisOne ? Adopt(hasNone ? CloudGame() : theirs, answer) : hasNone ? BeginNew(answer) : goOn();
    };
    question.callbackBackup = {this, "signed in", hear};
    question.neither = {this, "neither", [answer] { answer(Entry::Refused); }};
    SSSceneManager::Instance().HideLoading();  // now it is he who is waited for
    SSSceneManager::Instance().PopUp(SceneNameConstants::REQUIRE_POPUP_BACKUP, question);
}

// The game in hand becomes his.
void Ownership::Adopt(const CloudGame& replaced, Callback<Entry> answer) {
    auto adopt = [=, this](bool isKept) {
        if (!isKept) return answer(Entry::NotReached);
        BaseUser& user = BaseUser::Instance();
        // Both may be played on. One that has not begun stays free: whoever begins it here has a game of his
        // own.
        const bool isNew = user.Lineage.IsNew();
        if (!isNew) NoteAccount(user.Lineage);
        user.Lineage.BeginAnew();
        user.PutAway(kOfDevice);
        if (isNew) user.Lineage.Disown();
        user.Lineage.firstAccount = Auth::GetUserId();
        BaseUser::EmptyDrawer(Auth::GetUserId());
        OwnerInHand() = Auth::GetUserId();
        BaseUser::TakeReceipts(replaced.copy);
        if (!AutoSaveData::Instance().SaveToDisk()) Log::Warning("[Cloud] the game is not on the disk yet");
        answer(Entry::Done);
        PlayerCloud::Instance().SaveToCloud(replaced.packed.empty() ? BackUpType::AUTO : BackUpType::MANUAL,
                                            "Sign in", {this, &Ownership::OnChosen});
    };
    if (replaced.packed.empty()) return adopt(true);
    PlayerCloud::Instance().KeepEarlier(replaced.packed, {this, "adopt", adopt});
}

void Ownership::BeginNew(Callback<Entry> answer) {
    BaseUser::Instance().PutAway(kOfDevice);
    BaseUser::TakeOut(Auth::GetUserId());
    BaseUser::Instance().LoadData();
    OwnerInHand() = Auth::GetUserId();
    BaseUser::Instance().RefreshData();
    if (!AutoSaveData::Instance().SaveToDisk()) Log::Warning("[Cloud] the game is not on the disk yet");
    HomeRow<CloudStep>::Run(CloudMoment::PlayerForgotten);
    answer(Entry::Done);
    GoBackToTitle();
}

// ---- signing out ----

void Ownership::Leave() {
    const std::string account = OwnerInHand();
    if (account.empty()) return;
    const bool goesOn = !isDeleted && GoesOnWithoutAccount();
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
    const std::string left = BaseUser::CopyInDrawer(now.firstAccount);
    return !left.empty() && BaseUser::LineageOf(left).playedAt < now.playedAt;
}

std::optional<Lineage> Ownership::GameFromBefore() {
    const std::string copy = BaseUser::CopyInDrawer(kOfDevice);
    const Lineage game = copy.empty() ? Lineage() : BaseUser::LineageOf(copy);
    return game.map > 0 ? std::optional(game) : std::nullopt;
}
void Ownership::DeleteGameFromBefore() { BaseUser::EmptyDrawer(kOfDevice); }

// ---- one game for the other ----

bool Ownership::Replace(const CloudGame& game) {
    BaseUser& before = BaseUser::Instance();
    const std::string account = Auth::GetUserId();
    const bool isHis = OwnerInHand() == account;
    PlayerCloud::playerLeaving();
    if (!isHis) before.PutAway(kOfDevice);
    if (!(isHis ? BaseUser::ReplaceWithCopy(game.copy) : BaseUser::TakeOut(account, game.copy))) return false;
    OwnerInHand() = account;
    Lineage& lineage = BaseUser::Instance().Lineage;
    const std::optional<Lineage> waiting = GameFromBefore();
    const bool isFromBefore = isHis && waiting && waiting->IsSameGame(lineage);
    if (isFromBefore) NoteAccountOfGameFromBefore();
    if (isFromBefore || lineage.firstAccount.empty()) lineage.firstAccount = account;
    if (!AutoSaveData::Instance().SaveToDisk()) Log::Warning("[Cloud] the game is not on the disk yet");
    isBehind = false;
    SetOther({});
    return true;
}

void Ownership::GoOnWith(const CloudGame& game, Callback<bool> done) {
    if (game.isForLater) return AskForUpdate(), done(false);
    if (!game.IsReadable()) {
        Log::Error("[CLOUD] the copy cannot be restored: it is no game");
        PopUpUtils::ShowNotifyPopup(LocalizeUtils::GetText("social/backup_damaged"));
        return done(false);
    }
    const CloudGame now = CloudGame::InHand();
    // That of the device waits in its drawer; one that lives on in the other needs no keeping.
    const Kin kin = now.lineage.To(game.lineage);
    const bool isLeft = OwnerInHand() == Auth::GetUserId() && kin != Kin::Same && kin != Kin::Older;
    auto replace = [=, this](bool isKept) {
        if (!isKept) PopUpUtils::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
        const bool isDone = isKept && Replace(game);
        if (isDone && isLeft && game.ours != Kin::Older) BaseUser::Instance().Lineage.ChooseOver(now.lineage);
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
        GoBackToTitle();
    };
    if (!isLeft) return replace(true);
    PlayerCloud::Instance().KeepEarlier(now.packed, {this, "replace", replace});
}

void Ownership::AskForUpdate() {
    auto open = [](bool isSure) {
        if (isSure) SocialUtils::OpenUpdate();
    };
    PopUpUtils::ShowQuestion(LocalizeUtils::GetText("social/game_needs_update"), {nullptr, "store", open});
}

void Ownership::Ask(const CloudGame& found, const std::string& exit) {
    if (found.isForLater) return AskForUpdate();
    GameChoiceData question{.device = BaseUser::Instance().Lineage, .cloud = found.lineage, .exit = exit};
    if (found.isEarlier) question.deviceTitle = "social/in_cloud", question.cloudTitle = "social/elsewhere";
    auto hear = [found, this](bool isThisOne) {
        auto tell = [isThisOne, this](bool isDone) {
            if (isThisOne) OnChosen(isDone);
            if (isDone)
                Outcome::Done(
                    LocalizeUtils::GetText(isThisOne ? "social/backup_finish" : "social/restore_finish"));
            else if (isThisOne)
                PopUpUtils::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
        };
        if (isThisOne) {
            if (found.isEarlier) BaseUser::Instance().Lineage.ChooseOver(found.lineage);
            PlayerCloud::Instance().SaveToCloud(BackUpType::MANUAL, "Chosen by the player",
                                                {this, "chosen", tell});
        } else if (found.isEarlier)
            GoOnWith(found, {this, "chosen", tell});
        else
            Look({this, "chosen", [found, tell, this](const CloudGame& latest) {
                      GoOnWith(latest.IsReadable() ? latest : found, {this, "chosen", tell});
                  }});
    };
    question.callbackBackup = {this, "choose", hear};
    SSSceneManager::Instance().PopUp(SceneNameConstants::REQUIRE_POPUP_BACKUP, question);
}

void Ownership::FindEarlier(Callback<bool, const std::vector<CloudGame>&> answer) {
    auto hear = [answer](bool isRead, const std::vector<std::string>& kept) {
        std::vector<CloudGame> games;
        BaseUser::Instance().Lineage.Update();
        auto add = [&games](const std::string& packed) {
            CloudGame game = CloudGame::Unpack(packed);
            game.isEarlier = true;
            if (game.IsReadable() && !game.livesOn) games.push_back(std::move(game));
        };
        for (const std::string& packed : kept) add(packed);
        // He could have chosen that one when he signed in.
        const std::optional<Lineage> before = GameFromBefore();
        if (before && !LivesOn(*before) && !IsLocked(*before, BaseUser::PlaceOf(kOfDevice)))
            add(StringCompressor::CompressString(BaseUser::CopyInDrawer(kOfDevice)));
        answer(isRead, games);
    };
    PlayerCloud::Instance().ReadEarlier({this, "earlier", hear});
}

// ---- following what he does elsewhere ----

void Ownership::Note(const CloudGame& found) {
    if (!found.isKnown || OwnerInHand() != Auth::GetUserId()) return;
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

void Ownership::TakeAlong(const std::vector<CloudGame>& leftBehind) {
    ShopData::Receipts missing;
    for (const CloudGame& game : leftBehind) {
        if (!game.MayBeReplaced()) continue;
        BaseUser::TakeReceipts(game.copy);
        for (const auto& [id, what] : BaseUser::MissingReceipts(game.copy)) missing[id] = what;
    }
    if (missing.IsEmpty()) return;
    auto nameOf = [](const std::string& id) { return "again " + ShopData::ShortId(id); };
    std::vector<std::string> names;
    for (const auto& [id, what] : missing) names.push_back(nameOf(id));
    auto hear = [=, this, account = Auth::GetUserId()](const std::vector<std::string>& ours) {
        if (account != OwnerInHand() || !BaseUser::Instance().CanSave()) return;
        ShopData::Receipts his;
        for (const auto& [id, what] : missing)
            if (std::ranges::count(ours, nameOf(id)) > 0 && !BaseUser::Instance().ShopData.HasReceived(id))
                his[id] = what;
        BaseUser::TakeReceipts(his);
        if (!his.IsEmpty()) SaveChanges("What was paid has come along");
    };
    CloudPrize::TakeAll(names, {this, "along", hear});
}

void Ownership::SetOther(CloudGame game) {
    if (other.packed == game.packed) return;
    if (game.IsReadable()) BaseUser::TakeReceipts(game.copy);  // whichever he will choose
    other = std::move(game);
    choiceChanged();
}

static bool IsResting() {
    const SSSceneManager& scenes = SSSceneManager::Instance();
    const std::string shown = scenes.GetCurrentScreen();
    return (shown == SceneNameConstants::WORLD_MAP || shown == SceneNameConstants::MAIN_MENU) &&
           !scenes.IsShowLoading() && !scenes.IsBusy();
}

// He has played on elsewhere, and not here: as soon as he is on the map or the title, his game is that one.
Routine Ownership::IEFollow() {
    co_await Until([] { return IsResting() || !Instance().isBehind; });
    if (!isBehind) co_return;
    isBehind = false;  // until the next look
    Look({this, &Ownership::Follow});
}

void Ownership::Follow(const CloudGame& found) {
    auto tell = [](bool isDone) {
        if (isDone) Outcome::Done(LocalizeUtils::GetText("social/played_elsewhere"));
    };
    if (found.isKnown && found.IsReadable() && found.isNext) GoOnWith(found, {this, "followed", tell});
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
