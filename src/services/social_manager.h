// What ties the game to other people: who counts, the platform's sign-in and achievements, the game's pages
// on a social network, and the country in which the server sees the player.
#pragma once
#include "engine/scene/singleton.h"
#include "services/achievements.h"
#include "services/facebook_service.h"
#include "services/game_analytics.h"
#include "services/logins.h"

class SocialManager final : public Singleton<SocialManager> {
  public:
    // Nobody is signed in unasked, so the answer is always no.
    void AnswerNotSignedIn(const Callback<bool>& callback);

    const std::string& countryCode() const;
    void SetCountryCode(const std::string& code);
    static bool CheckCanSetCountryCode(std::string_view code) { return code.size() == 2; }

    GameAnalytics Analytics;
    FacebookService Facebooks;
    DeviceLogin& Logins() { return logins; }
    AchievementKeeper& Achievements() { return achievements; }

  private:
    GooglePlayLogin logins;
    GamesServiceAchievements achievements;
};
