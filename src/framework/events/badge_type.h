// What the small dots on buttons can stand for: something to collect or to do behind the button.
#pragma once
#include "engine/core/enum_names.h"

ENUM(BadgeType, None = -1, HeroSkill, HeroRoom, Quest, Shop, Upgrade, Encyclopedia, Facebook, DailyGift,
     TournamentSeason, TournamentReward, AdsRewardVideo, Rune, ReceiveKeyOpenRune, OlderPlan, Vip, Event = 17,
     UnlockNewTowerPurple, EventExchangeSnowflakes, Extra, Empty, EventMembership, EventBattlePass,
     EventBundleWeek, DailyDungeon, SmallPlan, BigPlan, Growth, AutoSkill, LuckySpin, ExchangeToG,
     AchievementToG, TrialOfGod, UnlockNewTowerDragon, Community, Colosseum, CrystalMine)
