// Who tries the game in a real browser touches things by their names, as a scripted play does.
#include <emscripten.h>
#include <fmt/format.h>

#include "engine/draw/draw.h"
#include "engine/play/play.h"

// "0.5 0.25" and its text on the next line: where a finger touches it, in parts of the screen. In place of
// that "-" and the reason while it cannot be touched.
extern "C" EMSCRIPTEN_KEEPALIVE const char* Look(const char* name) {
    static std::string answer;
    SceneObject* object = Play::FindShown(name);
    if (!object) return "- it does not show";
    Vec2 place;
    const std::string reason = Play::PlaceToTap(*object, place);
    const Vec2 size = Screen::Size();
    answer = (reason.empty() ? fmt::format("{} {}", place.x / size.x, place.y / size.y) : "- " + reason) +
             "\n" + Play::ShownText(*object);
    return answer.c_str();
}
