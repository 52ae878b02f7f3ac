// A hero: the player sends him where he is needed; he fights, grows in battle, falls and comes back.
#pragma once
#include "battle/heroes/hero_modules.h"
#include "battle/units/base_unit.h"

enum class StateUnit { IDLE, RALLY, ATTACK, DIE, MOVE, SKILL, NONE };

class BaseHero : public BaseUnit {
  public:
    static void Describe(Type<BaseHero>& t) { t.Base<BaseUnit>(); }
    int level = 1;  // in this battle
    float exp_ = 0;
    float timeRevive = 0;  // seconds from his fall to his return
    StateUnit myState = StateUnit::IDLE;
    Ref<BaseHeroSkillModule> skillModule;
    Ref<BaseHeroMovementModule> movementModule;
    Signal<> OnExpChange;
    Signal<> HeroSelected;
    Signal<Vec2> OnHeroMove;  // where the player sends him
    // Into the battle; or back to life.
    virtual void InitHero(bool isFirst) { (void)isFirst, Init(); }
    void HandleOnSelectPosition(Vec2 position) { OnHeroMove(position); }
    float DistanceMeleeAttack() const { return distanceAttack; }
    virtual void Skill(Vec2 /*position*/, BaseUnit* /*unit*/) {}
    virtual void CancelSkill() {}
    virtual void UseAllSkillStack() {}
    virtual void SelectSkillHero() {}
    virtual void CancelSelectSkillHero() {}
    virtual bool CheckCanAutoSelectSkill() { return true; }
};
