/*
 * Answers what uname and SDL know of the machine, and passes vibration and copied text on to SDL.
 * The calls share nothing, and only the motor stays open from one Vibrate to the next. The last
 * four have no effect here and give fixed answers.
 */
#include "engine/core/machine.h"

#include <SDL.h>
#include <sys/utsname.h>

std::string Machine::Name() {
    utsname system{};
    uname(&system);
    return system.nodename;
}
std::string Machine::Model() {
    utsname system{};
    uname(&system);
    return std::string(system.sysname) + " " + system.machine;
}

std::string Machine::Language() {
    std::unique_ptr<SDL_Locale, void (*)(void*)> locales(SDL_GetPreferredLocales(), SDL_free);
    // SDL ends its list with an entry without a language, so the first one shows whether the list
    // is empty.
    if (!locales || !locales->language) return "";
    std::string language = locales->language;
    const std::string country = locales->country ? locales->country : "";
    if (language != "zh" || country.empty()) return language;
    // "zh" with "HK" becomes "zh-Hant", with "CN" or "SG" "zh-Hans"; without a country it has left
    // above as "zh".
    return country == "TW" || country == "HK" || country == "MO" ? "zh-Hant" : "zh-Hans";
}

int Machine::Memory() { return SDL_GetSystemRAM(); }

void Machine::Vibrate() {
    if (SDL_InitSubSystem(SDL_INIT_HAPTIC) < 0) return;
    // Opened at the first call only; a failure is kept too and not tried again.
    static SDL_Haptic* motor = SDL_HapticOpen(0);  // none: a device that cannot
    if (motor && SDL_HapticRumbleInit(motor) == 0) SDL_HapticRumblePlay(motor, 0.7f, 300);
}

std::string Machine::CopyText(const std::string& text) {
    return SDL_SetClipboardText(text.c_str()) == 0 ? "" : SDL_GetError();
}

// Here the system does none of it.
void Machine::SetLanguage(std::string_view) {}
double Machine::SecondsWaited() { return 0; }
void Machine::NotifyOpened() {}
bool Machine::ReloadLatestVersion() { return false; }
