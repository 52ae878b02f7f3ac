// The team for one stage of the colosseum, face to face with its enemies.
#pragma once
#include "modes/shared/line_up_screen.h"

class EnemyTeam;

class ColosseumSelectHero final : public LineUpScreen {
  public:
    static void Describe(Type<ColosseumSelectHero>& t);
    // The stage.
    void OnSet(const Data& data) override;
    void OnClickBtnStartBattle() override;

  private:
    OrderedMap<int, int>& HeroesBySlot() override;
    void QueueSave() override;
    void UpdateStateButtonStartBattle() override;

    Ref<CanvasGroup> _canvasGroupBtnStartBattle;
    Ref<Label> _textState;
    Ref<EnemyTeam> teamEnemy;
    Ref<Canvas> canvas;
    int _stageSelected = 0;
};
