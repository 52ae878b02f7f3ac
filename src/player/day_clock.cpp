// On a page that shows what a day allows: tells it when the next one has begun, also after a pause of the
// app, and when the server has told which one it is.
#include "framework/time/time_manager.h"
#include "player/base_user.h"

class DayClock final : public Component {
  public:
    Event<> newDay;

    static void Describe(Type<DayClock>& t) {
        t.Base<Component>();
        t.Field("newDay", &DayClock::newDay);
    }

    // Not with each showing: a popup above may have hidden the page at midnight.
    void OnWake() override { shownDay = Today(); }
    void Frame() override {
        const int64_t today = Today();
        if (std::exchange(shownDay, today) == today) return;
        BaseUser::Instance().Daily.RefreshAll();
        newDay();
    }

  private:
    // By its last second; 0 while nobody knows it.
    static int64_t Today() {
        const TimeManager& clock = TimeManager::Instance();
        return clock.IsSyncedTimeWithServer ? clock.EndTimeOfDaySeconds() : 0;
    }
    int64_t shownDay = 0;
};
REGISTER_COMPONENT(DayClock);
