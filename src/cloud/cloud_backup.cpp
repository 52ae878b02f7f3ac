// The backup of the whole player in the cloud's database, and the logs beside it.
#include <set>

#include "cloud/auth.h"
#include "cloud/backup_paths.h"
#include "cloud/cloud_calls.h"
#include "cloud/cloud_claim.h"
#include "cloud/cloud_values.h"
#include "cloud/ownership.h"
#include "cloud/player_cloud.h"
#include "data/build_settings.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/core/strings.h"
#include "engine/core/worker.h"
#include "engine/storage/preferences.h"
#include "framework/device/connectivity.h"
#include "framework/device/device.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/text/text_codec.h"
#include "player/base_user.h"
#include "player/saved_copy.h"
#include "services/app_start.h"
#include "services/game_client.h"

static constexpr double kAutoBackupGap = 10;  // seconds of game time
static constexpr int kFirstMapWorthSaving = 3;

static std::string WithDeviceName(const std::string& text) {
    return "[" + Device::Instance().Model() + "][" + Device::Instance().Name() + "]" + text;
}

// ---- saving ----

// For the place beside the backup, until he has chosen one of both.
static std::string PackAsUndecided() {
    BaseUser& user = BaseUser::Instance();
    user.Lineage.Update();
    // The mark is set just while the copy is made: the packed text carries it, the game in hand
    // does not keep it. Nothing that saves the lineage may come between these lines.
    user.Lineage.isUndecided = true;
    const std::string packed = StringCompressor::CompressString(user.CopyForCloud());
    user.Lineage.isUndecided = false;
    return packed;
}

void PlayerCloud::ReadBackup(Callback<bool, const std::string&> answer) {
    auto hear = [answer](State state, const Json& stored) {
        // True with an empty text means that the cloud answered and has no backup; false means
        // that nothing is known about it.
        answer(state != State::Failed, CloudValue::Text(stored));
    };
    Read({BackupPath(Auth::GetUserId())}, {this, "backup", hear});
}

// For the backup that is about to be written.
static std::optional<SavedGame> prepared;

// Does at once, within the running frame, what PrepareBackup spreads over several. WriteBackup
// falls back on it when nothing was prepared or the prepared copy is out of date.
static SavedGame PackNow() {
    if (!AutoSaveData::Instance().SaveToDisk()) Log::Warning("[CLOUD] the game is not on the disk yet");
    SavedGame game{.isKnown = true,
                   .copy = SavedCopy(),
                   .lineage = BaseUser::Instance().Lineage,
                   .loans = Loans::Current()};
    game.packed = StringCompressor::CompressString(game.copy);
    return game;
}

// The same while frames are drawn, since all of it in one of them would be felt.
static Routine PrepareBackup(Action next) {
    Worker packer;  // of its own: a process that comes from this one has no thread of a lasting one
    co_await NextFrame();
    // Goes on with prepared still empty. WriteBackup asks CanSave itself and refuses there.
    if (!BaseUser::Instance().CanSave()) co_return next();
    BaseUser::Instance().Lineage.Update();
    BaseUser::Instance().Lineage.SaveData();
    co_await EndOfFrame();
    SavedGame game;
    game.isKnown = true;
    // Noted together with the copy, so that WriteBackup can tell by comparing lineages whether he
    // has played on since.
    game.lineage = BaseUser::Instance().Lineage;
    game.loans = Loans::Current();
    co_await NextFrame();
    co_await EndOfFrame();  // his texts have come
    game.copy = SavedCopy();
    co_await NextFrame();
    // The worker gets a text of its own, so the game may go on changing while it is packed. The
    // two frames that follow leave it time before the result is asked for.
    auto packed = packer.Do([copy = game.copy] { return StringCompressor::CompressString(copy); });
    co_await NextFrame();
    co_await NextFrame();
    game.packed = packed.get();
    prepared = game;
    next();
}

// Looks at the cloud's game, decides whether it may be replaced, and writes on the condition that
// the cloud still holds what was seen. When that write fails, the whole look begins again, with
// `refused` naming the content for which it failed. For AUTO a true can also mean that this game
// was put among the earlier ones while the backup stayed as it was.
void PlayerCloud::SaveToCloud(BackUpType type, const std::string& reason, Callback<bool> callback,
                              const std::optional<std::string>& refused) {
    if (type == BackUpType::AUTO && !Auth::IsUserLoggedIn) return;
    if (Auth::GetUserId().empty()) return callback(false);
    // A copy left over from a save that never got to its write must not go out with this one.
    prepared.reset();
    auto write = [=, this](const std::string& replaced) {
        // Where nothing has changed it does not know that condition: it is kept by an earlier version.
        if (refused == replaced) return WriteBackup(reason, callback, std::nullopt);
        auto lookAgain = [=, this](bool isDone) {
            isDone ? callback(true) : SaveToCloud(type, reason, callback, replaced);
        };
        WriteBackup(reason, {this, "seen", lookAgain}, replaced);
    };
    // He may have played on with another device since.
    auto look = [=, this](const SavedGame& found) {
        // Without knowing what lies there nothing is written, since it might be a game that he
        // would lose.
        if (!found.isKnown) return callback(false);
        if (found.MayBeReplaced()) {
            Ownership::NoteReplaced(found);
            return write(found.packed);
        }
        // An automatic save never replaces a game that has to be kept, except one of purchases
        // alone. One that needs a later version or was deleted is replaced by no kind of save.
        if ((type == BackUpType::AUTO && !found.hasOnlyPurchases) || found.needsLaterVersion ||
            found.isDeleted) {
            Ownership::Instance().NoteGameInCloud(found);
            // He follows it, and what only this copy has stays in his account.
            if (found.isPlayedOnElsewhere)
                return HasAll(found.lineage.CompareTo(BaseUser::Instance().Lineage))
                           ? callback(true)
                           : SaveEarlierGame(SavedGame::Current().packed, callback);
            if (found.isDeleted) return callback(false);
            // Here the player has yet to choose, so his game goes beside the backup with the mark
            // that says so. A save of another kind just fails.
            return type == BackUpType::AUTO ? SaveEarlierGame(PackAsUndecided(), callback) : callback(false);
        }
        // Runs only once the cloud's game lies among the earlier ones. If that failed, nothing is
        // overwritten.
        auto replace = [=](bool isKept) {
            if (!isKept) return callback(false);
            // The money comes over first, then the lineage is brought up to date, and only then
            // does the write go out.
            Ownership::TakeMoneyOfReplaced(found);
            BaseUser::Instance().Lineage.Update();
            write(found.packed);
        };
        if (found.hasOnlyPurchases) return replace(true);  // which come along
        SaveEarlierGame(Ownership::WithLoansReturned(found).packed, {this, "earlier", replace});
    };
    // The id is held from the start, because preparing takes several frames in which another
    // account may have come. Its backup must not get this game.
    auto begin = [=, this, id = Auth::GetUserId()] {
        if (id != Auth::GetUserId()) return callback(false);
        Ownership::Instance().ReadGameInCloud({this, "look", look});
    };
    // Nothing waits for an answer where the system may end the game at any moment.
    if (type == BackUpType::AUTO && App::IsInBackground() &&
        Ownership::Instance().CanSaveWithoutOverwriting()) {
        // The first attempt goes out unread, on condition that the cloud still holds what this
        // device last knew there. Only when it fails does the usual look follow.
        auto lookIfRefused = [=](bool isDone) { isDone ? callback(true) : begin(); };
        return WriteBackup(reason, {this, "unseen", lookIfRefused}, Ownership::Instance().LastInCloud());
    }
    // Who has chosen a game sees the hourglass, and in the background no frame may follow.
    if (type != BackUpType::AUTO || App::IsInBackground()) return begin();
    Start(PrepareBackup({this, "prepared", begin}));
}

// By which the cloud knows it: no other game has that checksum.
static std::string EndOf(const std::string& packed) {
    constexpr size_t kEnough = 16;
    // Of 40 characters the last 16 remain, of 10 all of them. The smaller number has to be taken
    // before subtracting, as the unsigned difference would otherwise wrap round.
    return packed.substr(packed.size() - std::min(packed.size(), kEnough));
}

// What was done until now is noted in the game's lineage.
void PlayerCloud::WriteBackup(const std::string& reason, Callback<bool> callback,
                              const std::optional<std::string>& replaced) {
    const BaseUser& user = BaseUser::Instance();
    // Somebody else may have come while the cloud was slow.
    if (!user.CanSave() || user.UserInfoData.token_id != Auth::GetUserId()) return callback(false);
    // He may have gone on since.
    const auto ready = std::exchange(prepared, std::nullopt);
    // With the same lineage nothing has been played since the copy was made, and it goes out as it
    // is. Otherwise the game is packed afresh, in this frame.
    const bool isLatest = ready && user.Lineage.CompareTo(ready->lineage) == CopyRelation::Same;
    const SavedGame game = isLatest ? *ready : PackNow();
    Preferences::Instance().WaitForDisk();  // a game that is killed now must know its backup again
    Log::Info("[SAVE TO CLOUD] Plain data: " + game.copy);
    Log::Info("[SAVE TO CLOUD] Compressed data: " + game.packed);
    Json changes = {{BackupPath(Auth::GetUserId()), game.packed}};
    if (replaced) {
        // One of this game's own may arrive there first.
        const bool isAfterSent = !sent.empty() && *replaced == replacedBySent;
        // Travels in the same update as the backup, so condition and content reach the cloud
        // together. Only the ending is sent, not the whole game.
        changes["/unchanged" + BackupPath(Auth::GetUserId())] = EndOf(isAfterSent ? sent : *replaced);
        replacedBySent = *replaced;
    }
    sent = game.packed;
    auto written = [this, callback, game](bool isDone) {
        // A later save may have put its own text here by now; that one is still on its way and has
        // to stay.
        if (sent == game.packed) sent.clear();
        // Notes the game that was written, not the one in hand, which may have gone on since.
        if (isDone) Ownership::Instance().NoteSaved(game);
        callback(isDone);
    };
    WriteWithDescription(std::move(changes), WithDeviceName(reason), {this, "saved", written});
}

// ---- earlier games, packed as they were and one behind the other, the latest first ----

void PlayerCloud::ReadEarlierGames(Callback<bool, const std::vector<std::string>&> answer) {
    auto hear = [answer](State state, const Json& stored) {
        const std::string text = CloudValue::Text(stored);
        std::vector<std::string> games;
        // The games are joined by a single space, so a packed one must not contain any itself.
        for (std::string_view packed : Words(text)) games.emplace_back(packed);
        answer(state != State::Failed, games);
    };
    Read({KeptBackupPath(Auth::GetUserId())}, {this, "earlier", hear});
}

// Reads the list, applies `change`, writes, and begins again until `change` finds nothing left to
// do. So a true means that the result was read back from the cloud, even if another device wrote
// in between. `change` must leave its own result as it is, or this would never end.
void PlayerCloud::ChangeEarlierGames(std::function<void(std::vector<std::string>& games)> change,
                                     Callback<bool> callback) {
    auto hear = [=, this, id = Auth::GetUserId()](bool isRead, const std::vector<std::string>& known) {
        // Between reading and writing the account may have changed, and the list belongs to the
        // one that was asked.
        if (!isRead || id != Auth::GetUserId()) return callback(false);
        std::vector<std::string> games = known;
        change(games);
        // Both the end of the repetition and the short way out when there was nothing to change
        // from the start.
        if (games == known) return callback(true);
        auto look = [=, this](bool isDone) {
            isDone ? ChangeEarlierGames(change, callback) : callback(false);
        };
        CloudDatabase::Instance().Update({{KeptBackupPath(id), Join(games, " ")}}, {this, "changed", look});
    };
    ReadEarlierGames({this, "change", hear});
}

// He has been told that they are kept. So no game ever makes room for another one, and of many copies of one
// game the oldest goes that has nothing more than a later one.
void PlayerCloud::SaveEarlierGame(const std::string& packed, Callback<bool> callback) {
    constexpr size_t kMost = 20;  // each takes a few KB
    // Builds the new list with the added game in front. Run on its own result it gives the same
    // list, since the game finds itself there as Same and is put in front again;
    // ChangeEarlierGames relies on that.
    auto add = [packed, added = SavedGame::Unpack(packed).lineage](std::vector<std::string>& known) {
        std::vector<std::string> games{packed};
        std::vector<Lineage> later{added};
        size_t oldestCopy = 0;
        for (const std::string& game : known) {
            const Lineage lineage = SavedGame::Unpack(game).lineage;
            const CopyRelation kin = lineage.CompareTo(added);
            // Leaves `known` untouched, which ChangeEarlierGames takes as done, without a write.
            if (kin == CopyRelation::Newer) return;  // it is kept there
            // Earlier states of the added game are dropped, because it takes their place.
            if (kin == CopyRelation::Same || kin == CopyRelation::Older) continue;
            // True when a copy further in front is of the same game, lacks nothing that this one
            // has and counts at least as many purchases.
            auto hasAll = [&lineage](const Lineage& copy) {
                return copy.IsSameGame(lineage) && !lineage.HasMoreThan(copy) &&
                       lineage.purchases <= copy.purchases;
            };
            // Overwritten at each find, so the last one stays, and that is the oldest. In [new,
            // B2, C, B1], where B2 has all of B1, it ends as 3.
            if (std::ranges::any_of(later, hasAll)) oldestCopy = games.size();
            games.push_back(game);
            later.push_back(lineage);
        }
        // Place 0 is the added game itself, so 0 means that no copy can be spared. Then the list
        // grows beyond 20 rather than lose a game.
        if (games.size() > kMost && oldestCopy > 0) games.erase(games.begin() + oldestCopy);
        known = std::move(games);
    };
    ChangeEarlierGames(add, std::move(callback));
}

// Whoever helps a player reads the last lines. So the others go, once in each run, and of a very long log
// no more than a server takes at once.
static void ShortenLog(const std::string& log) {
    constexpr size_t kMostLines = 100, kMostAtOnce = 500;
    static std::string cut;
    // Noted before the read, so a read that fails is not repeated for this log. After a change of
    // account the other log gets its turn.
    if (std::exchange(cut, log) == log) return;
    auto hear = [log](CloudDatabase::State, const Json& lines) {
        Json changes = Json::object();
        // Of 250 lines the first 150 go. Of 1000 only 500 go and the other 500 wait for another
        // run. The first in the order of their keys are taken, so newer keys have to sort behind
        // older ones.
        for (const auto& line : lines.items())
            if (changes.size() < kMostAtOnce && changes.size() + kMostLines < lines.size())
                changes[log + "/" + line.key()] = nullptr;
        if (!changes.empty()) CloudDatabase::Instance().Update(changes, {});
    };
    CloudDatabase::Instance().Read({log}, {&PlayerCloud::Instance(), "cut", hear});
}

// Adds a line of the log to the given changes and sends both as one update, so that a backup and
// its description go together. Without an id nothing is sent.
void PlayerCloud::WriteWithDescription(Json changes, const std::string& description,
                                       Callback<bool> callback) {
    const std::string id = Auth::GetUserId();
    if (id.empty()) return callback(false);
    CloudDatabase& database = CloudDatabase::Instance();
    const std::string log = "/users-backup-description/" + id;
    changes[log + "/" + database.NewKey()] = {{"description", description},
                                              {"create-time", CloudCalls::TimeServerString()}};
    database.Update(changes, std::move(callback));
    ShortenLog(log);
}

void PlayerCloud::UpdateBackupData(const std::string& data, const std::string& description,
                                   Callback<bool> callback) {
    Json changes = {{BackupPath(Auth::GetUserId()), data}};
    // The backup itself becomes an empty text, which CheckBackup later takes for nothing stored.
    // The earlier games lose their whole entry.
    if (data.empty()) changes[KeptBackupPath(Auth::GetUserId())] = nullptr;  // deleted is deleted
    WriteWithDescription(std::move(changes), description, std::move(callback));
}

bool PlayerCloud::TakeBackupTurn() {
    // Only a turn that is given moves the time on: one taken at 50 seconds lets the next come at
    // 60. It counts from the start of a save, whether that succeeds or not.
    if (World::Instance().GameTime() < timeSave) return false;
    BaseUser::Instance().EventData.QueueSave();
    timeSave = World::Instance().GameTime() + kAutoBackupGap;
    return true;
}

// Whatever he has paid for is worth it from the first day on.
static bool IsWorthSaving() {
    const BaseUser& player = BaseUser::Instance();
    // Either is enough: the win of map 3 or a single purchase.
    return player.ProgressData.IsMapWon(kFirstMapWorthSaving) || player.ShopData.NumberBuyIAP > 0;
}

// The reason is taken by value, because the routine goes on waiting after its caller has returned.
Routine PlayerCloud::SaveAfterGap(std::string reason) {
    co_await Until([this] { return World::Instance().GameTime() >= timeSave; });
    // Cleared before the save is tried, so that a new wait can begin if the turn is refused once
    // more.
    isSaveDue = false;
    AutoSaveToCloud(reason);
}

void PlayerCloud::SaveAgain() {
    // Each failure gives one new attempt; if that fails too, AutoSaveToCloud puts this back.
    Connectivity::askAgain -= {this, &PlayerCloud::SaveAgain};
    AutoSaveToCloud("The one before had failed");
}

void PlayerCloud::AutoSaveToCloud(const std::string& reason) {
    if (!IsWorthSaving()) return;
    if (!TakeBackupTurn()) {
        // All requests within the gap become one save, under the reason of the first. After a turn
        // at 50, those at 52 and 55 lead to a single one at 60.
        if (!std::exchange(isSaveDue, true)) Start(SaveAfterGap(reason));
        return;
    }
    auto writeUser = [this](bool isRead) {
        // His record is written only when it could be read before, so that an unread one does not
        // replace what the cloud has.
        if (isRead) UpdateUserData(userRecord);
    };
    auto saved = [this, writeUser](bool isDone) {
        // The user's record follows the backup and is left alone when that failed.
        if (isDone) return WithUserRecord({this, "user", writeUser});
        Connectivity::askAgain += {this, &PlayerCloud::SaveAgain};
    };
    SaveToCloud(BackUpType::AUTO, reason, {this, "saved", saved});
}

// Answers once: when so many have succeeded, or when the first has failed.
static std::function<void(bool)> WhenAllDone(size_t count, std::function<void(bool)> answer) {
    // The count is shared, since each copy of this function has to lower the same one. With 2, two
    // successes give 2, 1, 0 and a true. One failure sets it to 0 at once and answers false, and
    // whatever comes later is ignored. A count of 0 would never answer, so callers must pass at
    // least 1.
    return [answer, left = std::make_shared<size_t>(count)](bool isDone) {
        if (*left == 0) return;
        *left = isDone ? *left - 1 : 0;
        if (*left == 0) answer(isDone);
    };
}

// Each of his devices that still has one of these games asks him.
void PlayerCloud::DeleteBackup(Callback<bool> callback) {
    // First both the backup and the earlier games are read, then the deletion of each game is
    // noted, and only then is the cloud emptied. If a step fails, the later ones do not happen and
    // the games stay.
    if (!Auth::IsUserLoggedIn) return callback(false);
    auto empty = [this, callback, id = Auth::GetUserId()](bool isNoted) {
        // Reading and noting take time, and whoever has signed in meanwhile must not lose his
        // backup.
        if (!isNoted || id != Auth::GetUserId()) return callback(false);
        UpdateBackupData("", "[DELETE] Delete account", callback);
    };
    // Shared, because two answers fill it in whatever order they come, after this method has
    // returned.
    const auto games = std::make_shared<std::vector<std::string>>();
    auto note = [=, this](bool isRead) {
        if (!isRead) return callback(false);
        // Many copies of one game give one note. The game in hand is always among them, so the set
        // is never empty, which WhenAllDone needs.
        std::set<std::string> deletions{DeletionOf(BaseUser::Instance().Lineage)};
        for (const std::string& packed : *games)
            if (const Lineage game = SavedGame::Unpack(packed).lineage; !game.Game().empty())
                deletions.insert(DeletionOf(game));
        const auto noted = WhenAllDone(deletions.size(), empty);
        for (const std::string& deletion : deletions)
            CloudClaim::Claim(deletion, {this, "deleted", [noted](ClaimHolder holder) {
                                             // It does not matter who holds the claim: a deletion
                                             // that was noted earlier counts as well. Only an
                                             // unknown holder is a failure.
                                             noted(holder != ClaimHolder::Unknown);
                                         }});
    };
    // Only sent to a cloud that answers, and behind any backup that is still on its way.
    const auto read = WhenAllDone(2, note);
    ReadBackup({this, "latest", [=](bool isRead, const std::string& packed) {
                    // The game has to be added before read is called, since the second answer
                    // starts note at once.
                    games->push_back(packed);
                    read(isRead);
                }});
    ReadEarlierGames({this, "earlier", [=](bool isRead, const std::vector<std::string>& kept) {
                          games->insert(games->end(), kept.begin(), kept.end());
                          read(isRead);
                      }});
}

// ---- restoring ----

static RestoreResult RefuseRestore(const std::string& notice, RestoreResult result = RestoreResult::Failed) {
    Popups::ShowNotifyPopup(notice);
    return result;
}

// Why the cloud gives none; or nothing.
static std::optional<RestoreResult> CheckBackup(CloudDatabase::State state, const std::string& packed) {
    // Each refusal is shown to the player here, so the callers only pass the result on. An empty
    // cloud gets a result of its own, apart from a failed read.
    if (state == CloudDatabase::State::Failed)
        return RefuseRestore(ServerMessages::GetServerMessage(ServerMessageKey::SERVER_ERROR));
    if (packed.empty())
        return RefuseRestore(LocalizeUtils::GetText(LocalizeKey::SOCIAL_DATA_EMPTY),
                             RestoreResult::NothingStored);
    return std::nullopt;
}

void PlayerCloud::RestoreFromCloud(Callback<RestoreResult> callback) {
    auto hear = [=, this](bool isRead, const std::string& packed) {
        if (const auto refused = CheckBackup(isRead ? State::Found : State::Failed, packed))
            return callback(*refused);
        // Taken before the switch, since the game that comes in may bring counts of its own. With
        // 2 restores today, the new count is reached from those 2.
        const int restoresBefore = BaseUser::Instance().Daily.BackupRestore.number_restore;
        auto done = [=](bool isDone) {
            if (isDone) {
                BaseUser::Instance().Daily.BackupRestore.IncreaseRestoreNumber(restoresBefore);
                // Only a restore that succeeded is counted, and it is saved at once.
                BaseUser::Instance().Daily.SaveData();
            }
            callback(isDone ? RestoreResult::Done : RestoreResult::Failed);
        };
        Ownership::Instance().SwitchToGame(SavedGame::Unpack(packed), {this, "restored", done});
    };
    ReadBackup({this, "restore", hear});
}

void PlayerCloud::RestoreGameOf(const std::string& id, Callback<RestoreResult> callback,
                                Callback<const std::string&> dataCallback) {
    // Loads the backup under a given id. Unlike RestoreFromCloud it leaves the day's count of
    // restores alone.
    if (id.empty()) return callback(RefuseRestore("ID cant be null"));
    // The id becomes part of a path, so it has to be a valid key. Another player's id is accepted
    // only in a test build.
    if (!CloudDatabase::IsKey(id) || (id != Auth::GetUserId() && !BuildSettings::Instance().IsTest))
        return callback(RefuseRestore("ID cant found"));
    auto hear = [=, this](State state, const Json& stored) {
        const std::string packed = CloudValue::Text(stored);
        if (const auto refused = CheckBackup(state, packed)) return callback(*refused);
        auto done = [=](bool isDone) {
            callback(isDone ? RestoreResult::Done : RestoreResult::Failed);
            // Comes after the result, and only for a switch that succeeded, with the text as the
            // cloud had it.
            if (isDone) dataCallback(packed);
        };
        Ownership::Instance().SwitchToGame(SavedGame::Unpack(packed), {this, "loaded", done});
    };
    Read({BackupPath(id)}, {this, "load", hear});
}

// ---- logs ----

void PlayerCloud::SaveLogDescToCloud(const std::string& text, Callback<bool> callback) {
    if (Auth::IsUserLoggedIn) UpdateLogDescData(WithDeviceName(text), std::move(callback));
}

void PlayerCloud::UpdateLogDescData(const std::string& description, Callback<bool> callback) {
    // No changes of its own, so the update consists of the log line alone.
    WriteWithDescription(Json::object(), description, std::move(callback));
}

void PlayerCloud::LogUserAction(const Json& changes, Callback<bool> callback) {
    CloudDatabase::Instance().Update(changes, std::move(callback));
}

// The store's order lies three texts deep in its receipt. Throws when that is something else.
static Json OrderIdOf(const std::string& receipt) {
    const Json payload = JsonTree::Parse(JsonTree::Parse(receipt).at("Payload").get<std::string>());
    const Json order = JsonTree::Parse(payload.at("json").get<std::string>());
    // A receipt without an order number gives null, and the purchase is then logged without that
    // entry.
    return order.contains("orderId") ? Json(CloudValue::Text(order["orderId"])) : Json();
}

void PlayerCloud::LogIAPTransaction(const Store::Purchase& purchase, Callback<bool> callback) {
    if (GameClient::Instance().IsFakeUser() || AppStart::IgnoresTracking()) {
        Log::Info("[Analytics] Ignore log transaction");
        // Answers as if it had been logged, so the caller does not take the omission for a
        // failure.
        return callback(true);
    }
    Json entry = Json::object();
    try {
        if (const Json order = OrderIdOf(purchase.receipt); !order.is_null()) entry["orderId"] = order;
    } catch (const Json::exception& e) {
        Log::Error("[Cloud] the receipt of " + purchase.productId + " cannot be read: " + e.what());
        // A receipt that cannot be taken apart stops here, and the cloud gets no entry for that
        // purchase.
        return callback(false);
    }
    const Store::Product* sold = Store::Instance().Find(purchase.productId);
    // A product that the store does not list is still logged, with its id and otherwise default
    // values.
    const Store::Product product = sold ? *sold : Store::Product{purchase.productId};
    const Json definition = {{"id", product.id}, {"isConsumable", product.isConsumable}};
    const Json metadata = {{"title", product.title},
                           {"priceText", product.priceText},
                           {"currency", product.currency},
                           {"price", product.price}};
    entry["create-time"] = CloudCalls::TimeServerString();
    // Somebody who is not signed in can buy too; the device's name then stands in for his id.
    entry["uid"] = Auth::IsUserLoggedIn ? Auth::GetUserId() : Device::Instance().Name();
    entry["data"] = {{"transaction_id", purchase.transactionId},
                     {"version", GlobalFunction::Format(
                                     "v{0}({1})", {App::kVersion, BuildSettings::Instance().VersionCode})},
                     {"product_definition", CloudValue::Text(definition)},
                     {"product_metadata", CloudValue::Text(metadata)},
                     {"receipt", purchase.receipt}};
    LogUserAction({{"/users-log/" + CloudDatabase::Instance().NewKey(), entry}}, std::move(callback));
}

void PlayerCloud::CheckGiftLogExist(const std::string& code, Callback<bool> callback) {
    // An invalid code or a missing sign-in gives false as well, so a false alone does not say that
    // the gift is unused.
    if (!CloudDatabase::IsKey(code) || !Auth::IsUserLoggedIn) return callback(false);
    auto hear = [callback](State, const Json& record) {
        GiftLogModel use;
        use.Read(record);
        callback(!use.uid.empty());
    };
    Read({"/gift-log/" + code + "/" + Auth::GetUserId()}, {this, "gift", hear});
}

void PlayerCloud::BlockUserByID(const std::string& id, bool isBlocked, Callback<bool> callback) {
    if (id.empty()) return Popups::ShowNotifyPopup("ID cant be null");
    const std::string path = "/users/" + id + "/block";
    auto tell = [=, this](State state, const Json& stored) {
        // What the cloud holds is compared with what was wanted. A flag that does not exist counts
        // as not blocked, so unblocking such a player succeeds.
        const bool isDone = state != State::Failed && (stored == true) == isBlocked;
        // Keeps the record on this device in step when the id is his own.
        if (isDone && id == userRecord.userId) userRecord.block = isBlocked;
        Popups::ShowNotifyPopup(!isDone ? "Something wrong, try again" : isBlocked ? "Blocked" : "UnBlocked");
        callback(isBlocked);
    };
    // A bad key, or any build but a test one, is reported as a failure before anything is sent.
    if (!CloudDatabase::IsKey(id) || !BuildSettings::Instance().IsTest) return tell(State::Failed, Json());
    // A server may take the update and pass over the flag.
    auto check = [=, this](bool isTaken) {
        if (!isTaken) return tell(State::Failed, Json());
        Read({path}, {this, "blocked", tell});
    };
    CloudDatabase::Instance().Update({{path, isBlocked}}, {this, "block", check});
}
