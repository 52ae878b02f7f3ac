// The stars of a won battle: each comes with its own sound and sparks, then the whole screen celebrates. The
// popup's animation calls these actions.
#pragma once
#include "engine/scene/object.h"

// Keeps effects ready, as its children, and shows copies of them.
class EffectCopies final : public Component {
  public:
    static void Describe(Type<EffectCopies>& t) { t.Base<Component>(); }
    // A copy of the child at `index`, at a place in the world.
    void Show(int index, Vec2 position);
    void destroyParticles();
    void OnWake() override;

  private:
    std::vector<Ref<SceneObject>> Particle;  // the children to copy
    std::vector<Ref<SceneObject>> onScreenParticles;
};

class VictoryStars final : public Component {
  public:
    Ref<EffectCopies> effects;  // sparks of a star, then those of the victory
    std::vector<Ref<SceneObject>> victoryStars;
    std::vector<Ref<SceneObject>> listEfxVictory;  // where the victory is celebrated
    Action ShowEffectGemCallback;
    static void Describe(Type<VictoryStars>& t);

    // Silent for a star that was not won.
    void PlaySoundStar(int i);
    Routine IEShowEffectVictory();
    void ShowEffectGem() { ShowEffectGemCallback(); }

  private:
    void PlaySoundStar0() { PlaySoundStar(0); }
    void PlaySoundStar1() { PlaySoundStar(1); }
    void PlaySoundStar2() { PlaySoundStar(2); }
    void ShowEffectVictory() { Start(IEShowEffectVictory()); }
};
