/*
 * Decides what is heard and how loud: effects and loops, the music, and the sounds of the
 * surroundings. Loops live in a ring of slots, and a caller stops one by its clip and slot index.
 * Music has a remembered level in decibels and a separate mute flag, which SetMusicVolume joins
 * into one volume. The fade also uses that level to notice that somebody else has taken over, so
 * changes to it have to go through these methods in their present order.
 */
#include "framework/sound/sound_manager.h"

#include "data/names/scene_names.h"
#include "data/settings.h"
#include "engine/core/random.h"
#include "engine/scene/world.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_manager.h"

// Hands out the slots in turn and begins again after the last, so the slot returned is the one
// given out longest ago.
MultipleAudioSourceController::EffectPlayer& MultipleAudioSourceController::Next() {
    EffectPlayer& source = audioSources[activeAudioSource];
    activeAudioSource = (activeAudioSource + 1) % audioSources.size();
    return source;
}
void MultipleAudioSourceController::PlayOneShot(Sound clip) {
    Audio::Play(clip);
    // The clip itself plays without a slot, yet the ring moves on; a loop found in that slot
    // finishes its round and is then forgotten.
    EffectPlayer& source = Next();
    Audio::EndLoopAfterRound(source.loop);
    source = {};
}
int MultipleAudioSourceController::PlayLoop(Sound clip) {
    // Read before Next moves on, since this is the index the caller needs for StopLoop.
    const auto index = static_cast<int>(activeAudioSource);
    EffectPlayer& source = Next();
    Audio::StopLoop(source.loop);
    source = {clip, Audio::PlayLoop(clip)};
    return index;
}
void MultipleAudioSourceController::StopLoop(Sound clip, int index) {
    if (index < 0 || index >= static_cast<int>(audioSources.size())) return;
    EffectPlayer& source = audioSources[static_cast<size_t>(index)];
    // The ring may have given the slot to another clip since; an old index must not stop that one.
    if (source.clip != clip) return;
    Audio::StopLoop(source.loop);
    source = {};
}

SoundManager::SoundManager() {
    // Fills the fields that Describe lists under their names; a sound field left out there is not
    // read from the settings.
    ReadSettings("sounds", TypeOf<SoundManager>(), this);
    EventManager::BattleFinished += {this, &SoundManager::HandleBattleFinished};
}

void SoundManager::Describe(Type<SoundManager>& t) {
    t.Field("m_menu", &SoundManager::m_menu);
    t.Field("UI", &SoundManager::UI);
    t.Field("stars", &SoundManager::stars);
    t.Field("archer_cast", &SoundManager::archer_cast);
    t.Field("barrack_cast", &SoundManager::barrack_cast);
    t.Field("barrack_silver_knight_cast", &SoundManager::barrack_silver_knight_cast);
    t.Field("barrack_mountain_fighter_cast", &SoundManager::barrack_mountain_fighter_cast);
    t.Field("mage_cast", &SoundManager::mage_cast);
    t.Field("mage_impact", &SoundManager::mage_impact);
    t.Field("golem_cast", &SoundManager::golem_cast);
    t.Field("golem_abyssal_cast", &SoundManager::golem_abyssal_cast);
    t.Field("golem_celestial_cast", &SoundManager::golem_celestial_cast);
    t.Field("golem_impact", &SoundManager::golem_impact);
    t.Field("barrack_die", &SoundManager::barrack_die);
    t.Field("barrack_silver_knight_die", &SoundManager::barrack_silver_knight_die);
    t.Field("barrack_mountain_fighter_die", &SoundManager::barrack_mountain_fighter_die);
    t.Field("barrack_silvan_warrior_die", &SoundManager::barrack_silvan_warrior_die);
    t.Field("dragon_build", &SoundManager::dragon_build);
    t.Field("dragon_normal_atk", &SoundManager::dragon_normal_atk);
    t.Field("dragon_die", &SoundManager::dragon_die);
    t.Field("dragon_fire_skill", &SoundManager::dragon_fire_skill);
    t.Field("dragon_earth_skill", &SoundManager::dragon_earth_skill);
    t.Field("dragon_ice_skill", &SoundManager::dragon_ice_skill);
    t.Field("dragon_impact", &SoundManager::dragon_impact);
    t.Field("luciusAttackRange", &SoundManager::luciusAttackRange);
    t.Field("tower_build", &SoundManager::tower_build);
    t.Field("tower_sell", &SoundManager::tower_sell);
    t.Field("item_freeze", &SoundManager::item_freeze);
    t.Field("item_healing", &SoundManager::item_healing);
    t.Field("item_meteor", &SoundManager::item_meteor);
    t.Field("_minionAttack", &SoundManager::_minionAttack);
    t.Field("_minionWalk", &SoundManager::_minionWalk);
}

// Sets both flags before the menu music starts, because PlayMusic takes its mute state from
// isMusicOn.
void SoundManager::ApplySwitches(bool isMusic, bool isSound) {
    isMusicOn = isMusic;
    isSoundOn = isSound;
    isSound ? multipleAudioSourceController.UnMute() : multipleAudioSourceController.Mute();
    Audio::SetVolume(AudioLine::Voice, isSound);
    PlayMusicMenu(0);
}
void SoundManager::SetCanPlayMusic(bool isCan) {
    isMusicOn = isCan;
    MuteMusic(!isCan);
}
void SoundManager::SetCanPlaySound(bool isCan) {
    isSoundOn = isCan;
    isCan ? multipleAudioSourceController.UnMute() : multipleAudioSourceController.Mute();
    Audio::SetVolume(AudioLine::Voice, isCan);
    Audio::SetVolume(AudioLine::Ambience, isCan);
}
void SoundManager::MuteAmbience(bool isMute) {
    Audio::SetVolume(AudioLine::Ambience, !isMute);
    // Outside a battle the track is dropped as well as its volume changed. IsNull is asked first,
    // so that Instance is not needed when there is no scene manager.
    if (SSSceneManager::IsNull() ||
        !SSSceneManager::Instance().IsSceneInAnyStack(SceneNameConstants::GAME_PLAY))
        Audio::PlayTrack(AudioLine::Ambience, {});
}

void SoundManager::MuteMusic(bool isMute) {
    isMusicMuted = isMute;
    // Applies the remembered level again, so music that is unmuted returns as loud as it was.
    SetMusicVolume(musicDecibels);
}
void SoundManager::SetMusicVolume(float decibels) {
    musicDecibels = decibels;
    // Turns decibels into a factor: 0 gives 1, -20 gives 0.1. While muted the factor is 0, but the
    // level above is still remembered.
    Audio::SetVolume(AudioLine::Music, isMusicMuted ? 0 : std::pow(10.0f, decibels / 20));
}

void SoundManager::PlayMusicMenu(int index, bool) {
    // An index outside the list leaves the present music playing.
    if (index >= 0 && index < static_cast<int>(m_menu.size())) PlayMusic(m_menu[static_cast<size_t>(index)]);
}
void SoundManager::PlayMusic(Sound music) {
    // Back to the full level, which also ends a fade under way, as that finds a level it did not
    // set.
    musicDecibels = MAX_VOLUME;
    MuteMusic(!isMusicOn);
    // A tune that is already on is not started again from its beginning.
    if (Audio::Track(AudioLine::Music) != music) Audio::PlayTrack(AudioLine::Music, music);
}
void SoundManager::PlayEnvironmentSound(Sound audio) {
    Audio::SetVolume(AudioLine::Ambience, isSoundOn);
    Audio::PlayTrack(AudioLine::Ambience, audio);
}
// First when the battle is decided: the tune makes room for what its end has to say. Then when the result
// opens, which has a tune of its own.
void SoundManager::StopBGMMusic() {
    if (isMusicMuted) return;
    // The full level means that no fade is running, so one starts. Any other level means a second
    // call during the fade: the music is then silenced at once, and resetting the level makes the
    // routine quit.
    if (musicDecibels == MAX_VOLUME) {
        World::Instance().Start(FadeOutAudioBGM());
        return;
    }
    musicDecibels = MAX_VOLUME;
    MuteMusic(true);
}
Routine SoundManager::FadeOutAudioBGM() {
    constexpr float kSeconds = 2;
    float left = 1, level = MAX_VOLUME;
    while (level > MIN_VOLUME) {
        left -= World::Instance().FrameTime() / kSeconds;
        // `left` falls evenly from 1 to 0 in two seconds, and its logarithm gives the decibels:
        // halfway, 0.5 is about -6, which SetMusicVolume turns back into a factor of 0.5. At 0
        // there is no logarithm, so MIN_VOLUME is used and ends the loop.
        SetMusicVolume(level = left > 0 ? 20 * std::log10(left) : MIN_VOLUME);
        co_await NextFrame();
        if (musicDecibels != level) co_return;  // the next tune has begun, or there is silence already
    }
    // The music ends muted but with its level restored, so that a later unmute is not stuck at the
    // faded level.
    musicDecibels = MAX_VOLUME;
    MuteMusic(true);
}

void SoundManager::PlayRandomSound(const std::vector<Sound>& clips) {
    PlayOf(clips, otherDice.Whole(0, static_cast<int>(clips.size())));
}
void SoundManager::PlayOf(const std::vector<Sound>& bank, int index) {
    // The range check lets callers pass computed indexes; one outside the bank, or any for an
    // empty bank, plays nothing.
    if (index >= 0 && index < static_cast<int>(bank.size())) PlaySound(bank[static_cast<size_t>(index)]);
}

void SoundManager::PlayDragonCast(int id) {
    // Ids up to 2 share the first sound, 3 to 5 take the second to the fourth, and higher ones are
    // silent.
    if (id <= 5) PlayOf(dragon_normal_atk, std::max(id - 2, 0));
}
void SoundManager::PlayDragonTowerBuild(int level, int branch) {
    // Levels below 3 share the first sound. At level 3 the branches 0 to 2 take the second to the
    // fourth; other branches and higher levels are silent.
    if (level < 3) PlayOf(dragon_build, 0);
    if (level == 3 && branch >= 0 && branch <= 2) PlayOf(dragon_build, branch + 1);
}
int SoundManager::PlayMinionWalk() {
    // Checked here because the element is taken directly, without the range check of PlayOf. The
    // -1 is an index that MultipleAudioSourceController::StopLoop ignores.
    if (_minionWalk.empty()) return -1;
    return PlayLoopSound(
        _minionWalk[static_cast<size_t>(otherDice.Whole(0, static_cast<int>(_minionWalk.size())))]);
}
