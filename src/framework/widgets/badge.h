// The small pulsing dot on a button: there is something to collect or to do behind it. Whoever counts such
// things posts their number, and every dot of that kind follows.
//
//     NotificationCenter::DefaultCenter().PostNotificationBadge(BadgeType::Quest, 3);
#pragma once
#include "engine/scene/object.h"
#include "framework/events/notification_center.h"

class BadgeUI : public Component {
  public:
    static constexpr Vec2 s_scale{1.2f, 1.2f};  // what the dot pulses to

    Ref<SceneObject> Go;  // the dot
    BadgeType Type = BadgeType::None;

    static void Describe(::Type<BadgeUI>& t);
    void OnWake() override;
    void OnDestroy() override;
    void UpdateBadge(bool isShow);
    void PlayAnim();
    bool IsActive() const { return Go && Go->IsActive(); }

  private:
    void OnCounted(const Notification& notification);
};

// A dot that stands for several others, as on a folded menu. It follows whichever of them was counted last.
class SharedBadgeUI : public Component {
  public:
    Ref<SceneObject> go;
    std::vector<Ref<BadgeUI>> listBadgeOfChildren;

    static void Describe(Type<SharedBadgeUI>& t);
    void OnStart() override;
    void UpdateBadgeExtra(const Notification& notification);

  private:
    std::vector<BadgeType> listBadgeType;
};
