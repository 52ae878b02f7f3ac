/*
 * Counts a remaining time down once a second and writes it into a label. EndsIn and ComesIn build
 * a sentence and pass it to SetTimeRemain; that and SetTimeRemainInDay store their texts and hand
 * a tick method to Begin, which registers it with the TimerService. A tick lowers the count in
 * CountDown, writes the text and lets FinishWhenOver end it. Begin usually ticks at once, so
 * whatever a tick reads must be stored before it is called.
 */
#include "framework/time/time_remain_ui.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(TimeRemainUI);

void TimeRemainUI::Describe(Type<TimeRemainUI>& t) {
    t.Base<Component>();
    t.Field("TimeLb", &TimeRemainUI::TimeLb);
    t.Field("isOfBattle", &TimeRemainUI::isOfBattle);
    t.Field("hasWords", &TimeRemainUI::hasWords);
}

void TimeRemainUI::Begin(int64_t timeRemain, void (TimeRemainUI::*tick)()) {
    _isStopped = false;
    // One more than asked, because the first tick takes one off before it writes: 10 becomes 11
    // and shows 10.
    _timeRemain = timeRemain + 1;
    _timeEnd = TimeManager::Instance().NowInSeconds() + timeRemain;
    const bool isOver = timeRemain < 0;  // whoever hears of it may begin anew
    // Registered before the first tick, since that tick may already cancel, as with zero seconds
    // and a text for the end. Requests are applied in order, so a cancel ahead of this would have
    // no effect. A time below zero is left to the timer, which keeps the end action out of the
    // caller's own call.
    TimerService::Instance().InvokeRepeating(this, tick, isOver ? 0 : 1, 1);
    if (!isOver) (this->*tick)();  // nobody sees an empty plate, also while the game stands still
}

void TimeRemainUI::CountDown() {
    --_timeRemain;
    if (isOfBattle) return;
    // A second more or less is only a matter of rounding.
    const int64_t left = _timeEnd - TimeManager::Instance().NowInSeconds();
    // Only ever shortens the count. At 99 counted, 98 left by the clock is ignored, but 69 left
    // after a long pause is taken over. A clock that was set back does not lengthen the wait.
    if (left + 1 < _timeRemain) _timeRemain = left;
}

static constexpr std::string_view kEnds = "<sprite=UI/cooldown> ", kComes = "<sprite=UI/dawn> ";

static std::string Phrase(std::string_view sign, std::string_view key, bool hasWords) {
    // Without words the bare placeholder remains, so the later filling yields just the time.
    return std::string(sign) + (hasWords ? LocalizeUtils::GetText(key) : "{0}");
}

std::string TimeRemainUI::Ending(int64_t seconds) {
    return std::string(kEnds) +
           LocalizeUtils::GetFormattedText(LocalizeKey::end_in, {TimeManager::TimeLeft(seconds)});
}

std::string TimeRemainUI::Coming(std::string_view key, int64_t seconds) {
    return std::string(kComes) + LocalizeUtils::GetFormattedText(key, {TimeManager::TimeLeft(seconds)});
}

void TimeRemainUI::EndsIn(int64_t seconds, Action whenOver) {
    SetTimeRemain(seconds, Phrase(kEnds, LocalizeKey::end_in, hasWords), "", TimeRemainFormatType::AutoDetect,
                  "", std::move(whenOver));
}

void TimeRemainUI::ComesIn(std::string_view key, int64_t seconds, Action whenOver) {
    // HHMMSS keeps the time from turning red. The text for the end is empty, so the countdown is
    // not cut off at zero and `whenOver` is reached.
    SetTimeRemain(seconds, Phrase(kComes, key, hasWords), "", TimeRemainFormatType::HHMMSS, "",
                  std::move(whenOver));
}

void TimeRemainUI::SetTimeRemain(int64_t timeRemain, TimeRemainFormatType type, Action cbEndTime) {
    // Leaves the sentence, the end text and the colour of an earlier call in place; the longer
    // form sets them before it comes here.
    _formatType = type;
    _callbackWhenEndTime = std::move(cbEndTime);
    Begin(timeRemain, &TimeRemainUI::UpdateTime);
}

void TimeRemainUI::SetTimeRemain(int64_t timeRemain, std::string detailsFormat,
                                 std::string detailsWhenEndTime, TimeRemainFormatType type,
                                 std::string colorFormat, Action cbEndTime) {
    _detailsFormat = std::move(detailsFormat);
    _detailsWhenEndTime = std::move(detailsWhenEndTime);
    _colorFormat = std::move(colorFormat);
    SetTimeRemain(timeRemain, type, std::move(cbEndTime));
}

void TimeRemainUI::SetTimeRemainInDay(int64_t timeRemain, std::string detailsFormat, Action cbEndTime) {
    _detailsFormat = std::move(detailsFormat);
    _callbackWhenEndTime = std::move(cbEndTime);
    Begin(timeRemain, &TimeRemainUI::UpdateTimeInDay);
}

void TimeRemainUI::StopUpdateTimeRemain() {
    TimerService::Instance().CancelInvoke(this);
    _isStopped = true;
}

void TimeRemainUI::SetText(std::string text) {
    if (TimeLb) TimeLb->SetText(std::move(text));
}
void TimeRemainUI::SetActiveText(bool isActive) {
    if (TimeLb) TimeLb->Object().SetActive(isActive);
}

// Light letters stand on a dark board, on which the red of a bright one cannot be read.
static std::string RedBeside(const Label* letters) {
    // Green above 0.6 stands for light letters: white, with 1.0, gets the pale red. Without a
    // label the dark one is chosen.
    return letters && letters->color.g > 0.6f ? "#FF8E7E" : "#E91B24";
}

void TimeRemainUI::UpdateTime() {
    if (_isStopped) return;
    CountDown();
    const int64_t shown = std::max<int64_t>(_timeRemain, 0);
    auto [time, isSoon] = TimeManager::FormatByAutoDetect(shown);
    if (isOfBattle) time = TimeManager::TimeTaken(shown);  // as its result tells it
    if (isSoon && _formatType == TimeRemainFormatType::AutoDetect)
        time = "<color='" + RedBeside(TimeLb.Get()) + "'>" + time + "</color>";
    if (!_detailsFormat.empty()) {
        const FormatValue values[] = {time, _colorFormat};
        // The colour is passed as a second value only when there is one; otherwise {0} is all that
        // the sentence can use.
        auto sentence = Wording::Fill(_detailsFormat, std::span(values, _colorFormat.empty() ? 1 : 2));
        if (sentence) time = *sentence;  // a broken sentence still shows the time
    }
    const bool isReplaced =
        _formatType == TimeRemainFormatType::HHMMSS && _timeRemain <= 0 && !_detailsWhenEndTime.empty();
    SetText(isReplaced ? _detailsWhenEndTime : time);
    // Stopping at zero keeps the next tick from coming, the one on which FinishWhenOver would call
    // the action. Without a label the timer runs on to it.
    if (isReplaced && TimeLb) TimerService::Instance().CancelInvoke(this, &TimeRemainUI::UpdateTime);
    FinishWhenOver(&TimeRemainUI::UpdateTime);
}

void TimeRemainUI::UpdateTimeInDay() {
    if (_isStopped) return;
    CountDown();
    if (!TimeLb) return;
    SetText(_detailsFormat + TimeManager::TimeLeft(std::max<int64_t>(_timeRemain, 0)));
    FinishWhenOver(&TimeRemainUI::UpdateTimeInDay);
}

void TimeRemainUI::FinishWhenOver(void (TimeRemainUI::*tick)()) {
    // Zero still stands for its full second. Ten seconds show 10 down to 0 in eleven ticks, and
    // the twelfth reaches -1 and ends it.
    if (_timeRemain >= 0) return;
    TimerService::Instance().CancelInvoke(this, tick);  // first: the action may start it anew
    _callbackWhenEndTime();
}
