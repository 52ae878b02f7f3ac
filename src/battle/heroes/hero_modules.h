// What a hero is made of beside himself: how he moves, and what he has learned.
#pragma once
#include "battle/heroes/base_skill_hero.h"

class HeroButton;
class SkillButton;

class BaseHeroMovementModule : public Component {
  public:
    static void Describe(Type<BaseHeroMovementModule>& t) { t.Base<Component>(); }
    Ref<HeroButton> btnHeroUI;
};

class BaseHeroSkillModule : public Component {
  public:
    static void Describe(Type<BaseHeroSkillModule>& t) { t.Base<Component>(); }
    Ref<SkillButton> btnSkillUI;
    std::vector<Ref<BaseSkillHero>> listActive;  // what the player casts
    bool canSkill = false;
    BaseSkillHero* GetSkillCurrent() const { return listActive.empty() ? nullptr : listActive[0].Get(); }
};
