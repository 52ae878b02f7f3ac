// What the system tells of the machine, and does for the game.
#pragma once
#include <string>
#include <string_view>

struct Machine {
    static std::string Name();  // that its owner gave it
    static std::string Model();
    // "en", "de"; Chinese in its two scripts is "zh-Hans" and "zh-Hant" where the system tells them apart.
    static std::string Language();
    static int Memory();  // MB
    static void Vibrate();
    // Answers why it was not copied, or nothing.
    static std::string CopyText(const std::string& text);
    // What the system writes around the game follows the player's language.
    static void SetLanguage(std::string_view code);
    // How many seconds he has looked at a loading bar before the program could begin.
    static double SecondsWaited();
    // The first screen can be seen: a picture that stood for the game until then goes away.
    static void NotifyOpened();
    // A page is the latest game as soon as it opens again, and does so. False: a new one comes from a store.
    static bool ReloadLatestVersion();
};
