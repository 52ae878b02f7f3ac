// The screen on which a battle is fought: it starts the battle of the chosen mode, and owns pause, speed and
// the back key.
#pragma once
#include "framework/scene/scene_controller.h"

class BaseGameController;
class UIManager;

class GamePlayScene : public SSController {
  public:
    static void Describe(Type<GamePlayScene>& t);
    static GamePlayScene* Instance() { return instance.Get(); }

    Ref<UIManager> managerUI;
    Ref<BaseGameController> controller;  // of the kind that this scene is made for
    float currentSpeed = 1;

    void OnShow() override;
    void OnBackKeyPressed() override;
    bool HandleBackKey() override;
    void OnClickPause();
    void OnClickBtnSpeed() { ChooseNextGameSpeed(); }
    // The next speed that the player may choose.
    void ChooseNextGameSpeed();
    // Yes when the player has sped this battle up already. Else no, and once more when he has answered the
    // offer of a video.
    void AskForSpeedVideo(Callback<bool> callback);

    void OnWake() override;
    void OnDisable() override;
    void OnDestroy() override;

  private:
    void HandleOnLoadingComplete();
    void OnBackgroundChanged(bool isAway);
    void Quit(bool isSure);
    void SetGameSpeed(float speed);
    float FastestGameSpeed() const;
    bool hasSpedUp = false;

    static inline Ref<GamePlayScene> instance;
    bool isQuitPopupOpen = false;
};
