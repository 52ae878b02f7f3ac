// The fire dragon marks enemies with a fireball, and nothing protects the marked from its breath.
#pragma once
#include "battle/soldiers/dragons/dragon_skill.h"
#include "battle/soldiers/dragons/dragon_soldier.h"
#include "data/names/columns.h"

class FireDragonSoldier final : public GrownDragon {
  protected:
    bool StartSkill() override;
    void OnCastBegin(float seconds) override;
};

// The fireball, from where it hovers.
class FireDragonSkill0 final : public DragonSkill {
  public:
    static void Describe(Type<FireDragonSkill0>& t);
    Ref<SceneObject> firePoint;
    void PlaySkill() override;
};

// The breath; any other animation ends it.
class FireDragonSkill1 final : public DragonAreaSkill {
  public:
    void StartListening() override;
    void StopListeningToSignals() override;

  protected:
    float GetInterval() const override { return Number(Column::INTERVAL); }
    void Wound(BaseUnit* unit) override;

  private:
    void HandleStartAnimation(std::string_view name);
};

// Its shots burn a part of the victim's health.
class FireDragonSkillPassive final : public DragonPassiveSkill {
  protected:
    void Afflict(BaseUnit* unit) override;
};

// ---- nobody uses these names at present ----
using FireDragonSkill0Data = TowerSkillTable;
using FireDragonSkill1Data = TowerSkillTable;
using FireDragonSkillPassiveData = TowerSkillTable;
