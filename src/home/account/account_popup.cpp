/*
 * Runs three popups about the player's account and his saved games: the account itself, a plain
 * restore, and two games side by side. The account popup draws what the device knows first and
 * draws again as the cloud answers; its buttons and hint follow from whether there is an account,
 * a choice to make or a list of earlier games. Signing out first sends what is unsent, and
 * deletion first reads the other games, so that each question can tell what will happen. The
 * side-by-side popup reports its answer only when it is disabled, through the callbacks it was
 * given.
 */
#include "home/account/account_popup.h"

#include <fmt/format.h>

#include <set>

#include "cloud/auth.h"
#include "cloud/backup_controllers.h"
#include "cloud/cloud_calls.h"
#include "cloud/cloud_steps.h"
#include "cloud/cloud_wait.h"
#include "cloud/player_cloud.h"
#include "cloud/player_service.h"
#include "data/build_settings.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/draw/draw.h"
#include "framework/content/resource_paths.h"
#include "framework/device/device.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/outcome_sound.h"
#include "framework/widgets/buttons.h"
#include "home/account/name_entry.h"
#include "modes/tournament/tournament_service.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "services/game_client.h"
#include "shop/store/iap_manager.h"

REGISTER_COMPONENT(BackupRestorePopupScene);
REGISTER_COMPONENT(RestorePopupScene);
REGISTER_COMPONENT(RequirePopupBackupScene);

// Tiers 0 to 7 are real ones. This one stands for none and goes through the same lookups of name
// and icon.
static constexpr int kNoTier = 8;

static std::string TierName(int tier) {
    return LocalizeUtils::GetText(std::string(LocalizeKey::TOURNAMENT_RANK) + std::to_string(tier));
}

static std::string HeroesOwned() {
    const ProgressRecord& info = BaseUser::Instance().ProgressData;
    return std::to_string(info.GetNumberUnlockedHero()) + "/" + std::to_string(info.GetNumberHero());
}

// The callback renamed runs only once the name is saved; otherwise the caller's view stays as it
// is.
static void AskForName(Referable* popup, std::function<void()> renamed) {
    TournamentSetNameData data;
    data.callback = {popup, "name", [renamed](bool isSaved) {
                         if (isSaved) renamed();
                     }};
    SSSceneManager::Instance().PopUp(SceneNameConstants::TOURNAMENT_SET_NAME, data);
}

// As he knows it: by his last map, or as his game.
static std::string NameOf(const Lineage& game) {
    return game.map > 0 ? LocalizeUtils::GetFormattedText("popup/game_at_map", {game.map, game.rubies})
                        : LocalizeUtils::GetFormattedText("popup/your_game", {game.rubies});
}

// A player whom only the record remembers is asked to sign in again.
static bool RequireSignedIn() {
    // The flag is read again right after the question is put up, so unless he is signed in by then
    // the caller drops its step and he has to press again.
    if (!Auth::IsUserLoggedIn) Popups::AskToSignIn({});
    return Auth::IsUserLoggedIn;
}

// ---- the account ----

void BackupRestorePopupScene::Describe(Type<BackupRestorePopupScene>& t) {
    using S = BackupRestorePopupScene;
    t.Base<SSController>();
    t.Field("TierLb", &S::TierLb);
    t.Field("HeroNumberLb", &S::HeroNumberLb);
    t.Field("NameUserlb", &S::NameUserlb);
    t.Field("versionLabel", &S::versionLabel);
    t.Field("userIdLabel", &S::userIdLabel);
    t.Field("CountryImg", &S::CountryImg);
    t.Field("tierIcon", &S::tierIcon);
    t.Field("btnLogin", &S::btnLogin);
    t.Field("btnLogout", &S::btnLogout);
    t.Field("btnSave", &S::btnSave);
    t.Field("btnLoad", &S::btnLoad);
    t.Field("btnDelete", &S::btnDelete);
    t.Field("btnLoadID", &S::btnLoadID);
    t.Field("btnCopy", &S::btnCopy);
    t.Field("btnEarlier", &S::btnEarlier);
    t.Field("LbLoginAndroid", &S::LbLoginAndroid);
    t.Field("LbLoginIos", &S::LbLoginIos);
    t.Field("hint", &S::hint);
    t.Action("StartSignIn", &S::StartSignIn);
    t.Action("StartSignOut", &S::StartSignOut);
    t.Action("StartDeletion", &S::StartDeletion);
    t.Action("OnClickBackupBtn", &S::OnClickBackupBtn);
    t.Action("OnClickRestoreBtn", &S::OnClickRestoreBtn);
    t.Action("OnClickLoadIDBtn", &S::OnClickLoadIDBtn);
    t.Action("OnClickEarlier", &S::OnClickEarlier);
    t.Action("OnClickSetNameBtn", &S::OnClickSetNameBtn);
    t.Action("CopyToClipboardUID", &S::CopyToClipboardUID);
}

void BackupRestorePopupScene::OnEnable() {
    EventManager::UserInfoChanged += {this, &BackupRestorePopupScene::OnShow};
    Ownership::Instance().choiceChanged += {this, &BackupRestorePopupScene::OnShow};
    Auth::UserLogOutEvent += {this, &BackupRestorePopupScene::OnSignedOut};
}

void BackupRestorePopupScene::OnDisable() {
    // Each line takes away exactly what OnEnable added, with the same object and method.
    EventManager::UserInfoChanged -= {this, &BackupRestorePopupScene::OnShow};
    Ownership::Instance().choiceChanged -= {this, &BackupRestorePopupScene::OnShow};
    Auth::UserLogOutEvent -= {this, &BackupRestorePopupScene::OnSignedOut};
}

void BackupRestorePopupScene::OnShow() {
    // LoadUI comes first so that the popup is filled at once. The record and the earlier games
    // come later and draw again through Refresh and LookForEarlierGames. Without a current user no
    // record is fetched, but earlier games are still looked for.
    LoadUI();
    if (Auth::Instance().CurrentUser)
        PlayerCloud::Instance().FetchUserRecord({this, &BackupRestorePopupScene::Refresh});
    LookForEarlierGames();
}

void BackupRestorePopupScene::Refresh(bool isRead) {
    // The answer may fail or come after the popup has closed; then what was drawn before stays.
    if (isRead && IsActive()) LoadUI();
}

void BackupRestorePopupScene::LoadUI() {
    LbLoginAndroid->SetActive(DeviceUtils::IsAndroid());
    LbLoginIos->SetActive(DeviceUtils::IsIOS());
    btnLoadID->SetActive(BuildSettings::Instance().IsTest);
    const UserRecord& user = PlayerCloud::Instance().userRecord;
    const UserInfo& info = BaseUser::Instance().UserInfoData;
    versionLabel->SetText(
        GlobalFunction::Format("v{0}({1})", {App::kVersion, BuildSettings::Instance().VersionCode}));
    userIdLabel->SetText(GlobalFunction::Format("UID: {0}", {info.token_id}));
    TournamentService::Instance().LoadData();
    HeroNumberLb->SetText(HeroesOwned());
    NameUserlb->SetText(info.ShownName());
    // The record's tier counts only while he is signed in and it lies in range: 3 is shown as 3,
    // but -1, 9 or a signed-out 3 as kNoTier.
    const int tier = Auth::IsUserLoggedIn && user.tier >= 0 && user.tier < kNoTier ? user.tier : kNoTier;
    TierLb->SetText(TierName(tier));
    tierIcon->sprite = Sprite::Find(PathUtils::TierIcon(tier));
    CountryImg->sprite = CountryFlag(info.country.empty() ? CloudCalls::Instance().Country() : info.country);
    ShowAccountButtons();
}

static std::string HintToSignIn() {
    // The game in the account is named only if there is one and IsPaidOnlyHere does not hold. In
    // the other cases the general reason to sign in is given.
    const std::optional<Lineage> game = Ownership::GameInAccount();
    if (game && !Ownership::IsPaidOnlyHere())
        return LocalizeUtils::GetFormattedText("social/game_in_account",
                                               {NameOf(*game), UserInfo::ShownName(game->name)});
    return Ownership::WhySignIn();
}

// Whoever is wrong about whose game was here may lose it with the device, though another account has it.
static std::string HintToSave(const std::vector<SavedGame>& earlier) {
    // Only the first game waiting on this device counts. Without one the usual hint to back up is
    // shown; if an account holds that game, he hears just that another one waits; if none does, it
    // is named as being only here.
    const auto waiting = std::ranges::find_if(earlier, &SavedGame::isOnDevice);
    return waiting == earlier.end() ? "social/backup_hint"
           : Ownership::IsInAnAccount(waiting->lineage)
               ? "social/other_waits"
               : LocalizeUtils::GetFormattedText("social/only_on_device", {NameOf(waiting->lineage)});
}

void BackupRestorePopupScene::ShowAccountButtons() {
    // A remembered id counts as an account even when Auth has nobody logged in. Such a player sees
    // the account buttons, and RequireSignedIn asks him to sign in once he presses one that needs
    // it.
    const bool isRemembered = !BaseUser::Instance().UserInfoData.token_id.empty();
    Log::Info(isRemembered ? "use user info" : "use auth");
    const bool hasAccount = isRemembered || Auth::IsUserLoggedIn;
    btnLogin->SetActive(!hasAccount);
    const Ownership& ownership = Ownership::Instance();
    // Without an account there is nothing to choose between, whatever Ownership says.
    const bool hasToChoose = hasAccount && ownership.HasToChoose();
    const bool hasMore = hasToChoose || !earlier.empty();
    btnEarlier->SetActive(hasMore);
    // A choice still to be made goes before the list of earlier games, since both share this
    // button.
    btnEarlier->GetInChildren<Label>(true)->SetText(hasToChoose ? "social/which_game"
                                                                : "social/earlier_games");
    SceneObject& line = hint->Object();  // alone, or to the left of that button
    line.SetSize({hasMore ? 480.0f : 800.0f, line.Size().y});
    line.SetPosition({hasMore ? -174.0f : 0.0f, line.Position().y});
    userIdLabel->Object().SetActive(hasAccount);
    SceneObject& name = NameUserlb->Object();  // beside the flag, with his id or alone
    name.SetPosition({name.Position().x, hasAccount ? -45.0f : -66.0f});
    for (const Ref<SceneObject>& button : {btnLogout, btnDelete, btnSave, btnLoad, btnCopy})
        button->SetActive(hasAccount);
    // The first case that fits wins: no account, then no choice to make, and only then the state
    // of the other game. That order matters, as otherGame is looked at only when there is a
    // choice.
    hint->SetText(!hasAccount                             ? HintToSignIn()
                  : !hasToChoose                          ? HintToSave(earlier)
                  : ownership.otherGame.isDeleted         ? "social/backup_deleted"
                  : ownership.otherGame.needsLaterVersion ? "social/notify_update_client"
                                                          : "social/other_game_hint");
}

void BackupRestorePopupScene::StartSignIn() {
    if (Auth::IsUserLoggedIn) return Log::Error("Is SignedIn");
    if (!GlobalFunction::RequireConnection()) return;
    // Whatever is not Android signs in with Apple, not iOS alone.
    if (DeviceUtils::IsAndroid())
        Auth::Instance().SignInGoogle();
    else
        Auth::Instance().SignInApple();
}

static bool IsPaymentOnItsWay() {
    // One pending product is enough.
    return std::ranges::any_of(IAPManager::Instance().Products, [](const auto& product) {
        return Store::Instance().IsPaymentPending(product.first);
    });
}

// Which game goes where is only known when what can be saved is saved.
void BackupRestorePopupScene::StartSignOut() {
    // With an account and a connection, SendUnsent ends in AskToSignOut with the result of the
    // save. Otherwise nothing can be sent, so the lineage is updated and IsSaved has to tell how
    // things stand.
    const bool canSave = Auth::IsUserLoggedIn && GlobalFunction::IsConnected();
    if (canSave) return SendUnsent(0);
    BaseUser::Instance().Lineage.Update();
    AskToSignOut(Ownership::Instance().IsSaved());
}

void BackupRestorePopupScene::AskToSignOut(bool isSaved) {
    auto leave = [](bool isSure) {
        if (!isSure) return;
        // Only the record remembers him when the game has ended while he signed out.
        Auth::IsUserLoggedIn ? Auth::Instance().LogOutUser() : Ownership::Instance().LeaveAccount();
    };
    const bool isPaymentLate = IsPaymentOnItsWay();
    // The exchange stands first so that the decision is used up even if the rest of the condition
    // fails; it holds for one signing out only. The question is skipped only when the game is
    // saved and no payment is pending, for otherwise there is something he has not heard yet.
    if (std::exchange(hasDecided, false) && isSaved && !isPaymentLate) return leave(true);
    Lineage& game = BaseUser::Instance().Lineage;
    game.Update();
    std::string question = LocalizeUtils::GetFormattedText(
        isSaved ? LocalizeKey::REQUIRE_LOGOUT : "popup/require_logout_unsaved",
        {NameOf(game), BaseUser::Instance().UserInfoData.ShownName()});
    const std::optional<Lineage> before = Ownership::GameFromBefore();
    // Being the same game is not enough, for the waiting copy may be at another point. NameOf is
    // made from the map and the rubies, so a copy at map 10 of a game now at map 12 counts as
    // going back and not as staying.
    const bool isSame = before && before->IsSameGame(game) && NameOf(*before) == NameOf(game);
    // What comes after signing out is told only when the game is saved; the other question is
    // about the loss alone.
    if (isSaved)
        question +=
            " " + (isSame   ? LocalizeUtils::GetText("popup/logout_stays_here")
                   : before ? LocalizeUtils::GetFormattedText("popup/logout_goes_back", {before->Summary()})
                            : LocalizeUtils::GetText("popup/logout_begins"));
    if (isPaymentLate) question += " " + LocalizeUtils::GetText("shop/payment_at_sign_in");
    Popups::Ask(QuestionKind::Loses, question, {this, "leave", leave},
                LocalizeUtils::GetText("settings/sign_out"));
}

// What waits under his name goes first, and his game last.
void BackupRestorePopupScene::SendUnsent(size_t next) {
    // Goes through the row one entry at a time, each answer calling this again with the next
    // index. If only the second of three waits, 0 moves on to 1, which is sent; the call with 2
    // moves on to 3, the end of the row, and the game itself is saved.
    const auto works = FeatureRow<UnsentWork>::All();
    while (next < works.size() && !works[next]->isWaiting()) ++next;
    // The size is captured because works is gone when the answer comes; next < count then tells an
    // entry of the row from the last save. An answer for which End returns false is dropped, so it
    // starts no further step.
    auto hear = [this, next, count = works.size(),
                 wait = CloudWait(0, GameClient::Instance().TimeOut)](bool isSaved) {
        if (!wait.End()) return;
        next < count ? SendUnsent(next + 1) : AskToSignOut(isSaved);
    };
    // An entry reports no result, so true only moves the row along. What AskToSignOut hears is the
    // result of the last save.
    if (next < works.size()) return works[next]->send({this, "sent", [hear] { hear(true); }});
    PlayerCloud::Instance().SaveToCloud(BackUpType::AUTO, "Sign out", {this, "saved", hear});
}

void BackupRestorePopupScene::StartDeletion() {
    if (!GlobalFunction::RequireConnection() || !RequireSignedIn()) return;
    auto hear = [this, wait = CloudWait(0, GameClient::Instance().TimeOut)](
                    bool isRead, const std::vector<SavedGame>& games) {
        if (!wait.End()) return;
        // Without the list the question could not name all that goes, so a failed read ends here
        // with an error.
        isRead ? AskToDelete(games) : Popups::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
    };
    Ownership::Instance().FindEarlierGames({this, "to delete", hear});
}

// Behind the rubies.
static std::string NamesOfLastingPurchases() {
    const ShopData& shop = BaseUser::Instance().ShopData;
    const AutoSkillData& skills = BaseUser::Instance().ProgressData.autoSkillData;
    std::string names;
    // Each name brings its own comma in front, so that the result can follow the rubies directly:
    // two open purchases give ", A, B", and none gives an empty string.
    for (const auto& [isThere, name] :
         {std::pair(shop.MembershipData.CheckMembershipOpen(), "event/membership"),
          {skills.IsAvailable(), "shop/nametab_auto"},
          {shop.SmallPlan.IsOpen(), "shop/shop_sub_0"},
          {shop.BigPlan.IsOpen(), "shop/shop_sub_1"},
          {shop.GrowthData.IsOpen(), "shop/shop_sub_2"}})
        if (isThere) names += ", " + LocalizeUtils::GetText(name);
    return names;
}

// Whoever has only chosen a game since, with another device, has done nothing in it.
static bool HasAllDoneIn(const Lineage& game, const Lineage& found) {
    const CopyRelation kin = game.CompareTo(found);
    // An older copy passes only if both were played at the same time and the found one has nothing
    // more. If the found one was played later, it counts as having something of its own.
    return HasAll(kin) ||
           (kin == CopyRelation::Older && found.playedAt == game.playedAt && !found.HasMoreThan(game));
}

// Runs after both questions; isBoth tells whether the game from before goes too.
static void Delete(bool isBoth) {
    auto hear = [isBoth, wait = CloudWait(0, GameClient::Instance().TimeOut)](bool isDone) {
        // End is called before the result is looked at, so that the wait is over after a failure
        // as well.
        const bool isAwaited = wait.End();
        if (!isDone) return Popups::ShowNotifyError(ServerMessageKey::SERVER_ERROR);
        // Who has gone on playing meanwhile keeps the game in his hands.
        if (!isAwaited) return OutcomeSound::Done(LocalizeUtils::GetText("social/backup_deleted"));
        // Nothing here is touched until the cloud has confirmed. The copy is deleted and the mark
        // set before LogOutUser, so that whatever runs on signing out finds both done.
        if (isBoth) Ownership::DeleteGameFromBefore();
        Ownership::Instance().isDeleted = true;
        Auth::Instance().LogOutUser();
    };
    PlayerCloud::Instance().DeleteBackup({nullptr, "delete", hear});
}

// With his account all goes that lies in it, so he hears of each game. The one from before he signed in may
// be his as well, and has a question of its own.
void BackupRestorePopupScene::AskToDelete(const std::vector<SavedGame>& games) {
    Lineage& game = BaseUser::Instance().Lineage;
    game.Update();
    const std::string place = game.map > 0 ? LocalizeUtils::GetFormattedText("popup/map_number", {game.map})
                                           : LocalizeUtils::GetText("worldmap/map_flag_prologue");
    const std::optional<Lineage> before = Ownership::GameFromBefore();
    // A game from before stays here only if it cannot be his; one that may be his is left to the
    // second question.
    const bool staysHere = before && !Ownership::MayOwnGameFromBefore(*before);
    // Tells whether something is lost with a game. If no game stays here, each one is a loss;
    // otherwise only one holding something that the staying game lacks.
    auto goes = [&](const Lineage& found) { return !staysHere || !HasAllDoneIn(*before, found); };
    std::string question = LocalizeUtils::GetFormattedText(
        goes(game) ? LocalizeKey::REQUIRE_DELETE : "popup/delete_in_cloud",
        {place, game.heroes, game.rubies, Auth::AccountName(), NamesOfLastingPurchases()});
    const SavedGame& other = Ownership::Instance().otherGame;
    // The set sorts the maps and drops doubles: games at maps 12, 5 and 12 are named as "5, 12".
    std::set<int> maps;
    if (other.IsReadable() && goes(other.lineage)) maps.insert(other.lineage.map);
    // A game on the device does not lie in the account, so it is not counted among those that go
    // with it.
    for (const SavedGame& found : games)
        if (!found.isOnDevice && goes(found.lineage)) maps.insert(found.lineage.map);
    if (!maps.empty())
        question += "\n" + LocalizeUtils::GetFormattedText(
                               "popup/delete_others",
                               {Auth::AccountName(), fmt::format("{}", fmt::join(maps, ", "))});
    // What stays stands apart from all that goes.
    if (staysHere)
        question += "\n\n" + LocalizeUtils::GetFormattedText("popup/logout_goes_back", {before->Summary()});
    // The list is captured by value, for it is needed after this call has returned: whoever
    // answers the second question with neither gets this first one again, with the same games.
    auto hear = [this, games](bool isSure) {
        if (isSure)
            Ownership::Instance().AskToDeleteGameFromBefore(
                {nullptr, "both", Delete}, {this, "neither", [this, games] { AskToDelete(games); }});
    };
    Popups::Ask(QuestionKind::Loses, question, {this, "delete", hear},
                LocalizeUtils::GetText("settings/delete"));
}

void BackupRestorePopupScene::OnSignedOut() {
    // The list must be empty before ShowAccountButtons, which shows the button for earlier games
    // and picks the hint from it.
    earlier.clear();
    userIdLabel->SetText("UID:");
    ShowAccountButtons();
}

void BackupRestorePopupScene::OnClickBackupBtn() {
    // A backup leaves name, tier and heroes as they are, so only the buttons and the hint are
    // drawn again.
    if (GlobalFunction::RequireConnection() && RequireSignedIn())
        BackupController::Instance().Backup({this, &BackupRestorePopupScene::ShowAccountButtons});
}

void BackupRestorePopupScene::OnClickRestoreBtn() {
    // After a restore the whole view is drawn again. The last argument leads to the earlier games,
    // but only if one of them lies outside this device; all_of is true for an empty list, so then
    // no action is passed either.
    if (GlobalFunction::RequireConnection() && RequireSignedIn())
        RestoreController::Instance().Restore({this, &BackupRestorePopupScene::LoadUI},
                                              std::ranges::all_of(earlier, &SavedGame::isOnDevice)
                                                  ? Action()
                                                  : Action(this, "missed", [this] { ShowEarlierGames(0); }));
}

// Or is a copy of the one that does.
static bool WaitsForChoice(const SavedGame& game) {
    return game.lineage.IsSameGame(Ownership::Instance().otherGame.lineage);
}

void BackupRestorePopupScene::LookForEarlierGames() {
    auto hear = [this](bool isRead, const std::vector<SavedGame>& games) {
        if (!isRead || !IsActive()) return;
        earlier = Ownership::LeaveOutEqualGames(games);
        // Copies of the game that waits for a choice move to the front and the rest keep their
        // order. With W for such a copy, A, W, B, W becomes W, W, A, B. OnClickEarlier relies on
        // this to find where the others begin.
        std::stable_partition(earlier.begin(), earlier.end(), WaitsForChoice);
        ShowAccountButtons();
    };
    Ownership::Instance().FindEarlierGames({this, "earlier", hear});
}

void BackupRestorePopupScene::OnClickEarlier() {
    Ownership& ownership = Ownership::Instance();
    if (!ownership.HasToChoose()) return ShowEarlierGames(0);
    // The first game behind those copies. If there is one, the question about the choice gets a
    // way on to it for the answer neither; if not, it gets an empty callback.
    const size_t next = std::ranges::find_if_not(earlier, WaitsForChoice) - earlier.begin();
    auto show = [this, next](const Action& neither) { ShowEarlierGames(next, neither); };
    ownership.AskToChooseGame(ownership.otherGame, next < earlier.size()
                                                       ? Callback<const Action&>(this, "next", show)
                                                       : Callback<const Action&>());
}

void BackupRestorePopupScene::ShowEarlierGames(size_t index, const Action& neither) {
    // Covers an empty list too, so callers may start at 0 without a look at it.
    if (index >= earlier.size()) return;
    const bool hasMore = index + 1 < earlier.size();
    GameChoiceData question = Ownership::MakeGameChoice(earlier[index]);
    question.cloudTitle = "social/earlier_game";
    question.exit = hasMore ? "social/next_game" : "social/not_now";
    const bool isSignedOut = BaseUser::Instance().UserInfoData.token_id.empty();
    if (isSignedOut)
        question.hint = "social/which_game_here";
    else if (earlier[index].isOnDevice)
        question.deviceTitle = "social/account", question.cloudTitle = "social/on_device",
        question.hint = "social/device_signs_out";
    // True stands for the game being played now, false for the earlier one. The game is copied
    // into the callback because a later answer to LookForEarlierGames may replace the list while
    // the question is open.
    auto hear = [this, isSignedOut, game = earlier[index]](bool isThisOne) {
        Ownership& ownership = Ownership::Instance();
        if (isThisOne) {
            // Staying with the present game also settles the choice still open against the other
            // one, if that can be read.
            if (ownership.otherGame.IsReadable()) ownership.ChooseCurrentGame(ownership.otherGame);
            return;
        }
        if (isSignedOut) return ownership.SwapWithGameInAccount();
        // Only a game on this device needs a sign-out, and choosing it counts as the decision. The
        // flag must be set before StartSignOut, so that AskToSignOut can do without a second
        // question.
        hasDecided = game.isOnDevice;
        if (!hasDecided) return ownership.SwitchToGame(game, {});
        Ownership::ChooseGameFromBefore();
        StartSignOut();
    };
    question.callbackBackup = {this, "earlier", hear};
    question.neither = neither;
    // The action neither is handed on from game to game. While there is a next game,
    // OnClickNeither goes there instead, so the button reaches neither only at the last one.
    if (hasMore)
        question.next = {this, "next", [this, index, neither] { ShowEarlierGames(index + 1, neither); }};
    SSSceneManager::Instance().PopUp(SceneNameConstants::WHICH_GAME, question);
}

void BackupRestorePopupScene::OnClickLoadIDBtn() {
    SSSceneManager::Instance().PopUp(SceneNameConstants::LOAD_USER_BYID, {}, {},
                                     {this, "loaded", [this](SSController&) { LoadUI(); }});
}

void BackupRestorePopupScene::OnClickSetNameBtn() {
    AskForName(this, [this] { LoadUI(); });
}

void BackupRestorePopupScene::CopyToClipboardUID() {
    // Takes the whole label, so "UID: " is copied in front of the id.
    Device::Instance().CopyText(userIdLabel->Text());
    HudTextManager::Instance().ShowGiftText(LocalizeUtils::GetText("default/copied"), 150, 1);
}

void BackupRestorePopupScene::RenameInCloud(const std::string& userName) {
    PlayerCloud::Instance().RenamePlayer(userName);
}

// ---- the plain way ----

void RestorePopupScene::Describe(Type<RestorePopupScene>& t) {
    t.Base<SSController>();
    t.Field("_tournamentRankText", &RestorePopupScene::_tournamentRankText);
    t.Field("_heroQuantityText", &RestorePopupScene::_heroQuantityText);
    t.Field("_userNameText", &RestorePopupScene::_userNameText);
    t.Field("_countryImage", &RestorePopupScene::_countryImage);
    t.Action("OnRestoreButtonClick", &RestorePopupScene::OnRestoreButtonClick);
    t.Action("OnReNameButtonClick", &RestorePopupScene::OnReNameButtonClick);
}

// Nothing is drawn here until the login calls back.
void RestorePopupScene::OnShow() { LoginController::Instance().Login({this, &RestorePopupScene::LoadUI}); }
void RestorePopupScene::OnRestoreButtonClick() {
    RestoreController::Instance().Restore({this, &RestorePopupScene::LoadUI});
}
void RestorePopupScene::OnReNameButtonClick() {
    AskForName(this, [this] { LoadUI(); });
}

void RestorePopupScene::LoadUI() {
    const UserInfo& info = BaseUser::Instance().UserInfoData;
    // Must come before the next line, which reads the rank from the data of this service.
    TournamentService::Instance().LoadData();
    _tournamentRankText->SetText(TierName(TournamentService::Instance().Data.rank_current));
    _heroQuantityText->SetText(HeroesOwned());
    _countryImage->sprite = CountryFlag(info.country.empty() ? UserInfo::countryCode : info.country);
    _userNameText->SetText(info.ShownName());
}

// ---- both games side by side ----

void RequirePopupBackupScene::Describe(Type<RequirePopupBackupScene>& t) {
    using S = RequirePopupBackupScene;
    t.Base<SSController>();
    t.Field("nameDev", &S::nameDev);
    t.Field("nameServ", &S::nameServ);
    t.Field("numRubyDev", &S::numRubyDev);
    t.Field("numRubyServ", &S::numRubyServ);
    t.Field("numTopazDev", &S::numTopazDev);
    t.Field("numTopazServ", &S::numTopazServ);
    t.Field("countryImgDev", &S::countryImgDev);
    t.Field("countryImgServ", &S::countryImgServ);
    t.Field("mapDev", &S::mapDev);
    t.Field("mapServ", &S::mapServ);
    t.Field("heroesDev", &S::heroesDev);
    t.Field("heroesServ", &S::heroesServ);
    t.Field("playedDev", &S::playedDev);
    t.Field("playedServ", &S::playedServ);
    t.Field("titleDev", &S::titleDev);
    t.Field("titleServ", &S::titleServ);
    t.Field("exit", &S::exit);
    t.Field("hint", &S::hint);
    t.Action("OnClickDevice", &S::OnClickDevice);
    t.Action("OnClickCloud", &S::OnClickCloud);
    t.Action("OnClickNeither", &S::OnClickNeither);
}

void RequirePopupBackupScene::OnSet(const Data& given) {
    // Opened without data, it shows an empty choice instead of the one before.
    data = given.GetOr(GameChoiceData{});
    // An answer left from the last time would otherwise be reported when this question is closed
    // without one.
    answer.reset();
    LoadUI();
}

void RequirePopupBackupScene::LoadUI() {
    const Lineage& other = data.cloud;
    // Two games played on one day would show the same date and could not be told apart by it, so
    // both then get hours and minutes as well.
    const bool isSameDay = other.DateOfPlay() == data.device.DateOfPlay();
    auto show = [isSameDay](const Lineage& game, Label& name, Label& map, Label& heroes, Label& ruby,
                            Label& topaz, Label& played, Image& country) {
        name.SetText(UserInfo::ShownName(game.name));
        // Map 0 means that no map has been reached, and is shown as a dash, as is a missing time
        // of play below.
        map.SetText(game.map == 0 ? "-" : std::to_string(game.map));
        heroes.SetText(std::to_string(game.heroes));
        ruby.SetText(Wording::Number(game.rubies));
        topaz.SetText(Wording::Number(game.topaz));
        played.SetText(game.playedAt == 0 ? "-"
                       : isSameDay        ? game.DateOfPlay("{:%Y-%m-%d %H:%M}")
                                          : game.DateOfPlay());
        country.sprite = CountryFlag(game.country);
    };
    show(data.device, *nameDev, *mapDev, *heroesDev, *numRubyDev, *numTopazDev, *playedDev, *countryImgDev);
    show(other, *nameServ, *mapServ, *heroesServ, *numRubyServ, *numTopazServ, *playedServ, *countryImgServ);
    // Empty titles fall back to the usual pair of device and cloud; ShowEarlierGames sets its own
    // where these would not fit.
    titleDev->SetText(data.deviceTitle.empty() ? "social/on_device" : data.deviceTitle);
    titleServ->SetText(data.cloudTitle.empty() ? "social/in_cloud" : data.cloudTitle);
    hint->SetText(data.hint);
    exit->SetText(data.exit);
}

void RequirePopupBackupScene::Answer(bool isDevice) {
    // The answer is only kept here. OnDisable reports it, so that each way of closing passes
    // through one place.
    answer = isDevice;
    Close();
}

void RequirePopupBackupScene::OnClickNeither() {
    // Only this button leads on to the next game. Whoever leaves by the back key gets the plain
    // neither, which ends the walk through the list.
    if (data.next) data.neither = data.next;
    Close();
}

// Also for whoever leaves it by the back key.
void RequirePopupBackupScene::OnDisable() {
    // The data is taken out before anything is called, for a callback may open this popup again
    // with a new question, and that must not be overwritten afterwards.
    const GameChoiceData asked = std::exchange(data, {});
    // The optional is tested for having an answer, not for its value: false is an answer too and
    // means the game on the cloud side.
    answer ? asked.callbackBackup(*answer) : asked.neither();
}
