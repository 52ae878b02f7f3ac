// The Abyssal Guardian: a golem who sets the ground around him on fire, and shakes it.
#include "battle/bullets/guardian_impacts.h"
#include "battle/towers/shooting_tower.h"
#include "data/names/columns.h"
#include "data/names/pool_ids.h"

// Both skills lay something around the tower while he winds up, and open it with his blow.
class AbyssalGuardianSkill : public PreparedTowerSkill {
  public:
    void Utilize() override {
        StartCooldown();
        Summon();
        PlaySkillSound();
    }
    void Trigger() override {
        if (impactControl) impactControl->OpenArea();
    }

  protected:
    virtual void Summon() = 0;

    template <class Impact>
    Impact* LayImpact(int effectId) {
        auto* impact = EffectSpawner::Instance()->TakeEffect<Impact>(effectId);
        impactControl = impact;
        if (impact) impact->SetPosition(baseTower->Position());
        return impact;
    }

  private:
    LifeRef<AbyssalSkillImpact> impactControl;  // of the latest cast
};

// A field that slows and burns enemies, and spurs friends on.
class AbyssalGuardianSkill0 final : public AbyssalGuardianSkill {
    void Summon() override {
        auto* field = LayImpact<AbyssalGuardianSkill0Impact>(EffectIdConstants::GOLEM_BRANCH_0_Skill0_IMPACT);
        if (!field) return;
        field->InitImpactSkill0(&*baseTower, Share(Column::SLOW_PERCENT), Number(Column::HP_BURN),
                                Share(Column::ASPD_BONUS), Number(Column::AUTO_DEBUFF_TIME),
                                Number(Column::EFFECT_DURATION));
    }
};
REGISTER_COMPONENT(AbyssalGuardianSkill0);

// A quake that stuns.
class AbyssalGuardianSkill1 final : public AbyssalGuardianSkill {
    void Summon() override {
        auto* quake = LayImpact<AbyssalGuardianSkill1Impact>(EffectIdConstants::GOLEM_BRANCH_0_Skill1_IMPACT);
        if (!quake) return;
        quake->InitImpact(Number(Column::DAMAGE), Share(Column::PERCENT_CONVERT_ARMOR),
                          Number(Column::STUN_TIME), &*baseTower);
    }
};
REGISTER_COMPONENT(AbyssalGuardianSkill1);

// ---- nobody uses these names at present ----
using AbyssalGuardianSkill0Data = TowerSkillTable;
using AbyssalGuardianSkill1Data = TowerSkillTable;
