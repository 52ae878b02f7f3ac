/*
 * Binds the table columns of energy rules, side gates and challenges to their records, and answers
 * what the game asks of them. Side gates and challenges are found by walking their tables and
 * comparing the map. A challenge gathers one condition from each of its rows; GetChallengeGoals
 * turns them into texts and stars, and IsPass holds one condition against the counts of a battle.
 */
#include "data/records/maps.h"

#include "data/names/columns.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"

void EnergyRules::Describe(Type<EnergyRules>& t) {
    t.Field(Column::ENERGY_INIT, &EnergyRules::energyInit).Required();
    t.Field(Column::MAX_ENERGY, &EnergyRules::maxEnergy).Required();
    t.Field(Column::ENERGY_INCREASE, &EnergyRules::energyIncrease).Required();
    t.Field(Column::TIME_INCREASE, &EnergyRules::timeIncreaseEnergy).Required();
    t.Field(Column::ENERGY_PLAY_NORMAL, &EnergyRules::energyPlayNormal).Required();
    t.Field(Column::ENERGY_PLAY_NIGHTMARE, &EnergyRules::energyPlayNightmare).Required();
    t.Field(Column::ENERGY_PLAY_CHALLENGE, &EnergyRules::energyPlayChallenge).Required();
}

void SideGateRow::Describe(Type<SideGateRow>& t) {
    t.Field("map_id", &SideGateRow::mapId).Required();
    t.Field("difficulty_type", &SideGateRow::difficultyType).Required();
    t.Field("wave_trigger", &SideGateRow::waveTrigger).Required();
}
int GetWaveTriggerSideGate(int mapId, DifficultyType difficulty) {
    // The first row that fits both map and difficulty decides, so a second row for the same pair
    // has no effect.
    for (const SideGateRow* gate : BaseData::Instance().GetTableRows<TableKind::SIDE_GATE_DATA>())
        if (gate->mapId == mapId && gate->difficultyType == difficulty) return gate->waveTrigger;
    return 0;
}

bool ChallengeCondition::IsPass(const BattleUse& use) const {
    const int others = use.barrack + use.archer + use.golem + use.mage;  // dragons count apart
    switch (conditionType) {
        // The counting rules are upper limits that include the value itself: with a value of 3,
        // three archers pass and four do not.
        case ChallengeConditionType::BARRACK:
            return use.barrack <= conditionValue;
        case ChallengeConditionType::ARCHER:
            return use.archer <= conditionValue;
        case ChallengeConditionType::GOLEM:
            return use.golem <= conditionValue;
        case ChallengeConditionType::MAGE:
            return use.mage <= conditionValue;
        case ChallengeConditionType::POWER_UP:
            return use.powerUp <= conditionValue;
        case ChallengeConditionType::HERO_USE:
            return use.heroUse <= conditionValue;
        case ChallengeConditionType::HEART:
            // Here the value is a lower limit, unlike in the cases above.
            return use.battleWon >= conditionValue;
        case ChallengeConditionType::ONLY_BARRACK:
            // The sum equals one kind's count just when all the other kinds are 0. A battle
            // without any tower passes too, as 0 == 0.
            return others + use.dragon == use.barrack;
        case ChallengeConditionType::ONLY_ARCHER:
            return others + use.dragon == use.archer;
        case ChallengeConditionType::ONLY_GOLEM:
            return others + use.dragon == use.golem;
        case ChallengeConditionType::ONLY_MAGE:
            return others + use.dragon == use.mage;
        case ChallengeConditionType::ONLY_DRAGON:
            // `others` leaves the dragons out, so their number does not matter here, and having
            // none passes as well.
            return others == 0;
        default:
            return true;
    }
}
void ChallengeCondition::Describe(Type<ChallengeCondition>& t) {
    t.Field(Column::CONDITION_TYPE, &ChallengeCondition::conditionType);
    t.Field(Column::CONDITION_VALUE, &ChallengeCondition::conditionValue);
}
void ChallengeData::Describe(Type<ChallengeData>& t) {
    t.Base<BaseItemData>();
    // The conditions are no field of this table: AddData reads them from the row and appends them,
    // which lets one challenge have several.
    t.Field("map_id", &ChallengeData::mapId);
}

std::vector<ChallengeGoal> GetChallengeGoals(int mapId) {
    const std::string key(LocalizeKey::CHALLENGE_CONDITION);
    // The victory comes first and starts with all three stars. Its rule stays NONE, which IsPass
    // lets through.
    std::vector<ChallengeGoal> goals{{.text = LocalizeUtils::GetText(key + "6"), .stars = 3}};
    for (const ChallengeData* row : BaseData::Instance().GetTableRows<TableKind::ChallengeMode>()) {
        if (row->mapId != mapId) continue;
        for (const ChallengeCondition& rule : row->conditions) {
            // The number of the enum value is part of the text's key, so a new order of
            // ChallengeConditionType would pick other texts.
            const std::string type = std::to_string(static_cast<int>(rule.conditionType));
            goals.push_back({rule, LocalizeUtils::GetFormattedText(key + type, {rule.conditionValue})});
            // Each rule takes one star from the victory: two rules leave 3 - 2 = 1, and a third
            // would still leave 1.
            goals.front().stars = std::max(goals.front().stars - 1, 1);  // a victory counts in any case
        }
        // One record holds all the conditions of its map, so the search ends here. A map without a
        // record keeps the victory alone, worth 3 stars.
        break;
    }
    return goals;
}
