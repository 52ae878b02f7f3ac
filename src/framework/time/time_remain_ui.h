// The remaining time of an offer, a quest or a battle, written once a second. A battle's clock stands still
// while the game is paused or in the background; all others have caught up a second after it.
#pragma once
#include "engine/canvas/canvas.h"

// The first turns red in the last hours.
ENUM(TimeRemainFormatType, AutoDetect, HHMMSS)

class TimeRemainUI final : public Component {
  public:
    Ref<Label> TimeLb;
    bool isOfBattle = false;
    bool hasWords = true;  // of what ends or comes; a tab and a small card only have the time
    static void Describe(Type<TimeRemainUI>& t);

    // What runs out has an hourglass, "Ends in {0}", and turns red in the last hours. What comes has the
    // rising sun and the words of `key`, such as "New in {0}". All plates (TimePlate.xml) tell it so.
    void EndsIn(int64_t seconds, Action whenOver = {});
    void ComesIn(std::string_view key, int64_t seconds, Action whenOver = {});
    // The same for who writes his time himself.
    static std::string Ending(int64_t seconds);
    static std::string Coming(std::string_view key, int64_t seconds);

    // Shows `timeRemain` seconds and calls `cbEndTime` a second after it has shown zero.
    void SetTimeRemain(int64_t timeRemain, TimeRemainFormatType type = TimeRemainFormatType::AutoDetect,
                       Action cbEndTime = {});
    // In a sentence with {0} for the time and, where a colour is given, {1} for it. With a text for the end,
    // that is what the countdown ends with; the action is then not called.
    void SetTimeRemain(int64_t timeRemain, std::string detailsFormat, std::string detailsWhenEndTime = {},
                       TimeRemainFormatType type = TimeRemainFormatType::AutoDetect,
                       std::string colorFormat = {}, Action cbEndTime = {});
    // The time behind a few words.
    void SetTimeRemainInDay(int64_t timeRemain, std::string detailsFormat, Action cbEndTime = {});
    void StopUpdateTimeRemain();

    void SetText(std::string text);
    void SetLabel(Label* label) { TimeLb = label; }
    void SetActiveText(bool isActive);

  private:
    void UpdateTime();
    void UpdateTimeInDay();
    void Begin(int64_t timeRemain, void (TimeRemainUI::*tick)());
    void CountDown();
    // Calls the end action and stops `tick` once the time is over.
    void FinishWhenOver(void (TimeRemainUI::*tick)());

    int64_t _timeRemain = 0;  // with the second that is still to come
    int64_t _timeEnd = 0;     // on the clock of the world
    bool _isStopped = false;  // a timer's last tick may still come in the step in which it is cancelled
    TimeRemainFormatType _formatType = TimeRemainFormatType::AutoDetect;
    std::string _detailsFormat;
    std::string _colorFormat;
    std::string _detailsWhenEndTime;
    Action _callbackWhenEndTime;
};
