// Who leads a battle from its loading to its end.
#pragma once
#include "battle/flow/game_data.h"
#include "battle/flow/reward_game_play_data.h"
#include "battle/flow/start_game_data.h"
#include "engine/scene/object.h"

class BaseEnemy;
class BaseSkill;
class BaseTower;
class BaseUnit;
class StartWaveButton;
class UIManager;
class WaveController;

class BaseGameController : public Component {
  public:
    static void Describe(Type<BaseGameController>& t);
    std::vector<RewardGamePlayData::Hero> heroesPrevious;  // the chosen heroes as they came

    // Which layers meet on a battlefield.
    static void SetLayers();

    virtual void RegisterEvent() {}
    virtual void ResetDelegate() {}

    // Puts up the chosen map; none when there is no such template.
    SceneObject* GetMap(int id, GameMode mode);
    // Reads its table into GameData. False, with the reason in the log, when it cannot be played.
    bool ReadDataMap(int id, GameMode mode);
    void SetHeroPrevious();
    // The heroes keep what they have learned.
    void SaveHeroData(const RewardGamePlayData& data);
    // Those who have reached the highest level in this battle.
    std::vector<RewardGamePlayData::Hero> GetHeroMaxLevelUpInGame(
        const std::vector<RewardGamePlayData::Hero>& listHero,
        const std::vector<RewardGamePlayData::Hero>& heroesPrevious) const;
};

// The battles with waves: gold, lives, kills, victory and defeat.
class GameController : public BaseGameController {
  public:
    static void Describe(Type<GameController>& t);
    static GameController* Instance() { return instance.Get(); }

    Ref<UIManager> managerUI;
    Ref<WaveController> waveController;
    int activeEnemy = 0;
    bool lastEnemy = false;  // nobody else will come
    float Time = 0;          // seconds of the game since the start
    bool canAutoAttack = false;
    int goldBonusPerSec = 3;  // for a wave that is called early
    static inline bool isEndGame = false;
    bool IsDelayShowPopupWin = false;  // a victory waits for the end of a scene

    bool isReady = false;  // loaded: the player may begin
    // The result, as it was saved.
    static inline Signal<const RewardGamePlayData&> finished;

    static bool IsEndGame() { return isEndGame; }
    void SetLastEnemy(bool value) { lastEnemy = value; }

    void PlayGame();
    // Ends the battle, once.
    void UpdateUI(bool isVictory);
    void CheckWinGame();
    bool CheckClearAllEnemy() const;
    int GetChallengeStar(bool isVictory) const;

    void RegisterEvent() override;
    void ResetDelegate() override;
    void OnWake() override;
    void Step() override;
    void OnDestroy() override;

  private:
    void OnFinishReadingMapData();
    void HandleEnemyPassGate(BaseEnemy* enemy);
    void HandleNewEnemySpawned(BaseEnemy* enemy);
    void HandleUnitKillAnEnemy(BaseEnemy* enemy, BaseUnit* ally);
    void HandleNewTowerBuilt(BaseTower* tower);
    void HandleSellTower(BaseTower* tower);
    void HandleTowerUpgradeSkill(BaseTower* tower, BaseSkill* skill, int level);
    void HandleWhenButtonPressed(StartWaveButton* button);
    void HandleWhenStartButtonConfirmed(StartWaveButton* button);
    void HandleWhenStartButtonUnconfirmed(StartWaveButton* button);
    void HandleNewHeroSpawned(BaseUnit* unit);
    void HandleFinishLoadHeroData();

    void PreloadHero(int heroId);
    std::vector<RewardGamePlayData::Hero> GetHeroesOfBattle() const;

    Routine IPlayGame();
    bool ReadData();
    void LoadSelectEffect();
    void PreLoadPowerItem();
    // The battle cannot be played: home, with the energy back.
    void GiveUp();
    void EndDelayedWin();
    void Win();
    Routine IEEndGame(bool isVictory);
    Routine IEShowRewardScene(RewardGamePlayData data);

    static inline Ref<GameController> instance;
};
