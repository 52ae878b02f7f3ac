// The world outside the device, as the local services have it: the cloud's file, the way there and back, and
// the clock. A play changes it with these steps:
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

#include "platform/device_clock.h"
#include "platform/local/cloud_file.h"

class LocalWorld final : public Target {
  public:
    static LocalWorld& Instance() { return Scene().Service<LocalWorld>(); }
    LocalWorld();
    ~LocalWorld() override;
    // Before the first request; without it the world lives in memory. With a thread no frame waits for the
    // file; without one every answer comes after the same number of frames.
    void Open(const std::string& file, bool hasThread);

    bool hasNetwork = true;
    bool refusesWrites = false;
    double delay = 0;  // seconds that a request is under way

    // What the server does, perhaps on another thread: it touches nothing but the file and its own copies. To
    // throw Refused is to say no.
    using Work = std::function<Json(CloudFile& file)>;
    struct Refused : std::runtime_error {
        using std::runtime_error::runtime_error;
    };
    // None: not reached, or refused. Requests are answered in their order, each once, in a later frame.
    using Answer = Callback<const std::optional<Json>&>;
    void Ask(Work work, Answer answer);
    // The same in one transaction, for work that writes.
    void AskToWrite(Work work, Answer answer);
    // For services that need no file: true when the request got through.
    void Reach(Callback<bool> answer);
    // Another game has written, the network is back, or an hour has begun, in which the server may have a
    // job.
    Signal<> changed;

    static DateTime Now();
    // What the machine's clock says as the world begins; turned later, it changes nothing.
    void BeginAt(DateTime machine);
    // Moves the world's clock and the device's alike, for all games on the file and for good.
    void Pass(std::chrono::milliseconds time);

    // content/settings/local_services.json
    static const Json& Settings();
    // What the services remember on this device, apart from the game's own record. Change it, then have it
    // kept.
    Json& DeviceState();
    bool KeepDeviceState();  // false when it could not be written

  private:
    struct Request {
        Work work;  // none: it only has to get through
        Answer answer;
        double sent = 0;
    };
    void OnFrame();
    void BeginHour();
    void LookForChanges();
    void Send(Request request);
    void Serve(Request request);
    void RunServer();

    std::unique_ptr<CloudFile> file;
    bool isBroken = false;
    DateTime zero;  // when DeviceClock::Elapsed was 0
    std::deque<Request> underWay;
    double nextLook = 0;
    bool isLooking = false, hadNetwork = true;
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
