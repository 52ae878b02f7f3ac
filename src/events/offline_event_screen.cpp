/*
 * Drives a screen of event tabs that starts locked: OnWake switches the tabs off and the lock on,
 * and OnShow calls SetData, which hides the buttons again and then looks for a tab to select. A
 * tab counts as active by its tabGo, which the button's own SetData switches, and the searches
 * skip tabs that are off. While the screen is enabled it listens to the dispatcher: a reload hides
 * everything, a selection moves the tab bar. Tab positions are indexes into Items.
 */
#include "events/offline_event_screen.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "events/event_service.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/tab_bar.h"

REGISTER_COMPONENT(EventTabBarButtonUI);
REGISTER_COMPONENT(OfflineEventScene);
REGISTER_COMPONENT(BundleReplace);

void EventTabBarButtonUI::Describe(Type<EventTabBarButtonUI>& t) {
    t.Base<Component>();
    t.Field("badgeGo", &EventTabBarButtonUI::badgeGo);
    t.Field("tabGo", &EventTabBarButtonUI::tabGo);
    t.Field("timeRemainUI", &EventTabBarButtonUI::timeRemainUI);
    t.Field("eventType", &EventTabBarButtonUI::eventType);
}

void EventTabBarButtonUI::SetData(bool canReceive, bool isActive, int64_t timeRemain, bool isShowTime,
                                  const std::string& detailsFormat, const std::string& detailsDefault) {
    SetActive(isActive);
    UpdateBadge(canReceive);
    timeRemainUI->SetActiveText(isShowTime);
    // An earlier countdown has to stop first, or it could write over the text set below.
    timeRemainUI->StopUpdateTimeRemain();
    // Zero still counts as a time and goes to the countdown. A negative one such as -1 shows the
    // default text, or the unlimited one if that is empty.
    if (timeRemain >= 0)
        return timeRemainUI->SetTimeRemain(timeRemain, detailsFormat, "", TimeRemainFormatType::HHMMSS);
    timeRemainUI->SetText(detailsDefault.empty() ? LocalizeUtils::GetText(LocalizeKey::TIME_UNLIMITED)
                                                 : detailsDefault);
}

void OfflineEventScene::Describe(Type<OfflineEventScene>& t) {
    t.Base<SSController>();
    t.Field("Items", &OfflineEventScene::Items);
    t.Field("tabBar", &OfflineEventScene::tabBar);
    t.Field("lockGo", &OfflineEventScene::lockGo);
    t.Field("verticalLayoutGroup", &OfflineEventScene::verticalLayoutGroup);
}

void OfflineEventScene::OnWake() {
    EventManager::PlayerRestored += {this, &OfflineEventScene::HandleOnRestoreData};
    for (const auto& item : Items) item->SetActive(false);
    lockGo->SetActive(true);
    EventService::Instance().SetNotifyOpenEventScene(false);
}

void OfflineEventScene::OnEnable() {
    EventDispatcher& events = EventDispatcher::Instance();
    events.RegisterListener(EventID::OnReloadNotifyEvent, {this, &OfflineEventScene::HandleReloadNotifyTab});
    events.RegisterListener(EventID::SelectTabEvent, {this, &OfflineEventScene::HandleSelectTabEvent});
}

void OfflineEventScene::OnDisable() {
    // The same pairs as in OnEnable have to be removed, so that a disabled screen hears neither
    // event.
    EventDispatcher& events = EventDispatcher::Instance();
    events.RemoveListener(EventID::OnReloadNotifyEvent, {this, &OfflineEventScene::HandleReloadNotifyTab});
    events.RemoveListener(EventID::SelectTabEvent, {this, &OfflineEventScene::HandleSelectTabEvent});
}

void OfflineEventScene::OnShow() {
    isOpen = true;
    SetData();
}

void OfflineEventScene::SetData() {
    verticalLayoutGroup->SetActive(false);
    HideAllEvent();
    // tabIndex starts at -1, which counts as inactive, so the first showing goes on to the search.
    // When no tab is active it stays -1 and nothing is selected.
    if (CheckTabIndexActive(tabIndex))
        tabBar->SetSelected(tabBar->activeIndex);
    else if (tabIndex = FirstActiveTab(); tabIndex >= 0)
        tabBar->SetSelected(tabIndex);
    verticalLayoutGroup->SetActive(true);
}

void OfflineEventScene::HideAllEvent() {
    Log::Info("[Event] Hide all event");
    for (const auto& item : Items) item->Object().SetActive(false);
    lockGo->SetActive(true);
}

void OfflineEventScene::HandleSelectTabEvent(Referable*, const Data& param) {
    // A type without an active tab gives -1, and the selection stays as it was.
    if (const int index = TabIndexOf(param.Get<EventType>()); index >= 0) tabBar->SetSelected(index);
}

int OfflineEventScene::TabIndexOf(EventType type) const {
    for (size_t i = 0; i < Items.size(); ++i)
        if (Items[i]->IsActive() && Items[i]->eventType == type) return static_cast<int>(i);
    return -1;
}

int OfflineEventScene::FirstActiveTab() const {
    for (int index = 0; index < std::ssize(Items); ++index)
        if (CheckTabIndexActive(index)) return index;
    return -1;
}

bool OfflineEventScene::CheckTabIndexActive(int index) const {
    // A negative index becomes a huge unsigned one, so the one size check turns away -1 as well.
    const auto place = static_cast<size_t>(index);
    return place < Items.size() && Items[place]->IsActive();
}

void BundleReplace::Describe(Type<BundleReplace>& t) {
    t.Base<Component>();
    t.Field("bundleReplaceName", &BundleReplace::bundleReplaceName);
}
