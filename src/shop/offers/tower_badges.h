// The dots on the shop's tabs of towers: one that he has earned waits there.
#pragma once
#include "framework/events/notification_center.h"
#include "player/base_user.h"

inline void PostTowerBadges() {
    const ShopData& shop = BaseUser::Instance().ShopData;
    const bool hasDragon = shop.CheckCanUnlockNewTowerDragon();
    NotificationCenter& center = NotificationCenter::DefaultCenter();
    center.PostNotificationBadge(BadgeType::UnlockNewTowerPurple,
                                 hasDragon || shop.CheckCanUnlockNewTowerPurple());
    center.PostNotificationBadge(BadgeType::UnlockNewTowerDragon, hasDragon);
}
