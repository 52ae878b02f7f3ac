/*
 * Names the keys under which the settings of the newcomer's event are read. The records nest: the
 * event has a list of days, a day its list of quests, and a quest its cost and rewards, so each
 * level relies on the Describe of the one below.
 */
#include "data/records/rookie_rush.h"

void CostQuest::Describe(Type<CostQuest>& t) {
    // The keys are spelled like the members but are separate strings: renaming a member leaves the
    // settings readable, while changing a key does not.
    t.Field("itemType", &CostQuest::itemType);
    t.Field("quantity", &CostQuest::quantity);
}

void QuestEventRookieRushData::Describe(Type<QuestEventRookieRushData>& t) {
    t.Field("day", &QuestEventRookieRushData::day);
    t.Field("typeQuest", &QuestEventRookieRushData::typeQuest);
    t.Field("valueId", &QuestEventRookieRushData::valueId);
    t.Field("count", &QuestEventRookieRushData::count);
    t.Field("isCost", &QuestEventRookieRushData::isCost);
    t.Field("cost", &QuestEventRookieRushData::cost);
    t.Field("listReward", &QuestEventRookieRushData::listReward);
}

void MissionRookieRushData::Describe(Type<MissionRookieRushData>& t) {
    t.Field("listQuest", &MissionRookieRushData::listQuest);
}

void DayMissionRookieRushData::Describe(Type<DayMissionRookieRushData>& t) {
    // A float, so an event can last a part of a day.
    t.Field("timeDayEvent", &DayMissionRookieRushData::timeDayEvent);
    t.Field("dayData", &DayMissionRookieRushData::dayData);
}

void BonusRewardRookieRushEvent::Describe(Type<BonusRewardRookieRushEvent>& t) {
    t.Field("ValueTriggerCondition", &BonusRewardRookieRushEvent::ValueTriggerCondition);
    t.Field("ItemType", &BonusRewardRookieRushEvent::ItemType);
    t.Field("Quantity", &BonusRewardRookieRushEvent::Quantity);
    t.Field("ID", &BonusRewardRookieRushEvent::ID);
    t.Field("IconReward", &BonusRewardRookieRushEvent::IconReward);
}

// BonusReward takes its index from the order of this list and throws when it is outside.
void RookieMilestones::Describe(Type<RookieMilestones>& t) { t.Field("rewards", &RookieMilestones::rewards); }
