// The popup that tells how likely a summon brings runes of each kind and star.
#pragma once
#include "framework/scene/scene_controller.h"

class RuneDropRateScene : public SSController {
  public:
    Ref<Label> lbType;
    std::vector<Ref<Label>> lbStars;  // from two stars on
    static void Describe(Type<RuneDropRateScene>& t);
    void OnEnable() override;
};
