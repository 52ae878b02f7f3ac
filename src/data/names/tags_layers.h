// Tags, collision layers and drawing layers of the objects in a scene.
#pragma once

#include <string_view>

#include "engine/draw/draw.h"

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
inline constexpr std::string_view BURSTING_PLANT = "pineal_explode";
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

// What is drawn over what: a later one covers those before it.
namespace SortingLayerConstants {
inline constexpr SortingLayer MAP = SortingLayer::map;
inline constexpr SortingLayer UNIT = SortingLayer::unit;
inline constexpr SortingLayer BULLET = SortingLayer::bullet;
inline constexpr SortingLayer DEFAULT = SortingLayer::normal;
inline constexpr SortingLayer EFFECT = SortingLayer::Effect;
inline constexpr SortingLayer UI = SortingLayer::UI;
inline constexpr SortingLayer UI_TUTORIAL = SortingLayer::Tutorial;

inline constexpr std::string_view TUTORIAL = "Tutorial";
inline constexpr std::string_view UI_NAME = "UI";
}  // namespace SortingLayerConstants
