/*
 * Builds texts for screens and the log: colour tags, shortened numbers, capitals and nested
 * exception messages. The functions keep no state apart from the locale that ToUpper makes once;
 * PurseOfPrice builds on PurseToString, and numbers pass through Wording.
 */
#include "framework/text/string_utils.h"

#include <clocale>
#include <cwctype>

#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/core/format.h"
#include "engine/core/strings.h"
#include "engine/core/type.h"

std::string StringUtils::FlattenException(const std::exception& exception) {
    std::string text = std::string(exception.what()) + "\n\n";
    try {
        std::rethrow_if_nested(exception);
    } catch (const std::exception& inner) {
        // Each call goes one failure deeper; a nested one that is no std::exception ends the chain
        // quietly.
        text += FlattenException(inner);
    } catch (...) {
    }
    return text;
}

std::string StringUtils::GetColorText(std::string_view text, Color color) {
    return "<color=#" + ValueOf<Color>().Print(&color) + ">" + std::string(text) + "</color>";
}

std::string StringUtils::ChangeAlphaColorText(std::string_view text, float alpha) {
    constexpr std::string_view kTag = "<color=#";
    std::string result;
    for (size_t i = 0; i < text.size();) {
        const size_t end = text.find('>', i);
        const std::string_view start = text.substr(i, kTag.size());
        // Both ends are given, so a remainder shorter than the tag compares unequal; a tag in
        // capitals matches too.
        const bool isTag = std::equal(start.begin(), start.end(), kTag.begin(), kTag.end(),
                                      [](char a, char b) { return std::tolower(a) == b; });
        Color color;
        if (isTag && end != text.npos &&
            ValueOf<Color>().Parse(&color, text.substr(i + kTag.size(), end - i - kTag.size()), {})) {
            color.a = alpha;
            result += start;
            result += ValueOf<Color>().Print(&color);
            // Stops on the '>' itself, which the next pass copies like an ordinary character.
            i = end;
        } else {
            result += text[i++];
        }
    }
    return result;
}

std::string StringUtils::PurseToString(double amount) {
    if (amount < 1000000) return Wording::Number(amount);
    // Floored to hundredths: 1,239,999 / 10000 gives 123, then 1.23; rounding would show 1.24M.
    return *Wording::Fill("{0:0.##}M", {std::floor(amount / 10000) / 100});
}

std::string StringUtils::NumberOfThings(int quantity) {
    return std::abs(quantity) > 1 ? Wording::Number(std::abs(quantity)) : "";
}

std::string StringUtils::PurseOfPrice(double held, int price) {
    return std::string(held >= price ? "<color='#2C6E32'>" : "<color='#AE2C46'>") + PurseToString(held) +
           "</color>/" + Wording::Number(price);
}

std::string StringUtils::ConvertBigNumberToString(float number) {
    // What would be rounded to 1000K is 1M.
    if (number < 999.95f) return *Wording::Fill("{0:0.#}", {number});
    if (number < 999950) return *Wording::Fill("{0:0.#}K", {number / 1000});
    return *Wording::Fill("{0:0.#}M", {number / 1000000});
}

std::string StringUtils::ToUpper(std::string text) {
    // Made once and kept; towupper_l with it knows letters beyond ASCII whatever locale the
    // process runs in.
    static const locale_t everyAlphabet = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    const bool isTurkish = LocalizeUtils::Language() == LanguageType::tr;
    std::string upper;
    for (size_t i = 0; i < text.size();) {
        const char32_t letter = NextCharacter(text, i);
        // Its capital is two letters, which a conversion of one character to one cannot give.
        if (letter == U'ß')
            upper += "SS";
        else if (letter == U'i' && isTurkish)
            upper += "İ";
        else
            AppendUtf8(upper, towupper_l(static_cast<wint_t>(letter), everyAlphabet));
    }
    return upper;
}
