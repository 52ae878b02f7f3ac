// The Terrestrial Guardian: a golem who shelters his friends, and roots his enemies to the spot.
#include "battle/effects/signature/tower_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/effects/while_inside.h"
#include "battle/towers/shooting_tower.h"
#include "battle/units/range_detectors.h"
#include "data/names/columns.h"
#include "framework/time/timer_service.h"

// Each skill has a circle of its own around the tower.
class TerrestrialGuardianSkill : public PreparedTowerSkill {
  public:
    static void Describe(Type<TerrestrialGuardianSkill>& t) {
        t.Base<TowerSkill>();
        t.Field("rangeCircle", &TerrestrialGuardianSkill::rangeCircle);
    }
    Ref<RangeCircle> rangeCircle;

    void Utilize() override {
        StartCooldown();
        PlaySkillSound();
    }
};

// Friends take less damage while they are in his field. Its time runs from the beginning of the cast.
class TerrestrialGuardianSkill0 final : public TerrestrialGuardianSkill {
  public:
    void Utilize() override {
        TerrestrialGuardianSkill::Utilize();
        SkillKit::Show(EffectIdConstants::TERRESTRIAL_GUARDIAN_MOSS_SIGN, baseTower->Position());
        TimerService::Instance().Invoke(this, &TerrestrialGuardianSkill0::HandleEndSkill,
                                        Number(Column::DURATION));
    }
    void Trigger() override {
        field.Open(*rangeCircle, &*baseTower, {this, &TerrestrialGuardianSkill0::HandleUnitInRange});
        if (!moss)
            moss = SkillKit::Show(EffectIdConstants::GOLEM_BRANCH_2_SKILL_0_FIELD, baseTower->Position());
    }
    void OnSell() override { HandleEndSkill(); }

  private:
    void HandleUnitInRange(BaseUnit* unit) {
        field.AddGivenEffect(Lay<TerrestrialGuardianSkill0Buff>(
            EffectIdConstants::GOLEM_BRANCH_2_SKILL_0_BUFF, unit,
            [&](TerrestrialGuardianSkill0Buff& shelter) {
                shelter.SetTakenDamage(Share(Column::REDUCE_ATK_PERCENT), UNTIL_REMOVED, unit, &*baseTower);
            }));
    }
    void HandleEndSkill() {
        field.Close();
        if (moss) moss->Fade();
        moss = nullptr;
    }

    WhileInside field;
    LifeRef<BaseEffect> moss;  // shows how far it reaches
};
REGISTER_COMPONENT(TerrestrialGuardianSkill0);

// Roots for the first few walkers in his circle who have none yet.
class TerrestrialGuardianSkill1 final : public TerrestrialGuardianSkill {
  public:
    void Utilize() override {
        TerrestrialGuardianSkill::Utilize();
        SkillKit::Show(EffectIdConstants::TERRESTRIAL_GUARDIAN_ROOTS_SIGN, baseTower->Position());
    }
    void Trigger() override {
        int countTarget = 0;
        for (const LifeRef<BaseUnit>& unit : rangeCircle->listUnitDetect) {
            if (!unit || unit->HasEffect(kRoot) || unit->IsType(UnitType::FLY)) continue;
            HandleUnitInRange(unit.Get());
            if (static_cast<float>(++countTarget) >= Number(Column::limit_number)) break;
        }
    }

  private:
    static constexpr int kRoot = EffectIdConstants::GOLEM_BRANCH_2_SKILL_1_ROOT;

    void HandleUnitInRange(BaseUnit* unit) {
        Lay<TerrestrialGuardianSkill1Root>(kRoot, unit, [&](TerrestrialGuardianSkill1Root& roots) {
            roots.InitRootEffect(Number(Column::DAMAGE), Share(Column::PERCENT_CONVERT_ARMOR),
                                 Number(Column::DURATION), unit, &*baseTower);
        });
    }
};
REGISTER_COMPONENT(TerrestrialGuardianSkill1);

// ---- nobody uses these names at present ----
using TerrestrialGuardianSkill0Data = TowerSkillTable;
using TerrestrialGuardianSkill1Data = TowerSkillTable;
