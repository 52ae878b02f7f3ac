// What the player does, for whoever counts it: quests, badges, event passes. A handler is subscribed at most
// once, however often it is added, so nothing is counted twice.
#pragma once
#include "engine/core/signal.h"

enum class QUEST_TYPE : int;

struct EventGame {
    static inline Signal<> FinishAdsHandler{SignalOption::Unique};
    static void InvokeEventFinishAd() { FinishAdsHandler(); }
    // With the day of the rookie rush that the video was watched for.
    static inline Signal<int> FinishAdsParamHandler{SignalOption::Unique};
    static void InvokeEventFinishAdParam(int value) { FinishAdsParamHandler(value); }
    static inline Signal<> StartCampaignMapHandler{SignalOption::Unique};
    static void InvokeEventStartCampaignMap() { StartCampaignMapHandler(); }
    // Once for each chosen hero.
    static inline Signal<int, QUEST_TYPE> StartPlayGameHandler{SignalOption::Unique};
    static void InvokeEventPlayGame(int idHero, QUEST_TYPE type) { StartPlayGameHandler(idHero, type); }
    static inline Signal<int> PassStageColosseumHandler{SignalOption::Unique};
    static void InvokeEventPassStageColosseum(int value) { PassStageColosseumHandler(value); }
    // Each time a stage is set, also one that was reached before; raised directly, and open to doubles.
    static inline Signal<int> ClearStageColosseum;
    static inline Signal<> OpenRuneChestHandler{SignalOption::Unique};
    static void InvokeEventOpenRuneChest() { OpenRuneChestHandler(); }
    static inline Signal<> PlayDailyDungeonHandler{SignalOption::Unique};
    static void InvokeEventPlayDalyDungeon() { PlayDailyDungeonHandler(); }
    static inline Signal<> UsePowerUpHandler{SignalOption::Unique};
    static void InvokeEventUsePowerUp() { UsePowerUpHandler(); }
    static inline Signal<> PlayTournamentHandler{SignalOption::Unique};
    static void InvokeEventPlayTournament() { PlayTournamentHandler(); }
    static inline Signal<int> UseTowerToCampaignHandler{SignalOption::Unique};
    static void InvokeEventUseTowerToCampaign(int idTower) { UseTowerToCampaignHandler(idTower); }
    static inline Signal<> PlayColosseumHandler{SignalOption::Unique};
    static void InvokeEventPlayColosseum() { PlayColosseumHandler(); }
    static inline Signal<int> UseHeroSkillHandler{SignalOption::Unique};
    static void InvokeEventUseHeroSkill(int heroId) { UseHeroSkillHandler(heroId); }
    static inline Signal<> EnhanceAnyRuneHandler{SignalOption::Unique};
    static void InvokeEventEnhanceAnyRune() { EnhanceAnyRuneHandler(); }
    // Reinhard cannot change his form for `time` seconds.
    static inline Signal<float> LockBtnSwitchStateReinhardHandler{SignalOption::Unique};
    static void InvokeEventLockBtnSwitchStateReinhard(float time) { LockBtnSwitchStateReinhardHandler(time); }
    static void ResetEventLockBtnSwitchStateReinhard() { LockBtnSwitchStateReinhardHandler.Clear(); }
};
