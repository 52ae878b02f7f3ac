// Casts a hero's skill for the player, as if he had touched the best place for it.
#pragma once
#include "battle/ui/skill_button.h"
#include "engine/core/data.h"
#include "framework/time/update_manager.h"

class AutoSkillController : public Component, public IUpdatable {
  public:
    static void Describe(Type<AutoSkillController>& t);
    Ref<SkillButton> skillButton;

    void UpdateManually() override;
    void OnEnable() override;
    void OnDisable() override;

  private:
    void UpdateStatusAutoUseSkill(Referable* sender, const Data& isOn);
    void UpdateUseSkillComplete(Referable*, const Data&) { isCasting = false; }
    void HandleStartBattle(Referable*, const Data&) { hasBegun = true; }
    void HandleNewWaveStarted(int wave);
    void HandleFinishGame(bool) { isAutoOn = false; }
    void Cast(BaseUnit& target);
    BaseUnit* FindNearestEnemy() const;

    bool isAutoOn = false;
    bool isCasting = false;  // until the cast has ended
    bool hasBegun = false;
    float _timeCount = 0;  // seconds of the battle
};
