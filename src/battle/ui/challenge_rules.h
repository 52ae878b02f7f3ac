// The popup with the rules of a challenge, and whether the player has kept them so far. The battle stands
// still meanwhile.
#pragma once
#include <string>

#include "data/records/maps.h"
#include "framework/scene/scene_controller.h"

struct ChallengeRuleItem {
    std::string details;
    bool isRuleKept = false;
    ChallengeConditionType type = ChallengeConditionType::BARRACK;
    int stars = 1;  // what it is worth
};

// How often the player has done what a rule allows only so many times, as "4/10"; empty for other rules.
std::string ChallengeCountOf(const ChallengeCondition& rule);

// Whether the rules of a challenge, if it is one, allow so many more buildings or raisings of that TowerType.
bool IsAllowedByChallenge(size_t type, int more);

class ChallengeRuleItemUI : public Component {
  public:
    static void Describe(Type<ChallengeRuleItemUI>& t);
    Ref<Label> detailsLb, starsLb;
    Ref<SceneObject> brokenMark;  // the mark of a broken rule
    void SetData(const ChallengeRuleItem& rule);
};

class ChallengeRuleScene : public SSController {
  public:
    static void Describe(Type<ChallengeRuleScene>& t);
    std::vector<Ref<ChallengeRuleItemUI>> conditionsUI;
    void OnSet(const Data& data) override;
    void SetData(const std::vector<ChallengeRuleItem>& conditions);
    void OnEnable() override;
    void OnDisable() override;

  private:
    float timeScale = 1;
};
