// How far the player has come with a quest, and with a list of them.
#pragma once
#include "data/item.h"
#include "engine/core/signal.h"

// Its id is its place in its list.
struct QuestItem : BaseItem {
    int Count = 0;
    int Level = 0;
    int Receive = 0, Complete = 0;  // of that level; above 0 for yes

    QuestItem() : QuestItem(0) {}
    explicit QuestItem(int id, ItemType type = ItemType::Quest) : BaseItem(id, 0, type) {}
    bool IsReceived() const { return Receive > 0; }
    bool IsComplete() const { return Complete > 0; }
    bool CanReceive() const { return IsComplete() && !IsReceived(); }
    void SetData(int newId, int newQuantity, ItemType newType, int count, int level, int receive,
                 int complete) {
        static_cast<BaseItem&>(*this) = {newId, newQuantity, newType};
        Count = count;
        Level = level;
        Receive = receive;
        Complete = complete;
    }
    void SetReceived(int value) { Receive = value; }
    void SetComplete(int value) { Complete = value; }
    void Clear() { Count = Level = Receive = Complete = 0; }
    static void Describe(Type<QuestItem>& t) {
        t.Base<BaseItem>();
        t.Field("count", &QuestItem::Count).Json("c");
        t.Field("level", &QuestItem::Level).Json("l");
        t.Field("receive", &QuestItem::Receive).Json("r");
        t.Field("complete", &QuestItem::Complete).Json("00");
    }
};

struct QuestEventItem : QuestItem {
    int ItemId = 0;

    using QuestItem::QuestItem;
    static void Describe(Type<QuestEventItem>& t) {
        t.Base<QuestItem>();
        t.Field("ItemId", &QuestEventItem::ItemId).Json("20");
    }

    // ---- nobody calls these at present ----
    void SetItemId(int value) { ItemId = value; }
};

// For a record that has quests; it names the map among its own fields.
struct QuestProgress {
    OrderedMap<int, QuestItem> QuestMap;
    // Entries of these have begun anew: whoever counts into them reads his quests again.
    static inline Signal<const QuestProgress&> renewed;

    QuestItem* GetQuest(int id) { return QuestMap.Find(id); }
    // A new one is not kept.
    QuestItem QuestOrNew(int id) const {
        const QuestItem* known = QuestMap.Find(id);
        return known ? *known : QuestItem(id);
    }
    // Adds those below that number that are missing.
    void AddMissingQuests(int questNumber) {
        for (int id = 0; id < questNumber; ++id)
            if (!QuestMap.Contains(id)) QuestMap[id] = QuestItem(id);
    }
    // The same, and tells of it when any was missing.
    void Refill(int questNumber) {
        const size_t before = QuestMap.Count();
        AddMissingQuests(questNumber);
        if (QuestMap.Count() != before) renewed(*this);
    }
    void ResetQuest() { QuestMap.Clear(); }
    bool CanReceive() const {
        for (const auto& [id, quest] : QuestMap)
            if (quest.CanReceive()) return true;
        return false;
    }
};
