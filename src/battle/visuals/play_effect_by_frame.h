// Shows effects at moments of a figure's animations: dust under a foot, sparks on a blade.
//
//     <PlayEffectByFrame/>
//     <Object name="sparks">
//       <FrameData animName="attack_melee_1" startFrame="9" effectType="Hero" effectName="sparks"/>
//     </Object>
#pragma once
#include "battle/units/clip_needs.h"
#include "engine/scene/object.h"

class Puppet;

// One effect of one animation.
class FrameData final : public Component, public IAsksForClips {
  public:
    static void Describe(Type<FrameData>& t);
    std::string animName;
    int startFrame = 0;  // 30 of them a second
    std::string effectType, effectName;
    Ref<SceneObject> parent;      // none: where the figure stands
    bool movesWithParent = true;  // it moves along with the parent
    Vec2 localPosition;
    Vec2 localScale{1, 1};
    std::string skinName;  // only for this skin
    void AskForClips(ClipNeeds& needs) const override { needs.Clip(animName); }
};

class PlayEffectByFrame : public Component {
  public:
    static void Describe(Type<PlayEffectByFrame>& t);
    Ref<Puppet> anim;  // none: the first on its object or below

    // For a figure that came from its pool, whose animation goes on instead of starting.
    void StartFirstAnimation();
    void PlayAnimationEffectByName(std::string_view animName);
    void StopAnimationEffect() { queue.clear(); }
    // None, with a line in the log, when there is no such template.
    virtual SceneObject* SpawnObject(std::string_view effectType, std::string_view effectName);
    void OnWake() override;
    void OnDisable() override { StopAnimationEffect(); }
    void Frame() override;

  private:
    void StartAnimation(int track, std::string_view animName);
    void EndAnimation(int track, std::string_view animName);
    void Spawn(const FrameData& data);
    std::vector<Ref<FrameData>> queue;  // what the present animation is still to show
};
