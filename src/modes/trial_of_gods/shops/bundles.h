// The bundles of the trial of gods, each so many times in a season: one for a video, one with a gift that he
// picks, and others as they are.
#pragma once
#include "engine/scene/object.h"

class TrialOfGodBundleContent final : public Component {
  public:
    Ref<SceneObject> goContent;
    Ref<SceneObject> itemFree, itemSelected, itemNormal;  // templates

    static void Describe(Type<TrialOfGodBundleContent>& t);
    void ShowUi();
};
