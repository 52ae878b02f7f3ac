/*
 * Delivers named notifications by looking up, on the components of each observer's object, an
 * action with the same name as the notification. Badge counts take this way too, after a check
 * whether the server is needed for them. Apart from that, it collects work handed over from other
 * threads and runs it in the world's input turn.
 */
#include "framework/events/notification_center.h"

#include "data/names/push_keys.h"
#include "engine/core/log.h"
#include "engine/scene/world.h"
#include "framework/device/connectivity.h"
#include "framework/time/time_manager.h"

NotificationCenter::NotificationCenter() {
    World::Instance().On(Turn::Input) += {this, &NotificationCenter::RunWaiting};
}

NotificationCenter& NotificationCenter::DefaultCenter() {
    return World::Instance().Service<NotificationCenter>();
}

// Adding the same observer twice under a name keeps one entry, so it needs only one removal.
void NotificationCenter::AddObserver(Component* observer, std::string_view name) {
    if (name.empty()) return Log::Info("Null name specified for notification in AddObserver.");
    auto& observers = notifications[std::string(name)];
    if (std::find(observers.begin(), observers.end(), observer) == observers.end())
        observers.push_back(observer);
}

void NotificationCenter::RemoveObserver(Component* observer, std::string_view name) {
    auto it = notifications.find(name);
    if (it != notifications.end()) std::erase(it->second, observer);
}

static void Deliver(Component& component, const Notification& notification) {
    // Components without an action of this name are passed over silently, since an object's other
    // components need not know the notification.
    const ActionInfo* action = component.GetType().info().FindAction(notification.name);
    if (!action) return;
    try {
        // The method pointer is stored under one common type, so the recorded signature decides
        // how it may be called; any other signature is logged and not called.
        if (action->parameter == TypeName<void()>())
            (component.*action->method)();
        else if (action->parameter == TypeName<void(const Notification&)>())
            (component.*
             reinterpret_cast<void (Referable::*)(const Notification&)>(action->method))(notification);
        else
            Log::Error(PlaceOf(&component) + "." + notification.name +
                       " must take a Notification or nothing");
    } catch (const std::exception& e) {
        Log::RepeatedException(PlaceOf(&component) + "." + notification.name, e);
    }
}

void NotificationCenter::PostNotification(const Notification& notification) {
    if (notification.name.empty()) return Log::Info("Null name sent to PostNotification.");
    auto it = notifications.find(notification.name);
    if (it == notifications.end()) return;
    // Observers that died without unsubscribing leave here, before the loop below dereferences the
    // rest.
    std::erase_if(it->second, [](const Ref<Component>& observer) { return !observer; });
    // Answers may add and remove observers and components: the lists of this moment count.
    std::vector<Ref<Component>> reached;
    for (const Ref<Component>& observer : it->second)
        for (const auto& component : observer->Object().Components()) reached.push_back(component.get());
    // Checked again because an earlier answer may have destroyed a component that was still alive
    // when the list was made.
    for (const Ref<Component>& component : reached)
        if (component) Deliver(*component, notification);
}

// Behind these buttons nothing opens before the server has told its time, and behind most of them nothing
// while the game is offline. So they call nobody until then.
static bool WaitsForServer(BadgeType type) {
    using enum BadgeType;
    constexpr std::array kForTime{CrystalMine, ExchangeToG, AchievementToG, SmallPlan, BigPlan};
    constexpr std::array kForAnswers{DailyGift,  AdsRewardVideo,   LuckySpin,        Colosseum,
                                     TrialOfGod, TournamentReward, TournamentSeason, ReceiveKeyOpenRune,
                                     AutoSkill,  Community};
    // The two conditions are independent: with the time synced but the server away, CrystalMine
    // keeps its count while LuckySpin waits.
    return (!TimeManager::Instance().IsSyncedTimeWithServer && std::ranges::count(kForTime, type) > 0) ||
           (!NoConnectionPanel::IsServerThere() && std::ranges::count(kForAnswers, type) > 0);
}

void NotificationCenter::PostNotificationBadge(BadgeType type, int count) {
    // The notification is still posted with 0, so observers are told that there is nothing to
    // show.
    if (WaitsForServer(type)) count = 0;
    // Each badge is told under its own name and under Extra, with its real type in the data: Quest
    // with 3 goes out as both, each time with type Quest and count 3.
    for (BadgeType told : {type, BadgeType::Extra})
        PostNotification(nullptr, std::string(PushKeyConstants::UPDATE_BADGE) + ToText(told),
                         {{"count", count}, {"type", type}});
}

void NotificationCenter::ExecuteInMainThread(std::function<void()> action) {
    std::lock_guard lock(waiting);
    waitingActions.push_back(std::move(action));
}

void NotificationCenter::RunWaiting() {
    std::vector<std::function<void()>> actions;
    {
        // The lock covers only the swap. An action may therefore call ExecuteInMainThread itself
        // without a deadlock; what it adds lands in the emptied list and waits for the next run.
        std::lock_guard lock(waiting);
        actions.swap(waitingActions);
    }
    for (auto& action : actions) action();
}
