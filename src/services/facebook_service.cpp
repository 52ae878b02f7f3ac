/*
 * Opens the page or the group and reports success once SocialUtils calls back.
 */
#include "services/facebook_service.h"

#include "framework/device/social_links.h"

void FacebookService::OpenPageToLike(Handler handler) {
    SocialUtils::OpenFacebookFanpage({nullptr, "like", [=, this] { Succeed(FBType::LIKE, handler); }});
}

void FacebookService::OpenGroupToJoin(Handler handler) {
    SocialUtils::OpenFacebookGroup({nullptr, "join", [=, this] { Succeed(FBType::JOIN, handler); }});
}

// It takes the place of whoever still waits.
void FacebookService::Succeed(FBType type, Handler handler) {
    // Cleared before the handler runs, so a Login made from inside it is kept.
    callback = {};
    handler(type, FacebookResultCode::Success);
}
