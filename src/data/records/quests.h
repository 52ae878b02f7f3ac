// A quest as its table says it: what it counts, and for each of its levels how far and for what reward.
#pragma once
#include "data/base_data.h"
#include "data/csv.h"
#include "data/item.h"
#include "data/quest_type.h"

ENUM(TARGET_TYPE, ENEMY, ITEM, HERO, MAP, MAP_NIGHTMARE, TOWER, PLAY, STARS, WAVE, GOLD, GEM, CRYSTAL, TIME,
     QUEST, MAP_CAMPAIGN_ANY, ANY_RUNE, TOURNAMENT, MAP_CHALLENGE, TRIAL_HERO, DAY, ANY_HERO_LEVEL,
     STAR_SILVER, CRYSTAL_MINE, CRYSTAL_SELL_RUNE, STAR_GOLD, GOLDEN_RUNE, ANY_STARS, ALL_DAILY_QUEST,
     ALL_WEEKLY_QUEST, STAR_PURPLE, COMPLETE_STAR_SILVER, COMPLETE_STAR_GOLD, COMPLETE_STAR_PURPLE,
     TOURNAMENT_RANK, MAGE_TOWER, CHECK_IN, NEW_YEAR_ALL_DAILY_QUEST, TRIAL_OF_GOD, TRIAL_OF_GOD_DROP_CHEST,
     COLOSSEUM, DRAGON_TOWER, DAMAGE_TRIAL_OF_GOD, HERO_PROMOTE, RUNE_6_STAR, WATCH_ADS, CLEAR_COLOSSEUM)

// Its rows are grouped by "item_id", one for each level.
struct QuestItemData : BaseItemData {
    int ItemId = 0;
    int order = 0;
    std::string description;  // the key of a text
    QUEST_TYPE questType = QUEST_TYPE::NONE;
    TARGET_TYPE targetType = TARGET_TYPE::ENEMY;
    int loop = 0;
    std::vector<int> counts;    // for each level
    std::vector<int> subjects;  // the targets that count; empty for any
    std::vector<std::vector<GiftItem>> listRewards;

    bool IsLoop() const { return loop > 0; }
    // It asks for one map of the campaign; the quest screen leaves those out.
    bool IsMapCampaignQuest() const;
    // None unless each level has both its count and its rewards.
    const std::vector<std::vector<GiftItem>>* GetRawRewards() const {
        return listRewards.size() == counts.size() ? &listRewards : nullptr;
    }
    void ParseData(const CsvRow& row);
    void AddData(const CsvRow& row);
    static void Describe(Type<QuestItemData>& t);
};
TABLE_RECORD(QuestNormal, QuestItemData);
TABLE_RECORD(QuestAchievement, QuestItemData);
TABLE_RECORD(QUEST_DAILY, QuestItemData);
TABLE_RECORD(QUEST_WEEKLY, QuestItemData);
TABLE_RECORD(TrialOfGodAchievement, QuestItemData);
TABLE_RECORD(NewYearQuestDaily, QuestItemData);
TABLE_RECORD(NewYearAchievementQuest, QuestItemData);
TABLE_RECORD(QuestEventToG, QuestItemData);

// One of the quests that together give a dragon.
struct QuestUnlockDragonItemData : QuestItemData {
    int IdTower = 0;
    std::vector<QuestUnlockDragonItemData> ItemsData;  // each of its rows by itself

    void AddData(const CsvRow& row);
    void AddData(QuestUnlockDragonItemData record) { ItemsData.push_back(std::move(record)); }
    static void Describe(Type<QuestUnlockDragonItemData>& t);
};
TABLE_RECORD(UnlockDragonTower, QuestUnlockDragonItemData);

struct SevenDayQuestItemData : QuestItemData {
    int DayIndex = 0;
    static void Describe(Type<SevenDayQuestItemData>& t);
};

// A gift that several quests earn together.
struct ActivityGiftQuestItemData : BaseItemData {
    std::vector<QuestItemData> Quests;

    void AddData(const CsvRow& row) { AddData(CSVReader::Parse<QuestItemData>(row)); }
    void AddData(QuestItemData record) { Quests.push_back(std::move(record)); }
    static void Describe(Type<ActivityGiftQuestItemData>& t) { t.Base<BaseItemData>(); }
};

// ---- nobody uses these names at present ----
using QuestRewardItemData = BaseItemData;
