// The quests of the summer's and the colosseum's event. A row is one threshold with its rewards; how far the
// player has come stands in the event's record.
#pragma once
#include "data/records/quests.h"

ENUM(QuestState, Incomplete, Complete, Claimed, Cost)

struct EventQuestProgress {
    int count = 0, target = 1;
    bool isClaimed = false;

    static QuestState GetStateItemQuest(bool isClaim, bool isSuccess) {
        return isClaim ? QuestState::Claimed : isSuccess ? QuestState::Complete : QuestState::Incomplete;
    }
    QuestState State() const { return GetStateItemQuest(isClaimed, count >= target); }
};

struct QuestEventItemData : QuestItemData {
    int idHero = 0;
    int value = 0;  // how many it asks for
    QUEST_TYPE typeQuest = QUEST_TYPE::NONE;
    std::vector<BaseItem> ItemsData;

    QuestEventItemData() = default;
    QuestEventItemData(const QuestEventItemData&) = default;
    QuestEventItemData& operator=(const QuestEventItemData&) = default;
    virtual ~QuestEventItemData() = default;

    // A kind that its event does not count is an error, and is never done.
    virtual EventQuestProgress Progress() const;
    QuestState State() const { return Progress().State(); }
    // Whether it is worth a red dot. The last stage has to be won for that, though its quest pays before.
    bool IsClaimable() const;
    // As the player reads it.
    virtual std::string Text() const { return {}; }
    // Notes in the event's record that it has paid.
    virtual void SetClaimed() const {}
    // Lower ones come first: what can be claimed, what is open, what has paid.
    virtual int RowOrder() const;
    int CompareTo(const QuestEventItemData* other) const;

    void AddData(const CsvRow& row) { AddData(row.Read<BaseItem>()); }
    void AddData(const BaseItem& record) { ItemsData.push_back(record); }
    static void Describe(Type<QuestEventItemData>& t);

  protected:
    // The last but one is as good as the last.
    int CountedStage() const;

  private:
    // Of the colosseum, while the event was on.
    virtual int StageReached() const { return 0; }
};

struct QuestEventColosseumItemData final : QuestEventItemData {
    int stage = 0;

    EventQuestProgress Progress() const override;
    std::string Text() const override;
    void SetClaimed() const override;
    int RowOrder() const override;
    static void Describe(Type<QuestEventColosseumItemData>& t);

  private:
    int StageReached() const override;
};
TABLE_RECORD(QuestEventColosseum, QuestEventColosseumItemData);

struct QuestEventSummerItemData final : QuestEventItemData {
    EventQuestProgress Progress() const override;
    std::string Text() const override;
    void SetClaimed() const override;
    // The place of its kind among the others.
    int indexQuest() const;
    int GetValueCompare(QuestState state, int priority) const;
    int RowOrder() const override;
    static void Describe(Type<QuestEventSummerItemData>& t) { t.Base<QuestEventItemData>(); }

  private:
    int StageReached() const override;
};
TABLE_RECORD(QuestEventSummer, QuestEventSummerItemData);
