// The world outside the device, as the local services have it: the cloud's file or address, the way there and
// back, and the clock. A play changes it with these steps:
//
//     later 26 h                 the world's clock moves on (m, h, d), with the game in the background
//     set date 2027-10-25        the world's; the time of day stays
//     set clock +26h             how far the device's clock is wrong
//     set machine +400d          the same for the machine's, which is also the world's
//     set network on|off
//     set cloud ok|slow|refuse   slow: answers take 20 s, or as many as follow; refuse: no write is taken
#pragma once
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/core/app.h"
#include "platform/account.h"
#include "platform/device_clock.h"
#include "platform/local/cloud_file.h"
#include "platform/local/server/season_clock.h"
#include "platform/local/world_time.h"
#include "platform/network_date.h"
#include "platform/shared/shared_world.h"

class CloudWorld final : public Referable {
  public:
    static CloudWorld& Instance() { return World::Instance().Service<CloudWorld>(); }
    // The player's own world, beside his record.
    static std::string OwnFile() { return App::dataFolder + "/cloud.db"; }
    CloudWorld();
    ~CloudWorld() override;
    // Before the first request; without it the world lives in memory. `home` is the cloud's file, or the
    // address of a world that players on many machines share. With a thread no frame waits for it; without
    // one every answer comes after the same number of frames.
    void Open(const std::string& home, bool hasThread);
    bool IsShared() const { return shared != nullptr; }
    // By which a player's keys tell it from other shared worlds; empty for one that is on this machine.
    const std::string& SharedName() const { return sharedName; }

    bool hasNetwork = true;  // as the play says
    // A world of the player's own is closed, too, while it has no time to give: a network will tell it.
    bool HasNetwork() const { return hasNetwork && (shared ? shared->IsReached() : !NetworkDate::isDoubted); }
    bool refusesWrites = false;
    double delay = 0;  // seconds that a request is under way

    // None: not reached, or refused. Requests are answered in their order, each once, in a later frame.
    using Answer = Callback<const std::optional<Json>&>;
    void Read(const CloudDatabase::Query& query, Answer answer);
    // Everything else that a player asks of the server: see CloudServer::Answer.
    void AskServer(const Json& request, const std::optional<Account::User>& me, Answer answer);
    // What the server itself does in a world of this machine, perhaps on another thread: it touches nothing
    // but the file and its own copies. To throw Refused is to say no.
    using Refused = CloudTree::Refused;
    using Work = std::function<Json(CloudTree& file)>;
    void Ask(Work work, Answer answer, std::vector<std::string> paths = {});
    // For services that need no file: true when the request got through.
    void Reach(Callback<bool> answer);
    // Another game has written, the network is back, or an hour has begun, in which the server may have a
    // job.
    Signal<> changed;

    static DateTime Now();
    // By which the server begins and ends days, weeks, seasons and events.
    static DateTime SeasonNow() { return Now() - NetworkDate::unconfirmedTime; }
    std::optional<WorldTime::Correction> correction;
    // Not by a clock that was never set, nor where the date has run too far ahead of all that anybody vouches
    // for.
    bool TellsTime() const;
    // What the machine's clock says as the world begins; turned later, it changes nothing.
    void StartClock(DateTime machine);
    // Moves the world's clock and the device's alike, for all games on the file and for good. A shared world
    // lets its players do so only in a rehearsal; otherwise just the device's moves.
    void SkipTime(std::chrono::milliseconds time);

    // content/settings/local_services.json
    static const Json& Settings();
    // What the services remember on this device, apart from the game's own record. Change it, then have it
    // kept.
    Json& DeviceState();
    bool SaveDeviceState();  // false when it could not be written

  private:
    struct Request {
        std::function<Json()> work;
        Answer answer;
        double sent = 0;
        std::vector<std::string> paths;  // in the cloud's file, which it reads or changes
    };
    void OpenFile(const std::string& name);
    bool BeginsAnewAfter(const std::exception& fault);
    void OnFrame();
    void BeginHour();
    void CheckForChanges();
    void SetTimeFromWorld(const Json& now);
    void NoteClockError(DateTime machine, DateTime told);
    void MeasureDays(DateTime now, bool isTold);
    void OnBackgroundChanged(bool isAway);
    bool AddMissedTime(std::chrono::milliseconds missed, bool isTold);
    void FollowNetwork();
    // How far plays have led the world ahead of the machine.
    std::chrono::milliseconds SkippedByPlays() const { return DeviceClock::skipped - slept; }
    SharedWorld::Key KeyOf(const std::optional<Account::User>& player) const;
    void Post(std::function<Json()> work, Answer answer, std::vector<std::string> paths = {});
    bool DoSeasonJob(std::vector<std::string>& paths);
    void SendDue();
    void Send(Request request);
    void Serve(Request request);
    void LogRefusal(const std::string& reason);
    void RunServer();

    std::unique_ptr<CloudFile> file;  // or, elsewhere:
    std::unique_ptr<SharedWorld> shared;
    std::string sharedName;
    bool isBroken = false;
    bool isOwn = false;                 // the file, and it has not begun anew
    bool hasOthers = false;             // other games may write into this world
    bool isDateTold = false;            // by the network, in this run of the game
    DateTime zero;                      // when DeviceClock::Elapsed was 0
    double nextAsk = 0;                 // for a time to give
    std::chrono::milliseconds slept{};  // that a browser's steady clock has missed
    DateTime zeroOfDate;                // the same by the machine's date, as the game went to the background
    std::deque<Request> underWay;
    SeasonClock::Jobs jobs;  // before the first of them
    double nextCheck = 0;
    bool isChecking = false, hadNetwork = true, isLossTold = false;
    int clockMoves = 0;
    std::chrono::sys_time<std::chrono::hours> hour;
    std::optional<Json> deviceState;

    std::thread server;
    std::mutex mutex;
    std::condition_variable hasWork;
    std::deque<Request> arrived;
    bool isEnding = false;
};

// The place of the word among those that a switch knows; or, in `reason`, which those are.
int ChooseWord(std::string_view word, std::initializer_list<std::string_view> known, std::string& reason);
