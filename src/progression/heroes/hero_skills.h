// What a hero can do, and the points that he has for learning more. Each level gives one.
#pragma once
#include "progression/heroes/hero_info.h"

class ContentSkillHero : public ITabContentHeroInfo {
  public:
    static constexpr int gemResetSkill = 50;

    Ref<Label> lbSkillPoint;
    Ref<Label> skillDetails, skillWait;  // of the chosen one
    Ref<BaseButtonUI> btnTrain, btnResetSkill;
    std::vector<Ref<SkillHeroItemUI>> listSkill;

    static void Describe(Type<ContentSkillHero>& t);
    void OnWake() override;
    void SetData(int heroId) override;
    void OnChange(int index);
    void TrainSkill();
    void OnClickBtnResetSkill();

  private:
    void SaveAndTell();
    int heroId = -1;
    int indexSkill = 0;
};
