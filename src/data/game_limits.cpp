/*
 * Holds, by map id from 0 to 20, the enemy ids the encyclopedia learns there; {} adds none.
 */
#include "data/game_limits.h"

const std::array<std::vector<int>, 21> ConfigStatics::ENEMY_IN_MAP = {{
    {0, 1, 2, 4}, {},   {},   {3},  {33},     {8},  // maps 0 to 5
    {5, 6, 7},    {},   {},   {},   {9},            // 6 to 10
    {10, 12},     {11}, {15}, {13}, {14, 16},       // 11 to 15
    {18, 19},     {20}, {21}, {},   {},             // 16 to 20
}};
