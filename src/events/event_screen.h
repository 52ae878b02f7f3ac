// The screen of the events that are always there, with a tab and a page for each: the membership, the battle
// pass, the bundles.
#pragma once
#include "data/event_type.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/scene_controller.h"
#include "framework/widgets/tab_bar.h"

// Shown while the event is open, with the time that it has left.
WorldMapOffer::State EventButtonState(EventType type, bool hasBadge);

class NoConnectionPanel;
class TimeRemainUI;

// The time that is left on a screen of its own, and then that it is over: the screen stays until it is
// closed.
void ShowEventTime(TimeRemainUI& clock, int64_t secondsLeft);

class EventContainer : public Component {
  public:
    // Fills the page, each time its tab is chosen.
    virtual void ShowPage(bool /*isReload*/) {}
};

using EventTab = TabButton;

class EventScene final : public SSController {
  public:
    Ref<TabBar> tabBar;
    std::vector<Ref<EventContainer>> listContent;  // by the tab
    Ref<NoConnectionPanel> noConnection;           // in their place until the schedule has come
    static void Describe(Type<EventScene>& t);

    // Given the page to open at, or nothing: that of the last time.
    void OnSet(const Data& page) override;
    void OnWake() override;
    void OnShow() override { UpdateEventBadge(); }
    void OnHide() override;
    void OnTabBarChanged(int index);
    static EventType GetEventType(int index);

    void UpdateEventBadge();
    static void UpdateMembershipEventBadge();
    static void UpdateBundleWeekEventBadge();

  private:
    void ShowOpenEvents();
    void OnSchedule(bool isThere);
    void OnClickExit() { Close(); }
    int tabIndex = -1;
};
