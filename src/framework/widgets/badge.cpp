/*
 * Switches dots on and off by the counts that arrive as notifications. Each kind of badge has a
 * notification name of its own, which NoticeOf builds; a BadgeUI observes the one of its Type and
 * pulses while the count is above zero. A SharedBadgeUI observes the one of BadgeType::Extra,
 * whose data also names a type, and answers just for the types of its children.
 */
#include "framework/widgets/badge.h"

#include <deque>

#include "data/names/push_keys.h"
#include "engine/animation/tween.h"

REGISTER_COMPONENT(BadgeUI);
REGISTER_COMPONENT(SharedBadgeUI);

static std::string NoticeOf(BadgeType type) {
    return std::string(PushKeyConstants::UPDATE_BADGE) + ToText(type);
}

void BadgeUI::Describe(::Type<BadgeUI>& t) {
    t.Base<Component>();
    t.Field("Go", &BadgeUI::Go);
    t.Field("Type", &BadgeUI::Type);
    // A deque that grows at its end leaves its elements where they are, so a reference to an
    // earlier name stays valid; being static, the names also outlive this call.
    static std::deque<std::string> names;
    for (const EnumNames::Entry& entry : NamesOf(BadgeType{}).Entries()) {
        switch (auto type = static_cast<BadgeType>(entry.value)) {
            case BadgeType::None:
            case BadgeType::Facebook:  // shown only by the dot of the menu around it
            case BadgeType::Vip:
            case BadgeType::EventExchangeSnowflakes:
            case BadgeType::Extra:
            case BadgeType::Empty:
                break;
            default:
                // The class is described once for objects of every Type, so one handler is bound
                // to many names and OnCounted compares the name again.
                t.Action(names.emplace_back(NoticeOf(type)), &BadgeUI::OnCounted);
        }
    }
}

void BadgeUI::OnWake() { NotificationCenter::DefaultCenter().AddObserver(this, NoticeOf(Type)); }
// The name is built anew from Type, which therefore has to be the same as in OnWake.
void BadgeUI::OnDestroy() { NotificationCenter::DefaultCenter().RemoveObserver(this, NoticeOf(Type)); }

void BadgeUI::OnCounted(const Notification& notification) {
    // A second dot on the same object may be of another kind.
    if (notification.name == NoticeOf(Type)) UpdateBadge(notification.data.at("count").Get<int>() > 0);
}

void BadgeUI::UpdateBadge(bool isShow) {
    if (!Go) return;
    Go->SetActive(isShow);
    if (isShow)
        PlayAnim();
    else
        Tween::Pause(*Go);
}

void BadgeUI::PlayAnim() {
    if (!Go || !Go->IsSelfActive()) return;
    Tween::Restart(*Go);
    // A tween that Restart has set going again is kept; an endless one is made only if none runs,
    // so that repeated counts do not pile them up.
    if (!Tween::IsRunning(*Go)) Tween::Scale(*Go, s_scale, 1).Repeat(-1).Yoyo().RealTime();
}

void SharedBadgeUI::Describe(Type<SharedBadgeUI>& t) {
    t.Base<Component>();
    t.Field("go", &SharedBadgeUI::go);
    t.Field("listBadgeOfChildren", &SharedBadgeUI::listBadgeOfChildren);
    t.Action("UpdateBadgeExtra", &SharedBadgeUI::UpdateBadgeExtra);
}

void SharedBadgeUI::OnStart() {
    if (go) go->SetActive(false);
    // The types are copied once: a child that joins the list or changes its Type later is not
    // heeded.
    for (const Ref<BadgeUI>& child : listBadgeOfChildren)
        if (child) listBadgeType.push_back(child->Type);
    NotificationCenter::DefaultCenter().AddObserver(this, NoticeOf(BadgeType::Extra));
}

void SharedBadgeUI::UpdateBadgeExtra(const Notification& notification) {
    auto type = notification.data.at("type").Get<BadgeType>();
    if (std::find(listBadgeType.begin(), listBadgeType.end(), type) == listBadgeType.end()) return;
    if (go) go->SetActive(notification.data.at("count").Get<int>() > 0);
}
