// The loading overlay: covers the game while something outside it has to answer.
#pragma once
#include "framework/scene/scene_controller.h"

class LoadingScene : public SSController {
  public:
    bool isShowImage = true;
    Ref<SceneObject> img;
    Ref<SceneObject> hourglass;  // on it; turns
    static void Describe(Type<LoadingScene>& t);
    void OnEnable() override;
    void OnDisable() override;
};
