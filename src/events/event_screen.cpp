/*
 * Runs the screen of the lasting events and the button on the world map that leads to it.
 * CalledPage picks the page where something can be claimed, which gives the button both its badge
 * and the page to open at. The screen waits for a connection and the remote settings, hides the
 * tabs of closed events, and then selects a tab that is open. tabIndex carries the choice through
 * these steps and keeps it for the next opening.
 */
#include "events/event_screen.h"

#include "cloud/game_remote_config.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "events/battle_pass.h"
#include "events/event_service.h"
#include "framework/device/connectivity.h"
#include "framework/events/notification_center.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_remain_ui.h"
#include "home/daily_badges.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "shop/store/late_purchases.h"

REGISTER_COMPONENT(EventScene);

// The page that calls him, or -1.
static int CalledPage() {
    const BaseUser& user = BaseUser::Instance();
    auto isOpen = [](EventType type) { return EventService::Instance().IsEventOpen(type, false); };
    // The order of the checks is the order of preference, and the numbers are the tab positions of
    // GetEventType. If both the membership and the battle pass have something to claim, the answer
    // is 0. Without a connection no page calls.
    if (!GlobalFunction::IsConnected()) return -1;
    if (user.ShopData.MembershipData.CheckCanClaim() && isOpen(EventType::Membership)) return 0;
    if (BattlePassService::CanReceive() && isOpen(EventType::BattlePass)) return 1;
    return DailyBadges::ShowsAfterFirstDay("EventsButton", user.LastingEvents.GetNumberCanReceive() > 0) ? 2
                                                                                                         : -1;
}
// Gives 1 or 0, so the badge tells that something waits and not how much.
static int CountEventRewards() { return CalledPage() >= 0; }

static void OnClickBtnEvent(WorldMapScene&) {
    if (!GlobalFunction::RequireConnection()) return;
    const int page = CalledPage();
    // Empty data makes OnSet keep the tab of the last time.
    SSSceneManager::Instance().AddScreen(SceneNameConstants::EventScene, page < 0 ? Data() : Data(page));
}

static const FeatureRow<WorldMapOffer> kEventsButton{{
    .order = 0,
    .button = "EventsButton",
    .icon = "UI/event",
    .text = "worldmap/events",
    .state = [] { return WorldMapOffer::State{.isShown = true, .badge = CountEventRewards()}; },
    .tap = OnClickBtnEvent,
}};
static const FeatureRow<WorldMapBadge> kEventsBadge{
    {.order = 9, .type = BadgeType::Event, .count = CountEventRewards}};

WorldMapOffer::State EventButtonState(EventType type, bool hasBadge) {
    const ScheduledEvent* entry = EventService::Instance().GetEventData(type);
    if (!entry || !entry->IsOpen()) return {};
    // An entry with a negative startTime is shown without a clock.
    return {.isShown = true,
            .hasTime = entry->startTime >= 0,
            .secondsLeft = entry->TimeRemain(),
            .badge = hasBadge};
}

void ShowEventTime(TimeRemainUI& clock, int64_t secondsLeft) {
    // The clock is also the owner of the callback, which refers to it and must not outlive it.
    clock.EndsIn(secondsLeft, {&clock, "event's end",
                               [&clock] { clock.SetText(LocalizeUtils::GetText("event/is_over")); }});
}

void EventScene::Describe(Type<EventScene>& t) {
    t.Base<SSController>();
    t.Field("tabBar", &EventScene::tabBar);
    t.Field("listContent", &EventScene::listContent);
    t.Field("noConnection", &EventScene::noConnection);
    t.Action("OnTabBarChanged", &EventScene::OnTabBarChanged);
    t.Action("OnClickExit", &EventScene::OnClickExit);
}

// The positions must agree with the order of listContent and with the numbers in CalledPage. A
// page added without a case here logs an error and is treated as type NONE.
EventType EventScene::GetEventType(int index) {
    if (index == 0) return EventType::Membership;
    if (index == 1) return EventType::BattlePass;
    if (index == 2) return EventType::LimitedBundle;
    Log::Error("Index not implement: " + std::to_string(index));
    return EventType::NONE;
}

// A purchase that is confirmed late can change what is claimable while the screen is open.
void EventScene::OnWake() { LatePurchases::Follow(this, &EventScene::UpdateEventBadge); }

// The page is filled before the screen slides in.
void EventScene::OnSet(const Data& page) {
    // Without a given page the old value stays, which is -1 before the first opening.
    tabIndex = page.GetOr(tabIndex);
    noConnection->WaitForConnection({this, &EventScene::OnSchedule},
                                    [] { return GameRemoteConfig::Instance().HasSettings(); });
}

void EventScene::OnSchedule(bool) {
    // Must come before the selection, because it replaces a remembered tab that is no longer open.
    // If none is open tabIndex is -1, and the tab bar is given 0.
    ShowOpenEvents();
    tabBar->SetSelected(std::max(tabIndex, 0));
}

void EventScene::ShowOpenEvents() {
    std::vector<int> open;
    for (int index = 0; index < std::ssize(listContent); ++index) {
        // The true keeps all tabs when the connection is lost.
        if (EventService::Instance().IsEventOpen(GetEventType(index), true)) {
            tabBar->RemoveTabHide(index);
            open.push_back(index);
        } else {
            tabBar->AddTabHide(index);
            // Only pages of closed events are switched off here. An open one is filled when its
            // tab is chosen.
            listContent[static_cast<size_t>(index)]->Object().SetActive(false);
        }
    }
    // With tab 2 remembered and only 0 and 1 open, the choice falls on 0.
    if (std::ranges::count(open, tabIndex) == 0) tabIndex = open.empty() ? -1 : open.front();
}

void EventScene::OnHide() { BaseUser::Instance().EventData.QueueSave(); }

void EventScene::OnTabBarChanged(int index) {
    tabIndex = index;
    // An index outside the list throws here and does not read past its end.
    listContent.at(static_cast<size_t>(index))->ShowPage(false);
}

void EventScene::UpdateEventBadge() {
    UpdateMembershipEventBadge();
    BattlePassService::UpdateBadge();
    UpdateBundleWeekEventBadge();
}

void EventScene::UpdateMembershipEventBadge() {
    // Posted also when nothing can be claimed, so that an earlier badge goes out.
    NotificationCenter::DefaultCenter().PostNotificationBadge(
        BadgeType::EventMembership, BaseUser::Instance().ShopData.MembershipData.CheckCanClaim());
}

void EventScene::UpdateBundleWeekEventBadge() {
    NotificationCenter::DefaultCenter().PostNotificationBadge(
        BadgeType::EventBundleWeek, BaseUser::Instance().LastingEvents.periodBundles.CheckCanClaimFree());
}
