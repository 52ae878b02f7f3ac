// The troop of a dragon tower: it hovers at the flag, blocks nobody, and spits at whoever is in its range.
#pragma once
#include "battle/soldiers/ranged_soldier.h"
#include "engine/audio/audio.h"

class DragonSoldier : public RangedSoldier {
  public:
    static constexpr float RANGED_BULLET_FLY_DURATION = 0.5f;
    static void Describe(Type<DragonSoldier>& t);
    Ref<SceneObject> bodyDragon;  // effects follow it
    Ref<SceneObject> front;       // turns with the figure, and with it the mouth and what comes out of it

    void OnDetectEnemyInRange(BaseUnit*) override {}
    void OnEnemyGetOutRange(BaseUnit*) override {}
    void OnCancelCombat() override;
    void RangedAttack() override;
    // Its only circle is the one in which it shoots.
    void ScaleSightRange(float ratio) override { SetShootingRange(attackRange * ratio); }
    void SetDetectRange(float radius) override { SetShootingRange(radius); }
    void ReturnToPool() override;

    std::string_view ChooseClip(AnimationType type) override;
    void AskForClips(ClipNeeds& needs) const override;
    void PlayIdleAnim() override;
    void SetFacingRight(bool facesRight) override;
    void UpdateManually() override;

  protected:
    void Rally(Vec2 flag) override { soldierRallyModule.rallyPoint = flag; }
    void ExecuteNoneState() override;
    void PlayDieSound() override;
};

// The three dragons of the highest level. Each has two skills to buy and a third from the start, and for one
// of them it leaves its place: it flies out, casts, and flies back, and takes no orders meanwhile.
class GrownDragon : public DragonSoldier {
  public:
    static void Describe(Type<GrownDragon>& t) { t.Base<DragonSoldier>(); }
    bool IsFlying() const { return isFlying; }
    using Blocker::Face;

    void StartAttackRange() final;
    void SetNewRallyPoint(Vec2 point, bool isRallyFromTower) override;
    void OnCancelCombat() override;
    // Each of these breaks off a flight.
    void OnStunned() override;
    void LockFor(float duration) override;
    void OnDeath() override;
    void OnSell() override;

  protected:
    struct SkillFlight {
        int skill = 0;
        Vec2 destination{};
        Vec2 aim{};  // where it looks while it casts
        Sound sound{};
        float speed = 0;
    };
    // In place of a shot at its target; false when none is due.
    virtual bool StartSkill() = 0;
    void Fly(const SkillFlight& plan);
    // To the side of where its target will be, by `offset` when that is to its left; false for a target that
    // is too far from its tower.
    bool FlyToTarget(int skill, Vec2 offset, Sound sound);
    virtual void OnCastBegin(float /*seconds*/) {}
    Vec2 Aim() const { return flight.aim; }
    void SkillAttack() override {}
    void ExecuteAttackState() override;

  private:
    void FlyLeg(Vec2 destination, Action onArrival);
    void CastSkill();
    void MoveBackToRallyPoint();
    void DoneSkill();
    void EndFlight();

    bool isFlying = false;
    SkillFlight flight;
    Vec2 legFrom, legTo;
};
