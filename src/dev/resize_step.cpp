// "resize 960 720" in a play: the phone is unfolded, or the window drawn larger.
#include "engine/core/strings.h"
#include "engine/draw/draw.h"
#include "engine/play/play.h"

PLAY_STEP(resize) {
    Vec2 size;
    if (words.size() != 2 || !ParseNumber(words[0], size.x) || !ParseNumber(words[1], size.y))
        return "needs a width and a height";
    Screen::SetSize(size);
    return "";
}
