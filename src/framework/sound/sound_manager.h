// The one player of all sounds and tunes, asked by occasion: a tower is built, an archer shoots, a button is
// pressed. Which sounds belong to an occasion stands in content/settings/sounds.json. The player's two
// switches, music and sound, mute; what is muted goes on unheard.
#pragma once
#include "engine/audio/audio.h"
#include "engine/scene/object.h"
#include "engine/scene/singleton.h"

ENUM(UI_SOUND, BACK, BUY, CLICK, CONFIRM, DEFEAT, POPUP_CLOSE, POPUP_OPEN, SKILL_SELECT, STAR, VICTORY,
     GEM_COUNT, GEM_PICK, PURCHASE)

// The players of effects, used in turn. Sounds overlap freely; each player has one loop at most.
class MultipleAudioSourceController {
  public:
    // A loop of the player that is next ends with its present round.
    void PlayOneShot(Sound clip);
    // Answers the player that has it, for StopLoop().
    int PlayLoop(Sound clip);
    // Nothing when that player has another loop by now.
    void StopLoop(Sound clip, int index);
    void Mute() { Audio::SetVolume(AudioLine::Effects, 0); }
    void UnMute() { Audio::SetVolume(AudioLine::Effects, 1); }

  private:
    struct EffectPlayer {
        Sound clip;
        int loop = 0;
    };
    EffectPlayer& Next();
    std::array<EffectPlayer, 16> audioSources;
    size_t activeAudioSource = 0;
};

class SoundManager : public Singleton<SoundManager> {
  public:
    static constexpr float MAX_VOLUME = 0, MIN_VOLUME = -40;  // decibels, the ends of the music's fading

    SoundManager();
    static void Describe(Type<SoundManager>& t);

    // ---- the player's switches ----
    // When the player's record was loaded: music begins with the first menu tune, heard or not.
    void ApplySwitches(bool isMusic, bool isSound);
    void SetCanPlayMusic(bool isCan);
    void SetCanPlaySound(bool isCan);
    void MuteAmbience(bool isMute);

    // ---- music ----
    void PlayMusicMenu(int index, bool fadeIn = false);  // 0 the title, 1 the world map; every tune fades in
    void PlayMusic(Sound music);
    void PlayEnvironmentSound(Sound audio);
    // Until the next tune.
    void StopBGMMusic();
    Routine FadeOutAudioBGM();

    // ---- whatever a unit, a shot or a screen brings along ----
    void PlaySound(Sound clip) { multipleAudioSourceController.PlayOneShot(clip); }
    void PlayRandomSound(const std::vector<Sound>& clips);
    void PlayVoiceSound(Sound clip) { Audio::Speak(clip); }  // nothing while another voice speaks
    int PlayLoopSound(Sound clip) { return multipleAudioSourceController.PlayLoop(clip); }
    void StopLoopSound(Sound clip, int index) { multipleAudioSourceController.StopLoop(clip, index); }

    // ---- occasions ----
    void PlayUISound(UI_SOUND type) { PlayOf(UI, static_cast<int>(type)); }
    void PlayStar(int index) { PlayOf(stars, index); }  // of a victory, from 0: each is higher
    void PlayArcherCast() { PlayRandomSound(archer_cast); }
    void PlayBarrackCast() { PlayRandomSound(barrack_cast); }
    void PlayBarrackSilverKnightCast() { PlayRandomSound(barrack_silver_knight_cast); }
    void PlayBarrackMountainFighterCast() { PlayRandomSound(barrack_mountain_fighter_cast); }
    void PlayMageCast() { PlayRandomSound(mage_cast); }
    void PlayGolemCast() { PlayRandomSound(golem_cast); }
    void PlayGolemAbyssalCast() { PlayRandomSound(golem_abyssal_cast); }
    void PlayGolemCelestialCast() { PlayRandomSound(golem_celestial_cast); }
    void PlayBarrackDie() { PlayRandomSound(barrack_die); }
    void PlayBarrackSilverKnightDie() { PlayRandomSound(barrack_silver_knight_die); }
    void PlayBarrackMountainFighterDie() { PlayRandomSound(barrack_mountain_fighter_die); }
    void PlayBarrackSilvanWarriorDie() { PlayRandomSound(barrack_silvan_warrior_die); }
    void PlayMageImpact() { PlayRandomSound(mage_impact); }
    void PlayGolemImpact() { PlayRandomSound(golem_impact); }
    void PlayDragonCast(int id);
    void PlayTowerBuild() { PlaySound(tower_build); }
    void PlayTowerSell() { PlaySound(tower_sell); }
    void PlayDragonTowerBuild(int level, int branch);
    void PlayItemMeteor() { PlayRandomSound(item_meteor); }
    void PlayItemHealing() { PlaySound(item_healing); }

    MultipleAudioSourceController multipleAudioSourceController;

    // ---- what belongs to the occasions; where there are several, one is drawn or chosen by kind ----
    std::vector<Sound> m_menu, UI, stars;
    std::vector<Sound> archer_cast, mage_cast, mage_impact;
    std::vector<Sound> barrack_cast, barrack_silver_knight_cast, barrack_mountain_fighter_cast;
    std::vector<Sound> barrack_die, barrack_silver_knight_die, barrack_mountain_fighter_die,
        barrack_silvan_warrior_die;
    std::vector<Sound> golem_cast, golem_abyssal_cast, golem_celestial_cast, golem_impact;
    std::vector<Sound> dragon_build, dragon_normal_atk;  // the plain dragon, then those of the three branches
    std::vector<Sound> dragon_die, dragon_fire_skill, dragon_earth_skill, dragon_ice_skill, dragon_impact;
    std::vector<Sound> luciusAttackRange;  // the throw, the hit
    std::vector<Sound> item_meteor, _minionAttack, _minionWalk;
    Sound tower_build, tower_sell, item_freeze, item_healing;

  private:
    void PlayOf(const std::vector<Sound>& bank, int index);
    void HandleBattleFinished(bool) { StopBGMMusic(); }
    void MuteMusic(bool isMute);
    void SetMusicVolume(float decibels);  // of the music

    bool isMusicOn = true;
    bool isSoundOn = true;
    bool isMusicMuted = false;
    float musicDecibels = MAX_VOLUME;

  public:
    // ---- nobody calls these at present ----
    void PlayItemFreeze() { PlaySound(item_freeze); }
    void LuciusAttackRange() { PlayOf(luciusAttackRange, 0); }
    void LuciusAttackRangeImpact() { PlayOf(luciusAttackRange, 1); }
    void PlayMinionAttack() { PlayRandomSound(_minionAttack); }
    int PlayMinionWalk();
};
