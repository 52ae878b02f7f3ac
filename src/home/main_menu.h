// The first screen: shows the name of the game while everything is read, then waits for a touch.
#pragma once
#include "engine/scene/singleton.h"
#include "framework/scene/scene_controller.h"

// Reads the game's tables and the player, at the start and whenever either has to be read again.
class GameLoader : public Singleton<GameLoader> {
  public:
    // False, and the player is left as he is stored, when a table is broken that nobody can play without.
    bool Init(bool isPlayerRead = false);
    void ApplyPlayerToTables();
};

// For the back key of a screen with nothing behind it.
void AskToQuit();

class MainMenuScene : public SSController {
  public:
    Ref<SceneObject> readyGo;    // covers the screen with "touch to play"
    Ref<Button> languageButton;  // only once the texts are read
    Ref<Label> versionLb;
    Ref<SceneObject> signInButton;  // for who has a game elsewhere, and none here yet
    static void Describe(Type<MainMenuScene>& t);

    bool canPlay = false;        // tables and player are read in this opening
    bool isComplete = false;     // the loading bar may end
    bool leadsToBattle = false;  // this opening leads straight into the first battle
    bool onlyReadsData = false;  // opened with `true`: only to read the data again
    bool hasWaited = false;      // one loading bar is enough
    bool isWhole = false;        // all its pictures have come

    void OnSet(const Data& data) override;
    void OnBackKeyPressed() override { AskToQuit(); }
    // The touch that begins the game.
    void PlayGame();
    void OnClickShowNewsFeed();
    void OnClickLanguage();
    void OnClickSignIn();
    void OnEnable() override;
    void OnDisable() override;

  private:
    bool IsFirstBattleDue() const;
    void StartLoadingGame();
    Routine NotifyOnceOpened();
    Routine WaitForGameStart();
    void ReadData(bool isPlayerRead = false);
    void CountStart();
    void HandleOnLoadingComplete() { Start(ReadTablesAndPlayer()); }
    Routine ReadTablesAndPlayer();
    void ShowTouchToPlay();
    void FillLoadingBar();
    void ShowUnreadNews();
    void ShowSignIn();
    void OnNoGame(const std::string& account);
    void OpenStore(bool isSure);
    void OpenStoreAndQuit(bool isSure);
};
