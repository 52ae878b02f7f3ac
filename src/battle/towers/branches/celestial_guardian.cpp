// The Celestial Guardian: a golem who makes the towers around him better, and throws stars.
#include "battle/bullets/tower_shots.h"
#include "battle/effects/aura.h"
#include "battle/towers/shooting_tower.h"
#include "data/names/columns.h"
#include "framework/time/timer_service.h"

// An aura that he casts once, when it is bought, and that stays as long as he does.
class CelestialGuardianSkill0 final : public TowerSkill {
  public:
    static void Describe(Type<CelestialGuardianSkill0>& t) {
        t.Base<TowerSkill>();
        t.Field("myAura", &CelestialGuardianSkill0::myAura);
    }
    Ref<BaseAura> myAura;  // its template

    void OnUpgrade() override { IsJustBought() ? baseTower->StartSkill(0) : SummonAfterUpgrade(); }
    void OnSell() override { EndAura(); }

    // By the clock and not by the animation, which may be broken off: there is no second cast.
    void OnCastBegin() override {
        TimerService::Instance().Invoke(this, &CelestialGuardianSkill0::Utilize, 0.669f);
    }
    void OnCastEvent() override {}
    void Utilize() override {
        EndAura();
        Summon();
    }

  private:
    static constexpr float kRadius = 4;

    // The towers lose the old bonuses before they get the new ones.
    void SummonAfterUpgrade() {
        EndAura();
        TimerService::Instance().Invoke(this, &CelestialGuardianSkill0::Summon, 0.02f);
    }

    void Summon() {
        if (currAura) return;
        auto* aura = dynamic_cast<CelestialGuardianAura*>(AuraSpawner::Instance()->TakeAura(myAura->id));
        if (!aura) return;
        aura->Object().SetWorldPosition(baseTower->Position());
        aura->Init(&*baseTower, kRadius, state->level, Share(Column::DAMAGE_BONUS),
                   Share(Column::ASPD_BONUS));
        currAura = aura;
        PlaySkillSound();
    }

    void EndAura() {
        if (currAura) currAura->EndAura();
        currAura = nullptr;
    }

    LifeRef<BaseAura> currAura;
};
REGISTER_COMPONENT(CelestialGuardianSkill0);

// A star that explodes. When it kills, the next one is ready at once.
class CelestialGuardianSkill1 final : public CastTowerSkill {
  public:
    void Utilize() override {
        StartCooldown();
        ThrowStar();
    }

  private:
    void ThrowStar() {
        BaseUnit* enemy = baseTower->target.Get();
        if (!enemy) return;
        auto* star = BulletSpawner::Instance()->TakeBullet<CelestialGuardianStar>(
            BulletIdConstants::CELESTIAL_GUARDIAN_SKILL1);
        if (!star) return;
        star->Init(Number(Column::DAMAGE), Share(Column::PERCENT_CONVERT_RESIST), 0.4f, &*baseTower, enemy,
                   {this, &CelestialGuardianSkill1::BecomeReadyAgain});
        PlaySkillSound();
    }

    void BecomeReadyAgain() {
        if (state->isReady) return;
        TimerService::Instance().CancelInvoke(this);
        state->isReady = true;
    }
};
REGISTER_COMPONENT(CelestialGuardianSkill1);

// ---- nobody uses these names at present ----
using CelestialGuardianSkill0Data = TowerSkillTable;
using CelestialGuardianSkill1Data = TowerSkillTable;
