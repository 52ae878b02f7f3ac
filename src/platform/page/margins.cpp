// The notch and the bar at the lower edge cover a part of the page.
#include <emscripten.h>

#include "engine/draw/draw.h"

// In parts of the screen's width and height.
extern "C" EMSCRIPTEN_KEEPALIVE void SetMargins(float left, float top, float right, float bottom) {
    const Vec2 size = Screen::Size();
    Screen::SetMargins(left * size.x, top * size.y, right * size.x, bottom * size.y);
}
