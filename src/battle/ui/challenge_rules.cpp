/*
 * Measures the player's use of buildings against the rules of a challenge. IsAllowedByChallenge
 * answers before something is built, ChallengeCount keeps a running count on the screen, and the
 * popup lists the rules while the time stands still. The first two ask BattleTally afresh each
 * time; the popup shows what it was handed when it opened.
 */
#include "battle/ui/challenge_rules.h"

#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/chosen_battle.h"
#include "data/text/wording.h"
#include "framework/time/time_manager.h"

std::string ChallengeCountOf(const ChallengeCondition& rule) {
    static constexpr int BattleUse::*kCounted[] = {&BattleUse::barrack, &BattleUse::archer, &BattleUse::golem,
                                                   &BattleUse::mage,
                                                   &BattleUse::powerUp};  // by ChallengeConditionType
    // The list follows the order of the enum, so the two must change together. Types beyond its
    // end have no count and give an empty text.
    const auto type = static_cast<size_t>(rule.conditionType);
    if (type >= std::size(kCounted)) return {};
    const BattleUse use = BattleTally::Instance().GetBattleUse();
    return std::to_string(use.*kCounted[type]) + "/" + std::to_string(rule.conditionValue);
}

// Tries the step on a copy of the tally and refuses it if a rule that is kept now would be broken.
// Where 4 archers are allowed and 4 stand, one more is refused. A rule that is broken already
// forbids nothing further. The type must be from 0 to 4, as it picks from the array unchecked, and
// that array has another order than kCounted.
bool IsAllowedByChallenge(size_t type, int more) {
    if (!BattleMode::Current().hasChallenges) return true;
    const BattleUse now = BattleTally::Instance().GetBattleUse();
    BattleUse then = now;
    *std::array{&then.archer, &then.barrack, &then.mage, &then.golem, &then.dragon}[type] += more;
    // Rows of other maps are passed over; a map without a row allows everything.
    for (const ChallengeData* row : BaseData::Instance().GetTableRows<TableKind::ChallengeMode>())
        if (row->mapId == ChosenBattle::selectedMapId)
            for (const ChallengeCondition& rule : row->conditions)
                if (rule.IsPass(now) && !rule.IsPass(then)) return false;
    return true;
}

// Below the button that opens the rules, so that nobody breaks one unawares.
class ChallengeCount final : public Component {
  public:
    static void Describe(Type<ChallengeCount>& t) {
        t.Base<Component>();
        t.Field("label", &ChallengeCount::label);
    }
    // Shows the last goal of the map, so the list must not be empty.
    void OnStart() override { rule = GetChallengeGoals(ChosenBattle::selectedMapId).back().rule; }
    void Frame() override {
        // Counting on every eighth frame is enough for a label; it lags by a few frames at most.
        if (World::Instance().FrameCount() % 8 != 0) return;
        label->SetText(ChallengeCountOf(rule));
        // Whoever sells a tower before the first wave takes it back.
        const bool isKept = rule.IsPass(BattleTally::Instance().GetBattleUse());
        label->color = Color::FromHex(isKept ? 0xFFF6DF : 0xFF8A78);
    }

  private:
    Ref<Label> label;
    ChallengeCondition rule;
};
REGISTER_COMPONENT(ChallengeCount);

REGISTER_COMPONENT(ChallengeRuleItemUI);
REGISTER_COMPONENT(ChallengeRuleScene);

void ChallengeRuleItemUI::Describe(Type<ChallengeRuleItemUI>& t) {
    t.Base<Component>();
    t.Field("detailsLb", &ChallengeRuleItemUI::detailsLb);
    t.Field("starsLb", &ChallengeRuleItemUI::starsLb);
    t.Field("brokenMark", &ChallengeRuleItemUI::brokenMark);
}

void ChallengeRuleItemUI::SetData(const ChallengeRuleItem& rule) {
    detailsLb->SetText(rule.details);
    starsLb->SetText(Wording::Number(rule.stars));
    // Lives may be lost; how many are left counts only at the end.
    brokenMark->SetActive(!rule.isRuleKept && rule.type != ChallengeConditionType::HEART);
}

void ChallengeRuleScene::Describe(Type<ChallengeRuleScene>& t) {
    t.Base<SSController>();
    t.Field("conditionsUI", &ChallengeRuleScene::conditionsUI);
}

void ChallengeRuleScene::OnSet(const Data& data) {
    SSController::OnSet(data);
    // Data of another type leaves the items as they are.
    if (data.Is<std::vector<ChallengeRuleItem>>()) SetData(data.Get<std::vector<ChallengeRuleItem>>());
}

// The scene has a fixed number of items. With three of them, two rules hide the third, and of five
// rules the last two are not shown.
void ChallengeRuleScene::SetData(const std::vector<ChallengeRuleItem>& conditions) {
    for (size_t i = 0; i < conditionsUI.size(); ++i) {
        conditionsUI[i]->Object().SetActive(i < conditions.size());
        if (i < conditions.size()) conditionsUI[i]->SetData(conditions[i]);
    }
}

// Reads the speed before stopping it. The other way round OnDisable would give back 0 and the
// battle would stay still.
void ChallengeRuleScene::OnEnable() {
    timeScale = TimeManager::GetTimeScale();
    TimeManager::SetTimeScale(0);
}
void ChallengeRuleScene::OnDisable() { TimeManager::SetTimeScale(timeScale); }
