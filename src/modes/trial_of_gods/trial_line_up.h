// The team against a god, and the start of the fight. The last attacks of a season cost a video each.
// The cloud is asked right before: the season may have ended, or another device may have spent the attack.
#pragma once
#include "cloud/cloud_claim.h"
#include "cloud/cloud_wait.h"
#include "modes/shared/line_up_screen.h"

class GodArena;
class GodFigure;

// Opened with the stage.
class TrialOfGodSelectHero final : public LineUpScreen {
  public:
    Ref<CanvasGroup> _canvasGroupBtnStartBattle, _canvasGroupBtnAdsBattle;
    Ref<GodFigure> teamEnemy;
    Ref<GodArena> mapBgrs;
    static void Describe(Type<TrialOfGodSelectHero>& t);

    void OnSet(const Data& data) override;
    void OnDisable() override;
    void OnClickBtnStartBattle() override;

  private:
    OrderedMap<int, int>& HeroesBySlot() override;
    void QueueSave() override;
    void UpdateStateButtonStartBattle() override;
    void SetInfoStage();
    bool IsAttackForVideo() const;
    void AskCloud();
    void OnSeason(bool isRead);
    void OnAnswer(bool isRead);
    void EndWait();
    void OnVideo(bool isWatched);
    void SpendAttack();
    void OnTaken(ClaimHolder holder, int attack);
    void StartFight();

    int _stageSelected = 0;
    bool hasStarted = false;  // a second tap spends no second attack
    bool hasWatched = false;  // it still counts when the cloud has failed afterwards
    int othersAttack = 0;     // the last one that another device has taken before this one
    std::optional<CloudWait> wait;
};
