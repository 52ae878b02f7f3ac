// What is left of a hero's shield, on the bar of his health: over its end while he is unhurt, else behind it.
#pragma once
#include "engine/scene/object.h"

class BaseHero;

class ShieldProgressController : public Component {
  public:
    static void Describe(Type<ShieldProgressController>& t);

    Ref<SceneObject> progress;  // its x scale is the part of the bar that it covers
    float currShieldPoint = 0;

    // This hero's one bar, filled anew; none when he shows no health. Whoever gives the shield hides it
    // again.
    static ShieldProgressController* Show(BaseHero& hero, float ratio, float shieldPoint);
    void InitProgress(BaseHero* hero, float ratio, float shieldPoint);  // `ratio` changes nothing

    void Frame() override;

  private:
    void UpdateFill();

    Ref<BaseHero> owner;
    float percentHp = 0;  // when the shield began
};
