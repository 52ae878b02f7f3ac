// Short helpers for texts: colours within them, short numbers, and what goes into the log.
#pragma once
#include <exception>
#include <string>
#include <string_view>

#include "engine/core/callback.h"
#include "engine/core/math.h"

std::string PlaceOf(const Referable* target);

struct StringUtils {
    // The message, and those of the failures that led to it.
    static std::string FlattenException(const std::exception& exception);
    // "<color=#FF0000FF>text</color>"
    static std::string GetColorText(std::string_view text, Color color);
    // Gives another alpha to all colours that are set within the text.
    static std::string ChangeAlphaColorText(std::string_view text, float alpha);
    // In capitals of the player's language; a tag in it would be lost.
    static std::string ToUpper(std::string text);
    // What a purse holds: 999,999, then 1.23M, which has room beside its picture. Never more than is there.
    static std::string PurseToString(double amount);
    // Beside the picture of things: a single one needs no number.
    static std::string NumberOfThings(int quantity);
    // What a price finds in the purse: "12/40", the first number green when that is enough, otherwise red.
    static std::string PurseOfPrice(double held, int price);
    // 999, 1.5K, 2M
    static std::string ConvertBigNumberToString(float number);

    // ---- nobody calls these at present ----
    // Who is called; empty for nobody.
    template <class... Args>
    static std::string FlattenInvocationList(const Callback<Args...>& action) {
        return action ? PlaceOf(action.Owner()) + " / " : "";
    }
    static std::string AddNewLine(std::string_view text) { return std::string(text) + "\n"; }
};
