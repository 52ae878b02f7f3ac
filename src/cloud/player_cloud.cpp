/*
 * Reads and writes the player's record in the cloud's database and keeps two views of it:
 * userRecord, which callers change in place, and storedUser, the values by path as they were last
 * read or written. UpdateUserData sends only the difference between the two, so a read has to come
 * first. Reads go through Read, which sets them a time limit; writes go straight to CloudDatabase
 * and have none. ForgetUser raises accountChanges, by which the reads of the record recognise an
 * answer that was meant for an earlier account.
 */
#include "cloud/player_cloud.h"

#include "cloud/auth.h"
#include "cloud/cloud_settings.h"
#include "cloud/cloud_steps.h"
#include "cloud/cloud_values.h"
#include "cloud/game_remote_config.h"
#include "cloud/player_service.h"
#include "cloud/rankings/season_rankings.h"
#include "cloud/rankings/tournament_rankings.h"
#include "framework/device/device.h"
#include "framework/popups/popups.h"
#include "platform/analytics.h"
#include "player/base_user.h"

REGISTER_COMPONENT(PlayerCloud);

PlayerCloud::PlayerCloud()
    : groupRankings(std::make_unique<GroupRankings>()),
      sessionRankings(std::make_unique<SessionRankings>()),
      grandRankings(std::make_unique<GrandRankings>()),
      allGrandRankings(std::make_unique<AllGrandRankings>()),
      colosseumRankings(std::make_unique<ColosseumRankings>()),
      trialRankings(std::make_unique<TrialRankings>()) {}

// Defined here and not in the header, because deleting the rankings needs their complete types and
// the header only declares them.
PlayerCloud::~PlayerCloud() = default;

void PlayerCloud::OnEnable() {
    GameRemoteConfig::tournamentConfigRead += {this, &PlayerCloud::OnConfigDone};
    BaseUser::backupWanted += {this, &PlayerCloud::AutoSaveToCloud};
}
// Both signals are static members and do not go away with this object, so whatever OnEnable adds
// has to be taken off again here.
void PlayerCloud::OnDisable() {
    GameRemoteConfig::tournamentConfigRead -= {this, &PlayerCloud::OnConfigDone};
    BaseUser::backupWanted -= {this, &PlayerCloud::AutoSaveToCloud};
}

void PlayerCloud::OnConfigDone(bool isRead) {
    if (!isRead) Popups::ShowNotifyPopup("Can't Load Config Arena");
}

Routine PlayerCloud::ConnectWhenReady() {
    co_await WaitForPlatform(10);
    CloudDatabase::Instance().address = Settings<CloudSettings>().dbURL;
    if (const std::string id = Device::Instance().AdvertisingId(); !id.empty())
        Analytics::Instance().SetCrashKey("advertising_id", id);
    InitRankings();
}

void PlayerCloud::InitRankings() {
    groupRankings->ForgetAll();
    sessionRankings->ForgetAll();
    grandRankings->ForgetAll();
    allGrandRankings->ForgetAll();
    colosseumRankings->ForgetAll();
    trialRankings->ForgetAll();
}

// The cloud's answer and the time limit share one callback through `waiting`. Whichever comes
// first empties it before calling, so the later one finds nothing to call and the asker hears
// once.
void PlayerCloud::Read(const CloudDatabase::Query& query, CloudDatabase::Answer answer) {
    auto waiting = std::make_shared<CloudDatabase::Answer>(std::move(answer));
    // The limit starts while this capture is built, before the query goes out, so the 9 seconds
    // cover the whole request.
    auto hear = [this, waiting, limit = Start(GiveUpInTime(waiting))](State state, const Json& value) {
        Stop(limit);
        std::exchange(*waiting, {})(state, value);
    };
    CloudDatabase::Instance().Read(query, {this, "read", hear});
}

Routine PlayerCloud::GiveUpInTime(std::shared_ptr<CloudDatabase::Answer> waiting) {
    co_await RealSeconds(kReadSeconds);
    // The query itself is not called back; its late answer merely finds an empty callback.
    std::exchange(*waiting, {})(State::Failed, Json());
}

// ---- the player's record ----

static std::string KnownUserId() {
    const std::string id = Auth::GetUserId();
    return id.empty() ? BaseUser::Instance().UserInfoData.token_id : id;
}

std::string PlayerCloud::PathOfUser() const {
    const std::string id = KnownUserId();
    // An id "u1" that can be a key gives "/users/u1". Any other gives the empty path, which
    // callers take as "no player" and do not ask the cloud.
    return CloudDatabase::IsKey(id) ? "/users/" + id : "";
}

void PlayerCloud::ForgetUser() {
    userRecord = {};
    storedUser = Json::object();
    isUserRead = false;
    // Raised before the readers are told, so that one who asks again from his callback already
    // carries the new number.
    ++accountChanges;
    InitRankings();
    // The list is emptied before the calls. A reader who asks again then becomes the first of a
    // new list and starts a read of his own.
    for (const Callback<bool>& reader : std::exchange(userReaders, {})) reader(false);
}

// All who ask meanwhile share one read, so that a new player is made only once.
void PlayerCloud::ReadUser(Callback<bool> callback) {
    if (PathOfUser().empty()) return callback(false);
    // The first in the list starts the read; a second makes the size 2 and just waits. Once
    // OnUserRead or ForgetUser has emptied the list, the next caller starts a read again.
    userReaders.push_back(std::move(callback));
    if (userReaders.size() > 1) return;
    // The id is taken when the question is asked. An answer for an earlier account is dropped
    // here, because its readers were told by ForgetUser and the list may now hold those who wait
    // for the new account.
    auto hear = [this, id = KnownUserId(), asked = accountChanges](State state, const Json& record) {
        if (asked == accountChanges) OnUserRead(id, state, record);
    };
    Read({PathOfUser()}, {this, "user", hear});
}

void PlayerCloud::OnUserRead(const std::string& id, State state, const Json& record) {
    const auto readers = std::exchange(userReaders, {});
    try {
        if (state == State::Found) userRecord.Read(id, record);
    } catch (const std::runtime_error& e) {
        Log::Exception(e);
        state = State::Failed;
        // A parse that throws may leave userRecord half filled, so an earlier good read no longer
        // counts either. A plain failure does not touch the record and leaves the flag as it was.
        isUserRead = false;
    }
    if (state != State::Failed) {
        isUserRead = true;
        // An untouched record gives the same paths and values again later, and so no difference.
        // With no record in the cloud the basis is empty, and the next UpdateUserData sends every
        // field.
        storedUser = state == State::Found ? userRecord.AsUpdate() : Json::object();
        // Listeners run before the readers are answered, so readers already see what a listener
        // has changed in userRecord.
        userRead(state == State::Missing);
    }
    for (const Callback<bool>& reader : readers) reader(state != State::Failed);
}

void PlayerCloud::FetchUserRecord(Callback<bool> callback) {
    // There is one slot, so a later call replaces the callback. It is emptied before it is called,
    // which lets the callback itself fetch again.
    cbGetUserData = std::move(callback);
    ReadUser({this, "latest", [this](bool isRead) { std::exchange(cbGetUserData, {})(isRead); }});
}

void PlayerCloud::WithUserRecord(Callback<bool> callback) {
    if (isUserRead) return callback(true);
    ReadUser(std::move(callback));
}

void PlayerCloud::UpdateUserData(UserRecord& user, Callback<bool> callback, const Json& conditions) {
    if (user.IsMissingUID() && Auth::IsUserLoggedIn) user.userId = Auth::GetUserId();
    if (user.IsMissingUID()) {
        Log::Info("Missing UID");
        return callback(false);
    }
    // His record is his own to write, his name in the results is not. Whoever keeps the world may be away.
    const Json all = user.AsUpdate();
    // Changed paths are sorted by prefix. If "/users/u1/username" is stored as "A" and is now "B",
    // it joins the conditions in `record`; a changed path elsewhere goes to `names`, and equal
    // values go nowhere.
    Json record = conditions, names = Json::object();
    for (const auto& change : all.items()) {
        const auto known = storedUser.find(change.key());
        if (known == storedUser.end() || *known != change.value())
            (change.key().starts_with("/users/") ? record : names)[change.key()] = change.value();
    }
    // What is still on its way is not known yet: whoever writes meanwhile has the old values, and would send
    // them behind the new ones.
    auto write = [this](const char* part, const Json& changes, Callback<bool> answer) {
        auto hear = [this, changes, answer](bool isDone) {
            // After a failed write storedUser stays as it was, so the next call finds the same
            // differences and sends them again.
            if (isDone) storedUser.update(changes);
            answer(isDone);
        };
        CloudDatabase::Instance().Update(changes, {this, part, hear});
    };
    // The caller hears about this write alone. It goes out even when nothing has changed, while an
    // empty `names` is not sent.
    write("record", record, std::move(callback));
    if (!names.empty()) write("names", names, {});
}

void PlayerCloud::ReadUserField(const char* name, std::function<Json(const Json&)> take) {
    const std::string user = PathOfUser();
    if (user.empty()) return;
    const std::string path = user + "/" + name;
    // `take` sets the field in userRecord and returns the value for storedUser. If only the first
    // were done, the next UpdateUserData would take the fetched value for a change made here. It
    // does not run for an earlier account.
    auto hear = [=, this, asked = accountChanges](State state, const Json& value) {
        if (state == State::Found && asked == accountChanges) storedUser[path] = take(value);
    };
    Read({path}, {this, name, hear});
}

void PlayerCloud::ReadUserName() {
    ReadUserField("username",
                  [this](const Json& value) { return userRecord.userName = CloudValue::Text(value); });
}

void PlayerCloud::ReadEnergy() {
    ReadUserField("tournamentenergy",
                  [this](const Json& value) { return userRecord.tournamentEnergy = CloudValue::Int(value); });
}

void PlayerCloud::Rename(const std::string& name, const std::string& country, const std::string& language,
                         Callback<bool> callback) {
    auto change = [=](UserRecord& user) {
        user.userName = name;
        user.country = country;
        user.language = language;
    };
    auto write = [=, this](bool isRead) {
        if (!isRead) return callback(false);
        // The write is made from a copy, so userRecord keeps the old name while it is under way
        // and when it fails.
        UserRecord renamed = userRecord;
        change(renamed);
        Json changes = renamed.AsUpdate(country);
        changes.update(renamed.NameInAllResults());
        // If the account changes while the write is under way, the caller hears false and the
        // record of the new account is left alone.
        auto written = [=, this, asked = accountChanges](bool isDone) {
            isDone = isDone && asked == accountChanges;
            if (isDone) {
                change(userRecord);
                storedUser.update(changes);
            }
            callback(isDone);
        };
        CloudDatabase::Instance().Update(changes, {this, "renamed", written});
    };
    // Reads anew even when a record is held: these changes are not reduced to what differs from
    // storedUser, so they must start from the latest state.
    ReadUser({this, "rename", write});
}

void PlayerCloud::UpdateInfoAllResult(Callback<bool> callback) {
    CloudDatabase::Instance().Update(userRecord.NameInAllResults(), std::move(callback));
}

void PlayerCloud::RenamePlayer(const std::string& name) {
    UserInfo& info = BaseUser::Instance().UserInfoData;
    if (Trim(name).empty() || name == info.name) return;
    info.AutoSetData();
    PlayerService::UpdateUserInfo(name, info.country, info.language);
}

// ---- the session ----

void PlayerCloud::GetCurrSession(Callback<const CurrSessionModel&> callback) {
    cbCurrSession = std::move(callback);
    auto hear = [this](State, const Json& record) {
        CurrSessionModel session;
        try {
            session.Read(record);
        } catch (const std::runtime_error& e) {
            Log::Exception(e);
            // A read that threw may have filled some fields; the caller gets an empty session and
            // not half of one.
            session = {};
        }
        std::exchange(cbCurrSession, {})(session);
    };
    Read({PathOfSession()}, {this, "session", hear});
}

std::string PlayerCloud::PathInGroup() const {
    return "/group-result/" + userRecord.currGroup + "/" + userRecord.userId;
}

// The path comes from userRecord, for example "/group-result/g1/u1", so the record must have been
// read before. Only the state is passed on, not the entry.
void PlayerCloud::CheckGroupResult(Callback<State> callback) {
    cbCheckGroupResult = std::move(callback);
    auto hear = [this](State state, const Json&) { std::exchange(cbCheckGroupResult, {})(state); };
    Read({PathInGroup()}, {this, "group", hear});
}
