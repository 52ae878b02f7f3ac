// Leads a fight in the colosseum: the player's heroes against the enemies of one stage, without towers. It is
// won when no enemy is left, and lost with the last hero or when the time is up.
#pragma once
#include "modes/shared/arena_controller.h"

class ColosseumController final : public ArenaController {
  public:
    static void Describe(Type<ColosseumController>& t) { t.Base<ArenaController>(); }
    static ColosseumController* Instance() {
        return dynamic_cast<ColosseumController*>(BaseGameController::Instance());
    }

    int enemiesLeft = 0, heroesLeft = 0;  // alive

    void RegisterEvent() override;
    void DropListeners() override;

  private:
    int64_t TimeCountdown() const override;
    int GetSlotIndexHero(int heroId) const override;
    Routine PrepareEnemies() override;
    void OnHeroPlaced(BaseHero& hero) override;
    void HandleLoadingComplete() override;
    void ReleaseEnemies() override;
    void CallbackTimeout() override;
    void FillResult(BattleResult& result) override;

    void HandleNewEnemySpawned(BaseEnemy* enemy) override;
    void HandleEnemyKilled(BaseEnemy* enemy, BaseUnit*);
    void HandleHeroFallen(BaseUnit*);
    void HandleHeroRevived(BaseUnit*) { ++heroesLeft; }
    void EndIfWon();
    void EndIfLost();

    bool isTimeUp = false;
};
