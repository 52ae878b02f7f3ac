// What the enemies of the first lands can do. An active skill plays its animation, and does its work in the
// moment that the animation names.
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "data/names/animation_names.h"

class AffectStatEffect;
class RangeCircle;

// A bite that bleeds.
class LizardmanWarriorSkill0 : public AnimatedSkill {
  public:
    LizardmanWarriorSkill0() : AnimatedSkill({.animation = Anim::SKILL_ACTIVE_NAME}) {}
    void OnHit() override;

  private:
    Number damage = data.value, bleeding = data.valuePerTime, bleedTime = data.time;
};

// A ring of fire around itself.
class FireDancerSkill0 : public AnimatedSkill {
  public:
    static void Describe(Type<FireDancerSkill0>& t);
    Ref<RangeCircle> _range;
    int ringEffect = 0;  // goes with her while the ring is open
    FireDancerSkill0() : AnimatedSkill({.animation = Anim::SKILL1_NAME, .sound = 0}) {}
    void ReadRow(const SkillData& dataSkill) override;
    void OnHit() override;

  private:
    Number damage = data.valuePerTime, interval = data.time, burnTime = data.time1;
    void HandleTrigger(BaseUnit* unit);
    void Close();
};

// Cleanses and hastes the enemies around it.
class DervishSkill0 : public AnimatedSkill {
  public:
    DervishSkill0() : AnimatedSkill({.animation = Anim::SKILL_ACTIVE_NAME, .sound = 0}) {}
    void OnHit() override;

  private:
    Share haste{data.ratio};
    Number hasteTime = data.time;
    float Reach() const override { return data.region; }
    void HandleTrigger(BaseUnit* unit);
};

// A blow that stuns, and is worse for the strong.
class EnemyHobgoblinSkill0 : public AnimatedSkill {
  public:
    EnemyHobgoblinSkill0() : AnimatedSkill({.animation = Anim::SKILL1_NAME, .sound = 0}) {}
    void OnHit() override;

  private:
    Number damage = data.value, stunTime = data.time;
    Share healthPart{data.ratio};
};

// Heals the enemies around it.
class EnemyMageSkill0 : public AnimatedSkill {
  public:
    EnemyMageSkill0()
        : AnimatedSkill({.animation = Anim::SKILL_NAME, .sound = 0, .first = FirstCast::AT_ONCE}) {}
    void OnHit() override;

  private:
    Number healing = data.value;
    float Reach() const override { return data.region; }
    void Heal(BaseUnit* unit);
};

// A special bolt.
class ZirozoArbalistSkill0 : public AnimatedSkill {
  public:
    ZirozoArbalistSkill0() : AnimatedSkill({.animation = Anim::SKILL_NAME}) {}
    void OnHit() override;

  private:
    Number damage = data.value;
};

// A beam that leaps along the soldiers.
class EnemyWizardSkill0 : public AnimatedSkill {
  public:
    EnemyWizardSkill0() : AnimatedSkill({.animation = Anim::SKILL_NAME}) {}
    bool CanBeCast() const override { return AnimatedSkill::CanBeCast() && enemy->target; }
    void OnHit() override;

  private:
    Number damage = data.value, leaps = data.stack, leapRange = data.range;
    Share leapDamage{data.ratio};
    float Reach() const override { return leapRange; }  // he glows as far
};

// A stamp that stuns and hurts everybody around it.
class BarduckSkill0 : public AnimatedSkill {
  public:
    BarduckSkill0()
        : AnimatedSkill({.animation = Anim::SKILL1_NAME, .sound = 0, .first = FirstCast::AT_ONCE}) {}
    void OnHit() override;

  private:
    Number damage = data.value, stunTime = data.time;
    float Reach() const override { return data.region; }
    void HandleTrigger(BaseUnit* unit);
};

// A blow, and a blast that stuns.
class HaroldSkill0 : public AnimatedSkill {
  public:
    HaroldSkill0()
        : AnimatedSkill({.animation = Anim::SKILL1_NAME, .sound = 0, .first = FirstCast::AT_ONCE}) {}
    bool CanBeCast() const override;
    void OnHit() override;

  private:
    Number damage = data.value, stunTime = data.time;
    float Reach() const override { return data.range; }
    void HandleTrigger(BaseUnit* unit);
};

// Kills everybody near it.
class HaroldSkill1 : public AnimatedSkill {
  public:
    HaroldSkill1()
        : AnimatedSkill({.animation = Anim::SKILL2_NAME, .sound = 1, .first = FirstCast::AT_ONCE}) {}
    void OnHit() override;

  private:
    float Reach() const override { return data.range; }
    void HandleTrigger(BaseUnit* unit);
};

// ---- passive ones ----

// Its arrows may poison.
class GoblinArcherSkill0 : public PassiveSkill {
  public:
    void OnWake() override;

  private:
    Share poisonChance{data.ratio};
    Number poison = data.value, poisonTime = data.time;
    void HandleOnDealDamage(const Hit& hit);
};

// An archer jumps off when it falls.
class GoblinRiderSkill0 : public PassiveSkill {
  public:
    void OnWake() override;

  private:
    void HandleOnDead(const Hit& hit);
};

// Fights faster when it is badly hurt.
class ZirozoSpearmanSkill0 : public PassiveSkill {
  public:
    void ReadRow(const SkillData& dataSkill) override;
    void OnWake() override;

  private:
    Share hurtBelow{data.ratio}, haste{data.ratio1};
    Number hasteTime = data.time;
    void HandleOnTakeDamage(const Hit& hit);
    void LookAtHealth();
    void ExpireEffect(const Hit& hit);
    LifeRef<AffectStatEffect> effectAttackSpeed;
    bool isActive = false;
};

// Slower for a while when it is hit.
class RattlewingSkill0 : public PassiveSkill {
  public:
    void OnWake() override;

  private:
    Number slowPercent = data.ratio, slowTime = data.time;
    void HandleOnTakeDamage(const Hit& hit);
    void EndSlow();
};
