/*
 * Keeps the game's time as an anchor, a known moment together with the device's elapsed count at
 * that moment, and adds what has been counted since. The constructor sets the anchor from the
 * device's clock or from a beginning saved earlier in the same run of the machine; Setup and
 * Correct move it to the server's time through Follow. Days and weeks are worked out from this
 * time, and for local ones from the device's clock. The rest turns moments and durations into
 * numbers and text.
 */
#include "framework/time/time_manager.h"

#include "data/build_settings.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "engine/core/format.h"
#include "engine/core/log.h"
#include "engine/core/strings.h"
#include "engine/storage/preferences.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "platform/network_date.h"

using namespace std::chrono;

static constexpr const char* kKeyOfCount = "time_count";  // "RUN TIME": what it was as that run began

// Saves the moment at which the steady count stood at zero, next to the name of the run. At 10:00
// with two hours counted it saves 08:00; a start at three counted hours then reads 11:00, whatever
// the device's clock says. Without a name nothing is saved, as it could not be matched later.
static void KeepCount(const SteadyTime& steady, DateTime now) {
    if (steady.run.empty()) return;
    const int64_t begin = TimeManager::ToMilliseconds(now - steady.time);
    Preferences::Instance().SetText(kKeyOfCount, steady.run + " " + std::to_string(begin));
}

// None in a run of the machine in which the game has not been started yet.
static std::optional<DateTime> KeptCount(const SteadyTime& steady) {
    const std::string kept = Preferences::Instance().GetText(kKeyOfCount);
    // The first blank ends the name of the run, so a name must not contain one itself, or it would
    // never match.
    const size_t gap = kept.find(' ');
    int64_t begin = 0;
    if (steady.run.empty() || gap == kept.npos || kept.substr(0, gap) != steady.run ||
        !ParseNumber(std::string_view(kept).substr(gap + 1), begin))
        return std::nullopt;
    return TimeManager::ToDateTimeFromMilliseconds(begin) + steady.time;
}

TimeManager::TimeManager() {
    NetworkDate::corrected += {this, &TimeManager::Correct};
    const SteadyTime steady = DeviceClock::SteadyNow();
    if (steady.run.empty()) return;
    const std::optional<DateTime> kept = KeptCount(steady);
    // Written only when nothing fits this run. Otherwise a later start would replace the saved
    // beginning with one from a device clock that may have been turned meanwhile.
    if (!kept) KeepCount(steady, DeviceClock::Now());
    isCounted = true;
    timeServer = kept.value_or(DeviceClock::Now());
    elapsedAtSync = DeviceClock::Elapsed();
}

void TimeManager::Setup(DateTime server, bool isSyncSuccess) {
    // After the first success all further answers are ignored, failed ones too. A failed first
    // answer leaves the anchor alone, and a later call may still succeed.
    if (IsSyncedTimeWithServer) return;
    IsSyncedTimeWithServer = isSyncSuccess;
    if (isSyncSuccess) Follow(server);
    Log::Info("[Time] Current time UTC: " + FormatSecondsToYYYYMMDD(NowInSeconds()) + " " +
              FormatSecondsToHHMMSS(NowInSeconds() % 86400));
    Log::Info(std::string("[Time] Is sync time success: ") + (isSyncSuccess ? "True" : "False"));
    // Comes last: the flag and the anchor are set by now, so whoever hears it reads the server's
    // time from Now().
    if (isSyncSuccess) synced();
}

void TimeManager::Correct(DateTime server) {
    // A correction before the first answer is dropped, so `corrected` is not raised ahead of
    // `synced`.
    if (!IsSyncedTimeWithServer) return;
    Follow(server);
    corrected();
}

void TimeManager::Follow(DateTime server) {
    timeServer = server;
    // Must be read together with the new anchor. With an old count, Now() would add the time
    // before the answer a second time.
    elapsedAtSync = DeviceClock::Elapsed();
    // The server's time replaces the saved beginning, so the next start in this run of the machine
    // goes on from it before the server has answered.
    KeepCount(DeviceClock::SteadyNow(), server);
    deltaMillisecondsWithServer = ToMilliseconds(server) - ToMilliseconds(DeviceClock::Now());
    Log::Info("[Time] Delta Seconds With Server: " +
              FormatFloat(static_cast<float>(deltaMillisecondsWithServer) / 1000));
}

void TimeManager::ExecuteIfSyncedTime(Action action) {
    if (IsSyncedTimeWithServer) return action();
    const auto isCovered = std::make_shared<bool>(true);  // by this overlay, and by no later one
    SSSceneManager::Instance().ShowLoading(0.5f, 5, true,
                                           {nullptr, "clock", [isCovered] { *isCovered = false; }});
    // `askServer` must have been set by now; calling an empty std::function throws.
    askServer([isCovered, action = std::move(action)](bool isAnswered) {
        // The overlay and the answer can end in either order. Once the overlay's callback has
        // cleared the flag, a late answer must not hide an overlay that somebody else has opened
        // since. The action or the popup still follows.
        if (*isCovered) SSSceneManager::Instance().HideLoading();
        if (isAnswered)
            action();
        else
            Popups::ShowNotifyPopup(LocalizeUtils::GetText(GlobalFunction::WhyNoAnswer()));
    });
}

std::string TimeManager::WhyNoTime() const {
    const bool isWorthTrying = IsSyncedTimeWithServer || GlobalFunction::IsConnected();
    return isWorthTrying ? "" : LocalizeUtils::GetText(GlobalFunction::HowToConnect());
}

DateTime TimeManager::Now() const {
    // Without a server's answer and without a named run there is no anchor, so the device's clock
    // has to do.
    if (!IsSyncedTimeWithServer && !isCounted) return NowLocal();
    return timeServer + milliseconds(static_cast<int64_t>((DeviceClock::Elapsed() - elapsedAtSync) * 1000));
}

DateTime TimeManager::SeasonNow() const { return Now() - NetworkDate::unconfirmedTime; }

DateTime TimeManager::NowLocal() const {
    return DeviceClock::Now() + milliseconds(deltaMillisecondsWithServer);
}

DateTime TimeManager::StartOfToday() const { return floor<days>(SeasonNow()); }
// ToSeconds cuts the 999 ms off, so StartTimeOfDaySeconds is midnight itself; EndTimeOfDaySeconds
// lies 86399 seconds after it.
DateTime TimeManager::StartTimeOfDay() const { return StartOfToday() + 999ms; }
DateTime TimeManager::EndTimeOfDay() const { return StartOfToday() + days(1) - 1ms; }

DateTime TimeManager::EndTimeOfDayLocal() const {
    // The offset is added so that the day is cut at local midnight, and taken off again to return
    // to UTC. At 23:00 UTC in a zone two hours ahead it is already 01:00, so the day ends at
    // 21:59:59.999 UTC tomorrow.
    seconds zone = DeviceClock::UtcOffset();
    return floor<days>(DeviceClock::Now() + zone) + days(1) - 1ms - zone;
}

// Draws a moment of the real day nearer by as much as the game's day is shorter. In single precision, as all
// the moments that are saved with records were.
static int64_t InGameDays(int64_t moment, int64_t now) {
    float length = static_cast<float>(BuildSettings::Instance().secondsPerDay);
    // Subtracts before going to float, which holds whole numbers exactly only up to 16777216, far
    // less than a present-day timestamp. With 8640 seconds per day, a moment 43200 seconds ahead
    // comes out 4320 seconds ahead.
    return now + static_cast<int64_t>(static_cast<float>(moment - now) / 86400.0f * length);
}

bool TimeManager::HasCome(int64_t date, int64_t period) const {
    const int64_t now = SeasonNowInSeconds();
    // With now at 1000000 and a period of 86400, 1050000 has not come, while 1000000 has, and so
    // has 1100000, as it lies beyond 1086400. A date of exactly now plus the period is still to
    // come.
    return IsSyncedTimeWithServer && (date <= now || date > now + period);
}

int64_t TimeManager::GetStartTimeOfDaySeconds() const {
    return InGameDays(StartTimeOfDaySeconds(), SeasonNowInSeconds());
}
int64_t TimeManager::EndOfGameDaySeconds(int64_t furtherDays) const {
    // Only the rest of today is scaled. Further days are added in the game's own length and must
    // not be shortened again.
    return InGameDays(EndTimeOfDaySeconds(), SeasonNowInSeconds()) +
           BuildSettings::Instance().secondsPerDay * furtherDays;
}

static int64_t EndOfWeek(int64_t now, seconds zone, weekday firstDay) {
    sys_days today = floor<days>(sys_seconds(seconds(now)) + zone);
    // Weekdays subtract in a circle and give 0 to 6. With Monday as the first day, a Wednesday
    // gives 2 and the end is five days off; a Monday gives 0, so its week ends seven days later
    // and not at once.
    int64_t end = (today + days(7) - (weekday(today) - firstDay) - zone).time_since_epoch() / 1s;
    return now + static_cast<int64_t>(static_cast<double>(end - now) / 86400 *
                                      static_cast<double>(BuildSettings::Instance().secondsPerDay));
}

int64_t TimeManager::GetEndTimeOfWeekSeconds() const { return EndOfWeek(SeasonNowInSeconds(), 0s, Monday); }
int64_t TimeManager::GetEndTimeOfWeekSecondsLocal() const {
    // NowLocal is still in UTC; the zone is added inside EndOfWeek and must not be added here as
    // well.
    return EndOfWeek(NowInSecondsLocal(), DeviceClock::UtcOffset(), Sunday);
}

DateTime TimeManager::ToDateTimeFromLongString(std::string_view text) const {
    int64_t number = 0;
    if (text.size() == 14 && ParseNumber(text, number) && number > 0) {
        // Cuts the last two digits off at each call, so the parts must be taken from the second
        // upwards. 20240229235959 gives 59, 59, 23, 29 and 2, and leaves 2024 as the year.
        auto part = [&number] { return static_cast<unsigned>(std::exchange(number, number / 100) % 100); };
        unsigned second = part(), minute = part(), hour = part(), day = part(), month = part();
        year_month_day date{year(static_cast<int>(number)), std::chrono::month(month), std::chrono::day(day)};
        // Fourteen digits alone make no date: 29 February 2023, hour 24 and second 60 all fail
        // here and end in the error below.
        if (date.ok() && hour < 24 && minute < 60 && second < 60)
            return sys_days(date) + hours(hour) + minutes(minute) + seconds(second);
    }
    Log::Error("[Time] \"" + std::string(text) + "\" is no date like 20240229235959");
    return Now();
}

int64_t TimeManager::DigitsOfDate(DateTime time) {
    year_month_day date(floor<days>(time));
    return static_cast<int>(date.year()) * 10000 + static_cast<unsigned>(date.month()) * 100 +
           static_cast<unsigned>(date.day());
}

int64_t TimeManager::DigitsOfTime(DateTime time) {
    hh_mm_ss clock(floor<seconds>(time - floor<days>(time)));
    // The date moves six digits up to make room for the clock, which needs 64 bits: 20240229
    // becomes 20240229000000.
    return DigitsOfDate(time) * 1000000 + clock.hours().count() * 10000 + clock.minutes().count() * 100 +
           clock.seconds().count();
}

std::string TimeManager::FormatSecondsToYYYYMMDD(int64_t time) {
    int64_t date = DigitsOfDate(ToDateTimeFromSeconds(time));
    return *TryFormat("{0:0000}-{1:00}-{2:00}", {date / 10000, date / 100 % 100, date % 100});
}

std::string TimeManager::FormatSecondsToHHMMSS(int64_t duration) {
    if (duration < 1) return "00:00:00";
    return *TryFormat("{0:00}:{1:00}:{2:00}", {duration / 3600, duration / 60 % 60, duration % 60});
}

TimeManager::AutoText TimeManager::FormatByAutoDetect(int64_t duration) {
    // 10800 seconds are still soon, 10801 are not. A negative duration reads 00:00:00 and counts
    // as soon.
    if (duration < 86400) return {FormatSecondsToHHMMSS(duration), duration <= 3 * 3600};
    // Small plates have no room for a blank behind a letter that is as wide as two.
    const LanguageType language = LocalizeUtils::Language();
    const bool isWide =
        language == LanguageType::ja || language == LanguageType::zh || language == LanguageType::ko;
    return {std::to_string(duration / 86400) + LocalizeUtils::GetText(LocalizeKey::FORMAT_DAY) +
                (isWide ? "" : " ") +
                *TryFormat("{0:00}:{1:00}:{2:00}", {duration / 3600 % 24, duration / 60 % 60, duration % 60}),
            false};
}

std::string TimeManager::TimeTaken(int64_t duration) {
    const int64_t seconds = std::max<int64_t>(duration, 0), minutes = seconds / 60;
    // The hour appears only from 3600 seconds on: 808 gives 13:28 and 3723 gives 1:02:03. Negative
    // durations read 0:00.
    return minutes < 60 ? *TryFormat("{0}:{1:00}", {minutes, seconds % 60})
                        : *TryFormat("{0}:{1:00}:{2:00}", {minutes / 60, minutes % 60, seconds % 60});
}

std::string TimeManager::FormatSecondsToDDHHMMSS(int64_t time, std::string_view formatDay,
                                                 std::string_view formatHour, std::string_view formatMinutes,
                                                 std::string_view formatSeconds) {
    auto part = [](int64_t number, std::string_view unit) {
        return std::to_string(number) + std::string(unit);
    };
    return LocalizeUtils::GetFormattedText(
        LocalizeKey::FIX_FORMAT_DD_HH_MM_SS,
        {part(time / 86400, formatDay), part(time / 3600 % 24, formatHour),
         part(time / 60 % 60, formatMinutes), part(time % 60, formatSeconds)});
}
