// Analytics: what players do, told to whoever counts it. One method for each thing that happens, so that
// nobody else puts names of events together. Nothing at all leaves the game while it is not open.
#pragma once
#include "data/ads_placement.h"
#include "data/game_mode.h"
#include "platform/analytics.h"
#include "platform/store.h"

struct HeroAnalytics;
struct StageFighters;

struct GameAnalytics {
    // Of an event. One without a name is called after its place: Param0, Param1.
    struct Parameter : Analytics::Parameter {
        using Value = decltype(value);
        Parameter(std::string_view key, Value given)
            : Analytics::Parameter{std::string(key), std::move(given)} {}
        Parameter(int64_t number) : Parameter("", number) {}
        Parameter(std::string text) : Parameter("", std::move(text)) {}
    };
    using Parameters = std::vector<Parameter>;

    // Starts the service, once a run; each call decides anew whether this player may be counted.
    static void Init();
    static bool IsOpen();
    // The outside services are ready, or will not be started: nobody need wait for them any longer.
    static bool IsStartSettled();

    static void LogEvent(std::string_view name, const Parameters& parameters = {});
    static void LogProperty(std::string_view name, double value);

    // ---- the player ----
    static void FirstOpen();
    static void NewRegisterUser(const std::string& userId);
    static void Login(const std::string& userId);
    static void TapToPlay();
    static void ButtonClick(const std::string& category, const std::string& name, int id);
    static void TutorialStart();
    static void TutorialStep(int stepId, const std::string& stepName);
    static void TutorialEnd();
    static void TutorialSkip();

    // ---- battles ----
    static void StageStart(GameMode gameMode, DifficultyType difficulty, int mapId, int stars, int world,
                           const std::vector<int>& heroIds);
    static void StageEnd(int mapId, DifficultyType difficulty, bool isWin, int star, int world, int lastWave,
                         int lifePoint, int remainingGold, int stageDuration, int powerUpUsed,
                         const StageFighters& fighters);
    // Tells how far the player has come, when he has cleared a map or a further difficulty of it.
    static void ReportNewStage(int mapId, int world, int starsBefore, int starsNow);
    static void WinOrLoseLevel(int level, const std::string& difficulty, bool isWin);
    static void EndStageColosseum(int wave, const std::string& status, int timePlay,
                                  const std::vector<int>& heroIds);
    static void ColosseumHero(int wave, const std::string& status,
                              const std::vector<HeroAnalytics>& heroStats);
    // A button of the result was touched.
    static void LogAction(int position);
    static constexpr auto StageReplay = StageStart;
    static void ReplayCampaign(GameMode gameMode, DifficultyType difficulty, int mapId, int state);
    static void ReplayTournament(int wave, int state);
    static void ReplayTrialHero(int mapId, int heroId, int state);
    static void ReplayDailyDungeonTopaz(DifficultyType difficulty);

    // ---- money and videos ----
    static void PurchaseClick(const std::string& productId, const std::string& name,
                              const std::string& category);
    static void LogIapPurchaseSuccess(const Store::Product& product, const std::string& transactionId,
                                      int level);
    static void LogExpertPackPurchase();
    static void StartPackPurchase();
    static void TowerBundlePurchase();
    static void TowerDragonBundlePurchase();
    static void AdsClick(AdsPlacementType placement, int id);
    static void AdsReward(AdsPlacementType placement, int id);

    // ---- what the player owns ----
    // He was given something, or paid with it: `remaining` is what he has of it now, `source` where it came
    // from or went to.
    static void LogResource(const std::string& category, const std::string& branch, int itemId, int quantity,
                            double remaining, const std::string& source, const std::string& sourceId,
                            bool isPurchase);
    struct ResourceChange {
        std::string category, branch;
        int itemId = 0;
        double value = 0, remaining = 0;
        std::string source, sourceId;
    };
    static void LogBuyVirtualCurrency(const ResourceChange& change);
    static void LogEarnVirtualCurrency(const ResourceChange& change);
    static void LogSpentVirtualCurrency(const ResourceChange& change);

    // ---- told by the game, but nobody counts these at present ----
    static void LogPlayTournament(std::string_view /*eventName*/, int /*score*/, int /*wave*/,
                                  int /*playTime*/) {}
    static void LogCustomMoneyAchieve(std::string_view /*moneyType*/, double /*count*/) {}
    static void LogCustomMoneySpend(std::string_view /*moneyType*/, double /*count*/) {}
    static void LogCustomNotEnoughSource(std::string_view /*source*/, std::string_view /*sourceId*/) {}
    static void LogUnlockAchievement(std::string_view /*achievementId*/) {}
    static void HeroLevelUp(int /*level*/, std::string_view /*heroType*/) {}
    static void CrystalMineUpLevel(int /*level*/, std::string_view /*name*/) {}

    // ---- nobody calls these at present ----
    static void LogFacebookEvent(std::string_view /*eventName*/, float /*valueToSum*/, const Parameters&) {}
    static void LoginFacebook(bool /*success*/) {}
    static void LogCustomCrystalMine(int /*level*/) {}
    static void LogPlayTrialHero(int /*heroId*/) {}
};
