// Texts with places for values: "Place {0}", "{0:00}:{1:00}", "{0:0.#} s". Numbers are written alike in every
// language.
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

  private:
    std::string_view text;
    double number = 0;
    bool isNumber = false;
    bool isWhole = false;
};

// None when the text asks for more values than there are, or has a brace that belongs to no place.
std::optional<std::string> TryFormat(std::string_view text, std::span<const FormatValue> values);
inline std::optional<std::string> TryFormat(std::string_view text,
                                            std::initializer_list<FormatValue> values) {
    return TryFormat(text, std::span(values.begin(), values.size()));
}
