/*
 * Gives the screens of a season their clocks, their explanation and their renewal at a new day,
 * and keeps the currency display up to date. The clocks compare the time left in the season's
 * record with what is left of today, and switch to the season's end on its last day. A new day is
 * first applied to the records, and then the open screen is drawn again through its own OnSet and
 * OnShow. The currency display listens for its season's notice while it is enabled.
 */
#include "events/holidays/holiday_screen.h"

#include "data/names/loc_keys.h"
#include "data/names/push_keys.h"
#include "data/text/localize_utils.h"
#include "events/event_screen.h"
#include "events/event_service.h"
#include "framework/events/notification_center.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/text/string_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "player/events/holiday_records.h"

REGISTER_COMPONENT(HolidayCurrencyUI);

void HolidayScreen::Describe(Type<HolidayScreen>& t) {
    t.Base<SSController>();
    t.Field("season", &HolidayScreen::season);
    t.Action("OnClickInfo", &HolidayScreen::OnClickInfo);
    t.Action("OnNewDay", &HolidayScreen::OnNewDay);
}

// True when the season ends no later than today, with one second to spare: with 3600 seconds left
// today, 3601 still counts and 3602 does not. A season that is over has no last day.
bool HolidayScreen::IsLastDay() const {
    const int64_t left = Holiday().Record().TimeRemain();
    return left > 0 && left <= TimeManager::Instance().SecondsLeftToday() + 1;
}

void HolidayScreen::CountDownToTheEnd(TimeRemainUI& clock) const {
    ShowEventTime(clock, std::max<int64_t>(Holiday().Record().TimeRemain(), 0));
}

void HolidayScreen::CountDownTheDay(TimeRemainUI& clock) const {
    if (IsLastDay()) return CountDownToTheEnd(clock);
    clock.ComesIn(LocalizeKey::REFRESH_IN, TimeManager::Instance().SecondsLeftToday());
}

void HolidayScreen::OnClickInfo() {
    Popups::ShowPageOfText(LocalizeUtils::GetText(Holiday().titleKey),
                           LocalizeUtils::GetText(Holiday().descriptionKey));
}

// BeginDay comes first, or the screen would draw yesterday's energy and quests. OnSet gets empty
// data here, so screens must manage without any.
void HolidayScreen::OnNewDay() {
    if (!EventService::Instance().IsEventOpen(season, false)) return;
    HolidayInfo::BeginDay();
    OnSet({});
    OnShow();
}

void HolidayCurrencyUI::Describe(Type<HolidayCurrencyUI>& t) {
    using namespace PushKeyConstants;
    t.Base<Component>();
    t.Field("season", &HolidayCurrencyUI::season);
    t.Field("currencyText", &HolidayCurrencyUI::currencyText);
    t.Field("buyButton", &HolidayCurrencyUI::buyButton);
    t.Action("OnClickBuy", &HolidayCurrencyUI::OnClickBuy);
    // All three notices lead to LoadData, but OnEnable subscribes to the one named in the season's
    // rules.
    t.Action(UPDATE_RESOURCE_HALLOWEEN, &HolidayCurrencyUI::LoadData);
    t.Action(UPDATE_RESOURCE_CHRISTMAS, &HolidayCurrencyUI::LoadData);
    t.Action(UPDATE_RESOURCE_NEWYEAR, &HolidayCurrencyUI::LoadData);
}

// Used for both subscribing and unsubscribing, so the season must stay the same while the
// component is enabled.
static std::string_view NoticeOfCurrency(EventType season) {
    return HolidayInfo::Of(season).Record().Rules().notification;
}

// Loads at once as well, because changes made while it was disabled went unheard.
void HolidayCurrencyUI::OnEnable() {
    NotificationCenter::DefaultCenter().AddObserver(this, NoticeOfCurrency(season));
    LoadData();
}

void HolidayCurrencyUI::OnDisable() {
    NotificationCenter::DefaultCenter().RemoveObserver(this, NoticeOfCurrency(season));
}

void HolidayCurrencyUI::LoadData() {
    currencyText->SetText(StringUtils::PurseToString(HolidayInfo::Of(season).Record().Currency()));
    changed();
}

void HolidayCurrencyUI::OnClickBuy() {
    if (buyButton->IsSelfActive()) SSSceneManager::Instance().PopUp(HolidayInfo::Of(season).bundleScene);
}
