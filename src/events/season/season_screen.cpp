/*
 * Gives the screens of a season their clocks, their info page and a fresh start on a new day, and
 * keeps the label of the season's currency up to date. Both classes know their season by its event
 * type and look up the rest through SeasonInfo. The label listens for the season's notification
 * while it is enabled.
 */
#include "events/season/season_screen.h"

#include "data/names/loc_keys.h"
#include "data/names/push_keys.h"
#include "data/text/localize_utils.h"
#include "events/event_screen.h"
#include "events/event_service.h"
#include "framework/events/notification_center.h"
#include "framework/popups/popup_utils.h"
#include "framework/scene/scene_manager.h"
#include "framework/text/string_utils.h"
#include "framework/time/countdown_label.h"
#include "framework/time/time_manager.h"
#include "player/events/season_records.h"

REGISTER_COMPONENT(SeasonCurrencyUI);

void SeasonScreen::Describe(Type<SeasonScreen>& t) {
    t.Base<SSController>();
    t.Field("season", &SeasonScreen::season);
    t.Action("OnClickInfo", &SeasonScreen::OnClickInfo);
    t.Action("OnNewDay", &SeasonScreen::OnNewDay);
}

bool SeasonScreen::IsLastDay() const {
    const int64_t left = Season().Record().TimeRemain();
    // The extra second counts an end right at the turn of the day as today's: with 3600 seconds
    // left today, 3601 is still the last day and 3602 is not. A season at 0 or less is over and
    // has no last day.
    return left > 0 && left <= TimeManager::Instance().SecondsLeftToday() + 1;
}

void SeasonScreen::CountDownToTheEnd(TimeRemainUI& clock) const {
    ShowEventTime(clock, std::max<int64_t>(Season().Record().TimeRemain(), 0));
}

void SeasonScreen::CountDownTheDay(TimeRemainUI& clock) const {
    // On the last day there is no refresh to wait for, so the end is counted down instead.
    if (IsLastDay()) return CountDownToTheEnd(clock);
    clock.ComesIn(LocalizeKey::REFRESH_IN, TimeManager::Instance().SecondsLeftToday());
}

void SeasonScreen::OnClickInfo() {
    PopupUtils::ShowPageOfText(LocalizeUtils::GetText(Season().titleKey),
                               LocalizeUtils::GetText(Season().descriptionKey));
}

void SeasonScreen::OnNewDay() {
    if (!EventService::Instance().IsEventOpen(season, false)) return;
    // The day begins before OnSet, so that the screen is filled from the new day's data. If the
    // event is no longer open, the screen stays as it was.
    SeasonInfo::BeginDay();
    OnSet({});
    OnShow();
}

void SeasonCurrencyUI::Describe(Type<SeasonCurrencyUI>& t) {
    using namespace PushKeyConstants;
    t.Base<Component>();
    t.Field("season", &SeasonCurrencyUI::season);
    t.Field("textCandy", &SeasonCurrencyUI::textCandy);
    t.Field("buttonBuyCandy", &SeasonCurrencyUI::buttonBuyCandy);
    t.Action("OnClickBuyCandy", &SeasonCurrencyUI::OnClickBuy);
    t.Action(UPDATE_RESOURCE_HALLOWEEN, &SeasonCurrencyUI::LoadData);
    t.Action(UPDATE_RESOURCE_CHRISTMAS, &SeasonCurrencyUI::LoadData);
    t.Action(UPDATE_RESOURCE_NEWYEAR, &SeasonCurrencyUI::LoadData);
}

static std::string_view NoticeOfCurrency(EventType season) {
    return SeasonInfo::Of(season).Record().Rules().notification;
}

void SeasonCurrencyUI::OnEnable() {
    // The name comes from the record's rules and has to be one that Describe ties to LoadData. The
    // direct call after it catches up on changes made while the label was disabled.
    NotificationCenter::DefaultCenter().AddObserver(this, NoticeOfCurrency(season));
    LoadData();
}

// Looks the name up again, so season must not change while the label is enabled.
void SeasonCurrencyUI::OnDisable() {
    NotificationCenter::DefaultCenter().RemoveObserver(this, NoticeOfCurrency(season));
}

void SeasonCurrencyUI::LoadData() {
    textCandy->SetText(StringUtils::PurseToString(SeasonInfo::Of(season).Record().Currency()));
    changed();
}

void SeasonCurrencyUI::OnClickBuy() {
    if (buttonBuyCandy->IsSelfActive()) SSSceneManager::Instance().PopUp(SeasonInfo::Of(season).bundleScene);
}
