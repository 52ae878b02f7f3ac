// The ice dragon slows the column with its breath, and every few shots freezes all around it.
#pragma once
#include "battle/soldiers/dragons/dragon_skill.h"
#include "battle/soldiers/dragons/dragon_soldier.h"

class IceDragonSoldier final : public GrownDragon {
  protected:
    bool StartSkill() override;
    void OnCastBegin(float seconds) override;
    void MoveToRallyPoint() override;

  private:
    void CastSkill2();
    void DoneSkill2();
    DragonAreaSkill& Nova() const;
};

// The breath: it hurts the more, the more armour its victim wears.
class IceDragonSkill0 final : public DragonAreaSkill {
  protected:
    float GetInterval() const override { return 0.5f; }
    void Wound(BaseUnit* unit) override;
};

// The nova. Shots charge it; after the first one its cooldown does too.
class IceDragonSkill1 final : public DragonAreaSkill {
  public:
    static constexpr std::string_view VFX_SKILL = "4_3_2_skill_2_impact_nova";
    void Init() override;
    void UpgradeSkill(BaseUnit* unit, SkillState* given, TowerSkillTable* data) override;
    void StartListening() override;
    void StopListeningToSignals() override;
    void PlaySkill() override;

  protected:
    float GetInterval() const override { return 0.3f; }
    void Wound(BaseUnit* unit) override;

  private:
    void HandleStack();
    int _countStack = 0;
};

// Some of its shots freeze.
class IceDragonSkillPassive final : public DragonPassiveSkill {
  protected:
    void Afflict(BaseUnit* unit) override;
};

// ---- nobody uses these names at present ----
using IceDragonSkill0Data = TowerSkillTable;
using IceDragonSkill1Data = TowerSkillTable;
using IceDragonSkillPassiveData = TowerSkillTable;
