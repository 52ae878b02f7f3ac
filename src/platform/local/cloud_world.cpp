/*
 * Carries requests to a world kept in a file, in memory or at a shared address, and keeps that
 * world's clock. Read, AskServer, Ask and Reach queue their work through Post; each frame SendDue
 * passes on what is due, Send hands it to the server's thread or runs it at once, and Serve gives
 * the outcome to Answers for the game's thread. The time is `zero` plus the elapsed time:
 * StartClock and SetTimeFromWorld set `zero` anew, while skips and sleep go into
 * DeviceClock::skipped. Open has to come first, since Send otherwise opens a file in memory.
 */
#include "platform/local/cloud_world.h"

#include "engine/core/app.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/draw/draw.h"
#include "engine/play/play.h"
#include "engine/storage/disk_state.h"
#include "engine/storage/preferences.h"
#include "platform/local/device_file.h"
#include "platform/local/server/cloud_server.h"

namespace {

constexpr const char* kFileOfDevice = "services.json";
constexpr const char* kKeyOfAhead = "ahead";          // see DeviceClock
constexpr double kCheckEvery = 0.25, kAskEvery = 10;  // seconds

// Anything but a number counts as 0, so a key that is missing means no difference.
std::chrono::milliseconds ClockOf(const Json& value) {
    return std::chrono::milliseconds(value.is_number() ? value.get<int64_t>() : 0);
}

std::chrono::milliseconds ElapsedTime() {
    return std::chrono::milliseconds(std::llround(DeviceClock::Elapsed() * 1000));
}

// It holds the count of purchases, the player's name, and maps of texts. A later version may keep more.
bool IsDeviceState(const Json& state) {
    // A key that is missing or null has no elements and passes. A plain text is its own single
    // element, so one test serves both texts and maps of texts. is_object has to come first below,
    // because value() throws on anything else.
    auto isTexts = [&state](const char* key) {
        const Json value = state.value(key, Json());
        return std::all_of(value.begin(), value.end(), std::mem_fn(&Json::is_string));
    };
    return state.is_object() && state.value("purchases", Json(0)).is_number_integer() &&
           std::ranges::all_of(std::array{"player", "account", "pending", "owned", "buyers"}, isTexts);
}

// "26 h", "+26h", "-1.5 d"
std::optional<std::chrono::milliseconds> ReadSpan(const Play::Words& words) {
    std::string text;
    for (std::string_view word : words) text += word;
    if (text.starts_with('+')) text.erase(0, 1);
    // The last letter's place in "mhd" is also the index of its factor: "+26h" becomes 26 * 3600e3
    // = 93,600,000 ms, and "-1.5 d" becomes -129,600,000. An empty text is sorted out first, since
    // back() may not be called on it.
    const size_t unit = text.empty() ? text.npos : std::string_view("mhd").find(text.back());
    double number = 0;
    if (unit == text.npos || !ParseNumber(text.substr(0, text.size() - 1), number)) return std::nullopt;
    constexpr double kMilliseconds[] = {60e3, 3600e3, 86400e3};
    return std::chrono::milliseconds(std::llround(number * kMilliseconds[unit]));
}

}  // namespace

CloudWorld::CloudWorld() {
    World::Instance().Service<Answers>();
    StartClock(DeviceClock::MachineTime());
    World::Instance().On(Turn::Input) += {this, &CloudWorld::OnFrame};
    App::backgroundChanged += {this, &CloudWorld::OnBackgroundChanged};
}

CloudWorld::~CloudWorld() {
    // These outlive this object, so a later world would otherwise start with what this one has
    // set.
    DeviceClock::skipped = DeviceClock::setWrongBy = DeviceClock::ahead = {};
    NetworkDate::isDoubted = NetworkDate::isToldByWorld = false;
    NetworkDate::unconfirmedTime = {};
    App::backgroundChanged -= {this, &CloudWorld::OnBackgroundChanged};
    if (!server.joinable()) return;
    if (shared) shared->End();
    {
        // The flag changes under the mutex, so the thread cannot miss it between its test and its
        // sleep. RunServer leaves only when `arrived` is empty, so requests sent before are still
        // served.
        std::lock_guard lock(mutex);
        isEnding = true;
    }
    hasWork.notify_one();
    server.join();
}

void CloudWorld::Open(const std::string& name, bool hasThread) {
    // Comes first, because StartClock reckons with it where the network tells no date.
    DeviceClock::ahead = ClockOf(DeviceState().value(kKeyOfAhead, Json()));
    if (SharedWorld::IsAddress(name)) {
        shared = SharedWorld::At(name);
        hasOthers = true;
        sharedName = shared->Name();
        StartClock(DeviceClock::MachineTime());
    } else {
        isOwn = name == OwnFile();
        hasOthers = !isOwn && !name.empty();
        OpenFile(name);
    }
    // Starts last: the file or the shared world is set up before the thread can see it, as the
    // mutex guards only the queue and isEnding.
    if (hasThread) server = std::thread(&CloudWorld::RunServer, this);
}

void CloudWorld::OpenFile(const std::string& name) {
    try {
        file = std::make_unique<CloudFile>(name);
        // StartClock adds the plays' skip to the date, so it has to be read before.
        DeviceClock::skipped = WorldTime::SkippedByPlays(*file);
        StartClock(DeviceClock::MachineTime());
    } catch (const std::exception& e) {
        if (BeginsAnewAfter(e)) {
            file.reset();  // before there is a new one: it clears away what lies beside the file
            // Happens once at most, because BeginsAnewAfter has set isOwn to false.
            return OpenFile(name);
        }
        Log::Error(std::string(e.what()) + "; the cloud's database cannot be reached in this run");
        // With no file, this keeps Send from opening one in memory instead, and requests are
        // refused.
        isBroken = true;
    }
}

// Else the player would never get online again. A file that he has named himself is left as it is.
bool CloudWorld::BeginsAnewAfter(const std::exception& fault) {
    // The order counts: another kind of fault leaves isOwn as it is, and the file is moved only if
    // isOwn was still true.
    return dynamic_cast<const CloudFile::Broken*>(&fault) && std::exchange(isOwn, false) &&
           DiskState::MoveAside(OwnFile());
}

DateTime CloudWorld::Now() { return Instance().zero + ElapsedTime(); }

// The network's date wins; without it the machine's is corrected by `ahead`: 14:00 on a clock that
// runs 2 h ahead is 12:00. The plays' skip is added to either, and with a file TimeAtStart has the
// last word. If that gives 12:00:00 with 90 s elapsed, `zero` is 11:58:30, and 30 s later Now()
// gives 12:00:30.
void CloudWorld::StartClock(DateTime machine) {
    const std::optional<DateTime> told = NetworkDate::Now();
    if (told && (file || shared)) NoteClockError(machine, *told);
    const DateTime now = told.value_or(machine - DeviceClock::ahead) + SkippedByPlays();
    zero = (file ? WorldTime::TimeAtStart(*file, now, DeviceClock::SteadyNow(), told.has_value()) : now) -
           ElapsedTime();
    if (shared) MeasureDays(now, told.has_value());
    if (!file) return;
    correction = WorldTime::FirstClockCorrection(*file);
    NetworkDate::isDoubted = !WorldTime::HasTime(*file);
    NetworkDate::unconfirmedTime = WorldTime::UnconfirmedTime(*file);
}

// For the next start, which may find no network. Asked only when the date has just been told: while a phone
// sleeps, what a page knows of it stands still.
void CloudWorld::NoteClockError(DateTime machine, DateTime told) {
    isDateTold = true;
    // Above zero when the machine is ahead: 26 h gives 93,600,000. A change of less than a minute
    // is not written. DeviceClock::ahead keeps its value in this run.
    const std::chrono::milliseconds ahead = machine - told;
    Json& kept = DeviceState()[kKeyOfAhead];
    if (std::chrono::abs(ahead - ClockOf(kept)) < std::chrono::minutes(1)) return;
    kept = ahead.count();
    SaveDeviceState();
}

// Until a shared world is reached, this device's date brings no more days than in a world of one's own.
void CloudWorld::MeasureDays(DateTime now, bool isTold) {
    constexpr const char *kKey = "days_without_world", *kPath = "server";
    // A file in memory serves as scratch paper: the kept text goes in under `server`, TimeAtStart
    // works on it as on a real world's, and the result goes back into the preferences.
    CloudFile days("");
    days.Write(kPath, JsonTree::TryParse(Preferences::Instance().GetText(kKey)));
    WorldTime::TimeAtStart(days, now, DeviceClock::SteadyNow(), isTold);
    Preferences::Instance().SetText(kKey, JsonTree::Print(days.Read({kPath})));
    NetworkDate::isDoubted = !WorldTime::HasTime(days);
}

bool CloudWorld::TellsTime() const { return !NetworkDate::isDoubted && !SeasonTime::IsBeforeAll(Now()); }

void CloudWorld::Post(std::function<Json()> work, Answer answer, std::vector<std::string> paths) {
    underWay.push_back({std::move(work), std::move(answer), World::Instance().RealTime(), std::move(paths)});
    if (App::IsInBackground()) SendDue();  // no frame may follow
}

void CloudWorld::Ask(Work work, Answer answer, std::vector<std::string> paths) {
    auto ask = [this, work = std::move(work)] {
        // Tested when the work runs and not when it is posted, because Send may open a file in
        // between.
        if (!file) throw Refused("the cloud's file cannot be used");
        return work(*file);
    };
    Post(std::move(ask), std::move(answer), std::move(paths));
}

SharedWorld::Key CloudWorld::KeyOf(const std::optional<Account::User>& player) const {
    return player ? PlayerKeys::Instance().Find(sharedName, player->displayName) : std::nullopt;
}

void CloudWorld::Read(const CloudDatabase::Query& query, Answer answer) {
    // The player, his key and the season's time are taken now, on the caller's thread, because the
    // work may run later on the server's.
    const std::optional<Account::User> me = Account::Instance().Current();
    if (shared)
        return Post([this, query, key = KeyOf(me)] { return shared->Read(query, key); }, std::move(answer));
    Ask([query, me, now = SeasonNow()](CloudTree& cloud) { return CloudServer::Read(cloud, query, me, now); },
        std::move(answer), {query.path});
}

void CloudWorld::AskServer(const Json& request, const std::optional<Account::User>& me, Answer answer) {
    // refusesWrites is copied too, so a switch turned while the request is under way does not
    // change its outcome.
    auto ask = [this, request, me, now = SeasonNow(), key = shared ? KeyOf(me) : std::nullopt,
                isRefused = refusesWrites] {
        if (isRefused) throw Refused("the cloud takes no writes");
        if (shared) return shared->Ask(request, key);
        if (!file) throw Refused("the cloud's file cannot be used");
        Json result;
        file->Transaction([&] { result = CloudServer::Answer(*file, request, me, now); });
        return result;
    };
    std::vector<std::string> paths;
    const Json changes = request.value("update", Json());
    // The keys of `update` are the paths to be changed, for which DoSeasonJob may have work to do
    // first. Without an `update` there is nothing to run over.
    for (const auto& change : changes.items()) paths.push_back(change.key());
    Post(std::move(ask), std::move(answer), std::move(paths));
}

void CloudWorld::Reach(Callback<bool> answer) {
    const bool isAsked = !TellsTime();  // it may have been set meanwhile
    const std::optional<DateTime> told = NetworkDate::Now();
    auto reach = [this, isAsked,
                  date = told.value_or(DeviceClock::MachineTime() - DeviceClock::ahead) + SkippedByPlays(),
                  steady = DeviceClock::SteadyNow(), isTold = told.has_value()] {
        if (shared) return Json(shared->Now().time_since_epoch().count());
        // Null means that the request got through but brings no time: none was asked for, or the
        // file has none to give. Then isDoubted alone decides the answer.
        if (!isAsked || !file) return Json();
        const DateTime now = WorldTime::TimeAtStart(*file, date, steady, isTold);
        return WorldTime::HasTime(*file) ? Json(now.time_since_epoch().count()) : Json();
    };
    auto tell = [this, answer](const std::optional<Json>& time) {
        if (time && time->is_number()) {
            SetTimeFromWorld(*time);
            // Stands after SetTimeFromWorld, since MeasureDays in there may set the flag.
            NetworkDate::isDoubted = false;
            if (file) NetworkDate::unconfirmedTime = WorldTime::UnconfirmedTime(*file);
        }
        answer(time && !NetworkDate::isDoubted);
    };
    Post(reach, {this, "reach", tell});
}

// Where the server has no thread, a frame would wait until seasons have ended and begun. So those jobs are
// done before the request that needs them: one in each frame that is drawn. False when none is left.
bool CloudWorld::DoSeasonJob(std::vector<std::string>& paths) {
    if (server.joinable() || !file || hasOthers || !hasNetwork) return false;
    try {
        // Paths are taken from the back, and one with nothing due is dropped. One with jobs stays,
        // so that it is looked at again when they are done.
        while (jobs.empty() && !paths.empty())
            if ((jobs = SeasonClock::Due(*file, paths.back(), SeasonNow())).empty()) paths.pop_back();
        if (jobs.empty()) return false;
        file->Transaction(jobs.front());
        jobs.pop_front();
        return true;
    } catch (const std::exception&) {
        jobs.clear();
        return false;  // the request meets the same fault, and tells it
    }
}

void CloudWorld::SendDue() {
    // Only the front is looked at, so requests leave in the order of posting even if the delay has
    // become shorter. With a delay of 20 s, one posted at 5 s leaves in the first frame from 25 s
    // on. Without a network nothing waits.
    while (!underWay.empty() &&
           (!hasNetwork || underWay.front().sent + delay <= World::Instance().RealTime())) {
        // On an open screen the request stays at the front after each job and waits for the next
        // frame; otherwise its jobs are done here in one go.
        while (DoSeasonJob(underWay.front().paths))
            if (Screen::IsOpen() && !App::isHeadless && !App::IsInBackground()) return;
        Request request = std::move(underWay.front());
        underWay.pop_front();
        // The work is replaced and the request is not dropped, so its answer still comes, with no
        // result.
        if (!hasNetwork) request.work = []() -> Json { throw Refused("there is no network"); };
        Send(std::move(request));
    }
}

void CloudWorld::OnFrame() {
    SendDue();
    if (!std::exchange(hadNetwork, HasNetwork()) && HasNetwork()) changed();
    if (HasNetwork()) isLossTold = false;
    // At once when the network tells the date: nobody may take another one for it.
    const bool isJustTold = !isDateTold && !NetworkDate::isDoubted && NetworkDate::Now();
    // A shared world gives its time through CheckForChanges instead.
    if (!shared && (isJustTold || World::Instance().RealTime() >= nextAsk)) FollowNetwork();
    const auto thisHour = std::chrono::floor<std::chrono::hours>(Now());
    // `hour` starts out in 1970, so the first frame counts as a new hour, and so does a clock that
    // is set back into an earlier one.
    if (std::exchange(hour, thisHour) != thisHour) BeginHour();
    if (hasOthers && (file || shared) && !isChecking && World::Instance().RealTime() >= nextCheck)
        CheckForChanges();
}

void CloudWorld::BeginHour() {
    // Goes straight to Send, so neither the delay nor the network switch applies to it.
    if (file)
        Send({[this, now = Now()] {
            file->Transaction([&] { WorldTime::NoteTime(*file, now); });
            return Json();
        }});
    if (HasNetwork()) changed();
}

void CloudWorld::CheckForChanges() {
    // Holds until `tell`, so one look is under way at a time, and kCheckEvery counts from its
    // answer. A null answer means that there is nothing new.
    isChecking = true;
    auto look = [this] {
        if (shared)
            return shared->TakeTurnToCheckChanges() ? Json(shared->Now().time_since_epoch().count()) : Json();
        return file->NoticeOtherWriter() ? Json(WorldTime::SkippedByPlays(*file).count()) : Json();
    };
    auto tell = [this, moves = clockMoves](const std::optional<Json>& clock) {
        isChecking = false;
        nextCheck = World::Instance().RealTime() + kCheckEvery;
        if (!clock || clock->is_null()) return;
        // A skip made during the look may be missing from what it read, so that reading is then
        // thrown away. Otherwise `slept` is added, which the file's count leaves out: 26 h of
        // plays and 2 h of sleep make 28 h.
        if (shared)
            SetTimeFromWorld(*clock);
        else if (moves == clockMoves)
            DeviceClock::skipped = ClockOf(*clock) + slept;
        if (HasNetwork()) changed();
    };
    Send({look, {this, "look", tell}});
}

// A browser's steady clock may rest with the phone. Its date has gone on meanwhile.
bool CloudWorld::AddMissedTime(std::chrono::milliseconds missed, bool isTold) {
    constexpr std::chrono::seconds kAnswersWay(10);
    // WakeAfterSleep is asked before the clocks here change, so its refusal leaves them as they
    // were.
    if (missed < kAnswersWay || (file && !WorldTime::WakeAfterSleep(*file, Now() + missed, isTold)))
        return false;
    if (file) NetworkDate::unconfirmedTime = WorldTime::UnconfirmedTime(*file);
    // `slept` and `skipped` grow together, so SkippedByPlays() stays the same. setWrongBy falls by
    // as much as `skipped` rises, which leaves their sum unchanged.
    slept += missed;
    DeviceClock::skipped += missed;
    DeviceClock::setWrongBy -= missed;
    return true;
}

void CloudWorld::SetTimeFromWorld(const Json& now) {
    const DateTime time(ClockOf(now));
    bool& isTold = NetworkDate::isToldByWorld;
    if (shared && !isDateTold) NoteClockError(DeviceClock::MachineTime(), time - SkippedByPlays());
    if (shared && !isTold) MeasureDays(time, true);
    // The first time that a shared world tells just sets the clock. Only from the second on can a
    // gap to Now() be sleep, so the test gets the flag's old value.
    const bool hasSlept = shared && std::exchange(isTold, true) && AddMissedTime(time - Now(), true);
    // Set after AddMissedTime, so that Now() gives `time` whatever that has moved.
    zero = time - ElapsedTime();
    if (hasSlept) NetworkDate::corrected(time);
}

// Stays the same while the date and the steady clock run alike; if the steady clock rests for 3 h,
// it comes out 3 h later. Adding `skipped` keeps a play's skip from looking like such a rest.
static DateTime ZeroOfDate() { return DeviceClock::MachineTime() - ElapsedTime() + DeviceClock::skipped; }

// A phone that sleeps often asks the network for how long, once it is awake. And whoever has come without a
// network gets the weeks that he was away as soon as there is one.
void CloudWorld::FollowNetwork() {
    nextAsk = World::Instance().RealTime() + kAskEvery;
    if (NetworkDate::isDoubted) return Reach({});
    const std::optional<DateTime> date = NetworkDate::Now();
    if (!date) return;
    const bool isFirst = !isDateTold;
    if (isFirst) NoteClockError(DeviceClock::MachineTime(), *date);
    const DateTime told = *date + SkippedByPlays();
    const bool hasSlept = DeviceClock::SteadyNow().run.empty() && AddMissedTime(told - Now(), true);
    if (!hasSlept) {
        auto isRight = [told](DateTime now) {
            return std::chrono::abs(told - now) <= std::chrono::minutes(1);
        };
        // Both have to be right: Now() may agree with the network while SeasonNow() still lags by
        // unconfirmedTime, say a day. Then the clock is started again.
        const bool wasRight = isRight(Now()) && isRight(SeasonNow());
        if (!file || (wasRight && !isFirst)) return;
        StartClock(DeviceClock::MachineTime());  // from now on the world is sure of it, also of a right one
    }
    zeroOfDate = ZeroOfDate();  // nothing more is missed
    NetworkDate::corrected(Now());
}

// In a world of one's own only the date tells it at once.
void CloudWorld::OnBackgroundChanged(bool isAway) {
    if (shared || !DeviceClock::SteadyNow().run.empty()) return;
    const DateTime zeroBefore = std::exchange(zeroOfDate, ZeroOfDate());
    if (!isAway) AddMissedTime(zeroOfDate - zeroBefore, false);
}

void CloudWorld::Send(Request request) {
    jobs.clear();  // it may change what is due
    if (!file && !shared && !isBroken) OpenFile("");
    // Without a thread the work runs before Send returns, but its answer still goes through
    // Answers.
    if (!server.joinable()) return Serve(std::move(request));
    {
        std::lock_guard lock(mutex);
        arrived.push_back(std::move(request));
    }
    hasWork.notify_one();
}

// A fault leaves `result` empty, and its log entry is queued ahead of the answer, with a copy of
// what it needs, since the exception is gone by then. With AnswerPending the answer moves into
// `hear` and is given when the shared world's reply comes, so this returns without giving it.
void CloudWorld::Serve(Request request) {
    std::optional<Json> result;
    try {
        result = request.work();
    } catch (const SharedWorld::AnswerPending& later) {
        *later.hear = [answer = std::move(request.answer)](const std::optional<Json>& come) {
            Answers::Add([answer, come] { answer(come); });
        };
        return;
    } catch (const Refused& e) {
        Answers::Add([reason = std::string(e.what())] { Instance().LogRefusal(reason); });
    } catch (const CloudFile::Broken& e) {
        Answers::Add([e] {
            Log::Error(std::string("[Cloud] ") + e.what());
            Instance().BeginsAnewAfter(e);  // with the next start
        });
    } catch (const std::exception& e) {
        Answers::Add([reason = std::string(e.what())] { Log::Error("[Cloud] " + reason); });
    }
    // No copy stays here: what an answer holds is the game's, and has to end on the game's thread.
    Answers::Add([answer = std::move(request.answer), result = std::move(result)] { answer(result); });
}

// Whoever has mistyped his password only sees that there is no connection. To a play that is nothing wrong.
void CloudWorld::LogRefusal(const std::string& reason) {
    const bool isLost = shared && !shared->IsReached() && server.joinable();
    if (!isLost) return Log::Info("[Cloud] " + reason);
    // OnFrame clears the flag when the network is back, so each loss is warned of once.
    if (!std::exchange(isLossTold, true))
        Log::Warning("[Cloud] " + sharedName + " cannot be reached: " + reason);
}

void CloudWorld::RunServer() {
    std::unique_lock lock(mutex);
    while (true) {
        // The mutex is held while the queue is tested and changed, and let go while a request is
        // served, so that Send need not wait for the work.
        hasWork.wait(lock, [this] { return !arrived.empty() || isEnding; });
        if (arrived.empty()) return;
        Request request = std::move(arrived.front());
        arrived.pop_front();
        lock.unlock();
        Serve(std::move(request));
        lock.lock();
    }
}

void CloudWorld::SkipTime(std::chrono::milliseconds time) {
    // `now` is reckoned before the device's clock moves below, so the step is not counted twice.
    auto pass = [this, time, now = Now() + time] {
        if (shared) return shared->SkipTime(time), Json(shared->Now().time_since_epoch().count());
        if (file) file->Transaction([&] { WorldTime::SkipTime(*file, time, now); });
        return Json();
    };
    auto tell = [this](const std::optional<Json>& now) {
        if (now && shared) SetTimeFromWorld(*now);
    };
    Send({pass, {this, "pass", tell}});
    DeviceClock::skipped += time;
    // Makes a look that is under way in CheckForChanges discard its reading.
    ++clockMoves;
}

const Json& CloudWorld::Settings() {
    static const Json settings = JsonTree::Parse(Content::Read("settings/local_services.json").value_or(""));
    return settings;
}

Json& CloudWorld::DeviceState() {
    if (!deviceState) deviceState = DeviceFile::Read(kFileOfDevice, IsDeviceState);
    return *deviceState;
}

bool CloudWorld::SaveDeviceState() { return DeviceFile::Write(kFileOfDevice, DeviceState()); }

// An unknown word gives 0 as well, the first word's place, so only `reason` tells the two apart.
// "fast" for the cloud leaves "is one of ok slow refuse" there.
int ChooseWord(std::string_view word, std::initializer_list<std::string_view> known, std::string& reason) {
    auto found = std::find(known.begin(), known.end(), word);
    if (found != known.end()) return static_cast<int>(found - known.begin());
    reason = "is one of";
    for (std::string_view each : known) (reason += ' ') += each;
    return 0;
}

PLAY_STEP(later) {
    auto span = ReadSpan(words);
    if (!span || span->count() < 0) return "needs a number and m, h or d";
    App::SetInBackground(true);
    CloudWorld::Instance().SkipTime(*span);
    App::SetInBackground(false);
    return "";
}

PLAY_SWITCH(date) {
    const auto day = ReadDay(words[0]);
    if (!day) return "needs a day such as 2027-10-25";
    // Counted from today's midnight, so from 15:30 on the 20th to the 25th is a skip of 5 days,
    // which ends at 15:30. An earlier day gives a skip below zero.
    CloudWorld::Instance().SkipTime(*day - std::chrono::floor<std::chrono::days>(CloudWorld::Now()));
    return "";
}

PLAY_SWITCH(clock) {
    auto span = ReadSpan(words);
    if (!span) return "needs a distance such as +26h or -2d";
    DeviceClock::setWrongBy = *span;
    return "";
}

PLAY_SWITCH(machine) {
    auto span = ReadSpan(words);
    if (!span) return "needs a distance such as +400d or -2d";
    DeviceClock::setWrongBy = *span;
    CloudWorld::Instance().StartClock(DeviceClock::MachineTime() + *span);
    return "";
}

PLAY_SWITCH(network) {
    std::string reason;
    CloudWorld::Instance().hasNetwork = ChooseWord(words[0], {"on", "off"}, reason) == 0;
    return reason;
}

PLAY_SWITCH(cloud) {
    std::string reason;
    const int state = ChooseWord(words[0], {"ok", "slow", "refuse"}, reason);
    CloudWorld& world = CloudWorld::Instance();
    world.refusesWrites = state == 2;
    // The 20 s hold unless a number follows, which ParseNumber writes over them.
    world.delay = state == 1 ? 20 : 0;
    if (state == 1 && words.size() > 1 && !ParseNumber(words[1], world.delay))
        return "needs a number of seconds";
    return reason;
}
