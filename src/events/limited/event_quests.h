// The quests of the summer's and the colosseum's event. A row is one threshold with its rewards; how far the
// player has come stands in the event's record.
#pragma once
#include "data/records/quests.h"

ENUM(StateItemQuest, InComplete, Complete, Claimed, Cost)

struct QuestEventItemData : QuestItemData {
    int idHero = 0;
    int value = 0;  // how many it asks for
    QUEST_TYPE typeQuest = QUEST_TYPE::NONE;
    std::vector<BaseItem> ItemsData;

    void AddData(const CsvRow& row) { AddData(row.Read<BaseItem>()); }
    void AddData(const BaseItem& record) { ItemsData.push_back(record); }
    static void Describe(Type<QuestEventItemData>& t);
};

struct QuestEventColosseumItemData : QuestEventItemData {
    int stage = 0;

    // Lower ones come first: what can be claimed, what is open, what has paid.
    int GetIdCompare() const;
    int CompareTo(const QuestEventColosseumItemData* other) const;
    static void Describe(Type<QuestEventColosseumItemData>& t);
};

struct QuestEventSummerItemData : QuestEventItemData {
    StateItemQuest State() const;
    // The place of its kind among the others.
    int indexQuest() const;
    int GetValueCompare(StateItemQuest state, int priority) const;
    int GetIdCompare() const;
    int CompareTo(const QuestEventSummerItemData* other) const;
    static void Describe(Type<QuestEventSummerItemData>& t) { t.Base<QuestEventItemData>(); }
};
LOCAL_DATA(QuestEventSummer, QuestEventSummerItemData);
