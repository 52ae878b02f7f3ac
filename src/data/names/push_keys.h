// The names of the notices that one part of the game posts for whoever shows them.
#pragma once

#include <string_view>

namespace PushKeyConstants {
inline constexpr std::string_view UPDATE_RESOURCE = "UpdateResource";
inline constexpr std::string_view NOTIFY_READY_START_GAME = "NotifyReadyStartgame";
inline constexpr std::string_view UPDATE_BADGE = "UpdateBadge";
inline constexpr std::string_view UPDATE_RESOURCE_HALLOWEEN = "UpdateHalloween";
inline constexpr std::string_view UPDATE_RESOURCE_CHRISTMAS = "UpdateChristmas";
inline constexpr std::string_view UPDATE_RESOURCE_NEWYEAR = "UpdateNewYear";
}  // namespace PushKeyConstants
