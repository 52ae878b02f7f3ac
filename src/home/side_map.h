// A place beside the road of the world map that is promised and cannot be played yet.
#pragma once
#include "framework/widgets/buttons.h"

class SideMapBtnUI final : public BaseButtonUI {
  public:
    static constexpr float ALPHA_ANIMATION = 0.6f;
    static constexpr float ANIMATION_DURATION_ENABLE = 1, ANIMATION_DURATION_DISABLE = 0.5f;

    Ref<Image> img;
    Ref<Image> shade;      // lies over it
    Ref<Image> effectImg;  // a glow, which all of them share
    static void Describe(Type<SideMapBtnUI>& t);

    void OnClickBtn() override;
    void SetData(bool isActive);
    // Both answer how long they take.
    float ShowEnableAnimation(Action callback);
    float ShowDisableShadeAnimation(Action callback);
    Vec2 GetPosition() const { return Object().WorldPosition(); }
    void UpdateEffectPosition() { effectImg->Object().SetWorldPosition(GetPosition()); }

  private:
    float FadeShade(float alpha, float seconds, bool glows, Action callback);
};
