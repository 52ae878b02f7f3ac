// Sounds that belong to frames of a figure's animations: a step, a wing beat.
#pragma once
#include "engine/scene/object.h"

namespace DV {

// A sound at a frame of an animation, of which a second has 30.
struct SoundFrameData {
    int frame = 0;
    std::string fixedFolderPath;
    std::string fixedFileName;
    static void Describe(Type<SoundFrameData>& t);
    // A row of cells: a name, the frame, the folder and the file.
    void ParseData(const std::vector<std::string>& config);
};
struct SoundEffectData {
    std::string animName;
    std::vector<SoundFrameData> listSoundFrameData;
    static void Describe(Type<SoundEffectData>& t);
    void ParseData(const std::vector<std::string>& config);
};

// Sounds that belong to the frames of a figure's animations.
class PlaySoundEffectByFrame final : public Component {
  public:
    std::vector<SoundEffectData> soundEffects;
    static void Describe(Type<PlaySoundEffectByFrame>& t);

    // The animation began: its sounds follow in time.
    void PlayAnimationEffectByName(std::string animName);
    void StopAnimationEffect();
    static void PlaySoundByPath(std::string_view path);  // the last part of which is the sound's name

  private:
    struct SoundQueueAction {
        float time;
        std::string path;
    };
    Routine PlayQueue();
    std::vector<SoundQueueAction> queue;
    std::string previewAnimation;
    RoutineId effectCoroutineHandle = 0;

  public:
    // ---- nobody calls these at present ----
    // Plays that animation of the figure once, with its sounds.
    void PreviewAnimation(std::string animName);
    const std::string& GetPlayingAnimation() const { return previewAnimation; }
};

}  // namespace DV
