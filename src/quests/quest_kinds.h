// The kinds of quests, one for each QUEST_TYPE. A row's target says what exactly its kind counts; with a
// target that it does not know, a quest never moves.
#pragma once
#include "quests/base_quest.h"

class TowerPointController;

// Whether the battle is the trial of that god: quests name it by its map and 1000.
bool IsTrialOfGods(int victim);

// ---- battles and maps (battle_quests.cpp) ----

// Enemies, or those of one id. They count when the battle ends, won or lost.
class KillQuest final : public BaseQuest {
    void Subscribe() override;
    std::string Text() const override;
    int tempCount = 0;
};

// Enemies who fall to archers (0), troops (1), mages (2) or golems (3).
class KillByQuest final : public BaseQuest {
    void Subscribe() override;
    std::string Text() const override;
};

// Towers, and each of their upgrades.
class BuildQuest final : public BaseQuest {
    void Subscribe() override;
    std::string Text() const override;
    std::map<const TowerPointController*, int> built;  // in this battle, by their places
};

// Towers sold within one battle.
class SellQuest final : public BaseQuest {
    void Subscribe() override;
};

// The heroes' skills.
class CastQuest final : public BaseQuest {
    void Subscribe() override;
    std::string Text() const override;
};

// God powers, or the heroes who went into one trial.
class UseQuest final : public BaseQuest {
    void Subscribe() override;
    std::string Text() const override;
};

// Battles in a row in which no hero fell.
class SurvivalQuest final : public BaseQuest {
    void Subscribe() override;
    bool isUnbroken = false;
};

// Battles of a mode, won or lost.
class PlayQuest final : public BaseQuest {
    void Subscribe() override;
    std::string Text() const override;
};

// Victories.
class PlayVictoryQuest final : public BaseQuest {
    void Subscribe() override;
    std::string Text() const override;
    bool IsAskedBattle() const;
};

// Maps, other quests, trees of upgrades and stages of the colosseum that are done with.
class CompleteQuest final : public BaseQuest {
  public:
    // For the games service, which keeps no progress: what the map's stars say.
    void CatchUpWithMaps();

  private:
    void Subscribe() override;
    void CatchUp() override;
    std::string Text() const override;
    void OnMapWon(int mapId, int stars);
    // The stars of a map say that the difficulty which it asks for was won.
    bool IsWon(int stars) const;
    bool AreUpgradesComplete() const;
};

// ---- what the player collects, spends and improves (progress_quests.cpp) ----

// God powers or heroes that he gets.
class BuyQuest final : public BaseQuest {
    void Subscribe() override;
    void CatchUp() override;
    std::string Text() const override;
};

// What he has or has reached.
class CountQuest final : public BaseQuest {
    void Subscribe() override;
    void CatchUp() override;
    std::string Text() const override;
    void CountEarlyWaves();
    void CountTrial();
    void CheckIn();
    bool calledAllEarly = true;  // the waves of this battle
};

// The runes that one hero wears.
class EquipRuneQuest final : public BaseQuest {
    void Subscribe() override;
    void CatchUp() override;
    std::string Text() const override;
    // Below 0 for any.
    int starRune() const;
};

// Rubies or topaz.
class SpentQuest final : public BaseQuest {
    void Subscribe() override;
    std::string Text() const override;
};

// Runes out of the chest.
class SummonQuest final : public BaseQuest {
    void Subscribe() override;
    std::string Text() const override;
};

// Tries to enhance a rune, or those that end at a level.
class EnhanceQuest final : public BaseQuest {
    void Subscribe() override;
    void CatchUp() override;
    std::string Text() const override;
};

// Fused runes of at least so many stars.
class ComposeQuest final : public BaseQuest {
    void Subscribe() override;
    std::string Text() const override;
};

// Upgrades that last, or the level of the mine.
class UpgradeQuest final : public BaseQuest {
    void Subscribe() override;
    void CatchUp() override;
    std::string Text() const override;
};

// Stars of the harder difficulties, topaz for runes, or a dragon.
class EarnQuest final : public BaseQuest {
    void Subscribe() override;
    void CatchUp() override;
    std::string Text() const override;
};

// No quest that the player sees: it writes into the encyclopedia whom he meets and what he builds.
class EncyclopediaQuest final : public BaseQuest {
    void Subscribe() override;
    bool IsListeningNow() const override { return true; }
};
