// A skill of a hero: cast by the player, by the hero himself, or at work all the time.
#pragma once
#include "battle/ui/skill_button_data.h"
#include "engine/object.h"

class BaseHero;

class BaseSkillHero : public Component {
  public:
    static void Describe(Type<BaseSkillHero>& t) { t.Base<Component>(); }
    Ref<BaseHero> myHero;
    bool moveToUse = true;  // the player chooses a place for it
    float range = 0;        // 0: any distance
    bool IsReady = false;
    virtual SkillButtonData GetSkillButtonData() { return {}; }
};
