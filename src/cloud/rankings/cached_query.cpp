/*
 * Gives the kept answer again while it is young enough and otherwise asks through PlayerCloud;
 * `subject` tells what the kept or awaited answer belongs to.
 */
#include "cloud/rankings/cached_query.h"

#include "cloud/player_cloud.h"
#include "platform/device_clock.h"

void CachedQuery::Ask(const CloudDatabase::Query& query, CloudDatabase::Answer answer, float keptSeconds,
                      const std::string& season) {
    using State = CloudDatabase::State;
    const std::string asked = query.path + '\n' + season;
    // `asked` holds at least the line break, so after Forget the empty subject never matches.
    const bool isSame = std::exchange(subject, asked) == asked;
    if (isSame && !isReading && keptState != State::Failed &&
        DeviceClock::Elapsed() - pivotTime < keptSeconds) {
        // This copy keeps the value alive if the listener asks again and `kept` is replaced
        // meanwhile.
        const auto held = kept;
        return answer(keptState, *held);
    }
    if (!isForAll) Cancel();
    waiting.push_back(std::move(answer));
    if (isSame && isReading) return;
    isReading = true;
    auto hear = [this, number = ++lastRequest](State state, const Json& value) {
        // A newer question has been sent since, and its answer serves those who wait.
        if (number != lastRequest) return;
        isReading = false;
        keptState = state;
        kept = std::make_shared<const Json>(value);
        pivotTime = DeviceClock::Elapsed();
        for (const CloudDatabase::Answer& listener : std::exchange(waiting, {})) listener(state, value);
    };
    PlayerCloud::Instance().Read(query, {this, "read", hear});
}
