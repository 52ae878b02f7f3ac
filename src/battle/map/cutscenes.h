// The scenes that three maps and the prologue play in the middle of a battle. Each is a template with a
// timeline, which calls the actions of the controller on its root. The controller takes the camera and the
// player's taps away, and gives them back at its end. Nobody loses a battle meanwhile: once it has begun, it
// stands still until he can act again, and only the scene and the boss on his seat move.
#pragma once
#include <optional>

#include "engine/audio/audio.h"
#include "engine/draw/draw.h"

class BaseHero;

namespace Cutscene {

// A scene has the player's hands.
bool IsPlaying();
// Passes over it, where it lets one: for the back key. False when none is playing.
bool Skip();

class CutsceneController : public Component {
  public:
    static void Describe(Type<CutsceneController>& t);
    Ref<Camera> overviewCamera;
    // The overview camera glides after it, within the map. Its scale is the part of the widest view that is
    // shown.
    Ref<SceneObject> aim;

    // The player can only watch. Its last seconds may already belong to him.
    bool IsInputBlocked() const { return isInputBlocked; }
    virtual void SkipCutscene() {}
    void Frame() override;

  protected:
    // From here on the player watches, until GiveBack().
    virtual void StartCutscene();
    void BeginWithBattleCamera();
    void DisableCameraInGame() { SwitchCameras(true); }
    void EnableCameraInGame() { SwitchCameras(false); }
    void BlockInput(bool isBlocked);
    void HideHeroes();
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
class CutsceneSound final : public Component {
  public:
    static void Describe(Type<CutsceneSound>& t);
    Sound sound;
    Sound tune;  // of the place from here on
    void OnEnable() override;
};

// The guests come down to the mill. The map's lesson starts it.
class CutsceneStartMap2Controller final : public CutsceneController {
  public:
    static void Describe(Type<CutsceneStartMap2Controller>& t);
    Ref<SceneObject> skipButton;
    // How the lesson shows the build points again, which it has hidden.
    void SetMapTutorialControl(Action showAllTowerPoint) { showBuildPoints = std::move(showAllTowerPoint); }
    // Before the camera comes back to it.
    void ShowField();
    void EndCutscene();
    void SkipCutscene() override;
    void RemoveScene() { Object().Destroy(); }
    void OnWake() override;

  private:
    Action showBuildPoints;
};

// The dragon lands on her cushion.
class CutsceneStartMap20Controller final : public CutsceneController {
  public:
    static void Describe(Type<CutsceneStartMap20Controller>& t);
    void EndCutscene() { GiveBack(); }
    void SkipCutscene() override;
    void OnWake() override;
};

// She has fallen asleep, and her keeper has had enough.
class CutsceneEndWaveMap20Controller final : public CutsceneController {
  public:
    static void Describe(Type<CutsceneEndWaveMap20Controller>& t);
    void EndCutscene();
    void SkipCutscene() override { EndCutscene(); }
    void OnWake() override { StartCutscene(); }
};

// The Host bids the player welcome.
class CutsceneStartMap40 final : public CutsceneController {
  public:
    static void Describe(Type<CutsceneStartMap40>& t);
    void EndCutscene() { GiveBack(); }
    void SkipCutscene() override { EndCutscene(); }
};

// He leaves, and the Wolf comes out of his kennel.
class CutsceneLastWaveMap40 final : public CutsceneController {
  public:
    static void Describe(Type<CutsceneLastWaveMap40>& t);
    int _idBoss39 = 39;
    void EndCutscene();
    void SkipCutscene() override;

  private:
    void SpawnBoss();
};

// The feast is over. The result waits for its end.
class CutsceneEndMap40 final : public CutsceneController {
  public:
    static void Describe(Type<CutsceneEndMap40>& t);
    void StartCutscene() override;
    void EndCutscene();
};

}  // namespace Cutscene
