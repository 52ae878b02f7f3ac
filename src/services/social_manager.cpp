/*
 * Starts the social network service at boot through a start-step row, and keeps the player's
 * country code in UserInfo, where a new one is stored only if it has two bytes.
 */
#include "services/social_manager.h"

#include "framework/rows/start_steps.h"
#include "player/user_info.h"

static const FeatureRow<StartStep> kStartSocial{
    {.moment = StartMoment::Boot, .run = [] { SocialManager::Instance().Facebooks.InitFB(); }}};

void SocialManager::AnswerNotSignedIn(const Callback<bool>& callback) {
    Log::Info("[Login] Init social manager");
    callback(false);
}

const std::string& SocialManager::countryCode() const { return UserInfo::countryCode; }

void SocialManager::SetCountryCode(const std::string& code) {
    if (CheckCanSetCountryCode(code)) UserInfo::countryCode = code;
}
