#include "data/build_settings.h"

#include <gtest/gtest.h>

#include "data/names/pref_keys.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"
#include "framework/device/device.h"
#include "platform/analytics.h"
#include "player/base_user.h"
#include "services/app_start.h"
#include "services/game_analytics.h"

namespace {

TEST(BuildSettings, SpeaksTheLanguageOfTheDeviceWhereItCan) {
    struct Phone : Device {
        std::string language;
        std::string Language() override { return language; }
    };
    auto owned = std::make_unique<Phone>();
    // Device::Use takes the ownership, so this reference is the way left to change the language
    // between the cases. It is good until another device is put in.
    Phone& phone = *owned;
    Device::Use(std::move(owned));
    struct Case {
        const char* device;
        // A language tag with more to it, such as zh-Hant, is not cut down to zh: like an
        // unsupported or an empty language it leaves the default as it was.
        LanguageType language;
    } cases[] = {{"de", LanguageType::de},
                 {"zh", LanguageType::zh},
                 {"zh-Hant", LanguageType::ja},
                 {"ar", LanguageType::ja},
                 {"", LanguageType::ja}};
    for (const Case& c : cases) {
        phone.language = c.device;
        // Set anew for each case, or the language found by the case before would pass for the
        // fallback.
        BuildSettings::Instance().SetDefaultLanguage(LanguageType::ja);
        AppStart::SetDefaultLanguageFromDevice();
        EXPECT_EQ(BuildSettings::Instance().DefaultLanguage, c.language) << c.device;
    }
    Device::Use(std::make_unique<Device>());
    BuildSettings::Reset();
}

TEST(BuildSettings, NumbersVersionsAsServersDo) {
    // The results fit digits joined without their dots: 1.10.0 and 11.0.0 both give 1100, so
    // different versions can share a number. A part that is no number makes the whole 0.
    EXPECT_EQ(BuildSettings::GetVersionToInt("1.2.3"), 123);
    EXPECT_EQ(BuildSettings::GetVersionToInt("1.10.0"), BuildSettings::GetVersionToInt("11.0.0"));
    EXPECT_EQ(BuildSettings::GetVersionToInt("1.2b"), 0);
}

TEST(BuildSettings, ADayIsAsLongAsTheDeviceRemembers) {
    Preferences::Instance().SetInt(PlayerPrefsConstants::TIME_IN_DAY_SECONDS, 600);
    // The settings are made anew after each change of the preference, so that the next Instance()
    // starts from what is stored now. Without the key a day has 24 * 3600 = 86400 seconds.
    BuildSettings::Reset();
    EXPECT_EQ(BuildSettings::Instance().SecondsPerDay(), 600);
    Preferences::Instance().Delete(PlayerPrefsConstants::TIME_IN_DAY_SECONDS);
    BuildSettings::Reset();
    EXPECT_EQ(BuildSettings::Instance().SecondsPerDay(), 86400);
}

// The tables are not read here, so he owns nothing.
TEST(BuildSettings, CountsAPlayerOnceHeHasSeenTheWorldMap) {
    // Writes down the names of events and properties in one string, in the order they come. It
    // keeps a reference because Analytics owns the object while the test still has to read the
    // string.
    struct Counter final : Analytics {
        std::string& told;
        explicit Counter(std::string& told) : told(told) {}
        void Start(Callback<bool> answer) override { answer(true); }
        void Event(const std::string& name, const std::vector<Parameter>&) override { told += name + " "; }
        void SetUserId(const std::string&) override {}
        void SetProperty(const std::string& name, const std::string&) override { told += name + " "; }
        void SetCrashKey(const std::string&, const std::string&) override {}
    };
    World world;
    std::string told;
    Analytics::Use(std::make_unique<Counter>(told));
    // Stored preferences and the user in memory both have to go, or an earlier test could leave a
    // player who is no longer new.
    Preferences::Instance().DeleteAll();
    BaseUser::Forget();
    GameAnalytics::Init();
    world.Start(AppStart::ReportWhenSettled());
    // Runs the world by 60 steps for each second asked.
    auto pass = [&](int seconds) {
        for (int i = 0; i < seconds * 60; ++i) world.RunFrame(World::kStep);
    };
    BaseUser::Instance().LoadData();
    pass(11);
    EXPECT_EQ(told, "");
    // Eleven seconds alone report nothing. The report comes once the user has time online, within
    // the next second.
    BaseUser::Instance().AnalyticData.timeUserOnline = 1;
    pass(1);
    EXPECT_EQ(told,
              "first_open_game heroes_owned max_normal_stage iap_count iap_revenue "
              "remaining_ruby remaining_topaz remaining_stamina "
              "remaining_key remaining_star_1 remaining_star_2 remaining_star_3 ");
    // Reporting the first open does not use up the mark that it is the first.
    EXPECT_TRUE(BaseUser::Instance().UserInfoData.FirstOpen());
    // The counter refers to the local string, so it is replaced before that string is gone.
    Analytics::Use(nullptr);
    BaseUser::Forget();
}

}  // namespace
