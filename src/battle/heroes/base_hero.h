// A hero: the player sends him where he is needed; he fights, grows in battle, falls and comes back.
#pragma once
#include "battle/units/base_unit.h"

class BaseHero : public BaseUnit {
  public:
    static void Describe(Type<BaseHero>& t) { t.Base<BaseUnit>(); }
    int level = 1;  // in this battle
    float exp_ = 0;
    float timeRevive = 0;     // seconds from his fall to his return
    Signal<Vec2> OnHeroMove;  // where the player sends him
    // Into the battle; or back to life.
    virtual void InitHero(bool isFirst) { (void)isFirst, Init(); }
};
