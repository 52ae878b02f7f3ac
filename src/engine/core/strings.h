// Small text helpers: splitting, trimming, and numbers read and written alike in every language.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

std::string_view Trim(std::string_view text);
// "a,b," gives a, b and an empty part.
std::vector<std::string_view> Split(std::string_view text, char separator);
// Parts between white space, without empty ones.
std::vector<std::string_view> Words(std::string_view text);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string ReplaceAll(std::string text, std::string_view from, std::string_view to);
std::string Lowercase(std::string_view text);  // A to Z; the rest stays

// True when the whole text is one number that fits; otherwise the value stays as it was.
bool ParseNumber(std::string_view text, int& value);
bool ParseNumber(std::string_view text, int64_t& value);
bool ParseNumber(std::string_view text, float& value);
bool ParseNumber(std::string_view text, double& value);

// At most 7 significant digits, no exponent, always a decimal point: 0.3f * 100 is "30".
std::string FormatFloat(float value);

// The next character of an UTF-8 text from `position` on, which moves behind it; broken bytes give U+FFFD.
char32_t NextCharacter(std::string_view text, size_t& position);
void AppendUtf8(std::string& text, char32_t character);
