// Numbers as screens show them.
#pragma once
#include <cmath>

struct NumberExtensions {
    static bool IsInteger(float value) { return std::isfinite(value) && value == std::trunc(value); }
    // Rounded to so many decimals, halves to the even neighbour.
    static float GetDecimalNumber(float value, int numberRound) {
        if (!std::isfinite(value) || IsInteger(value)) return value;
        double scale = std::pow(10.0, numberRound);
        return static_cast<float>(std::nearbyint(static_cast<double>(value) * scale) / scale);
    }
};
