/*
 * Cuts, joins and converts text without regard to the system's language. Trim, Split and Words
 * copy no characters: they return views into the text they were given, which must outlive them.
 * Numbers are read by a short way for common floats and by a general one for the rest, and
 * FormatFloat writes them back. The last two functions turn UTF-8 into characters and characters
 * into UTF-8, one at a time.
 */
#include "engine/core/strings.h"

#include <algorithm>
#include <charconv>
#include <cmath>

std::string_view Trim(std::string_view text) {
    auto isSpace = [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; };
    while (!text.empty() && isSpace(text.front())) text.remove_prefix(1);
    while (!text.empty() && isSpace(text.back())) text.remove_suffix(1);
    return text;
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (size_t end; (end = text.find(separator)) != std::string_view::npos; text.remove_prefix(end + 1))
        parts.push_back(text.substr(0, end));
    // What follows the last separator, even if it is empty; so there is always at least one part,
    // also for an empty text.
    parts.push_back(text);
    return parts;
}

std::vector<std::string_view> Words(std::string_view text) {
    // Thousands of lines are read by it before the first picture can show.
    auto isSpace = [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; };
    std::vector<std::string_view> words;
    words.reserve(16);
    for (size_t end = 0, begin = 0; begin < text.size(); begin = end + 1) {
        for (end = begin; end < text.size() && !isSpace(text[end]);) ++end;
        // Two spaces in a row give a word of length 0, which is left out.
        if (end > begin) words.push_back(text.substr(begin, end - begin));
    }
    return words;
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string text;
    for (const std::string& part : parts) {
        // Compares addresses, not contents: an empty first part still gets a separator after it.
        if (&part != &parts.front()) text += separator;
        text += part;
    }
    return text;
}

std::string ReplaceAll(std::string text, std::string_view from, std::string_view to) {
    // Goes on behind the inserted text, so replacing "a" by "aa" comes to an end. An empty `from`
    // would be found everywhere and leaves the text as it is.
    for (size_t at = 0; !from.empty() && (at = text.find(from, at)) != std::string::npos; at += to.size())
        text.replace(at, from.size(), to);
    return text;
}

std::string Lowercase(std::string_view text) {
    std::string lower(text);
    // Bytes of characters beyond ASCII are never in this range, so UTF-8 stays whole.
    for (char& letter : lower)
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter + ('a' - 'A'));
    return lower;
}

template <class T>
static bool ParseWhole(std::string_view text, T& value) {
    text = Trim(text);
    // from_chars takes no plus sign, so one is dropped here. "+-5" keeps its plus and is refused
    // for it.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T parsed{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), parsed);
    // An error also means too large for the type; an `end` before the last character means that
    // something follows the number, as in "12a".
    if (error != std::errc{} || end != text.data() + text.size()) return false;
    // from_chars reads "inf" and "nan" as numbers, which are not wanted here.
    if constexpr (std::is_floating_point_v<T>)
        if (!std::isfinite(parsed)) return false;
    value = parsed;
    return true;
}

// A number of few digits, as nearly all in tables and scenes are. What it divides is exact, so it finds the
// same value as the general way.
static bool ParseShort(std::string_view text, float& value) {
    const bool isNegative = text.starts_with('-');
    if (isNegative) text.remove_prefix(1);
    // Eight characters keep `digits` and `scale` far from overflowing an int.
    if (text.empty() || text.size() > 8 || text == ".") return false;
    int digits = 0, scale = 0;  // 0 before the point
    for (char c : text) {
        // A second point finds `scale` above 0 and is refused below as no digit.
        if (c == '.' && scale == 0) {
            scale = 1;
            continue;
        }
        if (c < '0' || c > '9') return false;
        // "1.25" ends with digits 125 and scale 100. Before the point the scale is 0 and stays so
        // when multiplied.
        digits = digits * 10 + (c - '0');
        scale *= 10;
    }
    // Above 2 to the power of 24 a float no longer holds every whole number, and the division
    // would start from a rounded one. "99999999" therefore goes the general way.
    if (digits > 1 << 24) return false;
    const float size = static_cast<float>(digits) / static_cast<float>(std::max(scale, 1));
    value = isNegative ? -size : size;
    return true;
}

bool ParseNumber(std::string_view text, int& value) { return ParseWhole(text, value); }
bool ParseNumber(std::string_view text, int64_t& value) { return ParseWhole(text, value); }
bool ParseNumber(std::string_view text, float& value) {
    // The short way leaves the value alone when it gives up, so the general one can start afresh.
    return ParseShort(text, value) || ParseWhole(text, value);
}
bool ParseNumber(std::string_view text, double& value) { return ParseWhole(text, value); }

std::string FormatFloat(float value) {
    if (!std::isfinite(value)) return value > 0 ? "Infinity" : value < 0 ? "-Infinity" : "NaN";
    char digits[32];
    // First to 7 significant digits, then that number written out without an exponent.
    auto rounded = std::to_chars(digits, digits + sizeof digits, static_cast<double>(value),
                                 std::chars_format::scientific, 6);
    // Read as a double, whose shortest form gives back just these digits; a float's own error
    // would show again as more of them.
    double number = 0;
    std::from_chars(digits, rounded.ptr, number);
    char text[400];
    auto end = std::to_chars(text, text + sizeof text, number, std::chars_format::fixed);
    std::string result(text, end.ptr);
    return result == "-0" ? "0" : result;
}

// Expects a position inside the text; at the end it gives 0 and still moves on by one.
char32_t NextCharacter(std::string_view text, size_t& position) {
    auto byte = [&](size_t i) { return i < text.size() ? static_cast<unsigned char>(text[i]) : 0u; };
    unsigned first = byte(position++);
    if (first < 0x80) return first;
    // How many bytes must follow. 0x80 to 0xC1 cannot begin a character; those from 0xF5 on get a
    // 2 here and are refused in the next line.
    int more = first >= 0xF0 && first < 0xF5 ? 3 : first >= 0xE0 ? 2 : first >= 0xC2 ? 1 : 0;
    if (more == 0 || first >= 0xF5) return 0xFFFD;
    // Keeps the payload of the first byte: 5, 4 or 3 bits for 1, 2 or 3 more bytes. The bytes C3
    // A9 give 3, then 3 * 64 + 0x29 = 0xE9.
    char32_t character = first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        // The byte that does not fit is not consumed, so the next call starts with it and a good
        // character after a broken one survives. A text cut short ends here too, as `byte` gives 0
        // behind its end.
        if ((byte(position) & 0xC0) != 0x80) return 0xFFFD;
        character = character << 6 | (byte(position++) & 0x3F);
    }
    // The least character that needs so many bytes: E0 80 80 would be a longer spelling of 0 and
    // is refused.
    constexpr char32_t kLeast[] = {0, 0x80, 0x800, 0x10000};
    bool surrogate = character >= 0xD800 && character < 0xE000;
    return character < kLeast[more] || character > 0x10FFFF || surrogate ? 0xFFFD : character;
}

// Writes what it is given without checking its range. U+20AC takes the third branch and becomes E2
// 82 AC.
void AppendUtf8(std::string& text, char32_t c) {
    if (c < 0x80) {
        text += static_cast<char>(c);
    } else if (c < 0x800) {
        text += {static_cast<char>(0xC0 | c >> 6), static_cast<char>(0x80 | (c & 63))};
    } else if (c < 0x10000) {
        text += {static_cast<char>(0xE0 | c >> 12), static_cast<char>(0x80 | (c >> 6 & 63)),
                 static_cast<char>(0x80 | (c & 63))};
    } else {
        text += {static_cast<char>(0xF0 | c >> 18), static_cast<char>(0x80 | (c >> 12 & 63)),
                 static_cast<char>(0x80 | (c >> 6 & 63)), static_cast<char>(0x80 | (c & 63))};
    }
}
