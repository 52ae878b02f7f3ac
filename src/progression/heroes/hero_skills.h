// What a hero can do, and the points that he has for learning more. Each level gives one.
#pragma once
#include "progression/heroes/hero_info.h"

struct HeroItem;
struct Skill;

// The first level of a skill is free for everyone, each further one asks for five levels of the hero.
int LevelToLearn(const Skill& skill);
// He has a point for it, and is far enough.
bool CanLearn(const HeroItem& hero, int skill);
bool CanLearnAny(const HeroItem& hero);

class ContentSkillHero : public ITabContentHeroInfo {
  public:
    static constexpr int gemResetSkill = 50;

    Ref<Label> lbSkillPoint;
    Ref<Label> skillDetails, skillWait;  // of the chosen one
    Ref<BaseButtonUI> btnTrain, btnResetSkill;
    Ref<SceneObject> textRequireUnlock;
    std::vector<Ref<SkillHeroItemUI>> listSkill;

    static void Describe(Type<ContentSkillHero>& t);
    void OnWake() override;
    void SetData(int heroId) override;
    void OnChange(int index);
    void LearnSkill();
    void OnClickBtnResetSkill();
    void ResetSkills(bool isSure);

  private:
    void SaveAndTell();
    int heroId = -1;
    int indexSkill = 0;
};
