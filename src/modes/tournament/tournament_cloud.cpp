/*
 * Each public request is queued as a coroutine that waits for its turn, so that one work at a time
 * uses the shared members such as user, entry, holder, state and outcome. A work reads the session
 * and the player's record, changes its own copy in user, and hands that to WriteUserRecord, which
 * makes the write depend on the energy note it has read. A refused write throws Overtaken, and
 * RunAfterOthers runs the work again from its first step. Energy, videos and a result that the
 * cloud has not confirmed stay in TournamentService's Data, from where later works carry them
 * along.
 */
#include "modes/tournament/tournament_cloud.h"

#include <fmt/format.h>

#include <random>

#include "cloud/auth.h"
#include "cloud/cloud_calls.h"
#include "cloud/cloud_claim.h"
#include "cloud/cloud_steps.h"
#include "cloud/cloud_values.h"
#include "cloud/player_cloud.h"
#include "cloud/rankings/tournament_rankings.h"
#include "data/names/analytics_names.h"
#include "modes/tournament/tournament_service.h"
#include "player/base_user.h"
#include "player/past_period.h"

REGISTER_COMPONENT(TournamentCloud);

namespace {

// Thrown to leave a work from any depth. RunAfterOthers turns it into the outcome Failed.
struct CloudNotReached {};
// As it derives from CloudNotReached, a handler for both must name this one first. ClaimPrizes
// catches only the base and so stops both.
struct Overtaken : CloudNotReached {};  // by another of his devices

const CurrSessionModel& Session() { return PlayerCloud::Instance().currDataSession; }
const std::string& EndedSession(const CurrSessionModel& session = Session()) {
    // While a session is live, the one that ended last is the one before it; otherwise the current
    // one has itself ended.
    return session.isLiveSession ? session.prevSessionId : session.sessionId;
}
// Who comes after the end of a session of another grand season had no part in it.
bool TakesPart(const UserRecord& user, const CurrSessionModel& session) {
    return session.isLiveSession || user.currGrand == session.grandSessionId;
}

// He was in the season that has ended last.
bool IsGrandOver(const UserRecord& user, const CurrSessionModel& session) {
    // Within his own grand season it is over once session 4 is no longer live. When the record
    // names another grand season, only a count of 1 will do: who comes back at a count of 2 gets
    // nothing from here.
    return user.currGrand == session.grandSessionId ? !session.isLiveSession && session.sessionCount == 4
                                                    : session.sessionCount == 1;
}

// Tells one lot of his prizes from any other.
std::string NameOfPrizes(const UserRecord& user) {
    const auto grand = user.claims.find("grandclaim");
    return user.ClaimedSessionId() + " " + (grand == user.claims.end() ? "" : grand->second);
}
SeasonPrize PrizeOf(const UserRecord& user) {
    return {"tournament " + NameOfPrizes(user), "worldmap/tournament", user.giftsClaim,
            std::string(AnalyticsConstants::tournament), ""};
}

// Older games have kept only which ones they collected last.
bool IsPrizeCollected(const UserRecord& user) {
    return BaseUser::Instance().TournamentUserData.collectedClaim == user.userId + " " + NameOfPrizes(user) ||
           PrizeOf(user).IsPaid();
}

template <class Section>
void AddPrizeOfTier(UserRecord& user, const std::optional<Section>& section, int tier) {
    // A missing table or a tier without a row adds nothing, and the caller is not told.
    if (const auto* rewards = section ? section->rewards.Find(tier) : nullptr)
        user.AddRewardEndSeason(*rewards);
}

std::string NameOfEnergy(const UserRecord& user) { return "tournament_energy " + user.userId; }

// Each of his devices has one note there, for the last of its writes that has arrived: "device:write". The
// latest stands last.
std::string WithNote(const std::string& notes, const std::string& note) {
    // With the notes "a:1 b:2" and the new note "a:3" this gives "b:2 a:3".
    std::string all;
    // The colon stays in the prefix, so that device "a" does not drop the note of device "ab".
    const std::string_view device = std::string_view(note).substr(0, note.find(':') + 1);
    for (std::string_view other : Split(notes, ' '))
        if (!other.empty() && !other.starts_with(device)) all.append(other).append(" ");
    return all + note;
}

// How much too much it has brought, if its answer was lost.
std::optional<int> FindUnanswered(const UserRecord& user) {
    // A note that stands both in the record and among the kept ones means that a write of this
    // device arrived but its answer was never handled. The amount kept with it is already part of
    // the cloud's energy.
    for (std::string_view note : Split(user.energyNote, ' '))
        if (const int* found = TournamentService::Instance().Data.unansweredEnergy.Find(std::string(note)))
            return *found;
    return std::nullopt;
}

// Not an object when there is none.
Json UnsentResult() { return JsonTree::TryParse(TournamentService::Instance().Data.unsentResult); }

void SaveUnsent(std::string result) {
    TournamentService::Instance().Data.unsentResult = std::move(result);
    TournamentService::Instance().Data.SaveData();
}

// Called once a result has been taken, since tables that were read before do not contain it.
void ForgetRankings() {
    const PlayerCloud& cloud = PlayerCloud::Instance();
    cloud.groupRankings->ResetDataCache();
    cloud.sessionRankings->ResetDataCache();
    cloud.grandRankings->ResetDataCache();
    cloud.allGrandRankings->ResetDataCache();
}

}  // namespace

// Offers the kept result as work that waits to be sent. The callback tried runs after the attempt
// whatever its outcome, so it does not tell that the result has arrived.
static const FeatureRow<UnsentWork> kUnsentResult{
    {.isWaiting = [] { return TournamentCloud::CanResultStillCount(); },
     .send = [](Action tried) { TournamentCloud::Instance().SendResult(tried); }}};

// ---- taking turns with the cloud ----

Routine TournamentCloud::RunAfterOthers(std::function<Routine()> work, Answer answer) {
    // Numbers are drawn in order. With turnsGiven at 3 and turnsDone at 1, work 1 is running, and
    // a new work draws 3 and waits until 1 and 2 are through.
    const int turn = turnsGiven++;
    co_await Until([this, turn] { return turnsDone == turn; });
    const std::string player = Auth::GetUserId();
    refused.reset();
    bool isOvertaken;
    do {
        isOvertaken = false;
        // Done is assumed for each attempt. A work sets NotDue itself, and the handlers below set
        // Failed.
        outcome = TournamentOutcome::Done;
        try {
            Routine attempt = work();
            co_await attempt;
        } catch (const Overtaken&) {
            // It is repeated only for the same account; after a change of login the work ends as
            // Failed.
            isOvertaken = player == Auth::GetUserId();
            outcome = TournamentOutcome::Failed;
        } catch (const CloudNotReached&) {
            outcome = TournamentOutcome::Failed;
        } catch (const std::exception& e) {
            Log::Exception(e);
            outcome = TournamentOutcome::Failed;
        }
    } while (isOvertaken);
    // Failed works come here as well, because the exceptions are caught above. If the turn were
    // not passed on, those that wait would never start.
    ++turnsDone;
    answer(outcome);
}

Routine TournamentCloud::WaitForAnswer() {
    co_await Until([this] { return state.has_value(); });
    // Taking the state out leaves it empty for the next request, which would otherwise go on at
    // once with this old answer. Any state but Failed lets the work continue, so a caller that
    // must tell them apart looks at state beforehand.
    if (std::exchange(state, std::nullopt) == State::Failed) throw CloudNotReached();
}

// Makes the working copy from the record that PlayerCloud holds and adds what waits on this
// device. It also resets holder and askedEnergy, so a work may set these only afterwards.
void TournamentCloud::BeginWithUser() {
    holder = ClaimHolder::Nobody;
    user = PlayerCloud::Instance().userRecord;
    TournamentData& kept = TournamentService::Instance().Data;
    // BeginDay replaces the energy, so it has to come before the waiting energy is added.
    isNewDay = BeginDay(user);
    if (isNewDay) user.loginProvider = Auth::Instance().ProviderId();
    // Another device may have begun it.
    kept.EndEarlierDay(PastPeriod::DayOf(user.energyFilledAt), FindUnanswered(user).value_or(0));
    askedEnergy = 0;
    carriedEnergy = kept.unsentEnergy;
    carriedVideos = kept.unsentVideos;
    const std::optional<int> tooMuch = FindUnanswered(user);
    // Say the cloud had 10, 5 were waiting and a battle cost 3. If that write arrived unanswered,
    // the cloud has 12 and 2 is kept with its note: 12 + 5 - 2 gives 15, so the 5 count once and
    // the battle that never began is given back.
    user.tournamentEnergy = std::max(user.tournamentEnergy + carriedEnergy - tooMuch.value_or(0), 0);
    BaseUser& player = BaseUser::Instance();
    if (player.Daily.CheckNewDay()) return;  // in a battle over midnight his videos are yesterday's
    // Those that he has watched with another device count here, too.
    constexpr AdsPlacementType kVideo = AdsPlacementType::TOURNAMENT_ENERGY;
    // A write that arrived unanswered has already counted these videos, so they are added only
    // when there is none. With 2 in the cloud, 3 carried and 1 watched today, the sum is 3, not 5.
    if (!tooMuch) user.energyVideos += std::min(carriedVideos, player.AdsData.WatchedToday(kVideo));
    user.energyVideos = player.AdsData.CountAtLeast(kVideo, user.energyVideos);
}

Routine TournamentCloud::ReadUserRecord() {
    if (!Auth::IsUserLoggedIn) throw CloudNotReached();
    PlayerCloud::Instance().ReadUser({this, &TournamentCloud::SetAnswerDone});
    co_await WaitForAnswer();
    BeginWithUser();
}

Routine TournamentCloud::ReadSession() {
    auto hear = [this](const CurrSessionModel& session) {
        // An answer without a session id counts as a failure and leaves the session known before
        // in place.
        if (!session.sessionId.empty()) PlayerCloud::Instance().currDataSession = session;
        SetAnswerDone(!session.sessionId.empty());
    };
    PlayerCloud::Instance().GetCurrSession({this, "session", hear});
    co_await WaitForAnswer();
}

// The path is taken by value because the coroutine may still need it after the caller's temporary
// string is gone.
Routine TournamentCloud::ReadEntry(std::string path) {
    auto hear = [this](State answer, const Json& value) {
        // The value is stored before the state, as the state is what lets the waiting work go on
        // and read it.
        entry = value;
        SetAnswer(answer);
    };
    PlayerCloud::Instance().Read({path}, {this, "entry", hear});
    co_await WaitForAnswer();
}

// Writes user on condition that the energy note is still the one that was read. A first refusal is
// taken as a write by another device and restarts the work. If the note then reads the same,
// nobody has interfered, and a second refusal ends the work as Failed.
Routine TournamentCloud::WriteUserRecord() {
    auto hear = [this](bool isDone) {
        UserRecord& known = PlayerCloud::Instance().userRecord;
        if (isDone && known.userId == user.userId) known = user;
        TournamentData& kept = TournamentService::Instance().Data;
        if (isDone && FindUnanswered(user)) {
            // Only the carried part is taken off, not all of it: if 5 were carried and the waiting
            // energy has grown to 7 meanwhile, 2 remain for the next write.
            kept.unsentEnergy = std::max(kept.unsentEnergy - carriedEnergy, 0);
            kept.unsentVideos = std::max(kept.unsentVideos - carriedVideos, 0);
            kept.givenBack = std::min(kept.givenBack, kept.unsentEnergy);
            kept.unansweredEnergy.Clear();
            kept.SaveData();
        }
        SetAnswerDone(isDone);
    };
    TournamentData& kept = TournamentService::Instance().Data;
    const std::string before = user.energyNote;
    // An earlier version may keep this world, and refuse what it does not know.
    const bool isRepeated = std::exchange(refused, before) == before;
    Json unchanged = Json::object();
    // A repeated write drops the condition, unless an earlier one with a condition has succeeded
    // in this run.
    if (!isRepeated || takesConditions)
        unchanged["/unchanged/users/" + user.userId + "/energy-note"] = before;
    // Without a new day, energy to move or an unsettled write, the old note stays, and other
    // devices do not see this write as a change.
    if (isNewDay || askedEnergy != 0 || carriedEnergy != 0 || !kept.unansweredEnergy.IsEmpty()) {
        // No battle begins before the answer.
        const std::string note = fmt::format("{}:{:x}", CloudClaim::NameOfDevice(), std::random_device()());
        user.energyNote = WithNote(before, note);
        // Kept before sending, so that the next read can recognise the write even if its answer is
        // lost. Both parts count: 5 carried and -3 asked are kept as 2.
        kept.unansweredEnergy[note] = carriedEnergy + askedEnergy;
        kept.SaveData();
    }
    PlayerCloud::Instance().UpdateUserData(user, {this, "written", hear}, unchanged);
    // The state is only looked at here, since the two checks below need it; WaitForAnswer takes it
    // out at the end.
    co_await Until([this] { return state.has_value(); });
    if (state == State::Found) takesConditions |= !unchanged.empty();
    if (state == State::Failed && !isRepeated) {
        // This way out passes by WaitForAnswer, so the old Failed must be cleared by hand, or the
        // next attempt would fail at its first wait.
        state.reset();
        throw Overtaken();
    }
    co_await WaitForAnswer();
}

// ---- coming into the lobby ----

void TournamentCloud::TournamentInit(Answer answer) {
    // The kept result is queued first, as a prize is due only for a session he has fought in, and
    // PushResult records that. If it fails, entering goes on all the same.
    if (UnsentResult().is_object()) Start(RunAfterOthers([this] { return PushResult(); }, {}));
    Start(RunAfterOthers([this] { return IEInit(); }, std::move(answer)));
}

// Any difference counts, also a date ahead of today, as when a clock has been set back.
bool TournamentCloud::IsNewDay(DateTime date) { return PastPeriod::DayOf(date) != PastPeriod::Today(); }

std::optional<int> TournamentCloud::EnergyOfNewDay(const UserRecord& user) {
    const auto& energy = TournamentService::Instance().Config.energy;
    if (!energy || !IsNewDay(user.energyFilledAt)) return std::nullopt;
    // Looks for what was kept when this same day was left before; only without that does he get
    // the full amount.
    const Json left = PastPeriod::Find(NameOfEnergy(user), PastPeriod::Today());
    return left.is_number_integer() ? left.get<int>() : energy->max;
}

bool TournamentCloud::BeginDay(UserRecord& user) {
    const std::optional<int> left = EnergyOfNewDay(user);
    if (!left) return false;
    // Kept before it is overwritten: who leaves a day with 3 energy finds 3, not the maximum, if
    // that day comes again.
    PastPeriod::Keep(NameOfEnergy(user), PastPeriod::DayOf(user.energyFilledAt), user.tournamentEnergy);
    user.tournamentEnergy = *left;
    user.energyVideos = 0;
    user.energyFilledAt = CloudCalls::TimeServer();
    return true;
}

Routine TournamentCloud::IEInit() {
    co_await ReadSession();
    co_await ReadUserRecord();
    // It leaves before any write, so the changes made to the copy are dropped.
    if (user.userName.empty()) {
        outcome = TournamentOutcome::NotDue;
        co_return;
    }
    co_await EnterSession();
}

void TournamentCloud::EnterSessionAsKnown(Answer answer) {
    Start(RunAfterOthers([this] { return EnterSessionWithoutCloud(); }, std::move(answer)));
}

// Only the first two reads are left out. EnterSession still asks the cloud about his group and
// writes the record.
Routine TournamentCloud::EnterSessionWithoutCloud() {
    BeginWithUser();
    co_await EnterSession();
}

Routine TournamentCloud::EnterSession() {
    const CurrSessionModel& session = Session();
    TournamentConfig& config = TournamentService::Instance().Config;
    BaseData::Instance().configData.TournamentMaxNumberMap = session.totalMap;
    if (config.player) config.player->map_to_play = session.currentMapID;
    if (!user.IsNoneClaim()) co_await FindPrizeHolder(&SeasonPrize::PayIfClaimedHere);
    // Prizes already collected, here or with another device, leave the record before new ones are
    // added, or they would be offered again.
    if (IsPrizeCollected(user) || holder == ClaimHolder::AnotherDevice) user.ResetClaim();

    if (TakesPart(user, session)) {
        const bool isSameGrand = user.currGrand == session.grandSessionId;
        Log::Info(fmt::format("AutoGenReward tournament {} | {} | {}", isSameGrand ? "not live" : "live",
                              user.currGrand, session.grandSessionId));
        // The prize is judged by the session and group he was in, so it comes before JoinSession
        // replaces them. For the same reason currGrand is changed only after the grand prize.
        AddSessionPrize();
        co_await JoinSession();
        if (IsGrandOver(user, session)) co_await AddGrandPrize();
    } else {
        // He is placed in the session and a group of his tier, but no prize is added.
        user.currSession = session.sessionId;
        user.currGroup = session.GroupOfTier(user.tier);
        user.FlagClaimBySession();
    }
    user.currGrand = session.grandSessionId;
    TournamentService::Instance().Data.rank_current = user.tier;
    TournamentService::Instance().Data.SaveData();
    co_await WriteUserRecord();
    PlayerCloud::Instance().UpdateInfoAllResult(
        {this, "names", [](bool) { Log::Info("Update info all..."); }});
}

// He is paid for the session that he was in last, if he has fought in it. Those that have ended since are
// settled with it.
bool TournamentCloud::IsSessionPrizeDue(const UserRecord& user, const CurrSessionModel& session) {
    // With S5 live after S4, a player who was last in S4 and fought there is paid, one who was
    // last in S3 is not. Once the current session has ended, that last condition falls away.
    return TakesPart(user, session) && user.playedSession == user.currSession &&
           user.ClaimedSessionId() != EndedSession(session) && !user.IsSessionPrizeTaken() &&
           (!session.isLiveSession || user.currSession == session.prevSessionId);
}

bool TournamentCloud::IsPrizeDue(const UserRecord& user, const CurrSessionModel& session) {
    return IsSessionPrizeDue(user, session) || (TakesPart(user, session) && IsGrandOver(user, session) &&
                                                !user.IsGrandPrizeTaken() && user.lastSession.grandPlace > 0);
}

void TournamentCloud::AddSessionPrize() {
    // Asked before the next line marks the ended session as settled, after which the answer would
    // be no. The mark is set even when no prize is due.
    const bool isDue = IsSessionPrizeDue(user, Session());
    user.SetClaimedSessionId(EndedSession());
    if (isDue) AddPrizeOfTier(user, TournamentService::Instance().Config.season, user.tier);
}

// Who stands in the table of his group stays there.
Routine TournamentCloud::JoinSession() {
    // Only who already has a group in this session is looked up. If the table does not list him,
    // he is given a group by his present tier, like a newcomer.
    if (user.currSession == Session().sessionId && !user.currGroup.empty()) {
        PlayerCloud::Instance().CheckGroupResult({this, &TournamentCloud::SetAnswer});
        co_await Until([this] { return state.has_value(); });
        const bool isListed = state == State::Found;
        co_await WaitForAnswer();
        if (isListed) co_return;
    }
    user.currSession = Session().sessionId;
    user.currGroup = Session().GroupOfTier(user.tier);
}

Routine TournamentCloud::AddGrandPrize() {
    Log::Info(user.IsGrandPrizeTaken() ? "IsGrandPrizeTaken" : "AddGrandPrize");
    if (user.IsGrandPrizeTaken() || user.currGrand.empty()) co_return;
    Routine read = ReadEntry("/grand-result/" + user.currGrand + "/" + user.userId);
    co_await read;
    RankModel own;
    own.Read(entry);
    // Without an entry for him there is no place to pay for, and the prize is not marked as taken.
    if (own.uid.empty()) co_return;
    Log::Info(fmt::format("his place in the grand season: {}", own.place));
    AddPrizeOfTier(user, TournamentService::Instance().Config.grand_reward,
                   RowOfGrandPrize(own.place, own.total));
    user.FlagClaimByGrand();
}

// Row 0 is for the first, row 1 for places up to 10, rows 2 to 6 for the shares below and row 7
// for the rest. Among 1000, place 50 is past the 10 of the first share but within the 100 of the
// second: row 3. Among 20, place 11 first fits into the 14 of the last share: row 6.
int TournamentCloud::RowOfGrandPrize(int place, int total) {
    if (place <= 1) return 0;
    if (place <= 10) return 1;
    int tier = 2;
    for (float part : {0.01f, 0.1f, 0.2f, 0.4f, 0.7f}) {
        if (place <= static_cast<int>(std::ceil(static_cast<float>(total) * part))) break;
        ++tier;
    }
    return tier;
}

// ---- energy ----

void TournamentCloud::PayForBattle(int mapId, Answer answer) {
    Start(RunAfterOthers([=, this] { return PayEnergy(mapId); }, std::move(answer)));
}

Routine TournamentCloud::PayEnergy(int mapId) {
    co_await ReadSession();
    co_await ReadUserRecord();
    // Set after the read, because BeginWithUser puts it back to 0. Without an energy
    // configuration, value() throws and the work ends as Failed.
    askedEnergy = -TournamentService::Instance().Config.energy.value().usage_per_play;
    user.tournamentEnergy += askedEnergy;
    const bool isOpen = TournamentService::CheckCanPlay() && Session().sessionId == user.currSession &&
                        Session().currentMapID == mapId;
    // The cost has been taken from the copy only. With 4 energy and a cost of 5 it stands at -1,
    // nothing is written, and the player keeps his 4.
    if (isOpen && user.tournamentEnergy >= 0)
        co_await WriteUserRecord();
    else
        outcome = TournamentOutcome::NotDue;
}

void TournamentCloud::SendEnergy(Answer answer) {
    Start(RunAfterOthers([this] { return SendUserRecord(); }, std::move(answer)));
}

Routine TournamentCloud::SendUserRecord() {
    // Reading already adds the waiting energy and videos to the copy, so writing it back is all
    // that is left to do.
    co_await ReadUserRecord();
    co_await WriteUserRecord();
}

// ---- results ----

static bool CanCount() {
    return Auth::IsUserLoggedIn && PlayerCloud::Instance().userRecord.tournamentEnergy >= 0;
}

void TournamentCloud::SaveResult(const TournamentModel& result) {
    if (!CanCount()) return;
    const Json earlier = UnsentResult();
    // One result is kept at a time. A kept 1200 stays against a new 1100 of the same player and
    // session; an equal score, another session or another player replaces it.
    const bool isBeaten = earlier.is_object() && earlier.value("uid", "") == result.uid &&
                          earlier.value("session", "") == result.session &&
                          earlier.value("elo", 0) > result.elo;
    if (!isBeaten) SaveUnsent(JsonTree::Print(result.AsUpdate()));
}

void TournamentCloud::SaveAndSendResult(const TournamentModel& result, Answer answer) {
    if (!CanCount()) return answer(TournamentOutcome::NotDue);
    // Saved first, so that it outlasts a failed attempt. PushResult sends what is kept, which may
    // be an earlier and better result than this one.
    SaveResult(result);
    Start(RunAfterOthers([this] { return PushResult(); }, std::move(answer)));
}

void TournamentCloud::SendResult(Action tried) {
    Start(RunAfterOthers([this] { return PushResult(); },
                         {tried.Owner(), "tried", [tried](TournamentOutcome) { tried(); }}));
}

static bool IsOfThisSession(const Json& result) {
    return TournamentService::CheckCanPlay() && Session().sessionId == result.value("session", "");
}

bool TournamentCloud::CanResultStillCount() {
    const Json result = UnsentResult();
    return result.is_object() && result.value("uid", "") == Auth::GetUserId() &&
           (!TournamentService::HasSession() || IsOfThisSession(result));
}

bool TournamentCloud::HasResultToSend() {
    const Json result = UnsentResult();
    return result.is_object() && IsOfThisSession(result);
}

Routine TournamentCloud::PushResult() {
    // Remembered to tell at the end whether a newer result has been saved while this one was on
    // its way.
    const std::string sent = TournamentService::Instance().Data.unsentResult;
    Json result = UnsentResult();
    if (!result.is_object()) co_return;
    const std::string uid = result.value("uid", ""), group = result.value("group", "");
    if (uid != Auth::GetUserId()) throw CloudNotReached();  // it waits for its own account
    co_await ReadSession();
    if (!IsOfThisSession(result)) {
        outcome = TournamentOutcome::NotDue;
    } else {
        const std::string path = "/group-result/" + group + "/" + uid;
        Routine read = ReadEntry(path);
        co_await read;
        // Each value keeps its own best: 1500 with wave 20 in the cloud and 1400 with wave 25 here
        // become 1500 with wave 25.
        for (const char* key : {"elo", "wave"}) {
            int stored = 0;
            CloudValue::ReadMember(entry, key, stored);
            result[key] = std::max(result.value(key, 0), stored);
        }
        if (result.value("username", "").empty())
            result["username"] = Auth::Instance().CurrentUser.value().displayName;
        Json changes = Json::object();
        changes["/session-groups/" + group + "/users/" + uid] = true;
        changes["/session-groups/" + group + "/session"] = Session().sessionId;
        changes["/users/" + uid + "/sessionplay"] = Session().sessionId;
        for (const auto& value : result.items()) changes[path + "/" + value.key()] = value.value();
        CloudDatabase::Instance().Update(changes, {this, &TournamentCloud::SetAnswerDone});
        co_await WaitForAnswer();
        // The known record is brought up to date as well, since the prize conditions compare
        // playedSession.
        PlayerCloud::Instance().userRecord.playedSession = Session().sessionId;
        ForgetRankings();
    }
    // That of another session stays: a clock that ran ahead may have ended it for a day.
    const bool isDone = outcome != TournamentOutcome::NotDue;
    // Erased only if it is still the one that was sent; a newer one waits for its own turn.
    if (isDone && TournamentService::Instance().Data.unsentResult == sent) SaveUnsent("");
}

// ---- prizes ----

Routine TournamentCloud::FindPrizeHolder(void (SeasonPrize::*ask)(Callback<ClaimHolder>) const) {
    // Takes the question as a pointer to a member: PayIfClaimedHere when entering a session, Claim
    // when collecting. An Unknown holder counts as a cloud that was not reached.
    auto hear = [this](ClaimHolder found) {
        holder = found;
        SetAnswerDone(found != ClaimHolder::Unknown);
    };
    (PrizeOf(user).*ask)({this, "holder", hear});
    co_await WaitForAnswer();
}

void TournamentCloud::ClaimReward(Callback<TournamentOutcome, const std::vector<GiftItem>&> answer) {
    // Taking the prizes out empties the member, so the next claim does not begin with this one's
    // list.
    auto tell = [this, answer](TournamentOutcome end) { answer(end, std::exchange(prizes, {})); };
    Start(RunAfterOthers([this] { return ClaimPrizes(); }, {this, "claimed", tell}));
}

Routine TournamentCloud::ClaimPrizes() {
    co_await ReadUserRecord();
    // Filled before the checks, so that the answer can name the prizes even when the claim fails
    // later.
    if (!IsPrizeCollected(user)) prizes = PrizeOf(user).Unpaid();
    // Claims can be collected only while they belong to the session that ended last. The check for
    // an empty id keeps two missing ids from passing as equal.
    if (prizes.empty() || EndedSession().empty() || user.ClaimedSessionId() != EndedSession()) {
        outcome = TournamentOutcome::NotDue;
        co_return;
    }
    // The claim is settled before anything is given, so that only one of his devices pays out.
    co_await FindPrizeHolder(&SeasonPrize::Claim);
    if (holder == ClaimHolder::Nobody) throw CloudNotReached();
    if (holder == ClaimHolder::AnotherDevice) {
        outcome = TournamentOutcome::NotDue;
        co_return;
    }
    prizes = PrizeOf(user).Give();
    std::string claims;
    for (const auto& [key, value] : user.claims) claims += fmt::format("{} = {} | ", key, value);
    PlayerCloud::Instance().SaveLogDescToCloud(claims);

    // The cloud lets go of them only when the device has them. Else the next visit sees to that.
    if (!AutoSaveData::Instance().SaveToDisk()) co_return;
    user.ResetClaim();
    // Caught here because the prizes are already on the device: the outcome stays Done, and an
    // Overtaken does not start the claim again. EnterSession clears claims that were left in the
    // cloud.
    try {
        co_await WriteUserRecord();
    } catch (const CloudNotReached&) {
        Log::Info("[Tournament] The collected prizes still stand in the cloud");
    }
}
