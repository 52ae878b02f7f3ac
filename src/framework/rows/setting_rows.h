// What features bring to the player's settings: their switches, and the doors to the rarer screens.
#pragma once
#include <functional>
#include <string_view>

#include "engine/core/enum_names.h"
#include "framework/rows/feature_row.h"

ENUM(TypeBtnSetting, Sound, Music, Home, Shake, Backup, Achievement, Language, Community, Credit, MoreGame,
     CheckIn, GiftCode, Feedback, BatterySaver, RestorePurchase, Rate, NewsFeed, Quality_Low, Quality_Medium,
     Quality_High, FastClick, None, AllSounds)

// What the buttons of one kind do: a FeatureRow, in the source of whatever it opens.
struct SettingKind {
    TypeBtnSetting type = TypeBtnSetting::None;
    std::function<void()> action{};
    std::function<bool()> isOn{};  // of a switch
    // With these it has a door in the settings.
    int order = 0;
    std::string_view button{};  // the name of its object
    std::string_view icon{}, text{};
    std::function<bool()> isShown{};  // asked at each opening; none: always
};
