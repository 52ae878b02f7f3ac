// A hero has reached the highest level. The game stands still while the player enjoys it.
#pragma once
#include "framework/scene/scene_controller.h"

struct HeroLevelUpData {
    std::vector<int> heroes;
    Action Callback;  // once the popup has gone
};

class LevelUpScene : public SSController {
  public:
    Ref<SceneObject> heroGo;  // a row; its first child is one hero

    static void Describe(Type<LevelUpScene>& t);
    void OnSet(const Data& data) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnClickBtnOk() { Close(); }

  private:
    Action callback;
    float timeScale = 1;
};
