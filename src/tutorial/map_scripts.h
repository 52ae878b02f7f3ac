// The scripts of the first three maps, which turn their battles into lessons: they build what stands there
// from the start, play the scenes, begin the steps, and have the places at which those point.
#pragma once
#include "battle/map/cutscenes.h"
#include "battle/map/map_events.h"
#include "battle/ui/tower_point_controller.h"
#include "data/unit_types.h"

class BaseHero;
class FieldTarget;

// Takes the touch on a plot that the hand points at; the dimming keeps all others from the field.
class TowerPointOverlay : public Component {
  public:
    Ref<FieldTarget> towerPointBtn;

    static void Describe(Type<TowerPointOverlay>& t);
    void OnWake() override;
    void OnTowerPointClick();

  private:
    Ref<TowerPointController> towerPointController;
};

// A scene of the prologue. It has the camera while it shows; its timeline calls NotifyMoment on the way and
// NotifyEnd at the end.
class SignalCutscene final : public Cutscene::CutsceneController {
  public:
    static void Describe(Type<SignalCutscene>& t);
    void OnMomentCall(Action action) { callbackEvent = std::move(action); }
    void OnEndCall(Action action) { callbackComplete = std::move(action); }
    void Play();
    void NotifyMoment() { callbackEvent(); }
    void NotifyEnd();

  private:
    Action callbackEvent, callbackComplete;
};

class MapScript : public MapEvent {
  public:
    static void Describe(Type<MapScript>& t) { t.Base<MapEvent>(); }
    void Init() override;
    void OnDisable() override;

    // Answers the button that lies on the plot now.
    SceneObject* SpawnTowerPointOverlayTutorial(TowerPointController& towerPoint);

  protected:
    // Builds for nothing, and raises the tower so often; with `branch` once more, and teaches it all it can
    // learn.
    void Build(size_t point, TowerType type, int upgrades, int branch = -1);
    // From here on the map has a lesson, which ends with it.
    void BeginLesson();
    // A step could not go on: the player gets the battle as any other.
    virtual void HandleGivenUp();
    // Calls HandleSecondWave ten seconds into it.
    void ListenToWaves();
    virtual void HandleSecondWave() {}
    // The loading screen has gone, and the new towers have been seen.
    static bool IsFieldInView();

    std::vector<Ref<TowerPointController>> anyTowerPoints;  // in the layout's order

  private:
    void TriggerWaveStart(int wave);
    Ref<SceneObject> overlay;
    bool hasLesson = false;
};

// The prologue: seven towers stand, the player builds the eighth.
class PrologueScript final : public MapScript {
  public:
    static inline Ref<PrologueScript> Instance;
    Ref<SignalCutscene> cutsceneStartGame, cutsceneSoldier, cutsceneEndGame;
    Ref<SceneObject> pointUseSkillLydia;
    Ref<FieldTarget> btnTargetSkillLydia;
    Ref<SceneObject> goSupport;  // the guards whom the second scene brings

    static void Describe(Type<PrologueScript>& t);
    void OnWake() override;
    void Init() override;
    void OnDisable() override;

    void StartCutscene1() { cutsceneStartGame->Play(); }
    void StartCutscene2() { cutsceneSoldier->Play(); }
    void StartCutsceneEndGame();
    // The player's plot, empty or built on.
    SceneObject* ShowFirstTowerPoint() { return SpawnTowerPointOverlayTutorial(FirstTowerPoint()); }
    TowerPointController& FirstTowerPoint() const { return *anyTowerPoints.at(kPlayersPoint); }
    Vec2 CalculatePointUseSkill() const { return pointUseSkillLydia->WorldPosition(); }
    SceneObject* ShowPointTargetSkill(bool isShow);

  private:
    static constexpr size_t IndexTowerGolem1 = 0, IndexTowerMagic1 = 1, IndexTowerArcher1 = 2,
                            kPlayersPoint = 3, IndexTowerBarrack1 = 4, IndexTowerArcher2 = 5,
                            IndexTowerGolem2 = 6, IndexTowerMagic2 = 7;

    void AutoBuild();
    Routine StartTutorial();
    void RestoreSound();
    void HideHeroes();
    void HideUiGamePlay();
    void ShowHeroes();
    void ShowAllHero();
    void ShowSoldier() { goSupport->SetActive(true); }
    Routine WaitForCrowd();
    struct Crowd {
        int size = 0;
        Vec2 place;  // the sum of theirs
    };
    Crowd FindCrowd(float reach) const;
    BaseHero& Lydia() const;
    Routine KeepLydiaInFront();
    void ShowLydia();
    void CompleteCutsceneStart();
    void CompleteCutsceneSoldier();
    void CompleteCutsceneEnd();
    Routine ZoomOutCamera();
    void FinishGame(bool isVictory);
    Routine EndAfterLesson();
    void HandleSecondWave() override { Start(WaitForCrowd()); }
    void HandleGivenUp() override;

    std::vector<Ref<BaseHero>> listHeroes;
    bool isMuted = false;
    bool isGivenUp = false;
    bool isLydiaShown = false;
};

// Map 1: two barracks stand, the player adds archers.
class Map1Script final : public MapScript {
  public:
    static inline Ref<Map1Script> Instance;

    static void Describe(Type<Map1Script>& t) { t.Base<MapScript>(); }
    void OnWake() override { Instance = this; }
    void Init() override;
    SceneObject* ShowBarrackTowerPoint() { return SpawnTowerPointOverlayTutorial(*anyTowerPoints.at(2)); }

  private:
    Routine StartTutorial();
};

// Map 2: two barracks stand, and in the second wave the player calls a god.
class Map2Script final : public MapScript {
  public:
    static inline Ref<Map2Script> Instance;
    Ref<FieldTarget> btnTargetPowerUp;
    Ref<FieldTarget> btnPowerUp;     // over the bag
    Ref<SceneObject> cutsceneStart;  // a template

    static void Describe(Type<Map2Script>& t);
    void OnWake() override { Instance = this; }
    void Init() override;

    Vec2 CalculatePointUsePowerUp() const { return pointUsePowerUp->WorldPosition(); }
    SceneObject* ShowButtonPower(bool isShow);
    SceneObject* ShowPointTargetPower(bool isShow);
    void SpawnCutsceneStart();
    void HideAllTowerPoint() { FadeField(false); }
    void ShowAllTowerPoint() { FadeField(true); }

  private:
    Routine BeginWhenInView();
    void FadeField(bool isSeen);
    void HandleSecondWave() override;
    void HandleGivenUp() override;

    Ref<SceneObject> pointUsePowerUp;  // the layout's mark
};
