// The places in the game where a video is offered for a reward. Tables and saved counts use the numbers.
#pragma once
#include "engine/core/enum_names.h"

ENUM(AdsPlacementType, CampaignEndGame, DAILY_GIFT, TOURNAMENT_ENERGY, UPGRADE_MINE, DOUBLE_REWARD_MINE,
     IAP_PROMO, OPEN_RUNE, RETRY_RUNE_SUMMON_1, RETRY_RUNE_SUMMON_10, SPEED_UP, SecretRewardAds,
     EVENT_BUNDLE_WEEK, CHECK_IN, DAILY_QUEST, WEEKLY_QUEST, HALLOWEEN, CHRISTMAS, NewYear, Colosseum,
     AutoScroll, LuckySpin, GiftBoxNewRune, RookieRushAds, ToGFight, ToGExchange, ToGBundle, ColosseumEndGame,
     DailyDungeonEndGame, GiftBoxNewRune1)

// What a watched video was good for, as quests and the rating prompt hear of it.
ENUM(RewardVideoType, CampaignBonus, TournamentEnergy, WorldMapReward0, WorldMapReward1, WorldMapReward2,
     ReduceTimeUpgradeCrystalMine, CollectDoubleCrystal, SpeedUp, None)
