#include "services/facebook_service.h"

#include "framework/device/social_links.h"

void FacebookService::OpenPageToLike(Handler handler) {
    Succeed(FBType::LIKE, std::move(handler));
    SocialUtils::OpenFacebookFanpage();
}

void FacebookService::OpenGroupToJoin(Handler handler) {
    Succeed(FBType::JOIN, std::move(handler));
    SocialUtils::OpenFacebookGroup();
}

// It takes the place of whoever still waits.
void FacebookService::Succeed(FBType type, Handler handler) {
    callback = {};
    handler(type, FacebookResultCode::Success);
}
