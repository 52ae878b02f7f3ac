// The newcomer's seven days as the settings describe them: each day's missions, and the milestones.
#pragma once
#include "data/base_data.h"
#include "data/item.h"

ENUM(RookieRushQuestType, DailyLogin, TodaySpecial, PlayCampaignMapXxxTimes, OpenRuneChestXxxTimes,
     PlayDailyDungeonXxxTimes, UsePowerUpXxxTimes, WatchAdsToClaimReward, PlayTournamentXxxTimes,
     UseTowerToPlayCampaignMapXxxTimes, PlayColosseumXxxTimes, UseHeroSkillXxxTimes, EnhanceAnyRuneXxxTimes)

// What opens a mission that is paid for: rubies or a video.
struct CostQuest {
    ItemType itemType = ItemType::Ruby;
    int quantity = 0;
    static void Describe(Type<CostQuest>& t);
};

struct QuestEventRookieRushData {
    int day = 0;
    RookieRushQuestType typeQuest = RookieRushQuestType::DailyLogin;
    int valueId = 0;  // the tower, where one is asked for
    int count = 0;
    bool isCost = false;
    CostQuest cost;
    std::vector<BaseItem> listReward;
    static void Describe(Type<QuestEventRookieRushData>& t);
};

struct MissionRookieRushData {
    std::vector<QuestEventRookieRushData> listQuest;
    static void Describe(Type<MissionRookieRushData>& t);
};
TABLE_RECORD(RookieRushMission, MissionRookieRushData);

struct DayMissionRookieRushData {
    static constexpr std::string_view Name = "rookie_missions";
    float timeDayEvent = 0;  // how many days it lasts
    std::vector<MissionRookieRushData> dayData;
    static void Describe(Type<DayMissionRookieRushData>& t);
};

struct BonusRewardRookieRushEvent {
    int ValueTriggerCondition = 0;  // the medals that open it
    ::ItemType ItemType = ::ItemType::Ruby;
    int Quantity = 0, ID = 0;
    std::string IconReward;
    static void Describe(Type<BonusRewardRookieRushEvent>& t);
};

struct RookieMilestones {
    static constexpr std::string_view Name = "rookie_milestones";
    std::vector<BonusRewardRookieRushEvent> rewards;

    const BonusRewardRookieRushEvent& BonusReward(int index) const {
        return rewards.at(static_cast<size_t>(index));
    }
    static void Describe(Type<RookieMilestones>& t);
};
