// Freezes the battle and offers to go on, to leave, or to begin anew.
#pragma once
#include "battle/flow/battle_result.h"
#include "framework/scene/scene_controller.h"

// Between a click and OnDisable the choice lives in popupCallbackType, and the speed of the battle
// in previousTimeScale. The choice starts as Exit and returns to it after each delivery, so a
// popup closed without a confirmed quit delivers Exit.
class PausePopupScene : public SSController {
  public:
    static void Describe(Type<PausePopupScene>& t);

    Ref<Toggle> lowQuality, mediumQuality, highQuality;
    Ref<SceneObject> replayButton, ratingButton;

    void OnSet(const Data& data) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnClickExit();
    void OnClickQuit();
    void OnClickRestart();
    void OnQualitySettingsChanged(bool isOn);

  private:
    std::array<Toggle*, 3> QualityButtons() const;  // by level
    void Refresh();
    void HandleOnClickQuit(bool isSure);
    void QuitTrialOfGods(bool isSure);
    void HandleOnClickRestart(bool isSure);
    void SaveData();

    float previousTimeScale = 1;
    PopupAnswer popupCallbackType = PopupAnswer::Exit;
};
