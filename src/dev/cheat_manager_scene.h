// The testers' popup on the world map: any map of the tournament, any god, and the day or a season anew.
#pragma once
#include "framework/scene/scene_controller.h"

class CheatManagerScene final : public SSController {
  public:
    static void Describe(Type<CheatManagerScene>& t);
    // The bar turns the pages itself.
    void OnTabBarChanged(int) {}
};

class GamePlayCheatContainer final : public Component {
  public:
    std::string dataTest;  // a file of remote settings, whose tournament is played
    Ref<InputField> ipMapIdTournament, idGod;
    static void Describe(Type<GamePlayCheatContainer>& t);

    // With the heroes of the campaign; it takes no energy.
    void TestMapTournament();
    void ResetAllDailyDungeon();
    void ResetTrialOfGods();
    void ForceSelectGod();
};

class ResourceCheatContainer final : public Component {
  public:
    static void Describe(Type<ResourceCheatContainer>& t);
    // As a new day would: only when none is left.
    void AddDailyDungeonTicket();
};
