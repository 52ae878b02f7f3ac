/*
 * Fills the places of a text with values. TryFormat has FillPlaces walk the text; for each place
 * FindValue picks the value and splits off the pattern, and AppendTo writes it, through
 * AppendNumber when a finite number has a pattern.
 */
#include "engine/core/format.h"

#include <charconv>
#include <cmath>

#include "engine/core/strings.h"

// "0.0#": at least one digit before the point, one to two behind it.
static void AppendNumber(std::string& result, double number, std::string_view pattern) {
    // The fewest digits before the point, then the fewest and the most behind it.
    int whole = 1, least = 0, most = 0;
    if (pattern.starts_with('F')) {
        least = most = 2;
        ParseNumber(pattern.substr(1), least) && (most = least);
    } else if (pattern.starts_with('D')) {
        ParseNumber(pattern.substr(1), whole);
    } else {
        size_t point = std::min(pattern.find('.'), pattern.size());
        whole =
            static_cast<int>(std::count(pattern.begin(), pattern.begin() + static_cast<long>(point), '0'));
        for (char c : pattern.substr(point)) {
            if (c == '0') ++least;
            if (c == '0' || c == '#') ++most;
        }
    }
    char digits[512];
    // The sign is left out here and decided after rounding. The largest double has 309 digits
    // before the point, so with 20 behind it the buffer suffices.
    auto end = std::to_chars(digits, digits + sizeof digits, std::abs(number), std::chars_format::fixed,
                             std::min(most, 20));
    std::string_view written(digits, static_cast<size_t>(end.ptr - digits));
    // Drops only zeros that "#" made optional: 2.5 under "0.0#" is written "2.50" and becomes
    // "2.5". Without decimals the loop does not run, so 100 keeps its zeros.
    for (; most > least && written.ends_with('0'); --most) written.remove_suffix(1);
    if (written.ends_with('.')) written.remove_suffix(1);
    // What was rounded to zero gets no minus: -0.01 under "0.0" is "0.0". The sign goes before the
    // padding, so -7 under "00" is "-07".
    if (number < 0 && written.find_first_not_of("0.") != std::string_view::npos) result += '-';
    size_t point = std::min(written.find('.'), written.size());
    if (static_cast<size_t>(whole) > point) result.append(static_cast<size_t>(whole) - point, '0');
    result += written;
}

void FormatValue::AppendTo(std::string& result, std::string_view pattern) const {
    if (!isNumber)
        result += text;
    else if (!std::isfinite(number))
        result += FormatFloat(static_cast<float>(number));
    else if (!pattern.empty())
        AppendNumber(result, number, pattern);
    else if (isWhole)
        result += std::to_string(static_cast<int64_t>(number));
    else
        result += FormatFloat(static_cast<float>(number));
}

const FormatValue* FindValue(std::string_view place, std::span<const FormatValue> values,
                             std::string_view& pattern) {
    // "0:00" gives index 0 and pattern "00"; without a colon the pattern is empty.
    const size_t colon = std::min(place.find(':'), place.size());
    pattern = place.substr(std::min(colon + 1, place.size()));
    int index = -1;
    const bool isThere = ParseNumber(place.substr(0, colon), index) && index >= 0 &&
                         static_cast<size_t>(index) < values.size();
    return isThere ? &values[static_cast<size_t>(index)] : nullptr;
}

std::optional<std::string> TryFormat(std::string_view text, std::span<const FormatValue> values) {
    std::string result;
    // "{0:00}:{1:00}" with 5 and 7 becomes "05:07". One refused place ends the walk, and the
    // half-filled text is dropped.
    const bool isFilled = FillPlaces(result, text, [&](std::string& target, std::string_view place) {
        std::string_view pattern;
        const FormatValue* value = FindValue(place, values, pattern);
        if (value) value->AppendTo(target, pattern);
        return value != nullptr;
    });
    return isFilled ? std::optional(result) : std::nullopt;
}
