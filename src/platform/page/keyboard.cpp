// A phone's browser opens the keyboard only while the touch of one of its own text fields is being answered.
// So the page asks at each touch whether a field of the game lies there, and has him write into its own,
// which lies in the place of the words there and passes the text on.
#include <emscripten.h>
#include <fmt/format.h>

#include "engine/canvas/canvas.h"

static Ref<Label> covered;  // those words

static void Uncover() {
    if (covered) covered->SetEnabled(true);
    covered = nullptr;
}

extern "C" {

// Of the field at that part of the screen's width and height: the place of its words and their size, in the
// same parts, and on the next line what they are. Null where there is none.
EMSCRIPTEN_KEEPALIVE const char* FindField(float x, float y) {
    static std::string answer;
    const Vec2 screen = Screen::Size();
    auto* field = dynamic_cast<InputField*>(Touches::SelectableAt(Vec2{x, y} * screen));
    if (!field || !field->isInteractable) return nullptr;
    field->OnClick();
    Uncover();
    covered = field->label;
    covered->SetEnabled(false);
    const SceneObject& words = covered->Object();
    const Rect place = words.GetInParents<Canvas>()->ToScreen(words).BoundsOf(words.LocalRect());
    answer = fmt::format("{} {} {} {} {}\n{}", place.x / screen.x, place.y / screen.y, place.w / screen.x,
                         place.h / screen.y, covered->size * Canvas::PixelsPerUnit() / screen.y, field->text);
    return answer.c_str();
}

// Answers what the field has taken of it.
EMSCRIPTEN_KEEPALIVE const char* Write(const char* text) {
    InputField* field = InputField::Focused();
    if (!field) return text;
    field->SetText(text);
    return field->text.c_str();
}

EMSCRIPTEN_KEEPALIVE bool IsWriting() { return InputField::Focused(); }
EMSCRIPTEN_KEEPALIVE void EndWriting() {
    Uncover();
    if (InputField* field = InputField::Focused()) field->EndWriting();
}

}  // extern "C"
