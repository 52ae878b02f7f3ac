/*
 * Turns the outcome of an action into a sound, most of them looked up in the settings block
 * "outcomes". Payments may have a sound of their own for the place where they happen. Good news in
 * words is different: it has a fixed confirming sound and opens a popup.
 */
#include "framework/sound/outcome_sound.h"

#include "data/names/scene_names.h"
#include "data/settings.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/sound_manager.h"

namespace {

struct OutcomeSounds {
    static constexpr std::string_view Name = "outcomes";
    Sound paid, purchased, refused, giftsReceived, levelGained, towerTaught;
    OrderedMap<std::string, Sound> paidAt;  // none where something else is heard at once

    static void Describe(Type<OutcomeSounds>& t) {
        t.Field("paid", &OutcomeSounds::paid);
        t.Field("purchased", &OutcomeSounds::purchased);
        t.Field("refused", &OutcomeSounds::refused);
        t.Field("giftsReceived", &OutcomeSounds::giftsReceived);
        t.Field("levelGained", &OutcomeSounds::levelGained);
        t.Field("towerTaught", &OutcomeSounds::towerTaught);
        t.Field("paidAt", &OutcomeSounds::paidAt);
    }
};

// Takes the field and not the sound, so that the callers need not fetch the settings themselves.
void Play(Sound OutcomeSounds::*sound) {
    SoundManager::Instance().PlaySound(Settings<OutcomeSounds>().*sound);
}

}  // namespace

void OutcomeSound::Paid(std::string_view place) {
    // An entry for the place replaces the common sound and is not added to it; a place without an
    // entry falls back to `paid`.
    if (const Sound* own = Settings<OutcomeSounds>().paidAt.Find(std::string(place)))
        SoundManager::Instance().PlaySound(*own);
    else
        Play(&OutcomeSounds::paid);
}
void OutcomeSound::Purchased() { Play(&OutcomeSounds::purchased); }
void OutcomeSound::Refused() { Play(&OutcomeSounds::refused); }
void OutcomeSound::Done(std::string notice) {
    SoundManager::Instance().PlayUISound(UI_SOUND::CONFIRM);
    SSSceneManager::Instance().PopUp(SceneNameConstants::NOTIFY_POPUP, std::move(notice));
}
void OutcomeSound::GiftsReceived() { Play(&OutcomeSounds::giftsReceived); }
void OutcomeSound::LevelGained() { Play(&OutcomeSounds::levelGained); }
void OutcomeSound::TowerTaught() { Play(&OutcomeSounds::towerTaught); }
