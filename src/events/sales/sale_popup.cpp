/*
 * Shows or hides the clock of a sale's popup: the event overload asks EventButtonState for the
 * time and hands it on, and without a time the clock is switched off.
 */
#include "events/sales/sale_popup.h"

#include "events/event_screen.h"
#include "framework/time/time_remain_ui.h"

void SalePopup::Describe(Type<SalePopup>& t) {
    t.Base<SSController>();
    t.Field("timeLeft", &SalePopup::timeLeft);
}

void SalePopup::ShowTime(std::optional<int64_t> secondsLeft) {
    timeLeft->Object().SetActive(secondsLeft.has_value());
    if (secondsLeft) ShowEventTime(*timeLeft, *secondsLeft);
}

void SalePopup::ShowTime(EventType type) {
    const WorldMapOffer::State state = EventButtonState(type, false);
    ShowTime(state.hasTime ? std::optional(state.secondsLeft) : std::nullopt);
}
