/*
 * Checks what LockScene settles for the whole game: the default language, a version as a number
 * and the length of a day. It's a single shared instance, so tests call LockScene::Reset to make
 * it read its sources again or to leave nothing behind.
 */
#include "framework/lock_scene.h"

#include <gtest/gtest.h>

#include "data/names/pref_keys.h"
#include "engine/preferences.h"
#include "framework/support/device.h"

namespace {

TEST(LockScene, SpeaksTheLanguageOfTheDeviceWhereItCan) {
    struct Phone : Device {
        std::string language;
        std::string Language() override { return language; }
    };
    auto owned = std::make_unique<Phone>();
    // Taken before the move: Device::Use gets the ownership, but the language still has to change
    // from case to case.
    Phone& phone = *owned;
    Device::Use(std::move(owned));
    struct Case {
        const char* device;
        LanguageType language;
    } cases[] = {{"de", LanguageType::de},
                 {"zh", LanguageType::zh},
                 {"zh-Hant", LanguageType::ja},
                 {"ar", LanguageType::ja},
                 {"", LanguageType::ja}};
    for (const Case& c : cases) {
        phone.language = c.device;
        // Set first, so that a device language without a match, such as "ar", shows as Japanese
        // left in place.
        LockScene::Instance().SetDefaultLanguage(LanguageType::ja);
        LockScene::Instance().SetDefaultLanguageFromDevice();
        EXPECT_EQ(LockScene::Instance().DefaultLanguage, c.language) << c.device;
    }
    // Puts a plain device in place of the phone, which belongs to this test.
    Device::Use(std::make_unique<Device>());
    LockScene::Reset();
}

TEST(LockScene, NumbersVersionsAsServersDo) {
    EXPECT_EQ(LockScene::GetVersionToInt("1.2.3"), 123);
    // The parts are joined without their dots, so both become 1100.
    EXPECT_EQ(LockScene::GetVersionToInt("1.10.0"), LockScene::GetVersionToInt("11.0.0"));
    EXPECT_EQ(LockScene::GetVersionToInt("1.2b"), 0);
}

TEST(LockScene, ADayIsAsLongAsTheDeviceRemembers) {
    Preferences::Instance().SetInt(PlayerPrefsConstants::TIME_IN_DAY_SECONDS, 600);
    LockScene::Reset();
    EXPECT_EQ(LockScene::Instance().TimeOfDaySeconds(), 600);
    Preferences::Instance().Delete(PlayerPrefsConstants::TIME_IN_DAY_SECONDS);
    LockScene::Reset();
    // Without a remembered value a day has 24 * 60 * 60 seconds.
    EXPECT_EQ(LockScene::Instance().TimeOfDaySeconds(), 86400);
}

}  // namespace
