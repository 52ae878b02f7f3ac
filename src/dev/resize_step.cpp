#include "engine/core/strings.h"
#include "engine/draw/draw.h"
#include "engine/play/play.h"

static bool ReadNumbers(const Play::Words& words, std::span<float> numbers) {
    if (words.size() != numbers.size()) return false;
    return std::ranges::equal(words, numbers,
                              [](std::string_view word, float& number) { return ParseNumber(word, number); });
}

// "resize 960 720" in a play: the phone is unfolded, or the window drawn larger.
PLAY_STEP(resize) {
    float size[2];
    if (!ReadNumbers(words, size)) return "needs a width and a height";
    Screen::SetSize({size[0], size[1]});
    return "";
}

// "margins 84 0 84 40" in a play: a camera hole and a home bar cover so much at the left, top, right and
// bottom.
PLAY_STEP(margins) {
    float covered[4];
    if (!ReadNumbers(words, covered)) return "needs four numbers";
    Screen::SetMargins(covered[0], covered[1], covered[2], covered[3]);
    return "";
}
