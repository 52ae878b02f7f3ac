// What a player has written, as everybody sees it.
#pragma once
#include <limits>
#include <string>
#include <string_view>

// On one line of so many letters at most, without runs of blanks and without what no font has.
std::string LegibleText(std::string_view text, int mostLetters = std::numeric_limits<int>::max());
