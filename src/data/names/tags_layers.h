#pragma once

// Tags, collision layers and drawing layers of the objects in a scene.

#include <array>
#include <string_view>

// What an object is to the others.
namespace TagConstants {
inline constexpr std::string_view ENEMY = "enemy";
inline constexpr std::string_view TOWER = "tower";
inline constexpr std::string_view BULLET = "bullet";
inline constexpr std::string_view TOWER_POINT = "tower_point";
inline constexpr std::string_view HERO = "hero";
inline constexpr std::string_view HERO_POINT = "hero_point";
inline constexpr std::string_view MAP = "map";
inline constexpr std::string_view SOLDIER = "soldier";
inline constexpr std::string_view DRAGON = "dragon";
inline constexpr std::string_view ALLY = "ally";
inline constexpr std::string_view UNIT_BODY = "unit_body";
inline constexpr std::string_view PINEAL_EXPLODE = "pineal_explode";
inline constexpr std::string_view FROZEN_FLOWER = "frozen_flower";
inline constexpr std::string_view ENVIRONMENT = "environment";
}  // namespace TagConstants

// Which objects can meet in the overlap world.
namespace LayerConstants {
inline constexpr int DEFAULT = 0;
inline constexpr int IGNORE_RAYCAST = 2;
inline constexpr int ENEMY = 8;
inline constexpr int TOWER = 9;
inline constexpr int ALLY = 10;
inline constexpr int ENEMY_ONLY = 11;
inline constexpr int TOWER_ONLY = 12;
inline constexpr int ALLY_ONLY = 13;
inline constexpr int ALLY_AND_ENEMY = 14;
inline constexpr int ALLY_AND_TOWER = 21;
}  // namespace LayerConstants

// What is drawn over what: a higher layer covers the lower ones. The number is the place in the list of
// names.
namespace SortingLayerConstants {
inline constexpr std::array<std::string_view, 7> NAMES = {"map",    "unit", "bullet",  "default",
                                                          "Effect", "UI",   "Tutorial"};

inline constexpr int MAP = 0;
inline constexpr int UNIT = 1;
inline constexpr int BULLET = 2;
inline constexpr int DEFAULT = 3;
inline constexpr int EFFECT = 4;
inline constexpr int UI = 5;
inline constexpr int UI_TUTORIAL = 6;

inline constexpr std::string_view TUTORIAL = "Tutorial";
inline constexpr std::string_view UI_NAME = "UI";
}  // namespace SortingLayerConstants
