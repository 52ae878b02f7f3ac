/*
 * Turns pauses into signals and a save; a repeated state stops in SetCovered, but `hidden` is
 * still told.
 */
#include "engine/core/app.h"

#include "engine/storage/preferences.h"

void App::SetInBackground(bool value) {
    SetCovered(value);
    if (value) hidden();
}

void App::SetCovered(bool value) {
    if (value == isInBackground) return;
    isInBackground = value;
    backgroundChanged(value);
    if (value) SaveNow();
}

void App::SaveNow() {
    save();
    Preferences::Instance().WriteNow();
}
