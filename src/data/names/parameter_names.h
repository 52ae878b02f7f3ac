// Parameters of skills, and the picture that stands for whatever has none.
#pragma once

#include <string_view>

namespace NameConstants {
// The whole text has to match. "value" also begins "value1" and "value_per_time", and "time"
// begins "time1" and "time_stack", so a search by prefix would mix them up.
inline constexpr std::string_view COOLDOWN = "cooldown";
inline constexpr std::string_view VALUE = "value";
// The digit belongs to the text. The first of a pair has no number, so a name built by counting
// finds "value1" but no "value0"; region, ratio and time follow the same pattern.
inline constexpr std::string_view VALUE1 = "value1";
inline constexpr std::string_view MAX_VALUE = "max_value";
inline constexpr std::string_view VALUE_PER_TIME = "value_per_time";
inline constexpr std::string_view TIME_PER_TIME = "time_per_time";
inline constexpr std::string_view RANGE = "range";
inline constexpr std::string_view TIME = "time";
inline constexpr std::string_view TIME1 = "time1";
inline constexpr std::string_view REGION = "region";
inline constexpr std::string_view REGION1 = "region1";
inline constexpr std::string_view RATIO = "ratio";
inline constexpr std::string_view RATIO1 = "ratio1";
inline constexpr std::string_view STACK = "stack";
inline constexpr std::string_view TIME_STACK = "time_stack";
inline constexpr std::string_view ACTIVE = "active";
inline constexpr std::string_view DAMAGE_TYPE = "damage_type";

// Nobody asks for this one.
inline constexpr std::string_view SPRITE_UNKNOWN_NAME = "item_unknown";
}  // namespace NameConstants
