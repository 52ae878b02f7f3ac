/*
 * Plays sounds in time with an animation. Starting one by name gathers its cues into a queue, with
 * frames turned into seconds, and a routine plays each cue once its time has passed. One animation
 * is followed at a time: a new start stops the routine and empties the queue.
 */
#include "framework/sound/sound_cues.h"

#include "engine/animation/puppet.h"
#include "engine/scene/world.h"
#include "framework/sound/sound_manager.h"

namespace DV {

REGISTER_COMPONENT(PlaySoundEffectByFrame);

void SoundFrameData::Describe(Type<SoundFrameData>& t) {
    t.Field("frame", &SoundFrameData::frame);
    t.Field("fixedFolderPath", &SoundFrameData::fixedFolderPath);
    t.Field("fixedFileName", &SoundFrameData::fixedFileName);
}
void SoundEffectData::Describe(Type<SoundEffectData>& t) {
    t.Field("animName", &SoundEffectData::animName);
    t.Field("listSoundFrameData", &SoundEffectData::listSoundFrameData);
}
void PlaySoundEffectByFrame::Describe(Type<PlaySoundEffectByFrame>& t) {
    t.Base<Component>();
    t.Field("soundEffects", &PlaySoundEffectByFrame::soundEffects);
}

void SoundFrameData::ParseData(const std::vector<std::string>& config) {
    // A row with fewer than four cells leaves the cue unchanged; the first cell is not read.
    if (config.size() < 4) return;
    ParseNumber(config[1], frame);
    fixedFolderPath = config[2];
    fixedFileName = config[3];
}
void SoundEffectData::ParseData(const std::vector<std::string>& config) {
    listSoundFrameData.emplace_back().ParseData(config);
}

void PlaySoundEffectByFrame::PlayAnimationEffectByName(std::string animName) {
    // Stops the old routine before the queue is refilled, or two routines would work through the
    // same queue.
    StopAnimationEffect();
    previewAnimation = std::move(animName);
    queue.clear();
    for (const SoundEffectData& effect : soundEffects) {
        if (effect.animName != previewAnimation) continue;
        // Entries with the same animation name are all gathered. At 30 frames a second, frame 45
        // is due after 1.5 seconds.
        for (const SoundFrameData& cue : effect.listSoundFrameData)
            queue.push_back(
                {static_cast<float>(cue.frame) / 30, cue.fixedFolderPath + "/" + cue.fixedFileName});
    }
    if (!queue.empty()) effectCoroutineHandle = Start(PlayQueue());
}

void PlaySoundEffectByFrame::StopAnimationEffect() { Stop(std::exchange(effectCoroutineHandle, 0)); }

void PlaySoundEffectByFrame::PreviewAnimation(std::string animName) {
    if (Puppet* anim = Object().GetInChildren<Puppet>()) anim->Play(animName, false);
    PlayAnimationEffectByName(std::move(animName));
}

Routine PlaySoundEffectByFrame::PlayQueue() {
    for (float elapsed = 0; !queue.empty(); elapsed += World::Instance().DeltaTime()) {
        // Looks at the whole queue each frame, so cues need no order. A cue waits until `elapsed`
        // is greater than its time; one at frame 0 is therefore heard on a later pass, not on the
        // first.
        std::erase_if(queue, [&](const SoundQueueAction& cue) {
            if (cue.time >= elapsed) return false;
            PlaySoundByPath(cue.path);
            return true;
        });
        co_await NextFrame();
    }
}

void PlaySoundEffectByFrame::PlaySoundByPath(std::string_view path) {
    // "steps/stone" gives "stone". Without a slash, rfind returns npos, and adding 1 wraps it to
    // 0, so the whole path is the name.
    SoundManager::Instance().PlaySound(Sound(path.substr(path.rfind('/') + 1)));
}

}  // namespace DV
