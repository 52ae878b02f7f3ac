#include "battle/ui/challenge_rules.h"

#include "framework/time/game_clock.h"

REGISTER_COMPONENT(ChallengeRuleItemUI);
REGISTER_COMPONENT(ChallengeRuleScene);

void ChallengeRuleItemUI::Describe(Type<ChallengeRuleItemUI>& t) {
    t.Base<Component>();
    t.Field("detailsLb", &ChallengeRuleItemUI::detailsLb);
    t.Field("starsLb", &ChallengeRuleItemUI::starsLb);
    t.Field("isPassGo", &ChallengeRuleItemUI::isPassGo);
}

void ChallengeRuleItemUI::SetData(const ChallengeRuleItem& rule) {
    detailsLb->SetText(rule.details);
    starsLb->SetText(std::to_string(rule.stars));
    // Lives may be lost; how many are left counts only at the end.
    isPassGo->SetActive(!rule.isPass && rule.type != ChallengeConditionType::HEART);
}

void ChallengeRuleScene::Describe(Type<ChallengeRuleScene>& t) {
    t.Base<SSController>();
    t.Field("conditionsUI", &ChallengeRuleScene::conditionsUI);
}

void ChallengeRuleScene::OnSet(const Data& data) {
    SSController::OnSet(data);
    if (data.Is<std::vector<ChallengeRuleItem>>()) SetData(data.Get<std::vector<ChallengeRuleItem>>());
}

void ChallengeRuleScene::SetData(const std::vector<ChallengeRuleItem>& conditions) {
    for (size_t i = 0; i < conditionsUI.size(); ++i) {
        conditionsUI[i]->Object().SetActive(i < conditions.size());
        if (i < conditions.size()) conditionsUI[i]->SetData(conditions[i]);
    }
}

void ChallengeRuleScene::OnEnable() {
    timeScale = TimeManager::GetTimeScale();
    TimeManager::SetTimeScale(0);
}
void ChallengeRuleScene::OnDisable() { TimeManager::SetTimeScale(timeScale); }
