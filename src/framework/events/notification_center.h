// Notices by name. The name is also the action that answers it: every component on an observer's object that
// lists an action of that name is called.
//
//     t.Action("UpdateResource", &ResourceBar::UpdateResource);
//     NotificationCenter::DefaultCenter().AddObserver(this, PushKeyConstants::UPDATE_RESOURCE);
#pragma once
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

#include "engine/core/data.h"
#include "engine/scene/object.h"
#include "framework/events/badge_type.h"

struct Notification {
    Ref<Referable> sender;  // may be none
    std::string name;
    std::map<std::string, Data, std::less<>> data;
};

class NotificationCenter final : public Referable {
  public:
    NotificationCenter();
    static NotificationCenter& DefaultCenter();

    // Does nothing when it observes that name already.
    void AddObserver(Component* observer, std::string_view name);
    void RemoveObserver(Component* observer, std::string_view name);
    void PostNotification(const Notification& notification);
    void PostNotification(Referable* sender, std::string_view name,
                          std::map<std::string, Data, std::less<>> data = {}) {
        PostNotification(Notification{sender, std::string(name), std::move(data)});
    }
    // Tells the badges of that kind ("UpdateBadgeQuest"), then those that stand for several
    // ("UpdateBadgeExtra").
    void PostNotificationBadge(BadgeType type, int count);

    // For calls from other threads: done at the start of the next frame.
    void ExecuteInMainThread(std::function<void()> action);

  private:
    void RunWaiting();

    std::map<std::string, std::vector<Ref<Component>>, std::less<>> notifications;
    std::vector<std::function<void()>> waitingActions;
    std::mutex waiting;

  public:
    // ---- nobody calls these at present ----
    void PostNotificationOnMT(Notification notification) {
        ExecuteInMainThread(
            [this, notification = std::move(notification)] { PostNotification(notification); });
    }
};
