// A blow on everybody of the player's who stands around its enemy.
#pragma once
#include "battle/enemies/enemy_skill.h"

class SweepSkill : public AnimatedSkill {
  public:
    static void Describe(Type<SweepSkill>& t);
    float radius = 0;

  protected:
    using AnimatedSkill::AnimatedSkill;
    void OnHit() override;
    float Reach() const override { return radius; }
    virtual void Wound(BaseUnit* unit) = 0;
    // As the enemy's own attack, which may be critical.
    void Attack(BaseUnit* unit, float damage, DamageType type) const {
        enemy->EventAttack({damage, type, AttackType::AOE, enemy.Get(), unit});
    }
};
