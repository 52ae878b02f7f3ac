/*
 * Spawns effects when a figure's animation reaches their frames. An animation that starts on track
 * 0 fills the queue with the FrameData that carry its name; Frame then compares the track time
 * with each entry, spawns those that are due and takes them out. The end of the animation, the
 * start of another or switching the component off empties the queue, so what was not reached by
 * then is dropped.
 */
#include "battle/visuals/play_effect_by_frame.h"

#include "battle/visuals/vfx_spawner.h"
#include "engine/animation/puppet.h"

REGISTER_COMPONENT(FrameData);
REGISTER_COMPONENT(PlayEffectByFrame);

void FrameData::Describe(Type<FrameData>& t) {
    t.Base<Component>();
    t.Field("animName", &FrameData::animName);
    t.Field("startFrame", &FrameData::startFrame);
    t.Field("effectType", &FrameData::effectType);
    t.Field("effectName", &FrameData::effectName);
    t.Field("parent", &FrameData::parent);
    t.Field("movesWithParent", &FrameData::movesWithParent);
    t.Field("localPosition", &FrameData::localPosition);
    t.Field("localScale", &FrameData::localScale);
    t.Field("skinName", &FrameData::skinName);
}

void PlayEffectByFrame::Describe(Type<PlayEffectByFrame>& t) {
    t.Base<Component>();
    t.Field("anim", &PlayEffectByFrame::anim);
}

void PlayEffectByFrame::OnWake() {
    if (!anim) anim = Object().GetInChildren<Puppet>();
    if (!anim) return;
    anim->started += {this, &PlayEffectByFrame::StartAnimation};
    anim->completed += {this, &PlayEffectByFrame::EndAnimation};
}

void PlayEffectByFrame::StartFirstAnimation() {
    if (anim) PlayAnimationEffectByName(anim->Current());
}

void PlayEffectByFrame::StartAnimation(int track, std::string_view animName) {
    // Only track 0 counts: an animation laid over it on another track neither fills nor clears the
    // queue.
    if (track == 0) PlayAnimationEffectByName(animName);
}

void PlayEffectByFrame::EndAnimation(int track, std::string_view) {
    if (track == 0) StopAnimationEffect();
}

void PlayEffectByFrame::PlayAnimationEffectByName(std::string_view animName) {
    // Entries of the previous animation must go first, as their frames would be measured against
    // the time of the new one.
    StopAnimationEffect();
    if (!IsActive()) return;
    Object().ForEach<FrameData>([&](FrameData& data) {
        if (data.animName == animName && !data.effectName.empty()) queue.push_back(&data);
    });
}

void PlayEffectByFrame::Frame() {
    if (queue.empty() || !anim) return;
    // Seconds become frames: 0.3 seconds are frame 9. An entry is due once its frame is reached or
    // passed, so a slow picture that jumps from 8 to 11 still shows the effect of 9.
    const float frame = anim->TrackTime() * 30;
    for (size_t i = 0; i < queue.size();) {
        const FrameData* data = queue[i].Get();
        // An entry for another skin waits in the queue and still appears if the skin changes
        // before the animation ends. One whose FrameData is gone falls through and is removed
        // without a spawn.
        if (data && (frame < static_cast<float>(data->startFrame) ||
                     (!data->skinName.empty() && data->skinName != anim->Skin()))) {
            ++i;
            continue;
        }
        // The index stays, because the next entry moves into this place. Removal comes before
        // Spawn, so an entry is tried once for each start, even if no effect can be had.
        queue.erase(queue.begin() + static_cast<long>(i));
        if (data) Spawn(*data);
    }
}

SceneObject* PlayEffectByFrame::SpawnObject(std::string_view effectType, std::string_view effectName) {
    VfxSpawner* spawner = VfxSpawner::Instance();
    return spawner ? spawner->TakeEffect(effectType, effectName, {}) : nullptr;
}

void PlayEffectByFrame::Spawn(const FrameData& data) {
    SceneObject* effect = SpawnObject(data.effectType, data.effectName);
    if (!effect) return;
    SceneObject* parent = data.parent.Get();
    if (parent && data.movesWithParent) {
        // The parent comes first, since the position, rotation and scale below are measured from
        // it.
        effect->SetParent(*parent);
        effect->SetPosition(data.localPosition);
        effect->SetRotation(0);
        effect->SetScale(data.localScale);
        return;
    }
    // A free effect is placed once and stays there while the figure moves on.
    effect->SetWorldPosition(parent ? parent->WorldPosition()
                                    : Object().WorldPosition() + data.localPosition);
    effect->SetRotation(parent ? parent->Rotation() : 0);
    effect->SetScale(parent ? parent->Scale() : Object().Scale());
}
