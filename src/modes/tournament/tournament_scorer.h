// Keeps the score of one battle of the tournament: points for kills, and for waves that are called early.
#pragma once
#include "engine/scene/object.h"
#include "modes/tournament/tournament_battle_result.h"

class BaseEnemy;
class BaseUnit;

class TournamentScorer final : public Component {
  public:
    static void Describe(Type<TournamentScorer>& t) { t.Base<Component>(); }
    // That of the running battle; none in another mode.
    static TournamentScorer* Instance();

    // Takes the points from the tournament's settings.
    void Init(bool isActive);
    void ListenToBattle(bool isActive);
    void RemoveEvent() { ListenToBattle(false); }
    void Clear() { RemoveEvent(); }

    float Score() const { return score; }
    int Wave() const { return wave; }
    TournamentBattleResult GetResultEndGameData() const;

    void Step() override;
    void OnDestroy() override { Clear(); }

  private:
    void SetScore(float value);
    void HandleStartGame();
    void HandleEnemyKilled(BaseEnemy* enemy, BaseUnit* ally);
    void HandleIsNextWaveCalledEarly(int timeRemain);
    void HandleFinishGame(bool isVictory);

    TournamentBattleResult::Place place;
    float score = 0;
    int timeNextWaveCalledEarly = 0;  // seconds that were left when waves started
    float playTime = 0;
    int wave = 0;
    float scoreCallWaveEarly = 0;  // for each of those seconds
    std::vector<int> listHero;
    std::vector<int> listScore, listEnemyKill;  // by the enemy's id
    bool isBattleOver = false;
};
