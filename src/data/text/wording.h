// How the player's language writes a number, and which words go with one: "Win 1,000 battles", "Wygraj 2
// bitwy", "Wygraj 5 bitew". docs/texts.md tells translators how.
#pragma once
#include "engine/core/format.h"

struct Wording {
    // 10000.5 is "10,000.5", "10.000,5" or "10 000,5"; `pattern` as in a text: "0.#".
    static std::string Number(const FormatValue& value, std::string_view pattern = {});
    // The number that a screen shows; false for anything else, such as a time.
    static bool Read(std::string_view written, double& number);
    // As TryFormat, but for the player: "{0}" in his language, "{0|battle|battles}" by what stands in {0}.
    static std::optional<std::string> Fill(std::string_view text, std::span<const FormatValue> values);
    static std::optional<std::string> Fill(std::string_view text, std::initializer_list<FormatValue> values) {
        return Fill(text, std::span(values.begin(), values.size()));
    }
    // "41%", or "%41".
    static std::string Percent(const FormatValue& number) { return *Fill("{0}%", {number}); }
    // "Level: 3", with the colon of the player's language; the name alone has it, too.
    static std::string Named(std::string_view name, std::string_view value = {});
    // Of "battle|battles" the one that goes with a written number, or with the last of several: "1/2/3". In
    // "once|# times" the number itself stands for its sign.
    static std::string Form(std::string_view forms, std::string_view number);
};
