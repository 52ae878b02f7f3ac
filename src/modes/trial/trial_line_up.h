// The team against a god, and the start of the fight. The last attacks of a season cost a video each.
#pragma once
#include "modes/shared/line_up_screen.h"

class ScriptableObjectSpriteBgrMapGod;
class TrialOfGodTeamEnemy;

// Opened with the stage.
class TrialOfGodSelectHero final : public LineUpScreen {
  public:
    Ref<CanvasGroup> _canvasGroupBtnStartBattle, _canvasGroupBtnAdsBattle;
    Ref<TrialOfGodTeamEnemy> teamEnemy;
    Ref<ScriptableObjectSpriteBgrMapGod> mapBgrs;
    static void Describe(Type<TrialOfGodSelectHero>& t);

    void OnSet(const Data& data) override;
    void OnClickBtnStartBattle() override;

  private:
    OrderedMap<int, int>& HeroesCollection() override;
    void AddStackSaveData() override;
    void UpdateStateButtonStartBattle() override;
    void SetInfoStage();
    void OnVideo(bool isWatched);
    void StartFight();

    int _stageSelected = 0;
    bool hasStarted = false;  // a second tap spends no second attack
};
