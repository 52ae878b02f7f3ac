// The sound of an action follows its outcome. A button's own sound is only its click; what came of the touch
// is told here, by the one way that all of them go: who pays, by what is taken from him, who cannot, by the
// question whether he wants to visit the shop. Which sound it is stands in content/settings/outcomes.json.
#pragma once
#include <string>

struct OutcomeSound {
    // The player has paid, at the place that names itself so: the till, or that place's own sound.
    static void Paid(std::string_view place);
    // For real money.
    static void Purchased();
    // With the words that say why, where there are any (Popups::ShowNotifyPopup).
    static void Refused();
    // Good news that consists of words.
    static void Done(std::string notice);
    static void GiftsReceived();
    static void LevelGained();  // by a hero
    static void TowerTaught();
};
