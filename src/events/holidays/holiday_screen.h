// What the screens of a season share: each is told by its scene which season it is, explains it behind a
// button, and shows how much of the season's currency the player has.
#pragma once
#include "events/holidays/holiday_info.h"
#include "framework/scene/scene_controller.h"
#include "framework/widgets/buttons.h"

class TimeRemainUI;

class HolidayScreen : public SSController {
  public:
    EventType season = EventType::NONE;
    static void Describe(Type<HolidayScreen>& t);

  protected:
    const HolidayInfo& Holiday() const { return HolidayInfo::Of(season); }
    // Until the day's energy and bundles come back. On its last day nothing does, so it counts to the end.
    void CountDownTheDay(TimeRemainUI& clock) const;
    void CountDownToTheEnd(TimeRemainUI& clock) const;
    bool IsLastDay() const;

  private:
    void OnClickInfo();
    void OnNewDay();
};

// It follows the amount by itself, and a touch leads to the bundles.
class HolidayCurrencyUI final : public Component {
  public:
    EventType season = EventType::NONE;
    Ref<Label> currencyText;
    Ref<SceneObject> buyButton;  // while it is hidden a touch does nothing
    Action changed;
    static void Describe(Type<HolidayCurrencyUI>& t);

    void OnEnable() override;
    void OnDisable() override;
    void LoadData();

  private:
    void OnClickBuy();
};

// ---- nobody uses these names at present ----
using UIChristmasCurrencyData = HolidayCurrencyUI;
using UINewYearCurrencyData = HolidayCurrencyUI;
using UIHalloweenCurrencyData = HolidayCurrencyUI;
