// What the enemies of the first lands can do. An active skill plays its animation, and does its work in the
// moment that the animation names.
#pragma once
#include "battle/enemies/skill_enemy.h"

class AffectStatEffect;
class RangeUnit;

// What all cast skills share.
class AnimatedSkill : public BaseSkillEnemy {
  public:
    static void Describe(Type<AnimatedSkill>& t) { t.Base<BaseSkillEnemy>(); }
    void SetData(const SkillData& dataSkill) override;
    void PlaySkill() override;
    float GetDurationSkill() const override { return enemy->GetAnimationLength(animation); }

  protected:
    // `sound` counts its enemy's skill sounds; a patient one waits for a full cooldown before its first cast.
    AnimatedSkill(std::string_view animation, int sound, bool isPatient)
        : animation(animation), sound(sound), isPatient(isPatient) {}
    virtual void OnHit() = 0;

    // The enemy's target, while it can be reached by a blow.
    BaseUnit* Victim() const;
    void Strike(BaseUnit* unit, float damage, DamageType type, AttackType attack) const;
    // Tells `handler` of everybody around the enemy on that layer.
    void ForAllAround(float radius, int layer, Callback<BaseUnit*> handler) const;

  private:
    std::string_view animation;
    int sound;
    bool isPatient;
};

// A bite that bleeds.
class LizardmanWarriorSkill0 : public AnimatedSkill {
  public:
    LizardmanWarriorSkill0() : AnimatedSkill("skill_active", -1, true) {}
    void OnHit() override;
};

// A ring of fire around itself.
class Enemy11Skill0 : public AnimatedSkill {
  public:
    static void Describe(Type<Enemy11Skill0>& t);
    Ref<RangeUnit> _range;
    Enemy11Skill0() : AnimatedSkill("skill_1", 0, true) {}
    void SetData(const SkillData& dataSkill) override;
    void OnHit() override;

  private:
    void HandleTrigger(BaseUnit* unit);
    void Close();
};

// Cleanses and hastes the enemies around it.
class Enemy12Skill0 : public AnimatedSkill {
  public:
    Enemy12Skill0() : AnimatedSkill("skill_active", 0, true) {}
    void OnHit() override;

  private:
    void HandleTrigger(BaseUnit* unit);
};

// A blow that stuns, and is worse for the strong.
class EnemyHobgoblinSkill0 : public AnimatedSkill {
  public:
    EnemyHobgoblinSkill0() : AnimatedSkill("skill_1", 0, true) {}
    void OnHit() override;
};

// Heals the enemies around it.
class EnemyMageSkill0 : public AnimatedSkill {
  public:
    EnemyMageSkill0() : AnimatedSkill("skill", 0, false) {}
    void OnHit() override;

  private:
    void Heal(BaseUnit* unit);
};

// A special bolt.
class ZirozoArbalistSkill0 : public AnimatedSkill {
  public:
    ZirozoArbalistSkill0() : AnimatedSkill("skill", -1, true) {}
    void OnHit() override;
};

// A beam that leaps along the soldiers.
class EnemyWinzardSkill0 : public AnimatedSkill {
  public:
    EnemyWinzardSkill0() : AnimatedSkill("skill", -1, true) {}
    bool CheckCondition() const override { return AnimatedSkill::CheckCondition() && enemy->target; }
    void OnHit() override;
};

// A stamp that stuns and hurts everybody around it.
class BarduckSkill0 : public AnimatedSkill {
  public:
    BarduckSkill0() : AnimatedSkill("skill_1", 0, false) {}
    void OnHit() override;

  private:
    void HandleTrigger(BaseUnit* unit);
};

// A blow, and a blast that stuns.
class HaroldSkill0 : public AnimatedSkill {
  public:
    HaroldSkill0() : AnimatedSkill("skill_1", 0, false) {}
    bool CheckCondition() const override;
    void OnHit() override;

  private:
    void HandleTrigger(BaseUnit* unit);
};

// Kills everybody near it.
class HaroldSkill1 : public AnimatedSkill {
  public:
    HaroldSkill1() : AnimatedSkill("skill_2", 1, false) {}
    void OnHit() override;

  private:
    void HandleTrigger(BaseUnit* unit);
};

// ---- passive ones ----

// Its arrows may poison.
class GoblinArcherSkill0 : public BaseSkillEnemy {
  public:
    void OnWake() override;

  private:
    void HandleOnDealDamage(const Hit& hit);
};

// An archer jumps off when it falls.
class GolbinRiderSkill0 : public BaseSkillEnemy {
  public:
    void OnWake() override;

  private:
    void HandleOnDead(const Hit& hit);
    void ISpawnGoblinArcher();
};

// Fights faster when it is badly hurt.
class ZirozoSpearmanSkill0 : public BaseSkillEnemy {
  public:
    void SetData(const SkillData& dataSkill) override;
    void OnWake() override;

  private:
    void HandleOnTakeDamage(const Hit& hit);
    void LookAtHealth();
    void ExpireEffect(const Hit& hit);
    LifeRef<AffectStatEffect> effectAttackSpeed;
    bool isActive = false;
};

// Slower for a while when it is hit.
class Enemy33Skill0 : public BaseSkillEnemy {
  public:
    void OnWake() override;

  private:
    void HandleOnTakeDamage(const Hit& hit);
    void EndSlow();
};
