// Events between screens and services that do not know each other. Each carries its sender and one value.
//
//     EventDispatcher::Instance().RegisterListener(EventID::ReloadShop, {this, &ShopScene::OnReload});
//     PostEvent(this, EventID::ReloadShop, tab);
#pragma once
#include <array>

#include "engine/core/data.h"
#include "engine/core/enum_names.h"
#include "engine/core/signal.h"

ENUM(EventID, OnChangeDifficulty, OnReloadBagRune, OnReloadLimitNumberRune, OnReloadNotifyEvent,
     FinishCampaign, RewardVideo, RuneEnhance, RuneEnhanceSuccess, HeroLevelUp, TournamentResult,
     NextOnlineSecond, SummonRune, ComposeRune, OnWorldMapActive, ReloadBadgeWorldMap, HeroUnlock,
     UpgradeStarGold, UpgradeStarSilver, UpgradeStarPurple, CrystalSellRune, OpenGoldenRune,
     UpgradeCrystalMine, OnApplicationPause, OnReloadTournament, OnReceiveWeeklyQuest, OnReceiveDailyQuest,
     OnReloadQuestNormal, LoadCompleteTournament, SelectTabEvent, CompleteGamePlay, SelectMapWorldMap,
     ReloadShop, ReloadBundleWeek, SpawnCutsceneChangePhase20, SkipChangePhase20, ChangeScene, OnBurnUnit,
     ReloadHeroScene, RefreshHeroItem, RuneEquip, RuneUnequip, HeroChangeSkin, ReloadHalloween,
     OnReloadNewYearQuest, OnReceiveNewYearDailyQuest, ColosseumStageClick, UpdateStatusAutoUseSkill,
     UpdateUseSkillComplete, UpdateHpGodBar, ResetGodHp, StartBattle, ToGExchangeItem, ExitBattle,
     UpdateEventToGBadge, SpawnCutsceneChangePhase40, SpawnCutsceneEndMap40, SkipChangePhase40,
     UnlockTowerDragon, DamageTrialOfGod, HeroPromote, ReloadShopTower)

class EventDispatcher final : public Referable {
  public:
    using Listener = Callback<Referable*, const Data&>;  // the sender and what it tells

    EventDispatcher();
    static EventDispatcher& Instance();

    // Twice registered is twice called.
    void RegisterListener(EventID eventID, Listener callback);
    void RemoveListener(EventID eventID, const Listener& callback);
    // A failing listener is logged, and the next ones are still called.
    void PostEvent(Referable* sender, EventID eventID, const Data& param = {});
    // How many events have a listener.
    int ListenerCount() const;

  private:
    std::array<Signal<Referable*, const Data&>, kCountOf<EventID>> listeners;
    std::array<bool, kCountOf<EventID>> isUnheard{};  // it was said already that nobody listens

  public:
    // ---- nobody calls these at present ----
    // Forgets the listeners whose object is gone.
    void RemoveRedundancies();
    void ClearAllListener();
};

inline void PostEvent(Referable* sender, EventID eventID, const Data& param = {}) {
    EventDispatcher::Instance().PostEvent(sender, eventID, param);
}
