// The tester's panel over a battle: gold, lives, towers everywhere, an end at once.
#pragma once
#include "engine/canvas/canvas.h"

class FPS;

class CheatUI final : public Component {
  public:
    Ref<SceneObject> cheatPanel, btnCheat;
    Ref<CanvasGroup> btnHideHUD;
    Ref<InputField> towerIdInput, branchIdInput, healthInput;
    // Faded out, not switched off: the battle's buttons count cooldowns and call waves while nobody sees
    // them.
    std::vector<Ref<CanvasGroup>> listHUD;
    static void Describe(Type<CheatUI>& t);

    // Puts one beside the screen of the battle that begins.
    static void JoinBattle();
    void OnStart() override;

    void OnClickCheatBtn() { cheatPanel->SetActive(!cheatPanel->IsSelfActive()); }
    // Leaves out the next wave, unless that is the last.
    void OnClickSkipBtn();
    void OnClickGoldBtn();
    void OnClickHpBtn();
    void OnClickHp1000Btn();
    void OnClickHPUnit();
    void OnClickHPEnemy();
    // Everybody attacks half as fast.
    void OnClickUnitSpeed();
    void OnClickWinBtn() { End(true); }
    void OnClickLoseBtn() { End(false); }
    void OnClickLowFps();
    void OnClickSpeedX10();
    void ShowHideHUD();
    void OnClickSkipTut();
    // A finished tower on every point, as far as the gold goes. Without a kind or a branch it is drawn by
    // lot.
    void OnClickAutoBuild();
    static int GetRandomTowerId();
    static int GetRandomSkillId();

  private:
    void End(bool isVictory);

    Ref<FPS> textFPS;
    bool _isHideHUD = false;
    float speedBefore = 0;  // from before the fast forward; 0 while that is off
};
