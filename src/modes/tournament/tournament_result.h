// How a battle of the tournament ended. It sends the score, and leads back to the lobby.
#pragma once
#include "framework/scene/scene_controller.h"
#include "modes/tournament/tournament_battle_result.h"

class TournamentResultScene final : public SSController {
  public:
    Ref<Label> WaveLb, EnemiesKilledLb, ScoreLb, BestScoreLb, gemLb;
    static void Describe(Type<TournamentResultScene>& t);

    void OnSet(const Data& given) override;
    void OnShow() override;
    void OnHide() override;
    void OnDisable() override;
    void OnClickBtn() { Close(); }

    // Pays the gems and keeps the score: they are the player's before the field has come to rest.
    static void Settle(const TournamentBattleResult& battle);
    // Each hero with his look: "3-0,7-2".
    static std::string HeroesWithSkins(const std::vector<int>& hero, const OrderedMap<int, int>& skin);

  private:
    void SendScore();
    void LoadUI();

    std::optional<TournamentBattleResult> data;
    bool isSent = false;

  public:
    // ---- nobody calls these at present ----
    // Counts up to the value in ten steps.
    Routine IEShowEffectScore(int value, Ref<Label> label, float timeDelay);
};
