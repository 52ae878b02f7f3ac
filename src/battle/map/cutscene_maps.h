// The two maps on which scenes are played in the middle of the battle: when it begins, when the boss changes,
// and on the last one at the end.
#pragma once
#include "battle/map/map_controller.h"
#include "engine/core/data.h"

// The battle is loaded, and the loading screen is about to go: what happens from now on is seen.
bool IsBattleInView();

class CutsceneMapController : public MapController {
  public:
    static void Describe(Type<CutsceneMapController>& t);
    Ref<SceneObject> cutsceneStart, cutsceneChangePhase, cutsceneEndMap;  // templates
    float timeDelayStartCutscene = 0;
    void OnEnable() override;
    void OnDisable() override;

  protected:
    virtual bool HasCutscenes() const { return true; }
    virtual bool IsLastMap() const { return false; }

  private:
    Routine WaitForBattle();
    void SpawnStart() { SpawnOnce(cutsceneStart); }
    void SpawnChangePhase(Referable*, const Data&) { SpawnOnce(cutsceneChangePhase); }
    void SpawnEnd(Referable*, const Data&);
    // Who tries the map again gets only what comes of it.
    void SpawnOnce(const Ref<SceneObject>& cutscene);
};

class Map20Controller final : public CutsceneMapController {
  public:
    static void Describe(Type<Map20Controller>& t) { t.Base<CutsceneMapController>(); }
};

// In a tournament it is a map like any other.
class Map40Controller final : public CutsceneMapController {
  public:
    static void Describe(Type<Map40Controller>& t) { t.Base<CutsceneMapController>(); }

  protected:
    bool HasCutscenes() const override;
    bool IsLastMap() const override { return true; }
};
