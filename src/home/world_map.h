// The map of the world: where the player is at home between two battles. A flag for each stage, and around
// the map the ways to everything else.
#pragma once
#include "battle/flow/reward_game_play_data.h"
#include "framework/scene/scene_controller.h"
#include "home/stage_button.h"

class WorldMapScene : public SSController {
  public:
    Ref<ScrollView> scroll;
    Ref<LineWorldMapControl> line;
    Ref<SceneObject> stages;  // holds the flags; the place of each is its stage
    static void Describe(Type<WorldMapScene>& t);

    void OnWake() override;
    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;
    // Given the result of a battle, a GameMode to go on to, or nothing.
    void OnSet(const Data& data) override;
    void OnShow() override;
    void OnBackKeyPressed() override;

    void ScrollToMapId(int idMap) { Start(IEScrollToMapId(idMap)); }
    // Chooses the heroes for a battle there.
    void SelectMap(int id, GameMode mode, DifficultyType difficultyType);
    // What the player answered to the choice of his heroes.
    void PlayGame(PopupCallbackType type);
    void HandleReloadWorldmap(PopupCallbackType type);
    void OnClickBtnMap(const ButtonMapUI& btn);
    void UpdateBadge();

    void OnClickBtnHeroScene();
    void OnClickBtnUpgradeScene();
    void OnClickBtnShopScene();
    void OnClickBtnEncyclopediaScene();
    void OnClickBtnQuestScene();
    void OnClickBtnRollup();
    void OnClickBtnRewardVideo();
    void OnClickBtnLuckySpin();
    void OnClickBtnEvent();
    void OnClickMineBtn();
    void OnClickBtnEnhanceTower();
    void OnClickBtnInvest();
    void OnClickBtnFacebook();
    void OnClickCommunity();
    void OnClickBtnSetting();

    std::vector<Ref<ButtonMapUI>> listBtnMap;

  private:
    void SetMapUI();
    void CheckFirstTutorial();
    void IEReloadEnergy();
    void OnPause(bool isPaused);
    void GAEnable();
    void HandleReloadBadgeWorldmap(Target*, const Data&) { UpdateBadge(); }
    void HandleSelectMapWorldmap(Target*, const Data& parameter);
    void Quit(bool isSure);
    Routine IEScrollToMapId(int mapId);
    Routine IEScrollToPosition(Vec2 offset);

    std::optional<RewardGamePlayData> data;  // of the battle that led here
    static inline double timeGame = 0;       // until when the time with the game is counted
};
