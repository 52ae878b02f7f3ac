/*
 * Notes each UI sound under its text in lower case, then signals it.
 */
#include "framework/sound_manager.h"

#include "engine/play.h"

void SoundManager::PlayUISound(UI_SOUND type) {
    std::string name = ToText(type);
    for (char& c : name) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
    Play::NoteSound(name);
    UISoundAsked(type);
}
