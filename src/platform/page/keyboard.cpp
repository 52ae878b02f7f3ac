// A phone's browser opens the keyboard only while the touch of one of its own text fields is being answered.
// So the page asks at each touch whether a field of the game lies there, and has him write into its own,
// which passes the text on.
#include <emscripten.h>

#include "engine/canvas/canvas.h"

extern "C" {

// What stands in the field at that part of the screen's width and height; null where there is none.
EMSCRIPTEN_KEEPALIVE const char* FindField(float x, float y) {
    auto* field = dynamic_cast<InputField*>(Touches::SelectableAt(Vec2{x, y} * Screen::Size()));
    if (!field || !field->isInteractable) return nullptr;
    field->OnClick();
    return field->text.c_str();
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
    if (InputField* field = InputField::Focused()) field->EndWriting();
}

}  // extern "C"
