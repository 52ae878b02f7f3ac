// Who leads a battle with waves: lives, kills, the call for the next wave, victory and defeat.
#pragma once
#include "battle/flow/base_game_controller.h"

class BaseEnemy;
class StartWaveButton;
class WaveController;

class GameController : public BaseGameController {
  public:
    static void Describe(Type<GameController>& t);
    // None in an arena.
    static GameController* Instance() {
        return dynamic_cast<GameController*>(BaseGameController::Instance());
    }

    Ref<WaveController> waveController;
    int enemiesLeft = 0;
    bool isLastEnemyIn = false;  // nobody else will come
    int goldBonusPerSec = 3;     // for a wave that is called early

    void SetLastEnemyIn(bool value) { isLastEnemyIn = value; }
    void EndIfWon();
    bool IsFieldClear() const;

    void PlayGame() override;
    void RegisterEvent() override;
    void DropListeners() override;

  private:
    void OnFinishReadingMapData() override;
    Routine PrepareEnemies() override;
    void OnLoaded() override;
    void FillResult(BattleResult& result) override;

    void HandleEnemyPassGate(BaseEnemy* enemy);  // who gets through costs lives
    void HandleNewEnemySpawned(BaseEnemy* enemy);
    void HandleEnemyKilled(BaseEnemy* enemy, BaseUnit* ally);
    void HandleWhenButtonPressed(StartWaveButton* button);
    void HandleWhenStartButtonConfirmed(StartWaveButton* button);
    void HandleWhenStartButtonUnconfirmed(StartWaveButton* button);

    Routine ShowBossBanner(LifeRef<BaseEnemy> boss);
    void ShowLifeLost(const BaseEnemy& enemy);
    void PreloadCalledHero();
    void EndDelayedWin();
    void Win();

    std::vector<Ref<SceneObject>> goals;  // what the player defends; it shakes when somebody gets through
};
