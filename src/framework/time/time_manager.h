// The date and time by which days, offers, events and energy run. It follows the server's clock from the
// first answer on, so that turning the device's clock gains nothing. Until then it follows the device's, but
// asks that only once in each run of the machine: what has passed since is known.
#pragma once
#include <chrono>
#include <functional>
#include <string>

#include "engine/core/callback.h"
#include "engine/scene/singleton.h"
#include "platform/device_clock.h"

class TimeManager final : public Singleton<TimeManager> {
  public:
    static constexpr DateTime Jan1st1970{};
    TimeManager();

    bool IsSyncedTimeWithServer = false;      // never set back
    int64_t deltaMillisecondsWithServer = 0;  // the server's clock minus the device's
    DateTime countBegan;                      // where the time count began

    // The first successful answer of the server sets the clock. Later only NetworkDate::corrected does.
    void Setup(DateTime timeServer, bool isSyncSuccess);
    // Raised once, when the clock begins to follow the server. Until then nobody knows which day it is: what
    // begins, ends or is renewed by the date waits for this. The player's records hear it first, so whoever
    // shows them finds them up to date.
    static inline Signal<> synced{SignalOption::Isolated};
    // The network has told the date anew, and the clock follows that now.
    static inline Signal<> corrected{SignalOption::Isolated};

    // Calls `action` as soon as the clock follows the server: at once, or after asking it. A player who is
    // not connected is told so instead.
    void ExecuteIfSyncedTime(Action action);
    // Why that is not worth trying, for its button; empty when it is.
    std::string WhyNoTime() const;
    // Asks the server for its time, calls Setup with it, and answers whether that worked. The cloud service
    // sets it.
    static inline std::function<void(std::function<void(bool)> answer)> askServer;

    DateTime Now() const;
    // The same for all that comes again: days, weeks, seasons, events. See NetworkDate::unconfirmedTime.
    DateTime SeasonNow() const;
    int64_t SeasonNowInSeconds() const { return ToSeconds(SeasonNow()); }
    DateTime NowLocal() const;  // by the device's clock, however the player turned it
    int64_t NowInSeconds() const { return ToSeconds(Now()); }
    int64_t NowInSecondsLocal() const { return ToSeconds(NowLocal()); }
    int64_t NowInDays() const { return ToDays(SeasonNow()); }

    // ---- days and weeks by SeasonNow, in UTC; the plain ones are always those of the calendar ----
    DateTime StartOfToday() const;
    DateTime StartTimeOfDay() const;  // 00:00:00.999
    DateTime EndTimeOfDay() const;    // 23:59:59.999
    int64_t StartTimeOfDaySeconds() const { return ToSeconds(StartTimeOfDay()); }
    int64_t EndTimeOfDaySeconds() const { return ToSeconds(EndTimeOfDay()); }
    // These are drawn together when the game's day is shorter than a real one.
    int64_t EndOfGameDaySeconds(int64_t furtherDays = 0) const;
    int64_t SecondsLeftToday(int64_t furtherDays = 0) const {
        return EndOfGameDaySeconds(furtherDays) - SeasonNowInSeconds();
    }
    int64_t GetEndTimeOfWeekSeconds() const;       // the next Monday
    int64_t GetEndTimeOfWeekSecondsLocal() const;  // the next Sunday where the player lives

    // Whether a saved date has come, by SeasonNow. Only the server's time counts: while it is unknown, none
    // has. One that is further away than its whole period (in seconds) was saved by a clock that ran ahead,
    // and has come too: a single start in the wrong year stops nothing.
    //
    //     if (clock.HasCome(timeResetQuest, TimeManager::kDay)) ...
    bool HasCome(int64_t date, int64_t period) const;
    static constexpr int64_t kDay = 86400, kWeek = 7 * kDay;

    // ---- counting ----
    void BeginCount() { countBegan = Now(); }

    // ---- the speed of the game ----
    static float GetDeltaTime() { return World::Instance().DeltaTime(); }
    static void SetTimeScale(float time) { World::Instance().SetTimeScale(time); }
    static float GetTimeScale() { return World::Instance().TimeScale(); }

    // ---- conversions ----
    static int64_t ToMilliseconds(DateTime dateTime) { return dateTime.time_since_epoch().count(); }
    static int64_t ToSeconds(DateTime dateTime) { return ToMilliseconds(dateTime) / 1000; }
    static int64_t ToDays(DateTime dateTime) { return ToDays(ToSeconds(dateTime)); }
    static int64_t ToDays(int64_t seconds) { return seconds / 86400; }
    static DateTime ToDateTimeFromSeconds(int64_t seconds) { return DateTime(std::chrono::seconds(seconds)); }
    static DateTime ToDateTimeFromMilliseconds(int64_t milliseconds) {
        return DateTime(std::chrono::milliseconds(milliseconds));
    }
    // "20240229235959"; Now() when it is no such date.
    DateTime ToDateTimeFromLongString(std::string_view timeString) const;
    static int64_t DigitsOfTime(DateTime timeInput);  // 20240229235959
    static int64_t DigitsOfDate(DateTime timeInput);  // 20240229
    static std::string FormatSecondsToYYYYMMDD(int64_t time);

    // ---- durations ----
    static std::string FormatSecondsToHHMMSS(int64_t duration);  // 25:01:01
    struct AutoText {
        std::string text;
        bool isSoon;  // three hours or less
    };
    // How long something lasts still, wherever the game tells it: 03:00:00, 1d 01:01:01.
    static AutoText FormatByAutoDetect(int64_t duration);
    static std::string TimeLeft(int64_t duration) { return FormatByAutoDetect(duration).text; }
    // How long somebody has taken: 13:28, 1:02:03.
    static std::string TimeTaken(int64_t duration);

  private:
    void Follow(DateTime server);
    void Correct(DateTime server);
    DateTime timeServer;       // at the server's answer,
    double elapsedAtSync = 0;  // when the device had counted so far
    bool isCounted = false;    // until then: from the first start in this run of the machine on

  public:
    // ---- nobody calls these at present ----
    DateTime EndTimeOfDayLocal() const;
    int64_t GetStartTimeOfDaySeconds() const;
    int64_t GetTimeCountSeconds() const { return ToSeconds(Now()) - ToSeconds(countBegan); }
    static float GetRealtimeSinceStartup() { return static_cast<float>(World::Instance().RealTime()); }
    static int64_t DateTimeToSeconds(DateTime date) { return ToSeconds(date); }
    static int64_t DayFromTime(int64_t seconds) { return seconds / 86400; }
    // 1d 1h 1m 1s, in the language's own order; the texts are the units behind the numbers.
    static std::string FormatSecondsToDDHHMMSS(int64_t time, std::string_view formatDay,
                                               std::string_view formatHour, std::string_view formatMinutes,
                                               std::string_view formatSeconds);
};
