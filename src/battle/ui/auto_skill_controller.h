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
    void UpdateUseSkillComplete(Referable*, const Data&) { _isPlaySkill = false; }
    void HandleStartBattle(Referable*, const Data&) { _startGame = true; }
    void HandleNewWaveStarted(int wave);
    void HandleFinishGame(bool) { _isEnableAuto = false; }
    void Cast(Vec2 place, BaseUnit* target);
    BaseUnit* FindNearestEnemy() const;

    bool _isEnableAuto = false;
    bool _isPlaySkill = false;  // until the cast has ended
    bool _startGame = false;
    float _timeCount = 0;  // seconds of the battle
};
