// The scenes that three maps and the prologue play in the middle of a battle. Each is a template with a
// timeline, which calls the actions of the controller on its root. The controller takes the camera and the
// player's taps away, and gives them back at its end. Nobody loses a battle meanwhile: once it has begun, it
// stands still until he can act again, and only the scene and the boss on his seat move.
#pragma once
#include <optional>

#include "engine/audio/audio.h"
#include "engine/draw/draw.h"

class BaseHero;
class CameraController;

namespace Cutscene {

// A scene has the player's hands.
bool IsPlaying();
// Passes over it, where it lets one: for the back key. False when none is playing.
bool Skip();

class CutSceneController : public Component {
  public:
    static void Describe(Type<CutSceneController>& t);
    Ref<Camera> overviewCamera;
    // The overview camera glides after it, within the map. Its scale is the part of the widest view that is
    // shown.
    Ref<SceneObject> aim;

    // The player can only watch. Its last seconds may already belong to him.
    bool IsInputBlocked() const { return isInputBlocked; }
    virtual void SkipCutScene() {}
    void Frame() override;

  protected:
    // From here on the player watches, until GiveBack().
    virtual void StartCutScene();
    void BeginWithBattleCamera();
    void DisableCameraInGame() { SwitchCameras(true); }
    void EnableCameraInGame() { SwitchCameras(false); }
    void BlockInput(bool isBlocked);
    void HideAllHero();
    void ShowHeroes();
    void GiveBack();

  private:
    void SwitchCameras(bool isOverview);
    void HoldBattle();
    void ReleaseBattle();
    std::vector<Ref<BaseHero>> hiddenHeroes;
    float playersHeight = 0;         // it never shows more than he did
    std::optional<float> heldSpeed;  // of the battle that stands still
    bool isInputBlocked = false;
};

// Heard when the timeline shows its object.
class CutSceneSound final : public Component {
  public:
    static void Describe(Type<CutSceneSound>& t);
    Sound sound;
    Sound tune;  // of the place from here on
    void OnEnable() override;
};

// The guests come down to the mill. The map's lesson starts it.
class CutSceneStartMap2Controller final : public CutSceneController {
  public:
    static void Describe(Type<CutSceneStartMap2Controller>& t);
    Ref<SceneObject> skipButton;
    // How the lesson shows the build points again, which it has hidden.
    void SetMapTutorialControl(Action showAllTowerPoint) { showBuildPoints = std::move(showAllTowerPoint); }
    void EndScene();
    void SkipCutScene() override;
    void RemoveScene() { Object().Destroy(); }
    void OnWake() override;

  private:
    Action showBuildPoints;
};

// The dragon lands on her cushion.
class CutSceneStartMap20Controller final : public CutSceneController {
  public:
    static void Describe(Type<CutSceneStartMap20Controller>& t);
    void EndScene() { GiveBack(); }
    void SkipCutScene() override;
    void OnWake() override;
};

// She has fallen asleep, and her keeper has had enough.
class CutSceneEndWaveMap20Controller final : public CutSceneController {
  public:
    static void Describe(Type<CutSceneEndWaveMap20Controller>& t);
    void EndCutScene();
    void SkipCutScene() override { EndCutScene(); }
    void OnWake() override { StartCutScene(); }
};

// The Host bids the player welcome.
class CutSceneStartMap40 final : public CutSceneController {
  public:
    static void Describe(Type<CutSceneStartMap40>& t);
    void EndCutScene() { GiveBack(); }
    void SkipCutScene() override { EndCutScene(); }
};

// He leaves, and the Wolf comes out of his kennel.
class CutSceneLastWaveMap40 final : public CutSceneController {
  public:
    static void Describe(Type<CutSceneLastWaveMap40>& t);
    int _idBoss39 = 39;
    void EndCutScene();
    void SkipCutScene() override;

  private:
    void SpawnBoss();
};

// The feast is over. The result waits for its end.
class CutSceneEndMap40 final : public CutSceneController {
  public:
    static void Describe(Type<CutSceneEndMap40>& t);
    void StartCutScene() override;
    void EndCutScene();
};

}  // namespace Cutscene
