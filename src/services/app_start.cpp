/*
 * Sets the default language, decides whether a player is left out of the counting, and reports who
 * plays. ReportWhenSettled is a routine that waits across frames: first for analytics and the
 * player's data, then for one frame per property sent. Taking a picture also runs as a routine,
 * started on the World.
 */
#include "services/app_start.h"

#include <ctime>

#include "data/build_settings.h"
#include "data/names/analytics_names.h"
#include "engine/draw/draw.h"
#include "framework/device/device.h"
#include "player/base_user.h"
#include "services/game_analytics.h"

void AppStart::SetDefaultLanguageFromDevice() {
    int language = 0;
    // A language that is not among the names of LanguageType changes nothing.
    if (NamesOf(LanguageType{}).Find(Device::Instance().Language(), language))
        BuildSettings::Instance().SetDefaultLanguage(static_cast<LanguageType>(language));
}

bool AppStart::IgnoresTracking() {
    // TestTracking overrules the player's mark, so test builds can count a player who is otherwise
    // ignored.
    return BaseUser::Instance().UserInfoData.IgnoreTracking && !BuildSettings::Instance().TestTracking;
}

Routine AppStart::ReportWhenSettled() {
    // Ten seconds limit the wait for analytics alone: begun at 5, it stops waiting for that at 15.
    // The wait for loaded data and time online has no limit.
    const double latest = World::Instance().RealTime() + 10;
    co_await Until([latest] {
        // The time online grows on the world map only: whoever turns back on the title is not counted.
        return (GameAnalytics::IsStartSettled() || World::Instance().RealTime() > latest) &&
               BaseUser::Instance().IsDataLoaded() && BaseUser::Instance().AnalyticData.timeUserOnline > 0;
    });
    co_await NextFrame();
    if (UserInfo& info = BaseUser::Instance().UserInfoData; !info.FirstOpen()) {
        // Marked before it is told, so the first open is not tried again even if analytics is
        // closed and drops the event.
        info.SetFirstOpen();
        GameAnalytics::FirstOpen();
    }

    using User = const BaseUser&;
    struct Property {
        std::string_view name;
        double (*value)(User user);
    };
    // A negative count of stars left is told as 0.
    static constexpr Property kProperties[] = {
        {AnalyticsConstants::heroes_owned,
         [](User u) -> double { return u.ProgressData.GetNumberUnlockedHero(); }},
        {AnalyticsConstants::max_normal_stage, [](User u) -> double { return u.ProgressData.LastMapWon(); }},
        {AnalyticsConstants::iap_count, [](User u) -> double { return u.ShopData.NumberBuyIAP; }},
        {AnalyticsConstants::iap_revenue, [](User u) -> double { return u.ShopData.RevenueBuyIAP; }},
        {AnalyticsConstants::remaining_ruby, [](User u) { return u.MoneyData.Ruby(); }},
        {AnalyticsConstants::remaining_topaz, [](User u) { return u.MoneyData.Topaz(); }},
        {AnalyticsConstants::remaining_stamina,
         [](User u) -> double { return u.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN); }},
        {AnalyticsConstants::remaining_key, [](User u) { return u.MoneyData.RuneKey(); }},
        {AnalyticsConstants::remaining_star_1,
         [](User u) -> double { return std::max(u.MoneyData.StarsLeft, 0); }},
        {AnalyticsConstants::remaining_star_2,
         [](User u) -> double { return std::max(u.MoneyData.NightmareStarsLeft, 0); }},
        {AnalyticsConstants::remaining_star_3,
         [](User u) -> double { return std::max(u.MoneyData.HellStarsLeft, 0); }},
    };
    for (const Property& property : kProperties) {
        // The value is read in the frame it is sent, so the eleven properties can reflect slightly
        // different moments.
        GameAnalytics::LogProperty(property.name, property.value(BaseUser::Instance()));
        co_await NextFrame();
    }
}

void AppStart::CaptureScreen() { World::Instance().Start(CaptureAtEndOfFrame()); }

Routine AppStart::CaptureAtEndOfFrame() {
    // The picture is saved once the frame has been drawn.
    co_await EndOfFrame();
    char name[64];
    const std::time_t now = std::time(nullptr);
    // The name takes 26 characters and fits the buffer. Two pictures within one second share a
    // name.
    std::strftime(name, sizeof name, "/Capture%Y%m%d%H%M%S.png", std::localtime(&now));
    Screen::SavePicture(App::dataFolder + name);
}
