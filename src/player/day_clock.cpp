// On a page that shows what a day allows: tells it when the next one has begun, also after a pause of the
// app.
#include "framework/time/game_clock.h"
#include "player/base_user.h"

class DayClock final : public Component {
  public:
    Event<> newDay;

    static void Describe(Type<DayClock>& t) {
        t.Base<Component>();
        t.Field("newDay", &DayClock::newDay);
    }

    // Not with each showing: a popup above may have hidden the page at midnight.
    void OnWake() override { shownDay = TimeManager::Instance().EndTimeOfDaySeconds(); }
    void Frame() override {
        const int64_t today = TimeManager::Instance().EndTimeOfDaySeconds();
        if (std::exchange(shownDay, today) == today) return;
        BaseUser::Instance().Daily.RefreshAll();
        newDay();
    }

  private:
    int64_t shownDay = 0;  // by its last second
};
REGISTER_COMPONENT(DayClock);
