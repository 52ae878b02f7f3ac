// Texts with places for values: "Place {0}", "{0:00}:{1:00}", "{0:0.#} s". Numbers are written alike in every
// language, as files and logs need them; data/text/wording.h writes them for the player.
#pragma once
#include <optional>
#include <span>
#include <string>
#include <string_view>

class FormatValue {
  public:
    FormatValue(std::string_view text) : text(text) {}
    FormatValue(const std::string& text) : text(text) {}
    FormatValue(const char* text) : text(text) {}
    template <class T>
    requires std::is_arithmetic_v<T> FormatValue(T value)
        : number(static_cast<double>(value)), isNumber(true), isWhole(std::is_integral_v<T>) {}

    // `pattern` is what stands behind the colon: "00", "0.0#", "F", "D4"; empty: the plain value.
    void AppendTo(std::string& result, std::string_view pattern) const;
    bool IsNumber() const { return isNumber; }

  private:
    std::string_view text;
    double number = 0;
    bool isNumber = false;
    bool isWhole = false;
};

// Copies a text and has `fill(result, place)` write what stands between braces. False when it refuses one, or
// when a brace belongs to no place.
template <class Fill>
bool FillPlaces(std::string& result, std::string_view text, Fill fill) {
    while (!text.empty()) {
        const size_t brace = std::min(text.find_first_of("{}"), text.size());
        result += text.substr(0, brace);
        text.remove_prefix(brace);
        if (text.empty()) break;
        if (text.size() > 1 && text[1] == text[0]) {  // a doubled brace is one that is meant to be read
            result += text[0];
            text.remove_prefix(2);
            continue;
        }
        const size_t end = text.find('}');
        if (text[0] == '}' || end == std::string_view::npos || !fill(result, text.substr(1, end - 1)))
            return false;
        text.remove_prefix(end + 1);
    }
    return true;
}

// The value that a place such as "0" or "0:00" asks for, with its pattern; none when there is no such value.
const FormatValue* FindValue(std::string_view place, std::span<const FormatValue> values,
                             std::string_view& pattern);

// None when the text asks for more values than there are, or has a brace that belongs to no place.
std::optional<std::string> TryFormat(std::string_view text, std::span<const FormatValue> values);
inline std::optional<std::string> TryFormat(std::string_view text,
                                            std::initializer_list<FormatValue> values) {
    return TryFormat(text, std::span(values.begin(), values.size()));
}
